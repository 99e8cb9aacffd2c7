/*
 * Builds the Polish texts and the game picker for the host's panel from the tournament payload.
 * Nothing is stored here: each function derives its result from the state it is given, so the
 * panel follows the server's last message. Game titles and durations come from roundMeta.
 */
import type { RetroTournamentPayload } from './record.ts';
import { roundMeta } from './rounds.ts';

/** Zapowiedź, instrukcja i wynik rundy. */
const MINUTES_BETWEEN = 0.5;

export function statusLine(state: RetroTournamentPayload | undefined): string {
  if (!state?.active) return 'Turniej wyłączony';
  const { roundIndex, rounds, roundTitle, phase, scores, ready } = state;
  const marks = `${ready.blue ? 'N ' : ''}${ready.red ? 'C ' : ''}`;
  const line = `Runda ${roundIndex + 1}/${rounds} · ${roundTitle} · ${phase} · ${scores.blue}:${scores.red}`;
  return marks ? `${line} · gotowi: ${marks}` : line;
}

/**
 * Each game adds its usual length plus half a minute of break: 2 and 2.5 minutes make 5.5, shown
 * as 6. The closing note appears when the panel's list differs from the running one in content or
 * order.
 */
export function gamesInfo({ games, roundIds, roundPool, active }: RetroTournamentPayload): string {
  const minutes = games.reduce((sum, id) => sum + roundMeta(id).minutes + MINUTES_BETWEEN, 0);
  const line = `Rund: ${games.length} · maks. ok. ${Math.round(minutes)} min · do zdobycia ${games.length * roundPool} pkt`;
  const differs = active && games.join() !== roundIds.join();
  return differs ? `${line} · zmiana zadziała od następnego turnieju` : line;
}

export type PickMark = 'current' | 'queued' | 'played' | 'fresh';

export interface PickBox {
  afterRound: boolean;
  heading: string;
  hint: string;
  games: { id: string; title: string; mark: PickMark }[];
}

/** Po rundzie gospodarz wybiera następną grę, a przed nią może podmienić bieżącą. */
export function pickBox(state: RetroTournamentPayload): PickBox | undefined {
  const { active, autoplay, phase, roundIndex, roundIds, played } = state;
  const afterRound = phase === 'round_score';
  // No picker while the tournament runs by itself, or during countdown and play, when the round
  // can't be swapped here.
  if (!active || autoplay || !(afterRound || phase === 'preview' || phase === 'howto')) return undefined;

  const current = afterRound ? undefined : roundIds[roundIndex];
  // The first later round not yet played; undefined when the queue holds none.
  const queued = afterRound ? roundIds.slice(roundIndex + 1).find((id) => !played.includes(id)) : undefined;
  // The order of the tests matters: a game being repeated is in played too, yet must show as
  // current or queued.
  function markOf(id: string): PickMark {
    if (id === current) return 'current';
    if (id === queued) return 'queued';
    return played.includes(id) ? 'played' : 'fresh';
  }
  // Joins the panel's selection with the running rounds, because the selection may have changed
  // since the start. The Set keeps the first occurrence, so the panel's order leads.
  const pool = [...new Set([...state.games, ...roundIds])];
  const games = pool.map((id) => ({ id, title: roundMeta(id).title, mark: markOf(id) }));
  const box = (heading: string, hint: string) => ({ afterRound, heading, hint, games });

  if (!afterRound) {
    return box('Zmień grę tej rundy', `Teraz: ${state.roundTitle}. Kliknij inną, jeśli trzeba podmienić.`);
  }
  if (pool.every((id) => played.includes(id))) {
    return box('Wszystkie gry rozegrane', 'Zakończ turniej albo zagraj którąś grę jeszcze raz.');
  }
  // roundIndex counts from 0 and still points at the finished round, so after index 0 the heading
  // says round 2.
  return box(
    `Wybierz grę na rundę ${roundIndex + 2}`,
    'Kliknij nazwę — TV od razu pokaże zapowiedź. ★ = następna w kolejce, ✓ = już była.',
  );
}
