/** Wszystko, co ustawia się przed grą: zestaw, reguła złej odpowiedzi, tablety i sam start. */
import { html, nothing, type TemplateResult } from 'lit';
import { countedPlayers, countedQuestions } from '../../../../core/common/polish.ts';
import { askFirst } from '../../../../ui/web/ask-first.ts';
import type { DeckCommand } from '../../../../ui/web/command-deck.ts';
import { fieldValue } from '../../../../ui/web/dom.ts';
import { unlessInHand } from '../../../../ui/web/field-in-hand.ts';
import { MILIONERZY_WRONG_MODES, readWrongMode } from '../../common/ladder.ts';
import { formatMoney } from '../../common/money.ts';
import type { MilmPublicPlayer } from '../../common/multi-view.ts';
import { isOver } from '../../common/solo.ts';
import type { MilionerzyPublicState } from '../../common/solo-view.ts';
import {
  button,
  command,
  fold,
  hint,
  isPlayed,
  joinCode,
  type Panel,
  removeButton,
  runningMulti,
} from './panel.ts';

/**
 * WRONG_HINT uses the same keys. A new mode in MILIONERZY_WRONG_MODES needs an entry in both, or
 * the list or the hint would have no text for it.
 */
const WRONG_OPTION = {
  end: '❌ Koniec gry (jak w TV)',
  stay: '🔁 Gra dalej — kwota zostaje',
  safe: '🛟 Spadek do kwoty gwarantowanej i gra dalej',
};
const WRONG_HINT = {
  end: 'Jak w programie: zła odpowiedź kończy grę, zostaje kwota gwarantowana (1 000 / 40 000 zł).',
  stay: 'Każdy gra do 12. pytania. Po złej odpowiedzi kwota zostaje, a następne pytanie jest o tę samą stawkę. Dobre na grupy — nikt nie odpada.',
  safe: 'Każdy gra do 12. pytania. Po złej odpowiedzi spada do ostatniej kwoty gwarantowanej i gra dalej. Na tabletach nikt nie odpada.',
};
const STATUS_LABELS = {
  waiting: 'czeka',
  playing: 'w grze',
  out: 'odpadł',
  walked: 'zrezygnował',
  finished: 'ukończył',
  millionaire: 'MILIONER',
};
const WAYS_TO_PLAY =
  'Bez tabletu: odpowiedzi zawodnika klikasz Ty. Jeden tablet: zawodnik odpowiada na nim sam. Dwa lub więcej: każdy ma własną drabinkę i te same pytania, a TV daje znać, gdy wszyscy odpowiedzą.';

/**
 * Remains enabled without a chosen file, so that the press can explain what is lacking. The same
 * command is drawn next to the list and, during preparations, handed to the deck.
 */
export function loadCommand(panel: Panel): DeckCommand {
  const { solo } = panel;
  function load() {
    // This branch sends nothing and writes the message straight into the panel. The other goes
    // through panel.send, which clears earlier errors by itself.
    if (!panel.chosenFile) panel.setError = 'Wybierz plik';
    else panel.send('milionerzy_load', { filename: panel.chosenFile, playerName: panel.playerName.trim() });
    // Needed for the directly written error, which would otherwise stay unseen until some later
    // redraw.
    panel.redraw();
  }
  // Concerns the solo game alone: an idle or finished one is replaced without a question.
  const underWay = solo !== undefined && solo.phase !== 'idle' && !isOver(solo.phase);
  return command('load', 'Załaduj', true, askFirst('Przerwać grę i załadować zestaw?', load, underWay));
}

/**
 * A pool reports how many questions it can draw from; without a pool size, the text gives the
 * number of questions in the loaded set.
 */
const loadedText = ({ title, questionCount, poolSize }: MilionerzyPublicState) =>
  poolSize
    ? `Załadowano pulę: ${title} — ${countedQuestions(poolSize)}. Przy każdej nowej grze losuję 12 (po jednym z każdego poziomu, bez powtórek).`
    : `Załadowano: ${title} (${countedQuestions(questionCount)})`;

export function setSection(panel: Panel): TemplateResult {
  const { files, chosenFile, setError, solo } = panel;
  // A question count of 0 counts as nothing loaded. If there is also an error, the error takes
  // this text's place in the status line.
  const loaded = solo?.questionCount ? loadedText(solo) : '';
  // Returns a handler tied to one field. It changes the panel locally and redraws; the values
  // reach the server later, when a set is loaded or a game started.
  const typed = (field: 'chosenFile' | 'playerName') => (event: Event) => {
    panel[field] = fieldValue(event);
    panel.redraw();
  };
  // Focusing the list asks for the files again, so a set added in the meantime can appear. If the
  // chosen file is gone from the reply, the page clears the choice.
  return html`
    <div class="pick field">
      <select aria-label="Zestaw pytań" @change=${typed('chosenFile')} @focus=${() => panel.send('milionerzy_get_files')}>
        <option value="">— wybierz plik —</option>
        ${files.map((name) => html`<option value=${name} .selected=${name === chosenFile}>${name}</option>`)}
      </select>
      ${button(loadCommand(panel))}
    </div>
    ${setError || loaded ? html`<p class="small ${setError ? 'alarm' : 'ok'}" role="status">${setError || loaded}</p>` : nothing}
    <label class="field inline">
      Nazwa gracza (opcjonalnie)
      <input placeholder="Gracz" autocomplete="off" .value=${unlessInHand(panel.playerName)} @input=${typed('playerName')}>
    </label>`;
}

export function ruleSelect({ solo, send }: Panel): TemplateResult {
  // The server's state is the source of the rule, with 'end' standing in until one is known.
  // choose does not touch the panel, so the hint changes when the new state comes back.
  const rule = solo?.wrongMode ?? 'end';
  function choose(event: Event) {
    const mode = readWrongMode(fieldValue(event));
    // A value that readWrongMode does not recognise sends nothing.
    if (mode) send('milionerzy_set_wrong_mode', { mode });
  }
  return html`
    <label class="field inline">
      Zła odpowiedź
      <select @change=${choose} .value=${unlessInHand(rule)}>
        ${MILIONERZY_WRONG_MODES.map((mode) => html`<option value=${mode} ?selected=${mode === rule}>${WRONG_OPTION[mode]}</option>`)}
      </select>
    </label>
    ${hint(WRONG_HINT[rule])}`;
}

/**
 * The event is picked inside the callback, from the state at the time it runs and not when the
 * button was drawn. During open sign-ups runningMulti is empty, so the solo reset is sent.
 */
export const newGameCommand = (panel: Panel): DeckCommand =>
  command(
    'reset',
    'Nowa gra',
    true,
    askFirst('Rozpocząć nową grę? Bieżąca rozgrywka zostanie zresetowana.', () =>
      panel.send(runningMulti(panel) ? 'milm_reset' : 'milionerzy_reset'),
    ),
  );

export function lobbyCommand(panel: Panel): DeckCommand {
  const { multi, onTv, send } = panel;
  const ended = multi?.phase === 'final';
  const opened = `📲 Zapisy otwarte${onTv ? ' — QR na TV' : ''}`;
  const label = multi?.phase === 'lobby' ? opened : '📲 Zapisy — pokaż QR na TV';
  // The running game is tested first because losing it matters most: if old tablet results are up
  // while the couple's game is on, the host is asked about the game in progress.
  const question = isPlayed(panel)
    ? 'Otworzyć zapisy? Gra, która teraz trwa, się skończy.'
    : ended
      ? 'Zacząć od nowa? Wyniki znikną z telewizora, a gracze dołączą jeszcze raz.'
      : 'Otworzyć zapisy od nowa? Gracze będą musieli dołączyć jeszcze raz.';
  // Inaczej złoto prowadziłoby dalej grę na fotelu, a ci, którzy się zapisali, czekaliby bez końca.
  const open = () => send('milm_open', { endsSolo: true });
  // Confirmation depends on there being something to lose. Sign-ups with two players ask first;
  // empty sign-ups with no game running reopen at once.
  return command(
    'open',
    ended ? '↺ Od nowa — zapisy' : label,
    true,
    askFirst(question, open, isPlayed(panel) || Boolean(multi?.players.length)),
  );
}

/** O rodzaju gry decyduje liczba tabletów w otwartych zapisach. */
export function startCommand(panel: Panel): DeckCommand {
  const { solo, multi, send } = panel;
  // Starting needs exactly 12 questions, an idle solo game and no running tablet game. Open
  // sign-ups do not block it, since runningMulti leaves out the lobby phase.
  const ready = solo?.questionCount === 12 && solo.phase === 'idle' && !runningMulti(panel);
  const lobbyPlayers = multi?.phase === 'lobby' ? multi.players : [];
  // Two or more sign-ups start the tablet game, so three players send 'milm_start'. With one or
  // none, the code below starts the solo game instead.
  if (lobbyPlayers.length > 1) {
    return command(
      'start',
      `▶ Start — ${countedPlayers(lobbyPlayers.length)} na tabletach (z czasem)`,
      ready,
      () => send('milm_start'),
    );
  }
  // Undefined when nobody has signed up or sign-ups are not open.
  const [only] = lobbyPlayers;
  // The name from the tablet wins over the typed one. With neither, an empty string is sent.
  const start = () => send('milionerzy_start', { playerName: only?.name ?? panel.playerName.trim() });
  // Two cases ask first: sign-ups that nobody joined, and another game in progress. As ready
  // already demands an idle seat and no running tablet game, the second question speaks of the
  // couple's game.
  const closesEmptyLobby = multi?.phase === 'lobby' && !only;
  return command(
    'start',
    only ? `▶ Start — gra ${only.name} (tablet)` : '▶ Start gry',
    ready,
    askFirst(
      closesEmptyLobby
        ? 'Nikt jeszcze nie dołączył. Zamknąć zapisy i grać bez tabletów?'
        : 'Zacząć? Gra ON / ONA, która teraz trwa, się skończy.',
      start,
      closesEmptyLobby || isPlayed(panel),
    ),
  );
}

export function playerRows({ multi, send }: Panel): TemplateResult {
  if (!multi?.players.length) return hint('Nikt jeszcze nie dołączył.');
  // The lock appears just on a given answer: answered and locked shows 🔒, answered alone shows ✓,
  // and locked alone shows nothing.
  const row = ({ id, name, status, online, answered, locked, prize }: MilmPublicPlayer) => html`
    <li class=${status}>
      <span class="name">${name}${online ? '' : ' ⚠'}</span>
      <span class="muted small">${STATUS_LABELS[status]}${answered ? (locked ? ' 🔒' : ' ✓') : ''}</span>
      <b class="figure">${formatMoney(prize, multi.currency)}</b>
      ${removeButton(
        name,
        askFirst(`Usunąć gracza ${name}?`, () => send('milm_kick', { id })),
      )}
    </li>`;
  return html`<ul class="rows">${multi.players.map(row)}</ul>`;
}

/**
 * The caller decides what goes on top. gameTab passes the sign-up button and rows during a game,
 * and nothing during preparations, where they are already on the stage.
 */
export const tabletsSection = ({ code }: Panel, players: unknown): TemplateResult =>
  fold(
    '📱 Gracze — tablety',
    html`${players}${hint(WAYS_TO_PLAY)}${joinCode('📱 Kod QR dla tabletów', code)}`,
  );
