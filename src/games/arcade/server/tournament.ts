/*
 * Connects the tournament flow to sockets and stored settings. Incoming messages are checked or
 * converted here and then passed to the flow, whose emit callback broadcasts the payload. The set
 * hostScreens is shared by two rules: which screen may report readiness and results, and whether
 * guests are shown the fleets. The saved game list is read once at creation and written again on
 * each change.
 */
import { join } from 'node:path';
import { readRecord } from '../../../core/common/read.ts';
import { type EventFamily, onlyWhen } from '../../../core/server/hub.ts';
import type { Frame } from '../../../core/server/room.ts';
import { answerSave } from '../../../core/server/storage/documents.ts';
import { readJson, writeJson } from '../../../core/server/storage/json-file.ts';
import { normalizeShipsPack } from '../../../ui/common/ships-board.ts';
import type { RetroShips } from '../../ships/server/retro-ships.ts';
import type { RetroTournamentPayload } from '../common/tournament/record.ts';
import '../common/events.ts';
import { normalizeTourGames, readRawScore, withTourGame } from '../common/tournament/record.ts';
import { findRound } from '../common/tournament/rounds.ts';
import { perTeam } from '../common/tournament/teams.ts';
import { createTournamentFlow, type TournamentFlow } from './tournament-flow.ts';

/** Turniej dwóch drużyn. Rundy rozgrywa telewizor; serwer prowadzi etapy i liczy punkty. */
export function createTournament(
  { io, places, onClose, tv }: Frame,
  { loadRetroShips, shipsMark, saveRetroShips }: RetroShips,
  onStart: () => void,
): {
  tournament: TournamentFlow;
  tournamentEvents: EventFamily;
  forGuests(full: RetroTournamentPayload): RetroTournamentPayload;
} {
  const gamesFile = join(places.dataDir, 'retro-tournament-games.json');
  const tournament = createTournamentFlow({
    games: normalizeTourGames(readJson(gamesFile, readRecord)?.ids),
    loadShips: loadRetroShips,
    shipsMark,
    onStart,
    emit(payload) {
      io.emit('retro_tournament', payload);
      tv.tellStake();
    },
  });
  // Stops the stage timer on shutdown, so no stage begins on a closing server.
  onClose(tournament.end);

  /** Ekrany gospodarza, przy których ktoś naprawdę gra. */
  const hostScreens = new Set<string>();

  const tournamentEvents: EventFamily = ({ id: screen, on, onHost, onMove, onLeave }) => {
    onMove('retro_tournament_start', ({ autoplay }) => tournament.restartRetroTournament(Boolean(autoplay)));
    // A missing autoplay must stay undefined so that again() keeps the present mode; Boolean()
    // would turn it into false.
    onMove('retro_tournament_again', ({ autoplay, interrupt }) =>
      tournament.again(typeof autoplay === 'boolean' ? autoplay : undefined, Boolean(interrupt)),
    );
    onMove('retro_tournament_go', tournament.go);
    onMove('retro_tournament_next', tournament.next);
    onMove('retro_tournament_finish', tournament.finish);
    onMove('retro_tournament_pick', ({ id }) => {
      // An id that matches no round is dropped here, because pick() puts what it gets straight
      // into the order.
      const round = findRound(id);
      if (round) tournament.pick(round.id);
    });
    onHost('retro_tournament_games', ({ ids: all, id, on }) => {
      // A message carries either the whole list or one game with its state. The single form
      // changes the server's current list, so two panels unticking different games do not
      // overwrite each other.
      const ids =
        id === undefined
          ? normalizeTourGames(all)
          : withTourGame(tournament.payload().games, id, Boolean(on));
      // The write is not awaited: the new list applies at once, and a failed write costs only its
      // survival after a restart.
      writeJson(gamesFile, { ids }).catch((error) =>
        console.warn('⚠️ Wybór gier turnieju zostaje tylko w pamięci:', error),
      );
      tournament.setGames(ids);
    });
    onHost('retro_tournament_autoplay', ({ on }) => tournament.setAutoplay(Boolean(on)));
    onHost('retro_tournament_ships', (sent) => {
      const layouts = perTeam((team) => normalizeShipsPack(sent[team]));
      // finally() runs after a failed save too, and reads the fleets back from the store, so the
      // tournament gets what is held there and not what was sent.
      return answerSave(sent.basis, 'statków', () =>
        saveRetroShips(layouts).finally(() => tournament.setShips(loadRetroShips())),
      );
    });

    onHost('tournament_played_here', () => void hostScreens.add(screen));
    // Without this a closed screen would stay in the set and keep shutting out the others.
    onLeave(() => void hostScreens.delete(screen));

    // Drugi ekran gospodarza, przy którym nikt nie gra, kończyłby rundę wynikiem 0:0. Smart TV nie ma klucza
    // i nie różni się od telefonu gościa, więc melduje tylko wtedy, gdy nie gra się u gospodarza.
    const onReport = onlyWhen(() => hostScreens.size === 0 || hostScreens.has(screen), on);
    // ready() uses the side as a key of the record, so anything but the two team names is dropped.
    onReport('retro_tournament_ready', ({ side }) => {
      if (side === 'blue' || side === 'red') tournament.ready(side);
    });
    // The two sides are converted separately: blue -4 becomes 0 while red 7.9 stays as it is.
    onReport('retro_tournament_round_over', (raw) =>
      tournament.roundOver(perTeam((team) => readRawScore(raw[team]))),
    );
  };

  /** Rundę statków rozgrywa telewizor, więc bez klucza dostaje floty tylko na nią i tylko wtedy, gdy gra się na nim. */
  function forGuests(full: RetroTournamentPayload): RetroTournamentPayload {
    // In the other cases the ships and their mark are blanked but the board size remains. The copy
    // leaves the host's payload untouched.
    if (full.active && full.roundId === 'statki' && hostScreens.size === 0) return full;
    return {
      ...full,
      shipsMark: '',
      shipsBlue: { ...full.shipsBlue, ships: [] },
      shipsRed: { ...full.shipsRed, ships: [] },
    };
  }

  return { tournament, tournamentEvents, forGuests };
}
