import { join } from 'node:path';
import { clamp } from '../../../core/common/numbers.ts';
import { readList, readNumber, textOf } from '../../../core/common/read.ts';
import { type EventFamily, onlyWhen } from '../../../core/server/hub.ts';
import type { Frame, Room } from '../../../core/server/room.ts';
import type { Music } from '../../../music/server/music.ts';
import { isRole, normalise } from '../common/answers.ts';
import {
  ask,
  cleanNames,
  configure,
  finish,
  GAME_TITLE,
  openLobby,
  pendingQuestions,
  reveal,
  select,
} from '../common/game.ts';
import { defaultOrder } from '../common/questions.ts';
import { findSamplerSoundUrl } from './find-sound.ts';
import { createTable, HOSTS, WATCHERS } from './table.ts';
import { tabletEvents } from './tablet-events.ts';

const HARD_WORDS = ['trudne sprawy', 'trudnesprawy', 'trudne', 'skomplikowane'];
const NO_SOUND =
  'Nie znalazłem w samplerze dźwięku „trudne sprawy”. Nazwij tak kafelek (albo plik) w Samplerze.';
const LARGEST_STEP = 10;

export function createZgodnosc(frame: Frame, music: Pick<Music, 'samplerTiles'>): Room {
  const { io, places } = frame;
  const table = createTable(frame);
  const { game, bank, tablets, freedSeats, auto, broadcast } = table;

  const questionWith = (wanted: unknown) => bank.loaded.list.find(({ id }) => id === textOf(wanted));
  const teamWith = (wanted: unknown) => game.teams.find(({ id }) => id === wanted);
  const findSfx = () =>
    findSamplerSoundUrl(HARD_WORDS, music.samplerTiles(), [
      places.uploadsDir,
      join(places.publicDir, 'uploads'),
    ]);

  /** Każdy krok gry unieważnia odkrycie, które czekało. */
  function step(change: () => void) {
    auto.cancel();
    change();
    broadcast();
  }

  function askNext() {
    const [next] = pendingQuestions(game, bank.loaded.list);
    step(() => (next ? ask(game, next) : finish(game)));
  }

  function askById(id: unknown) {
    const question = questionWith(id);
    if (!question) return;
    if (!game.order.includes(question.id)) game.order.push(question.id);
    step(() => ask(game, question));
  }

  function kick(tokens: readonly string[]) {
    for (const socket of tokens.flatMap(tablets.socketsOf)) socket.emit('zg_kicked');
  }

  function bankChanged(whenEmpty: string[]) {
    const kept = game.order.filter(questionWith);
    game.order = kept.length > 0 ? kept : whenEmpty;
    io.to(HOSTS).emit('zg_bank', bank.loaded);
    broadcast();
  }

  const hostEvents: EventFamily = ({ onHost, onMove, socket }) => {
    const isPanel = () => socket.rooms.has(HOSTS);
    const [command, move] = [onlyWhen(isPanel, onHost), onlyWhen(isPanel, onMove)];

    move('zg_open', () => step(() => openLobby(game)));
    move('zg_reset', () => step(() => openLobby(game)));
    move('zg_next', askNext);
    move('zg_final', () => step(() => finish(game)));
    move('zg_ask', (payload) => {
      const { id } = payload as { id?: unknown };
      if (id) askById(id);
      else if (game.phase !== 'question') askNext();
    });
    move('zg_reveal', () => {
      if (game.phase === 'question') step(() => reveal(game));
    });
    command('zg_names', (names) => {
      if (names.groom === undefined && names.bride === undefined) return;
      game.names = cleanNames(names);
      broadcast();
    });
    command('zg_settings', (settings) => {
      configure(game, settings);
      broadcast();
    });
    command('zg_kick', ({ role }) => {
      if (!isRole(role)) return;
      const holder = game.players[role];
      if (holder) freedSeats.freed(role, tablets.socketsOf(holder.token));
      kick(holder ? [holder.token] : []);
      game.players[role] = null;
      broadcast();
    });
    command('zg_set_answer', ({ role, value }) => {
      if (game.phase !== 'question' || !game.current || !isRole(role)) return;
      game.answers[role] = normalise(game.current, role, value);
      auto.maybeAuto();
      broadcast();
    });
    command('zg_team_score', ({ teamId, delta }) => {
      const team = teamWith(teamId);
      const points = readNumber(delta);
      if (!team || points === undefined) return;
      team.score = Math.max(0, team.score + clamp(points, -LARGEST_STEP, LARGEST_STEP));
      broadcast();
    });
    command('zg_team_remove', ({ teamId }) => {
      const team = teamWith(teamId);
      if (!team) return;
      kick(team.tokens);
      game.teams = game.teams.filter((each) => each !== team);
      // Odkrycie mogło czekać już tylko na jej zakład.
      auto.maybeAuto();
      broadcast();
    });
    command('zg_select', ({ ids, seen }) => {
      const wanted = readList(ids);
      if (!wanted) return;
      select(game, wanted.map(textOf).filter(questionWith), readList(seen)?.map(textOf));
      broadcast();
    });
    command('zg_sfx', ({ kind }) => {
      if (kind !== 'hard') return;
      const url = findSfx();
      if (url) io.to(WATCHERS).emit('zg_sfx', { url, kind, label: 'To skomplikowane…' });
      else socket.emit('zg_error', NO_SOUND);
    });
    command('zg_bank_save', ({ questions, replaces }) => {
      if (!Array.isArray(questions)) return false;
      try {
        bank.save(questions, replaces === true);
      } catch (error) {
        socket.emit('zg_error', `Nie udało się zapisać pytań: ${(error as Error).message}`);
        return false;
      }
      bankChanged([]);
      return true;
    });
    command('zg_bank_default', () => {
      bank.backToPackaged();
      bankChanged(defaultOrder(bank.loaded.list));
    });
  };

  return {
    views: [
      {
        mode: 'zgodnosc',
        guestPage: { url: '/zgodnosc/tablet.html', name: GAME_TITLE },
        unseen() {
          tablets.unseen();
          auto.unseen();
        },
        seen() {
          tablets.seen();
          auto.seen();
        },
        entered() {
          // Telewizor pokazuje już planszę startową, więc następnym krokiem jest pytanie.
          if (game.phase === 'idle') game.phase = 'lobby';
          broadcast();
        },
      },
    ],
    // Luźny plik gra znajduje po nazwie.
    liveContent: findSfx,
    events(connection) {
      const { on, socket, isOperator } = connection;
      on('zg_register', ({ role }) => {
        const isHost = role === 'admin' && isOperator;
        socket.join(WATCHERS);
        if (isHost) socket.join(HOSTS);
        else socket.leave(HOSTS);
        table.sendState(socket);
        if (isHost) socket.emit('zg_bank', bank.loaded);
      });
      tabletEvents(table, connection);
      hostEvents(connection);
    },
  };
}
