/** Tę samą stronę podaje serwer gry albo przekaźnik w chmurze; rozmawia z tym, który ją podał. */
const album = /\/przeboje\/([^/]+)/.exec(location.pathname)?.[1];
const base = album ? `/api/przeboje/${album}` : '/api/party-hits';

export const addresses = {
  catalog: `${base}/catalog`,
  vote: `${base}/vote`,
  board: `${base}/${album ? 'board' : 'status'}`,
};
