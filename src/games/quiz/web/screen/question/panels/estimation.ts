/*
 * Draws two answer panels for questions answered with a number. On the room screen the players'
 * guesses become bars on an axis, and until results are shown a prompt sends people to their
 * phones. Party mode has its own panel, which shows one typed number and, once revealed, the
 * correct one with the difference. Neither keeps state, so each draw is worked out afresh from the
 * moment it is given.
 */
import { counted, withComma } from '../../../../../../core/common/polish.ts';
import { readNumber } from '../../../../../../core/common/read.ts';
import { withIcons } from '../../../../../../ui/web/icons/with-icons.ts';
import {
  axisLabel,
  estimationBuckets,
  estimationRange,
  labelled,
  longestLabel,
  placeOnAxis,
  usedRange,
} from '../../../../common/estimation-axis.ts';
import { percent } from '../../../../common/figures.ts';
import './estimation.css';
import { html, nothing } from 'lit';
import type { EstimationBucket } from '../../../../common/state.ts';
import type { Moment } from '../moment.ts';
import type { AnswerPanel } from '../panels.ts';
import { phonePrompt } from './prompt.ts';

export const estimation: AnswerPanel = {
  layout: ({ results }) => (results ? 'estimation-chart' : 'grid-message'),
  view: (moment) =>
    moment.results ? chart(moment) : phonePrompt('📐', 'Gracze wpisują liczbę na telefonach'),
};

function chart({ state, question }: Moment) {
  // With no answers the chart stops here, so the bucket arithmetic below does not have to deal
  // with an empty list.
  const answers = state.estimationStats ?? [];
  if (!answers.length) return html`<p>Brak odpowiedzi</p>`;
  const range = estimationRange(question);
  const { min, max } = range;
  // Stays undefined until the answer is revealed, and the heading, the pin and the judging of bars
  // all hang on that. A value in the state wins over the one in the question.
  const correct = state.showCorrect
    ? readNumber(state.estimationCorrectValue ?? question?.correctValue)
    : undefined;
  const buckets = estimationBuckets(answers, range);
  // The floor of 1 keeps the division in heightOf from ever dividing by zero.
  const top = Math.max(1, ...buckets.map(({ count }) => count));
  const total = buckets.reduce((sum, { count }) => sum + count, 0);
  // Both ends of the range count as inside. A correct value beyond them gets no pin and does not
  // stretch the axis, and its heading sits at 50%.
  const marked = correct !== undefined && correct >= min && correct <= max;
  // Na całej skali zgodna sala stałaby w wąskim pasku pośrodku pustego ekranu.
  const shown = usedRange([...buckets.map(({ value }) => value), ...(marked ? [correct] : [])], range);
  // Every position goes through this one function, so bars, pin and heading share the same
  // shortened axis.
  const place = (value: number) => placeOnAxis(value, shown);
  // Scaled against the tallest bar, with a floor so that small groups stay visible: with a top of
  // 10, a count of 4 gives 60, while a count of 1 would give 15 and is raised to 20.
  const heightOf = ({ count }: EstimationBucket) => Math.max(20, (count / top) * 150);
  const named = labelled(buckets, shown, longestLabel(buckets) * DIGIT_PERCENT);
  // Distance from the correct value. Before the reveal it is 0 for each bucket, which matches
  // nothing because nearest is then undefined.
  const miss = ({ value }: EstimationBucket) => Math.abs(value - (correct ?? value));
  // A tie marks more than one bar: with a correct value of 50, buckets at 40 and 60 both miss by
  // 10 and both count as nearest.
  const nearest = correct === undefined ? undefined : Math.min(...buckets.map(miss));
  // Podpis najbliższego słupka jest ważniejszy od końca skali, na który by wszedł.
  const fits = (edge: number, text: string) =>
    buckets.every(
      (bucket) =>
        miss(bucket) !== nearest ||
        Math.abs(place(bucket.value) - edge) > COUNT_PERCENT + text.length * DIGIT_PERCENT,
    );
  // The scale label stays in the markup and is only hidden when it would run into a nearest bar. A
  // one-character label at edge 0 needs that bar further than 3 + 1.5 = 4.5 percent away.
  const end = (edge: number, text: string) =>
    html`<span class="end figure" ?hidden=${!fits(edge, text)}>${text}</span>`;
  return html`
    ${correct === undefined ? html`<h2>Odpowiedzi graczy</h2>` : truth(correct, marked ? place(correct) : 50)}
    <div class="guesses ${nearest === undefined ? '' : 'judged'}" style="--bar: ${shown.bar}%">
      ${marked ? pin(place(correct), buckets.filter(({ value }) => Math.abs(place(value) - place(correct)) < shown.bar / 2).map(heightOf)) : nothing}
      ${buckets.map((bucket) =>
        estimationBucketBar(bucket, {
          left: place(bucket.value),
          height: heightOf(bucket),
          share: percent(bucket.count, total),
          named: named.includes(bucket),
          nearest: miss(bucket) === nearest,
        }),
      )}
      ${end(0, `${shown.min > min ? '← ' : ''}${withComma(min)}`)}
      ${end(100, `${withComma(max)}${shown.max < max ? ' →' : ''}`)}
    </div>`;
}

/** Tyle osi zajmuje jedna cyfra podpisu. */
const DIGIT_PERCENT = 1.5;
/** Tyle połowa podpisu pod słupkiem, bez tego, co koniec skali wystaje poza oś. */
const COUNT_PERCENT = 3;

/** Liczba stoi nad swoim miejscem na osi. */
function truth(correct: number, place: number) {
  // The length of the formatted text, comma included, goes to the stylesheet along with the place.
  const text = withComma(correct);
  return html`
    <h2 class="truth" style="--place: ${place}%; --digits: ${text.length}">
      <small>Poprawna odpowiedź:</small> <b class="figure">${text}</b>
    </h2>`;
}

/** Szpilka staje na słupku, w który trafia. */
const pin = (left: number, under: readonly number[]) => html`
  <i class="correct-marker" style="left: ${left}%; --under: ${Math.max(0, ...under)}"><b>✓</b></i>`;

interface Bar {
  left: number;
  height: number;
  share: number;
  named: boolean;
  nearest: boolean;
}

function estimationBucketBar(
  { value, count }: EstimationBucket,
  { left, height, share, named, nearest }: Bar,
) {
  // The tooltip carries the label, count and share of every bar, so a bar whose caption was
  // dropped for lack of room can still be read.
  const label = axisLabel(value);
  return html`
    <div class="guess ${nearest ? 'nearest' : ''}" title="${label}: ${count} (${share}%)"
      style="left: ${left}%; --height: ${height}">
      ${named ? html`<span>${label}</span>` : nothing}
      ${nearest ? html`<b>${counted(count, 'osoba', 'osoby', 'osób')}</b>` : nothing}
    </div>`;
}

/** W Party Quiz odpowiada jeden gracz, a jego liczbę wpisuje prowadzący. */
export const partyEstimation: AnswerPanel = {
  fits: ({ party }) => party,
  layout: () => 'party-guess',
  low: () => true,
  view({ state, question }) {
    const answer = state.partyEstimationAnswer;
    const correct = state.showCorrect ? readNumber(question?.correctValue) : undefined;
    // Checking the type rather than truthiness lets a guess of 0 count as an answer.
    const answered = typeof answer === 'number';
    return html`
      ${answered ? valueCard('Odpowiedź gracza', answer) : correct === undefined ? awaitedValue : nothing}
      ${correct === undefined ? nothing : valueCard('Prawidłowa odpowiedź', correct, 'ok')}
      ${correct === undefined || !answered ? nothing : html`<p>Różnica: <b>${difference(answer, correct)}</b></p>`}`;
  },
};

const awaitedValue = html`
  <div><h2>${withIcons('📐 Podaj wartość')}</h2><p class="muted">Czekamy na odpowiedź gracza…</p></div>`;

const valueCard = (label: string, value: number, look = '') =>
  html`<div class=${look}><p>${label}</p><strong class="figure">${withComma(value)}</strong></div>`;

/**
 * Whole differences are printed bare, so 12 against 15 gives 3. Fractions go through withComma
 * with 2 as its second argument.
 */
function difference(answer: number, correct: number): string {
  const apart = Math.abs(answer - correct);
  return Number.isInteger(apart) ? String(apart) : withComma(apart, 2);
}
