import { html, type TemplateResult } from 'lit';
import { mediaAddress } from '../../../../ui/common/media-address.ts';
import { followUpload } from '../../../../ui/web/editor/document.ts';
import { fileButton } from '../../../../ui/web/editor/file-drop.ts';
import { sendUpload } from '../../../../ui/web/editor/server-media.ts';
import { sayError } from '../../../../ui/web/editor/status.ts';
import type { ShipsSoloConfig } from '../../common/solo.ts';

type Music = Pick<ShipsSoloConfig, 'soundtrack' | 'soundtrackLoop'>;

const PREVIEW_VOLUME = 0.7;

export function createSoundtrackPanel(music: Music, redraw: () => void): () => TemplateResult {
  const preview = new Audio();
  let chosenName = '';
  preview.volume = PREVIEW_VOLUME;
  for (const event of ['play', 'pause']) preview.addEventListener(event, redraw);
  const stStopPlay = () => preview.pause();

  function stSetFile(path: string, name = '') {
    music.soundtrack = path;
    chosenName = name;
    stStopPlay();
    redraw();
  }

  function stTogglePlay() {
    if (!music.soundtrack) return sayError('Najpierw wybierz plik audio.');
    if (!preview.paused) return stStopPlay();
    preview.src = mediaAddress(music.soundtrack);
    preview.play().catch((error: Error) => {
      stStopPlay();
      if (error.name !== 'AbortError') sayError('Tego pliku nie da się odtworzyć. Wybierz go jeszcze raz.');
    });
  }

  async function take([file]: File[]) {
    if (!file) return;
    try {
      stSetFile((await followUpload(sendUpload(file, file.name))).path, file.name);
    } catch (error) {
      const reason = (error as Error).message.replace(/^Błąd( uploadu)?:? ?/, '');
      sayError(`Błąd uploadu: ${reason || 'serwer nie przyjął pliku'}`);
    }
  }

  return () => html`
    <section class="card">
      <h2>🎵 Soundtrack (tło muzyczne)</h2>
      <div class="row">
        ${fileButton({ label: '📁 Wybierz plik audio', accept: 'audio/*', take })}
        <button class="button" title="Odsłuchaj wybrany plik" @click=${stTogglePlay}>${preview.paused ? '▶' : '⏸'}</button>
        <button class="button" title="Stop" @click=${stStopPlay}>⏹</button>
      </div>
      <p class="row chosen-file" ?hidden=${!music.soundtrack}>
        🎵 <span>${chosenName || music.soundtrack.split('/').pop()}</span>
        <button class="button quiet" title="Usuń podkład" @click=${() => stSetFile('')}>✕</button>
      </p>
      <label class="row">
        <input type="checkbox" .checked=${music.soundtrackLoop} @change=${() => {
          music.soundtrackLoop = !music.soundtrackLoop;
          redraw();
        }}>
        <span>🔁 Odtwarzaj w pętli przez całą zabawę</span>
      </label>
      <p class="small muted">Odtwarzany przez admina podczas gry. Wybierz plik z dysku przez systemowe okno wyboru.</p>
    </section>`;
}
