/*
 * Draws the tracks of the open bank with their controls and takes in new ones from drops, the file
 * chooser or playlists. The bank is asked for at each use because the page may switch to another,
 * but an intake keeps to the bank it began with. Edits change the bank's own objects and then call
 * redraw. Paths that won't play are collected in one map, filled after an intake and once for each
 * opened bank, and the rows read their warnings from it.
 */
import { html, nothing } from 'lit';
import { live } from 'lit/directives/live.js';
import { ref } from 'lit/directives/ref.js';
import { repeat } from 'lit/directives/repeat.js';
import { kolvatorPlayUrl, musicGamePlayUrl } from '../../../core/common/play-address.ts';
import { counted, plural } from '../../../core/common/polish.ts';
import { fieldValue } from '../../../ui/web/dom.ts';
import { followUpload } from '../../../ui/web/editor/document.ts';
import { fileButton } from '../../../ui/web/editor/file-drop.ts';
import { sayError, sayOnFailure } from '../../../ui/web/editor/status.ts';
import { fileNameOf } from '../../common/names.ts';
import type { MusicTrack } from '../../common/tracks.ts';
import { type Dropped, filesFromDataTransfer } from './dropped-files.ts';
import { EditorDnd } from './editor-dnd.ts';
import { addFilesToCurrentBank, type EditedBank, troubleWith } from './intake.ts';
import { button, swatches } from './page.ts';
import { createPreview } from './preview.ts';

const ACCEPTED =
  'audio/*,.vdjsample,.ogg,.html,.htm,.m3u,.m3u8,.pls,audio/mpeg,audio/wav,audio/mp4,audio/aac,audio/ogg,audio/flac,text/html';

/**
 * A kind sets the texts, whether tracks have colours, and how a path becomes a playback address.
 * The same address serves both checking and listening, so a warning speaks of what the preview
 * would play.
 */
export const FRAGMENTS = {
  coloured: true,
  trackPlaybackUrl: musicGamePlayUrl,
  zoneTitle: 'Upuść nagrania, .vdjsample lub listę VirtualDJ',
  zoneKinds: 'mp3, wav, vdjsample, folder, eksport HTML z VDJ, m3u / pls',
  nothingAdded: 'Nie znaleziono plików audio. Upuść nagrania, .vdjsample albo listę z VirtualDJ.',
};

export const DANCE: typeof FRAGMENTS = {
  coloured: false,
  trackPlaybackUrl: kolvatorPlayUrl,
  zoneTitle: 'Upuść nagrania lub listę VirtualDJ',
  zoneKinds: 'pliki audio, folder, eksport HTML z VDJ, m3u / pls',
  nothingAdded:
    'Nie znaleziono plików audio. Upuść nagrania albo listę z VirtualDJ (HTML / m3u). Pomijane są netsearch i cache VDJ.',
};

/**
 * An empty bank gives an empty text and not a zero.
 */
export const trackCount = ({ tracks }: EditedBank): string =>
  tracks.length > 0 ? `· ${tracks.length} utw.` : '';

/** Utwory otwartego banku i pole, na które upuszcza się nowe. */
export function createTrackRows(kind: typeof FRAGMENTS, bank: () => EditedBank, redraw: () => void) {
  const preview = createPreview(redraw);
  /** Ścieżki, spod których nic nie zagra, i dlaczego. */
  const dead = new Map<string, string>();
  // Weak, so remembering that a bank was checked doesn't keep it in memory once the page has let
  // go of it.
  const checked = new WeakSet<EditedBank>();
  // A counter and not a flag, because intakes can overlap: when the first of two ends, the zone
  // must still show that work goes on.
  let intakes = 0;

  async function findDead(tracks: readonly MusicTrack[]) {
    for (const { audio } of tracks) {
      // Tracks are checked one after another, and those with no sound assigned are skipped.
      const trouble = audio && (await troubleWith(kind.trackPlaybackUrl(audio)));
      if (trouble) dead.set(audio, trouble);
    }
    redraw();
  }

  /** Po przeniesieniu na inny laptop lista wygląda na całą, a utworów może nie być. */
  function checkOpened() {
    // This runs on every render, and findDead ends with a redraw. Without the check each render
    // would start another round, without end.
    if (checked.has(bank())) return;
    checked.add(bank());
    // Works on a copy, so removing or moving tracks during the waits doesn't make the loop skip
    // any.
    findDead([...bank().tracks]).catch(console.warn);
  }

  async function warnAboutDead(added: readonly MusicTrack[]) {
    await findDead(added);
    // Counts tracks and not paths: two added tracks with the same dead path count as two.
    const count = added.filter(({ audio }) => dead.has(audio)).length;
    if (count > 0)
      sayError(
        `${plural(count, 'Nie zagra', 'Nie zagrają', 'Nie zagra')} ${count} z ${counted(added.length, 'dodanego utworu', 'dodanych utworów', 'dodanych utworów')}: pliku nie ma, leży poza folderem domowym albo telewizor go nie odtworzy. Są zaznaczone na liście.`,
      );
  }

  async function takeIn(dropped: Promise<Dropped> | Dropped, position = -1) {
    // The bank is fixed before the first wait. Someone may open another one during the upload, and
    // the files still belong here.
    const into = bank();
    // New tracks are told apart by object identity, so a repeated name or path among them doesn't
    // matter.
    const before = new Set(into.tracks);
    intakes++;
    redraw();
    await sayOnFailure('Wgrywanie: ', async () => {
      const refused = await followUpload(addFilesToCurrentBank(into, await dropped, kind.coloured));
      const added = into.tracks.filter((track) => !before.has(track));
      // The new tracks are at the end of the list, and the inner splice lifts them off before the
      // outer one inserts them. With A, B and new C, D, position 0 gives C, D, A, B. A negative
      // position leaves them at the end.
      if (position >= 0 && added.length > 0)
        into.tracks.splice(position, 0, ...into.tracks.splice(-added.length));
      if (refused.length > 0)
        sayError(
          `Nie dodano: ${refused.join(', ')}. Telewizor tego nie zagra. Zapisz nagranie jeszcze raz jako MP3 i dodaj.`,
        );
      else if (added.length === 0) sayError(kind.nothingAdded);
      // Lista pokazuje się od razu: sprawdzenie wielu utworów trwa dłużej niż ich dodanie.
      else void sayOnFailure('Wgrywanie: ', () => warnAboutDead(added));
    });
    intakes--;
    redraw();
  }

  function updateTrack(track: MusicTrack, fields: Partial<MusicTrack>) {
    Object.assign(track, fields);
    redraw();
  }

  function moveTrack(from: number, to: number) {
    EditorDnd.moveInArray(bank().tracks, from, to);
    redraw();
  }

  function removeTrack(index: number) {
    // splice returns the removed track. If it is the one playing, it has to be stopped here, as
    // its pause button disappears with the row.
    if (preview.isPlaying(bank().tracks.splice(index, 1)[0])) preview.stop();
    redraw();
  }

  function listen(track: MusicTrack) {
    if (!track.audio) return sayError('Przypisz plik audio.');
    // The row has one button for both, so a second press stops the track.
    if (preview.isPlaying(track)) return preview.stop();
    preview.play(track, kind.trackPlaybackUrl(track.audio), 1, ({ name, message }) =>
      sayError(
        name === 'NotSupportedError'
          ? 'Nie udało się odtworzyć. Sprawdź czy plik jest poprawny (np. .vdjsample z Virtual DJ).'
          : `Nie można odtworzyć: ${message}`,
      ),
    );
  }

  function setupListDnd(list?: Element) {
    EditorDnd.sortable(list, { item: '.track', handle: '.drag-handle', onMove: moveTrack });
    EditorDnd.fileDrop(list, {
      item: '.track',
      onDrop: (data, index) => takeIn(filesFromDataTransfer(data), index),
    });
  }

  // The arrow is disabled when there is no track at the target: index -1 above the first row and
  // the list's length below the last both give undefined.
  const arrow = (sign: string, title: string, from: number, to: number) => html`
    <button type="button" class="button icon quiet" title=${title} ?disabled=${!bank().tracks[to]} @click=${() => moveTrack(from, to)}>${sign}</button>`;

  // The name field uses live since typing changes it in the page itself. The warning is looked up
  // by path, so tracks sharing a file are marked together.
  const row = (track: MusicTrack, index: number) => html`
    <li class="track">
      <span class="drag-handle" title="Przeciągnij, aby zmienić kolejność">⠿</span>
      <b class="figure">${index + 1}</b>
      ${arrow('↑', 'Przesuń w górę', index, index - 1)} ${arrow('↓', 'Przesuń w dół', index, index + 1)}
      <input
        placeholder="Nazwa wyświetlana" .value=${live(track.displayName ?? '')}
        @input=${(event: Event) => updateTrack(track, { displayName: fieldValue(event) })}
      >
      ${button(preview.isPlaying(track) ? '⏸' : '▶', () => listen(track), 'icon', 'Odsłuchaj')}
      ${button('✕', () => removeTrack(index), 'icon quiet', 'Usuń utwór')}
      <div class="line">
        <small title=${track.audio}>
          ${dead.has(track.audio) ? html`<b class="alarm">${dead.get(track.audio)}</b>` : nothing} ${fileNameOf(track.audio) || '—'}
        </small>
        ${kind.coloured ? swatches(track.color, (color) => updateTrack(track, { color })) : nothing}
      </div>
    </li>`;

  function drag(event: DragEvent) {
    // Cancelling dragover is what allows a drop at all, and cancelling the drop keeps the browser
    // from opening the file in place of the page.
    event.preventDefault();
    // One handler serves three events: dragover turns the highlight on, while dragleave and drop
    // turn it off.
    (event.currentTarget as HTMLElement).classList.toggle('drop', event.type === 'dragover');
    // The files are requested during the event itself, because the browser empties dataTransfer
    // once the handler has returned.
    if (event.type === 'drop' && event.dataTransfer) void takeIn(filesFromDataTransfer(event.dataTransfer));
  }

  const dropZone = () => html`
    <div class="drop-zone" title=${kind.zoneTitle} aria-busy=${intakes > 0} @dragover=${drag} @dragleave=${drag} @drop=${drag}>
      ${fileButton({
        label: 'Upuść nagrania albo listę z VirtualDJ',
        accept: ACCEPTED,
        several: true,
        className: 'quiet',
        take: (files) => takeIn({ files, paths: [] }),
      })}
      <small>${intakes > 0 ? 'Dodaję utwory…' : kind.zoneKinds}</small>
    </div>`;

  return () => {
    // Starts the check without waiting for it. The rows appear at once, and the warnings come with
    // a later redraw.
    checkOpened();
    return html`
      <ol class="track-rows" ${ref(setupListDnd)}>${repeat(bank().tracks, (track) => track, row)}</ol>
      ${dropZone()}`;
  };
}
