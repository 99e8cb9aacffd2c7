/*
 * Gives pages a `tramvelaLog` that forwards entries to the shell and ignores failed calls, so
 * logging cannot disturb a page.
 */
import type { PageShell } from '../common/page-shell.ts';

declare const shell: PageShell;

declare global {
  /** Wpisy strony w dzienniku programu. */
  var tramvelaLog: { log(location: string, message: string, data?: object): void } | undefined;
}

globalThis.tramvelaLog = {
  log(location, message, data = {}) {
    shell.call('tramvela-debug-log', { location, message, data }).catch(() => {});
  },
};
