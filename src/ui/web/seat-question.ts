import { html, nothing, type TemplateResult } from 'lit';
import '../../core/common/seats.ts';
import type { Connection } from './connection.ts';

export interface SeatQuestion {
  /** Imię, pod którym ktoś już grał. */
  name: string;
  isTeam?: boolean;
  answer(isMe: boolean): void;
}

/** Stoi w miejscu formularza, gdy gość podał imię nieobecnego: wrócił z innego telefonu albo ma imiennika. */
export const seatQuestion = ({ name, isTeam, answer }: SeatQuestion): TemplateResult => html`
  <div class="seat-question">
    <h1 class="who">„${name}” już gra. ${isTeam ? 'To Wy?' : 'To Ty?'}</h1>
    <p class="note">${
      isTeam
        ? 'Drużyna o tej nazwie dołączyła wcześniej z innego tabletu albo innej przeglądarki.'
        : 'Ktoś o tym imieniu dołączył wcześniej z innego telefonu albo innej przeglądarki.'
    }</p>
    <button type="button" class="button" @click=${() => answer(true)}>${isTeam ? 'Tak, to my' : 'Tak, to ja'}</button>
    <button type="button" class="button" @click=${() => answer(false)}>${isTeam ? 'Nie, zmienimy nazwę' : 'Nie, dodam inicjał'}</button>
  </div>`;

export interface SeatQuestionOptions {
  connection: Connection;
  isTeam?: true;
  /** Gość powiedział, że to on: strona zapisuje go jeszcze raz, z `isBack`. */
  claim(name: string): void;
  redraw(): void;
}

/** Pytanie serwera o to, czy to ten sam gość, na stronie z formularzem zapisu. */
export function createSeatQuestion({ connection, isTeam, claim, redraw }: SeatQuestionOptions) {
  let name = '';
  connection.on('nick_taken', ({ nick }) => {
    name = nick;
    redraw();
  });
  function answer(isMe: boolean) {
    if (isMe) claim(name);
    name = '';
    redraw();
    if (!isMe) document.querySelector<HTMLInputElement>('.field input')?.focus();
  }
  return {
    /** Formularz ma wtedy zniknąć. */
    get stands() {
      return name !== '';
    },
    view: () => (name ? seatQuestion({ name, isTeam, answer }) : nothing),
    drop() {
      name = '';
    },
  };
}
