/*
 * Remembers which starting steps a host has completed and whether the list is hidden, and serves
 * both over HTTP. A step is marked by a socket event seen in `watchers`, by a direct
 * `markFirstStep`, or by a condition checked when the list is requested. All three change one
 * `record` in memory, which is read from disk at creation and written back after a change. The
 * routes answer only the operator.
 */
import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { Router } from 'express';
import type { FirstStep, FirstStepInfo, FirstStepsReply } from '../../common/first-steps.ts';
import { readRecord } from '../../common/read.ts';
import { isLoopbackAddr } from '../access/operator.ts';
import type { Core } from '../core.ts';
import type { EventFamily } from '../hub.ts';
import { readJson, writeJson } from '../storage/json-file.ts';

declare global {
  /** Program okienkowy pokazał telewizor na drugim ekranie. */
  var tramvelaTvShown: boolean | undefined;
}

/**
 * `done` maps a step to the ISO time of its first completion; a missing key means it has not been
 * done yet.
 */
export interface FirstStepsRecord {
  done: Partial<Record<FirstStep, string>>;
  dismissed: boolean;
}

export interface FirstSteps {
  readonly record: Readonly<FirstStepsRecord>;
  markFirstStep(step: FirstStep): void;
  /** Krok, który nie jest zdarzeniem, tylko stanem: sprawdza się go przy każdym pytaniu o listę. */
  markWhen(step: FirstStep, isDone: () => boolean): void;
  watchers: EventFamily;
  routes: Router;
}

/**
 * Any one of these events counts as a guest joining. A new way to join has to be added here, or it
 * will not tick the step.
 */
const FIRST_STEP_GUEST_EVENTS = new Set([
  'register_player',
  'player_join_team',
  'register_familiada',
  'register_milionerzy',
  'hnc_join_phone',
  'wyborczy_join_voters',
  'guest_photos_join',
  'party_hits_join',
]);

/**
 * The list is shown in this order. A step marked `optional` does not hold back `allDone`.
 */
const STEPS: readonly Omit<FirstStepInfo, 'done'>[] = [
  {
    id: 'tv',
    title: 'Pokaż ekran gości na TV',
    hint: 'Podłącz TV lub projektor kablem HDMI. Ekran gości sam przejdzie na ekran prezentacji.',
  },
  {
    id: 'admin',
    title: 'Otwórz panel na telefonie',
    hint: 'Kliknij na dole „📱 Panel na telefonie” i zeskanuj kod QR. Telefon musi być w tej samej sieci Wi-Fi co komputer.',
  },
  {
    id: 'game',
    title: 'Uruchom pierwszą grę',
    hint: 'Na telefonie w zakładce Admin wybierz np. Quiz albo Familiadę i dotknij „DAJ NA TV”.',
  },
  {
    id: 'guest',
    title: 'Niech dołączy pierwszy gość',
    hint: 'Goście skanują kod QR z TV swoim telefonem – bez instalowania aplikacji.',
  },
  {
    id: 'account',
    title: 'Załóż darmowe konto Ovra',
    hint: 'Jedno konto działa w Tramvela Quiz, Tramvela Booth i Cantoriq.',
    optional: true,
  },
];

/**
 * Matches whole names in any letter case. Without these exceptions an old log or cache folder
 * would make the program look used.
 */
const NOT_A_SIGN_OF_USE = /^(first-steps\.json|certs|logs?|cache|code cache|gpucache|crashpad|dawncache)$/i;
const TWO_DAYS_MS = 172_800_000;

/** Czas utworzenia, bo serwer dotyka swoich folderów przy każdym starcie. */
function usedForDays(dataDir: string): boolean {
  try {
    // One remaining entry older than two days is enough. An entry that vanishes between listing
    // and checking is dropped through the empty array. Where the system gives no creation time,
    // the modification time is used.
    return readdirSync(dataDir)
      .filter((name) => !NOT_A_SIGN_OF_USE.test(name))
      .flatMap((name) => statSync(join(dataDir, name), { throwIfNoEntry: false }) ?? [])
      .some(({ birthtimeMs, mtimeMs }) => Date.now() - (birthtimeMs || mtimeMs) > TWO_DAYS_MS);
  } catch {
    // A folder that cannot be read counts as new, so the host sees the list.
    return false;
  }
}

/** Lista pierwszych kroków nowego gospodarza; odhacza się sama, gdy naprawdę je zrobi. */
export function createFirstSteps({ places, rights }: Core): FirstSteps {
  const file = join(places.dataDir, 'first-steps.json');
  const record: FirstStepsRecord = { done: {}, dismissed: false };

  const stored = readJson(file);
  // The age of the folder matters only while nothing is stored. The result is saved at once, so
  // later starts follow the file. `file` and `record` must be set before this point, because
  // `saveFirstSteps` uses both.
  if (stored === undefined && usedForDays(places.dataDir)) {
    record.dismissed = true;
    saveFirstSteps();
  }
  const saved = readRecord(stored);
  if (saved) {
    // Anything that is not a record spreads to nothing, so `"done": 7` gives an empty set of
    // steps.
    record.done = { ...readRecord(saved.done) };
    record.dismissed = Boolean(saved.dismissed);
  }

  function saveFirstSteps() {
    // Nobody waits for the write. If it fails, a warning is logged and the change lives only in
    // memory.
    writeJson(file, record).catch((error: Error) => console.warn('[first-steps] zapis:', error.message));
  }

  function markFirstStep(step: FirstStep) {
    // Keeps the time of the first completion and spares a write when the same event comes again.
    if (record.done[step]) return;
    record.done[step] = new Date().toISOString();
    saveFirstSteps();
  }

  const watchers: EventFamily = ({ socket }) => {
    const { done } = record;
    // Connections from the server's own computer do not count, since the host may open the guest
    // or TV page there. Once both steps are done, new connections get no listener.
    if (isLoopbackAddr(socket.handshake.address) || (done.guest && done.tv)) return;
    socket.onAny((event: string) => {
      if (FIRST_STEP_GUEST_EVENTS.has(event)) markFirstStep('guest');
      if (event === 'screen_join') markFirstStep('tv');
    });
  };

  function reply(): FirstStepsReply {
    const steps = STEPS.map((step) => ({ ...step, done: Boolean(record.done[step.id]) }));
    // With four steps done and the optional account not, the result is still `true`.
    const allDone = steps.every(({ done, optional }) => done || optional);
    return { steps, dismissed: record.dismissed, allDone };
  }

  // Holds one condition per step, so `markWhen` for a step already present replaces its check. The
  // flag is read at each call, not when the map is made.
  const checks = new Map<FirstStep, () => boolean>([['tv', () => Boolean(globalThis.tramvelaTvShown)]]);

  const routes = Router();
  routes.get('/api/first-steps', (req, res) => {
    if (rights.rejectIfNotOperator(req, res)) return;
    // Conditions are checked before the reply is built, so a fresh success shows in the same
    // answer. A marked step stays marked even if its condition later stops being true.
    for (const [step, isDone] of checks) if (isDone()) markFirstStep(step);
    res.json(reply());
  });
  routes.post('/api/first-steps/dismiss', (req, res) => {
    if (rights.rejectIfNotOperator(req, res)) return;
    // Only the exact value `true` in `show` brings the list back; an empty body or the text
    // `'true'` hides it.
    record.dismissed = readRecord(req.body)?.show !== true;
    saveFirstSteps();
    res.json({ ok: true, dismissed: record.dismissed });
  });

  return {
    record,
    markFirstStep,
    markWhen: (step, isDone) => void checks.set(step, isDone),
    watchers,
    routes,
  };
}
