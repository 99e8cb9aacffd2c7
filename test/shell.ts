/*
 * Builds a Shell for tests that records instead of acting. Log lines, question boxes and exits
 * land in arrays that testShell returns beside the shell, while emit fires the program events that
 * listeners have subscribed to. The parts a test passes in are spread last, so they replace the
 * defaults. testWindow does the same on a smaller scale: its methods only note their own names.
 */
import { createEmitter } from '../src/desktop/runtime/events.ts';
import type { AppWindow, MessageBox, ProgramEvents } from '../src/desktop/runtime/runtime.ts';
import type { Shell } from '../src/desktop/shell.ts';

export const ORIGIN = 'http://127.0.0.1:3000';

export interface TestShellOptions {
  appRoot?: string;
  program?: Partial<Shell['runtime']['program']>;
  system?: Partial<Shell['runtime']['system']>;
  windows?: Partial<Shell['runtime']['windows']>;
  /** Gospodarz czyta okienko i podaje napis przycisku, który klika. */
  answer?(box: MessageBox): string | Promise<string>;
}

/** Program okienkowy bez okien: okienka z pytaniami czyta i klika test. */
export function testShell({ appRoot = '', program, system, windows, answer }: TestShellOptions = {}) {
  const events = createEmitter<ProgramEvents>();
  const log: string[] = [];
  const boxes: MessageBox[] = [];
  /** Jak program skończył: `exit 1`, `relaunch`. */
  const endings: unknown[] = [];

  // The box is recorded before the answer is sought, so it stays in boxes even when this throws.
  // With buttons ['Tak', 'Nie'] the answer 'Nie' returns 1; a label that is not among them gives
  // -1 and throws instead of picking a button.
  async function messageBox(box: MessageBox): Promise<number> {
    boxes.push(box);
    const label = await answer?.(box);
    const chosen = box.buttons?.indexOf(label ?? '') ?? -1;
    if (chosen < 0) throw new Error(`W okienku „${box.title}” nie ma przycisku „${label}”`);
    return chosen;
  }

  const shell = {
    appRoot,
    origin: ORIGIN,
    logFile: '/dzienniki/tramvela.log',
    logToFile: (message: unknown) => void log.push(String(message)),
    runtime: {
      windows: { ...windows },
      system: { messageBox, windowsMissing: new Promise(() => {}), ...system },
      program: {
        ...events,
        version: '1.8.7',
        packaged: true,
        executable: process.argv[0],
        resourcesDir: null,
        scriptHost: { command: process.execPath, env: {} },
        exit: (code: number) => void endings.push(`exit ${code}`),
        // Keeps the options object itself when there is one, otherwise the word 'relaunch'.
        relaunchAfterExit: (options?: object) => void endings.push(options ?? 'relaunch'),
        ...program,
      },
    },
  } as unknown as Shell;
  return { shell, log, boxes, endings, emit: events.emit };
}

/** Okno, które tylko pamięta, co mu kazano. */
export function testWindow() {
  const calls: string[] = [];
  const remember = (name: string) => () => void calls.push(name);
  const window = Object.fromEntries(
    ['show', 'hide', 'focus', 'restore', 'destroy'].map((name) => [name, remember(name)]),
  ) as unknown as AppWindow;
  return { window, calls };
}
