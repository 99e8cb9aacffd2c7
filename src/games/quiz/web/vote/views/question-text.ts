import { html, type TemplateResult } from 'lit';
import { questionLines } from '../../../common/question-lines.ts';

const OWN_BREAK = /\s*(?:<br\s*\/?>|\n)\s*/gi;
const isTablet = () => matchMedia('(min-width: 45rem) and (min-height: 31rem)').matches;

/** Równe wiersze, jak na telewizorze, mieszczą się dopiero na tablecie; na telefonie tekst łamie się sam. */
export function questionHeading(question: string): TemplateResult {
  const text = question.trim().replace(OWN_BREAK, '<br>');
  const lines = questionLines(text);
  const shown = text.includes('<br>') || isTablet() ? lines : [text];
  return html`<h1 id="question-text" data-lines=${Math.min(lines.length, 3)}
    >${shown.map((line) => html`<span>${line}</span>`)}</h1>`;
}
