import './photo-section.css';
import { html, nothing, type TemplateResult } from 'lit';
import { repeat } from 'lit/directives/repeat.js';
import { type Card, type CardPhoto, WYBORCZY_MUSIC } from '../../../../../ui/common/question-cards.ts';
import type { Cards } from '../../../../../ui/web/editor/cards.ts';
import { textField } from '../../../../../ui/web/editor/fields.ts';
import { dropFiles, fileButton } from '../../../../../ui/web/editor/file-drop.ts';
import { resolveMediaUrl } from '../../../../../ui/web/editor/server-media.ts';
import type { PhotoLists } from './photo-lists.ts';
import { photoQuality } from './photo-quality.ts';

const SEVERAL = '📂 Dodaj zdjęcia (wiele naraz)';

export function photoSection(card: Card, cards: Cards, lists: PhotoLists): TemplateResult {
  const isHnc = card.type === 'HNC';
  const take = (files: File[]) => void lists.addPhotos(card.key, files);
  const drop = dropFiles('image/*', take);
  return html`
    <div class="photos" @dragover=${drop.over} @dragleave=${drop.leave} @drop=${drop.drop}>
      ${isHnc ? nothing : music()}
      <h3>🖼️ ${isHnc ? 'Zdjęcia uczestników turnieju' : 'Zdjęcia kandydatów'}</h3>
      ${isHnc ? legend : nothing}
      <div class="photo-tools">
        ${fileButton({ label: SEVERAL, accept: 'image/*', several: true, take })}
        ${isHnc ? fileButton({ label: '📎 Dodaj jedno zdjęcie', accept: 'image/*', take }) : nothing}
        <button type="button" class="button" @click=${() => lists.shufflePhotos(card.key)}>🎲 RANDOM kolejność</button>
      </div>
      <ol class="photo-rows">${repeat(card.photos, ({ key }) => key, row)}</ol>
      <p class="wait" role="status" ?hidden=${!card.progress}>${card.progress}</p>
      ${isHnc && card.photos.length > 0 ? count(card.photos.length) : nothing}
    </div>`;

  function music() {
    const take = ([file]: File[]) => file && void lists.uploadWybMusic(card.key, file);
    return html`
      <h3>🎵 Muzyka w tle</h3>
      <div class="media-path">
        ${textField({
          className: 'wyb-music-input',
          value: card.bgMusic,
          placeholder: WYBORCZY_MUSIC,
          label: 'Muzyka w tle',
          input: (bgMusic) => cards.change(card.key, { bgMusic }),
        })}
        ${fileButton({ label: '📂 Zmień', accept: 'audio/*', take })}
      </div>`;
  }

  function row(photo: CardPhoto, index: number) {
    const address = resolveMediaUrl(photo.url);
    const picture = html`<img alt="" src=${address} loading="lazy" @load=${judge} @error=${hide}>`;
    const change = (text: string) =>
      cards.change(card.key, ({ photos }) => ({
        photos: photos.map((each) => (each.key === photo.key ? { ...each, text } : each)),
      }));
    return html`
      <li class="photo-row">
        ${isHnc ? html`<a href=${address} target="_blank" rel="noopener" title="Pokaż zdjęcie">${picture}</a>` : picture}
        ${textField({ className: 'photo-text', value: photo.text, placeholder: 'Opis / imię (opcjonalnie)', input: change })}
        <span class="badge quality" hidden></span>
        <button type="button" class="button quiet" title="Wyżej" @click=${() => lists.movePhoto(card.key, index, -1)}>▲</button>
        <button type="button" class="button quiet" title="Niżej" @click=${() => lists.movePhoto(card.key, index, 1)}>▼</button>
        <button type="button" class="button quiet" title="Usuń zdjęcie" @click=${() => lists.removePhoto(card.key, photo)}>✕</button>
      </li>`;
  }

  /** Rozmiar zna dopiero wczytane zdjęcie, więc znaczek dopisuje się przy nim, poza stanem edytora. */
  function judge({ currentTarget }: Event) {
    const { naturalWidth, naturalHeight, parentElement } = currentTarget as HTMLImageElement;
    const row = parentElement?.closest<HTMLElement>('.photo-row');
    const badge = row?.querySelector<HTMLElement>('.quality');
    if (!row || !badge) return;
    const quality = photoQuality(card.type, naturalWidth, naturalHeight);
    badge.hidden = !quality;
    badge.textContent = quality?.text ?? '';
    badge.title = `${naturalWidth}×${naturalHeight} px`;
    row.dataset.quality = quality?.level ?? '';
  }
}

function hide({ currentTarget }: Event) {
  (currentTarget as HTMLElement).style.visibility = 'hidden';
}

const legend = html`
  <div class="help">
    <b>📌 Legenda:</b> Wgraj 4, 8 lub 16 zdjęć. Każde zdjęcie to jeden uczestnik turnieju. Opis (opcjonalny)
    wyświetla się pod zdjęciem na ekranie i telefonie — zamiast nazwy pliku. Gracze głosują A lub B, zwycięzca
    przechodzi dalej. Za oddanie głosu w każdym meczu gracz dostaje 10 punktów. Użyj 🎲 RANDOM aby losowo
    wymieszać kolejność przed turniejem.
  </div>`;

function count(photos: number) {
  const isRight = [4, 8, 16].includes(photos);
  return html`
    <p class="photo-count">
      Liczba zdjęć: <b class=${isRight ? 'ok' : 'alarm'}>${photos}</b>
      ${isRight ? '✓' : '— wymagane: 4, 8 lub 16'}
    </p>`;
}
