/**
 * Odpowiedź, która mogła nie dotrzeć, bo telefon stracił sieć w chwili dotknięcia albo tuż po nim.
 * Po powrocie idzie jeszcze raz, jeśli gra wciąż czeka na to samo pytanie. Serwer liczy pierwszą,
 * więc powtórka nie szkodzi.
 */
export interface HeldAnswer<A> {
  given(question: string): A | undefined;
  give(question: string, answer: A): void;
  /** Gdy serwer po powrocie zna już gracza, a pytanie jeszcze przyjmuje odpowiedzi. */
  resume(question: string): void;
  /** Odpowiedź na to pytanie jeszcze nie wyszła z telefonu. */
  waits(question: string): boolean;
}

/** Gdzie odpowiedzi leżą. Mapa wystarcza, dopóki nikt nie odświeży strony. */
export interface AnswerStore<A> {
  get(question: string): A | undefined;
  set(question: string, answer: A): unknown;
}

export function createHeldAnswer<A>(
  send: (answer: A) => boolean,
  store: AnswerStore<A> = new Map(),
): HeldAnswer<A> {
  let waiting: string | undefined;
  const deliver = (question: string, answer: A) => {
    waiting = send(answer) ? undefined : question;
  };
  return {
    given: (question) => store.get(question),
    give(question, answer) {
      store.set(question, answer);
      deliver(question, answer);
    },
    resume(question) {
      const answer = store.get(question);
      if (answer !== undefined) deliver(question, answer);
    },
    waits: (question) => waiting === question && store.get(question) !== undefined,
  };
}
