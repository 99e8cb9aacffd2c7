/*
 * Finds which process listens on a port by running system tools and reading their text: netstat
 * and tasklist on Windows, lsof and ps elsewhere. Either way the process number comes first and
 * the name second, and the result is null when no listener is found in the text.
 */
import { existsSync } from 'node:fs';
import { execFileText } from '../../core/server/run-program.ts';

export interface PortOwner {
  pid: number;
  /** Plik programu; pusty, gdy system go nie zdradza. */
  name: string;
}

export function findPort3000Owner(port = 3000): Promise<PortOwner | null> {
  return process.platform === 'win32' ? askWindows(port) : askLsof(port);
}

async function askWindows(port: number): Promise<PortOwner | null> {
  const pid = listeningPid(await execFileText('netstat', ['-ano', '-p', 'tcp'], 4000), port);
  if (!pid) return null;
  const task = await execFileText('tasklist', ['/FI', `PID eq ${pid}`, '/FO', 'CSV', '/NH'], 4000);
  // The first quoted field is the program, so `"node.exe","4321"` gives `node.exe`; with no such
  // field the name stays empty.
  return { pid, name: task.match(/^"([^"]*)"/)?.[1]?.trim() ?? '' };
}

/** Windows tłumaczy słowo LISTENING; w każdym języku zdradza je brak rozmówcy, czyli port 0. */
export function listeningPid(netstat: string, port: number): number | null {
  // White space must follow the local port, so 3000 does not match 30001, and the captured number
  // must end the line.
  const line = netstat.match(new RegExp(`^\\s*TCP\\s+\\S+[:.]${port}\\s+\\S+[:.]0\\s.*?(\\d+)\\s*$`, 'im'));
  return Number(line?.[1]) || null;
}

async function askLsof(port: number): Promise<PortOwner | null> {
  const lsof = ['/usr/sbin/lsof', '/usr/bin/lsof'].find((path) => existsSync(path)) ?? 'lsof';
  // `-F` prints one field per line, marked by its first letter: `p4321` is the process, `cnode`
  // its command.
  const fields = await execFileText(lsof, ['-nP', `-iTCP:${port}`, '-sTCP:LISTEN', '-Fpc'], 4000);
  const pid = Number(fields.match(/^p(\d+)$/m)?.[1]);
  if (!pid) return null;
  const command = await execFileText('/bin/ps', ['-p', String(pid), '-o', 'comm='], 3000);
  // The name from lsof serves when ps prints nothing.
  return { pid, name: command.trim() || (fields.match(/^c(.+)$/m)?.[1] ?? '') };
}
