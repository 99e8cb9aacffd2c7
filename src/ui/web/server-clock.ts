/** Zegar laptopa na urządzeniu, którego własny chodzi inaczej. */
export interface ServerClock {
  /** `serverNow` to chwila, w której serwer wysłał stan. */
  sync(serverNow: number): void;
  now(): number;
}

export function createServerClock(): ServerClock {
  let offset = 0;
  return {
    sync(serverNow) {
      offset = serverNow - Date.now();
    },
    now: () => Date.now() + offset,
  };
}
