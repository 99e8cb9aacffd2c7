/*
 * Builds two folding sections of the host's panel: the studio camera switch and the look of the
 * animated TV background. Both read the current solo state, which may be absent, and send changes
 * back instead of keeping their own copy. The camera also has to be switched on the device itself,
 * through a function that the surrounding page may offer.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { attempt } from '../../../../ui/web/attempt.ts';
import { fieldValue } from '../../../../ui/web/dom.ts';
import { unlessInHand } from '../../../../ui/web/field-in-hand.ts';
import type { BackgroundChange } from '../../common/events.ts';
import { button, command, fold, hint, type Panel } from './panel.ts';

const NO_PHONE =
  'Kamera włączy się z telefonu, gdy otworzysz Milionerów w Admin PWA (zakładka Admin → Milionerzy). Ramka na TV pojawi się już teraz.';

export function cameraSection({ solo, send }: Panel): TemplateResult {
  // This is the state the button will ask for, not the present one: with cameraOn true it is
  // false, and the label reads 'Wyłącz'. Without a game it is true.
  const on = !solo?.cameraOn;
  function toggleCam() {
    // Reading a property of a parent from another origin throws, hence attempt. If the function is
    // not found, the host is told only when switching on, and the message below is sent either way
    // so the TV frame still follows.
    const studio: ((on: boolean) => void) | undefined = attempt(() => Reflect.get(parent, 'pwaCameraStudio'));
    if (studio) studio(on);
    else if (on) alert(NO_PHONE);
    send('milionerzy_set_camera', { on });
  }
  return fold(
    '📷 Kamera w studiu',
    html`
      ${hint('Obraz z kamery tego telefonu nad pytaniem na TV (pytania, odpowiedzi i drabinka zostają).')}
      ${button(command('camera', on ? '▶ Włącz' : '⏹ Wyłącz', true, toggleCam))}`,
  );
}

export function backgroundSection({ solo, send }: Panel): TemplateResult {
  // Each control sends just the field it changes. Themes move by a relative step of -1 or 1, while
  // opacity and enabled are sent as absolute values.
  const tune = (change: BackgroundChange) => send('milionerzy_set_bg_viz', change);
  const step = (label: string, hint: string, presetDelta: number) =>
    html`<button type="button" class="button" data-step title=${hint} @click=${() => tune({ presetDelta })}>${label}</button>`;
  // The index counts from 0 and the label from 1, so index 0 reads 'Motyw #1'. The slider listens
  // to input rather than change, so the opacity is sent during the drag and not just on release.
  const tuning = (presetIndex: number, opacity: number) => html`
    <div class="stepper">
      ${step('←', 'Poprzedni motyw', -1)}
      <b>Motyw #${presetIndex + 1}</b>
      ${step('→', 'Następny motyw', 1)}
    </div>
    <label class="stepper">
      Widoczność
      <input type="range" min="0" max="100" .value=${unlessInHand(opacity)}
        @input=${(event: Event) => tune({ opacity: Number(fieldValue(event)) })}>
      <output class="figure">${opacity}%</output>
    </label>`;
  const enabled = Boolean(solo?.bgVizEnabled);
  return fold(
    '📺 Ekran TV',
    html`
      <label class="switch">
        <input type="checkbox" .checked=${enabled} @change=${() => tune({ enabled: !enabled })}>
        🌈 Animowane tło TV (Milkdrop)
      </label>
      ${hint('Delikatna animacja za pytaniami — jak w Party Quiz. Włącza się po starcie gry.')}
      ${solo?.bgVizEnabled ? tuning(solo.bgVizPresetIndex, solo.bgVizOpacity) : nothing}`,
  );
}
