/** Zgłasza serwerowi błędy skryptów tej strony; gość nic nie widzi, a gra trwa dalej. */

const ENDPOINT = '/api/client-diagnostics';
const MAX_PER_MINUTE = 50;
const DEDUPE_MS = 4000;
/**
 * Longer than DEDUPE_MS, so clearing old keys never drops one that still blocks a repeat.
 */
const KEY_LIFETIME_MS = 15_000;

interface Report {
  kind?: string;
  message?: unknown;
  source?: unknown;
  stack?: unknown;
  extra?: unknown;
}

declare global {
  interface Window {
    TramvelaClientDiagnostics?: typeof TramvelaClientDiagnostics;
  }
}

/**
 * The ellipsis comes on top of the limit: 4100 characters become 4000 and "…". Null and undefined
 * become empty text.
 */
const cut = (value: unknown, longest: number): string => {
  const text = String(value ?? '');
  return text.length > longest ? `${text.slice(0, longest)}…` : text;
};

const isRecord = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

let windowStart = 0;
let sentInWindow = 0;
const seen = new Map<string, number>();

/**
 * A repeat doesn't renew the stored time, so an error firing every second is reported again once 4
 * seconds have passed since the last accepted one. Old keys are cleared only when a key is
 * accepted.
 */
function isRepeated(key: string, now: number): boolean {
  if (now - (seen.get(key) ?? Number.NEGATIVE_INFINITY) < DEDUPE_MS) return true;
  seen.set(key, now);
  for (const [old, at] of seen) if (now - at > KEY_LIFETIME_MS) seen.delete(old);
  return false;
}

/**
 * The minute starts with the first report after the previous one ran out, not with the clock. Only
 * reports let through are counted.
 */
function isOverLimit(now: number): boolean {
  if (now - windowStart > 60_000) {
    windowStart = now;
    sentInWindow = 0;
  }
  if (sentInWindow >= MAX_PER_MINUTE) return true;
  sentInWindow++;
  return false;
}

function send(body: string): void {
  try {
    // Dojdzie także wtedy, gdy strona właśnie się zamyka.
    if (navigator.sendBeacon?.(ENDPOINT, new Blob([body], { type: 'application/json' }))) return;
  } catch {
    // Przeglądarka nie przyjmuje tu JSON; zostaje zwykłe żądanie.
  }
  fetch(ENDPOINT, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body,
    keepalive: true,
    credentials: 'same-origin',
  }).catch(() => {});
}

function report(payload: Report): void {
  if (!isRecord(payload)) return;
  const { kind = 'event', message, source, stack, extra } = payload;
  const now = Date.now();
  const key = [kind, message, source].map((part) => String(part ?? '')).join('|');
  // Repeats are checked first so that they don't use up the limit. Keys are compared by their
  // first 300 characters, so longer messages that differ only later count as the same.
  if (isRepeated(key.slice(0, 300), now) || isOverLimit(now)) return;
  const body = {
    clientTs: new Date(now).toISOString(),
    page: location.pathname + location.search,
    ua: cut(navigator.userAgent, 350),
    kind: cut(kind, 64),
    message: cut(message, 4000),
    stack: cut(stack, 12_000),
    source: cut(source, 500),
    ...(isRecord(extra) && { extra }),
  };
  send(JSON.stringify(body));
}

function reportRuntimeError(
  message: string,
  url?: string,
  line?: number,
  column?: number,
  error?: Partial<Error>,
): void {
  // Missing parts leave no empty colons: "a.js", 3 and no column give "a.js:3".
  const source = [url, line, column].filter((part) => part !== undefined && part !== '').join(':');
  report({ kind: 'error', message, source, stack: error?.stack });
}

export const TramvelaClientDiagnostics = { report, reportRuntimeError };
window.TramvelaClientDiagnostics = TramvelaClientDiagnostics;

// The thrown object's own message comes first, as the event's text usually carries a browser
// prefix such as "Uncaught Error:".
addEventListener('error', ({ message, filename, lineno, colno, error }) =>
  report({
    kind: 'error',
    message: error?.message || message || 'error',
    source: `${filename || ''}:${lineno || ''}:${colno || ''}`,
    stack: error?.stack,
  }),
);
// A promise can be rejected with any value; plain text has no message property, so it is reported
// itself, without a stack.
addEventListener('unhandledrejection', ({ reason }) =>
  report({ kind: 'unhandledrejection', message: reason?.message ?? reason, stack: reason?.stack }),
);
