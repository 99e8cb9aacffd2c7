/*
 * Builds the whole release notes page as one HTML string, with styles and script inside, so
 * nothing else has to be served for it. Versions and items pass through escapeHtml before they
 * enter the markup.
 */
import { escapeHtml } from '../../core/server/pages/filled-page.ts';
import type { ReleaseBlock } from '../common/news.ts';

/**
 * The middle grid row takes the leftover height, and min-height: 0 lets it shrink and scroll, so
 * the button stays visible under a long list.
 */
const STYLE = `
  * { box-sizing: border-box; margin: 0; padding: 0; }
  body { display: grid; grid-template-rows: auto 1fr auto; height: 100vh; padding: 28px 32px 24px; color: #fff7e8; background: radial-gradient(90% 60% at 50% -10%, #4a3466, transparent), #1c1434; font: 15px/1.5 Lexend, system-ui, sans-serif; }
  header { padding-bottom: 18px; }
  small { color: #ffc53d; font-size: 12px; font-weight: 600; letter-spacing: 0.18em; text-transform: uppercase; }
  h1 { font: 800 32px/1.15 Bricolage, system-ui, sans-serif; }
  header p { color: #b9addb; }
  main { min-height: 0; max-height: 420px; padding-right: 8px; overflow-y: auto; scrollbar-color: #4a3b7d transparent; }
  h2 { margin-bottom: 4px; color: #ffc53d; font-size: 15px; }
  ul + h2 { margin-top: 16px; }
  li { margin: 0 0 6px 18px; overflow-wrap: anywhere; }
  li::marker { color: #ffc53d; }
  button { justify-self: end; min-height: 44px; margin-top: 18px; padding: 8px 26px; border: 0; border-radius: 12px; color: #120d22; background: #ffc53d; font: 600 15px/1 Lexend, system-ui, sans-serif; cursor: pointer; }
  button:focus-visible { outline: 3px solid #fff7e8; outline-offset: 2px; }`;

export function releaseNotesPage(current: string, seen: string, blocks: readonly ReleaseBlock[]): string {
  // Version headings appear only with two or more blocks; a single block would repeat the version
  // in the header.
  const blockHtml = ({ version, items }: ReleaseBlock) =>
    (blocks.length > 1 ? `<h2>${escapeHtml(version)}</h2>` : '') +
    `<ul>${items.map((item) => `<li>${escapeHtml(item)}</li>`).join('')}</ul>`;
  // The script's understood promise is read by name from the program, so renaming it breaks
  // closing by button. It resolves on a click and stays pending otherwise. An empty seen version
  // drops the "Zmiany od wersji" line.
  return `<!doctype html>
<html lang="pl"><meta charset="utf-8"><title>Nowości</title><style>${STYLE}</style>
<header>
  <small>Tramvela Quiz ${escapeHtml(current)}</small>
  <h1>Co nowego</h1>
  ${seen ? `<p>Zmiany od wersji ${escapeHtml(seen)}</p>` : ''}
</header>
<main tabindex="-1">${blocks.map(blockHtml).join('')}</main>
<button>Rozumiem</button>
<script>
  const button = document.querySelector('button');
  var understood = new Promise((done) => { button.onclick = () => done(true); });
  button.focus();
</script></html>`;
}
