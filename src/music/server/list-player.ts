import { kolvatorPlayUrl } from '../../core/common/play-address.ts';
import { textOf } from '../../core/common/read.ts';
import { type EventFamily, guarded } from '../../core/server/hub.ts';
import type { Frame } from '../../core/server/room.ts';
import type { ListStatePayload } from '../common/events.ts';
import type { ListGameInfo } from '../common/games.ts';
import { bankName } from '../common/names.ts';
import { type MusicTilePlayPayload, musicTilePlayPayload, readProgress } from '../common/play.ts';
import {
  banksOf,
  clampMusicGameBankIndex,
  iterMusicGameTracks,
  type MusicTrack,
  playableTrack,
  type TrackListConfig,
  trackLabel,
} from '../common/tracks.ts';
import { bareOr } from './answers.ts';
import type { Hall } from './hall.ts';
import { hasSound } from './music-folders.ts';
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
  let playing: MusicTrack | undefined;
  /** Rośnie z każdym poleceniem: utwór, którego kopii jeszcze szukamy, poznaje po nim, że jest nieaktualny. */
  let turn = 0;

  const bankIndex = () => clampMusicGameBankIndex(config, bank);
  const screenState = (): ListStatePayload => ({ active, config, activeBankIndex: bankIndex() });
  const phoneState = (): ListStatePayload => ({
    ...screenState(),
    config: isRemoved() ? withPlaying() : config,
    ...(fragments && { usedIds: [...usedIds] }),
    playingTrackId: playing?.id ?? null,
  });
  const title = () => (playing ? { trackId: playing.id, displayName: trackLabel(playing) } : {});

  const isRemoved = () => playing && !iterMusicGameTracks(config).some(({ id }) => id === playing?.id);

  /** Utwór usunięty z listy w trakcie grania ma na pulpicie przycisk, dopóki gra: inaczej nie dałoby się go zatrzymać. */
  function withPlaying(): TrackListConfig {
    const banks = banksOf(config, '').map((bank, index) =>
      index === bankIndex() && playing ? { ...bank, tracks: [...bank.tracks, playing] } : bank,
    );
    return { ...config, tracks: undefined, banks };
  }

  function announce() {
    screens().emit(`${prefix}_state`, screenState());
    phones().emit(`${prefix}_state`, phoneState());
  }

  function mark(next: typeof playing) {
    playing = next;
    hall.emitAudioMonitorState();
    if (!fragments) for (const pages of [screens(), phones()]) pages.emit('kolvator_playing', title());
  }

  function ended(trackId: string) {
    const wasRemoved = isRemoved();
    mark(undefined);
    phones().emit(`${prefix}_ended`, { trackId });
    if (wasRemoved) phones().emit(`${prefix}_state`, phoneState());
  }

  function silence() {
    turn++;
    if (!playing) return;
    output.cut();
    ended(playing.id);
  }

  function fadeOut(trackId: string) {
    turn++;
    screens().emit(`${prefix}_stop`, { trackId, fadeOut: true });
    ended(playing?.id ?? trackId);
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

  function playDance(track: MusicTrack) {
    hall.rememberLast(() => play(track.id));
    const song = { trackId: track.id, displayName: trackLabel(track) };
    const url = kolvatorPlayUrl(track.audio);
    const volume = output.cappedLevel();
    output.play((to) => to.emit('kolvator_play', { url, volume, ...song }));
  }

  /** Sam mnożnik nie podniesie cichego nagrania ponad pułap wyjścia, więc gra kopia o wspólnej głośności. */
  function fragmentMessage(track: MusicTrack, copy: string | undefined) {
    const message = musicTilePlayPayload(track, track.id, copy || config.musicGameId ? 1 : undefined);
    return { ...message, url: copy ?? message.url };
  }

  function queueCopies(list: TrackListConfig) {
    if (!fragments) return;
    guarded('wyrównania głośności', async () => {
      for (const { audio } of iterMusicGameTracks(list)) await normalisation.queueMusicNormalize(audio);
    });
  }

  function playFragment(events: NonNullable<typeof fragments>, message: MusicTilePlayPayload) {
    const { trackId } = message;
    usedIds.add(trackId);
    output.play((to) => to.emit(`${events}_play`, message));
    phones().emit(`${events}_used`, { trackId });
  }

  const bankTracks = () => config.banks?.[bankIndex()]?.tracks ?? config.tracks ?? [];

  /** Poprzedni utwór ucina sam odtwarzacz: osobne zatrzymanie wpuszczałoby w przerwę muzykę telewizora. */
  async function play(trackId: string) {
    const track = playableTrack(fragments ? bankTracks() : iterMusicGameTracks(config), trackId);
    if (!track) return;
    const mine = ++turn;
    const copy = fragments && (await normalisation.musicGameNormalizedUrl(track.audio));
    const isThere = copy !== undefined || (await hasSound(frame, track.audio));
    // Pulpit świeci od dotknięcia; o tym, że nic nie zagra, musi usłyszeć.
    if (turn !== mine) return void phones().emit(`${prefix}_ended`, { trackId });
    if (!isThere) {
      output.tellFailure();
      phones().emit(`${prefix}_state`, phoneState());
      return;
    }
    const wasRemoved = isRemoved();
    mark(track);
    if (fragments) playFragment(fragments, fragmentMessage(track, copy));
    else playDance(track);
    if (wasRemoved) phones().emit(`${prefix}_state`, phoneState());
    hall.songStarted(silence);
  }

  const events: EventFamily = (connection) => {
    const { onHost } = connection;
    const onReport = output.reportsOf(connection);
    output.joins(connection, {
      screen(socket) {
        socket.emit(`${prefix}_state`, screenState());
        if (!fragments) socket.emit('kolvator_playing', title());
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
      return playing?.id === trackId ? fadeOut(trackId) : play(trackId);
    });
    onHost(`${prefix}_stop`, (wanted) => fadeOut(textOf(bareOr(wanted, 'trackId'))));
    onReport(`${prefix}_ended`, ({ trackId, failed }) => {
      // Spóźniony koniec poprzedniego utworu nie dotyczy tego, który gra.
      if (!playing || playing.id !== textOf(trackId)) return;
      const { id } = playing;
      output.endedOn(connection, failed, () => ended(id));
    });
    if (!fragments) return;
    onReport(`${fragments}_progress`, ({ trackId, progress }) => {
      if (!playing || playing.id !== textOf(trackId)) return;
      phones().emit(`${fragments}_progress`, { trackId: playing.id, progress: readProgress(progress) });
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
