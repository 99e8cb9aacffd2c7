import './words.css';
import { html } from 'lit';
import type { OpenCloudEntry } from '../../../../common/state.ts';
import { heroSource } from '../hero.ts';
import type { Moment } from '../moment.ts';
import type { AnswerPanel } from '../panels.ts';
import { phonePrompt } from './prompt.ts';

const hasCloud = ({ state }: Moment) => !!state.openCloud?.length;

/** Pytanie otwarte i na literę: chmura tego, co napisała sala. */
export const words: AnswerPanel = {
  layout: (moment) => (hasCloud(moment) ? 'word-cloud' : 'grid-message'),
  low: (moment) => moment.party && !hasCloud(moment),
  view(moment) {
    const { state, question, party } = moment;
    if (hasCloud(moment)) return cloud(state.openCloud ?? [], heroSource(moment) ? ROOM_UNDER_PICTURE : ROOM);
    if (question?.type === 'LETTER') {
      return phonePrompt('🔤', 'Gracze wpisują wyrazy zaczynające się na przypisane litery na telefonach');
    }
    return party ? html`` : phonePrompt('💬', 'Gracze wpisują odpowiedzi na telefonach');
  },
};

/** Część ekranu dla chmury: sama pod pytaniem albo jeszcze pod obrazem. */
const ROOM = 0.4;
const ROOM_UNDER_PICTURE = 0.15;

/** Cała chmura rośnie albo kurczy się do wolnego miejsca: raz jest w niej słowo, raz sto różnych. */
function cloud(entries: OpenCloudEntry[], room: number) {
  const top = Math.max(1, ...entries.map(({ count }) => count));
  const sized = entries.map(({ word, count }) => ({ word, size: 14 + (count / top) * 58 }));
  const area = sized.reduce((sum, { word, size }) => sum + (word.length * 0.6 + 0.7) * 1.2 * size * size, 0);
  const zoom = Math.min(innerHeight / 340, Math.sqrt((innerWidth * innerHeight * room) / area));
  return html`${sized.map(({ word, size }) => html`<span style="--size: ${size}; --zoom: ${zoom}">${word}</span> `)}`;
}

/** Party Quiz losuje jedną literę dla wszystkich. */
export const drawnLetter: AnswerPanel = {
  fits: ({ state, party }) => party && !!state.partyLetter,
  layout: () => 'drawn-letter',
  view: ({ state }) => html`<strong>${state.partyLetter}</strong>`,
};
