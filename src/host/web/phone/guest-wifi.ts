/*
 * Keeps the guest network's name, password and security type in a form, saves them on the server
 * and shows the QR image that comes back. Edits, server messages and the computer lookup all go
 * through one function that replaces the network, sets the status and redraws, so the inputs
 * follow the closure state. An unsaved flag decides whether settings sent by the server may
 * replace what is in the form. The mount function returns a callback that scrolls to the card,
 * highlights it for a moment and focuses a field.
 */
import { html, nothing, render } from 'lit';
import { live } from 'lit/directives/live.js';
import { WIFI_TYPES, type WifiSettingsPayload, type WifiType } from '../../../core/common/joining.ts';
import type { Connection } from '../../../ui/web/connection.ts';

const TYPE_NAMES: Readonly<Record<WifiType, string>> = {
  WPA2: 'WPA2 / WPA3 (prawie każdy router)',
  WPA: 'WPA (starsze)',
  WEP: 'WEP (bardzo stare)',
  nopass: 'Sieć bez hasła',
};
const GLOW_MS = 2200;

interface Status {
  text: string;
  tone?: 'ok' | 'err';
}

/** Sieć dla gości, wpisana raz na wszystkie gry. Zwraca przejście do tej karty. */
export function mountGuestWifi(card: HTMLElement, connection: Connection): () => void {
  let network: WifiSettingsPayload = { ssid: '', password: '', type: 'WPA2' };
  let status: Status = { text: '' };
  // Set only by a successful save, so the picture stays that of the last saved network while the
  // fields are being edited.
  let qr: string | null = null;
  let passwordShown = false;
  /** Telefon łączy się po każdej drzemce, a niezapisana sieć ma ją przetrwać. */
  let unsaved = false;

  const field = (name: string) => card.querySelector<HTMLInputElement>(`[name="${name}"]`);

  // Leaving out next keeps the current status, so typing does not wipe a message. Passing {}
  // changes only the message.
  function change(fields: Partial<WifiSettingsPayload>, next: Status = status) {
    network = { ...network, ...fields };
    // An open network carries no password, so picking nopass empties it, and switching back to
    // WPA2 starts with a blank one. The spread above made a new object, so the previous one is not
    // altered.
    if (network.type === 'nopass') network.password = '';
    status = next;
    draw();
  }

  async function askComputer() {
    change({}, { text: 'Sprawdzam sieć komputera…' });
    try {
      const response = await fetch('/api/current-wifi-ssid', { cache: 'no-store' });
      // fetch rejects on network failure but not on an HTTP error such as 500, so the throw brings
      // both to the same catch message.
      if (!response.ok) throw new Error(`http ${response.status}`);
      const { ssid } = await response.json();
      if (!ssid) {
        const text = 'Nie udało się odczytać — wpisz nazwę ręcznie (komputer może być na kablu).';
        return change({}, { text, tone: 'err' });
      }
      // Raised before the redraw: a name taken from the computer is as unsaved as a typed one, and
      // a wifi_settings message must not replace it.
      unsaved = true;
      change({ ssid }, { text: `Komputer jest w sieci „${ssid}”. Dopisz hasło i zapisz.` });
      field('password')?.focus();
    } catch {
      change({}, { text: 'Nie udało się odczytać — wpisz nazwę ręcznie.', tone: 'err' });
    }
  }

  function save(event: Event) {
    event.preventDefault();
    // Klawiatura telefonu zasłania odpowiedź.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    // The result of send only chooses between the waiting text and the no-connection text. Success
    // is announced by wifi_settings_saved, and unsaved stays true until then.
    if (connection.send('wifi_settings_save', network)) change({}, { text: 'Zapisuję…' });
    else change({}, { text: 'Nie zapisano: brak połączenia z serwerem.', tone: 'err' });
  }

  connection.onConnect(() => connection.send('wifi_settings_get'));
  connection.on('wifi_settings', (saved: Partial<WifiSettingsPayload> | undefined) => {
    if (!saved || unsaved) return;
    const { ssid = '', password = '', type = 'WPA2' } = saved;
    const missing = !password && type !== 'nopass';
    const text = `Zapisana sieć: „${ssid}”.${missing ? ' Brakuje hasła.' : ''}`;
    // The saved network is announced only if it has a name and no status is showing yet. With ssid
    // "Sala", an empty password and WPA2, missing is true, so the text ends with the missing
    // password note and the tone is err. On a later reconnect the fields refresh but the message
    // already there stays.
    change({ ssid, password, type }, ssid && !status.text ? { text, tone: missing ? 'err' : 'ok' } : status);
  });
  connection.on('wifi_settings_saved', (result) => {
    // A refused save leaves unsaved and qr as they were, so the typed values survive the next
    // wifi_settings and can be sent again.
    if (!result?.ok) return change({}, { text: result?.error || 'Nie zapisano.', tone: 'err' });
    unsaved = false;
    qr = result.qr;
    const text = `✅ Zapisano „${result.ssid}”. Przycisk 1. Wi‑Fi w grach pokaże ten kod na TV.`;
    change({}, { text, tone: 'ok' });
  });

  const typed = (event: Event) => {
    const { name, value } = event.target as HTMLInputElement;
    unsaved = true;
    // The name attribute is used directly as the key in network, so the names in the form must
    // match the fields of WifiSettingsPayload. The listener sits on the form and catches bubbling
    // input events, from the select too.
    change({ [name]: value });
  };

  const draw = () =>
    render(
      html`
        <h2>📶 Wi‑Fi dla gości (kod QR)</h2>
        <p class="muted small">
          Wpisz sieć raz, a działa w każdej grze: przycisk <b>1. Wi‑Fi</b> w panelach gier pokazuje na TV kod, który łączy z nią telefon gościa.
        </p>
        <form @submit=${save} @input=${typed} autocomplete="off">
          <div class="field">
            <div class="beside">
              <label for="wifi-ssid">Nazwa sieci</label>
              <button type="button" class="button" title="Odczytaj sieć, w której jest komputer z programem" @click=${askComputer}>📍 z komputera</button>
            </div>
            <input
              id="wifi-ssid" name="ssid" placeholder="np. Sala_Weselna_5G" .value=${live(network.ssid)}
              autocomplete="off" autocapitalize="off" spellcheck="false"
            >
          </div>
          <div class="field">
            <label for="wifi-password">Hasło</label>
            <div class="beside">
              <input
                id="wifi-password" name="password" placeholder="hasło sieci" .value=${live(network.password)}
                type=${passwordShown ? 'text' : 'password'} ?disabled=${network.type === 'nopass'}
                autocomplete="off" autocapitalize="off" spellcheck="false"
              >
              <button
                type="button" class="button" aria-label="Pokaż hasło" aria-pressed=${passwordShown}
                @click=${() => {
                  passwordShown = !passwordShown;
                  draw();
                }}
              >👁</button>
            </div>
          </div>
          <label class="field">Zabezpieczenie
            <select name="type" .value=${live(network.type)}>
              ${WIFI_TYPES.map((type) => html`<option value=${type}>${TYPE_NAMES[type]}</option>`)}
            </select>
          </label>
          <button class="button main">💾 Zapisz sieć</button>
        </form>
        <p role="status" class=${status.tone ?? ''}>${status.text}</p>
        ${qr ? html`<img class="network-code" src=${qr} alt="Kod QR sieci" width="150" height="150">` : nothing}`,
      card,
    );

  draw();
  return () => {
    card.scrollIntoView({ behavior: 'smooth', block: 'start' });
    card.classList.add('glow');
    setTimeout(() => card.classList.remove('glow'), GLOW_MS);
    // With a known name the password is the likelier gap, so it gets the focus. preventScroll
    // keeps focusing from interfering with the smooth scroll started above.
    field(network.ssid ? 'password' : 'ssid')?.focus({ preventScroll: true });
  };
}
