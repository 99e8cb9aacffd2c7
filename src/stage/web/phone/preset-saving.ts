import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { type FileTrip, NO_FILE, type SaveBasis } from '../../../core/common/file-marks.ts';
import { safeConfigName } from '../../../music/common/names.ts';
import { fieldValue } from '../../../ui/web/dom.ts';
import { selectField } from '../../../ui/web/editor/fields.ts';
import { onTrip, postJson } from '../../../ui/web/requests.ts';
import { foldPrezentacjaName, nameKey } from '../../common/presentation-names.ts';
import { fetchConfig, nameOptions } from '../files.ts';

export interface PresetSource {
  names(): readonly string[];
  activeName(): string;
  kind(): string;
  /** Kończy się, gdy serwer ma już to, co stoi na suwakach. */
  flush(): Promise<void> | undefined;
  load(name: string): void;
  saved(name: string): void;
  redraw(): void;
}

export interface PresetSaving {
  propose(name: string): void;
  view(): TemplateResult;
}

/** Zapis nastrojonego tła jako osobnej prezentacji. */
export function createPresetSaving(source: PresetSource): PresetSaving {
  let state = { typed: '', listed: '', question: '', busy: false, status: '', tone: '' };
  /** Plik, o który pyta `question`. */
  let inTheWay = NO_FILE;
  function change(fields: Partial<typeof state>) {
    state = { ...state, ...fields };
    source.redraw();
  }
  const presetName = () => (state.typed || state.listed).trim();
  const listedAs = (name: string) => {
    const key = foldPrezentacjaName(safeConfigName(name));
    return source.names().find((each) => foldPrezentacjaName(each) === key);
  };

  const mayReplace = (name: string) =>
    nameKey(name) === nameKey(source.activeName())
      ? `Preset „${name}” jest wczytany. Zapisać obecny stan i nadpisać ten preset?`
      : `Preset „${name}” już istnieje. Zapisać obecny stan pod tą nazwą i nadpisać go?`;

  async function save(basis: SaveBasis) {
    const asked = { name: presetName(), preset: source.kind() };
    if (!asked.name) return alert('Podaj nazwę presetu');
    change({ question: '', busy: true, status: '' });
    await source.flush();
    const trip: FileTrip = { basis };
    const reply = await onTrip(trip, () =>
      postJson<{ success?: true; name?: string; error?: string }>('/api/prezentacje/save-viz-preset', asked),
    ).catch(() => undefined);
    if (trip.stored?.conflict) {
      inTheWay = trip.stored.mark;
      return change({ busy: false, question: mayReplace(asked.name) });
    }
    if (!reply?.success)
      return change({
        busy: false,
        status: reply ? reply.error || 'Błąd zapisu' : 'Błąd sieci',
        tone: 'alarm',
      });
    const name = reply.name || asked.name;
    change({ busy: false, typed: name, listed: name, status: `Zapisano: ${name}`, tone: 'ok' });
    source.saved(name);
  }

  async function load() {
    const name = presetName();
    if (!name) return;
    // Serwer milczy, gdy pliku nie ma albo jest uszkodzony.
    if (!(await fetchConfig(name))) return change({ status: 'Nie znaleziono', tone: 'alarm' });
    source.load(listedAs(name) ?? name);
    change({ status: `Wczytano: ${name}`, tone: 'ok' });
  }

  const cancel = () => change({ question: '', status: 'Zapis anulowany', tone: 'muted' });
  const dialog = () => html`
    <div class="veil" role="dialog" aria-modal="true" aria-label="Nadpisać preset?">
      <section class="card">
        <p>${state.question}</p>
        <div class="row">
          <button type="button" class="button main" @click=${() => save({ mark: inTheWay, replaces: true })}>Zapisz</button>
          <button type="button" class="button" @click=${cancel}>Anuluj</button>
        </div>
      </section>
    </div>`;

  const view = () => html`
    <details class="fold" open>
      <summary>Zapisz</summary>
      ${selectField({
        label: 'Nazwa presetu',
        options: nameOptions('— Wybierz lub wpisz nową —', source.names()),
        value: state.listed,
        choose: (name) => change({ listed: name, typed: name }),
      })}
      <label class="field">
        <input aria-label="Nowa nazwa" placeholder="Nowa nazwa (np. Wesele aurora)" .value=${live(state.typed)}
          @input=${(event: Event) => change({ typed: fieldValue(event) })}>
      </label>
      <div class="row">
        <button type="button" class="button" ?disabled=${state.busy} @click=${() => save({ mark: NO_FILE })}>Zapisz</button>
        <button type="button" class="button" @click=${load}>Wczytaj</button>
      </div>
      <p role="status" class=${state.tone}>${state.status}</p>
    </details>
    ${state.question ? dialog() : nothing}`;

  return { propose: (name) => name && change({ typed: name, listed: listedAs(name) ?? '' }), view };
}
