export interface RelayPoll {
  /** Pyta od razu i potem co jakiś czas, o ile jest po co. */
  startPoll(): void;
  /** Przerywa też pytanie, które jest w drodze. */
  stopPoll(): void;
}

interface PollOrder {
  everyMs: number;
  /** Fałsz także wtedy, gdy przekaźnik nie ma adresu. */
  wanted(): boolean;
  /** Po każdym `await` sprawdza `run`: przerwany nie może już niczego zmienić. */
  pollOnce(run: AbortSignal): Promise<void>;
  failed(error: Error): void;
}

/** Odpytuje przekaźnik w chmurze, najwyżej jednym pytaniem naraz. */
export function createRelayPoll({ everyMs, wanted, pollOnce, failed }: PollOrder): RelayPoll {
  let current: { timer: NodeJS.Timeout; run: AbortController } | undefined;
  let inFlight = false;

  async function tick() {
    if (!current || inFlight) return;
    if (!wanted()) return stopPoll();
    const run = current.run.signal;
    inFlight = true;
    try {
      await pollOnce(run);
    } catch (error) {
      if (!run.aborted) failed(error as Error);
    }
    inFlight = false;
    // Nowe odpytywanie mogło ruszyć, gdy przerwane jeszcze się kończyło.
    if (run.aborted) void tick();
  }

  function stopPoll() {
    clearInterval(current?.timer);
    current?.run.abort();
    current = undefined;
  }

  function startPoll() {
    if (!wanted()) return stopPoll();
    if (current) return;
    current = { timer: setInterval(tick, everyMs).unref(), run: new AbortController() };
    void tick();
  }

  return { startPoll, stopPoll };
}

/** Przez tyle prób nieudana pozycja trzyma znacznik `since`; potem jedna zepsuta nie blokuje go na zawsze. */
export const MOST_TRIES = 20;

export function createTries() {
  const failures = new Map<string, number>();
  const failuresOf = (key: string) => failures.get(key) ?? 0;
  return {
    failuresOf,
    failed: (key: string) => void failures.set(key, failuresOf(key) + 1),
    holdsMark: (key: string) => failuresOf(key) < MOST_TRIES,
  };
}

/** Czas z przyszłości przesunąłby znacznik za wszystko, co dopiero przyjdzie. */
export const relayTime = (value: unknown): number | undefined =>
  typeof value === 'number' && value > 0 ? Math.min(value, Date.now()) : undefined;
