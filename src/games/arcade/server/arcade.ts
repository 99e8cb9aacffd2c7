/*
 * Keeps the host's choice of retro game, player count, ROM and sound, and passes it to the
 * television, where the game itself runs. A single game and a tournament share the same view: both
 * go through takeTv, but playGame ends the tournament first. The state lives in the closure of
 * createArcade, so it is lost on a server restart. Views read it for screen messages, while the
 * event handlers change it and broadcast the result.
 */
import { Router } from 'express';
import { clampDigitalOutputLinear } from '../../../core/common/output-cap.ts';
import type { Frame, Room } from '../../../core/server/room.ts';
import type { TvView } from '../../../core/server/views/tv-view.ts';
import { clampVolume01 } from '../../../core/server/volumes.ts';
import type { RetroShips } from '../../ships/server/retro-ships.ts';
import { type Players, playersOf, RETRO_GAME_IDS, ROM_MAX_BYTES } from '../common/catalog.ts';
import type { RetroAudioPayload } from '../common/events.ts';
import { isTournamentOn, type RetroTournamentPayload } from '../common/tournament/record.ts';
import { createRetroPads } from './retro-pads.ts';
import { createTournament } from './tournament.ts';

const LOSES_TOURNAMENT = 'Trwa turniej. Zmiana na telewizorze go zakończy, a wynik przepadnie. Zmienić?';

/**
 * Checks the text length before decoding, so an oversized message never becomes a buffer. The
 * bytes are checked again because Node's base64 decoder skips invalid characters and may return
 * far fewer than the text suggests.
 */
function readRom(base64: unknown): Buffer | undefined {
  if (typeof base64 !== 'string' || base64.length < 32 || base64.length > 1_400_000) return undefined;
  const bytes = Buffer.from(base64, 'base64');
  return bytes.length >= 16 && bytes.length <= ROM_MAX_BYTES ? bytes : undefined;
}

/** Zazov Uvozi: serwer pamięta tylko, co gospodarz wybrał; sama gra toczy się na telewizorze. */
export function createArcade(frame: Frame, ships: RetroShips): Room {
  const { io, tv, volumes, env, places, onClose } = frame;
  let retroGameId = 'waz';
  let retroPlayers: Players = 1;
  let retroPlaying = false;
  let retroRom: Buffer | undefined;
  let retroAudio = { volume: 1, muted: false };

  const { startRetroPads, stopRetroPads } = createRetroPads(
    { platform: process.platform, appDir: places.appDir, resourcesDir: env.TRAMVELA_RESOURCES_PATH },
    (pads) => io.to('screen_controller').emit('retro_os_pads', { pads }),
  );
  onClose(stopRetroPads);

  // volume is what the television should play and level is the host's own slider: a slider at 0.8
  // with a capped games level of 0.5 gives volume 0.4.
  const retroAudioPayload = (): RetroAudioPayload => ({
    volume: retroAudio.volume * clampDigitalOutputLinear(volumes.levels.games),
    muted: retroAudio.muted,
    level: retroAudio.volume,
  });
  const emitRetroAudio = () => io.emit('retro_audio', retroAudioPayload());
  // The games level is part of the payload, so a change there has to be sent out as well.
  volumes.onChange(emitRetroAudio);

  function takeTv() {
    retroPlaying = true;
    tv.setView('retro');
    startRetroPads();
  }

  const { tournament, tournamentEvents, forGuests } = createTournament(frame, ships, () => {
    takeTv();
    tv.announce({ players: 2 });
  });

  // The new id and player count are stored before takeTv, so view fields read during the switch
  // already describe the new game.
  function playGame(gameId: string, players: unknown) {
    tournament.end();
    retroGameId = gameId;
    retroPlayers = playersOf(players);
    takeTv();
    io.emit('retro_game', { gameId, players: retroPlayers });
    tv.announce();
  }

  const view: TvView = {
    mode: 'retro',
    // Returns the warning only while a result could still be lost; in the final and invite phases
    // it gives undefined.
    lostElsewhere: () => (isTournamentOn(tournament.payload()) ? LOSES_TOURNAMENT : undefined),
    enter() {
      // Entering the view by itself does not resume an earlier single game; only an active
      // tournament counts as playing.
      retroPlaying = tournament.active;
      startRetroPads();
    },
    // Leaving the view ends the tournament and stops pad reading, which enter starts again.
    elsewhere() {
      tournament.end();
      stopRetroPads();
    },
    switchFields: (shown) => ({
      retroGameId,
      play: shown === 'retro' && retroPlaying,
      players: retroPlayers,
      retroTournament: tournament.payload(),
    }),
    stateFields: () => ({
      retroGameId,
      retroPlaying,
      retroPlayers,
      retroAudio: retroAudioPayload(),
      retroTournament: tournament.payload(),
    }),
  };

  // Full screen messages carry the tournament inside them, so guests need the same filtering there
  // as in retro_tournament. A screen without a tournament stays without one.
  const withinScreen = <Screen extends { retroTournament?: RetroTournamentPayload }>(
    full: Screen,
  ): Screen => ({
    ...full,
    retroTournament: full.retroTournament && forGuests(full.retroTournament),
  });

  return {
    views: [view],
    forGuests: { retro_tournament: forGuests, screen_switch: withinScreen, screen_state: withinScreen },
    routes: Router().get('/api/retro/rom', (_request, response) => {
      // Gives 404 until a ROM has been loaded. The address is the same for each ROM, so no-store
      // keeps a browser from replaying the previous one.
      if (!retroRom) response.status(404).end();
      else response.set('Cache-Control', 'no-store').type('application/octet-stream').send(retroRom);
    }),
    events(connection) {
      const { onHost, onMove } = connection;
      tournamentEvents(connection);
      onMove('retro_select_game', ({ gameId, players }) => {
        // An id outside the list is ignored, and the current game goes on.
        const known = RETRO_GAME_IDS.find((id) => id === gameId);
        if (known) playGame(known, players);
      });
      onMove('retro_load_rom', ({ base64, players }) => {
        const rom = readRom(base64);
        if (!rom) return;
        // Stored before playGame announces the game, so a television that fetches the ROM on that
        // message gets the new one. A rejected upload leaves the old ROM in place.
        retroRom = rom;
        playGame('rom', players);
      });
      onHost('retro_audio', ({ volume, muted }) => {
        retroAudio = { volume: clampVolume01(volume), muted: Boolean(muted) };
        emitRetroAudio();
      });
    },
  };
}
