/*
 * Runs a scripted HTTP service and a game server whose AI addresses point at it. A request takes
 * the next entry from script and what it sent is kept in heard, so a test queues replies first,
 * then acts through callApi, then reads the prompt. startStudio starts the service before the game
 * server because its port goes into the server's environment.
 */
import { createServer, type ServerResponse } from 'node:http';
import { json } from 'node:stream/consumers';
import { listenLocally } from './http.ts';
import { startTestServer } from './server.ts';

export interface Heard {
  path: string;
  authorization?: string;
  body: Record<string, unknown>;
}

/** Status i treść odpowiedzi; obietnica, która się nie kończy, udaje zawieszoną usługę. */
export type Scripted = readonly [status: number, body: unknown];

/** Usługa po prawdziwym HTTP, która odpowiada po kolei tym, co stoi w `script`. */
export async function startScripted() {
  const heard: Heard[] = [];
  const script: (Scripted | Promise<Scripted>)[] = [];
  async function answer(res: ServerResponse) {
    // An empty script answers 500 with {}, so an unplanned request shows up as a failure.
    const [status, body] = await (script.shift() ?? [500, {}]);
    res.writeHead(status).end(typeof body === 'string' ? body : JSON.stringify(body));
  }
  const server = createServer(async (req, res) => {
    const body = (req.headers['content-length'] ? await json(req) : {}) as Heard['body'];
    // Recorded before the reply is awaited, so a held request can already be inspected.
    heard.push({ path: req.url ?? '', authorization: req.headers.authorization, body });
    await answer(res);
  });
  const port = await listenLocally(server);
  return {
    url: `http://127.0.0.1:${port}`,
    heard,
    script,
    /** Następna odpowiedź czeka, aż test ją poda. */
    hold(): (reply: Scripted) => void {
      // The Promise executor runs at once, so give is already the real resolver when hold returns.
      let give = (_reply: Scripted) => {};
      script.push(
        new Promise((done) => {
          give = done;
        }),
      );
      return give;
    },
    close() {
      // A held reply keeps its connection open, and close alone would wait for it.
      server.closeAllConnections();
      server.close();
    },
  };
}

export const AI_KEY = 'sekretny-klucz-modelu';
export const HOST_LOGIN = { email: 'basia@wesele.test', password: 'długie hasło' };

export const modelSays = (reply: unknown): Scripted => [
  200,
  {
    model: 'mały',
    choices: [{ message: { content: typeof reply === 'string' ? reply : JSON.stringify(reply) } }],
  },
];

/** Serwer z kontem na tym komputerze i modelem, który mówi to, co każe test. */
export async function startStudio() {
  const model = await startScripted();
  const server = await startTestServer({
    env: {
      TRAMVELA_AI_URL: `${model.url}/v1`,
      TRAMVELA_AI_IMAGE_URL: `${model.url}/v1`,
      TRAMVELA_AI_KEY: AI_KEY,
    },
  });
  return {
    server,
    model,
    call: (path: string, body?: object, method?: string) => callApi(server.url, path, body, method),
    lastPrompt: () =>
      (model.heard.at(-1)?.body.messages as { content: string }[] | undefined)?.[0]?.content ?? '',
    async close() {
      model.close();
      await server.close();
    },
  };
}

export type TestStudio = Awaited<ReturnType<typeof startStudio>>;

export async function callApi(url: string, path: string, body?: object, method = body ? 'POST' : 'GET') {
  // FormData goes without a Content-Type because fetch adds the multipart boundary itself.
  const sent =
    body instanceof FormData || !body
      ? { body }
      : { body: JSON.stringify(body), headers: { 'Content-Type': 'application/json' } };
  const response = await fetch(`${url}/api/${path}`, { method, ...sent });
  // A status field in the reply body would replace the HTTP status, as it is spread later.
  return { status: response.status, ...JSON.parse(await response.text()) };
}
