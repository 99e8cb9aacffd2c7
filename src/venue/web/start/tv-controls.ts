/*
 * Runs the button that turns the TV screen on and off, and the command that moves it to the
 * projector. A toggle is first posted to the server, and `deskhost` in the reply decides who owns
 * the screen: the desktop program, or a popup opened from this page. The on/off state and its hint
 * change together in applyScreenBtn, which ends in `redraw`, so the caller is expected to render
 * screenButton again. A poll every four seconds brings in changes made elsewhere.
 */
import { html, type TemplateResult } from 'lit';
import { getJson, postJson } from '../../../ui/web/requests.ts';

interface ScreenStatus {
  /** `true` tylko wtedy, gdy odpowiada program okienkowy. */
  deskhost?: boolean;
  enabled?: boolean;
}

interface ProjectorMove {
  ok?: boolean;
  displayIndex: number;
  displayCount: number;
  error?: string;
}

export interface TvControls {
  /** Bez programu okienkowego telewizorem jest osobne okno przeglądarki. */
  readonly inDesktopProgram: boolean;
  screenButton(): TemplateResult;
  openScreen(): void;
  moveTvToProjector(): Promise<void>;
}

const STATUS_MS = 4000;
const FIRST_HINT = 'Włącz lub wyłącz okno TV. Przy wyłączonym program działa dalej (muzyka w tle).';
const FACES = {
  on: {
    label: '🖥️ Ekran włączony',
    hint: 'Ekran TV jest włączony. Kliknij, żeby wyłączyć — program działa dalej bez TV.',
  },
  off: {
    label: '🖥️ Ekran wyłączony',
    hint: 'Ekran TV jest wyłączony. Kliknij, żeby znów pokazać obraz na TV/projektorze.',
  },
};

export function createTvControls(redraw: () => void): TvControls {
  let screenUiEnabled = true;
  let hint = FIRST_HINT;
  let screenPopup: Window | null = null;
  let inDesktopProgram = false;

  const face = () => FACES[screenUiEnabled ? 'on' : 'off'];

  function applyScreenBtn(enabled: boolean) {
    screenUiEnabled = enabled;
    hint = face().hint;
    redraw();
  }

  async function refreshScreenStatus(): Promise<boolean> {
    // A failed request becomes an empty object, which reads as "no desktop program" and leads to
    // the popup branch.
    const status = await getJson<ScreenStatus>('/api/deskhost/screen').catch((): ScreenStatus => ({}));
    inDesktopProgram = status.deskhost === true;
    // Here a missing `enabled` counts as on; only an explicit false shows the screen as off.
    if (inDesktopProgram) applyScreenBtn(status.enabled !== false);
    else if (screenPopup?.closed) {
      // The popup was closed by hand, so the button follows at the next poll.
      screenPopup = null;
      applyScreenBtn(false);
    }
    return inDesktopProgram;
  }

  function openScreen() {
    // The fixed window name makes a repeated call reuse the open popup instead of adding another.
    screenPopup = window.open('/screen-controller.html', 'tramvela-screen');
    applyScreenBtn(true);
  }

  async function toggleMainScreen() {
    const enabled = !screenUiEnabled;
    const status = await postJson<ScreenStatus>('/api/deskhost/screen', { enabled }).catch(
      (): ScreenStatus => ({}),
    );
    if (status.deskhost === true) return applyScreenBtn(status.enabled === true);
    if (enabled) return openScreen();
    screenPopup?.close();
    screenPopup = null;
    applyScreenBtn(false);
  }

  async function moveTvToProjector() {
    try {
      const move = await postJson<ProjectorMove>('/api/deskhost/move-screen-to-projector');
      alert(
        move.ok === true
          ? `Ekran TV przeniesiony na monitor ${move.displayIndex + 1} z ${move.displayCount}.`
          : move.error ||
              'Nie udało się przenieść ekranu TV. Użyj menu Tramvela → Monitory (tylko w aplikacji).',
      );
    } catch {
      alert(
        'Funkcja dostępna w aplikacji Tramvela Quiz (nie w przeglądarce). Menu: Tramvela → Przenieś ekran TV na projektor (Ctrl+Shift+P).',
      );
    }
  }

  void refreshScreenStatus().then(redraw);
  setInterval(refreshScreenStatus, STATUS_MS);

  return {
    // A getter, because a plain property would freeze the value at false, before the first status
    // reply.
    get inDesktopProgram() {
      return inDesktopProgram;
    },
    screenButton: () => html`
      <button
        type="button" class="button screen ${screenUiEnabled ? 'on' : 'off'}"
        title=${hint} aria-pressed=${screenUiEnabled}
        @click=${toggleMainScreen}
      >${face().label}</button>`,
    openScreen,
    moveTvToProjector,
  };
}
