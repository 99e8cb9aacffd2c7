/*
 * Lets the host choose a presentation as the background behind quiz questions and set its
 * visibility. bindQuizBgViz subscribes to the connection and returns a function that draws the
 * view from three shared variables: names, setting and dragged. Server messages and the host's own
 * changes both end in setting, followed by redraw. Bind once and call the returned function for
 * each draw, because binding again adds another set of listeners.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { noBgViz } from '../../../games/quiz/common/bg-viz.ts';
import type { QuizBgViz } from '../../../games/quiz/common/state.ts';
import {
  BACKGROUND_KINDS,
  type PresentationConfig,
  slideAt,
  vizPresetOf,
} from '../../../stage/common/presentation.ts';
import { bgGpuLabel } from '../../../stage/common/presentation-names.ts';
import type { Connection } from '../../../ui/web/connection.ts';
import { fieldValue } from '../../../ui/web/dom.ts';
import { selectField } from '../../../ui/web/editor/fields.ts';
import { unlessInHand } from '../../../ui/web/field-in-hand.ts';
import { getJson } from '../../../ui/web/requests.ts';

/** Karta, w której wybiera się prezentację na tło quizu. Oddaje swój widok. */
export function bindQuizBgViz(connection: Connection, redraw: () => void): () => TemplateResult {
  let names: string[] = [];
  let setting = noBgViz();
  /** Suwak w ręku; serwer dowie się o nim po puszczeniu. */
  let dragged: number | undefined;

  // The second argument of then handles a failed request: the old names stay and the view is still
  // redrawn.
  const readNames = () =>
    getJson<{ list?: string[] }>('/api/prezentacje/list').then(({ list = [] }) => {
      names = list;
      redraw();
    }, redraw);
  connection.onConnect(readNames);
  connection.on('update_state', ({ quizBgViz }) => {
    // A state without quizBgViz leaves the known setting alone.
    setting = quizBgViz ?? setting;
    redraw();
  });

  function send(patch: Partial<QuizBgViz>) {
    // The local copy changes only if send reports success; otherwise the redraw shows the last
    // known setting. Clearing dragged in both cases lets the slider follow the setting again.
    if (connection.send('quiz_set_bg_viz', patch)) setting = { ...setting, ...patch };
    dragged = undefined;
    redraw();
  }

  /** Pierwsza na liście bywa miernik albo zegar, a ten zasłoniłby pytanie. */
  async function firstBackground(): Promise<string> {
    // Configs are fetched one at a time in list order, so nothing more is loaded after the first
    // match. A failed fetch gives undefined instead of rejecting the whole search.
    for (const name of names) {
      const address = `/api/prezentacje/config?name=${encodeURIComponent(name)}`;
      const config = await getJson<PresentationConfig>(address).catch(() => undefined);
      if (BACKGROUND_KINDS.includes(vizPresetOf(slideAt(config, 0)))) return name;
    }
    return '';
  }

  async function toggle() {
    const enabled = !setting.enabled;
    // Panel stoi w telefonie cały wieczór, a prezentacje przybywają.
    if (enabled) void readNames();
    // A name is sought only when switching on with none chosen, so an earlier choice survives
    // switching off and on.
    send(enabled && !setting.name ? { enabled, name: await firstBackground() } : { enabled });
  }

  function drag(event: Event) {
    dragged = Number(fieldValue(event));
    redraw();
  }

  function controls({ name, visibility }: QuizBgViz) {
    // A chosen presentation missing from the list, for instance before the names arrive, is added
    // so that the select has an option for it.
    const listed = !name || names.includes(name) ? names : [...names, name];
    const options = listed.map((each): [string, string] => [each, bgGpuLabel(each)]);
    return html`
      ${selectField({ label: 'Tło', options: [['', '— wybierz prezentację —'], ...options], value: name, choose: (name) => send({ name }) })}
      <label class="visibility">Widoczność
        <input
          type="range" min="0" max="100" .value=${unlessInHand(dragged ?? visibility)} @input=${drag}
          @change=${(event: Event) => send({ visibility: Number(fieldValue(event)) })}>
        <b class="figure">${dragged ?? visibility}%</b>
      </label>
      <p class="muted">Lista z Prezentacji (Milkdrop, Deruzede, Delikatne tło…). Mniejsza widoczność = ciemniejsze tło, czytelniejsze pytania. Wybór zapamiętywany.</p>`;
  }

  // live compares with the checkbox itself. A click ticks it before setting changes, so after a
  // failed send a plain binding would see false twice and leave it ticked.
  return () => html`
    <section class="tv-background">
      <label><input type="checkbox" .checked=${live(setting.enabled)} @change=${toggle}>🌈 Tło TV za pytaniami</label>
      ${setting.enabled ? controls(setting) : nothing}
    </section>`;
}
