/*
 * Previews a TV screen of a chosen size by setting the aspect ratio of the `monitor` element. The
 * size comes from the address, the form or a preset button, and each route ends in `applySize`,
 * which updates fields, label, buttons and address together.
 */
import { clamp } from '../../../core/common/numbers.ts';
import { byId } from '../../../ui/web/dom.ts';
import '../../../ui/web/admin-key.ts';
import { html, render } from 'lit';

/** Widoki telewizora na ekranie, którego nie ma pod ręką: ścianie LED, ultrawide, rzutniku 4:3. */

const PRESETS = [
  { label: 'Telebim 21:9 (2560×1080)', width: 2560, height: 1080 },
  { label: '16:9 (1920×1080)', width: 1920, height: 1080 },
  { label: 'Ultrawide 3440×1440', width: 3440, height: 1440 },
  { label: '4:3 (1280×1024)', width: 1280, height: 1024 },
];

const form = byId<HTMLFormElement>('size');
const field = (name: string) => form.elements.namedItem(name) as HTMLInputElement;

/**
 * Text that is not a number becomes 0 and is then raised to the minimum: for a width, `abc` gives
 * 320, while `1920.7` gives 1920.
 */
const whole = (value: unknown, least: number, most: number) =>
  clamp(Math.trunc(Number(value)) || 0, least, most);

function applySize(wantedWidth: unknown, wantedHeight: unknown) {
  const width = whole(wantedWidth, 320, 7680);
  const height = whole(wantedHeight, 240, 4320);
  field('w').value = String(width);
  field('h').value = String(height);
  byId('monitor').style.setProperty('--ratio', String(width / height));
  byId('label').textContent = `${width} × ${height} (logiczne)`;
  // Rendered again on each change, because `aria-pressed` depends on the size just applied.
  render(
    PRESETS.map(
      (preset) => html`
        <button
          type="button" class="button" aria-pressed=${preset.width === width && preset.height === height}
          @click=${() => applySize(preset.width, preset.height)}
        >${preset.label}</button>`,
    ),
    byId('presets'),
  );
  const address = new URL(location.href);
  address.searchParams.set('w', String(width));
  address.searchParams.set('h', String(height));
  // Replacing the entry keeps a reload on the same size without adding a step to the browser
  // history.
  history.replaceState(history.state, '', address);
}

form.addEventListener('submit', (event) => {
  event.preventDefault();
  applySize(field('w').value, field('h').value);
});

const asked = new URLSearchParams(location.search);
if (asked.get('w') && asked.get('h')) applySize(asked.get('w'), asked.get('h'));
else applySize(2560, 1080);
// Has to follow the first `applySize`, which writes `w` and `h` into the address shown here.
byId('link').textContent = `Pełny link (serwer musi działać): ${location.href}`;
