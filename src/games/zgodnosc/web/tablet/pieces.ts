/*
 * Holds the small templates that the tablet views share: signs, notes, the choice button and the
 * summaries of answers and score. They only turn the given data into markup. The pair summary
 * works both before and after the reveal, and the reveal view builds on it.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { ROLES, type Role } from '../../common/answers.ts';
import type { TabletView } from '../../common/views.ts';
import { ZgIcon } from '../ikony.ts';

/** Bez drugiego znaku Android podmienia serce na czerwoną emotkę. */
export const HEART = '♥\ufe0e';

export const bigSign = (sign: string) => html`<p class="huge sign">${sign}</p>`;
export const note = (text: string) => html`<p class="note">${text}</p>`;
/**
 * Without a question the heading is rendered empty.
 */
export const questionText = ({ question }: TabletView) => html`<h1>${question?.q}</h1>`;

export interface Choice {
  label: string;
  small?: string;
  role?: Role;
  chosen?: boolean;
  off?: boolean;
  press(): void;
}

/**
 * The chosen mark does not depend on being disabled, so a locked choice stays highlighted. A role
 * adds both its icon and its class.
 */
export const choice = ({ label, small, role, chosen, off, press }: Choice): TemplateResult => html`
  <button type="button" class="choice ${role ?? ''} ${chosen ? 'chosen' : ''}" ?disabled=${off} @click=${press}>
    ${role ? ZgIcon(role) : nothing}${label}${small ? html` <small>${small}</small>` : nothing}
  </button>`;

export function pairView({ reveal, answered, names, roleName }: TabletView): TemplateResult {
  const box = (role: Role) => {
    const waiting = answered[role] ? '✓' : '…';
    // Before the reveal only a check mark or dots appear, so the answer itself stays hidden.
    // Afterwards a missing answer is shown as a dash.
    const value = reveal ? (reveal[role].label ?? '—') : waiting;
    // When the answer points to a person, that person's name takes the place of the partner's own
    // name under the value.
    const named = reveal?.[role].personName;
    return html`
      <div class=${role}>
        ${ZgIcon(role)}<small>${roleName[role]}</small>
        <b class=${value.length > 6 ? 'long' : ''}>${value}</b>
        <span>${named ? `wskazuje: ${named}` : names[role]}</span>
      </div>`;
  };
  return html`<div class="pair">${ROLES.map(box)}</div>`;
}

/**
 * Meant for a view that has a reveal. Without one the match is undefined and the text would claim
 * that the answers differ.
 */
export function revealed(view: TabletView): TemplateResult {
  const match = view.reveal?.match;
  return html`
    ${questionText(view)}
    <p class="verdict ${match ? 'wait' : 'muted'}">${match ? `${HEART} Zgodni!` : 'Różne zdania'}</p>
    ${pairView(view)}`;
}

/**
 * With 7 matches out of 10 and 70 percent, the note reads "zgodności — 7 z 10", followed directly
 * by the ending, which must bring its own space or punctuation.
 */
export const finalScore = ({ percent, matches, asked }: TabletView, ending = ''): TemplateResult =>
  html`${bigSign(HEART)}<p class="huge">${percent}%</p>${note(`zgodności — ${matches} z ${asked}${ending}`)}`;
