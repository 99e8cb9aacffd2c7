import { clampDigitalOutputLinear } from '../../core/common/output-cap.ts';
import type { GameSocket } from '../../core/server/core.ts';
import type { Connection } from '../../core/server/hub.ts';
import type { Frame } from '../../core/server/room.ts';
import type { MusicGameInfo } from '../common/games.ts';

interface Joins {
  screen(socket: GameSocket): void;
  phone(socket: GameSocket): void;
}

/**
 * Strony jednej gry. Jej strona bywa otwarta w kilku miejscach, a grać ma jedna: ramka telewizora,
 * a bez niej edytory. `silenced` mówi, że tego, co miało grać, nikt już nie gra.
 */
export function createOutput({ io, volumes }: Frame, { prefix }: MusicGameInfo, silenced: () => void) {
  const [screenRoom, audioRoom, phoneRoom] = [`${prefix}_screen`, `${prefix}_audio`, `${prefix}_phone`];
  const membersOf = (room: string) => io.sockets.adapter.rooms.get(room) ?? new Set<string>();
  const level = () => volumes.levels[prefix === 'kolvator' ? 'kolvator' : 'games'];
  const screens = () => io.to(screenRoom);
  const phones = () => io.to(phoneRoom);
  /** Kto dostał ostatni dźwięk. */
  let players = new Set<string>();

  volumes.onChange(() => phones().emit(`${prefix}_volume_sync`, level()));

  function musicAudioOut() {
    const room = membersOf(audioRoom).size > 0 ? audioRoom : screenRoom;
    players = new Set(membersOf(room));
    return io.to(room);
  }

  function claimMusicAudioOutput(socket: GameSocket) {
    socket.join(audioRoom);
    const others = screens().except(audioRoom);
    others.emit(`${prefix}_stop`, { immediate: true });
    if (prefix === 'ovra_sampler') others.emit('ovra_sampler_kolvator_stop', { immediate: true });
    console.log(`🔈 Wyjście dźwięku ${prefix}: ekran TV (${socket.id})`);
    if (![...players].some((id) => membersOf(audioRoom).has(id))) silenced();
  }

  function watchScreen({ id, socket, onLeave }: Connection) {
    socket.join(screenRoom);
    onLeave(() => {
      if (players.delete(id) && players.size === 0) silenced();
    });
    // Muzykę uciszają też inne gry, wprost na ekranach, a te nie meldują wtedy końca.
    socket.onAnyOutgoing((event) => event === 'admin_stop_music' && silenced());
  }

  function joins(connection: Connection, greet: Joins) {
    const { on, socket } = connection;
    on(`${prefix}_join_screen`, ({ audioHost }) => {
      if (!socket.rooms.has(screenRoom)) watchScreen(connection);
      if (audioHost === true) claimMusicAudioOutput(socket);
      greet.screen(socket);
      socket.emit(`${prefix}_volume`, clampDigitalOutputLinear(level()));
    });
    on(`${prefix}_join_phone`, () => {
      socket.join(phoneRoom);
      greet.phone(socket);
      socket.emit(`${prefix}_volume_sync`, level());
    });
  }

  return {
    screens,
    phones,
    musicAudioOut,
    joins,
    cappedLevel: () => clampDigitalOutputLinear(level()),
    cut: () => screens().emit(`${prefix}_stop`, { immediate: true }),
    tellFailure: () => phones().emit('music_play_failed'),
  };
}
