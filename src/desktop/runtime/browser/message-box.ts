import { escapeHtml } from '../../../core/server/pages/filled-page.ts';
import type { MessageBox, Windows } from '../runtime.ts';
import type { Displays } from './displays.ts';

const MARKS = { info: 'ℹ️', warning: '⚠️', error: '🛑', question: '❓' };

/** Czeka na kliknięcie, Enter albo Escape, od pierwszej chwili, w której przyciski widać. */
const choice = (first: number, cancel: number) => `var answer = new Promise((done) => {
  const buttons = [...document.querySelectorAll('button')];
  buttons.forEach((button, index) => { button.onclick = () => done(index); });
  buttons[${first}]?.classList.add('main');
  buttons[${first}]?.focus();
  addEventListener('keydown', ({ key }) => { if (key === 'Escape') done(${cancel}); });
})`;

const pageOf = ({
  kind = 'info',
  title,
  message,
  detail = '',
  buttons = ['OK'],
  defaultButton = 0,
  cancelButton = buttons.length - 1,
}: MessageBox) => `<!doctype html>
<html lang="pl"><meta charset="utf-8"><title>${escapeHtml(title)}</title><style>
  * { box-sizing: border-box; }
  html { scrollbar-width: none; }
  body { margin: 0; background: #1c1434; color: #fff7e8; font: 15px/1.5 Lexend, system-ui, sans-serif; }
  main { display: grid; grid-template-columns: auto 1fr; gap: 4px 16px; padding: 24px 24px 20px; overflow-wrap: anywhere; }
  i { grid-row: span 2; font: 28px/1 sans-serif; }
  strong { font-size: 17px; line-height: 1.35; white-space: pre-wrap; }
  p { margin: 4px 0 0; color: #cfc4ea; white-space: pre-wrap; }
  footer { display: flex; flex-wrap: wrap; justify-content: flex-end; gap: 10px; padding: 0 24px 24px; }
  button { min-height: 42px; padding: 8px 18px; border: 1px solid #4a3b7d; border-radius: 10px; background: #271d47; color: inherit; font: inherit; font-weight: 600; cursor: pointer; }
  button.main { border-color: #ffc53d; background: #ffc53d; color: #120d22; }
  button:focus-visible { outline: 3px solid #fff7e8; outline-offset: 2px; }
</style>
<main><i>${MARKS[kind]}</i><strong>${escapeHtml(message)}</strong><p>${escapeHtml(detail)}</p></main>
<footer>${buttons.map((label) => `<button>${escapeHtml(label)}</button>`).join('')}</footer>
<script>${choice(defaultButton, cancelButton)}</script></html>`;

/** Okienko z pytaniem to zwykłe małe okno: serwer obok niego działa dalej. */
export async function showMessageBox(
  windows: Windows,
  box: MessageBox,
  displays: Pick<Displays, 'all' | 'known'>,
) {
  const { buttons = ['OK'], cancelButton = buttons.length - 1, detail = '', window: parent } = box;
  // Trzy przyciski też mieszczą się w jednym rzędzie.
  const width = buttons.length > 2 ? 660 : 480;
  const lines = box.message.length / 42 + detail.length / 50 + detail.split('\n').length;
  const guess = Math.round(Math.min(700, 130 + lines * 23));
  const parentBounds = await parent?.getBounds();
  const place = (height: number) => {
    const around = parentBounds ?? displays.all()[0]?.workArea;
    const corner = around && {
      x: Math.round(around.x + (around.width - width) / 2),
      y: Math.round(around.y + Math.max(0, (around.height - height) / 3)),
    };
    return { width, height, ...corner };
  };
  const own = windows.open({
    title: box.title,
    ...place(guess),
    resizable: false,
    parent: parent ?? undefined,
    modal: true,
  });
  own.page.loadHtml(pageOf(box));
  await new Promise<void>((done) => {
    own.page.once('loaded', () => done());
    own.once('closed', () => done());
  });
  own.focus();
  const answer = own.page.run('answer').then(Number, () => cancelButton);
  // Pytanie o zajęty port potrafi stanąć, zanim wiadomo, gdzie jest środek ekranu.
  Promise.all([own.page.run('document.body.offsetHeight - innerHeight'), displays.known()]).then(
    ([missing]) => own.setBounds(place(guess + Number(missing))),
    () => {},
  );
  const chosen = await answer;
  own.destroy();
  return chosen;
}
