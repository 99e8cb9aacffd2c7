import { execFileText } from '../run-program.ts';

const KEPT_MS = 120_000;
const AIRPORT = '/System/Library/PrivateFrameworks/Apple80211.framework/Versions/Current/Resources/airport';

export type RunProgram = typeof execFileText;

/** Nazwa sieci Wi-Fi, w której jest laptop; każdy system mówi o niej inaczej. */
export async function readWifiSsid(
  platform: NodeJS.Platform = process.platform,
  run: RunProgram = execFileText,
): Promise<string | null> {
  const found = (output: string, pattern: RegExp) => {
    const name = output.match(pattern)?.[1]?.trim();
    // Nowy Mac ukrywa nazwę, a Windows gubi w niej ogonki; z takiego kodu nikt by się nie połączył.
    return name && !/^<redacted>$|\uFFFD/.test(name) ? name : null;
  };
  if (platform === 'win32') {
    return found(await run('netsh', ['wlan', 'show', 'interfaces'], 3000), /^ *SSID *:(.+)$/m);
  }
  for (const card of ['en0', 'en1', 'en2', 'wlan0']) {
    const output = await run('networksetup', ['-getairportnetwork', card], 2000);
    const name = found(output, /Current Wi-Fi Network:(.*)/);
    if (name) return name;
  }
  return (
    (await run('iwgetid', ['-r'], 2000)).trim() ||
    found(await run(AIRPORT, ['-I'], 2000), /^ *SSID:(.+)$/m) ||
    found(
      await run('system_profiler', ['SPAirPortDataType'], 8000),
      /Current Network(?: Information)?:\s*([^:\n]+)/,
    )
  );
}

/** Pyta system najwyżej raz na dwie minuty: odpowiedź potrafi trwać kilka sekund. */
export function createWifiName(read = readWifiSsid): () => Promise<string | null> {
  let last: { at: number; value: string | null } | undefined;
  let pending: Promise<string | null> | undefined;

  async function lookUp() {
    const value = await read().catch((error: Error) => {
      console.warn('Nie można pobrać SSID:', error.message);
      return null;
    });
    last = { at: Date.now(), value };
    pending = undefined;
    return value;
  }

  return async function getCurrentWifiSsid() {
    if (pending) return pending;
    if (last && Date.now() - last.at < KEPT_MS) return last.value;
    pending = lookUp();
    return pending;
  };
}
