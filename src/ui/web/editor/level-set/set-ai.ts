import { countedQuestions } from '../../../../core/common/polish.ts';
import type { UnknownRecord } from '../../../../core/common/read.ts';
import { textOfFile } from '../../../../core/common/text-file.ts';
import type { AiImportEnvelope, AiRefusal, AiStatus } from '../../../common/ai-import.ts';
import type { DraftQuestion } from '../../../common/level-set.ts';
import { formOf, getJson, reach } from '../../requests.ts';
import { agreesToReply, NO_MODEL, needsLogin, needsTokens, watchBalance } from '../ai-parts.ts';
import { agreesTo } from '../ask.ts';
import type { SetEditor } from './set-editor.ts';

/** Jak gra rozmawia z AI, które zna tylko drabinkę Milionerów. */
export interface AiKind {
  promptHint: string;
  sourceHint: string;
  fileHint?: string;
  /** Gdy nie ma ani polecenia, ani materiału. */
  nothingGiven: string;
  /** Druga linia pustej listy: przed nazwą przycisku i po niej. */
  invitation: readonly [before: string, after: string];
  newSet(order: { prompt: string; material: string; hasCount: boolean }): string;
  rewrite(prompt: string): string;
  toAi(question: DraftQuestion): object;
  fromAi(question: UnknownRecord, newId: () => string): DraftQuestion;
  /** Koniec komunikatu o gotowych pytaniach. */
  advice(questions: readonly DraftQuestion[], askUser: readonly string[]): string;
}

const SENT_TURNS = 8;

async function requestImport(fields: Record<string, string | File>): Promise<AiImportEnvelope> {
  const body = formOf({ ...fields, mode: 'milionerzy' });
  const response = await reach('/api/ai-import', { method: 'POST', body }, 'Brak połączenia z AI.');
  const reply: AiRefusal = await response.json().catch(() => {
    throw new Error('Serwer nie ma importu AI — uruchom ponownie Tramvela Quiz.');
  });
  if (needsLogin(response.status, reply))
    throw new Error('Zaloguj się w „Moje konto” — AI działa przez stronę Ovra.');
  if (needsTokens(response.status, reply)) throw new Error(reply.error || 'Brakuje tokenów AI.');
  if (!response.ok || reply.ok === false) throw new Error(reply.error || 'Błąd AI');
  return reply as AiImportEnvelope;
}

export type SetAi = ReturnType<typeof createSetAi>;

export function createSetAi(editor: SetEditor) {
  const { kind, state, say } = editor;
  const box = {
    prompt: '',
    material: '',
    file: undefined as File | undefined,
    busy: false,
    /** Bez modelu złoto prowadzi do pisania ręcznego. */
    missing: false,
    tokens: undefined as number | undefined,
  };
  const asSent = (question: DraftQuestion) => JSON.stringify(kind.ai.toAi(question));
  const listAsSent = () => JSON.stringify(state.set.questions.map(kind.ai.toAi));
  const listOf = ({ questions }: AiImportEnvelope) =>
    questions.map((entry) => kind.ai.fromAi(entry, editor.newId));

  /** Bez wyniku po błędzie i wtedy, gdy na stronie jest już inny zestaw. */
  async function ai(label: string, fields: Record<string, string | File>) {
    const { conversation } = state;
    box.busy = true;
    say(label, '');
    const reply = await requestImport(fields).catch((error: Error) => void say(error.message, 'alarm'));
    box.busy = false;
    box.tokens = reply?.tokens ?? box.tokens;
    if (!reply) return undefined;
    if (conversation !== state.conversation)
      return void say('Odpowiedź AI dotyczyła poprzedniego zestawu.', '');
    conversation.notes = reply;
    return reply;
  }

  async function generate() {
    if (box.busy) return;
    const [prompt, material, { file }] = [box.prompt.trim(), box.material.trim(), box];
    if (!prompt && !material && !file) {
      document.getElementById('ai-prompt')?.focus();
      return say(kind.ai.nothingGiven, 'alarm');
    }
    const hasList = state.set.questions.length > 0;
    const isRewrite = hasList && prompt !== '';
    const question = 'Ułożyć nowy zestaw w miejsce obecnych pytań?';
    if (hasList && !isRewrite && !(await agreesTo('Ułóż nowy', question))) return;
    const genCount = /(\d{2,3})\s*pyta/i.exec(prompt)?.[1];
    const { conversation } = state;
    const former = { ...conversation };
    const sent = new Map(state.set.questions.map((own) => [own, asSent(own)]));
    const history = [...conversation.history, { role: 'user' as const, text: kind.ai.rewrite(prompt) }];
    const request: Record<string, string> = isRewrite
      ? {
          history: JSON.stringify(history.slice(-SENT_TURNS)),
          currentQuestions: listAsSent(),
          sourceText: material,
        }
      : { sourceText: kind.ai.newSet({ prompt, material, hasCount: genCount !== undefined }) };
    const reply = await ai(
      isRewrite ? 'AI poprawia zestaw…' : 'AI układa pytania… (duża pula może potrwać minutę)',
      {
        ...request,
        ...(genCount && { genCount }),
        ...(file && { file, fileName: file.name }),
      },
    );
    if (!reply) return;

    if (isRewrite) conversation.history = history;
    const questions = listOf(reply);
    const { length } = questions;
    if (length === 0)
      return say(reply.askUser.join(' ') || 'AI nie oddało pytań — doprecyzuj polecenie.', 'alarm');
    const now = state.set.questions;
    const isChanged = [...sent].some(([own, text]) => !now.includes(own) || asSent(own) !== text);
    const isShort = isRewrite && length * 2 < sent.size;
    const lost = isChanged ? 'Zmiany wprowadzone podczas pracy AI znikną. ' : '';
    const few = isShort ? `AI oddało tylko ${countedQuestions(length)} z ${sent.size}. ` : '';
    if ((lost || few) && !(await agreesToReply(`${lost}${few}Zastąpić cały zestaw?`))) {
      state.conversation = former;
      return say('Pytania zostają takie, jakie są.', '');
    }
    conversation.history = isRewrite
      ? [...history, { role: 'model', text: `Zrobione: ${countedQuestions(length)}.` }]
      : [];
    if (!isRewrite) editor.leaveFile();
    state.set.questions = [...questions, ...now.filter((own) => !sent.has(own))];
    if (prompt && !state.set.title.trim()) {
      state.set.title = `${kind.game} — ${prompt.replace(/[\n,.;][\s\S]*/, '').slice(0, 50)}`;
    }
    if (box.prompt.trim() === prompt) box.prompt = '';
    editor.arrange();
    say(
      `${isRewrite ? 'Zmienione.' : `Gotowe: ${countedQuestions(length)}.`} ${kind.ai.advice(questions, reply.askUser)}`,
      'ok',
    );
  }

  async function review() {
    // Pustej karty serwer nie odda, a bez niej poprawki straciłyby swoje miejsca.
    const filled = state.set.questions.filter(({ question }) => question.trim());
    const sent = filled.map((question) => ({ question, text: asSent(question) }));
    if (sent.length === 0) return say('Nie ma czego sprawdzać.', 'alarm');
    const reply = await ai('AI sprawdza ortografię, fakty i logikę…', {
      review: '1',
      currentQuestions: JSON.stringify(filled.map(kind.ai.toAi)),
    });
    if (!reply) return;
    const reviewed = listOf(reply);
    for (const [place, { question, answers, explanation }] of reviewed.entries()) {
      const own = reviewed.length === sent.length ? sent[place] : undefined;
      // To, co gospodarz zdążył w tym czasie wpisać, jest nowsze niż poprawka.
      if (own && asSent(own.question) === own.text)
        Object.assign(own.question, { question, answers, explanation });
    }
    editor.arrange();
    const [fixes, doubts] = [reply.notes.language.length, reply.notes.ambiguities.length];
    if (fixes || doubts) say(`Poprawiono: ${fixes} · do sprawdzenia: ${doubts} — szczegóły niżej.`, '');
    else say('Bez błędów. Zestaw wygląda dobrze.', 'ok');
  }

  async function take([file]: File[]) {
    if (!file || (await editor.setFile(file))) return;
    if (/\.(txt|md|csv|json)$/i.test(file.name))
      await textOfFile(file).then(
        (text) => {
          box.material = text;
        },
        ({ message }: Error) => say(message, 'alarm'),
      );
    else box.file = file;
    editor.redraw();
  }

  async function start() {
    watchBalance((tokens) => {
      box.tokens = tokens;
      editor.redraw();
    });
    const status = await getJson<AiStatus>('/api/ai-import/status').catch(() => undefined);
    const signIn =
      'AI działa po zalogowaniu w „Moje konto” (tokeny Ovra). Ręczna edycja działa bez logowania.';
    box.missing = Boolean(status?.missing);
    const notice = box.missing ? NO_MODEL : status?.configured === false && signIn;
    if (notice && !state.status.text) say(notice, '');
    editor.redraw();
  }

  return { box, generate, review, take, start };
}
