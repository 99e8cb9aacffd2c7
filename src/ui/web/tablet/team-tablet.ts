import { html, nothing, type TemplateResult } from 'lit';
import { LONGEST_TEAM_NAME, type TableTeam } from '../../../core/common/teams.ts';
import { forgetsNote } from './forgets.ts';

/** Części wspólne tabletów, na których gra drużyna; wygląd mają w `team-tablet.css`. */

export interface TeamForm {
  title: string;
  hint: string;
  placeholder?: string;
  /** Czym pole jest wypełnione na początku. */
  name: string;
  button: string;
  error: string;
  send(name: string): void;
  back?(): void;
}

export const teamNameField = () => document.querySelector<HTMLInputElement>('#team-name');

export const linkButton = (label: string, press: () => void): TemplateResult =>
  html`<button type="button" class="button quiet" @click=${press}>${label}</button>`;

export function teamForm({
  title,
  hint,
  placeholder,
  name,
  button,
  error,
  send,
  back,
}: TeamForm): TemplateResult {
  function submit(event: Event) {
    event.preventDefault();
    const typed = teamNameField()?.value.trim() ?? '';
    if (typed) teamNameField()?.blur();
    send(typed);
  }
  return html`
    <form class="team-form" novalidate @submit=${submit}>
      <h1>${title}</h1>
      <p class="note">${hint}</p>
      <label class="field">
        <input id="team-name" maxlength=${LONGEST_TEAM_NAME} placeholder=${placeholder ?? nothing} aria-label="Nazwa drużyny"
          autocomplete="off" enterkeyhint="go" value=${name}>
      </label>
      <button type="submit" class="button main">${button}</button>
      <p class="alarm" role="alert">${error}</p>
      ${forgetsNote}
      ${back ? linkButton('Wróć', back) : nothing}
    </form>`;
}

export const teamCorner = ({ name, color, score }: Omit<TableTeam, 'tokens'>): TemplateResult =>
  html`<p class="corner"><b style="color: ${color}">${name}</b><small>${score} pkt</small></p>`;

export const offlineBanner = (connected: boolean): TemplateResult =>
  html`<p class="banner" ?hidden=${connected}>Brak połączenia — łączę ponownie…</p>`;
