/*
 * Builds the big screen's scene for one question: the text on top, a card for each partner with a
 * heart between them, and a bottom row. Everything is derived from the state and the server time
 * passed in, and nothing is remembered here. The presence of a reveal switches the cards and the
 * middle from waiting to the result.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { guard } from 'lit/directives/guard.js';
import { withComma } from '../../../../core/common/polish.ts';
import { tiedWords } from '../../../../ui/common/tied-words.ts';
import { partnerOf, type Role } from '../../common/answers.ts';
import type { AskedQuestion, RevealedAnswer, ZgodnoscStatePayload } from '../../common/views.ts';
import { ZgIcon } from '../ikony.ts';
import { burst, heart } from './hearts.ts';
import { teamsRow } from './teams.ts';

/**
 * Both limits are inclusive. With 42 and 70, a text of 42 characters is short, 43 is middle and 71
 * is long.
 */
function sizeOf(text: string, short: number, middle: number) {
  if (text.length <= short) return 'short';
  return text.length <= middle ? 'middle' : 'long';
}

/**
 * Numeric questions fall through to the last line. A unit "cm" adds " (cm)", an empty unit adds
 * nothing, and a tolerance of 0 leaves out the part about the allowed difference.
 */
function hint({ type, opts, unit, tol }: AskedQuestion): string {
  // The no-break spaces tie each dot to the answer before it, so a line can break only after the
  // dot or inside an answer.
  if (type === 'wybor') return (opts ?? []).join('\u00a0\u00a0· ');
  if (type === 'kto') return '';
  return `Oboje wpisują liczbę${unit && ` (${unit})`}${tol > 0 ? ` · zgodni przy różnicy do ${withComma(tol)}` : ''}`;
}

/** Obie odpowiedzi mają pismo dłuższej z nich, żeby żadna nie wyglądała na ważniejszą. */
function revealedValue({ label, personName }: RevealedAnswer, { label: other }: RevealedAnswer) {
  // Null means this person gave no answer. The empty second paragraph keeps the same two-part
  // markup as the other cases.
  if (label === null) return html`<div class="value muted">brak odpowiedzi</div><p class="under"></p>`;
  // If the partner gave no answer, the person's own label decides. "Szare" beside "Niebieskie" is
  // measured as 10 characters, so both get the middle size.
  const longer = other && other.length > label.length ? other : label;
  return html`
    <div class="value"><b class="flip ${sizeOf(longer, 5, 10)}">${label}</b></div>
    <p class="under flip">${personName ? html`wskazuje: <b>${personName}</b>` : nothing}</p>`;
}

/**
 * Shows only whether an answer has arrived, not what it is. The two verb forms are the masculine
 * and feminine of "answered".
 */
function hiddenValue(role: Role, answered: boolean) {
  return answered
    ? html`<div class="value"><span class="locked">✓</span></div><p class="under wait">${role === 'groom' ? 'odpowiedział' : 'odpowiedziała'}</p>`
    : html`<div class="value thinking"><i></i><i></i><i></i></div><p class="under">zastanawia się…</p>`;
}

const card = ({ players, roleName, names, reveal, answered }: ZgodnoscStatePayload, role: Role) => html`
  <section class="person ${role} ${reveal?.match ? 'agreed' : ''}">
    <i class="lamp ${players[role].online ? 'on' : ''}"></i>
    <header>${ZgIcon(role)}<p><small>${roleName[role]}</small><b class="fitted">${names[role]}</b></p></header>
    ${reveal ? revealedValue(reveal[role], reveal[partnerOf(role)]) : hiddenValue(role, answered[role])}
  </section>`;

function middle({ reveal, betDeadline }: ZgodnoscStatePayload, serverNow: number) {
  if (!reveal) {
    // Rounding up keeps "1 s" visible until the time is really over: 1200 ms left shows 2, 300 ms
    // shows 1. A deadline already passed is held at 0.
    const seconds = Math.max(0, Math.ceil((betDeadline - serverNow) / 1000));
    return html`
      ${heart('beating')}
      <p class="bet-clock" ?hidden=${!betDeadline}>Drużyny obstawiają jeszcze <b>${seconds} s</b></p>`;
  }
  // The guard has no dependencies, so burst runs once while this part stays on the page. Without
  // it, every redraw would scatter the hearts anew.
  return html`
    ${heart(reveal.match ? 'whole' : 'broken')}
    <p class="verdict ${reveal.match ? 'agreed' : ''}">${reveal.match ? 'ZGODNI!' : 'Różne zdania'}</p>
    ${reveal.diff ? html`<p class="diff">różnica: ${reveal.diff}</p>` : nothing}
    ${reveal.match ? guard([], burst) : nothing}`;
}

/**
 * Shows the last 14 results, oldest first; older ones drop off the left end.
 */
const trail = ({ history }: ZgodnoscStatePayload) =>
  html`<p class="trail">${history.slice(-14).map(({ match }) => (match ? html`<b>♥</b>` : html`<span>·</span>`))}</p>`;

export function roundScene(
  state: ZgodnoscStatePayload,
  question: AskedQuestion,
  serverNow: number,
): TemplateResult {
  // The bottom row shows the teams if there are any, otherwise the trail of earlier results.
  return html`
    <main class="round ${state.phase}">
      <div class="asked">
        <p class="kicker">Pytanie ${state.number}</p>
        <h1 class=${sizeOf(question.q, 42, 70)}>${tiedWords(question.q)}</h1>
        <p class="hint">${hint(question)}</p>
      </div>
      <div class="duo">${card(state, 'groom')}<div class="between">${middle(state, serverNow)}</div>${card(state, 'bride')}</div>
      ${state.teams.length > 0 ? teamsRow(state) : trail(state)}
    </main>`;
}
