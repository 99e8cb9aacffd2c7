/*
 * Turns the state of the couple's game into a scene for the TV: the sign-up lobby, the question
 * board or the final. renderOno chooses by phase and the other functions fill in parts of the
 * scene, such as the ladder, plates, status line and lifeline. They compute everything from the
 * state and the studio's clock, except the noise contest, which keeps its own measurements and
 * supplies its view.
 */
import { html, nothing } from 'lit';
import { counted } from '../../../../core/common/polish.ts';
import { tiedWords } from '../../../../ui/common/tied-words.ts';
import { withIcons } from '../../../../ui/web/icons/with-icons.ts';
import {
  ADVICE_SECONDS,
  hasQuestion,
  PERSONS,
  type Person,
  ROLE_OF,
  ROLES,
  type Role,
  roleLabel,
} from '../../common/couple.ts';
import type { OnoPublicState as Couple } from '../../common/couple-view.ts';
import { TOP_LEVEL } from '../../common/ladder.ts';
import { showMoney } from '../../common/money.ts';
import { plateClass, plateFace } from '../pieces.ts';
import { AUDIENCE_ICON, type Badge, badges, renderLadder } from './ladder.ts';
import type { Contest } from './noise-contest.ts';
import {
  type Board,
  chip,
  clockSvg,
  type Drawn,
  type EndBoard,
  endBoard,
  lobby,
  renderQA,
  type Scene,
  type Studio,
  secondsLeft,
} from './scene.ts';

const BADGE_FACES = {
  shot: html`<small>500ml:2</small>`,
  mil: html`<span class="granny">${withIcons('👵')}</span>`,
  aud: AUDIENCE_ICON,
};
const TAGS = { groom: 'ON', bride: 'ONA' };
const ANSWERED = { groom: 'odpowiedział ✓', bride: 'odpowiedziała ✓' };

export function renderOno(state: Couple, studio: Studio, contest: Contest): Scene {
  const { phase, level, number } = state;
  if (phase === 'lobby') return { main: signUp(state, studio) };
  if (phase === 'final') {
    const end = endOf(state);
    const stage = { main: endBoard(end), side: side(state), confetti: true };
    // A final at the top of the ladder passes the same end board twice, as the main view and as
    // the million; a lower final has no million.
    return level >= TOP_LEVEL ? { ...stage, million: end } : stage;
  }
  // A match raises level before the next question, so adding 1 then would point a rung too high.
  // At level 3 the pair plays for rung 4; after a match level is 4 and the rung is still 4.
  const rung = rungOf(state);
  const board: Board = {
    brand: state.title,
    contestant: `Pytanie ${number}`,
    lifeline: renderOnoFx(state, studio.now, contest),
    status: statusLine(state),
    prize: level >= TOP_LEVEL ? 'Milion zdobyty!' : `Pytanie za ${showMoney(state.ladder[rung - 1])}`,
    question: state.question ?? '',
    entrance: `${number} ${phase}`,
    plates: PERSONS.map((person, index) => plate(person, index, state)),
    longestAnswer: 0,
    explanation: '',
  };
  return { main: renderQA(board, studio), side: side(state) };
}

function signUp({ players, qr, joinUrl }: Couple, studio: Studio) {
  // A free role and a player who dropped out look different: the free one says 'czekamy…' and sets
  // the chip's flag, the other keeps the name with a warning sign.
  const chips = ROLES.map((role) => {
    const player = players[role];
    const holder = player ? `${player.name} ${player.online ? '✓' : '⚠'}` : 'czekamy…';
    return chip(`${roleLabel(role)}: ${holder}`, !player);
  });
  const text =
    'Test zgodności Pary Młodej. Pan Młody i Pani Młoda skanują kod swoimi tabletami i wybierają, kim są.';
  return lobby({ heading: 'ON / ONA', text, chips, qr, joinUrl }, studio);
}

/** Szczebel, o który gra bieżące pytanie, także gdy zgodna para już na niego weszła. */
const rungOf = ({ level, reveal }: Couple) => Math.min(reveal?.match ? level : level + 1, TOP_LEVEL);

function side(state: Couple) {
  const { lifeline, ladder: amounts, level, phase } = state;
  // A badge is active while its key equals the type of the running lifeline, so these keys must
  // match the lifeline types. None is ever marked used here.
  const lifelines = Object.entries(BADGE_FACES).map(
    ([type, face]): Badge => ({ face, mark: type === lifeline?.type ? 'active' : '' }),
  );
  const ladder = renderLadder({
    amounts,
    checkpoints: [],
    currency: 'zł',
    level: rungOf(state),
    highlighted: hasQuestion(phase),
    doneUpTo: level,
  });
  return html`${badges(lifelines)}${ladder}`;
}

/**
 * The two plates are the spouses themselves. If both named the same person, that plate carries
 * both tags and counts as correct; if they differed, each named plate is merely selected. Before
 * the reveal nobody is named and the plates stay plain.
 */
function plate(person: Person, index: number, { reveal }: Couple) {
  const namedBy = ROLES.filter((role) => reveal?.[role] === person);
  const selected = namedBy.length > 0;
  return html`
    <div class=${plateClass({ selected, correct: selected && reveal?.match })}>
      ${plateFace(index, withIcons(roleLabel(ROLE_OF[person])))}
      ${namedBy.map((role) => html`<output class="tag word">${TAGS[role]}</output>`)}
    </div>`;
}

/**
 * A reveal takes over the whole line. Until then each role shows whether it has answered, with the
 * verb in the right grammatical gender.
 */
function statusLine({ reveal, answered }: Couple) {
  if (reveal?.match) return html`<b class="large ok">${withIcons('ZGODNI! 💞 Poziom w górę')}</b>`;
  if (reveal) return html`<b class="large orange">${withIcons('NIEZGODNI 🙈 — poziom bez zmian')}</b>`;
  const progress = (role: Role) =>
    answered[role] ? html`<b class="ok">${ANSWERED[role]}</b>` : html`<span class="muted">myśli…</span>`;
  return html`${ROLES.map((role) => html`<span class="spouse">${withIcons(roleLabel(role))}: ${progress(role)}</span>`)}`;
}

function renderOnoFx({ lifeline }: Couple, now: number, contest: Contest): Drawn {
  if (!lifeline) return nothing;
  if (lifeline.type === 'aud') return contest.view();
  if (lifeline.type === 'shot') {
    return html`<div class="shot"><p class="figure">${withIcons('🥂 500 ml : 2')}</p><p>Toast za Parę Młodą — do dna!</p></div>`;
  }
  // The remaining type is the advice call: its clock counts down to lifeline.until, measured
  // against the full ADVICE_SECONDS.
  return html`
    <div class="call">
      ${clockSvg(secondsLeft(lifeline.until, now), ADVICE_SECONDS)}
      <p><b>${withIcons('👵 Teściowa radzi:')}</b> „${tiedWords(lifeline.advice)}”</p>
    </div>`;
}

/**
 * The score counts agreed questions among those in history: 9 matches in 12 entries give 9 of 12.
 * The amount comes from the level reached, so level 5 reads ladder[4].
 */
const endOf = ({ level, history, ladder }: Couple): EndBoard => ({
  title: level >= TOP_LEVEL ? 'MILIONERZY ZGODNOŚCI!' : 'Para Młoda wygrywa',
  message: `Zgodni w ${history.filter(({ match }) => match).length} z ${counted(history.length, 'pytania', 'pytań', 'pytań')}`,
  amount: showMoney(ladder[level - 1]),
});
