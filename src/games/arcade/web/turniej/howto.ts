import { html, type TemplateResult } from 'lit';
import { classMap } from 'lit/directives/class-map.js';
import { tiedWords } from '../../../../ui/common/tied-words.ts';
import type { Button } from '../../common/kit/pads.ts';
import type { RetroTournamentPayload } from '../../common/tournament/record.ts';
import { type Control, roundMeta } from '../../common/tournament/rounds.ts';
import { NAME_OF, type Team } from '../../common/tournament/teams.ts';
import type { Demo } from './demo.ts';
import { countView, roundNumber } from './overlays.ts';

const POOL_TXT = 'Wygrany rundy bierze 60–100 z 100 pkt turnieju · remis 50:50';
const KEY_OF: Record<string, Button> = { '↑': 'up', '↓': 'down', '←': 'left', '→': 'right', X: 'fire' };
const LONG_TITLE = 15;
const LONG_CAPTION = 50;

const keysOf = ([icon]: Control) => [...icon].flatMap((sign) => KEY_OF[sign] ?? []);

function controlsView(controls: readonly Control[], { pressed }: Demo) {
  const used = controls.flatMap(keysOf);
  const padKey = ([sign, key]: [string, Button]) =>
    html`<b class=${classMap({ [key]: true, used: used.includes(key), lit: pressed[key] })}>${sign}</b>`;
  const legendRow = (control: Control) => html`
    <li class=${classMap({ lit: keysOf(control).some((key) => pressed[key]) })}>
      <kbd class=${control[0] === 'X' ? 'fire' : ''}>${control[0]}</kbd>${tiedWords(control[1])}
    </li>`;
  return html`
    <aside class="controls">
      <h2>STEROWANIE</h2>
      <div class="pad">${Object.entries(KEY_OF).map(padKey)}</div>
      <ul>${controls.map(legendRow)}</ul>
    </aside>`;
}

export function howtoView(state: RetroTournamentPayload, demo: Demo, count: number): TemplateResult {
  const { title, goal, controls } = roundMeta(state.roundId);
  const badge = (team: Team) =>
    state.ready[team]
      ? html`<p class="mark ready">✓ ${NAME_OF[team]} gotowi</p>`
      : html`<p class="mark waiting ${team}">${NAME_OF[team]}: X = gotowi</p>`;
  return html`
    <section class="overlay howto">
      <header>
        <p class="round">${roundNumber(state)}</p>
        <h1 class=${title.length > LONG_TITLE ? 'long' : ''}>${title}</h1>
        <p class="how">Jak grać</p>
      </header>
      <div class="cabinet">
        <div class="glass">
          ${demo.element}
          <div class="strip">
            <p class="live">POKAZ GRY</p>
            <p class="caption ${demo.caption.length > LONG_CAPTION ? 'long' : ''}">${demo.caption}</p>
          </div>
        </div>
        ${controlsView(controls, demo)}
      </div>
      <div class="goal"><b>CEL</b><p>${goal}<small>${POOL_TXT}</small></p></div>
      <footer>${badge('blue')}<div>${countView(count)}</div>${badge('red')}</footer>
    </section>`;
}
