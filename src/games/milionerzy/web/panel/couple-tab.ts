/*
 * Builds the tab for the couple's game from the last state the server sent: status, question or
 * introduction, a row for each role, lifelines and the step commands. Presses change nothing
 * locally; they send an 'ono_' event through panel.send, and the tab shows the outcome once a new
 * state is stored and redrawn. The phase decides which steps are enabled and which key the command
 * deck receives.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { askFirst, askWhileAnswering } from '../../../../ui/web/ask-first.ts';
import { commandDeck } from '../../../../ui/web/command-deck.ts';
import {
  type CouplePick,
  hasQuestion,
  type OnoLifeline,
  PARTNER,
  PERSONS,
  ROLE_NAME,
  ROLE_OF,
  ROLES,
  type Role,
  roleLabel,
} from '../../common/couple.ts';
import type { OnoPublicState as Couple } from '../../common/couple-view.ts';
import { formatMoney } from '../../common/money.ts';
import {
  button,
  command,
  errorLine,
  fold,
  hint,
  isPlayed,
  joinCode,
  type Panel,
  removeButton,
} from './panel.ts';

const PHASE_LABELS = {
  idle: 'wyłączone',
  lobby: 'zapisy — Para Młoda skanuje QR',
  question: 'pytanie',
  reveal: 'odpowiedzi odkryte',
  final: 'wynik końcowy',
};
/**
 * The order of the pairs is the order of the buttons, and the first element of a pair is sent to
 * the server as the lifeline type.
 */
const LIFELINES: [OnoLifeline['type'], string][] = [
  ['shot', '🥂 500ml:2'],
  ['mil', '👵 Teściowa radzi'],
  ['aud', '📣 Głos sali'],
];
const HINTS = {
  game: 'Pan Młody i Pani Młoda skanują kod QR swoimi tabletami i odpowiadają „Ja” albo „On/Ona”. Zgodni — poziom w górę drabinki, niezgodni — gra trwa, poziom bez zmian. Pytania losowane z puli 35.',
  picks: 'Przyciski Ja / On / Ona — gdyby ktoś nie miał tabletu, możesz wpisać odpowiedź za niego.',
  lifelines: 'Ty decydujesz, czy ich użyć. Działają w trakcie pytania.',
  noise:
    'Głos sali: naciśnij A — sala krzyczy za Panem Młodym (6 s, miernik dB na TV), potem B — za Panią Młodą. Głośniejsza strona wygrywa.',
};

export function coupleTab(panel: Panel): TemplateResult {
  const { couple, send } = panel;
  // Without a state there is no phase to read, so no commands are offered until the server has
  // answered.
  if (!couple) return html`<section class="stage"><p class="facts">Wyłączone</p></section>`;
  const { phase } = couple;
  const playing = hasQuestion(phase);
  // Stays enabled in all phases. isPlayed covers a solo or tablet game that opening would cut
  // short; 'final' is added because reopening then wipes the result from the TV.
  const open = command(
    'open',
    phase === 'final' ? '↺ Od nowa' : '📲 Zapisy (QR na TV)',
    true,
    askFirst(
      phase === 'final' ? 'Zacząć od nowa? Wynik zniknie z telewizora.' : 'Przerwać grę i otworzyć zapisy?',
      () => send('ono_open'),
      isPlayed(panel) || phase === 'final',
    ),
  );
  // Counts tablets that have joined, including those now offline. With one joined, complete is
  // false, so the start label changes and the start asks for confirmation first.
  const tablets = ROLES.filter((role) => couple.players[role]).length;
  const complete = tablets === ROLES.length;
  // The keys 'lobby', 'question' and 'reveal' equal the phases in which those steps are enabled,
  // so the deck can be given the phase itself. Idle and final have no step of their own and are
  // mapped to 'open'. Renaming a key means changing that match as well.
  const steps = [
    open,
    command(
      'lobby',
      complete ? '▶ Start' : '▶ Start (bez kompletu)',
      phase === 'lobby',
      // Start zamyka zapisy, a złoto czeka na niego od razu po ich otwarciu.
      askFirst(
        `Tablety Pary Młodej: ${tablets} z 2. Zamknąć zapisy i wpisywać brakujące odpowiedzi w panelu?`,
        () => send('ono_start'),
        !complete,
      ),
    ),
    command(
      'question',
      'Odkryj odpowiedzi',
      phase === 'question',
      askWhileAnswering(ROLES.filter((role) => couple.answered[role]).length, ROLES.length, () =>
        send('ono_reveal'),
      ),
    ),
    command('reveal', 'Następne', phase === 'reveal', () => send('ono_next')),
  ];
  return html`
    <section class="stage">
      <p class="facts">${statusLine(couple)}</p>
      ${errorLine(panel.coupleError)}
      ${playing ? html`<h1>${couple.question}</h1>` : introduction(couple)}
      <ul class="rows">${ROLES.map((role) => roleRow(panel, couple, role))}</ul>
      ${phase === 'question' && !couple.lifeline ? hint(HINTS.picks) : nothing}
      ${playing ? lifelines(panel, couple) : nothing}
      ${commandDeck(phase === 'idle' || phase === 'final' ? 'open' : phase, steps)}
    </section>
    <div class="tools">
      ${button(
        command(
          'end',
          '🏁 Wynik',
          playing,
          askFirst('Zakończyć i pokazać wynik?', () => send('ono_end')),
        ),
      )}
      ${button(
        command(
          'off',
          'Wyłącz',
          true,
          askFirst('Wyłączyć ON / ONA?', () => send('ono_reset')),
        ),
      )}
    </div>
    ${fold('🆘 Koła — przy każdym pytaniu', hint(HINTS.lifelines))}
    ${joinCode('📱 Kod QR dla tabletów Pary Młodej', couple)}`;
}

function statusLine({ phase, number, level, ladder }: Couple) {
  // A question number of 0, or none, drops this part of the line.
  const question = number ? ` · Pytanie ${number}` : '';
  // Levels count from 1 and the ladder from 0, so level 5 reads ladder[4]; a level below 1 would
  // find no entry.
  return `Faza: ${PHASE_LABELS[phase]}${question} · Poziom ${level}/12 · ${formatMoney(ladder[level - 1])}`;
}

const introduction = ({ phase }: Couple) => html`
  <h1>💍 ON / ONA — test zgodności</h1>
  ${hint(HINTS.game)}
  <p>${phase === 'final' ? 'Koniec gry — wynik na TV.' : 'Pytanie pojawi się po starcie.'}</p>`;

/**
 * The presence of picks switches on the answer mark and the answer buttons, while reveal adds the
 * outcome after the name. Either can be absent, and the row then shows just the tablet and its
 * remove button.
 */
function roleRow({ send }: Panel, { players, picks, answered, reveal }: Couple, role: Role) {
  const player = players[role];
  // Holds a person, not a role, so it must go through ROLE_OF before ROLE_NAME can give the text.
  // If nobody was named, the row shows a dash.
  const named = reveal?.[role];
  // Tablet bez imienia nazywa się tak jak jego rola.
  const name = player && player.name !== ROLE_NAME[role] ? `: ${player.name}` : '';
  // A pick is relative to the role that answers: 'me' or 'partner', with the partner's word taken
  // from PARTNER. The role travels with the pick, so the host can answer for either side.
  function pickButton(pick: CouplePick, word: string) {
    // The tick follows the server's picks, not the press, so it moves when the next state arrives.
    const chosen = picks?.[role] === pick;
    return html`
      <button type="button" class="button" aria-pressed=${chosen} @click=${() => send('ono_set_answer', { role, pick })}>
        ${chosen ? '✓ ' : ''}${word}
      </button>`;
  }
  // The answer buttons do not depend on a tablet being present, which lets the host fill in for a
  // missing one. Removing does need a player to disconnect.
  return html`
    <li>
      <span class="name">
        ${roleLabel(role)}${player ? `${name}${player.online ? '' : ' ⚠'}` : html`: <i>brak tabletu</i>`}
        ${picks ? (answered[role] ? '✅' : '…') : nothing}
        ${reveal ? html`<b> → ${named ? ROLE_NAME[ROLE_OF[named]] : '—'}</b>` : nothing}
      </span>
      ${picks ? html`${pickButton('me', 'Ja')}${pickButton('partner', PARTNER[role])}` : nothing}
      ${
        player
          ? removeButton(
              ROLE_NAME[role],
              askFirst('Odłączyć tablet?', () => send('ono_kick', { role })),
            )
          : nothing
      }
    </li>`;
}

/**
 * Lifelines can be chosen in the question phase alone, but hiding one depends just on lifeline
 * being set, so it can still be taken off the screen after the reveal. Hiding uses the same event,
 * with the type 'off'.
 */
function lifelines({ send }: Panel, { phase, lifeline }: Couple) {
  // Built on each call but placed on the page just while the 'aud' lifeline is on. The step in the
  // label is also the payload, so label and measured side cannot drift apart.
  const sides = PERSONS.map((step) =>
    button(command(step, `📣 ${step}: ${ROLE_NAME[ROLE_OF[step]]}`, true, () => send('ono_aud', { step }))),
  );
  return html`
    ${lifeline?.type === 'aud' ? html`${hint(HINTS.noise)}<div class="deck-row extra">${sides}</div>` : nothing}
    <div class="deck-row extra lifelines">
      ${LIFELINES.map(
        ([type, label]) => html`
          <button type="button" class="button" aria-pressed=${lifeline?.type === type} ?disabled=${phase !== 'question'}
            @click=${() => send('ono_lifeline', { type })}>${label}</button>`,
      )}
      ${button(command('hide', 'Schowaj koło z ekranu', lifeline, () => send('ono_lifeline', { type: 'off' })))}
    </div>`;
}
