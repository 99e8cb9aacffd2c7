/*
 * Builds the panel card that controls the booth show on TV: display times, transitions, content
 * filters and clearing of the stored photos. Server state arrives through a refresh on connect and
 * through socket events, and apply passes its settings to the form. Edits gather in form.draft and
 * leave the phone only when the user applies them. draw renders the whole card from that form.
 */
import './cards.css';
import { html, render } from 'lit';
import { live } from 'lit/directives/live.js';
import { counted, countedFiles } from '../../../core/common/polish.ts';
import type { PhoneTools } from '../../../host/web/phone/rooms.ts';
import { alertOnFailure, postChecked } from '../../../ui/web/requests.ts';
import { cardButton } from '../../../ui/web/show-card.ts';
import type { BoothLiveState } from '../../common/booth.ts';
import { type BoothContentFilters, DEFAULT_DISPLAY_SETTINGS, type Morph } from '../../common/settings.ts';
import { createSettingsForm, TRANSITION_NAMES } from './settings-form.ts';

const API = '/api/booth-live';

/**
 * The Record type makes the compiler demand a label for each Morph value, so a new one cannot be
 * left without a name.
 */
const MORPH_NAMES: Record<Morph, string> = {
  'blur-scale': 'Rozmycie + zoom',
  crossfade: 'Crossfade',
  zoom: 'Zoom',
};

/**
 * Pairs of flag and label, shown in this order. The type checks that a flag exists but not that
 * the list is complete, so a new filter needs its own row here.
 */
const FILTERS: [keyof BoothContentFilters, string][] = [
  ['classicPhoto', 'Klasyczne — zdjęcia z fotobudki'],
  ['classicTemplate', 'Klasyczne — szablon wydruku'],
  ['aiPhoto', 'AI — zdjęcie (oryginał)'],
  ['aiResult', 'AI — wynik'],
  ['aiTemplate', 'AI — szablon wydruku'],
];

const SURE_TO_CLEAR = `Wyczyścić WSZYSTKIE zdjęcia Tramvela Booth z dysku serwera?

• Usunięte zostaną pliki JPEG i lista slajdów
• Zdjęcia z poprzedniej duvadoy nie wrócą po ponownym włączeniu Booth
• Bez czyszczenia cache sam wygasa po 24 h

Tej operacji nie można cofnąć.`;

export function mountBoothCard(card: HTMLElement, { connection, shows }: PhoneTools): void {
  // Starts from the defaults so the card can be drawn before the server has answered.
  const form = createSettingsForm(DEFAULT_DISPLAY_SETTINGS);
  const booth = shows.add<BoothLiveState>({
    mode: 'booth-live',
    name: 'Tramvela Booth',
    api: API,
    startBody: { slideSec: 5 },
    replaces: ['guest-photos'],
    apply({ displaySettings }) {
      form.follow(displaySettings);
      draw();
    },
  });

  async function saveSettings() {
    const { displaySettings } = await postChecked<BoothLiveState>(
      `${API}/settings`,
      form.draft,
      'Zapis failed',
    );
    // The form takes the settings from the reply and not the ones it sent, so a value changed by
    // the server shows up at once.
    form.fill(displaySettings);
    // Sends the same returned settings over the socket; if the POST throws, neither the form nor
    // this step is reached.
    connection.send('booth_live_update_settings', displaySettings);
    draw();
  }

  async function clear() {
    // Declining ends here, before anything is sent to the server.
    if (!confirm(SURE_TO_CLEAR)) return;
    type Cleared = { slidesRemoved: number; filesRemoved: number; wasActive: boolean };
    const { slidesRemoved, filesRemoved, wasActive } = await booth.command<Cleared>(
      'clear',
      undefined,
      'Clear failed',
    );
    // The TV is left only after the clear has succeeded and only if the reply says the show was
    // running, so a failed clear leaves the screen as it was.
    if (wasActive) shows.leaveTv('booth-live');
    // Polish needs three noun forms for counting, as in 1 slajd, 2 slajdy, 5 slajdów, which is why
    // counted gets all of them.
    alert(
      `Wyczyszczono Booth: ${counted(slidesRemoved, 'slajd', 'slajdy', 'slajdów')}, ${countedFiles(filesRemoved)} z dysku.`,
    );
  }

  function filter([flag, label]: (typeof FILTERS)[number]) {
    const tick = ({ target }: Event) => {
      // Changes just the draft; the checkbox already shows its new state, so no redraw is needed.
      form.draft.contentFilters[flag] = (target as HTMLInputElement).checked;
    };
    // live compares with the checkbox as it is now, not with the last rendered value. If the flag
    // was drawn as false, the user ticks the box and server state then puts the draft back to
    // false, a plain binding would see false twice and leave the tick in place.
    return html`<label class="tick"><input type="checkbox" .checked=${live(form.draft.contentFilters[flag])} @change=${tick}>${label}</label>`;
  }

  function draw() {
    const view = html`
      <div class="show-card">
        <p class="muted small">Pierwsze zdjęcie (wynik AI) zostaje na ekranie do czasu pojawienia się kolejnego — wtedy startuje pełna prezentacja.</p>
        <section>
          <h2>Klasyczna fotobudka</h2>
          <div class="pair">
            ${form.seconds('Czas zdjęcia', 'classicSec')}
            ${form.choice('Przejście', 'classicTransition', TRANSITION_NAMES)}
          </div>
        </section>
        <section>
          <h2>Tryb AI (para zdjęć)</h2>
          <div class="pair">
            ${form.seconds('Czas oryginału', 'aiRawSec')}
            ${form.seconds('Czas transformacji', 'aiMorphSec')}
          </div>
          ${form.choice('Rodzaj transformacji', 'aiMorphType', MORPH_NAMES)}
          ${form.seconds('Czas wyniku AI', 'aiResultSec')}
        </section>
        <section>
          <h2>Co pokazywać na TV</h2>
          <p class="muted small">Odznacz typy, których nie chcesz na telewizorze. Zmiana działa od razu po „Zastosuj”.</p>
          <div>${FILTERS.map(filter)}</div>
        </section>
        <section>
          <h2>Między zdjęciami</h2>
          <div class="pair">
            ${form.seconds('Czas przejścia', 'betweenSec')}
            ${form.choice('Rodzaj przejścia', 'betweenTransition', TRANSITION_NAMES)}
          </div>
          ${cardButton('Zastosuj', () => alertOnFailure('Booth — ustawienia: ', saveSettings))}
        </section>
        <section title="Usuń zdjęcia Booth z dysku serwera">
          ${cardButton('🗑️ Wyczyść Booth', () => alertOnFailure('Nie udało się wyczyścić cache Booth: ', clear), 'danger')}
        </section>
      </div>`;
    render(view, card);
  }

  connection.onConnect(booth.refresh);
  connection.on('booth_live_state', booth.sync);
  // Shows the card with default settings straight away, without waiting for the connection.
  draw();
}
