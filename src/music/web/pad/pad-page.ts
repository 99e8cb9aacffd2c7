import '../../../ui/web/host-frame.ts';
import { html, nothing, render } from 'lit';
import { type Connection, connect, WEBSOCKET_FIRST } from '../../../ui/web/connection.ts';
import {
  canGoFullScreen,
  fullScreenElement,
  onFullScreenChange,
  toggleFullScreen,
} from '../../../ui/web/full-screen.ts';
import { fullScreenIcon } from '../../../ui/web/full-screen-icon.ts';
import { createKeepAwake } from '../../../ui/web/keep-awake.ts';
import { apiOf, type MusicGameInfo } from '../../common/games.ts';
import { TAP_WAITS_MS } from '../../common/play.ts';
import { askQuietly } from '../ask.ts';

export const isFramed = window.parent !== window;

/** Przeglądarka w telefonie wczytuje dawno zasłoniętą stronę od nowa; nikt wtedy nie prosi o tę grę. */
const unlessAnyIsOn =
  (performance.getEntriesByType('navigation')[0] as PerformanceNavigationTiming | undefined)?.type ===
  'reload';
const POLL_MS = 5000;
const FAILURE_SHOWN_MS = 4000;

interface PadOptions<State> {
  /** Dopisek do adresu, spod którego pulpit bierze stan, gdy nie ma połączenia. */
  query?: string;
  take(state: State): void;
  /** Pulpit na wierzchu panelu: nie wyłącza innych gier i nie ma własnych przycisków. */
  overlay?: boolean;
}

export interface PadPage {
  readonly connection: Connection;
  /** Tu stoją kafelki albo utwory; ten element się przewija. */
  readonly area: HTMLElement;
  draw(bank: string | undefined, content: unknown): void;
  /** Pulpit otwarty kodem włącza grę, gdy pierwszy stan mówi, że jest wyłączona; w ramce robi to panel. */
  startOnce(active: boolean): void;
  /** Panel pokazuje przyciski, zanim pulpit się połączy; dotknięcie z tej chwili czeka na pierwszy stan. */
  onceJoined(tap: (target: Element) => void): (target: Element) => void;
}

/** Sampler wysunięty na wierzch włącza sama ręka, a nie kafelek. */
const hasTile = isFramed && !new URLSearchParams(location.search).has('overlay');

/** Grę mógł wyłączyć drugi telefon gospodarza, a panel włączy ją tak samo jak komputer. */
export const waitScreen = (text: string, kind = '') => html`
  <p class="state ${kind}">${text}${
    hasTile && kind === 'offline'
      ? html`<small>Stąd też można: dotknij „Zamknij”, a potem kafelka tej gry.</small>`
      : nothing
  }</p>`;

export const emptyScreen = (text: string) =>
  html`<p class="state">${text}<small>Dźwięki dodaje się w edytorze tej gry na laptopie.</small></p>`;

/** Pulpit trzyma się w pionie; telefon, który tego nie umie, po prostu się obraca. */
function lockPortrait() {
  const orientation = screen.orientation as
    | (ScreenOrientation & { lock?(to: string): Promise<void> })
    | undefined;
  if (fullScreenElement()) orientation?.lock?.('portrait').catch(() => {});
}

/** To, co ma każdy pulpit: połączenie, nazwę banku, pasek z kłopotem i pełny ekran. */
export function openPad<State>(
  game: MusicGameInfo,
  { query = '', take, overlay }: PadOptions<State>,
): PadPage {
  const connection = connect(WEBSOCKET_FIRST);
  const [top, area] = ['header', 'main'].map((tag) =>
    document.body.appendChild(document.createElement(tag)),
  ) as [HTMLElement, HTMLElement];
  let bankName: string | undefined;
  let trouble = '';
  let troubleTimer = 0;
  let decided = false;
  let earlyTap: { at: number; run(): void } | undefined;

  function drawTop() {
    // W ramce zasłaniałby kafelek, a panel ma ten sam przycisk na górnym pasku.
    const fullScreen = html`
      <button type="button" class="button" title="Pełny ekran" aria-label="Pełny ekran" @click=${toggleFullScreen}>
        ${fullScreenIcon}
      </button>`;
    render(
      html`
        ${bankName && !overlay ? html`<h1>${bankName}</h1>` : nothing}
        ${canGoFullScreen() && !isFramed ? fullScreen : nothing}
        ${trouble ? html`<p class="banner" role="alert">${trouble}</p>` : nothing}`,
      top,
    );
  }

  function showTrouble(text: string, forMs?: number) {
    clearTimeout(troubleTimer);
    if (forMs) troubleTimer = window.setTimeout(showTrouble, forMs, '');
    trouble = text;
    drawTop();
  }

  const join = () => connection.send(`${game.prefix}_join_phone`);

  async function fetchStateViaREST() {
    if (connection.connected || document.hidden) return;
    const state = await askQuietly<State>('GET', `${apiOf(game)}/config${query}`);
    if (state && !connection.connected) take(state);
  }

  connection.onConnect(() => {
    showTrouble('');
    join();
  });
  // W ramce mówi o tym panel.
  if (!isFramed) connection.onLost(() => showTrouble('Brak połączenia. Łączę ponownie…'));
  connection.on('music_play_failed', () =>
    showTrouble('Dźwięk nie zagrał. Sprawdź plik w edytorze albo kliknij raz ekran TV.', FAILURE_SHOWN_MS),
  );
  document.addEventListener('visibilitychange', () => document.hidden || join() || fetchStateViaREST());
  const poll = setInterval(fetchStateViaREST, POLL_MS);
  onFullScreenChange(lockPortrait);

  if (!isFramed) {
    const awake = createKeepAwake();
    awake.on();
    addEventListener('touchend', awake.on);
  }
  window.releaseTramvelaStage = () => {
    clearInterval(poll);
    connection.close();
  };

  return {
    connection,
    area,
    draw(bank, content) {
      bankName = bank;
      drawTop();
      render(content, area);
    },
    startOnce(active) {
      if (!decided && !active && !isFramed)
        void askQuietly('POST', `${apiOf(game)}/start`, { unlessAnyIsOn });
      decided = true;
      // Dopiero gdy pulpit przyjmie ten stan, bo ten zgasiłby dotknięty przycisk.
      if (earlyTap && Date.now() - earlyTap.at < TAP_WAITS_MS) queueMicrotask(earlyTap.run);
      earlyTap = undefined;
    },
    onceJoined: (tap) => (target) => {
      if (decided) tap(target);
      else earlyTap = { at: Date.now(), run: () => tap(target) };
    },
  };
}
