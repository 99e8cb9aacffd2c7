/**
 * Odpowiedź, która mogła nie dotrzeć, bo telefon stracił sieć w chwili dotknięcia albo tuż po nim.
 * Po powrocie idzie jeszcze raz, dopóki serwer nie powie, co z nią zrobił. Liczy pierwszą, więc powtórka nie szkodzi.
 */
export interface HeldAnswer<A> {
  given(question: string): A | undefined;
  give(question: string, answer: A): void;
  /** Gdy serwer po powrocie zna już gracza; `open` to pytanie, które jeszcze przyjmuje odpowiedzi. */
  resume(open: string | undefined): void;
  /** Serwer odpowiedział na tę odpowiedź. */
  settle(question: string): void;
  /** Odpowiedź na to pytanie jeszcze nie wyszła z telefonu. */
  waits(question: string): boolean;
}

/** Gdzie odpowiedzi leżą. Mapa wystarcza, dopóki nikt nie odświeży strony. */
export interface AnswerStore<A> {
  get(question: string): A | undefined;
  set(question: string, answer: A): unknown;
}

export function createHeldAnswer<A>(
  send: (answer: A, question: string) => boolean,
  store: AnswerStore<A> = new Map(),
): HeldAnswer<A> {
  let waiting: string | undefined;
  let unsettled: string | undefined;
  const deliver = (question: string, answer: A) => {
    waiting = send(answer, question) ? undefined : question;
  };
  return {
    given: (question) => store.get(question),
    give(question, answer) {
      store.set(question, answer);
      unsettled = question;
      deliver(question, answer);
    },
    resume(open) {
      const question = unsettled ?? open;
      const answer = question === undefined ? undefined : store.get(question);
      if (question !== undefined && answer !== undefined) deliver(question, answer);
    },
    settle(question) {
      if (question === unsettled) unsettled = undefined;
    },
    waits: (question) => waiting === question && store.get(question) !== undefined,
  };
}
