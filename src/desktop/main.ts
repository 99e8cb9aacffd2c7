import '../core/server/safe-stdio.ts';
import { findBrowser } from './runtime/browser/find-browser.ts';

/** Na Linuksie bez ekranu (serwer, sesja ssh) okna nie mają się gdzie pokazać. */
const hasDisplay =
  process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
const browser = findBrowser();

if (hasDisplay && browser) {
  const { startProgram } = await import('./program.ts');
  await startProgram(browser);
} else {
  if (hasDisplay) {
    console.log(
      'ℹ️ Okna programu otwiera Chrome, Edge albo Chromium, a tu nie ma żadnej z tych przeglądarek.',
    );
    console.log('   Strona startowa otworzy się w przeglądarce, która jest.');
  } else process.env.TRAMVELA_NO_BROWSER ||= '1';
  await import('../main.ts');
}
