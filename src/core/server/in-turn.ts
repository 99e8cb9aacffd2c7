export type InTurn = <T>(work: () => Promise<T>, size?: number) => Promise<T>;

/** Zaczyna pracę, gdy zmieści się obok tych, które trwają; reszta czeka w kolejce. */
export function createQueue(room: number): InTurn {
  const waiting: { size: number; start: () => void }[] = [];
  let taken = 0;

  function letIn() {
    for (let next = waiting[0]; next && (taken === 0 || taken + next.size <= room); next = waiting[0]) {
      waiting.shift();
      taken += next.size;
      next.start();
    }
  }

  return async (work, size = 1) => {
    await new Promise<void>((start) => {
      waiting.push({ size, start });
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
