/*
 * Sends the sound of one music game to one room of pages and tracks which of them are still
 * expected to play it. `play` picks the room, notes the chosen pages in `players` and sends the
 * sound; end reports come back through `reportsOf` to `endedOn`, which acts once the last player
 * is gone. A page entering through `joins` may claim the audio and then either gets the sound
 * already under way or causes silence. `players`, `wasHeard` and `last` describe the latest sound
 * only, so each `play` overwrites them.
 */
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
  { io, volumes, tv }: Frame,
  { prefix, mode }: MusicGameInfo,
  { silence, isPlaying }: Pick<Sounding, 'silence' | 'isPlaying'>,
) {
  const [screenRoom, audioRoom, phoneRoom] = [`${prefix}_screen`, `${prefix}_audio`, `${prefix}_phone`];
  // The adapter hands out its own live set, which changes as pages join and leave, so a caller
  // that wants to keep the members has to copy them. A room nobody has joined gives an empty set.
  const membersOf = (room: string) => io.sockets.adapter.rooms.get(room) ?? new Set<string>();
  const level = () => volumes.levels[prefix === 'kolvator' ? 'kolvator' : 'games'];
  const screens = () => io.to(screenRoom);
  const phones = () => io.to(phoneRoom);
  const hostsOf = (ids: ReadonlySet<string>) => [...ids].filter((id) => hasHost(io, [id]));
  /** Na kogo czeka koniec ostatniego dźwięku. */
  let players = new Set<string>();
  let wasHeard = false;
  let unheard: NodeJS.Timeout | undefined;
  let last: { at: number; send(to: Audience): void } | undefined;

  volumes.onChange(() => phones().emit(`${prefix}_volume_sync`, level()));

  /** Obca strona nie zabiera dźwięku ekranowi gospodarza. */
  const mayClaim = (isOperator: boolean) => isOperator || !hasHost(io, membersOf(screenRoom));

  function musicAudioOut() {
    const outputs = membersOf(audioRoom);
    // The audio room is used only when somebody is in it and either one of its pages is a host or
    // the screen room has no host. A guest page alone in the audio room therefore loses to a
    // host's screen.
    const room = outputs.size > 0 && mayClaim(hasHost(io, outputs)) ? audioRoom : screenRoom;
    const hosts = hostsOf(membersOf(room));
    // The sound goes to the whole room, but with hosts present only they are waited for: one host
    // and two guests leave a single id here.
    players = new Set(hosts.length > 0 ? hosts : membersOf(room));
    return io.to(room);
  }

  function play(send: (to: Audience) => void) {
    last = { at: Date.now(), send };
    wasHeard = false;
    send(musicAudioOut());
    clearTimeout(unheard);
    // With nobody in the room there will be no end report, so the timer clears the marks and tells
    // the phones. A page that takes the sound over in the meantime fills `players`, and then
    // nothing happens here.
    unheard = setTimeout(() => {
      if (players.size > 0 || !isPlaying()) return;
      silence();
      tellFailure();
    }, TAP_WAITS_MS);
    // An unreferenced timer does not keep the Node process alive.
    unheard.unref();
  }

  const tellFailure = () => void phones().emit('music_play_failed');

  /** Gdy gra kilka ekranów, dźwięk kończy się na ostatnim, a kłopotem jest dopiero cisza na wszystkich. */
  function endedOn({ id }: PageConnection, failed: unknown, end: () => void) {
    players.delete(id);
    // One good playback is enough: if one of two screens fails and the other finishes, no failure
    // is announced, in whichever order they report.
    wasHeard ||= !failed;
    if (players.size > 0) return;
    end();
    if (!wasHeard) tellFailure();
  }

  /** Ramka telewizora wczytuje się dłużej niż pulpit, więc dostaje dźwięk, który ją wyprzedził. */
  function takeOverSound() {
    if ([...players].some((id) => membersOf(audioRoom).has(id))) return;
    if (last && isPlaying() && Date.now() - last.at < TAP_WAITS_MS) last.send(musicAudioOut());
    else silence();
  }

  function claimMusicAudioOutput(socket: GameSocket) {
    // The claiming page has already joined the audio room, so the exception keeps it from being
    // stopped by its own claim.
    const others = screens().except(audioRoom);
    others.emit(`${prefix}_stop`, { immediate: true });
    if (prefix === 'ovra_sampler') others.emit('ovra_sampler_kolvator_stop', { immediate: true });
    console.log(`🔈 Wyjście dźwięku ${prefix}: ekran TV (${socket.id})`);
  }

  function watchScreen({ id, socket, onLeave }: PageConnection) {
    socket.join(screenRoom);
    onLeave(() => {
      // `delete` returns true only for a page that was being waited for. When the last such page
      // leaves, its end report can no longer come, so the sound has to be closed here.
      if (players.delete(id) && players.size === 0) silence();
    });
  }

  function joins(connection: PageConnection, greet: Joins) {
    const { on, socket } = connection;
    on(`${prefix}_join_screen`, ({ audioHost }) => {
      // A repeated join must not register a second leave handler.
      if (!socket.rooms.has(screenRoom)) watchScreen(connection);
      const claims = audioHost === true && mayClaim(connection.isOperator);
      if (audioHost === true) socket.join(audioRoom);
      if (claims) claimMusicAudioOutput(socket);
      greet.screen(socket);
      socket.emit(`${prefix}_volume`, clampDigitalOutputLinear(level()));
      // Comes last, so that the page's state and volume are sent before any sound.
      if (claims) takeOverSound();
    });
    connection.onHost(`${prefix}_join_phone`, () => {
      socket.join(phoneRoom);
      greet.phone(socket);
      socket.emit(`${prefix}_volume_sync`, level());
    });
  }

  const cut = () => void screens().emit(`${prefix}_stop`, { immediate: true });

  return {
    screens,
    phones,
    play,
    tellFailure,
    joins,
    /** Jak `on`, ale koniec i postęp melduje tylko ten, kto gra. */
    reportsOf: ({ id, isOperator, on }: PageConnection) => onlyWhen(() => isOperator || players.has(id), on),
    endedOn,
    cappedLevel: () => clampDigitalOutputLinear(level()),
    cut,
    switchOff() {
      cut();
      tv.musicFrames.gameEnded(mode);
    },
  };
}
