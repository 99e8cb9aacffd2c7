/*
 * Lets pages ask for a path on disk instead of a file's contents. Each chooser returns a list; its
 * first entry becomes the answer, and an empty list becomes null. Both choosers are registered
 * under fixed call names.
 */
import type { AppWindow, Runtime } from './runtime/runtime.ts';

const AUDIO = { name: 'Audio', extensions: ['mp3', 'wav', 'm4a', 'ogg', 'aac', 'flac'] };

export const openAudioFile = async ({ system }: Runtime, window: AppWindow | null): Promise<string | null> =>
  (await system.chooseFile({ filter: AUDIO, window }))[0] ?? null;

export const openDirectory = async ({ system }: Runtime, window: AppWindow | null): Promise<string | null> =>
  (await system.chooseFolder({ window }))[0] ?? null;

/** Strony z listami utworów pytają o plik na dysku zamiast wysyłać jego kopię. */
export function answerPickerCalls(runtime: Runtime): void {
  runtime.pages.answer('kolvator-open-file', (window) => openAudioFile(runtime, window));
  runtime.pages.answer('kolvator-open-directory', (window) => openDirectory(runtime, window));
}
