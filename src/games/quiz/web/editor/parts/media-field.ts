/*
 * Draws the fields where a question card gets its picture or sound, by address, file button or
 * drag and drop. `mediaSection` picks the fields from the card's type and kind, and the inner
 * `field` draws each one from a small description. Chosen files go to `cards.uploadFile` and typed
 * paths to `cards.change`; the preview address comes from the store.
 */
import { html, nothing, type TemplateResult } from 'lit';
import type { Card, CardMedia } from '../../../../../ui/common/question-cards.ts';
import type { Cards } from '../../../../../ui/web/editor/cards.ts';
import { textField } from '../../../../../ui/web/editor/fields.ts';
import { dropFiles, fileButton } from '../../../../../ui/web/editor/file-drop.ts';
import type { MediaPlace, MediaStore } from '../../../../../ui/web/editor/media-store.ts';

/**
 * These values limit the accepted files and also decide whether `field` shows a preview.
 */
const AUDIO_TYPE = 'audio/*';
const PICTURE_TYPE = 'image/*';

interface MediaField {
  /**
   * Also the card property that holds this field's media, so it selects what is read and what is
   * changed.
   */
  place: MediaPlace;
  className: string;
  /** Końcówka identyfikatorów tego pola na stronie. */
  suffix: string;
  label: string;
  placeholder: string;
  hint: string;
  button: string;
  accept: string;
}

/** Pliki karty: jeden przy większości pytań, dwa przy HOT OR NOT, żadnego przy grach bez obrazka. */
export function mediaSection(card: Card, cards: Cards, store: MediaStore): TemplateResult | typeof nothing {
  // Checked before `kind.media`, so this type gets its two picture fields whatever its kind says.
  if (card.type === 'HOT_OR_NOT') {
    return html`<div class="media-pair">${(['A', 'B'] as const).map((side) => field(hotField(side, card.key)))}</div>`;
  }
  if (!card.kind.media) return nothing;
  // Any media kind other than `audio` is handled as a picture.
  const isAudio = card.kind.media === 'audio';
  return field({
    place: 'media',
    className: 'media-input',
    suffix: card.key,
    label: `🖼️ / 🎵 ${card.kind.mediaLabel ?? 'Obrazek (Media)'}`,
    placeholder: `http://... lub plik.${isAudio ? 'mp3' : 'jpg'} (Online/Lokalnie)`,
    hint: 'Wklej link URL lub wgraj plik przyciskiem obok.',
    button: '📂 Wgraj z dysku',
    accept: isAudio ? AUDIO_TYPE : PICTURE_TYPE,
  });

  function field({ place, className, suffix, label, placeholder, hint, button, accept }: MediaField) {
    const media = card[place];
    // Only the first file is taken; an empty selection does nothing.
    const take = ([file]: File[]) => file && void cards.uploadFile(card.key, place, file);
    const drop = dropFiles(accept, take);
    // The patch is merged into the media as it is when the change is applied, so a path typed
    // during an upload does not restore old values of other properties. For `imageA`, a patch of
    // `{ preview: 'x' }` leaves the path and `imageB` alone.
    const change = (patch: Partial<CardMedia>) =>
      cards.change(card.key, (now) => ({ [place]: { ...now[place], ...patch } }));
    // Sounds get an empty address, which hides the image and removes its `src`. Typing updates
    // only `path`; `preview` follows when the text field calls `done`, so unfinished addresses are
    // not loaded.
    const preview = accept === PICTURE_TYPE ? store.previewAddress(media.preview) : '';
    return html`
      <div class="media" @dragover=${drop.over} @dragleave=${drop.leave} @drop=${drop.drop}>
        <b class="media-label">${label}</b>
        <img class="preview" id="preview-${suffix}" alt="" loading="lazy" decoding="async"
          ?hidden=${preview === ''} src=${preview || nothing}>
        <div class="media-path">
          ${textField({
            className,
            value: media.path,
            placeholder,
            label,
            // Stara miniatura pokazywałaby na telefonach poprzedni obrazek.
            input: (path) => change({ path, small: '' }),
            done: (path) => change({ preview: path }),
          })}
          ${fileButton({ id: `upload-${suffix}`, label: button, accept, take })}
          <span class="loader" id="loader-${suffix}" role="status" aria-label="Wgrywam plik" ?hidden=${!media.busy}></span>
        </div>
        <small>${hint}</small>
      </div>`;
  }
}

/**
 * Side A with key `q1` gives the place `imageA` and the suffix `hot-a-q1`. The side in the suffix
 * keeps element ids distinct, as both fields belong to one card.
 */
const hotField = (side: 'A' | 'B', key: string): MediaField => ({
  place: `image${side}`,
  className: `hot-image-${side.toLowerCase()}-input`,
  suffix: `hot-${side.toLowerCase()}-${key}`,
  label: `🖼️ Obrazek ${side}`,
  placeholder: 'http://... lub plik.jpg (duży obrazek)',
  hint: 'Duży obrazek dla ekranu głównego',
  button: `📂 Wgraj ${side}`,
  accept: PICTURE_TYPE,
});
