import { clampDigitalOutputLinear } from '../../core/common/output-cap.ts';
import { hasHost } from '../../core/server/broadcast.ts';
import type { GameSocket } from '../../core/server/core.ts';
import { onlyWhen, type PageConnection } from '../../core/server/hub.ts';
import type { Frame } from '../../core/server/room.ts';
import type { MusicGameInfo } from '../common/games.ts';
import { TAP_WAITS_MS } from '../common/play.ts';
import type { Sounding } from './hall.ts';

type Audience = ReturnType<Frame['io']['to']>;

interface Joins {
  screen(socket: GameSocket): void;
  phone(socket: GameSocket): void;
}

/**
 * Strony jednej gry. Jej strona bywa otwarta w kilku miejscach, a grać ma jedna: ramka telewizora,
 * a bez niej edytory. `silence` woła też wtedy, gdy tego, co miało grać, nikt już nie gra.
 */
export function createOutput(
  { io, volumes }: Frame,
  { prefix }: MusicGameInfo,
  { silence, isPlaying }: Pick<Sounding, 'silence' | 'isPlaying'>,
) {
  const [screenRoom, audioRoom, phoneRoom] = [`${prefix}_screen`, `${prefix}_audio`, `${prefix}_phone`];
  const membersOf = (room: string) => io.sockets.adapter.rooms.get(room) ?? new Set<string>();
  const level = () => volumes.levels[prefix === 'kolvator' ? 'kolvator' : 'games'];
  const screens = () => io.to(screenRoom);
  const phones = () => io.to(phoneRoom);
  /** Kto dostał ostatni dźwięk. */
  let players = new Set<string>();
  let last: { at: number; send(to: Audience): void } | undefined;

  volumes.onChange(() => phones().emit(`${prefix}_volume_sync`, level()));

  function musicAudioOut() {
    const room = membersOf(audioRoom).size > 0 ? audioRoom : screenRoom;
    players = new Set(membersOf(room));
    return io.to(room);
  }

  function play(send: (to: Audience) => void) {
    last = { at: Date.now(), send };
    send(musicAudioOut());
  }

  /** Ramka telewizora wczytuje się dłużej niż pulpit, więc dostaje dźwięk, który ją wyprzedził. */
  function takeOverSound() {
    if ([...players].some((id) => membersOf(audioRoom).has(id))) return;
    if (last && isPlaying() && Date.now() - last.at < TAP_WAITS_MS) last.send(musicAudioOut());
    else silence();
  }

  function claimMusicAudioOutput(socket: GameSocket) {
    socket.join(audioRoom);
    const others = screens().except(audioRoom);
    others.emit(`${prefix}_stop`, { immediate: true });
    if (prefix === 'ovra_sampler') others.emit('ovra_sampler_kolvator_stop', { immediate: true });
    console.log(`🔈 Wyjście dźwięku ${prefix}: ekran TV (${socket.id})`);
  }

  function watchScreen({ id, socket, onLeave }: PageConnection) {
    socket.join(screenRoom);
    onLeave(() => {
      if (players.delete(id) && players.size === 0) silence();
    });
    // Muzykę uciszają też inne gry, wprost na ekranach, a te nie meldują wtedy końca.
    socket.onAnyOutgoing((event) => event === 'admin_stop_music' && silence());
  }

  function joins(connection: PageConnection, greet: Joins) {
    const { on, socket } = connection;
    on(`${prefix}_join_screen`, ({ audioHost }) => {
      if (!socket.rooms.has(screenRoom)) watchScreen(connection);
      if (audioHost === true) claimMusicAudioOutput(socket);
      greet.screen(socket);
      socket.emit(`${prefix}_volume`, clampDigitalOutputLinear(level()));
      if (audioHost === true) takeOverSound();
    });
    connection.onHost(`${prefix}_join_phone`, () => {
      socket.join(phoneRoom);
      greet.phone(socket);
      socket.emit(`${prefix}_volume_sync`, level());
    });
  }

  return {
    screens,
    phones,
    play,
    joins,
    /** Jak `on`, ale koniec i postęp melduje tylko ten, kto gra, a obok ekranu gospodarza nikt inny. */
    reportsOf: ({ id, isOperator, on }: PageConnection) =>
      onlyWhen(() => isOperator || (players.has(id) && !hasHost(io, players)), on),
    cappedLevel: () => clampDigitalOutputLinear(level()),
    cut: () => screens().emit(`${prefix}_stop`, { immediate: true }),
    tellFailure: () => phones().emit('music_play_failed'),
  };
}
