/** Kawałki, które wyglądają tak samo na telewizorze i na tablecie. */
import { html, type TemplateResult } from 'lit';
import { letterOf } from '../common/set.ts';

/** Tyle podium dochodzi do zwycięzcy; tablety do tej chwili milczą. */
export const WINNER_SHOWN_MS = 4550;

/** Kolejne znaczniki są ważniejsze: dobra odpowiedź przykrywa i wybór, i błąd. */
export interface PlateMarks {
  blank?: boolean;
  gone?: boolean;
  selected?: boolean;
  locked?: boolean;
  wrong?: boolean;
  correct?: boolean;
}

const MARKS = ['blank', 'gone', 'selected', 'locked', 'wrong', 'correct'] as const;

export const plateClass = (marks: PlateMarks): string =>
  `plate ${MARKS.filter((mark) => marks[mark]).pop() ?? ''}`;

export const plateFace = (index: number, text: string | (string | TemplateResult)[]): TemplateResult =>
  html`<b class="letter">${letterOf(index)}:</b> <span class="text fitted">${text}</span>`;

export const voteColumns = (percents: readonly number[]): TemplateResult => html`
  <div class="votes figure">
    ${percents.map(
      (percent, index) => html`
        <div>
          <span>${percent}%</span>
          <div class="column"><i style="height: ${percent}%"></i></div>
          <b>${letterOf(index)}</b>
        </div>`,
    )}
  </div>`;
