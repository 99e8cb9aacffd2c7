/*
 * Holds the start page's tiles as three fixed groups and renders each as links in a four-column
 * grid. A tile normally follows its address, but one with a window function opens that instead.
 * The order in each list is the order on the page.
 */
import { html, type TemplateResult } from 'lit';
import { openAccountPage } from './account-window.ts';

interface Tile {
  icon: string;
  title: string;
  text: string;
  /**
   * Needed even when window is set: it remains the link's real address, used when the click
   * handler does not step in, as with a middle click.
   */
  opens: string;
  /** Ile z czterech kolumn zajmuje, żeby rzędy grupy były pełne. */
  span?: number;
  /** Okno nad stroną startową zamiast przejścia pod adres. */
  window?(): void;
}

/**
 * The spans add up to 3 + 5 × 1 = 8, which is two full rows of four. Adding or removing a tile
 * means adjusting a span, or the last row is left with a gap.
 */
const QUESTIONS: readonly Tile[] = [
  {
    icon: '✨',
    title: 'Studio pytań',
    text: 'Pytania do Quizu, Party Quizu, Familiady, Milionerów i Postaw na milion — przełącznik u góry, ręcznie albo z AI.',
    opens: '/ai-editor.html',
    span: 3,
  },
  {
    icon: '📝',
    title: 'Edytor quizu',
    text: 'Pytania ze zdjęciami i muzyką, na telefony gości.',
    opens: '/editor.html',
  },
  {
    icon: '🥳',
    title: 'Party Quiz',
    text: 'Pytania dla dwóch drużyn i listy boczne.',
    opens: '/party-quiz/editor.html',
  },
  {
    icon: '🎤',
    title: 'Familiada',
    text: 'Hasła, odpowiedzi i punkty na tablicę.',
    opens: '/familiada/editor.html',
  },
  {
    icon: '💰',
    title: 'Milionerzy',
    text: 'Zestawy pytań na drabinkę nagród.',
    opens: '/milionerzy/editor.html',
  },
  {
    icon: '💸',
    title: 'Postaw na milion',
    text: 'Pytania z kategoriami i zapadniami.',
    opens: '/postaw-na-milion/editor.html',
  },
];

/**
 * The second tile takes two columns, so the first row is 1 + 2 + 1 and the remaining four tiles
 * fill the second.
 */
const MUSIC_AND_GAMES: readonly Tile[] = [
  {
    icon: '🎛️',
    title: 'Ovra Sampler',
    text: 'Edytor kafelków. Panel na telefonie, odtwarzaj z komputera.',
    opens: '/ovra-sampler.html?editor=1',
  },
  {
    icon: '🎶',
    title: 'Rerizo vidu vivevorado',
    text: 'Gry z fragmentami piosenek. Każda gra ma swój kafelek w panelu.',
    opens: '/studio-gier-muzycznych.html',
    span: 2,
  },
  {
    icon: '🥁',
    title: 'Orvessa',
    text: 'Edytor kafelków. Panel na telefonie, odtwarzaj z komputera.',
    opens: '/orvessa.html?editor=1',
  },
  {
    icon: '⚓',
    title: 'Statki Solo',
    text: 'Edytor planszy i nagród. Sterowanie z Admin PWA.',
    opens: '/statki-solo/editor.html',
  },
  {
    icon: '🎵',
    title: 'Kolvator',
    text: 'Edytor muzyki do animacji. Panel na telefonie, odtwarzaj z komputera.',
    opens: '/kolvator.html?editor=1',
  },
  {
    icon: '🎡',
    title: 'Koło Fortuny',
    text: 'Edytor banków nagród. Sterowanie z Admin PWA.',
    opens: '/kolo-fortuny/editor.html',
  },
  {
    icon: '👾',
    title: 'Zazov Uvozi',
    text: 'Turniej albo klasyczne gry. Sterowanie z Admin PWA, obraz na TV.',
    opens: '/admin-pwa.html#setup-retro',
  },
];

/**
 * One row: 2 + 1 + 1 = 4.
 */
const SCREEN_AND_ACCOUNT: readonly Tile[] = [
  {
    icon: '📽️',
    title: 'Prezentacja',
    text: 'Slajdy na ekranie. Edytor prezentacji, odtwarzanie na TV.',
    opens: '/editor-prezentacja.html',
    span: 2,
  },
  {
    icon: '👋',
    title: 'Ekran powitalny',
    text: 'Zdjęcie i napis na TV, gdy goście dopiero siadają.',
    opens: '/welcome-editor.html',
  },
  {
    icon: '👤',
    title: 'Moje konto',
    text: 'Logowanie i tokeny AI do Studia pytań.',
    opens: '/moje-konto.html',
    window: openAccountPage,
  },
];

/**
 * Makes a click handler for one tile. Without a window function it leaves the event alone and the
 * browser follows the link; with one, navigation must be stopped first, or the page would leave
 * before the window could be used.
 */
const opening = (window: Tile['window']) => (event: Event) => {
  if (!window) return;
  event.preventDefault();
  window();
};

/**
 * Here window is the tile's own optional function, not the browser's global object. A missing span
 * counts as one column and reaches the styles through the data attribute.
 */
const tile = ({ icon, title, text, opens, span = 1, window }: Tile) => html`
  <a href=${opens} title=${text} data-span=${span} @click=${opening(window)}>
    <span class="icon" aria-hidden="true">${icon}</span>
    <b>${title}</b>
    <span class="text">${text}</span>
  </a>`;

export const tiles = (): TemplateResult => html`
  <nav class="tiles" aria-label="Edytory">
    <h2>Pytania</h2>
    ${QUESTIONS.map(tile)}
    <h2>Muzyka i zabawy</h2>
    ${MUSIC_AND_GAMES.map(tile)}
    <h2>Ekran i konto</h2>
    ${SCREEN_AND_ACCOUNT.map(tile)}
  </nav>`;
