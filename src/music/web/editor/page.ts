import { html, nothing, type TemplateResult } from 'lit';
import { ask } from '../../../ui/web/editor/ask.ts';
import type { EditorDocument } from '../../../ui/web/editor/document.ts';
import { RGB_16 } from '../../common/tracks.ts';

/** Co strona gry daje swojemu edytorowi. */
export interface EditorPage {
  redraw(): void;
  /** Koniec paska poleceń: kod dla telefonu i to, co gra. */
  status(): unknown;
  /** Pokazuje edytor, gdy zasłania go kod dla telefonu. */
  edit(): void;
}

export interface Editor {
  load(): Promise<void>;
  view(): TemplateResult;
  start(): Promise<unknown>;
}

const RETRY_MS = 2000;

export const button = (label: unknown, press: () => unknown, kind = '', title?: string) => html`
  <button type="button" class="button ${kind}" title=${title ?? nothing} aria-label=${title ?? nothing} @click=${() => press()}>${label}</button>`;

export const swatches = (chosen: string | undefined, choose: (color: string) => void) => html`
  <div class="swatches" role="group" aria-label="Kolor">
    ${RGB_16.map(
      (color) => html`
        <button type="button" aria-label=${color} aria-pressed=${color === chosen?.toLowerCase()} style="background: ${color}" @click=${() => choose(color)}></button>`,
    )}
  </div>`;

export const editorFrame = (title: string, close: () => unknown, content: unknown, commands: unknown) => html`
  <header class="top"><h1>${title}</h1>${button('Zamknij', close)}</header>
  <main>${content}<footer class="commands">${commands}</footer></main>`;

export function leaveEditor(): void {
  if (window.parent === window) location.href = '/start.html';
  else window.parent.postMessage({ type: 'tramvea-embed-minimize' }, '*');
}

/** Okno bez innego wyjścia niż „Tak” albo „Nie”. */
export async function askSaveChanges(): Promise<boolean> {
  const answer = await ask('Zapisać zmiany?', 'Tak', 'Nie');
  return answer ? answer === 'Tak' : askSaveChanges();
}

/** Dopóki plik się nie wczyta, nie ma czego edytować ani zapisać: pusta kopia zastąpiłaby prawdziwą. */
export function createLoading(redraw: () => void) {
  let problem: string | undefined = '';
  let attempt = 0;

  async function keepTrying(load: () => Promise<unknown>, mine = ++attempt) {
    if (mine !== attempt) return;
    try {
      await load();
      if (mine === attempt) problem = undefined;
    } catch (error) {
      if (mine === attempt) problem = (error as Error).message;
      setTimeout(keepTrying, RETRY_MS, load, mine);
    }
    redraw();
  }

  return {
    get isDone() {
      return problem === undefined;
    },
    get problem() {
      return problem;
    },
    start(load: () => Promise<unknown>): Promise<void> {
      problem = '';
      redraw();
      return keepTrying(load);
    },
    giveUp() {
      attempt++;
      problem = undefined;
    },
    view: (failure: string) =>
      problem
        ? html`
          <div class="state offline" role="alert">
            <b>${failure} ${problem}</b>
            <p>Próbuję dalej; do tego czasu nic się nie zapisze.</p>
          </div>`
        : html`<p class="state loading">Wczytuję…</p>`,
  };
}

/** Po świadomym „Nie” przeglądarka nie ma pytać o to samo drugi raz. */
export function leaveWithoutSaving<Content>(file: EditorDocument<Content>, content: Content): void {
  if (window.parent === window) file.replace(content);
  leaveEditor();
}

/** Dla edytora, który przy wyjściu tylko ostrzega. */
export async function closeEditor<Content>(file: EditorDocument<Content>, content: Content): Promise<void> {
  if (await file.mayDrop()) leaveWithoutSaving(file, content);
}
