import { html, render } from 'lit';
import type { ScreenMode } from '../../core/common/views.ts';
import type { Connection } from './connection.ts';
import { inPhonePanel } from './host-frame.ts';

/**
 * Panel w osobnym oknie mówi, że sala ogląda co innego, i daje swoją grę na telewizor.
 * W ramce robi to panel telefonu; wygląd stoi w `host-frame.css`.
 */
export function offerTv(connection: Connection, mode: ScreenMode): void {
  if (inPhonePanel) return;
  const line = document.createElement('p');
  line.className = 'tv-offer';
  document.body.prepend(line);
  const put = () => connection.send('screen_switch', { mode, keep: true });
  render(
    html`<span role="status">Tej gry nie ma teraz na TV</span>
      <button type="button" class="button main to-tv" @click=${put}>📺 DAJ NA TV</button>`,
    line,
  );
  connection.on('tv_shows', (shown) => document.documentElement.classList.toggle('off-tv', shown !== mode));
}
