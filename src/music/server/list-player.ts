import { kolvatorPlayUrl } from '../../core/common/play-address.ts';
import { textOf } from '../../core/common/read.ts';
import { type EventFamily, guarded } from '../../core/server/hub.ts';
import type { Frame } from '../../core/server/room.ts';
import type { ListStatePayload } from '../common/events.ts';
import type { ListGameInfo } from '../common/games.ts';
import { bankName } from '../common/names.ts';
import { musicTilePlayPayload, readProgress } from '../common/play.ts';
import {
  clampMusicGameBankIndex,
  iterMusicGameTracks,
  type MusicTrack,
  playableTrack,
  type TrackListConfig,
  trackLabel,
} from '../common/tracks.ts';
import { bareOr } from './answers.ts';
import type { Hall } from './hall.ts';
import { createOutput } from './output.ts';

/**
 * Gra z listą utworów, na żywo. Zabawy z fragmentami liczą zagrane utwory i pokazują postęp;
 * Kolvator tylko gra do tańca, z każdego banku i z własną głośnością.
 */
export function createListPlayer(frame: Frame, hall: Hall, game: ListGameInfo) {
  const { prefix, mode } = game;
  const fragments = prefix === 'kolvator' ? undefined : prefix;
  const { normalisation } = frame.audio;
  const isPlaying = () => playing !== undefined;
  const output = createOutput(frame, game, { silence, isPlaying });
  const { screens, phones } = output;
  const usedIds = new Set<string>();
  let config: TrackListConfig = { tracks: [] };
  let active = false;
  let bank = 0;
  let playing: { trackId: string; displayName?: string } | undefined;
  /** Rośnie z każdym poleceniem: utwór, którego kopii jeszcze szukamy, poznaje po nim, że jest nieaktualny. */
  let turn = 0;

  const bankIndex = () => clampMusicGameBankIndex(config, bank);
  const screenState = (): ListStatePayload => ({ active, config, activeBankIndex: bankIndex() });
  const phoneState = (): ListStatePayload => ({
    ...screenState(),
    ...(fragments && { usedIds: [...usedIds] }),
    playingTrackId: playing?.trackId ?? null,
  });

  function announce() {
    screens().emit(`${prefix}_state`, screenState());
    phones().emit(`${prefix}_state`, phoneState());
  }

  function mark(next: typeof playing) {
    playing = next;
    hall.emitAudioMonitorState();
    if (!fragments) for (const pages of [screens(), phones()]) pages.emit('kolvator_playing', { ...next });
  }

  function ended(trackId: string) {
    mark(undefined);
    phones().emit(`${prefix}_ended`, { trackId });
  }

  function silence() {
    turn++;
    if (!playing) return;
    output.cut();
    ended(playing.trackId);
  }

  function fadeOut(trackId: string) {
    turn++;
    screens().emit(`${prefix}_stop`, { trackId, fadeOut: true });
    ended(playing?.trackId ?? trackId);
  }

  function start() {
    hall.stopOtherMusicGames(mode);
    active = true;
    usedIds.clear();
    if (fragments) bank = 0;
    announce();
    queueCopies(config);
  }

  function switchOff() {
    turn++;
    active = false;
    usedIds.clear();
    mark(undefined);
    for (const pages of [screens(), phones()]) pages.emit(`${prefix}_state`, { active });
    output.switchOff();
  }

  function setBank(wanted: unknown) {
    if (!active) return;
    bank = clampMusicGameBankIndex(config, wanted);
    const message = { index: bank, name: bankName(config.banks?.[bank], bank) };
    for (const pages of [phones(), screens()]) pages.emit(`${prefix}_set_bank`, message);
  }

  function playDance(trackId: string) {
    const track = playableTrack(iterMusicGameTracks(config), trackId);
    if (!track) return;
    silence();
    hall.rememberLast(() => playDance(trackId));
    const displayName = trackLabel(track);
    mark({ trackId, displayName });
    const url = kolvatorPlayUrl(track.audio);
    const volume = output.cappedLevel();
    output.play((to) => to.emit('kolvator_play', { url, volume, trackId, displayName }));
  }

  /** Sam mnożnik nie podniesie cichego nagrania ponad pułap wyjścia, więc gra kopia o wspólnej głośności. */
  async function fragmentMessage(track: MusicTrack) {
    const copy = await normalisation.musicGameNormalizedUrl(track.audio);
    const message = musicTilePlayPayload(track, track.id, copy || config.musicGameId ? 1 : undefined);
    return { ...message, url: copy ?? message.url };
  }

  function queueCopies(list: TrackListConfig) {
    if (!fragments) return;
    guarded('wyrównania głośności', async () => {
      for (const { audio } of iterMusicGameTracks(list)) await normalisation.queueMusicNormalize(audio);
    });
  }

  async function playFragment(events: NonNullable<typeof fragments>, trackId: string) {
    const track = playableTrack(config.banks?.[bankIndex()]?.tracks ?? config.tracks ?? [], trackId);
    if (!track) return;
    const mine = ++turn;
    const message = await fragmentMessage(track);
    // Pulpit świeci od dotknięcia; o tym, że nic nie zagra, musi usłyszeć.
    if (turn !== mine) return void phones().emit(`${prefix}_ended`, { trackId });
    hall.endDance();
    if (playing) output.cut();
    mark({ trackId });
    usedIds.add(trackId);
    output.play((to) => to.emit(`${events}_play`, message));
    phones().emit(`${events}_used`, { trackId });
  }

  const events: EventFamily = (connection) => {
    const { onHost } = connection;
    const onReport = output.reportsOf(connection);
    output.joins(connection, {
      screen(socket) {
        socket.emit(`${prefix}_state`, screenState());
        if (!fragments) socket.emit('kolvator_playing', { ...playing });
      },
      phone: (socket) => socket.emit(`${prefix}_state`, phoneState()),
    });
    onHost(`${prefix}_set_bank`, (wanted) => setBank(bareOr(wanted, 'index')));
    onHost(`${prefix}_bank_delta`, (step) => {
      const delta = bareOr(step, 'delta');
      if ((delta === 1 || delta === -1) && (config.banks?.length ?? 0) > 1) setBank(bankIndex() + delta);
    });
    onHost(`${prefix}_play`, (wanted) => {
      const trackId = textOf(wanted).trim();
      if (!active) return;
      if (playing?.trackId === trackId) return fadeOut(trackId);
      return fragments ? playFragment(fragments, trackId) : playDance(trackId);
    });
    onHost(`${prefix}_stop`, (wanted) => fadeOut(textOf(bareOr(wanted, 'trackId'))));
    onReport(`${prefix}_ended`, ({ trackId, failed }) => {
      // Spóźniony koniec poprzedniego utworu nie dotyczy tego, który gra.
      if (!playing || playing.trackId !== textOf(trackId)) return;
      const { trackId: id } = playing;
      output.endedOn(connection, failed, () => ended(id));
    });
    if (!fragments) return;
    onReport(`${fragments}_progress`, ({ trackId, progress }) => {
      if (!playing || playing.trackId !== textOf(trackId)) return;
      phones().emit(`${fragments}_progress`, { ...playing, progress: readProgress(progress) });
    });
  };

  const isActive = () => active;
  hall.add(mode, { isActive, isPlaying, switchOff, silence });

  return {
    isActive,
    list: () => config,
    screenState,
    /** Numer gry ze studia, która właśnie trwa: list z dysku nie wolno wtedy podstawiać. */
    studioGameId: () => (active ? config.musicGameId : undefined),
    /** Bez nowego stanu telefony pokazywałyby utwory, których już nie ma. */
    replaceList(next: TrackListConfig, wantedBank = bank) {
      config = next;
      bank = clampMusicGameBankIndex(next, wantedBank);
      if (!active) return;
      announce();
      queueCopies(next);
    },
    startWith(next: TrackListConfig) {
      turn++;
      mark(undefined);
      output.cut();
      config = next;
      start();
    },
    queueCopies,
    start,
    switchOff,
    events,
  };
}
