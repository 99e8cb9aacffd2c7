/*
 * Holds the two screens for when there is nothing to play: one shown while the phone is returning
 * to the game, and a waiting screen that fits whatever the state is. The waiting screen has three
 * forms: the announcement that the game is about to start, QR codes for passing access on, or a
 * plain request to watch the main screen. The guest's own card closes each of them.
 */
import { html, nothing } from 'lit';
import type { PhoneQrCodesPayload } from '../../../../../core/common/joining.ts';
import { readableTitle } from '../../../common/title.ts';
import type { PhoneView } from '../phone.ts';
import { logo } from './logo.ts';
import { ownCard } from './own-card.ts';

/**
 * A code without an image leaves no empty frame behind, and an empty caption adds no small print.
 */
const code = (title: string, image: string | undefined, caption = '') =>
  image
    ? html`<figure><figcaption>${title}</figcaption><img src=${image} alt="Kod QR">${caption && html`<small>${caption}</small>`}</figure>`
    : nothing;

const passOn = (codes: PhoneQrCodesPayload | undefined) => html`
  <section class="card pass-on" id="qr-on-phones-waiting">
    <h2>📱 Przekaż dalej dostęp do gry</h2>
    <div>
      ${code('📶 WiFi', codes?.wifiQR?.qrCode, codes?.wifiSSID ?? '')}
      ${code('🎮 Gra (Wi‑Fi)', codes?.localGameQR?.qrCode)}
      ${code('🌐 Gra (sieć komórkowa)', codes?.tunnelQR?.qrCode)}
    </div>
  </section>`;

/**
 * One code is enough to show the section; those without an image are skipped inside it.
 */
const hasCodes = (codes: PhoneQrCodesPayload | undefined) =>
  Boolean(codes?.wifiQR || codes?.localGameQR || codes?.tunnelQR);

export const connectingView: PhoneView = {
  id: 'connecting-screen',
  fits: (_state, me) => me.returning,
  draw: () => html`<p class="state loading">Łączę z grą…</p>`,
};

/** Także wtedy, gdy stan nie ma dla telefonu żadnego ekranu. */
export const waitingView: PhoneView = {
  id: 'waiting-screen',
  // Since this accepts everything, a view tried after it would not get its turn.
  fits: () => true,
  draw({ showZarazZaczynamy, showQROnPhones, quizTitle }, me) {
    const starting = showZarazZaczynamy === true;
    // The starting announcement wins over the codes, even when the host has switched both on.
    const codes = showQROnPhones === true && !starting && hasCodes(me.phoneCodes);
    return html`
      ${logo}
      ${starting || me.quizTitle === 'Tramvela Quiz' ? nothing : html`<h1 id="intro-title">${me.quizTitle}</h1>`}
      ${codes ? passOn(me.phoneCodes) : nothing}
      ${
        starting
          ? html`<div class="starting"><b>ZARAZ ZACZYNAMY</b><b>${readableTitle(quizTitle ?? '')}</b></div>`
          : html`
            <div class="wait-for">
              ${codes ? nothing : html`<p class="icon">👥📺</p>`}
              <p id="waiting-text">Czekaj na rozpoczęcie zabawy!</p>
              <p class="muted">${codes ? 'Przekaż dalej dostęp do gry' : 'Obserwuj ekran główny'}</p>
            </div>`
      }
      ${ownCard('Twoje imię:', me)}`;
  },
};
