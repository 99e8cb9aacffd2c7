import { html } from 'lit';
import type { Phone, PhoneView } from './phone.ts';

/** Doczytany plik ekranu: `open` raz podpina jego zdarzenia i oddaje rysowanie. */
export interface LateScreen {
  open(me: Phone): PhoneView['draw'];
}

/** Ekran, którego większość quizów nie ma: telefon pobiera go dopiero, gdy przyjdzie na niego pora. */
export function lateView(view: Omit<PhoneView, 'draw'>, load: () => Promise<LateScreen>): PhoneView {
  let draw: PhoneView['draw'] | undefined;
  let asked = false;
  let failed = false;

  async function fetchScreen(me: Phone) {
    asked = true;
    try {
      draw = (await load()).open(me);
      // To, co gra wysłała w czasie pobierania, ominęło ten telefon.
      me.connection.send('request_state');
    } catch (error) {
      console.error('Ekran się nie wczytał:', error);
      failed = true;
    }
    me.redraw();
  }

  return {
    ...view,
    draw(state, me) {
      if (draw) return draw(state, me);
      if (!asked) void fetchScreen(me);
      // Przeglądarka pamięta nieudane pobranie, dopóki strona nie ruszy od nowa.
      return failed
        ? html`
          <div class="state offline">
            <h2>Gra się nie wczytała</h2>
            <button class="button main" @click=${() => location.reload()}>Wczytaj ponownie</button>
          </div>`
        : html`<p class="state loading">Wczytuję grę…</p>`;
    },
  };
}
