/** Czas gry, której zegary liczą same strony: stoi, gdy sala jej nie widzi. */
export interface GameTime {
  now(): number;
  /** Oba woła widok gry (`TvView`). */
  unseen(): void;
  seen(): void;
}

export function createGameTime(): GameTime {
  let missed = 0;
  let leftAt: number | undefined;
  return {
    now: () => (leftAt ?? Date.now()) - missed,
    unseen() {
      leftAt ??= Date.now();
    },
    seen() {
      if (leftAt) missed += Date.now() - leftAt;
      leftAt = undefined;
    },
  };
}
