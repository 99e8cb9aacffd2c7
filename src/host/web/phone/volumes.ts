/*
 * Draws two volume sliders in the dock and keeps them in step with the server. Moving a slider
 * sends the new level and redraws; a level heard from the server is checked, stored and redrawn,
 * but not sent back, so two phones cannot keep answering each other.
 */
import { html, render } from 'lit';
import { clamp01 } from '../../../core/common/numbers.ts';
import type { VolumeLevels } from '../../../core/common/volumes.ts';
import type { Connection } from '../../../ui/web/connection.ts';

/**
 * The level is both the key into the stored volumes and the start of the element ids, for example
 * games-volume.
 */
interface Slider {
  level: keyof VolumeLevels;
  label: string;
  hint: string;
}

const GAMES: Slider = {
  level: 'games',
  label: '🎮 Gry',
  hint: 'Wszystko poza Kolvatorem: Quiz, Party, Familiada, Milionerzy, Sampler, Orvessa, Vavedor Erera, Bitwa, Statki, Retro, prezentacja, muzyka powitania',
};
const KOLVATOR: Slider = { level: 'kolvator', label: '🎵 Kolvator', hint: 'Muzyka do animacji tanecznych' };

/** Głośność pod kciukiem na każdej zakładce. */
export function mountVolumes(dock: HTMLElement, connection: Connection): void {
  const sliders = [GAMES, KOLVATOR];
  // Levels run from 0 to 1. Full volume is what the sliders show until the server answers.
  const levels: VolumeLevels = { games: 1, kolvator: 1 };

  // The slider counts in percent, so 35 goes out as 0.35. The two events differ in shape: games
  // take an object, kolvator a bare number.
  function move(level: keyof VolumeLevels, slider: HTMLInputElement) {
    const volume = slider.valueAsNumber / 100;
    if (level === 'games') connection.send('games_volume', { volume });
    else connection.send('kolvator_volume', volume);
    levels[level] = volume;
    draw();
  }

  // Missing, non-numeric and NaN values are ignored and the previous level stays. Numbers outside
  // the range are clamped, so 1.4 is shown as 100%.
  function hear(level: keyof VolumeLevels, volume: unknown) {
    if (typeof volume !== 'number' || !Number.isFinite(volume)) return;
    levels[level] = clamp01(volume);
    draw();
  }

  const draw = () =>
    render(
      sliders.map(({ level, label, hint }) => {
        const percent = Math.round(levels[level] * 100);
        return html`
          <label for="${level}-volume" title=${hint}>${label}</label>
          <input
            type="range" id="${level}-volume" min="0" max="100" step="1" title=${hint} .value=${String(percent)}
            @input=${(event: Event) => move(level, event.target as HTMLInputElement)}
          >
          <output id="${level}-volume-label" class="figure">${percent}%</output>`;
      }),
      dock,
    );

  // Asked on connecting, because the level may have been changed elsewhere while this phone was
  // away.
  connection.onConnect(() => {
    connection.send('games_volume_request');
    connection.send('kolvator_volume_request');
  });
  // A message without a volume counts as full volume here, unlike in volumes_all, where a missing
  // level changes nothing.
  connection.on('games_volume', ({ volume }: { volume?: number }) => hear('games', volume ?? 1));
  connection.on('kolvator_volume_sync', (volume) => hear('kolvator', volume));
  connection.on('volumes_all', ({ games, kolvator }) => {
    hear('games', games);
    hear('kolvator', kolvator);
  });
  draw();
}
