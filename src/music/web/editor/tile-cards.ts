/*
 * Draws the cards on which sound tiles are edited and handles choosing, measuring and previewing
 * their sounds. The tiles belong to the caller: edits are written straight into the given objects
 * and followed by redraw, and the returned function renders all cards from tiles(). Upload, search
 * results and links all end in setSound, which closes the search and forgets the old gain.
 * Searching and measuring wait for the server, so each ties its answer to the tile or request it
 * was started for.
 */
import { html, nothing } from 'lit';
import { live } from 'lit/directives/live.js';
import { ref } from 'lit/directives/ref.js';
import { repeat } from 'lit/directives/repeat.js';
import { clamp01 } from '../../../core/common/numbers.ts';
import { isWebAddress, musicGamePlayUrl } from '../../../core/common/play-address.ts';
import { withComma } from '../../../core/common/polish.ts';
import { readNumber } from '../../../core/common/read.ts';
import { fieldValue } from '../../../ui/web/dom.ts';
import { followUpload } from '../../../ui/web/editor/document.ts';
import { fileButton } from '../../../ui/web/editor/file-drop.ts';
import { asHeard, asMp3 } from '../../../ui/web/editor/heard-sound.ts';
import { sayError, sayOnFailure } from '../../../ui/web/editor/status.ts';
import { unlessInHand } from '../../../ui/web/field-in-hand.ts';
import { formOf } from '../../../ui/web/requests.ts';
import { fileNameOf } from '../../common/names.ts';
import { isGain } from '../../common/play.ts';
import { isPicture, type MusicTile } from '../../common/tiles.ts';
import { ask, askQuietly } from '../ask.ts';
import { isAudioFile } from './dropped-files.ts';
import { EditorDnd } from './editor-dnd.ts';
import { button, swatches } from './page.ts';
import { createPreview } from './preview.ts';

const ICONS = '😊 😌 💥 🎵 🔥 😱 😂 👍 ❤️ 🎉 🤫 😴 🥁 🎤 📢 ⚡ 🌟 💡 🎸 🎹'.split(' ');
const SEARCH_PAUSE_MS = 300;
const CANNOT_PLAY = 'Nie można odtworzyć. Sprawdź czy plik istnieje w uploads.';

interface Options {
  api: string;
  tiles(): MusicTile[];
  redraw(): void;
  /** Dźwięk może być też adresem w sieci. */
  links?: boolean;
}

interface Found {
  path: string;
  name: string;
}

/** Karty kafelków, te same w samplerze i w Orvessie. */
export function createTileCards({ api, tiles, redraw, links }: Options) {
  const preview = createPreview(redraw);
  // A set, because several tiles can be measured at once. Membership disables the button on that
  // tile's card only.
  const measuring = new Set<MusicTile>();
  // One search is open at a time for all cards; starting one on another tile closes the previous
  // list.
  let search: { tile: MusicTile; files: Found[] } | undefined;
  let searchTimer = 0;

  function change(tile: MusicTile, fields: Partial<MusicTile>) {
    Object.assign(tile, fields);
    redraw();
  }

  /** Mnożnik zmierzony dla poprzedniego dźwięku zrobiłby nowy za głośnym albo za cichym. */
  function setSound(tile: MusicTile, audio: string) {
    // Stops a search still waiting to be sent, since its results are no longer wanted once a sound
    // has been picked.
    clearTimeout(searchTimer);
    search = undefined;
    change(tile, { audio, normalizedGain: undefined });
  }

  function uploadAudio(tile: MusicTile, file: File) {
    return sayOnFailure('Błąd uploadu: ', async () => {
      // Audio and video go through different preparation, and anything else is refused here before
      // it is uploaded. The thrown text becomes the message that sayOnFailure reports.
      const isRecording = isAudioFile(file);
      if (!isRecording && !file.type.startsWith('video/')) throw new Error(`„${file.name}” to nie nagranie.`);
      const sent = formOf({ file: await (isRecording ? asHeard(file) : asMp3(file)) });
      // The path may be absent from the reply; then the tile keeps the sound it had.
      const { filepath } = await ask<{ filepath?: string }>('POST', '/upload', sent);
      if (filepath) setSound(tile, filepath);
      else sayError('Serwer nie zwrócił ścieżki pliku.');
    });
  }

  function searchAudioForTile(tile: MusicTile, text: string, pause: number) {
    clearTimeout(searchTimer);
    // While typing continues on the same tile the earlier results stay visible until new ones
    // come. Another tile starts with an empty list, so it doesn't show results that were found for
    // its neighbour.
    const mine = { tile, files: search?.tile === tile ? search.files : [] };
    search = mine;
    searchTimer = window.setTimeout(async () => {
      const reply = await askQuietly<{ files: Found[] }>(
        'GET',
        `${api}/audio-files?q=${encodeURIComponent(text)}`,
      );
      // Writes into this request's own record and not into search. If the text changed meanwhile,
      // a late answer lands in an abandoned object and can't overwrite newer results. A failed
      // request empties the list.
      mine.files = reply?.files ?? [];
      redraw();
    }, pause);
  }

  async function analyzeLoudnessForTile(tile: MusicTile) {
    // The address is remembered because the sound may change during the wait. If A is being
    // measured and the tile moves on to B, the gain for A is dropped.
    const url = tile.audio;
    if (!isWebAddress(url)) return;
    measuring.add(tile);
    redraw();
    const reply = await askQuietly<{ gain: number }>('POST', '/api/audio/analyze-loudness', { url });
    measuring.delete(tile);
    // Even with no fields to set, change is called for its redraw, which makes the button usable
    // again.
    change(tile, reply && tile.audio === url ? { normalizedGain: reply.gain } : {});
  }

  // The ?? matters here: a volume of 0 stays 0, where || would turn it into 100.
  const volumeOf = (tile: MusicTile) => readNumber(tile.volume) ?? 100;

  function previewTile(tile: MusicTile) {
    if (!tile.audio.trim())
      return sayError('Przypisz najpierw dźwięk do kafelka (Upload lub Szukaj w uploads).');
    // Percent becomes a fraction, so 35 plays at 0.35, and clamping holds odd stored values
    // between 0 and 1. The tile itself is the preview key, while search results use their path.
    preview.play(tile, musicGamePlayUrl(tile.audio), clamp01(volumeOf(tile) / 100), () =>
      sayError(CANNOT_PLAY),
    );
  }

  function previewAudioFromPath(path: string) {
    // The same button starts and stops, so a second press on a playing result ends it.
    if (preview.isPlaying(path)) preview.stop();
    else preview.play(path, musicGamePlayUrl(path), 1, () => sayError(CANNOT_PLAY));
  }

  function setupTileDnd(grid?: Element) {
    const items = { item: '.tile-card', grid: true };
    EditorDnd.sortable(grid, {
      ...items,
      handle: '.drag-handle',
      onMove(from, to) {
        // The order is changed inside the array that tiles() returns, so it must hand out the live
        // array; with a copy the move would be lost.
        EditorDnd.moveInArray(tiles(), from, to);
        redraw();
      },
    });
    EditorDnd.fileDrop(grid, {
      ...items,
      onDrop({ files }, index) {
        // The first audio file wins wherever it lies among the dropped ones: from a picture and an
        // mp3 the mp3 is taken. With no audio the first file goes on to uploadAudio, which accepts
        // video and refuses the rest.
        const [tile, file] = [tiles()[index], [...files].find(isAudioFile) ?? files[0]];
        if (tile && file) void followUpload(uploadAudio(tile, file));
        else if (tile) sayError('Upuść plik audio (mp3, wav, .vdjsample…).');
      },
    });
  }

  const foundFiles = (tile: MusicTile, files: Found[]) => html`
    <ul class="found">
      ${files.map(
        ({ path, name }) => html`
          <li>
            ${button(preview.isPlaying(path) ? '⏸' : '▶', () => previewAudioFromPath(path), 'icon', 'Odsłuchaj')}
            ${button(name, () => setSound(tile, path), 'quiet')}
          </li>`,
      )}
    </ul>`;

  function linkField(tile: MusicTile) {
    const take = (event: Event) => {
      const address = fieldValue(event).trim();
      // Text that isn't a web address is ignored, so clearing the field doesn't remove the tile's
      // sound.
      if (!isWebAddress(address)) return;
      // Has to come before measuring: the analysis reads the address from the tile, and setSound
      // clears the gain that the analysis then fills in.
      setSound(tile, address);
      void analyzeLoudnessForTile(tile);
    };
    const gain = tile.normalizedGain;
    const hint = isGain(gain) ? `Mnożnik: ${withComma(gain, 2)}` : 'Analizuj głośność (dla linków)';
    return html`
      <div class="line">
        <input placeholder="lub wklej URL (http...)" .value=${unlessInHand(isWebAddress(tile.audio) ? tile.audio : '')} @change=${take}>
        <button type="button" class="button icon" title=${hint} ?disabled=${measuring.has(tile)} @click=${() => analyzeLoudnessForTile(tile)}>
          ${measuring.has(tile) ? '…' : '📊'}
        </button>
      </div>`;
  }

  // Focus searches at once with an empty query, while typing waits for 300 ms without another
  // keystroke, as each call cancels the previous timer. The sliders and boxes use live because the
  // user changes them directly in the page, and Lit would otherwise compare with the last rendered
  // value.
  const soundFields = (tile: MusicTile) => html`
    <p class="caption">Dźwięk (MP3/WAV) <span title=${tile.audio}>${fileNameOf(tile.audio) || '—'}</span></p>
    <div class="line">
      ${fileButton({ label: '📁 Upload', accept: 'audio/*,.vdjsample,.ogg', take: ([file]) => file && followUpload(uploadAudio(tile, file)) })}
      <input
        type="search" placeholder="Szukaj w uploads..."
        @focus=${() => searchAudioForTile(tile, '', 0)}
        @input=${(event: Event) => searchAudioForTile(tile, fieldValue(event), SEARCH_PAUSE_MS)}
      >
    </div>
    ${search?.tile === tile && search.files.length > 0 ? foundFiles(tile, search.files) : nothing}
    ${links ? linkField(tile) : nothing}
    <label class="line caption level">
      <span>Głośność kafelka: ${volumeOf(tile)}%</span>
      <input type="range" min="0" max="100" .value=${live(String(volumeOf(tile)))} @input=${(event: Event) => change(tile, { volume: Number(fieldValue(event)) })}>
    </label>
    <label class="caption">
      <input type="checkbox" .checked=${live(Boolean(tile.loop))} @change=${() => change(tile, { loop: !tile.loop })}> 🔁 Odtwarzaj w pętli
    </label>`;

  const iconButton = (tile: MusicTile, image: string) => html`
    <button type="button" aria-pressed=${tile.image === image} @click=${() => change(tile, { image })}>${image}</button>`;

  // One field, image, holds either an emoji or a picture address. isPicture decides whether it is
  // drawn as an image and whether it appears in the address field, so choosing one kind replaces
  // the other.
  const card = (tile: MusicTile, position: number) => html`
    <section class="card tile-card" aria-label="Kafelek ${position + 1}">
      <header class="line">
        <span class="drag-handle" title="Przeciągnij kafelek w inne miejsce">⠿</span>
        <i class="sample" style="background: ${tile.color}">${isPicture(tile.image) ? html`<img src=${tile.image} alt="">` : tile.image}</i>
        <h3>Kafelek ${position + 1}</h3>
        ${button('▶', () => previewTile(tile), 'icon', 'Odsłuchaj')} ${button('■', preview.stop, 'icon', 'Stop')}
      </header>
      <div class="line caption">Kolor ${swatches(tile.color, (color) => change(tile, { color }))}</div>
      <label class="line caption">
        Opis <input placeholder="np. Uśmiech" .value=${live(tile.label)} @input=${(event: Event) => change(tile, { label: fieldValue(event) })}>
      </label>
      <p class="caption">Ikona (wybierz ze zbioru)</p>
      <div class="icons">${ICONS.map((icon) => iconButton(tile, icon))}</div>
      <input
        placeholder="lub URL obrazka" .value=${unlessInHand(isPicture(tile.image) ? tile.image : '')}
        @change=${(event: Event) => change(tile, { image: fieldValue(event).trim() })}
      >
      ${soundFields(tile)}
    </section>`;

  // Keyed by the tile object, so a moved card takes its page elements along, including text typed
  // in its search field. The same object must not appear twice in the list.
  return () =>
    html`<div class="tile-cards" ${ref(setupTileDnd)}>${repeat(tiles(), (tile) => tile, card)}</div>`;
}
