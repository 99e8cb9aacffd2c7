/*
 * Builds the dialogs of the song vote: confirming the three picks, asking about an own proposal
 * and typing it in. All three go through sheet, which lays out the heading, the body and a pair of
 * choices. No state is kept here: callers pass in the callbacks and the problem text, and typed
 * text stays in the inputs until typedProposal reads it.
 */
import { html, type TemplateResult } from 'lit';
import { byId } from '../../../ui/web/dom.ts';
import { ARTIST_LENGTH, type Proposal, TITLE_LENGTH } from '../../common/vote/state.ts';

type Choice = [label: string, press: () => unknown];

/**
 * The refusing button is type="button" and only runs onNo. The other has no type, so it submits
 * the form, and pressing Enter in a field runs the same onYes.
 */
const sheet = (heading: string, text: string, body: unknown, [no, onNo]: Choice, [yes, onYes]: Choice) => {
  function submit(event: Event) {
    // Without this the browser would submit the form itself and leave the page.
    event.preventDefault();
    onYes();
  }
  return html`
    <div class="veil">
      <form class="card" role="dialog" aria-modal="true" aria-label=${heading} @submit=${submit}>
        <h2>${heading}</h2>
        <p class="muted">${text}</p>
        ${body}
        <div class="choices">
          <button type="button" class="button" @click=${onNo}>${no}</button>
          <button class="button main">${yes}</button>
        </div>
      </form>
    </div>`;
};

/**
 * An empty problem keeps the paragraph in place but hidden.
 */
const problemLine = (problem: string) =>
  html`<p class="alarm" role="alert" ?hidden=${!problem}>${problem}</p>`;

export const songLines = ({ title, artist }: Proposal): TemplateResult =>
  html`<span class="song"><b>${title}</b>${artist}</span>`;

export const confirmationSheet = (
  picks: readonly Proposal[],
  problem: string,
  change: () => void,
  go: () => void,
) =>
  sheet(
    'Wysłać te 3 propozycje?',
    'Zaznaczyłeś trzy przeboje. Potwierdź, żeby oddać głos.',
    html`<ol class="picks">${picks.map((pick) => html`<li>${songLines(pick)}</li>`)}</ol>${problemLine(problem)}`,
    ['Zmień', change],
    ['Wyślij', go],
  );

export const questionSheet = (skip: () => unknown, propose: () => void) =>
  sheet(
    'Dodać własną propozycję?',
    'Możesz dopisać 1 utwór spoza listy albo pominąć ten krok.',
    '',
    ['Nie, dziękuję', skip],
    ['Tak', propose],
  );

/**
 * Needs the input to be on the page. Text made only of spaces comes back empty.
 */
const typed = (id: string) => byId<HTMLInputElement>(id).value.trim();
export const typedProposal = (): Proposal => ({ title: typed('title'), artist: typed('artist') });

export function proposalSheet(
  { title, artist }: Proposal,
  problem: string,
  skip: () => unknown,
  send: (proposal: Proposal) => unknown,
) {
  // .value sets the live property. An attribute would change only the default, which a field
  // ignores once someone has typed in it.
  const fields = html`
    <label class="field"><input id="title" placeholder="Tytuł" maxlength=${TITLE_LENGTH} autocomplete="off" .value=${title}></label>
    <label class="field"><input id="artist" placeholder="Wykonawca" maxlength=${ARTIST_LENGTH} autocomplete="off" .value=${artist}></label>
    ${problemLine(problem)}`;
  // The fields are read when the form is submitted, not when it is drawn, so send receives what
  // was typed since.
  return sheet(
    'Twoja propozycja',
    'Wpisz tytuł i wykonawcę, potem wyślij.',
    fields,
    ['Pomiń', skip],
    ['Wyślij', () => send(typedProposal())],
  );
}
