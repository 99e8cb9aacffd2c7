/*
 * Supplies the pieces from which host panels for team games are drawn. The templates keep no state
 * and pass clicks to the callbacks they are given. createMessageLine is the exception: it holds a
 * text and a timer, and asks for a redraw whenever say runs.
 */
import './team-panel.css';
import { html, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import type { TableTeam } from '../../core/common/teams.ts';
import { askFirst } from './ask-first.ts';
import { inPhonePanel } from './host-frame.ts';

/** Części wspólne pilotów gier, w których drużyny siedzą przy tabletach. */

export const panelHead = (title: string, connected: boolean): TemplateResult => html`
  <p class="banner" ?hidden=${connected}>Brak połączenia z grą — łączę…</p>
  <header class="facts" ?hidden=${inPhonePanel}><h1>${title}</h1><a href="/admin-pwa.html">← Admin PWA</a></header>`;

export const panelButton = (label: string, press: () => unknown, title = ''): TemplateResult =>
  html`<button type="button" class="button" title=${title} @click=${press}>${label}</button>`;

/**
 * live compares with the box's real state. If a click ticks it but on stays false, the next render
 * unticks it; a plain binding would see false again and leave the tick.
 */
export const tickBox = (label: string, on: boolean, change: (on: boolean) => unknown): TemplateResult => html`
  <label class="tick">
    <input type="checkbox" .checked=${live(on)} @change=${({ target }: Event) => change((target as HTMLInputElement).checked)}>
    <span>${label}</span>
  </label>`;

/**
 * The step buttons pass only a direction, -1 or 1, so the size of the step belongs to the caller.
 * Removal is wrapped in askFirst with its question.
 */
export function teamRow(
  { name, color, score }: Omit<TableTeam, 'tokens'>,
  status: { text: string; look?: string },
  actions: { score(direction: 1 | -1): unknown; remove(): unknown },
): TemplateResult {
  return html`
    <li class="slim-row">
      <i class="dot" style="background: ${color}"></i>
      <span class="grow"><b>${name}</b><small class=${status.look ?? 'muted'}>${status.text}</small></span>
      <button type="button" class="button step" data-step title="Odejmij punkty" @click=${() => actions.score(-1)}>−</button>
      <output class="figure">${score}</output>
      <button type="button" class="button step" data-step title="Dodaj punkty" @click=${() => actions.score(1)}>+</button>
      <button type="button" class="button quiet" title="Usuń drużynę" @click=${askFirst('Usunąć tę drużynę razem z punktami?', actions.remove)}>×</button>
    </li>`;
}

/** Odmowa serwera: stoi nad pulpitem, gdziekolwiek panel jest przewinięty, i sama znika. */
export function createMessageLine(shownMs: number, redraw: () => void) {
  let message = '';
  let timer: ReturnType<typeof setTimeout> | undefined;
  function say(text: string) {
    message = text;
    // Without this, a message that replaces another after 4 of 5 seconds would vanish one second
    // later.
    clearTimeout(timer);
    // The timer calls say with no text, which hides the line and starts no further timer.
    if (text) timer = setTimeout(say, shownMs, '');
    redraw();
  }
  return { say, view: () => html`<p class="message-line" role="alert" ?hidden=${!message}>${message}</p>` };
}
