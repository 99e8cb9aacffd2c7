/*
 * Handles the couple game on a tablet: signing up for one of two roles, answering and showing the
 * result. The server's messages decide what is seen: `ono_lobby` puts the tablet in the sign-up
 * view and `ono_me` in the player's view, and each clears the other's state. A token kept in
 * memory lets the tablet ask for its role again through `hello`. Taps go out through two tap
 * helpers, whose pending values are shown until the state catches up.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { LONGEST_PLAYER_NAME } from '../../../../core/common/lobby.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import { byId } from '../../../../ui/web/dom.ts';
import { memory } from '../../../../ui/web/memory.ts';
import { forgetsNote } from '../../../../ui/web/tablet/forgets.ts';
import { createTap } from '../../../../ui/web/tap.ts';
import { type CouplePick, hasQuestion, ROLE_ICON, ROLES, type Role } from '../../common/couple.ts';
import type { OnoLobbyInfo, OnoPersonalState } from '../../common/couple-view.ts';
import { showMoney } from '../../common/money.ts';
import { plateClass } from '../pieces.ts';
import { headLine, type Message, messageBox, questionBox, say } from './parts.ts';

const TOKEN = 'ono_token';
const ROLE_BUTTONS = {
  groom: { free: '🤵 Jestem Panem Młodym', taken: '🤵 Pan Młody już jest' },
  bride: { free: '👰 Jestem Panią Młodą', taken: '👰 Pani Młoda już jest' },
};

export interface CoupleTablet {
  hello(): void;
  /** `undefined`, gdy ON / ONA nie trwa. */
  view(): TemplateResult | undefined;
}

export function createCoupleTablet(connection: Connection, redraw: () => void): CoupleTablet {
  let token = memory.read(TOKEN);
  // `lobby` and `mine` are not held together: the message that sets one clears the other.
  let lobby: OnoLobbyInfo | undefined;
  let mine: OnoPersonalState | undefined;
  let error = '';

  // The question is read from `mine` at the moment of sending, so the answer is tied to the
  // question then on the tablet.
  const picked = createTap(
    connection,
    'ono_answer',
    (pick: CouplePick) => ({ pick, token, question: mine?.question }),
    { question: () => mine?.question ?? '', redraw },
  );
  const joining = createTap(connection, 'ono_join', (spouse: { role: Role; name: string }) => spouse);

  const hello = () => void connection.send('ono_hello', { token });

  connection.on('ono_lobby', (info) => {
    // Tablet, który wrócił między grami, nie jest jeszcze przypięty do swojej roli.
    if (token && info.active && !lobby?.active) hello();
    // Tu trafia tylko tablet bez roli: choćby ją miał przed uśpieniem, mógł ją przejąć ktoś inny.
    mine = undefined;
    // Must stay after the check above, which compares with the previous lobby. That way `hello`
    // goes out when the game becomes active, not on each lobby message, and a lobby sent in reply
    // doesn't start a loop.
    lobby = info;
    joining.follow();
    redraw();
  });
  // A personal state means the sign-up went through, so the lobby and the pending join are
  // dropped.
  connection.on('ono_me', (state) => {
    mine = state;
    lobby = undefined;
    joining.drop();
    picked.follow();
    redraw();
  });
  // Stores the new token and clears an old error without redrawing; the change shows with the next
  // redraw.
  connection.on('ono_you', (ticket) => {
    token = ticket.token;
    memory.write(TOKEN, token);
    error = '';
  });
  // Dropping the pending join takes the button out of its "Zapisuję…" state, so the error appears
  // next to a button that can be used again.
  connection.on('ono_error', (text) => {
    error = text;
    joining.drop();
    redraw();
  });
  // The token is removed before `hello`, so the tablet introduces itself without its old role.
  connection.on('ono_kicked', () => {
    token = '';
    memory.remove(TOKEN);
    mine = undefined;
    hello();
    redraw();
  });

  // The name is read from the input at the tap, since it isn't kept in state. Spaces are trimmed
  // and an empty name is sent as it is.
  function join(role: Role) {
    error = '';
    joining.tap({ role, name: byId<HTMLInputElement>('ono-name').value.trim() });
    redraw();
  }

  function answer(pick: CouplePick) {
    picked.tap(pick);
    redraw();
  }

  function view() {
    // A pending tap takes precedence over the answer in the state, so the chosen button lights up
    // before the server confirms it.
    if (mine?.active) return renderOno({ ...mine, myAnswer: picked.value ?? mine.myAnswer }, answer);
    if (!lobby?.active) return undefined;
    // With both roles taken there is nothing left to join, so the form gives way to the onlookers'
    // page.
    return ROLES.every((role) => lobby?.taken[role])
      ? onlookers
      : renderOnoJoin(lobby, error, joining.value?.role, join);
  }

  return { hello, view };
}

/** Reszta sali ma tę samą stronę, a miejsc jest tylko dwa. */
const onlookers = html`
  <main class="screen welcome">
    <h1>ON / ONA</h1>
    <p>Gra Para Młoda. Patrz na ekran!</p>
  </main>`;

/**
 * A role button is disabled while sign-up is closed or the role is taken, but stays visible with
 * its text. The role being joined shows the saving text instead.
 */
const renderOnoJoin = (
  { open, taken }: OnoLobbyInfo,
  error: string,
  joining: Role | undefined,
  join: (role: Role) => void,
) => html`
  <main class="screen welcome">
    <h1>ON / ONA</h1>
    <div class="sign-up">
      <p>${open ? 'Kto trzyma ten tablet?' : 'Gra ON / ONA już trwa — dołączyć można, gdy prowadzący otworzy zapisy.'}</p>
      <label class="field">
        <input id="ono-name" maxlength=${LONGEST_PLAYER_NAME} placeholder="Imię (opcjonalnie)" aria-label="Imię" autocomplete="off">
      </label>
      ${ROLES.map(
        (role) => html`
          <button type="button" class="button" ?disabled=${!open || taken[role]} @click=${() => join(role)}>
            ${role === joining ? 'Zapisuję…' : ROLE_BUTTONS[role][taken[role] ? 'taken' : 'free']}
          </button>`,
      )}
      <p class="alarm" role="alert">${error}</p>
      ${forgetsNote}
    </div>
  </main>`;

function renderOno(mine: OnoPersonalState, answer: (pick: CouplePick) => void) {
  const asked = hasQuestion(mine.phase);
  // Outside the `question` phase the buttons are disabled but keep the mark of the chosen answer.
  const choice = (pick: CouplePick, word: string) => html`
    <button type="button" class=${plateClass({ selected: pick === mine.myAnswer })}
      ?disabled=${mine.phase !== 'question'} @click=${() => answer(pick)}>${word}</button>`;
  // No number means no question yet, so that part of the head line stays empty.
  return html`
    <main class="screen">
      ${headLine(`${ROLE_ICON[mine.role]} ${mine.name}`, mine.number ? `Pytanie ${mine.number} · poziom ${mine.level}/12` : '')}
      ${asked ? questionBox(mine.question ?? '') : nothing}
      ${messageBox(messageOf(mine))}
      ${asked ? html`<div class="tiles pair figure">${choice('me', 'JA')}${choice('partner', mine.partner.toUpperCase())}</div>` : nothing}
    </main>`;
}

/**
 * The first matching case wins. The reveal is checked before `myAnswer`, because an answer still
 * present would otherwise keep the "saved" message on screen after the result is known.
 */
function messageOf({ phase, myAnswer, partner, reveal, prize }: OnoPersonalState): Message {
  const amount = showMoney(prize);
  if (phase === 'lobby') return say('Jesteś w grze! 🎉', 'Za chwilę pierwsze pytanie — patrz na ekran.');
  if (phase === 'final') return { lines: ['Koniec gry!', 'Wygrywacie:'], amount, look: 'success' };
  if (reveal?.match) return { lines: ['ZGODNI! 💞'], amount, look: 'success' };
  if (reveal) return { lines: ['Niezgodni 🙈 — gramy dalej!'], look: 'failure' };
  if (myAnswer)
    return say('Zapisane! Możesz jeszcze zmienić zdanie, dopóki prowadzący nie odkryje odpowiedzi.');
  return say(`Kto? Ty czy ${partner}?`);
}
