import './words.css';
import { html } from 'lit';
import { topCount } from '../../../../common/figures.ts';
import type { OpenCloudEntry } from '../../../../common/state.ts';
import { heroSource } from '../hero.ts';
import type { Moment } from '../moment.ts';
import type { AnswerPanel } from '../panels.ts';
import { phonePrompt, ringed } from './prompt.ts';

const hasCloud = ({ state }: Moment) => !!state.openCloud?.length;

/** Pytanie otwarte i na literę: chmura tego, co napisała sala. */
export const words: AnswerPanel = {
  layout: (moment) => (hasCloud(moment) ? 'word-cloud' : 'grid-message'),
  low: (moment) => moment.party && !hasCloud(moment),
  view(moment) {
    const { state, question, party } = moment;
    if (hasCloud(moment)) return cloud(state.openCloud ?? []);
    if (moment.results && !party) return phonePrompt('💬', 'Brak odpowiedzi');
    if (question?.type === 'LETTER') {
      if (state.letterGame?.gameStarted === false) return phonePrompt('🔤', 'Zaraz losujemy litery');
      return phonePrompt('🔤', 'Gracze wpisują wyrazy zaczynające się na przypisane litery na telefonach');
    }
    // Odpowiada się na głos, a obraz wystarcza za znak.
    if (party) return heroSource(moment) ? html`` : ringed('💬');
    return phonePrompt('💬', 'Gracze wpisują odpowiedzi na telefonach');
  },
};

/** Miejsce pod pytaniem, jako część wysokości ekranu. */
const HEIGHT = 0.6;
const WIDTH = 0.87;
const LINE = 1.2;

/** Cała chmura rośnie albo kurczy się do wolnego miejsca: raz jest w niej słowo, raz sto różnych. */
function cloud(entries: OpenCloudEntry[]) {
  const most = Math.max(...entries.map(({ count }) => count));
  const gold = topCount(entries);
  const weighed = entries.map(({ word, count }) => ({ word, weight: (14 + (count / most) * 58) / 72 }));
  const width = (WIDTH * innerWidth) / innerHeight;
  const sized = (largest: number) =>
    weighed.map(({ word, weight }) => ({
      word,
      // Najdłuższe słowo ma cały wiersz dla siebie, ale się nie łamie.
      size: Math.min(Math.max(Math.min(SMALLEST, largest), weight * largest), width / wideness(word)),
    }));
  let largest = LARGEST;
  while (cloudHeight(sized(largest), width) > HEIGHT) largest *= 0.96;
  return html`${sized(largest).map(
    ({ word, size }, place) =>
      html`<span class=${entries[place]?.count === gold ? 'most' : ''} style="font-size: ${100 * size}vh">${word}</span> `,
  )}`;
}

/** Pismo, też jako część wysokości. */
const LARGEST = 0.2;
const SMALLEST = 0.026;

/** Szerokość słowa z odstępem, jako część wielkości pisma. */
const wideness = (word: string) => word.length * 0.57 + 0.9;

/** Wysokość słów ułożonych w rzędy tak, jak ułoży je strona. */
function cloudHeight(words: readonly { word: string; size: number }[], width: number): number {
  let height = 0;
  let taken = width;
  let row = 0;
  for (const { word, size } of words) {
    const wide = wideness(word) * size;
    if (taken + wide > width) {
      height += row;
      taken = row = 0;
    }
    taken += wide;
    row = Math.max(row, size * LINE);
  }
  return height + row;
}

/** Party Quiz losuje jedną literę dla wszystkich. */
export const drawnLetter: AnswerPanel = {
  fits: ({ state, party }) => party && !!state.partyLetter,
  layout: () => 'drawn-letter',
  view: ({ state }) => html`<strong>${state.partyLetter}</strong>`,
};
