import type { ScreenMode } from '../../../core/common/views.ts';
import { memory } from '../../../ui/web/memory.ts';
import { type GamePanel, gamePanels } from './rooms.ts';

export const TABS = [
  { key: 'tv', icon: '📺', label: 'TV' },
  { key: 'gry', icon: '🎵', label: 'Gry' },
  { key: 'admin', icon: '🛠️', label: 'Admin' },
  { key: 'ust', icon: '⚙️', label: 'Ustawienia' },
] as const;
export type Tab = (typeof TABS)[number]['key'];

/** Wszystko, z czego rysuje się rama panelu. Karty z własnymi danymi rysują się same. */
export interface Panel {
  tab: Tab;
  link: 'first' | 'online' | 'trying' | 'lost';
  /** Fałsz, gdy serwer odmówił: telefon nie ma klucza albo ma nie ten. */
  paired: boolean;
  /** Co telewizor pokazuje według serwera. */
  tvMode?: ScreenMode;
  /** Dotknięty kafelek świeci od razu, zanim serwer potwierdzi albo odmówi. */
  tapped?: ScreenMode;
  /** Bez otwartego panelu widać ich listę. */
  open?: GamePanel;
  /** Raz wczytana ramka zostaje: gra w niej trwa, choć widać co innego. */
  framed: ReadonlySet<string>;
  /** Gdy karta zakrywa panel, przycisk pełnego ekranu tylko z niej wychodzi. */
  uncover?: () => void;
}

const TAB = 'tramvela_pwa_tab';
const OPEN = 'tramvela_pwa_adm';

export const panelOf = (key: string): GamePanel | undefined => gamePanels.find((panel) => panel.key === key);

export const rememberedPanel = (): Panel => ({
  tab: TABS.find(({ key }) => key === memory.read(TAB))?.key ?? 'tv',
  link: 'first',
  paired: true,
  open: panelOf(memory.read(OPEN)),
  framed: new Set(),
});

export function remember({ tab, open }: Panel): void {
  memory.write(TAB, tab);
  if (open) memory.write(OPEN, open.key);
  else memory.remove(OPEN);
}

/** Ramka otwarta bez zasięgu pokazałaby stronę błędu, więc czeka na połączenie. */
export function withFrame(panel: Panel): Panel {
  const { open, link, framed } = panel;
  if (!open?.address || link !== 'online' || framed.has(open.key)) return panel;
  return { ...panel, framed: new Set([...framed, open.key]) };
}

/** Bez paneli, których strona nie dojechała: ich ramki są puste albo mają błąd przeglądarki. */
export function arrived({ framed }: Panel): Panel['framed'] {
  const frames = document.querySelectorAll<HTMLIFrameElement>('#tab-admin iframe[src]');
  const addresses = [...frames].map(({ contentDocument }) => contentDocument?.location.pathname);
  return new Set([...framed].filter((key) => addresses.includes(panelOf(key)?.address)));
}

/** Który widok zaznaczyć jako ten na telewizorze. */
export const markedMode = ({ tapped, tvMode }: Panel): ScreenMode | undefined => tapped ?? tvMode;
