/*
 * Runs the live sampler: host pages send toggles, the server decides what plays, and the screens
 * make the sound and report its progress and end. `tile` and `track` hold what is playing, and
 * each play path silences the other kind first, so they are not both set. Changes to them go
 * through `markTile` and `markTrack`, which also inform the phones and the audio monitor. Choosing
 * the room and counting the players belongs to `createOutput`, which calls back into `silence` and
 * `isPlaying`.
 */
import { kolvatorPlayUrl } from '../../core/common/play-address.ts';
import { readNumber, readRecord, textOf } from '../../core/common/read.ts';
import type { EventFamily } from '../../core/server/hub.ts';
import type { Frame } from '../../core/server/room.ts';
import type { TilePlace } from '../common/events.ts';
import { MUSIC_GAMES } from '../common/games.ts';
import { musicTilePlayPayload, readProgress } from '../common/play.ts';
import { buildOvraSamplerStateForPhone, type SamplerConfig, tileKey } from '../common/tiles.ts';
import { clampIndex, iterMusicGameTracks, playableTrack, type TrackListConfig } from '../common/tracks.ts';
import { bareOr } from './answers.ts';
import type { Hall } from './hall.ts';
import { hasSound } from './music-folders.ts';
import { createOutput } from './output.ts';

const NO_TILE = { tileId: null, bankIndex: null };
const keyOf = ({ bankIndex, tileId }: TilePlace) => tileKey(bankIndex, tileId);

/** Sampler na żywo: gra naraz jeden kafelek albo jeden utwór z listy Kolvatora. */
export function createSampler(frame: Frame, hall: Hall, first: SamplerConfig, dance: () => TrackListConfig) {
  // Reads variables declared further down, so it may be called only after the set-up has passed
  // them; an earlier call would throw. `createOutput` just keeps it for later.
  const isPlaying = () => Boolean(tile ?? track);
  const output = createOutput(frame, MUSIC_GAMES.sampler, { silence, isPlaying });
  const { screens, phones } = output;
  const usedIds = new Set<string>();
  let config = first;
  let active = false;
  /** Włączony z wierzchu panelu: gra obok innej gry i milknie razem z oknem. */
  let onTop = false;
  let tile: TilePlace | undefined;
  let track: string | undefined;
  /** Pulpit, z którego ruszył kafelek. */
  let startedFrom: string | undefined;

  const phoneView = () => buildOvraSamplerStateForPhone(config, dance());
  const cutTrack = () => screens().emit('ovra_sampler_kolvator_stop', { immediate: true });

  // Changes the mark and spreads the news, but sends no stop to the screens. Whoever wants the
  // sound cut has to do that separately, as `silenceTile` does.
  function markTile(place: TilePlace | undefined) {
    tile = place;
    phones().emit('ovra_sampler_playing', place ?? NO_TILE);
    hall.emitAudioMonitorState();
  }

  function markTrack(id: string | undefined) {
    track = id;
    phones().emit('ovra_sampler_kolvator_playing', id ?? null);
    hall.emitAudioMonitorState();
  }

  function silenceTile() {
    // With no tile marked nothing is sent, so `silence` can be called at any time without
    // disturbing the phones.
    if (!tile) return;
    output.cut();
    markTile(undefined);
  }

  function silenceTrack() {
    if (track === undefined) return;
    cutTrack();
    markTrack(undefined);
  }

  function silence() {
    silenceTile();
    silenceTrack();
  }

  function playableTile({ bankIndex, tileId }: TilePlace) {
    // An index with no bank behind it falls back to the first bank. A tile without audio counts as
    // not playable.
    const found = (config.banks[bankIndex] ?? config.banks[0])?.tiles.find(({ id }) => id === tileId);
    return found?.audio ? found : undefined;
  }

  function playTile(place: TilePlace) {
    const found = playableTile(place);
    if (!found) return;
    silenceTrack();
    // A repeat goes through `playTile` again, so it looks the tile up in the configuration of that
    // moment and does nothing if the tile has gone.
    hall.rememberLast(() => playTile(place));
    output.play((to) => to.emit('ovra_sampler_play', musicTilePlayPayload(found, keyOf(place))));
    markTile(place);
  }

  async function toggleTile(payload: unknown, pad: string) {
    const bankIndex = clampIndex(readRecord(payload)?.bankIndex, config.banks.length);
    const place = { tileId: textOf(bareOr(payload, 'tileId')), bankIndex };
    if (!active) return;
    if (tile && keyOf(tile) === keyOf(place)) {
      // A second tap on the same tile fades it out. The mark goes at once, so the end report of
      // the fading sound no longer matches a tile and is ignored.
      screens().emit('ovra_sampler_stop', { fadeOut: true });
      markTile(undefined);
      return;
    }
    const found = playableTile(place);
    if (!found) return;
    // Gdyby pliku nie było, dotknięcie ucięłoby to, co gra.
    if (isPlaying() && !(await hasSound(frame, found.audio))) return output.tellFailure();
    playTile(place);
    // `silenceFrom` compares against this, so that closing one pad does not cut a tile started
    // from another.
    startedFrom = pad;
    // The key is made from the bank and the tile together, so the same tile id in two banks is
    // remembered separately.
    usedIds.add(keyOf(place));
    phones().emit('ovra_sampler_used', place);
  }

  function playTrack(trackId: string) {
    const found = playableTrack(iterMusicGameTracks(dance()), trackId);
    if (!found) return;
    silenceTile();
    hall.rememberLast(() => playTrack(trackId));
    const play = { url: kolvatorPlayUrl(found.audio), volume: output.cappedLevel(), trackId };
    output.play((to) => to.emit('ovra_sampler_kolvator_play', play));
    markTrack(trackId);
    // The hall gets `silenceTrack`, which does nothing if no track is playing by the time it is
    // called.
    hall.songStarted(silenceTrack);
  }

  function toggleTrack(trackId: string) {
    if (!active) return;
    if (track !== trackId) return playTrack(trackId);
    screens().emit('ovra_sampler_kolvator_stop', { fadeOut: true, trackId });
    markTrack(undefined);
  }

  // Only `start` passes `marks`, with an empty list that resets the used tiles. Without them the
  // message has no `usedIds` field at all.
  function announce(marks?: { usedIds: string[] }) {
    screens().emit('ovra_sampler_state', { active, config });
    phones().emit('ovra_sampler_state', { active, config: phoneView(), ...marks });
  }

  function start(assembled: SamplerConfig, overlay: boolean) {
    // A window opened over the panel must not take over a show that is already running.
    if (overlay && active) return;
    // Only a full start ends the other music games; one on top of the panel leaves them playing.
    if (!overlay) hall.stopOtherMusicGames('sampler');
    onTop = overlay;
    config = assembled;
    active = true;
    usedIds.clear();
    announce({ usedIds: [] });
    if (tile) markTile(undefined);
    if (track !== undefined) markTrack(undefined);
  }

  // The stops go out whether or not anything is marked, so a sound that is still fading after its
  // mark was cleared gets an immediate stop as well.
  function switchOff() {
    active = false;
    screens().emit('ovra_sampler_state', { active });
    cutTrack();
    phones().emit('ovra_sampler_state', { active });
    output.switchOff();
    markTile(undefined);
    markTrack(undefined);
  }

  // Ties a report to the current tile by its key. If the end of tile A arrives after tile B has
  // started, the keys differ and the report is dropped, so B keeps its mark.
  const soundingAs = (trackId: unknown) => (tile && keyOf(tile) === textOf(trackId) ? tile : undefined);

  const events: EventFamily = (connection) => {
    const { id, onHost } = connection;
    const onReport = output.reportsOf(connection);
    output.joins(connection, {
      screen: (socket) => socket.emit('ovra_sampler_state', { active, config }),
      phone(socket) {
        socket.emit('ovra_sampler_state', { active, config: phoneView(), usedIds: [...usedIds] });
        // Telefon, który spał, nie słyszał, co w tym czasie ruszyło albo ucichło.
        socket.emit('ovra_sampler_playing', tile ?? NO_TILE);
        socket.emit('ovra_sampler_kolvator_playing', track ?? null);
      },
    });
    onHost('ovra_sampler_toggle', (tile) => toggleTile(tile, id));
    onHost('ovra_sampler_kolvator_toggle', (trackId) => toggleTrack(textOf(trackId)));
    onReport('ovra_sampler_ended', ({ trackId, failed }) => {
      if (soundingAs(trackId)) output.endedOn(connection, failed, () => markTile(undefined));
    });
    onReport('ovra_sampler_progress', ({ trackId, progress }) => {
      const place = soundingAs(trackId);
      if (place) phones().emit('ovra_sampler_progress', { ...place, progress: readProgress(progress) });
    });
    // A report that names no track is taken to mean the current one.
    onReport('ovra_sampler_kolvator_ended', ({ trackId, failed }) => {
      // Utwór, który jeszcze cichł, kończy się już pod następnym dźwiękiem.
      if (track === undefined || (trackId !== undefined && trackId !== track)) return;
      output.endedOn(connection, failed, () => markTrack(undefined));
    });
    onHost('ovra_sampler_set_bank', (bank) => {
      // Fractions are rounded down, and a negative or missing index becomes 0: 2.7 gives 2 and -3
      // gives 0.
      const index = Math.max(0, Math.floor(readNumber(bareOr(bank, 'index')) ?? 0));
      if (active) phones().emit('ovra_sampler_set_bank', { index });
    });
    onHost('ovra_sampler_bank_delta', (step) => {
      // Only a single step either way gets through; a delta of 5 goes out as 0.
      const delta = bareOr(step, 'delta');
      if (active)
        phones().emit('ovra_sampler_bank_delta', { delta: delta === 1 || delta === -1 ? delta : 0 });
    });
  };

  const isActive = () => active;
  // The hall gets functions rather than values, so it sees the state at the moment it asks.
  hall.add('sampler', { isActive, isPlaying, switchOff, silence });

  return {
    isActive,
    // `onTop` keeps its value after `switchOff`, so it means something only together with
    // `active`.
    isOnTop: () => active && onTop,
    config: () => config,
    /** Pulpity dostają nowe kafelki, a zagrane zostają przygaszone. */
    replaceConfig(next: SamplerConfig) {
      config = next;
      if (active) announce();
    },
    phoneView,
    start,
    switchOff,
    silenceFrom(pad: unknown) {
      if (pad === startedFrom) silenceTile();
    },
    events,
  };
}
export type Sampler = ReturnType<typeof createSampler>;
