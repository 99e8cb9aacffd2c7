import { html, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { counted } from '../../../../core/common/polish.ts';
import { fieldValue } from '../../../../ui/web/dom.ts';
import { bottles, totalMasts } from '../../common/solo.ts';
import { isAutomatic, rewardLabel, rewardSubInfo, type SoloLayout } from '../../common/solo-layout.ts';

const PER_HIT = 'Nagroda przy trafieniu każdego masztu. Nagroda główna powinna być ostatnia.';

/** `chosen` to opis po kliknięciu, `loaded` krótszy, po wczytaniu planszy. */
const MODES = [
  {
    mode: 'per_hit',
    icon: '🎯',
    name: 'Każdy maszt',
    line: 'Nagroda przy każdym trafieniu',
    chosen: PER_HIT,
    loaded: PER_HIT,
  },
  {
    mode: 'per_ship',
    icon: '⚓',
    name: 'Każdy statek',
    line: 'Nagroda za odkrycie statku',
    chosen: 'Nagroda tylko przy odkryciu nowego statku (pierwsze trafienie) — tyle nagród ile statków.',
    loaded: 'Nagroda tylko przy odkryciu nowego statku — tyle nagród ile statków.',
  },
  {
    mode: 'buciki',
    icon: '🥃',
    name: 'Buciki',
    line: 'Trafienie = maszty = flaszki',
    chosen: '🥃 Buciki: automatycznie — trafienie N-masztowca = N flaszek. Nie trzeba wpisywać nagród.',
    loaded: '🥃 Buciki: automatycznie — trafienie N-masztowca = N flaszek.',
  },
  {
    mode: 'buciki_2',
    icon: '🥃',
    name: 'Buciki 2',
    line: 'Każde trafienie = 1 flaszka',
    chosen: '🍻 Buciki 2: każde trafienie w dowolny okręt = 1 flaszka. Trafienia się nie dublują.',
    loaded: '🥃 Buciki 2: każde trafienie w dowolny okręt = 1 flaszka.',
  },
];

function automaticRewards({ ships, rewardMode }: SoloLayout) {
  if (ships.length === 0) return html`<p class="muted">Dodaj statki aby zobaczyć podgląd nagród.</p>`;
  const row = (what: string, count: number) =>
    html`<p class="automatic"><span>${what}</span><b>${bottles(count)}</b></p>`;
  const masts = totalMasts(ships);
  return html`
    <p class="muted">Nagrody generowane automatycznie:</p>
    ${
      rewardMode === 'buciki'
        ? ships.map(({ size }) => row(`${size}-masztowy`, size))
        : html`${row('Każde trafienie', 1)}<p class="muted">Łącznie możliwych trafień: ${masts} = max ${counted(masts, 'flaszka', 'flaszki', 'flaszek')}</p>`
    }`;
}

function buildRewardsGrid(layout: SoloLayout) {
  if (isAutomatic(layout.rewardMode)) return automaticRewards(layout);
  if (layout.ships.length === 0)
    return html`<p class="muted">Najpierw dodaj statki — pojawią się tu pola nagród.</p>`;
  return rewardSubInfo(layout).map(
    (info, slot) => html`
      <label class="field slot">
        <span>${rewardLabel(layout, slot)} <small>${info}</small></span>
        <input placeholder="np. Piosenka na życzenie…" .value=${live(layout.rewards[slot] ?? '')}
          @input=${(event: Event) => {
            layout.rewards[slot] = fieldValue(event);
          }}>
      </label>`,
  );
}

export function rewardsPanel(
  layout: SoloLayout,
  info: 'chosen' | 'loaded',
  choose: (mode: string) => void,
): TemplateResult {
  const current = MODES.find(({ mode }) => mode === layout.rewardMode);
  return html`
    <section class="card rewards">
      <h2>🏆 Nagrody</h2>
      <div class="modes">
        ${MODES.map(
          ({ mode, icon, name, line }) => html`
            <button class="button" aria-pressed=${mode === layout.rewardMode} @click=${() => choose(mode)}>
              <span>${icon} ${name}</span><small>${line}</small>
            </button>`,
        )}
      </div>
      <p class="small">${current?.[info] ?? PER_HIT}</p>
      <div class="reward-list">${buildRewardsGrid(layout)}</div>
    </section>`;
}
