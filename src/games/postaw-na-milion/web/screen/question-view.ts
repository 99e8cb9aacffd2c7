/*
 * Renders the question screen: the question, a line of guidance, the doors with their money, and
 * the bar of players. The state may already hold the result while doors are still closed, so
 * whatever would reveal it waits for DoorShow rather than for the phase. Each door turns on its
 * own isShown, while the explanation and the players' losses wait for the correct one.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { clamp } from '../../../../core/common/numbers.ts';
import { counted } from '../../../../core/common/polish.ts';
import { tiedWords } from '../../../../ui/common/tied-words.ts';
import { BUNDLES, doorLetter } from '../../common/bets.ts';
import type { PnmPublicState, ShownPlayer } from '../../common/views.ts';
import { bundleBars, worth } from '../pieces.ts';
import type { DoorShow } from './door-show.ts';
import { allAnswered } from './sounds.ts';

/**
 * With fits at 26, up to 26 characters get no class, 27 to 52 get "long", and 53 or more
 * "longest".
 */
const lengthClass = (text: string, fits: number) =>
  text.length > fits * 2 ? 'longest' : text.length > fits ? 'long' : '';

/** Ciekawostka i straty zdradziłyby wynik, więc czekają, aż zaświeci dobra zapadnia. */
const isSettled = ({ question }: PnmPublicState, show: DoorShow) => show.isShown(question?.correct ?? -1);

function infoLine(state: PnmPublicState, show: DoorShow) {
  // This check comes first because a settled question is no longer in the betting phase, and the
  // next line would hide the explanation. An unknown correct door is looked up as -1, which
  // matches no door.
  if (isSettled(state, show)) return tiedWords(state.question?.explanation ?? '');
  if (state.phase !== 'question') return 'Zakłady zamknięte — otwieramy zapadnie…';
  if (allAnswered(state)) return html`<b>Gracze odpowiedzieli!</b> Możesz otworzyć zapadnie.`;
  if (state.question?.answers.length === 2)
    return html`Ostatnie pytanie — cała kwota na <b>jedną</b> odpowiedź`;
  return html`Rozłóż pieniądze — <b>jedna zapadnia musi zostać pusta</b>`;
}

function doorView(
  { question, totals, players }: PnmPublicState,
  show: DoorShow,
  answer: string,
  door: number,
) {
  const look = show.isShown(door) ? (door === question?.correct ? 'right' : 'open') : '';
  // Zero bundles stay zero and draw no bars. Otherwise 40 bundles among 4 players draw 10 bars,
  // while 3 among 8 round to 0 and are raised to 1.
  const bundles = totals?.bundles[door] ?? 0;
  // With a single player the head count says nothing new, so it is set to 0 and left out.
  const people = players.length > 1 ? (totals?.people[door] ?? 0) : 0;
  // Średnia na gracza; choć jeden plik, bo zapadnia z kwotą nie może wyglądać na pustą.
  const stack = bundles && clamp(Math.round(bundles / players.length), 1, BUNDLES);
  return html`
    <div class="door ${look}" data-answer=${doorLetter(door)}>
      <h2 class=${lengthClass(answer, 26)}><b>${doorLetter(door)}</b><span class="fitted">${tiedWords(answer)}</span></h2>
      <div class="pit">
        <i class="flap"></i><i class="flap"></i>
        ${totals ? html`<div class="stack">${bundleBars(stack)}</div>` : html`<span class="unknown">?</span>`}
      </div>
      <p class="amount">
        ${totals ? html`<b class="figure">${worth(bundles)}</b>` : nothing}
        ${people ? html`<small>${counted(people, 'osoba', 'osoby', 'osób')}</small>` : nothing}
      </p>
    </div>`;
}

export function questionView(state: PnmPublicState, show: DoorShow): unknown {
  if (!state.question) return nothing;
  const { text, category, answers } = state.question;
  // keyed discards the old DOM when the round or text changes, so the next question starts with
  // new door elements. Later states of the same question update the existing ones.
  return keyed(
    `${state.round}:${text}`,
    html`
      <main class="asking">
        <section class="question">
          ${category ? html`<span class="tag">${category}</span>` : nothing}
          <h1 class=${lengthClass(text, 105)}>${tiedWords(text)}</h1>
        </section>
        <p class="info">${infoLine(state, show)}</p>
        <div class="doors">${answers.map((answer, door) => doorView(state, show, answer, door))}</div>
      </main>`,
  );
}

function playerChip(
  { name, status, bundles, ready, result }: ShownPlayer,
  betting: boolean,
  settled: boolean,
) {
  // Until the correct door lights up, the chip shows the amount from before the loss: with 12
  // bundles left and 8 lost it shows the worth of 20, then 12 with the loss beside it. The "out"
  // look waits for the same moment.
  const waits = result && !settled;
  const out = status === 'out' && !waits;
  // The tick belongs to betting only; in other phases a ready flag is ignored.
  const ticked = betting && ready;
  // Waluta stoi już przy kwocie obok, a druga nie mieści się przy dwunastu drużynach.
  const loss = result?.lost
    ? html`<em class="alarm">−${worth(result.lost).replace(/\D+$/, '')}</em>`
    : html`<em class="ok">bez strat</em>`;
  return html`
    <li class="${out ? 'out' : ''} ${ticked ? 'ready' : ''}">
      <span>${ticked ? '✓ ' : ''}${name}</span>
      <p><b class="figure">${worth(waits ? bundles + result.lost : bundles)}</b> ${result && settled ? loss : nothing}</p>
    </li>`;
}

export const playersBar = (state: PnmPublicState, show: DoorShow): TemplateResult => html`
  <ul class="tables">
    ${state.players.map((player) => playerChip(player, state.phase === 'question', isSettled(state, show)))}
  </ul>`;
