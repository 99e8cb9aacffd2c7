import { html, nothing, type TemplateResult } from 'lit';
import type { Card } from '../../common/question-cards.ts';
import { byId } from '../dom.ts';
import { scrollToCard } from './cards.ts';

export interface Finding {
  index: number;
  title: string;
  message: string;
}

export interface Findings {
  errors: readonly Finding[];
  warnings: readonly Finding[];
}

/** Zapis w tej chwili poszedłby bez pliku, który jest dopiero w drodze. */
export const stillUploading = (cards: readonly Card[]): Finding[] =>
  cards.flatMap(({ media, imageA, imageB, progress }, index) =>
    media.busy || imageA.busy || imageB.busy || progress
      ? { index, title: `Pytanie ${index + 1}`, message: 'Plik jeszcze się wgrywa – poczekaj chwilę.' }
      : [],
  );

type Action = (() => void) | null;

export interface CheckDialog {
  /** Karta z pierwszą uwagą, którą strona obrysowuje. */
  readonly flagged: number | undefined;
  showValidationModal(findings: Findings, onConfirmSave: Action, onConfirmDownload: Action): void;
  view(): TemplateResult;
}

const QUIZ_TEXTS = {
  title: '⚠️ Sprawdź quiz przed zapisem',
  withErrors: 'Wykryto błędy – warto je poprawić przed zapisem. Możesz zapisać mimo to.',
  withWarnings: 'Są drobne ostrzeżenia. Sprawdź je lub zapisz/pobierz.',
};

/** Okno z uwagami przed zapisem. Nic nie blokuje: zawsze można zapisać mimo to. */
export function createCheckDialog(redraw: () => void, texts = QUIZ_TEXTS): CheckDialog {
  let shown: Findings = { errors: [], warnings: [] };
  let save: Action = null;
  let download: Action = null;
  let flagged: number | undefined;

  const dialog = () => byId<HTMLDialogElement>('validationModal');

  function finish(action: Action) {
    dialog().close();
    flagged = undefined;
    redraw();
    action?.();
  }

  return {
    get flagged() {
      return flagged;
    },
    showValidationModal(findings, onConfirmSave, onConfirmDownload) {
      const first = findings.errors[0] ?? findings.warnings[0];
      if (!first) {
        (onConfirmSave ?? onConfirmDownload)?.();
        return;
      }
      [shown, save, download, flagged] = [findings, onConfirmSave, onConfirmDownload, first.index];
      redraw();
      dialog().showModal();
      scrollToCard(document.querySelector('.validation-error'));
    },
    view: () => html`
      <dialog id="validationModal" aria-labelledby="validation-title" @cancel=${(event: Event) => {
        event.preventDefault();
        finish(null);
      }}>
        <h2 id="validation-title">${texts.title}</h2>
        <p>${shown.errors.length > 0 ? texts.withErrors : texts.withWarnings}</p>
        ${list(shown.errors, 'errors')}${list(shown.warnings, 'warnings')}
        <div class="dialog-buttons">
          <button type="button" class="button" autofocus @click=${() => finish(null)}>Anuluj</button>
          <button type="button" class="button main" ?hidden=${!save} @click=${() => finish(save)}>Zapisz mimo to</button>
          <button type="button" class="button ${save ? '' : 'main'}" ?hidden=${!download} @click=${() => finish(download)}>Pobierz mimo to</button>
        </div>
      </dialog>`,
  };
}

const list = (findings: readonly Finding[], kind: string) =>
  findings.length > 0
    ? html`<ul class="findings ${kind}">${findings.map(({ title, message }) => html`<li>${title}: ${message}</li>`)}</ul>`
    : nothing;
