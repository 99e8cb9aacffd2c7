import { guarded } from './hub.ts';

/** Tyle trwa zwykła przerwa: zgaszony ekran, odświeżona strona, słabszy zasięg. */
export const BLINK_MS = 10_000;
/** Tyle ma na powrót sala, która zniknęła naraz: za telewizorem albo po awarii Wi-Fi. */
export const HALL_RETURN_MS = 45_000;

/**
 * Na kogo gra czeka: na tego, kto jest, i na tego, kto zaraz wróci. Kto poszedł do domu, nikogo nie wstrzymuje.
 * Kto z nich może odpowiedzieć, wie gra.
 */
export interface Awaiting<Guest> {
  isAwaited(guest: Guest): boolean;
  /** Po restarcie programu: ci z zapisanej gry wrócą za telewizorem. */
  expect(guests: Iterable<Guest>): void;
  /** Oba woła widok gry (`TvView`): goście idą za telewizorem i wracają po nim, każdy w swojej chwili. */
  unseen(): void;
  seen(): void;
}

export interface Attendance<Guest> extends Awaiting<Guest> {
  arrived(guest: Guest): void;
  /** Odeszło ostatnie połączenie gościa. */
  left(guest: Guest): void;
  /** Gość nie ma już miejsca w grze, więc to nie awaria sieci. */
  forget(guest: Guest): void;
}

/** `stopWaiting`: na kogoś gra już nie czeka, więc reszta może być w komplecie. */
export function createAttendance<Guest>(stopWaiting: () => void): Attendance<Guest> {
  const here = new Set<Guest>();
  const away = new Map<Guest, NodeJS.Timeout>();
  const followers = new Set<Guest>();
  let following: NodeJS.Timeout | undefined;

  const after = (ms: number, run: () => void) =>
    setTimeout(() => guarded('nieobecnych gości', run), ms).unref();

  /** Kilka osób mogło wyjść, ale ponad ćwierć sali naraz to awaria sieci. */
  const isOutage = () => away.size > 2 && 3 * away.size > here.size;

  function waitFor(guest: Guest, ms: number) {
    const timer = after(ms, () => {
      if (ms === BLINK_MS && isOutage()) return waitFor(guest, HALL_RETURN_MS);
      away.delete(guest);
      stopWaiting();
    });
    away.set(guest, timer);
  }

  function isBack(guest: Guest) {
    clearTimeout(away.get(guest));
    away.delete(guest);
  }

  function expect(guests: Iterable<Guest>) {
    for (const guest of guests) followers.add(guest);
  }

  return {
    arrived(guest) {
      here.add(guest);
      isBack(guest);
    },
    left(guest) {
      if (here.delete(guest)) waitFor(guest, BLINK_MS);
    },
    forget(guest) {
      here.delete(guest);
      followers.delete(guest);
      isBack(guest);
    },
    isAwaited: (guest) => here.has(guest) || away.has(guest) || followers.has(guest),
    expect,
    unseen() {
      clearTimeout(following);
      expect([...here, ...away.keys()]);
    },
    seen() {
      clearTimeout(following);
      following = after(HALL_RETURN_MS, () => {
        followers.clear();
        stopWaiting();
      });
    },
  };
}
