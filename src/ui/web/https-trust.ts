/** Przeglądarka dokończy takie żądanie tylko wtedy, gdy ufa certyfikatowi; odpowiedź jest bez znaczenia. */
export const reachesHttps = (port: number): Promise<boolean> =>
  fetch(`https://${location.hostname}:${port}/api/ping?_=${Date.now()}`, {
    mode: 'no-cors',
    cache: 'no-store',
  }).then(
    () => true,
    () => false,
  );
