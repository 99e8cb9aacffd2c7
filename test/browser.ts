import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import { PATIENCE } from './patience.ts';
import { GUEST_HOST } from './server.ts';

export const DEVICES = {
  tv: { viewport: { width: 1920, height: 1080 } },
  laptop: { viewport: { width: 1280, height: 720 } },
  phone: { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true, deviceScaleFactor: 2 },
} satisfies Record<string, BrowserContextOptions>;

export async function openBrowser(): Promise<Browser> {
  const browser = await chromium.launch({
    // Zwykły Chromium także bez ekranu składa okno z paskami: każda strona kosztuje kilka razy więcej procesora.
    executablePath: '/usr/bin/chromium-headless-shell',
    args: [
      '--no-sandbox',
      '--autoplay-policy=no-user-gesture-required',
      '--use-fake-device-for-media-stream',
      '--use-fake-ui-for-media-stream',
      // Na komputerze bez sieci film między oknami nie miałby którędy iść.
      '--allow-loopback-in-peer-connection',
      `--host-resolver-rules=MAP ${GUEST_HOST} 127.0.0.1`,
    ],
  });
  browser.on('context', (device) => device.setDefaultTimeout(PATIENCE.timeout));
  return browser;
}

/** Osobne urządzenie: własne ciasteczka, pamięć i rozmiar. Błędy skryptów strony kończą test. */
export async function visit(
  browser: Browser,
  device: keyof typeof DEVICES,
  address: string,
  options: BrowserContextOptions = {},
): Promise<Page> {
  const page = await (await browser.newContext({ ...DEVICES[device], ...options })).newPage();
  page.on('pageerror', (error) => {
    throw error;
  });
  await page.goto(address);
  return page;
}
