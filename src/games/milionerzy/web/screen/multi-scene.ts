/*
 * Turns the state of the game for many players into a TV scene: the lobby, a waiting screen, the
 * question board or the podium. renderMulti picks by phase, then by whether a question exists yet.
 * One function, verdictOf, decides how a player did on the current question, and the counters,
 * icons and row colours all rely on it, so they agree with each other. Nothing is stored here
 * between renders.
 */
import { html, nothing } from 'lit';
import { tiedWords } from '../../../../ui/common/tied-words.ts';
import { withIcons } from '../../../../ui/web/icons/with-icons.ts';
import { showMoney } from '../../common/money.ts';
import { isPicking, type MilmStatus, playing } from '../../common/multi.ts';
import {
  fellEarlier,
  type MilmPublicPlayer,
  type MilmPublicState as Multi,
} from '../../common/multi-view.ts';
import { ANSWER_INDICES, letterOf } from '../../common/set.ts';
import { plateClass, plateFace } from '../pieces.ts';
import { renderLadder } from './ladder.ts';
import type { Podium } from './podium.ts';
import { type Board, chip, idleBlock, lobby, renderQA, type Scene, type Studio } from './scene.ts';

const STATUS_ICONS: Record<MilmStatus, string> = {
  waiting: '',
  playing: '',
  out: '✗',
  walked: '🏳',
  finished: '✓',
  millionaire: '★',
};
const STATUS_RANKS: Partial<Record<MilmStatus, number>> = { millionaire: 3, playing: 2 };
/**
 * Statuses missing from the table rank 1, so those who are out, walked, finished or waiting form
 * one group below the players still in the game.
 */
const statusRank = ({ status }: MilmPublicPlayer) => STATUS_RANKS[status] ?? 1;

export function renderMulti(state: Multi, studio: Studio, podium: Podium): Scene {
  const { phase, level, title, question } = state;
  if (phase === 'lobby') return { main: signUp(state, studio) };
  if (phase === 'final') return podium.renderPodium(title, state.currency);

  const side = renderLadder({
    amounts: state.ladder,
    checkpoints: state.checkpoints,
    currency: state.currency,
    level,
    highlighted: question !== null,
    doneUpTo: phase === 'reveal' ? level : 0,
  });
  if (!question) {
    // Non-breaking spaces keep a first name and surname on one line, while the list can still wrap
    // after a comma.
    const names = state.players.map(({ name }) => name.replaceAll(' ', '\u00a0')).join(', ');
    return { main: idleBlock(title, `Zaczynamy! Grają: ${names}`, studio), side };
  }

  // The plates are drawn even before the answers are shown, blank and with empty text, so the
  // board keeps its layout. Vote counts appear once the state contains them.
  const plates = ANSWER_INDICES.map(
    (index) => html`
      <div class=${plateClass({ blank: !question.answers, correct: index === state.correctIndex })}>
        ${plateFace(index, tiedWords(question.answers?.[index] ?? ''))}
        ${state.counts ? html`<output class="tag figure">${state.counts[index]}</output>` : nothing}
      </div>`,
  );
  const board: Board = {
    brand: title,
    contestant: `Pytanie ${level} z 12`,
    status: statusLine(state),
    prize: prizeLine(state),
    question: question.text,
    entrance: `${question.text} ${!question.answers}`,
    plates,
    longestAnswer: Math.max(0, ...(question.answers ?? []).map(({ length }) => length)),
    explanation: state.explanation,
  };
  return { main: renderQA(board, studio), side, players: renderPlayers(state), tense: phase === 'locked' };
}

function signUp({ players, qr, joinUrl }: Multi, studio: Studio) {
  const chips = players.length
    ? players.map(({ name, online }) => chip(name, !online))
    : html`<li class="nobody">Czekamy na pierwszych graczy…</li>`;
  const text =
    'Zeskanuj kod tabletem lub telefonem i wpisz imię. Każdy gra o swój milion na tych samych pytaniach.';
  return lobby({ heading: 'Gra dla wielu graczy', text, chips, qr, joinUrl }, studio);
}

/**
 * Where a mistake ends the game, the line names the stake, with level 1 read from ladder[0].
 * Elsewhere it explains the cost of a wrong answer instead.
 */
function prizeLine({ wrongMode, level, ladder, currency }: Multi) {
  if (wrongMode === 'end') return `Pytanie za ${showMoney(ladder[level - 1], currency)}`;
  return `Pytanie ${level} z 12 · zła odpowiedź = ${wrongMode === 'safe' ? 'spadek do progu' : 'kwota zostaje'}`;
}

/** Jak gracz wypadł na odsłoniętym właśnie pytaniu. */
function verdictOf(player: MilmPublicPlayer, level: number): 'good' | 'bad' | '' {
  if (player.result === 'correct' || player.result === 'millionaire') return 'good';
  // Running out of time counts as a miss. Someone who fell on an earlier question may still carry
  // that old result, so they get an empty verdict and are not counted again.
  const missed = player.result === 'wrong' || player.result === 'timeout';
  return missed && !fellEarlier(player, level) ? 'bad' : '';
}

function statusLine({ phase, level, answered, activeCount, players, wrongMode }: Multi) {
  if (phase === 'reveal') {
    const count = (verdict: string) =>
      players.filter((player) => verdictOf(player, level) === verdict).length;
    return html`
      <b class="ok">Dobrze: ${count('good')}</b>
      <b class="alarm">${wrongMode === 'end' ? 'Odpadają' : 'Źle'}: ${count('bad')}</b>`;
  }
  // Requiring answered above 0 matters with no active players: 0 equals 0, and the screen would
  // claim that everyone had answered.
  const locked =
    answered > 0 && answered === activeCount ? 'Gracze odpowiedzieli!' : 'Odpowiedzi zablokowane!';
  return html`
    <span>Odpowiedziało: <b class="wait">${answered} / ${activeCount}</b></span>
    ${phase === 'locked' ? html`<b class="orange">${locked}</b>` : nothing}`;
}

function iconOf(player: MilmPublicPlayer, { phase, level }: Multi) {
  // While answers are being picked, a row shows progress: locked, answered or still thinking.
  // Afterwards it shows the chosen letter if this question gave a verdict, and otherwise the
  // status icon. The null check keeps answer 0, letter A.
  if (player.status === 'playing' && isPicking(phase))
    return player.locked ? '🔒' : player.answered ? '✓' : '…';
  if (player.lastAnswer !== null && verdictOf(player, level)) return letterOf(player.lastAnswer);
  return STATUS_ICONS[player.status];
}

function renderPlayers(state: Multi) {
  // Sorts a copy, because sort works in place and would reorder the shared state. Order is status
  // rank, then the higher prize, then the name by Polish rules: a player still in the game stands
  // above one who left with more money.
  const sorted = [...state.players].sort(
    (a, b) => statusRank(b) - statusRank(a) || b.prize - a.prize || a.name.localeCompare(b.name, 'pl'),
  );
  const row = (player: MilmPublicPlayer) => html`
    <li class="${player.status} ${player.answered ? 'answered' : ''} ${verdictOf(player, state.level)}">
      <i>${withIcons(iconOf(player, state))}</i>
      <span>${player.name}</span>${player.online ? '' : ' ⚠'}
      <b class="figure">${showMoney(player.prize, state.currency)}</b>
    </li>`;
  return html`
    <section class="players">
      <h2>Gracze · ${playing(state).length} w grze</h2>
      <ol>${sorted.map(row)}</ol>
    </section>`;
}
