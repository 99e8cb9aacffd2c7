/*
 * Covers the page with a dialog about pairing, whose wording depends on whether the stored key was
 * wrong or absent, and calls back once the button is pressed.
 */
import './pairing-notice.css';
import { html, render } from 'lit';

const WRONG_KEY =
  'Ten telefon ma zapisany klucz, ale nie pasuje on do uruchomionego programu (np. inny komputer albo serwer testowy). Zeskanuj kod jeszcze raz.';
const NO_KEY =
  'Ten telefon nie ma jeszcze klucza. Skanuj kod aparatem Chrome (ikona aparatu w pasku adresu) — niektóre aplikacje do QR otwierają link we własnym okienku i klucz nie trafia do Chrome.';

export function showNotice(wrongKey: boolean, closed: () => void): void {
  const layer = document.createElement('div');
  layer.className = 'veil pairing-notice';
  // The layer goes first, so the callback already runs on a page without it.
  const close = () => {
    layer.remove();
    closed();
  };
  render(
    html`
      <section class="card" role="alertdialog" aria-labelledby="pairing-title">
        <p class="lock" aria-hidden="true">🔒</p>
        <h2 id="pairing-title">Sparuj ten telefon z programem</h2>
        <p>Dla bezpieczeństwa polecenia prowadzącego działają tylko z telefonu sparowanego z komputerem — goście w tej samej sieci nie mogą sterować grą.</p>
        <p>Na komputerze: ekran startowy → <b>„📱 Panel na telefonie”</b> → zeskanuj kod tym telefonem. Wystarczy raz (po zmianie sieci — ponownie).</p>
        <p class="wait">${wrongKey ? WRONG_KEY : NO_KEY}</p>
        <button type="button" class="button main" @click=${close}>Rozumiem</button>
      </section>`,
    layer,
  );
  document.body.append(layer);
  layer.scrollTop = 0;
  // Focus comes after the append, because an element outside the document can't take it.
  // `preventScroll` keeps the layer at the top, where the line before put it.
  layer.querySelector('button')?.focus({ preventScroll: true });
}
