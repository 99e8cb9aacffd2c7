import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { byId, fieldValue } from '../../../../../ui/web/dom.ts';
import { type Cards, scrollToCard } from '../../../../../ui/web/editor/cards.ts';
import { fileButton } from '../../../../../ui/web/editor/file-drop.ts';
import type { MediaStore } from '../../../../../ui/web/editor/media-store.ts';

/** Kawałki strony wspólne dla edytorów quizu i Party Quizu. */

export const nameField = (name: string, input: (name: string) => void): TemplateResult => html`
  <section class="card name">
    <label class="field">
      Nazwa pliku (ID)
      <input id="filename" autocomplete="off" placeholder="np. quiz_muzyczny" .value=${live(name)}
        @input=${(event: Event) => input(fieldValue(event))}>
    </label>
  </section>`;

export const noQuestions = html`
  <div class="state">
    <h2>Od czego zaczynamy?</h2>
    <p class="muted">Wybierz rodzaj pierwszego pytania. Kolejność zmienisz później strzałkami.</p>
  </div>`;

export function addButtons(
  cards: Cards,
  buttons: readonly (readonly [type: string, label: string])[],
): TemplateResult {
  const add = (type: string) => {
    const card = document.getElementById(`card-${cards.addQuestion(type)}`);
    scrollToCard(card);
    card?.querySelector<HTMLElement>('.q-text')?.focus({ preventScroll: true });
  };
  return html`
    <div class="add">
      ${buttons.map(
        ([type, label]) =>
          html`<button type="button" class="button" @click=${() => add(type)}>${label}</button>`,
      )}
    </div>`;
}

export interface ThanksForm {
  thanksText: string;
  thanksImage: string;
  thanksPreview: string;
}

export interface ThanksEditor {
  readonly form: ThanksForm;
  change(patch: Partial<ThanksForm>): void;
  handleThanksImageUpload(file: File): Promise<void>;
}

export function thanksFields(editor: ThanksEditor, media: MediaStore, note?: string): TemplateResult {
  const { thanksText, thanksImage, thanksPreview } = editor.form;
  const preview = media.previewAddress(thanksPreview);
  return html`
    <h2>🎉 Ekran końcowy (opcjonalny)</h2>
    ${note ? html`<p class="small muted">${note}</p>` : nothing}
    <label class="field">
      Tekst podziękowania:
      <textarea id="thanks-text" rows="3" .value=${live(thanksText)}
        placeholder="np. Dziękujemy za udział w quizie! Do zobaczenia następnym razem!"
        @input=${(event: Event) => editor.change({ thanksText: fieldValue(event) })}></textarea>
    </label>
    <b class="media-label">Obrazek (opcjonalny):</b>
    <div class="media-path">
      <input id="thanks-image" aria-label="Obrazek ekranu końcowego" autocomplete="off"
        placeholder="/uploads/obrazek.webp" .value=${live(thanksImage)}
        @input=${(event: Event) => editor.change({ thanksImage: fieldValue(event) })}
        @change=${(event: Event) => editor.change({ thanksPreview: fieldValue(event) })}>
      ${fileButton({
        id: 'thanks-image-file',
        label: '📁 Wybierz',
        accept: 'image/*',
        take: ([file]) => file && void editor.handleThanksImageUpload(file),
      })}
    </div>
    <div id="thanks-image-preview">${preview ? html`<img src=${preview} alt="Podgląd">` : nothing}</div>`;
}

export interface Imports {
  loadFromFile(file: File): Promise<void>;
  loadFromPackage(file: File): Promise<void>;
  /** `false`: okno zostaje otwarte. */
  loadFromPaste(text: string): boolean | Promise<boolean>;
}

export const importButtons = (editor: Imports): TemplateResult => html`
  <h2>Szybkie akcje:</h2>
  <div class="quick">
    <button type="button" class="button" @click=${openPasteModal}>📋 Wklej JSON</button>
    ${fileButton({
      id: 'file-input',
      label: '📂 Z dysku',
      accept: '.json',
      take: ([file]) => file && void editor.loadFromFile(file),
    })}
    ${fileButton({
      id: 'package-input',
      label: '📦 Importuj pakiet (ZIP)',
      accept: '.zip',
      className: 'wide',
      take: ([file]) => file && void editor.loadFromPackage(file),
    })}
  </div>`;

const pasteModal = () => byId<HTMLDialogElement>('pasteModal');
const pasteArea = () => byId<HTMLTextAreaElement>('pasteArea');

function openPasteModal() {
  pasteArea().value = '';
  pasteModal().showModal();
}

export const pasteDialog = (editor: Imports): TemplateResult => html`
  <dialog id="pasteModal" aria-labelledby="paste-title">
    <h2 id="paste-title">Wklej kod JSON</h2>
    <p>
      Wklej treść pliku JSON. Dla quizu z obrazkami/audio użyj „Importuj pakiet” – wgraj plik .zip (quiz + pliki).
    </p>
    <textarea id="pasteArea" aria-label="Kod JSON" rows="12" spellcheck="false"></textarea>
    <div class="dialog-buttons">
      <button type="button" class="button" @click=${() => pasteModal().close()}>Anuluj</button>
      <button type="button" class="button main"
        @click=${async () => (await editor.loadFromPaste(pasteArea().value)) && pasteModal().close()}>Załaduj</button>
    </div>
  </dialog>`;
