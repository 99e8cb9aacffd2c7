import { html, type TemplateResult } from 'lit';
import { isBuilt } from '../../../ui/web/built-pages.ts';
import { openAccountPage } from './account-window.ts';

interface Tile {
  icon: string;
  title: string;
  text: string;
  opens: string;
  /** Strona pokoju, gdy kafelek otwiera coś wspólnego. */
  room?: string;
  /** Okno nad stroną startową zamiast przejścia pod adres. */
  window?(): void;
}

const TILES: readonly Tile[] = [
  {
    icon: '✨',
    title: 'Studio pytań',
    text: 'Pytania do Quizu, Party Quizu, Familiady, Milionerów i Postaw na milion — przełącznik u góry, ręcznie albo z AI.',
    opens: '/ai-editor.html',
  },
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
    room: '/zazov-uvozi/admin.html',
  },
  {
    icon: '📽️',
    title: 'Prezentacja',
    text: 'Slajdy na ekranie. Edytor prezentacji, odtwarzanie na TV.',
    opens: '/editor-prezentacja.html',
  },
  {
    icon: '📝',
    title: 'Edytor quizu',
    text: 'Twoje pytania ze zdjęciami i muzyką. Grasz z nich przy TV i telefonach gości.',
    opens: '/editor.html',
  },
  {
    icon: '🥳',
    title: 'Party Quiz',
    text: 'Edytor pytań dla dwóch drużyn i list bocznych. Sterowanie z Admin PWA.',
    opens: '/party-quiz/editor.html',
  },
  {
    icon: '🎤',
    title: 'Familiada',
    text: 'Edytor pytań z odpowiedziami i punktami. Sterowanie z Admin PWA.',
    opens: '/familiada/editor.html',
  },
  {
    icon: '💰',
    title: 'Milionerzy',
    text: 'Edytor zestawów pytań. Sterowanie z Admin PWA.',
    opens: '/milionerzy/editor.html',
  },
  {
    icon: '💸',
    title: 'Postaw na milion',
    text: 'Edytor pytań z kategoriami. Sterowanie z Admin PWA.',
    opens: '/postaw-na-milion/editor.html',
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

const built = TILES.filter(({ opens, room = opens }) => isBuilt(room));

const opening = (window: Tile['window']) => (event: Event) => {
  if (!window) return;
  event.preventDefault();
  window();
};

export const tiles = (): TemplateResult => html`
  <nav class="tiles" aria-label="Edytory" style="--tiles: ${built.length}">
    ${built.map(
      ({ icon, title, text, opens, window }) => html`
        <a href=${opens} title=${text} @click=${opening(window)}>
          <span class="icon" aria-hidden="true">${icon}</span>
          <b>${title}</b>
          <span class="text">${text}</span>
        </a>`,
    )}
  </nav>`;
