/*
 * Builds the whole tablet screen of one player in the multiplayer game as a lit template, from
 * that player's personal state and a set of callbacks. Nothing is stored here: taps leave through
 * the callbacks, and the caller renders again with changed state. Status decides whether advice,
 * lifelines and the walk-away button appear at all, while phase decides which of them are enabled.
 * The message box tries its sources in a fixed order: lobby and final first, then the verdict on
 * the current reveal, then a farewell for players no longer in play, and last the prompt for the
 * phase.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { countedPlayers } from '../../../../core/common/polish.ts';
import { askHere } from '../../../../ui/web/tablet/ask-here.ts';
import { type Lifeline, MILIONERZY_LIFELINE_TYPES } from '../../common/lifelines.ts';
import { showMoney } from '../../common/money.ts';
import type { MilmStatus } from '../../common/multi.ts';
import { fellEarlier, type MilmPersonalState } from '../../common/multi-view.ts';
import { ANSWER_INDICES, letterOf } from '../../common/set.ts';
import { voteColumns } from '../pieces.ts';
import {
  answerTile,
  headLine,
  type Message,
  messageBox,
  money,
  questionBox,
  say,
  walkLabel,
} from './parts.ts';

/** `watching`: telewizor właśnie odsłania podium. `asked` i `leaving`: dotknięte, a serwer jeszcze nie potwierdził. */
type Mine = MilmPersonalState & {
  watching: boolean;
  asked: readonly Lifeline[];
  leaving: boolean;
};

/**
 * An answer tap calls `pick` at once, because the choice can still be changed. `lifeline` and
 * `walk` are reached only through an `askHere` question.
 */
export interface Moves {
  pick(index: number): void;
  lifeline(type: Lifeline): void;
  walk(): void;
}

/**
 * `label` goes on the button, `name` into the confirmation sentence, so it has to read well after
 * „Użyć koła:”.
 */
const LIFELINES = {
  fiftyFifty: { label: '50:50', name: '50:50' },
  phone: { label: '📞 Telefon', name: 'telefon do przyjaciela' },
  audience: { label: '👥 Publiczność', name: 'pytanie do publiczności' },
};

/**
 * Partial on purpose: a status with no entry, such as `playing`, gives undefined, and `messageOf`
 * then goes on to the phase prompts. A new status for players out of the game needs an entry here,
 * or they will be told to choose an answer.
 */
const FAREWELLS: Partial<Record<MilmStatus, string>> = {
  walked: 'Zrezygnowałeś z gry',
  finished: 'Koniec gry — 12 pytań za Tobą!',
  millionaire: 'Jesteś milionerem! 🏆',
  out: 'Odpadłeś z gry',
};

export function renderMulti(mine: Mine, moves: Moves): TemplateResult {
  // A player out of the game still gets the question and the tiles, so they can follow along, but
  // no advice and no controls.
  const inPlay = mine.status === 'playing';
  return html`
    <main class="screen">
      ${headLine(mine.name, mine.level ? `Pytanie ${mine.level} / 12` : '')}
      <p class="stake">${prizeLine(mine)}</p>
      ${mine.question ? questionBox(mine.question.text) : nothing}
      ${inPlay ? advice(mine) : nothing}
      ${messageBox(messageOf(mine))}
      ${mine.question ? tiles(mine, moves) : nothing}
      ${inPlay ? controls(mine, moves) : nothing}
    </main>`;
}

/**
 * While waiting there is no sum to show. Any other status except `playing` shows the final
 * `prize`; only a player still in play sees the stake next to the banked sum.
 */
function prizeLine({ status, nextPrize, banked, prize, currency }: Mine) {
  if (status === 'waiting') return nothing;
  if (status !== 'playing') return money('Twoja wygrana:', showMoney(prize, currency));
  return html`${money('Grasz o', showMoney(nextPrize, currency))} ${money('Masz:', showMoney(banked, currency))}`;
}

function tiles(mine: Mine, { pick }: Moves) {
  const inPlay = mine.status === 'playing';
  // Kto wypadł z gry wcześniej, ma w stanie wybór i 50:50 ze starego pytania.
  const current = inPlay || mine.status === 'millionaire' || mine.fellAt === mine.level;
  // Before the answers arrive the tile is blank with empty text. With `answer` 2 and
  // `correctIndex` 0, tile 2 is selected and wrong and tile 0 correct. With both equal to 2, tile
  // 2 carries `wrong` and `correct` together, so its look depends on how `plateClass` ranks them.
  const tile = (index: number) => {
    const picked = current && index === mine.answer;
    const marks = {
      blank: !mine.question?.answers,
      gone: current && mine.hidden.includes(index),
      selected: picked,
      locked: picked && mine.locked,
      wrong: picked && mine.correctIndex !== null,
      correct: index === mine.correctIndex,
    };
    return answerTile(
      index,
      mine.question?.answers?.[index] ?? '',
      marks,
      inPlay && mine.phase === 'answers',
      pick,
    );
  };
  // Maps the fixed indices, not the answers, so the tiles keep their places while the answers are
  // still missing.
  return html`<div class="tiles">${ANSWER_INDICES.map(tile)}</div>`;
}

/**
 * Both kinds of help can show at once. They disappear at the reveal, when there is nothing left to
 * decide.
 */
function advice({ audience, phone, phase }: Mine) {
  if ((!audience && !phone) || phase === 'reveal') return nothing;
  return html`
    <div class="advice">
      ${audience ? html`<section><h2>Publiczność</h2>${voteColumns(audience)}</section>` : nothing}
      ${phone ? html`<p><b>📞 Przyjaciel:</b> „${phone.text}”</p>` : nothing}
    </div>`;
}

function controls({ phase, used, asked, leaving, banked, currency }: Mine, moves: Moves) {
  // A type sits in `asked` from the tap and in `used` once the state confirms it. In between, the
  // button is disabled and reads „Wysyłam…”; after that the normal label returns with the `used`
  // class.
  const lifeline = (type: Lifeline) => {
    const { label, name } = LIFELINES[type];
    const question = `Użyć koła: ${name}? Możesz je wykorzystać tylko raz w grze.`;
    return html`
      <button type="button" class="button ${used.includes(type) ? 'used' : ''}"
        ?disabled=${phase !== 'answers' || used.includes(type) || asked.includes(type)}
        @click=${askHere(question, () => moves.lifeline(type))}>${asked.includes(type) && !used.includes(type) ? 'Wysyłam…' : label}</button>`;
  };
  const amount = showMoney(banked, currency);
  // Lifelines work only in `answers`, but walking away is already possible in `question`, before
  // the answers show. The quoted sum is `banked`, not `prize`, and is the same in the confirmation
  // and on the button.
  return html`
    <div class="lifelines">${MILIONERZY_LIFELINE_TYPES.map(lifeline)}</div>
    <button type="button" class="button quiet walk" ?disabled=${leaving || (phase !== 'question' && phase !== 'answers')}
      @click=${askHere(`Rezygnujesz i kończysz grę z kwotą ${amount}?`, moves.walk)}>${walkLabel(leaving, amount)}</button>`;
}

/**
 * The order of the checks matters: each later one relies on the earlier ones having returned.
 */
function messageOf(mine: Mine): Message | undefined {
  const { phase, rank, answer } = mine;
  const amount = showMoney(mine.prize, mine.currency);
  if (phase === 'lobby') {
    return say(
      'Jesteś na liście! 🎉',
      'Patrz na ekran — prowadzący zaraz zacznie.',
      countedPlayers(mine.players),
    );
  }
  // While the TV is still unveiling the podium, the place stays hidden so that the tablet does not
  // spoil it. Later, `rank` 2 of 5 players gives „2. miejsce na 5”; without a rank only the end of
  // the game is announced.
  if (phase === 'final') {
    if (mine.watching) return say('Patrz na ekran!');
    const place = rank ? `${rank}. miejsce na ${mine.players}` : 'Koniec gry';
    return { lines: [place], amount, look: rank === 1 ? 'success' : 'information' };
  }
  // Must come before the farewells: a player who drops out on this very question no longer has
  // status `playing`, yet should first see the verdict. Those who fell on an earlier level skip it
  // and get the farewell.
  if (phase === 'reveal' && !fellEarlier(mine, mine.level)) return { ...verdictOf(mine), amount };

  const farewell = FAREWELLS[mine.status];
  if (farewell) return { lines: [`${farewell} — kibicuj innym!`], amount, look: 'information' };
  if (phase === 'intro') return say('Zaczynamy! 🎉', 'Patrz na ekran — prowadzący pokaże pierwsze pytanie.');
  if (phase === 'question') return say('Przeczytaj pytanie — odpowiedzi za chwilę…');
  if (phase === 'locked') {
    return say(
      answer === null ? 'Czas minął — bez odpowiedzi.' : 'Odpowiedź zatwierdzona 🔒 Patrz na ekran!',
    );
  }
  // Compared with null, because 0 is a valid answer index.
  if (answer === null) return say('Wybierz odpowiedź.');
  return say(`Wybrano ${letterOf(answer)} — możesz zmienić, dopóki prowadzący nie zapyta „Ostateczna?”`);
}

function verdictOf({ result, status, wrongMode }: Mine): Message {
  if (result === 'correct') return { lines: ['Dobra odpowiedź! 🎉'], look: 'success' };
  if (result === 'millionaire') return { lines: ['MILIONER! 🏆'], look: 'success' };
  if (result === 'walked') return { lines: ['Zrezygnowałeś z gry.'], look: 'information' };
  // Still playing after a miss. Any result other than `wrong` that gets this far is reported as
  // time running out.
  if (status === 'playing') {
    const miss = result === 'wrong' ? 'Zła odpowiedź' : 'Czas minął';
    // This line ends with a colon because `messageBox` puts the amount right under the last line.
    const outcome = wrongMode === 'safe' ? 'Spadek do kwoty gwarantowanej:' : 'Kwota zostaje:';
    return { lines: [`${miss} — ale grasz dalej!`, outcome], look: 'failure' };
  }
  const miss = result === 'wrong' ? 'Niestety, zła odpowiedź.' : 'Czas minął — brak odpowiedzi.';
  return { lines: [miss, 'Wygrywasz:'], look: 'failure' };
}
