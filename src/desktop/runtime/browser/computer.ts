import { execFile, spawn } from 'node:child_process';
import { dirname } from 'node:path';
import { promisify } from 'node:util';
import type { ChooseOptions } from '../runtime.ts';

const run = promisify(execFile);
const { platform } = process;

/** Programu, którego nie ma, system nie uruchomi; prośba gospodarza po prostu się nie spełnia. */
const detached = (command: string, args: string[], windowsVerbatimArguments = false) =>
  new Promise<void>((done, failed) => {
    const child = spawn(command, args, { stdio: 'ignore', detached: true, windowsVerbatimArguments });
    child.on('error', failed);
    child.on('spawn', () => {
      child.unref();
      done();
    });
  });

export function openAddress(address: string): Promise<void> {
  if (platform === 'darwin') return detached('open', [address]);
  // Bez powłoki: adres z „&" nie stanie się drugim poleceniem.
  if (platform === 'win32') return detached('rundll32', ['url.dll,FileProtocolHandler', address]);
  return detached('xdg-open', [address]);
}

export function showFile(path: string): Promise<void> {
  if (platform === 'darwin') return detached('open', ['-R', path]);
  // Cudzysłów ma objąć samą ścieżkę: z całym `/select,…` w środku otwierają się Dokumenty.
  if (platform === 'win32') return detached('explorer', [`/select,"${path}"`], true);
  return detached('xdg-open', [dirname(path)]);
}

/** Okienka wyboru folderu nie ma w przeglądarce. Tekst idzie przez zmienną, nie przez treść skryptu. */
export async function chooseFolder({ title = 'Wybierz folder' }: ChooseOptions): Promise<string[]> {
  const [command, args]: [string, string[]] =
    platform === 'darwin'
      ? ['osascript', ['-e', 'POSIX path of (choose folder with prompt (system attribute "TRAMVELA_TITLE"))']]
      : platform === 'win32'
        ? ['powershell', ['-NoProfile', '-STA', '-Command', WINDOWS_FOLDER]]
        : ['zenity', ['--file-selection', '--directory', `--title=${title}`]];
  try {
    const { stdout } = await run(command, args, {
      env: { ...process.env, TRAMVELA_TITLE: title },
      windowsHide: true,
      encoding: 'utf8',
    });
    const path = stdout.trim();
    return path ? [path] : [];
  } catch (error) {
    // Niezerowy kod to „Anuluj".
    if (typeof (error as { code?: unknown }).code === 'number') return [];
    throw new Error(`Ten komputer nie ma okienka wyboru folderu (${command})`, { cause: error });
  }
}

const WINDOWS_FOLDER = `
[Console]::OutputEncoding = [Text.Encoding]::UTF8
Add-Type -AssemblyName System.Windows.Forms
$dialog = New-Object System.Windows.Forms.FolderBrowserDialog
$dialog.Description = $env:TRAMVELA_TITLE
$owner = New-Object System.Windows.Forms.Form -Property @{ TopMost = $true }
if ($dialog.ShowDialog($owner) -eq 'OK') { $dialog.SelectedPath }
`;

/** System pyta o zgodę program, z którego wszystko ruszyło, więc odpowiedź dotyczy też okien. */
export async function screenCapturePermission(): Promise<string> {
  if (platform !== 'darwin') return 'granted';
  const script = 'ObjC.import("CoreGraphics"); $.CGPreflightScreenCaptureAccess()';
  const { stdout } = await run('osascript', ['-l', 'JavaScript', '-e', script]);
  return ['true', '1'].includes(stdout.trim()) ? 'granted' : 'denied';
}
