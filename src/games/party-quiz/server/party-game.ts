/*
 * Ties one in-memory party state to the quiz stage, the files, the lights and the screen
 * preferences. Commands change the shared state object directly and then call a broadcast method;
 * the payload is computed afresh each time from that state and the running question. Of the
 * methods here, openBuzzers and drawLetter change the state without broadcasting it, which is left
 * to their caller.
 */
import { join } from 'node:path';
import { readRecord } from '../../../core/common/read.ts';
import type { Lights } from '../../../core/server/lights.ts';
import type { Frame } from '../../../core/server/room.ts';
import { readJson, writeJson } from '../../../core/server/storage/json-file.ts';
import type { Quiz } from '../../quiz/server/quiz.ts';
import { pickRandomPartyLetter } from '../common/letters.ts';
import type { PartyQuestion } from '../common/party-file.ts';
import { DEFAULT_PREFS, withPrefs } from '../common/screen-prefs.ts';
import {
  buildPartyStatePayload,
  newPartyState,
  type PartyState,
  type PartyStatePayload,
  partyGetQuestionPoints,
} from '../common/state.ts';
import type { PartyFiles } from './party-files.ts';

/** Gra w pamięci i to, czego potrzebuje każde jej polecenie. */
export interface PartyGame {
  readonly frame: Frame;
  readonly quiz: Quiz;
  readonly files: PartyFiles;
  readonly lights: Lights;
  readonly state: PartyState;
  isOn(): boolean;
  /** Pytanie, które trwa; z `types` tylko wtedy, gdy jest jednego z tych rodzajów. */
  running(...types: readonly string[]): PartyQuestion | null;
  worth(question: PartyQuestion): number;
  payload(): PartyStatePayload;
  broadcastPartyState(): void;
  /** W tej kolejności: telewizor zapamiętuje stan Party, a rysuje po stanie quizu. */
  sendBothStates(): void;
  openBuzzers(): void;
  drawLetter(): void;
  syncLight(): void;
  changePrefs(patch: Parameters<typeof withPrefs>[1]): void;
}

export function createPartyGame(frame: Frame, quiz: Quiz, files: PartyFiles, lights: Lights): PartyGame {
  const { io, gameModes, places } = frame;
  const prefsFile = join(places.dataDir, 'party-screen-prefs.json');
  // Saved preferences are laid over the defaults; a file that holds no object counts as an empty
  // patch.
  const state = newPartyState(withPrefs(DEFAULT_PREFS, readRecord(readJson(prefsFile)) ?? {}));

  const isOn = () => gameModes.gameMode === 'party';
  const payload = () => ({ ...buildPartyStatePayload(state, isOn(), running()), serverNow: Date.now() });
  const broadcastPartyState = () => void io.emit('party_state', payload());

  /** Z listy sceny, także dla list bocznych: plik zapisany w trakcie nie podmienia pytania na ekranie. */
  function running(...types: readonly string[]): PartyQuestion | null {
    // Outside party mode, or with an index of -1, this finds nothing and the function returns
    // null.
    const question = isOn() ? quiz.party.game.state.questions[state.currentIndex] : undefined;
    return question && (types.length === 0 || types.includes(question.type)) ? question : null;
  }

  return {
    frame,
    quiz,
    files,
    lights,
    state,
    isOn,
    running,
    payload,
    broadcastPartyState,
    worth(question) {
      // The list is looked up by id at the time of asking, and its file may be gone by then. In
      // that case the loaded quiz's default applies, and after it DEFAULT_POINTS.
      const sideList = files
        .sideLists()
        .find(({ id, type }) => id === state.currentSideListId && type === 'quiz');
      return partyGetQuestionPoints(question, sideList?.defaultPoints ?? state.quiz?.meta.defaultPoints);
    },
    sendBothStates() {
      broadcastPartyState();
      // Gra, którą panel dopiero szykuje, niczego w stanie na ekranie nie zmienia.
      if (isOn()) quiz.broadcastStateImmediate();
    },
    openBuzzers() {
      state.buttonUsedThisRound = false;
      state.buttonPressedBy = null;
      // The counter makes every unlock visible in the state, even when both button fields were
      // already clear.
      state.buzzerSerial++;
      io.emit('party_buttons_reset');
    },
    drawLetter() {
      state.letterRecent = pickRandomPartyLetter(state.letterRecent, Math.random);
      state.currentLetter = state.letterRecent.at(-1) ?? null;
    },
    // Sends false for other question types and outside party mode too, so the same call both
    // starts and ends the light cue.
    syncLight: () => lights.wolfmixSyncPartyQuestion(running('FAMILIADA') !== null),
    changePrefs(patch) {
      state.prefs = withPrefs(state.prefs, patch);
      // Not awaited: the new preferences apply and go out at once, and a failed write is only
      // logged, which means they would not survive a restart.
      writeJson(prefsFile, state.prefs).catch((error: Error) =>
        console.warn('⚠️ Party screen prefs zapis:', error.message),
      );
      broadcastPartyState();
    },
  };
}
