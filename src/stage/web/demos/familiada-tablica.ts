/*
 * Draws a stand-alone answer board with a choice of scenes, covered answers, a sum and crosses on
 * both sides. One object holds the state, and the controls reach it through `change`, which merges
 * the new fields and renders the page into the body again. Nothing is saved, so a reload returns
 * to the starting scene.
 */
import { html, nothing, render } from 'lit';
import '../../../ui/web/admin-key.ts';
import { fieldValue } from '../../../ui/web/dom.ts';
import { familiadaLedXSvg } from '../../../ui/web/lamp-board/led-x.ts';

/**
 * Undefined stands for a blank place, which keeps its number on the board but has no answer to
 * uncover.
 */
type Row = readonly [text: string, points: number] | undefined;
interface Scene {
  label: string;
  number: string;
  rows: readonly Row[];
}

const FRUIT: Scene = {
  label: 'Scena: owoc (jak zrzut JABŁKO)',
  number: '15',
  rows: [undefined, undefined, undefined, ['JABŁKO', 15], undefined, undefined],
};
const SCENES: Record<string, Scene> = {
  owoc: FRUIT,
  miasta: {
    label: 'Scena: miasta na W (TVP)',
    number: '08',
    rows: [
      ['WARSZAWA', 28],
      ['WROCŁAW', 21],
      ['WAŁBRZYCH', 13],
      ['WEJHEROWO', 12],
      ['WŁADYSŁAWOWO', 10],
      ['WIELICZKA', 7],
    ],
  },
  polskie: {
    label: 'Scena: polskie znaki',
    number: '03',
    rows: [
      ['ŻÓŁĆ', 32],
      ['GĘŚ', 24],
      ['ŁÓDŹ', 18],
      ['ŚLĄSK', 14],
      ['ĆMA', 9],
      ['PIĘŚĆ', 3],
    ],
  },
};

/**
 * Places in `open` count from zero, so 3 uncovers the fourth row, the only one written in this
 * scene, and the sum starts at 15.
 */
const board = { scene: FRUIT, open: [3], left: 1, right: 0, big: false };

function change(fields: Partial<typeof board> = {}) {
  Object.assign(board, fields);
  render(page(), document.body);
}

function toggleRow(place: number) {
  const { open, scene } = board;
  // Blank places are ignored, which keeps `open` limited to written rows; `toggleAll` depends on
  // that when it compares lengths.
  if (scene.rows[place])
    change({ open: open.includes(place) ? open.filter((each) => each !== place) : [...open, place] });
}

function toggleAll() {
  const written = board.scene.rows.flatMap((row, place) => (row ? [place] : []));
  // Equal lengths mean that everything is uncovered, since `open` has no blanks or repeats. With
  // six answers and two uncovered the first press shows all six, and the next one covers them all.
  change({ open: written.length === board.open.length ? [] : written });
}

function row(answer: Row, place: number) {
  // A covered answer and a blank place both end up undefined here and look the same, so the board
  // doesn't give away how many answers there are.
  const shown = board.open.includes(place) ? answer : undefined;
  return html`
    <button type="button" class="row" @click=${() => toggleRow(place)}>
      <span>${place + 1}</span>
      ${shown ? html`<span>${shown[0]}</span><span>${shown[1]}</span>` : html`<i class="dots"></i><i class="bars"></i>`}
    </button>`;
}

const cross = () => familiadaLedXSvg('x-pixel', { box: true });
/**
 * Crosses light from the top: for 2, places 0 and 1 are lit and place 2 stays dark.
 */
const column = (lit: number) =>
  html`<div class="crosses">${[0, 1, 2].map((place) => html`<div class=${place < lit ? 'lit' : ''}>${cross()}</div>`)}</div>`;
const button = (label: string, press: () => void, look = '') =>
  html`<button type="button" class="button ${look}" @click=${press}>${label}</button>`;

/**
 * Changing the scene empties `open`, because places uncovered before may be blank in the new one.
 * Crosses stop at 3, the number each column can draw. The sum adds the uncovered rows only, so
 * WARSZAWA and WROCŁAW give 28 + 21 = 49.
 */
const page = () => html`
  <header class="demo-bar">
    <p><b>DEMO</b> — niepodpięte do gry<br><small class="muted">Czcionka Doto: The Doto Project Authors, licencja SIL OFL 1.1. X jest z żarówek, nie z czcionki.</small></p>
    <div class="field">
      <select aria-label="Scena" @change=${(event: Event) => change({ scene: SCENES[fieldValue(event)] ?? FRUIT, open: [] })}>
        ${Object.entries(SCENES).map(([key, { label }]) => html`<option value=${key}>${label}</option>`)}
      </select>
    </div>
    ${button('Pokaż / ukryj odpowiedzi', toggleAll, 'main')}
    ${button('X lewa', () => change({ left: Math.min(3, board.left + 1) }))}
    ${button('X prawa', () => change({ right: Math.min(3, board.right + 1) }))}
    ${button('Duży X', () => change({ big: !board.big }))}
    ${button('Reset X', () => change({ left: 0, right: 0, big: false }))}
  </header>
  <main>
    ${column(board.left)}
    <section>
      <p class="number">${board.scene.number}</p>
      ${board.scene.rows.map(row)}
      <p class="sum">${`SUMA  ${board.open.reduce((sum, place) => sum + (board.scene.rows[place]?.[1] ?? 0), 0)}`}</p>
      ${board.big ? html`<div class="big">${cross()}</div>` : nothing}
    </section>
    ${column(board.right)}
  </main>
  <footer><small>ALFABET</small> ABCDEFGHIJKLMNOPQRSTUVWXYZ 0123456789 ĆĘŁŃÓŚŹŻ ĄĆĘŁŃÓŚŹŻ</footer>`;

// The first draw has to come last: `page` and its helpers are constants, and using them before
// they are set would throw.
change();
