import { createBrowserRuntime } from './browser/browser-runtime.ts';
import { findBrowser } from './browser/find-browser.ts';
import type { CreateRuntime } from './runtime.ts';

type Found =
  | { createRuntime: CreateRuntime }
  /** `missing` mówi gospodarzowi, czego brakuje. */
  | { createRuntime: null; hasDisplay: boolean; missing: string };

const NO_BROWSER = `ℹ️ Okna programu otwiera Chrome, Edge albo Chromium, a tu nie ma żadnej z tych przeglądarek.
   Strona startowa otworzy się w przeglądarce, która jest.`;

/** Jedyne miejsce, które wybiera, czym ten komputer otworzy okna. */
export function findRuntime(): Found {
  // Na Linuksie bez ekranu (serwer, sesja ssh) okna nie mają się gdzie pokazać.
  const hasDisplay =
    process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
  const browser = hasDisplay && findBrowser();
  if (!browser) return { createRuntime: null, hasDisplay, missing: NO_BROWSER };
  return { createRuntime: (setup) => createBrowserRuntime(browser, setup) };
}
