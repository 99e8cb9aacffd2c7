import { html, nothing, render, type TemplateResult } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import type { Connection } from '../../../ui/web/connection.ts';
import { fieldValue } from '../../../ui/web/dom.ts';
import { unlessInHand } from '../../../ui/web/field-in-hand.ts';
import { alertOnFailure, getJson, postChecked } from '../../../ui/web/requests.ts';
import '../../common/show/events.ts';
import {
  clampVizStartAddress,
  type LightingTvConfig,
  VIZ_CHANNEL_COUNT,
} from '../../common/show/lighting-config.ts';
import { choice } from './controls.ts';
import './dmx-card.css';
import { createLogoTab } from './dmx-logo-tab.ts';
import { createScenesTab } from './dmx-scenes-tab.ts';

const SAVED_MS = 1600;

function createAddressTab(redraw: () => void): () => TemplateResult {
  let typed = '1';
  let hint = 'Kanały 1–8';
  let label = 'Zapisz';

  function showAddress(start: string | number) {
    typed = String(start);
    const first = clampVizStartAddress(start);
    hint = `Kanały ${first}–${first + VIZ_CHANNEL_COUNT - 1} (dimmer … opacity)`;
    redraw();
  }
  function relabel(text: string) {
    label = text;
    redraw();
  }
  async function save() {
    relabel('…');
    await alertOnFailure('Błąd: ', async () => {
      const start = Number.parseInt(typed, 10) || 1;
      const saved = await postChecked<LightingTvConfig>(
        '/api/dmx-tv/start-address',
        { start },
        'Nie zapisano',
      );
      showAddress(saved.startAddress);
      relabel('Zapisano');
    });
    setTimeout(relabel, label === 'Zapisano' ? SAVED_MS : 0, 'Zapisz');
  }
  getJson<LightingTvConfig>('/api/dmx-tv/config').then(
    ({ startAddress }) => showAddress(startAddress ?? 1),
    redraw,
  );

  return () => html`
    <h3>Pierwszy kanał telewizora</h3>
    <p class="muted small">Jednorazowo: numer pierwszego kanału fixture TV. Pozostałe urządzenia mogą zajmować 1–260. TV zajmuje 8 kolejnych kanałów (np. 261 → 261–268).</p>
    <div class="row field">
      <input type="number" min="1" max="505" aria-label="Pierwszy kanał" .value=${unlessInHand(typed)} @input=${(event: Event) => showAddress(fieldValue(event))}>
      <button type="button" class="button" ?disabled=${label === '…'} @click=${save}>${label}</button>
    </div>
    <p class="muted small">${hint}</p>`;
}

/** Karta pokazu świateł. Oddaje rysowanie; `redraw` woła, gdy coś się w niej zmieniło. */
export function initDmxShowPanel(
  holder: HTMLElement,
  connection: Connection,
  captionSheet: () => TemplateResult,
  redraw: () => void,
): () => void {
  const tabs = {
    'Napis 2.0': captionSheet,
    Logo: createLogoTab(connection, redraw),
    Sceny: createScenesTab(connection, redraw),
    DMX: createAddressTab(redraw),
  };
  let tab: keyof typeof tabs = 'Napis 2.0';
  let presetLine = 'Wizualizacji: —';
  let open = false;

  connection.onConnect(() => {
    connection.send('dmx_show_bank_get');
    connection.send('dmx_show_style_get');
  });
  connection.on('dmx_show_info', ({ activeBank, globalIndex, total, name }) => {
    presetLine = `Bank ${activeBank}: nr ${globalIndex} / ${total}${name && ` · ${name.slice(0, 36)}`}`;
    redraw();
  });

  function fold({ currentTarget }: Event) {
    open = (currentTarget as HTMLDetailsElement).open;
    redraw();
  }
  const tabButton = (name: keyof typeof tabs) => html`
    <span ?hidden=${name === 'DMX'}>${choice(name, tab === name, () => {
      tab = name;
      redraw();
    })}</span>`;

  const body = () => html`
    <section>
      <p class="muted small">Wizualizacje na TV, napisy i logo. Sterujesz z telefonu.</p>
      <div class="row">
        <button type="button" class="button" @click=${() => connection.send('screen_switch', { mode: 'dmx-show' })}>📺 Na TV</button>
        <button type="button" class="button" @click=${() => connection.send('dmx_show_preset_prev')}>◀</button>
        <button type="button" class="button" @click=${() => connection.send('dmx_show_preset_next')}>▶</button>
      </div>
      <p class="small">${presetLine}</p>
      <div class="dmx-tabs no-swipe">${(Object.keys(tabs) as (keyof typeof tabs)[]).map(tabButton)}</div>
      ${keyed(tab, tabs[tab]())}
    </section>`;

  return () =>
    render(
      html`<details id="setup-dmx-sim" class="card presentation-card" @toggle=${fold}><summary>💡 DMX Show</summary>${open ? body() : nothing}</details>`,
      holder,
    );
}
