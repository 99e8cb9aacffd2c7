/*
 * Reduces account replies and stored state to plain shapes, and builds the view for pages, which
 * leaves out the device token. A status is stamped with its fetch time, and its age later helps
 * decide whether the account is shown as offline.
 */
import { readNumber, readRecord, textOf, type UnknownRecord } from '../../core/common/read.ts';

export interface AccountLastStatus {
  email: string;
  tokens: number;
  fetchedAt: number;
  offline: boolean;
  aiRoute: string;
}

export interface AccountState {
  installId?: string;
  deviceToken?: string;
  lastStatus?: AccountLastStatus | null;
}

/** Tylko tyle o koncie wiedzą strony. */
export interface AccountView {
  installId: string;
  loggedIn: boolean;
  email: string;
  tokens: number;
  offline: boolean;
}

/** Odpowiedź `/api/account`. */
export interface AccountReply {
  account?: AccountView;
  manageUrl?: string;
  /** Konto leży na tym komputerze: nie ma Google, poczty ani strony. */
  local?: boolean;
}

const OFFLINE_MS = 72 * 3600 * 1000;

export const isDeviceToken = (value: unknown): value is string =>
  typeof value === 'string' && /^[0-9a-f]{64}$/i.test(value);

/**
 * A negative balance such as -5 becomes 0, as does one that cannot be read.
 */
export const balanceOf = (tokens: unknown): number => Math.max(0, readNumber(tokens) ?? 0);

export const aiRouteFrom = (route: unknown): string =>
  route === 'google' || route === 'deepseek' ? route : 'mixed';

export const statusFrom = (reply: UnknownRecord, now: number): AccountLastStatus => ({
  email: textOf(reply.email),
  tokens: balanceOf(reply.tokens),
  fetchedAt: now,
  offline: false,
  aiRoute: aiRouteFrom(reply.aiRoute),
});

export function rememberedStatus({ lastStatus }: AccountState, now: number): AccountLastStatus | undefined {
  // The limit is strict: a status exactly 72 hours old no longer counts, nor does one with a fetch
  // time of 0.
  return lastStatus?.fetchedAt && now - lastStatus.fetchedAt < OFFLINE_MS ? lastStatus : undefined;
}

export function publicAccount(state: AccountState, now: number): AccountView {
  const loggedIn = Boolean(state.deviceToken);
  // Logged out, the stored status is not read and `offline` stays false. Logged in, an expired
  // status still supplies the email and tokens, but is marked offline.
  const shown = loggedIn ? readRecord(state.lastStatus) : undefined;
  return {
    installId: textOf(state.installId),
    loggedIn,
    email: textOf(shown?.email),
    tokens: balanceOf(shown?.tokens),
    offline: shown !== undefined && (Boolean(shown.offline) || !rememberedStatus(state, now)),
  };
}
