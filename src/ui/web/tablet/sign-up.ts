import { html, type TemplateResult } from 'lit';
import { LONGEST_PLAYER_NAME, type LobbyEntry, type LobbyGame } from '../../../core/common/lobby.ts';
import { attempt } from '../attempt.ts';
import type { Connection } from '../connection.ts';
import { GUEST_NAME, memory } from '../memory.ts';
import { createSeatQuestion } from '../seat-question.ts';
import { createTap } from '../tap.ts';
import { forgetsNote } from './forgets.ts';

export interface SignUpOptions {
  connection: Connection;
  game: LobbyGame;
  /** Przycisk i wiersz pomocy: gdy zapisy trwają, gdy gra już się toczy i gdy żadnej nie ma. */
  texts: Record<'button' | 'open' | 'running' | 'idle', string> & { placeholder?: string; kicked?: string };
  /** Imię z poprzedniej gry; bez niego to, które gość podał gdzie indziej. */
  name?: string;
  redraw(): void;
}

export interface SignUp {
  readonly open: boolean;
  readonly token: string;
  /** Ma stać w stronie od początku, choćby schowany: `/gra` wpisuje imię w pole `name` zaraz po wczytaniu. */
  view(): TemplateResult;
}

/** Zapis z tabletu. Kto kliknie przed otwarciem zapisów, wejdzie sam, gdy ruszą. */
export function createSignUp({ connection, game, texts, name, redraw }: SignUpOptions): SignUp {
  const tokenKey = `${game}_token`;
  /** Obietnica miejsca przeżywa zdjęcia i każdą inną stronę w tej karcie. */
  const promiseKey = `${game}_promised`;
  /** Imię, pod którym gość wejdzie, gdy ruszą zapisy. W polu może już pisać następne. */
  let promised = attempt(() => sessionStorage.getItem(promiseKey)) ?? '';
  const firstName = promised || name || memory.read(GUEST_NAME);
  let token = memory.read(tokenKey);
  let lobby = { open: false, active: false };
  let seated = false;
  let kicked = false;
  let error = '';

  const field = () => document.querySelector<HTMLInputElement>('#name');
  const joining = createTap(connection, `${game}_join`, (guest: LobbyEntry) => guest);
  const seat = createSeatQuestion({
    connection,
    claim: (name) => joining.tap({ name, isBack: true }),
    redraw,
  });

  function rememberPromise() {
    attempt(() => sessionStorage.setItem(promiseKey, promised));
  }

  function sendIfOpen() {
    if (!lobby.open) {
      promised ||= joining.value?.name ?? '';
      joining.drop();
    }
    joining.follow();
    if (promised && lobby.open) {
      joining.tap({ name: promised });
      promised = '';
    }
    rememberPromise();
    redraw();
  }

  function sendJoin(event: Event) {
    event.preventDefault();
    promised = field()?.value.trim() ?? '';
    error = promised ? '' : 'Wpisz imię';
    if (promised) {
      memory.write(GUEST_NAME, promised);
      field()?.blur();
    }
    // Gracz trwającej gry wraca tak w innej przeglądarce; każdy inny czeka na następną.
    if (promised && !lobby.open && lobby.active) connection.send(`${game}_join`, { name: promised });
    sendIfOpen();
  }

  connection.on(`${game}_lobby`, (info) => {
    lobby = info;
    kicked = false;
    seated = false;
    sendIfOpen();
  });
  connection.on(`${game}_you`, (ticket) => {
    token = ticket.token;
    memory.write(tokenKey, token);
    joining.drop();
    promised = '';
    // `/gra` czyta stąd imię dla następnych gier.
    const written = field();
    if (written) written.value = ticket.name;
    seated = true;
    error = '';
    seat.drop();
    rememberPromise();
  });
  connection.on(`${game}_error`, (text) => {
    if (seated) return;
    const isClosed = /zamknięte/i.test(text);
    promised = isClosed ? (joining.given?.name ?? promised) : '';
    joining.drop();
    if (isClosed) lobby = { open: false, active: true };
    else error = text;
    rememberPromise();
    redraw();
  });
  connection.on(`${game}_kicked`, () => {
    token = '';
    memory.remove(tokenKey);
    kicked = true;
    seated = false;
  });

  function help() {
    if (promised) return `✅ ${promised} — wejdziesz do gry sam, gdy prowadzący otworzy zapisy.`;
    if (kicked && texts.kicked) return texts.kicked;
    if (lobby.open) return texts.open;
    return lobby.active ? texts.running : texts.idle;
  }

  function buttonText() {
    if (joining.value !== undefined) return 'Zapisuję…';
    return promised ? 'Czekam na start…' : texts.button;
  }

  const view = () => html`
    ${seat.view()}
    <form class="sign-up" novalidate ?hidden=${seat.stands} @submit=${sendJoin}>
      <p>${help()}</p>
      <label class="field">
        <input id="name" maxlength=${LONGEST_PLAYER_NAME} placeholder=${texts.placeholder ?? 'Twoje imię'} aria-label="Twoje imię"
          autocomplete="off" enterkeyhint="go" .value=${firstName}>
      </label>
      <button type="submit" class="button main">${buttonText()}</button>
      <p class="alarm" role="alert">${error}</p>
      ${forgetsNote}
    </form>`;

  return {
    get open() {
      return lobby.open;
    },
    get token() {
      return token;
    },
    view,
  };
}
