/*
 * Renders the two settings sections of the editor page: where the quiz appears in the host's
 * panel, and what the welcome and thanks screens show. Values are read from editor.form during
 * rendering, and input handlers send patches back through editor.change, which replaces the form
 * and redraws. The golden list switch is the exception: it goes to golden and is not part of the
 * quiz file.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { fieldValue } from '../../../../ui/web/dom.ts';
import { checkBox, textField } from '../../../../ui/web/editor/fields.ts';
import { fileButton } from '../../../../ui/web/editor/file-drop.ts';
import { thanksFields } from '../../../quiz/web/editor/parts/page-parts.ts';
import type { Golden } from './golden.ts';
import type { PartyEditor } from './party-editor.ts';

export function listSettings(editor: PartyEditor, golden: Golden): TemplateResult {
  // Taken afresh on each render; the form object is replaced on change, so these values must not
  // be kept between renders.
  const { isSideList, sideListLabel, defaultPoints } = editor.form;
  // The side list checkbox calls syncSideListFilenameField directly, so ticking it changes the
  // filename along with the flag. The tab name field is hidden, not removed, when the box is
  // clear, and its text stays in the form for the next time it is ticked.
  return html`
    <h2>📋 Gdzie trafi ten quiz w panelu rozgrywki?</h2>
    ${checkBox(html`<span><b>Lista boczna</b> (zakładka obok Złotej Listy)</span>`, {
      id: 'side-list',
      checked: isSideList,
      toggle: editor.syncSideListFilenameField,
    })}
    <p class="muted small">
      Bez zaznaczenia: klasyczna lista pytań, grana po kolei. Z zaznaczeniem: dodatkowa zakładka, po którą sięgasz
      w każdej chwili; nazwa dostaje przedrostek „SL - ”, a plik pole partySideList.
    </p>
    <label class="field" ?hidden=${!isSideList}>
      Nazwa zakładki na liście bocznej (opcjonalnie):
      <input id="side-list-label" autocomplete="off" placeholder="np. Test wiedzy o młodej parze" .value=${live(sideListLabel)}
        @input=${(event: Event) => editor.change({ sideListLabel: fieldValue(event) })}>
    </label>
    ${checkBox('Złota lista w panelu admina', { checked: golden.isInPanel, toggle: golden.switchInPanel })}
    <p class="muted small">
      Po wyłączeniu zakładka złotej listy znika z pilota. Listy boczne „SL -” zostają, a pytania dalej edytujesz tutaj.
    </p>
    <label class="field">
      Domyślne punkty za pytanie
      <input id="default-points" type="number" min="1" max="1000" .value=${live(defaultPoints)}
        @input=${(event: Event) => editor.change({ defaultPoints: fieldValue(event) })}>
    </label>
    <p class="muted small">
      Punkty dla QUIZ / OPEN / LETTER / ESTIMATION. Można nadpisać w karcie pytania. Statki: 5 pkt/trafienie.
    </p>`;
}

export function screenSettings(editor: PartyEditor): TemplateResult {
  // Detaching change from the editor works because it is a closure and does not use this.
  const { form, change } = editor;
  // The preview has its own form value, separate from logoUrl, so the picture need not follow each
  // typed character.
  const logo = editor.media.previewAddress(form.logoPreview);

  // The name serves as form key, patch key and part of the CSS class, so the four fields share one
  // builder.
  const field = (name: 'title' | 'subtitle' | 'logoUrl' | 'introMusicUrl', label: string) =>
    textField({
      className: `welcome-${name}`,
      value: form[name],
      label,
      input: (text) => change({ [name]: text }),
      // The logo preview is updated only when editing is done, which avoids requesting an image
      // for a half-typed address. For the other three fields the callback does nothing.
      done: (text) => name === 'logoUrl' && change({ logoPreview: text }),
    });
  // Takes the first chosen file and does nothing if the selection is empty. The promise can be
  // discarded because the editor's upload handlers catch upload errors and show them as a status.
  const uploadButton = (accept: string, upload: (file: File) => Promise<void>) =>
    fileButton({ label: '📁 Wgraj', accept, take: ([file]) => file && void upload(file) });

  // When no preview address is available the image is left out, but its container stays in the
  // page.
  return html`
    <h2>🥳 Ekran powitalny (widoczny przed startem rozgrywki)</h2>
    <p class="muted small">
      Pokazywany na głównym ekranie w trybie Party Quiz, zanim admin wystartuje pierwsze pytanie. Domyślne wartości
      to logo Tramvela Quiz i muzyka oczekiwania.
    </p>
    <label class="field">Tytuł: ${field('title', 'Tytuł')}</label>
    <label class="field">Podtytuł: ${field('subtitle', 'Podtytuł')}</label>
    <b class="media-label">Logo:</b>
    <div class="media-path">${field('logoUrl', 'Logo')}${uploadButton('image/*', editor.handleWelcomeLogoUpload)}</div>
    <div id="welcome-logo-preview">${logo ? html`<img src=${logo} alt="Logo">` : nothing}</div>
    <b class="media-label">Muzyka w tle (pętla):</b>
    <div class="media-path">
      ${field('introMusicUrl', 'Muzyka w tle (pętla)')}${uploadButton('audio/*', editor.handleWelcomeMusicUpload)}
    </div>
    <p class="muted small">Domyślnie używamy tej samej pętli co Tramvela Quiz.</p>
    ${thanksFields(editor, editor.media)}`;
}
