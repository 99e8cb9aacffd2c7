import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { parseRecord } from '../../../core/common/json.ts';
import { textOf, type UnknownRecord } from '../../../core/common/read.ts';
import type { Env } from '../../../core/server/core.ts';
import { writeJsonSync } from '../../../core/server/storage/json-file.ts';
import { type AccountState, type AccountView, publicAccount, statusFrom } from '../../common/account.ts';

/** Poza katalogiem danych: logowanie ma przeżyć ponowną instalację. */
export function accountDir(env: Env, platform: string = process.platform): string {
  if (env.TRAMVELA_ACCOUNT_DIR) return resolve(env.TRAMVELA_ACCOUNT_DIR);
  if (platform === 'win32') return join(env.APPDATA || join(homedir(), 'AppData', 'Roaming'), 'Tramvela');
  if (platform === 'darwin') return join(homedir(), 'Library', 'Application Support', 'Tramvela');
  return join(homedir(), '.local', 'share', 'tramvela');
}

/** Brak pliku i plik uszkodzony znaczą to samo: nikt nie jest zalogowany. */
export function readSecret(path: string): UnknownRecord {
  try {
    return parseRecord(readFileSync(path, 'utf8')) ?? {};
  } catch {
    return {};
  }
}

export const writeSecret = (path: string, record: object): void =>
  writeJsonSync(path, record, { ownerOnly: true, indent: 0 });

const UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

export function createAccountFile(folder: string) {
  const accountPath = join(folder, 'quiz-account.json');
  let changes = 0;

  const readState = (): AccountState => readSecret(accountPath);
  const view = (state = readState()): AccountView => publicAccount(state, Date.now());

  function writeState({ geminiKey: _oldKey, ...state }: AccountState & { geminiKey?: unknown }) {
    writeSecret(accountPath, state);
  }

  function getInstallId(): string {
    const state = readState();
    if (UUID.test(textOf(state.installId))) return textOf(state.installId);
    const installId = randomUUID();
    writeState({ ...state, installId });
    return installId;
  }

  function applyStatus(deviceToken: string, reply: UnknownRecord): AccountView {
    writeState({ installId: getInstallId(), deviceToken, lastStatus: statusFrom(reply, Date.now()) });
    return view();
  }

  return {
    readState,
    writeState,
    getInstallId,
    view,
    applyStatus,
    signIn(deviceToken: string, reply: UnknownRecord): AccountView {
      changes++;
      return applyStatus(deviceToken, reply);
    },
    signOut(): AccountView {
      changes++;
      writeState({ installId: getInstallId(), deviceToken: '', lastStatus: null });
      return view();
    },
    /** Wołane przed żądaniem. Wynik mówi potem, czy nikt się w tym czasie nie zalogował ani nie wylogował. */
    watch(): () => boolean {
      const seen = changes;
      return () => seen === changes;
    },
  };
}
