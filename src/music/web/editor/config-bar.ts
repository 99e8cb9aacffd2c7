import { html, nothing } from 'lit';
import { live } from 'lit/directives/live.js';
import type { FileTrip } from '../../../core/common/file-marks.ts';
import { fieldValue } from '../../../ui/web/dom.ts';
import { createEditorDocument } from '../../../ui/web/editor/document.ts';
import { sayOnFailure } from '../../../ui/web/editor/status.ts';
import { onTrip, sendAsCopy } from '../../../ui/web/requests.ts';
import { cleanConfigName, DEFAULT_NAME, safeConfigName } from '../../common/names.ts';
import { ask } from '../ask.ts';
import { button, createLoading } from './page.ts';

/** Tak nazywa się na stronie to, czego jeszcze nikt nie zapisał. */
export const NEW_NAME = 'nowy';

interface Options<Content> {
  api: string;
  content(): Content;
  show(content: Content): void;
  /** Treść z odpowiedzi serwera; `exists` mówi, czy taki plik jest na jego liście. */
  read(config: unknown, exists: boolean): Content;
  /** To, co idzie do serwera, gdy nie jest tym samym co treść. */
  sent?(content: Content): object;
  redraw(): void;
}

interface Bar {
  label: string;
  menuTitle: string;
  menu: Record<string, () => unknown>;
  choose(name: string): unknown;
  namePlaceholder: string;
  saveAs(typed: string): unknown;
}

/** Nazwane pliki jednej gry, zestawy albo listy: ich spis, otwarty plik i pasek nad edytorem. */
export function createConfigBar<Content extends object>(options: Options<Content>) {
  const { api, content, show, read, sent = (same) => same, redraw } = options;
  const loading = createLoading(redraw);
  let names: string[] = [];
  let wanted = DEFAULT_NAME;
  /** Tekst w polu „Zapisz jako…”; bez niego pole jest zamknięte. */
  let typedName: string | undefined;
  let proposedName = '';

  const addressOf = (name: string) => `${api}/config?name=${encodeURIComponent(name)}`;
  const file = createEditorDocument<Content>({
    content,
    show,
    load: async (name) =>
      read((await ask<{ config: unknown }>('GET', addressOf(name))).config, names.includes(name)),
    async save(name, saved) {
      // „Hity 90+” z pola „Zapisz jako…” to ten sam plik co otwarte „Hity 90”.
      if (cleanConfigName(typedName) === name) sendAsCopy();
      await ask('POST', `${api}/config`, { config: sent(saved), name });
      names = [...new Set([...names, name])].sort();
    },
  });
  const currentName = () => (loading.isDone ? (file.name ?? NEW_NAME) : wanted);

  async function loadConfigList(): Promise<string> {
    const reply = await ask<{ configs: string[]; current: string }>('GET', `${api}/configs`);
    names = reply.configs;
    return reply.current;
  }

  /** Porzuca to, co jest na stronie, bez pytania; bez nazwy otwiera plik używany ostatnio. */
  function loadConfigByName(name?: string): Promise<void> {
    file.replace(content());
    typedName = undefined;
    wanted = name ?? wanted;
    return loading.start(async () => {
      const current = await loadConfigList();
      wanted = name ?? current;
      await file.open(wanted);
    });
  }

  function setTypedName(name: string | undefined) {
    typedName = name;
    redraw();
  }

  /** Złote „Zapisz” po wpisaniu nazwy ma ją wziąć, a nie zapisać pod starą ani zaproponować inną. */
  function saveTyped(): boolean {
    const isUntouched = file.name !== undefined && typedName === proposedName;
    if (typedName === undefined || isUntouched) return false;
    document.querySelector<HTMLFormElement>('.save-as')?.requestSubmit();
    return true;
  }

  function nameField({ namePlaceholder, saveAs }: Bar) {
    const submit = (event: Event) => {
      event.preventDefault();
      void saveAs(typedName ?? '');
    };
    return html`
      <form class="line save-as" @submit=${submit}>
        <input placeholder=${namePlaceholder} aria-label=${namePlaceholder} .value=${live(typedName)} @input=${(event: Event) => setTypedName(fieldValue(event))}>
        <button class="button">Zapisz</button>
        ${button('Anuluj', () => setTypedName(undefined), 'quiet')}
      </form>`;
  }

  function view(bar: Bar) {
    const current = currentName();
    const choose = async (event: Event) => {
      await bar.choose(fieldValue(event));
      redraw();
    };
    const option = (name: string) =>
      html`<option value=${name} .selected=${live(name === current)}>${name}</option>`;
    return html`
      <div class="line">
        <label for="config-select">${bar.label}</label>
        <select id="config-select" @change=${choose}>${(names.includes(current) ? names : [current, ...names]).map(option)}</select>
        <details class="more">
          <summary class="button" title=${bar.menuTitle}>⋯</summary>
          <div class="card">${Object.entries(bar.menu).map(([label, press]) => button(label, press, 'quiet'))}</div>
        </details>
      </div>
      ${typedName === undefined ? nothing : nameField(bar)}`;
  }

  addEventListener('click', ({ target }) => {
    if (!(target as Element).closest('.more > summary'))
      document.querySelector('.more')?.removeAttribute('open');
  });

  return {
    file,
    loading,
    view,
    currentName,
    loadConfigByName,
    names: () => names,
    saveTyped,
    isNew: () => file.name === undefined,
    /** Treść na stronie zostaje, razem z tym, czego jeszcze nie zapisano. */
    async rename(oldName: string, newName: string) {
      const trip: FileTrip = {};
      await onTrip(trip, () => ask('PATCH', `${api}/config`, { oldName, newName, config: sent(content()) }));
      file.renamed(newName, trip.stored?.mark);
      names = [...names.filter((name) => name !== oldName), newName].sort();
      redraw();
    },
    remove: (name: string) => ask('DELETE', addressOf(name)),
    newConfig(blank: Content) {
      loading.giveUp();
      file.replace(blank, { unsaved: true });
      redraw();
    },
    showSaveAs(proposed: string) {
      if (!loading.isDone || saveTyped()) return;
      proposedName = proposed;
      setTypedName(proposed);
      document.querySelector<HTMLInputElement>('.save-as input')?.select();
      scrollTo(0, 0);
    },
    /** `false`, gdy zapis się nie udał albo gospodarz nie chce zastąpić innego pliku. */
    async persistConfig(name: string, failure: string): Promise<boolean> {
      const isSaved = loading.isDone && (await sayOnFailure(failure, () => file.save(safeConfigName(name))));
      setTypedName(isSaved ? undefined : typedName);
      return isSaved;
    },
  };
}
