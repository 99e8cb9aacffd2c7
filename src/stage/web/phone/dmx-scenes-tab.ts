import { html, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import type { Connection } from '../../../ui/web/connection.ts';
import { unlessInHand } from '../../../ui/web/field-in-hand.ts';
import { toast } from '../../../ui/web/toast.ts';
import '../../common/show/events.ts';
import { leadingInteger } from '../../common/show/lighting-config.ts';
import { type DmxShowBank, type DmxShowScene, defaultBank } from '../../common/show/scene-bank.ts';
import { slider } from './controls.ts';

const QUIET_MS = 40;

function timerOf({ playback }: DmxShowBank) {
  const seconds = leadingInteger(playback.intervalSec) || 60;
  const inMinutes = seconds % 60 === 0;
  return { auto: Boolean(playback.enabled), count: String(inMinutes ? seconds / 60 : seconds), inMinutes };
}

export function createScenesTab({ on, send }: Connection, redraw: () => void): () => TemplateResult {
  const channels = [255, 0, 0, 0, 0, 0, 0, 0];
  let sending: ReturnType<typeof setTimeout> | undefined;
  let bank = defaultBank();
  let timer = { auto: false, count: '60', inMinutes: false };

  on('dmx_show_bank', (heard) => {
    bank = heard;
    timer = timerOf(heard);
    redraw();
  });

  on('dmx_show_bank_saved', ({ ok, scene }) => {
    if (ok) toast(`Zapisano: ${scene.name}`);
    else alert(`„${scene.name}” zostanie tylko do zamknięcia programu: dysk jej nie przyjął.`);
  });

  /** Ramka idzie dopiero po ruchu suwaka: wysłana przy otwarciu panelu zgasiłaby scenę, która gra. */
  const channel = (label: string, place: number) =>
    slider({ label, min: 0, max: 255 }, channels[place] ?? 0, (level) => {
      channels[place] = level;
      clearTimeout(sending);
      sending = setTimeout(() => send('dmx_tv_simulate', { channels }), QUIET_MS);
      redraw();
    });

  const filled = ({ currentTarget }: Event) => new FormData(currentTarget as HTMLFormElement);

  function save(event: Event) {
    event.preventDefault();
    send('dmx_show_bank_save', { name: String(filled(event).get('name')).trim() || undefined });
  }

  function readTimer(event: Event) {
    const form = filled(event);
    timer = {
      auto: form.has('auto'),
      count: String(form.get('count')),
      inMinutes: form.get('unit') === 'min',
    };
  }

  function applyTimer(event: Event) {
    event.preventDefault();
    const intervalSec = (leadingInteger(timer.count) || 60) * (timer.inMinutes ? 60 : 1);
    send('dmx_show_bank_playback', { enabled: timer.auto, intervalSec });
  }

  const sceneRow = ({ id, name }: DmxShowScene, place: number) => html`
    <li class="row" aria-current=${place === bank.playback.index}>
      <span>${place + 1}. ${name || 'Scena'}</span>
      <button type="button" class="button" @click=${() => send('dmx_show_bank_load', { id })}>▶</button>
      <button type="button" class="button" @click=${() => send('dmx_show_bank_delete', { id })}>✕</button>
    </li>`;

  return () => html`
    <p class="muted small">Dimmer i shutter do próby na sali. Kolor tła zostawiasz w wizualizacji.</p>
    ${channel('Dimmer (zasłona wiz)', 0)}${channel('Shutter (błysk na beat)', 1)}
    <h3>Bank scen</h3>
    <p class="muted small">Zapisuje wizualizację. Logo i Napis 2.0 zostają z bieżącej duvadoy.</p>
    <form class="row field" @submit=${save}>
      <input name="name" placeholder="Nazwa sceny"><button class="button">💾 Zapisz</button>
    </form>
    <form class="row field" novalidate @input=${readTimer} @submit=${applyTimer}>
      <label class="box"><input type="checkbox" name="auto" .checked=${live(timer.auto)}>Auto</label>
      <input type="number" name="count" min="5" max="3600" aria-label="Co ile" .value=${unlessInHand(timer.count)}>
      <select name="unit" aria-label="Jednostka">
        <option .selected=${live(!timer.inMinutes)}>sek</option><option .selected=${live(timer.inMinutes)}>min</option>
      </select>
      <button class="button">Timer</button>
    </form>
    ${bank.scenes.length ? html`<ol class="dmx-scenes">${bank.scenes.map(sceneRow)}</ol>` : html`<p class="muted">Brak zapisanych scen.</p>`}`;
}
