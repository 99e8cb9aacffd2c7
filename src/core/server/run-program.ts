import { execFile } from 'node:child_process';

/** Wydruk programu systemowego; pusty, gdy go nie ma, zawiódł albo trwał za długo. */
export function execFileText(cmd: string, args: readonly string[], timeout: number): Promise<string> {
  return new Promise((done) => {
    const options = { timeout, windowsHide: true, maxBuffer: 4 * 1024 * 1024, encoding: 'utf8' } as const;
    execFile(cmd, args, options, (error, stdout) => done(error ? '' : stdout));
  });
}
