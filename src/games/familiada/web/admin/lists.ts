/*
 * Builds the question lists and the button decks shown between questions from the remote's state.
 * Buttons only send a command or a selection; nothing here changes the lists directly. The main
 * list and the `next` button both rely on `notAsked`, so they agree on which question comes first.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { askFirst } from '../../../../ui/web/ask-first.ts';
import { commandDeck, type DeckCommand } from '../../../../ui/web/command-deck.ts';
import type { FamiliadaQuestion } from '../../common/bank.ts';
import type { Remote } from './remote.ts';

function questionButton(remote: Remote, golden: boolean, index: number, { question }: FamiliadaQuestion) {
  const { open } = remote.state.game;
  // Matched by text as well as by list, since an index alone could point at another question once
  // a different file is loaded. With nothing open the first comparison is false, so `open.round`
  // isn't reached.
  const isOpen = open?.golden === golden && open.round.question.question === question;
  return html`
    <button type="button" class="button row" aria-pressed=${isOpen} @click=${() => remote.selectQuestion(golden, index)}>
      ${index + 1}. ${question || '(bez treści)'}
    </button>`;
}

/**
 * Pairs are made before filtering, so each question keeps its place in the full list, which
 * selecting needs. With the first of three asked, the pairs start at index 1 and that button reads
 * `2.`.
 */
const notAsked = ({ state }: Remote) =>
  [...state.allQuestions.entries()].filter(([, { question }]) => !state.game.asked.includes(question));

export function mainList(remote: Remote): TemplateResult {
  const left = notAsked(remote);
  const nothingLeft =
    remote.state.allQuestions.length === 0 ? 'Brak pytań! Użyj edytora.' : 'Wszystkie pytania zadane.';
  return html`
    <h2>📋 LISTA GŁÓWNA (z wybranego pliku)</h2>
    <p class="muted small">Wybierz plik powyżej i załaduj. Kliknij pytanie → wyświetla na tablicy.</p>
    <div class="questions">
      ${left.length > 0 ? left.map(([index, question]) => questionButton(remote, false, index, question)) : html`<p class="state">${nothingLeft}</p>`}
    </div>`;
}

/**
 * Not filtered by `asked`, since closing a golden question doesn't record it there; it stays
 * available.
 */
export function goldenBlock(remote: Remote): TemplateResult | typeof nothing {
  const { goldenList, showsGolden, game } = remote.state;
  if (!showsGolden) return nothing;
  return html`
    <details class="fold" ?open=${game.open?.golden}>
      <summary>⭐ ZŁOTA LISTA ${goldenList.length > 0 ? `(${goldenList.length})` : ''}</summary>
      <p class="muted small">
        Ulubione pytania (☆ w edytorze). Można z nich korzystać w każdej rozgrywce, równolegle z listy głównej.
      </p>
      <div class="questions">
        ${
          goldenList.length > 0
            ? goldenList.map((question, index) => questionButton(remote, true, index, question))
            : html`<p class="muted">Brak pytań w złotej liście. Dodaj w edytorze (☆).</p>`
        }
      </div>
    </details>`;
}

/**
 * `introPlaying` decides both the label and the event sent, so one button starts and stops the
 * intro; the jingle has no such state.
 */
export const soundCommands = ({ state: { introPlaying: on }, send }: Remote): DeckCommand[] => [
  {
    key: 'intro',
    label: on ? '⏹ INTRO STOP' : '▶️ INTRO PLAY',
    on,
    press: () => send(on ? 'stop_sound' : 'play_sound', 'intro'),
  },
  { key: 'jingle', label: '🔔 DŻINGIEL', press: () => send('play_sound', 'jingle') },
];

export const finalCommand = ({ send }: Remote): DeckCommand => ({
  key: 'final',
  label: '🏆 EKRAN KOŃCOWY (OUTRO)',
  press: () => send('show_final'),
});

const againCommand = ({ send }: Remote): DeckCommand => ({
  key: 'again',
  label: '↺ OD NOWA',
  press: askFirst('Zacząć Familiadę od nowa? Punkty wrócą do 0:0.', () => send('familiada_screen_reset')),
});

/** Między pytaniami złoto prowadzi do następnego, po ostatnim do ekranu końcowego, a po nim do nowej gry. */
export function betweenQuestionsDeck(remote: Remote): TemplateResult {
  // The fallback `[]` leaves `index` undefined when no question is left. Index 0 is a real
  // question, hence the test against undefined below.
  const [index] = notAsked(remote)[0] ?? [];
  const next: DeckCommand[] =
    index === undefined
      ? []
      : [{ key: 'next', label: `▶ Pytanie ${index + 1}`, press: () => remote.selectQuestion(false, index) }];
  const fixed = [...soundCommands(remote), finalCommand(remote)];
  if (remote.state.game.isOver) return commandDeck('again', fixed, [againCommand(remote)]);
  // With no question left, the final is suggested only if something was asked; an empty bank in an
  // unplayed game suggests nothing.
  const likely = next.length > 0 ? 'next' : remote.state.game.asked.length > 0 ? 'final' : '';
  return commandDeck(likely, fixed, next);
}
