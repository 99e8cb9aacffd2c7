import { listOf, readRecord, textOf, type UnknownRecord } from '../../../core/common/read.ts';
import type { Env } from '../../../core/server/core.ts';
import { jsonRequest, type RequestOptions, type SiteReply, TIMEOUT, TOO_LARGE } from '../json-request.ts';

const NO_TEXT_MODEL =
  'AI nie jest podłączone. Wpisz w pliku .env adres modelu (TRAMVELA_AI_URL), jego nazwę (TRAMVELA_AI_MODEL) i klucz (TRAMVELA_AI_KEY), potem uruchom program ponownie. Ręczna edycja działa bez tego.';
const NO_IMAGE_MODEL =
  'Obrazki AI nie są podłączone. Wpisz w pliku .env adres usługi (TRAMVELA_AI_IMAGE_URL) i uruchom program ponownie.';

export const refusal = (status: number, message: string): SiteReply => ({ status, data: { message } });

function endpoint(address: string | undefined, path: string): URL | undefined {
  if (!address || !/^https?:\/\//.test(address) || !URL.canParse(address)) return undefined;
  const url = new URL(address);
  if (!url.pathname.endsWith(path)) url.pathname = url.pathname.replace(/\/$/, '') + path;
  return url;
}

const first = (list: unknown) => readRecord(listOf(list)[0]);

export type ModelService = ReturnType<typeof createModelService>;

/** Modele, które wskazał gospodarz; odpowiedzi mają kształt odpowiedzi strony konta. */
export function createModelService(env: Env) {
  const textUrl = endpoint(env.TRAMVELA_AI_URL, '/chat/completions');
  const imageUrl = endpoint(env.TRAMVELA_AI_IMAGE_URL, '/images/generations');

  async function call(url: URL, options: RequestOptions, read: (data: UnknownRecord) => UnknownRecord) {
    // Klucz należy do usługi tekstowej i nie jedzie do cudzej.
    const token = url.origin === (textUrl ?? url).origin ? env.TRAMVELA_AI_KEY : undefined;
    try {
      const { status, data } = await jsonRequest('POST', url.href, { ...options, token });
      if (status === 200 && data) return { status, data: read(data) };
      // Bez treści odmowy: usługi cytują w niej klucz.
      if (status === 401 || status === 403)
        return refusal(503, 'Usługa AI nie przyjęła klucza (TRAMVELA_AI_KEY).');
      return refusal(502, `Usługa AI (${url.host}) nie dała wyniku (kod ${status}).`);
    } catch (error) {
      if ([TIMEOUT, TOO_LARGE].includes((error as Error).message)) throw error;
      return refusal(502, `Brak połączenia z usługą AI (${url.host}).`);
    }
  }

  return {
    missingText: textUrl ? undefined : NO_TEXT_MODEL,

    async write(prompt: string, limits: RequestOptions): Promise<SiteReply> {
      if (!textUrl) return refusal(503, NO_TEXT_MODEL);
      const model = env.TRAMVELA_AI_MODEL;
      const body = { model, messages: [{ role: 'user', content: prompt }] };
      return call(textUrl, { ...limits, body }, (data) => ({
        answer: textOf(readRecord(first(data.choices)?.message)?.content),
        model: textOf(data.model) || model,
      }));
    },

    async draw(request: unknown, limits: RequestOptions): Promise<SiteReply> {
      if (!imageUrl) return refusal(503, NO_IMAGE_MODEL);
      const model = env.TRAMVELA_AI_IMAGE_MODEL;
      const prompt = textOf(first(first(readRecord(request)?.contents)?.parts)?.text);
      const body = { model, prompt, n: 1, response_format: 'b64_json' };
      return call(imageUrl, { ...limits, body }, (data) => ({
        candidates: [{ content: { parts: [{ inlineData: { data: textOf(first(data.data)?.b64_json) } }] } }],
        drawnBy: model || 'AI',
      })).catch((error: Error) => {
        // Za każdym razem rysuje ten sam model, więc dalsze próby tylko trzymałyby stronę.
        if (error.message === TIMEOUT) return refusal(410, 'Generowanie obrazka przekroczyło czas.');
        throw error;
      });
    },
  };
}
