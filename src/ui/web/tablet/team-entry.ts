/*
 * Builds the form a table uses to join a game and later to rename its team. Submitting stores the
 * trimmed name and sends it through the tap made by createJoin. The form closes when answered
 * hears that the entry counted, while refuse puts an error under the field. The caller renders
 * view and calls follow after each game state.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { LONGEST_TEAM_NAME, type TeamEntry } from '../../../core/common/teams.ts';
import { GUEST_NAME, memory } from '../memory.ts';
import type { Tap, TapOptions } from '../tap.ts';
import { forgetsNote } from './forgets.ts';
import { linkButton } from './team-tablet.ts';

export interface TeamEntryOptions {
  title: string;
  hint: string;
  placeholder?: string;
  /** Pod tym wpisem tablet pamięta nazwę swojej drużyny. */
  memoryKey: string;
  /** Drużyna gra pod tą nazwą także w innych grach. */
  namesGuest?: true;
  createJoin(options: TapOptions): Tap<TeamEntry>;
  redraw(): void;
}

/** Formularz, którym stolik dołącza do gry, a potem zmienia swoją nazwę; wygląd ma w `team-tablet.css`. */
export function createTeamEntry({
  title,
  hint,
  placeholder,
  memoryKey,
  namesGuest,
  createJoin,
  redraw,
}: TeamEntryOptions) {
  let open = false;
  let error = '';
  const joining = createJoin({ redraw, late: '', answered });
  const field = () => document.querySelector<HTMLInputElement>('#team-name');

  function answered(counted: boolean) {
    if (!counted) return;
    // Dropping comes first, so that the redraw inside show no longer sees a pending value and the
    // button loses its saving label.
    joining.drop();
    show(false);
  }

  function show(next: boolean) {
    open = next;
    error = '';
    redraw();
    // Focus works only if redraw has already put the field in the document; otherwise this does
    // nothing.
    if (next) field()?.focus();
  }

  function send(event: Event) {
    event.preventDefault();
    const name = field()?.value.trim() ?? '';
    // A name of spaces alone trims to nothing, so it sets the error and neither memory nor the
    // server gets it.
    error = name ? '' : 'Wpisz nazwę drużyny';
    if (name) {
      field()?.blur();
      memory.write(memoryKey, name);
      if (namesGuest) memory.write(GUEST_NAME, name);
      joining.tap({ name });
    }
    redraw();
  }

  return {
    get open() {
      return open;
    },
    show,
    /** Drużyna mówi, że to ona grała pod tą nazwą. */
    claim: (name: string) => joining.tap({ name, isBack: true }),
    follow: joining.follow,
    refuse(text: string) {
      // Without this the button would keep its saving label beside the error.
      joining.drop();
      error = text;
      redraw();
    },
    // The field starts with the team's current name, then the one stored under memoryKey, then the
    // guest's name. It is bound as an attribute, so a redraw doesn't overwrite text being typed.
    view: (team: { name: string } | null | undefined, canLeave: boolean): TemplateResult => html`
      <form class="team-form" novalidate @submit=${send}>
        <h1>${team ? 'Zmień nazwę drużyny' : title}</h1>
        <p class="note">${hint}</p>
        <label class="field">
          <input id="team-name" maxlength=${LONGEST_TEAM_NAME} placeholder=${placeholder ?? nothing} aria-label="Nazwa drużyny"
            autocomplete="off" enterkeyhint="go" value=${team?.name ?? (memory.read(memoryKey) || memory.read(GUEST_NAME))}>
        </label>
        <button type="submit" class="button main">${joining.value ? 'Zapisuję…' : team ? 'Zapisz' : 'Gramy!'}</button>
        <p class="alarm" role="alert">${error}</p>
        ${forgetsNote}
        ${canLeave ? linkButton('Wróć', () => show(false)) : nothing}
      </form>`,
  };
}
