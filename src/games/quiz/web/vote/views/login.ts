/*
 * Runs the name form that already stands in the page instead of rendering one. Its elements are
 * looked up when the module loads, so the markup has to be there first. startLogin connects the
 * form to the phone object, which takes the name and holds the warning, and the view then copies
 * that warning and the joining state onto the elements.
 */
import { nothing } from 'lit';
import { memory } from '../../../../../ui/web/memory.ts';
import { guardWords } from '../inputs/guard-words.ts';
import type { Phone, PhoneView } from '../phone.ts';

const part = <T extends Element>(selector: string) =>
  document.querySelector(`#login-screen ${selector}`) as T;

const form = part<HTMLFormElement>('form');
const field = part<HTMLInputElement>('input');
const button = part<HTMLButtonElement>('button');
const warning = part<HTMLElement>('[role=alert]');

/**
 * Fills the field only while it is empty, so a name being typed is not overwritten.
 */
export function offerName(name: string): void {
  field.value ||= name;
}

export function askForName(offered = ''): void {
  field.value = offered;
  field.focus();
}

/** Ożywia pole, które stało w stronie od początku. */
export function startLogin(me: Phone): void {
  function submit() {
    form.classList.remove('sent');
    const name = field.value;
    me.join(name);
    // A warning set during join itself clears the rejected name; one that arrives later leaves the
    // text for the guest to correct.
    if (!me.warning) return;
    if (name.trim()) field.value = '';
    field.focus();
  }
  const forgets = memory.warning();
  if (forgets) {
    const note = document.createElement('p');
    note.className = 'note';
    note.textContent = forgets;
    form.append(note);
  }
  guardWords('NICK NIEDOSTĘPNY')(field);
  field.addEventListener('input', () => {
    me.warning = '';
    me.redraw();
  });
  form.onsubmit = (event) => {
    event.preventDefault();
    submit();
  };
  // The form can already be marked as sent before this handler exists, so that submission is
  // carried out now.
  if (form.classList.contains('sent')) submit();
}

export const loginView: PhoneView = {
  id: 'login-screen',
  // Joining keeps the form on screen whatever the state type, even when a nick is already set.
  fits: ({ type }, me) => (!me.playerNick && type !== 'THANKS') || me.joining,
  draw(_state, me) {
    warning.textContent = me.warning;
    warning.hidden = !me.warning;
    field.setAttribute('aria-invalid', String(Boolean(me.warning)));
    button.disabled = me.joining;
    // Safari gubi kliknięcie, pod którym napis zastąpiono nowym, choćby takim samym.
    const label = me.joining ? 'Dołączam…' : 'DOŁĄCZ DO GRY';
    if (button.textContent !== label) button.textContent = label;
    return nothing;
  },
};
