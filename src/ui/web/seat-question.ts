import { html, type TemplateResult } from 'lit';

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
