export type InTurn = <T>(work: () => Promise<T>, size?: number, rank?: number) => Promise<T>;

/** Zaczyna pracę, gdy zmieści się obok tych, które trwają; reszta czeka w kolejce, najniższy `rank` na przedzie. */
export function createQueue(room: number): InTurn {
  const waiting: { size: number; rank: number; start: () => void }[] = [];
  let taken = 0;

  function letIn() {
    for (let next = waiting[0]; next && (taken === 0 || taken + next.size <= room); next = waiting[0]) {
      waiting.shift();
      taken += next.size;
      next.start();
    }
  }

  return async (work, size = 1, rank = 0) => {
    await new Promise<void>((start) => {
      const behind = waiting.findIndex((other) => other.rank > rank);
      waiting.splice(behind < 0 ? waiting.length : behind, 0, { size, rank, start });
      letIn();
    });
    try {
      return await work();
    } finally {
      taken -= size;
      letIn();
    }
  };
}
