/*
 * Docks one shared volume slider at the bottom of the page and keeps it in step with the
 * connection it is given. Dragging sends the level out, and three incoming events bring levels
 * back in. Both directions end in the same apply step, which sets slider and label together.
 * Setting the value from script fires no input event, so a received level is not sent out again.
 */
import './volume-bar.css';
import { html, render } from 'lit';
import { clamp01 } from '../../core/common/numbers.ts';
import '../../core/common/volumes.ts';
import type { Connection } from './connection.ts';

export interface VolumeBar {
  /** Pokazuje poziom od 0 do 1 i oddaje ten, który widać. */
  apply(level: number): number;
  getVolume(): number;
  readonly slider: HTMLInputElement;
}

export interface VolumeBarOptions {
  /** `false`: strona sama zostawia miejsce pod treścią. */
  bodyPadding?: boolean;
  paddingBottom?: string;
}

const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);

let mounted: VolumeBar | undefined;

/** Wspólna głośność wszystkich gier, na dole panelu prowadzącego; jedna na stronę. */
function mount(connection: Connection, options: VolumeBarOptions = {}): VolumeBar {
  // A later call gets the first bar back, and its own connection and options are ignored.
  mounted ??= create(connection, options);
  return mounted;
}

export const TramvelaGamesVolume = { mount };

function create(connection: Connection, options: VolumeBarOptions): VolumeBar {
  const { bodyPadding = true, paddingBottom = '52px' } = options;
  const dock = document.createElement('section');
  dock.id = 'games-volume-dock';
  dock.setAttribute('aria-label', 'Głośność gier');
  render(
    html`
      <label for="games-volume-bar-slider">🎮 Gry</label>
      <input
        type="range" id="games-volume-bar-slider" min="0" max="100" step="1" value="80"
        title="Quiz, Familiada, Party, Sampler, Vavedor Erera, Bitwa, Statki"
      >
      <output id="games-volume-bar-pct" class="figure">80%</output>`,
    dock,
  );
  document.body.append(dock);
  if (bodyPadding) {
    document.body.style.setProperty('--volume-bar-space', paddingBottom);
    document.body.classList.add('above-volume-bar');
  }

  const slider = dock.querySelector('input') as HTMLInputElement;
  const percent = dock.querySelector('output') as HTMLOutputElement;
  const getVolume = () => slider.valueAsNumber / 100;

  function apply(level: number): number {
    // Rounding to whole percents first keeps slider, label and result equal: 0.456 shows as 46 and
    // returns 0.46.
    const shown = Math.round(clamp01(level) * 100);
    slider.value = String(shown);
    percent.textContent = `${shown}%`;
    return shown / 100;
  }

  // A level that is missing or not a finite number leaves the bar as it was.
  const hear = (level: unknown) => {
    if (isNumber(level)) apply(level);
  };

  slider.addEventListener('input', () => {
    connection.send('games_volume', { volume: apply(getVolume()) });
  });
  // Bez połączenia suwak ruszył się na próżno; po powrocie pokazuje to, co naprawdę gra.
  connection.onConnect(() => connection.send('games_volume_request'));
  // Unlike the two events below, a missing volume here means full level, not "no change".
  connection.on('games_volume', ({ volume }) => hear(isNumber(volume) ? volume : 1));
  connection.on('volumes_all', ({ games }) => hear(games));
  // volume wins when both are present; percent 45 alone becomes 0.45, and with neither hear gets
  // undefined and does nothing.
  connection.on('master_volume', ({ volume, percent }: { volume?: number; percent?: number }) =>
    hear(volume ?? (isNumber(percent) ? percent / 100 : undefined)),
  );
  return { apply, getVolume, slider };
}
