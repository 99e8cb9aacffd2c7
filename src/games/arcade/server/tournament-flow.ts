/*
 * Moves a two-team tournament through its stages: preview, howto, countdown, play and round_score
 * for each round, then final and, in autoplay, invite. The state sits in one record and one clock,
 * and stage changes go through enter(), which swaps the timer and emits the payload; only end()
 * sets the stage directly and silently. Outside calls check the current stage first and do nothing
 * when it does not fit. A timer, the host or two ready teams can each trigger the next step.
 */
import { createGameClock } from '../../../core/server/views/game-clock.ts';
import type { ShipsPack } from '../../../ui/common/ships-board.ts';
import {
  emptyRetroTournament,
  isFinished,
  nobodyReady,
  noPoints,
  orderWith,
  type Phase,
  type RetroTournamentPayload,
  retroTournamentPayload,
  takesGo,
  takesReady,
  tourRoundAt,
  tourRoundAward,
} from '../common/tournament/record.ts';
import { perTeam, type Team, type Teams } from '../common/tournament/teams.ts';

/**
 * Milliseconds. They are looked up when a stage begins, so a value replaced later still takes
 * effect; the server tests shorten preview and countdown this way.
 */
export const PHASE_MS = {
  preview: 10_000,
  countdown: 5000,
  autoPreview: 5000,
  autoHowto: 10_000,
  autoScore: 5000,
  autoFinal: 8000,
};

export interface TournamentSetup {
  games: string[];
  loadShips(): Teams<ShipsPack>;
  shipsMark(): string;
  /** Nowy turniej właśnie zastąpił poprzedni; zapowiedź pierwszej rundy idzie zaraz po tym. */
  onStart(): void;
  emit(payload: RetroTournamentPayload): void;
}

export interface TournamentFlow {
  readonly active: boolean;
  payload(): RetroTournamentPayload;
  restartRetroTournament(autoplay: boolean): void;
  again(autoplay: boolean | undefined, interrupt: boolean): void;
  go(): void;
  next(): void;
  pick(id: string): void;
  finish(): void;
  ready(team: Team): void;
  roundOver(raw: Teams<number>): void;
  setGames(ids: string[]): void;
  /** Dla następnego turnieju. */
  setAutoplay(on: boolean): void;
  setShips(ships: Teams<ShipsPack>): void;
  /** Bez rozgłaszania: o końcu mówi `screen_switch` tego, kto zabrał telewizor. */
  end(): void;
}

/** Etapy turnieju i ich jeden zegar. Nieczynny turniej stoi zawsze w „idle”, więc wystarczy patrzeć na etap. */
export function createTournamentFlow({
  games,
  loadShips,
  shipsMark,
  onStart,
  emit,
}: TournamentSetup): TournamentFlow {
  // Replaced whole on restart, so closures must read this variable afresh and not keep an old
  // record.
  let record = emptyRetroTournament(games, loadShips());
  const clock = createGameClock();
  // Only reported in the payload; a restart takes its autoplay value from the caller.
  let autoplayNext = false;

  const payload = () =>
    retroTournamentPayload(
      { ...record, until: clock.deadline },
      { games, autoplayNext, shipsMark: shipsMark() },
      Date.now(),
    );
  const emitRetroTournament = () => emit(payload());

  /** Bez `ms` etap czeka na gospodarza albo na graczy. */
  function enter(phase: Phase, ms?: number | false, step?: () => void) {
    // The old timer goes first, or a stage left early would still fire its step into the new one.
    clock.stop();
    record.phase = phase;
    if (phase === 'preview' || takesReady(phase)) record.ready = nobodyReady();
    // Started before the emit, because the payload takes its deadline from the clock.
    if (ms && step) clock.start(ms, step);
    emitRetroTournament();
  }

  function beginTournamentPreview() {
    enter('preview', record.autoplay ? PHASE_MS.autoPreview : PHASE_MS.preview, beginTournamentHowto);
  }

  function beginTournamentHowto() {
    // Without autoplay the time is false, so no timer starts and the stage waits for go().
    enter('howto', record.autoplay && PHASE_MS.autoHowto, beginTournamentCountdown);
  }

  function beginTournamentCountdown() {
    // Raised before enter() so the countdown payload already carries the new number. Repeats count
    // too: two rounds with one replay reach 3.
    record.attempt++;
    enter('countdown', PHASE_MS.countdown, () => enter('play'));
  }

  function beginTournamentFinal() {
    enter('final', record.autoplay && PHASE_MS.autoFinal, () => enter('invite'));
  }

  function advanceTournamentRound() {
    // With two rounds the last index is 1, so advancing from 1 leads to the final.
    if (record.roundIndex >= record.roundIds.length - 1) return beginTournamentFinal();
    record.roundIndex++;
    beginTournamentPreview();
  }

  function restartRetroTournament(autoplay: boolean) {
    // Games and ships are read again here, which is how a list changed during the previous
    // tournament comes into use.
    record = { ...emptyRetroTournament(games, loadShips()), active: true, autoplay };
    onStart();
    beginTournamentPreview();
  }

  function go() {
    if (!takesGo(record.phase)) return;
    if (record.phase === 'round_score') {
      // Replaying takes the last award back before it is cleared: 114:86 minus 87:13 returns to
      // 27:73. Outside round_score there is nothing to take back, so a second go() cannot subtract
      // twice.
      record.scores = perTeam((team) => Math.max(0, record.scores[team] - record.lastRound[team]));
      record.lastRound = noPoints();
      record.lastRaw = noPoints();
    }
    beginTournamentCountdown();
  }

  function pick(id: string) {
    const { autoplay, phase, roundIds, roundIndex } = record;
    const current = tourRoundAt(record, roundIndex).id;
    if (autoplay) return;
    if (phase === 'round_score') {
      // The played round keeps its place and the pick goes into the next one, so a game may appear
      // twice in the order.
      record.roundIndex++;
      record.roundIds = orderWith(roundIds, record.roundIndex, id);
      beginTournamentPreview();
    } else if ((phase === 'preview' || phase === 'howto') && id !== current) {
      // Here the pick takes the current place and the displaced game follows it: waz, klocki,
      // statki with statki picked at 0 becomes statki, waz, klocki. The preview then starts over
      // with its full time.
      record.roundIds = orderWith(roundIds, roundIndex, id, current);
      beginTournamentPreview();
    }
  }

  function ready(team: Team) {
    if (!takesReady(record.phase)) return;
    record.ready = { ...record.ready, [team]: true };
    // Sent before the stage may change, so screens see the second team's flag even when a restart
    // clears it at once.
    emitRetroTournament();
    if (!record.ready.blue || !record.ready.red) return;
    if (isFinished(record.phase)) restartRetroTournament(record.autoplay);
    else if (record.autoplay) beginTournamentCountdown();
  }

  /** Liczy się pierwszy meldunek; następne zastają już inny etap. */
  function roundOver(raw: Teams<number>) {
    if (record.phase !== 'play') return;
    record.lastRaw = raw;
    record.lastRound = tourRoundAward(raw.blue, raw.red);
    record.scores = perTeam((team) => record.scores[team] + record.lastRound[team]);
    enter('round_score', record.autoplay && PHASE_MS.autoScore, advanceTournamentRound);
  }

  return {
    get active() {
      return record.active;
    },
    payload,
    restartRetroTournament,
    go,
    pick,
    ready,
    roundOver,
    // A running tournament is replaced only with interrupt; a finished one needs no flag.
    // Undefined autoplay keeps the previous mode.
    again(autoplay, interrupt) {
      const allowed = (interrupt && record.active) || isFinished(record.phase);
      if (allowed) restartRetroTournament(autoplay ?? record.autoplay);
    },
    next() {
      if (record.phase === 'round_score') advanceTournamentRound();
    },
    finish() {
      if (record.phase !== 'round_score') return;
      // Unplayed rounds are dropped so that the round count matches what was played: index 2
      // leaves three.
      record.roundIds = record.roundIds.slice(0, record.roundIndex + 1);
      beginTournamentFinal();
    },
    setGames(ids) {
      games = ids;
      // An active tournament keeps its own order; an idle one shows the new list right away.
      if (!record.active) record.roundIds = [...ids];
      emitRetroTournament();
    },
    setAutoplay(on) {
      autoplayNext = on;
      emitRetroTournament();
    },
    setShips(layouts) {
      // Unlike a game list, new fleets enter the current record even in the middle of a
      // tournament.
      record.shipsBlue = layouts.blue;
      record.shipsRed = layouts.red;
      emitRetroTournament();
    },
    end() {
      clock.stop();
      record.active = false;
      // Idle is what makes later calls to go(), pick(), ready() and roundOver() do nothing.
      record.phase = 'idle';
    },
  };
}
