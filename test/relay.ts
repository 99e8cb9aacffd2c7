import type { AddressInfo } from 'node:net';
import express, { type RequestHandler } from 'express';
import { onTestFinished } from 'vitest';

export const DEVICE_TOKEN = 'token-urzadzenia';
const FEED_KEY = 'klucz-konta';

type Item = { addedAt: number } & Record<string, unknown>;

/** W miejsce przekaźnika w chmurze, dla galerii, fotobudki i głosowania. Żyje do końca testu. */
export async function startRelay() {
  const photos: Item[] = [];
  const boothItems: Item[] = [];
  const ballots: unknown[] = [];
  const files = new Map<string, RequestHandler>();
  const requests: { path: string; since: number; body: Record<string, unknown> }[] = [];
  // Strictly newer: `since` 5 leaves out an item added at 5 and returns one added at 6. Without
  // `since` the comparison is with NaN, so the list is empty.
  const after = (items: Item[], since: unknown) => ({
    items: items.filter(({ addedAt }) => addedAt > Number(since)),
  });

  const app = express().use(express.json(), ({ path, query, body }, _res, next) => {
    requests.push({ path, since: Number(query.since), body });
    next();
  });
  app.post('/api/:service/:album/:message', (_req, res) => void res.json({ ok: true }));
  app.get('/api/goscie/:album/feed', (req, res) => void res.json(after(photos, req.query.since)));
  app.get('/api/przeboje/:album/feed', (_req, res) => void res.json({ ballots }));
  app.get('/api/booth/feed-key', (req, res) => {
    if (req.get('X-Quiz-Device-Token') === DEVICE_TOKEN) res.json({ feedUrl });
    else res.sendStatus(401);
  });
  app.get('/api/live/booth-feed', (req, res) => {
    if (req.query.key === FEED_KEY) res.json(after(boothItems, req.query.since));
    else res.sendStatus(403);
  });
  app.get('/plik/:name', (req, res, next) => {
    const answer = files.get(req.params.name);
    return answer ? answer(req, res, next) : void res.sendStatus(404);
  });

  const server = app.listen(0, '127.0.0.1');
  await new Promise((ready) => server.once('listening', ready));
  // `close` alone would wait for open connections, including requests a test has left hanging.
  onTestFinished(() => void server.close().closeAllConnections());
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  // The feed-key route reads this only when a request comes, after it has been set.
  const feedUrl: string = `${url}/api/live/booth-feed?key=${FEED_KEY}`;

  return {
    url,
    feedUrl,
    photos,
    boothItems,
    ballots,
    /** Adres pliku; bez treści odpowiada 404, a z własną obsługą może wisieć albo kłamać. */
    file(name: string, content?: Buffer | RequestHandler): string {
      if (content)
        files.set(name, Buffer.isBuffer(content) ? (_req, res) => void res.send(content) : content);
      return `${url}/plik/${name}`;
    },
    // '/feed' finds the gallery and ballot feeds, but not '/booth-feed'.
    asked: (ending: string) => requests.filter(({ path }) => path.endsWith(ending)),
  };
}
