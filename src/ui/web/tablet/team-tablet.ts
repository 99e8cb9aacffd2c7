/*
 * Small templates for a button, a team's name with its score and a connection banner, drawn from
 * their arguments alone.
 */
import { html, type TemplateResult } from 'lit';
import type { TableTeam } from '../../../core/common/teams.ts';

/** Części wspólne tabletów, na których gra drużyna; wygląd mają w `team-tablet.css`. */

export const linkButton = (label: string, press: () => void): TemplateResult =>
  html`<button type="button" class="button quiet" @click=${press}>${label}</button>`;

export const teamCorner = ({ name, color, score }: Omit<TableTeam, 'tokens'>): TemplateResult =>
  html`<p class="corner"><b style="color: ${color}">${name}</b><small>${score} pkt</small></p>`;

/**
 * The banner is always rendered and only hidden while connected, so its place in the template
 * stays fixed.
 */
export const offlineBanner = (connected: boolean): TemplateResult =>
  html`<p class="banner" ?hidden=${connected}>Brak połączenia — łączę ponownie…</p>`;
