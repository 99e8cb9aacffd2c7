/*
 * Converts the live game to the form kept on disk and back. restore fills an existing game field
 * by field and puts a default where a value is missing or malformed, so a damaged file doesn't
 * stop the start. Fields it doesn't touch keep what the caller's state already had.
 */
import {
  listOf,
  readInteger,
  readNumber,
  readRecord,
  textOf,
  type UnknownRecord,
} from '../../../core/common/read.ts';
import { readTeams } from '../../../core/common/teams.ts';
import { forBoth, isRole } from './answers.ts';
import {
  cleanNames,
  configure,
  isBet,
  TEAM_COLORS,
  type ZgodnoscHistoryEntry,
  type ZgodnoscState,
} from './game.ts';
import { cleanQuestion } from './questions.ts';

const RESTORED_PHASES = ['lobby', 'question', 'reveal', 'final'] as const;

export type ZgodnoscSavedState = ReturnType<typeof toSaved>;

/**
 * The destructuring leaves three fields out of the saved form. Players return as bare tokens,
 * while the last gains and the bet deadline are not kept.
 */
export function toSaved({ players, lastGain: _gains, betDeadline: _deadline, ...game }: ZgodnoscState) {
  return {
    ...game,
    history: game.history.slice(-200),
    tokens: forBoth((role) => players[role]?.token ?? null),
    teams: game.teams.map((team) => ({ ...team, tokens: team.tokens.slice(0, 10) })),
  };
}

export function restore(game: ZgodnoscState, saved: UnknownRecord): void {
  const answers = readRecord(saved.answers) ?? {};
  const tokens = readRecord(saved.tokens) ?? {};
  game.phase = RESTORED_PHASES.find((phase) => phase === saved.phase) ?? 'idle';
  game.names = cleanNames(readRecord(saved.names) ?? {});
  // Without a saved list the order already in game stays.
  if (Array.isArray(saved.order)) game.order = saved.order.map(textOf);
  game.idx = readInteger(saved.idx) ?? -1;
  game.current = cleanQuestion(saved.current, 0);
  game.answers = forBoth((role) => {
    const answer = answers[role];
    // A role stays text; anything else must read as a number or becomes null, meaning not
    // answered.
    return isRole(answer) ? answer : (readNumber(answer) ?? null);
  });
  game.match = typeof saved.match === 'boolean' ? saved.match : null;
  game.matches = readNumber(saved.matches) ?? 0;
  game.asked = readNumber(saved.asked) ?? 0;
  game.history = listOf(saved.history).filter(readRecord) as ZgodnoscHistoryEntry[];
  game.players = forBoth((role) => (textOf(tokens[role]) ? { token: textOf(tokens[role]) } : null));
  game.teams = readTeams(saved.teams, TEAM_COLORS[0]);
  for (const [id, bet] of Object.entries(readRecord(saved.bets) ?? {})) {
    if (isBet(bet)) game.bets[id] = bet;
  }
  // || also replaces a saved 0; with three teams restored the next number is then 4.
  game.nextTeam = readNumber(saved.nextTeam) || game.teams.length + 1;
  configure(game, saved);
  // Runs after current has been cleaned: a question phase whose question was rejected has nothing
  // to show, so the game goes back to the lobby.
  if (game.phase === 'question' && !game.current) game.phase = 'lobby';
}
