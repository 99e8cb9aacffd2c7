/*
 * Checks whether the screen may be recorded and, if not, tells the user which application needs
 * the permission. That name is worked out from environment variables left by the launching
 * program, with the program's own name as the last resort.
 */
import type { AppWindow } from '../runtime/runtime.ts';
import type { Shell } from '../shell.ts';
import { readInfoPlist } from './info-plist.ts';

const LAUNCHERS: Readonly<Record<string, string>> = {
  'com.apple.Terminal': 'Terminal',
  'com.googlecode.iterm2': 'iTerm',
  'com.microsoft.VSCode': 'Visual Studio Code',
  'com.todesktop.230313mzl4w4u92': 'Cursor',
  'dev.warp.Warp-Stable': 'Warp',
};

const TERMINALS: Readonly<Record<string, string>> = {
  Apple_Terminal: 'Terminal',
  'iTerm.app': 'iTerm',
  vscode: 'Visual Studio Code / Cursor (program, z którego uruchomiono Tramvelę)',
};

const SETTINGS = 'x-apple.systempreferences:com.apple.preference.security?Privacy_ScreenCapture';

export const macBundleIdentifier = () => readInfoPlist(process.execPath, 'CFBundleIdentifier');

/** macOS daje zgodę temu, kto uruchomił program, a nie samemu programowi. */
export function macResponsibleAppName(
  ownName: string,
  env: NodeJS.ProcessEnv = process.env,
  ownBundle = macBundleIdentifier(),
): string {
  // The bundle identifier is tried first, unless it is the program's own. For example,
  // com.googlecode.iterm2 gives iTerm, while an unlisted identifier is shown as it is.
  const launcher = env.__CFBundleIdentifier?.trim();
  if (launcher && launcher !== ownBundle) return LAUNCHERS[launcher] ?? launcher;
  // Without a foreign launcher, TERM_PROGRAM decides: Apple_Terminal gives Terminal, and an
  // unknown or missing value gives the program's own name.
  return TERMINALS[env.TERM_PROGRAM ?? ''] ?? (ownName || 'Tramvela Quiz');
}

/** Prośba o obraz bez zgody otwierałaby w kółko ustawienia systemu, więc najpierw pyta się o jej stan. */
export async function ensureMacScreenCapturePermission(
  { runtime: { system, program }, logToFile }: Shell,
  window: AppWindow,
) {
  // A failed query counts as "unknown" and takes the same path as a refusal.
  const status = await system.screenCapturePermission().catch(() => 'unknown');
  const who = macResponsibleAppName(program.name);
  logToFile(`[Tramvela] screen capture status=${status} bundle=${macBundleIdentifier()} responsible=${who}`);
  if (status === 'granted') return { ok: true, status };
  // When another program holds the permission, both must be restarted: iTerm gives "iTerm i
  // Tramvelę".
  const restart = who.includes('Tramvela') ? 'Tramvelę' : `${who} i Tramvelę`;
  const answer = await system.messageBox({
    kind: 'info',
    title: 'Ekran komputera na TV',
    message: `Zgodę na nagrywanie ekranu musi mieć: ${who}`,
    detail: `Ustawienia systemowe → Prywatność i ochrona → Nagrywanie ekranu i dźwięku z systemu → włącz „${who}”.\n\nPo włączeniu zamknij i uruchom ponownie ${restart}, potem włącz Ekran komputera jeszcze raz.`,
    buttons: ['Otwórz Ustawienia', 'OK'],
    defaultButton: 0,
    cancelButton: 1,
    window,
  });
  if (answer === 0) await system.openAddress(SETTINGS).catch(() => {});
  // Still not ok after opening the settings, because the permission is read again only on the next
  // call.
  return { ok: false, status, who, info: true };
}
