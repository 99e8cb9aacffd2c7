import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { fieldValue } from '../../../ui/web/dom.ts';
import { spinner } from '../../../ui/web/editor/ai-parts.ts';
import { dropFiles } from '../../../ui/web/editor/file-drop.ts';
import { resolveMediaUrl } from '../../../ui/web/editor/server-media.ts';
import { pickFiles } from '../../../ui/web/pick-files.ts';
import { redraw } from '../state.ts';

interface AiTools {
  disabled: boolean;
  open: boolean;
  hint: string;
  toggle(): unknown;
  setHint(hint: string): unknown;
  generate(): unknown;
}

export interface PictureSlot {
  kind: keyof typeof TEXTS;
  path: string;
  /** Stoi w pustej ramce. */
  caption?: string;
  label?: string;
  busy: boolean;
  ai?: AiTools;
  clear(): void;
  take(file: File): void;
}

const TEXTS = {
  question: {
    clear: 'Usuń obrazek',
    waiting: 'Generuję obrazek…',
    generate: 'Generuj obraz AI',
    describe: 'Wpisz opis',
    hint: 'Opisz, co ma być na zdjęciu — albo: napis o treści „…”',
  },
  screen: {
    clear: 'Usuń grafikę',
    waiting: 'Generuję grafikę…',
    generate: 'Generuj grafikę AI',
    describe: 'Wpisz opis dla AI',
    hint: 'Opisz, co ma być na grafice — np. złote balony; albo: napis o treści „Witamy gości”',
  },
};

const KEYBOARD = 'M3 6h18v12H3zM7 10h.01M12 10h.01M17 10h.01M8 14h8';
const SCREEN = 'M3 4h18v12H3zM12 16v4M8 20h8';

const icon = (path: string) => html`
  <svg viewBox="0 0 24 24" width="20" fill="none" stroke="currentColor" stroke-width="2" stroke-linecap="round"
    stroke-linejoin="round" aria-hidden="true"><path d=${path}></path></svg>`;

function imageIcons({ kind, busy }: PictureSlot, ai: AiTools) {
  const { generate, describe } = TEXTS[kind];
  function toggle({ currentTarget }: Event) {
    ai.toggle();
    redraw();
    (currentTarget as HTMLElement).closest('.slot')?.querySelector('input')?.focus();
  }
  return html`
    <button type="button" class="button" title=${generate} aria-label=${generate} ?disabled=${ai.disabled}
      @click=${ai.generate}>${busy ? spinner : 'AI'}</button>
    <button type="button" class="button" title=${describe} aria-pressed=${ai.open} @click=${toggle}>
      ${icon(KEYBOARD)}
    </button>`;
}

function imageHintRow({ kind }: PictureSlot, ai: AiTools) {
  function send(event: SubmitEvent) {
    event.preventDefault();
    ai.generate();
  }
  return html`
    <form class="media-path" @submit=${send}>
      <input aria-label="Opis obrazka" placeholder=${TEXTS[kind].hint} .value=${live(ai.hint)}
        @input=${(event: Event) => ai.setHint(fieldValue(event))}>
      <button class="button">Wyślij</button>
    </form>`;
}

export function imageFigure(slot: PictureSlot): TemplateResult {
  const { kind, caption, label, busy, ai } = slot;
  const address = resolveMediaUrl(slot.path);
  const take = ([file]: File[]) => file && slot.take(file);
  const drop = dropFiles('image/*', take);
  const picture = html`
    <img src=${address} alt="" loading="lazy" decoding="async">
    <button type="button" class="clear" title=${TEXTS[kind].clear} aria-label=${TEXTS[kind].clear} @click=${slot.clear}>×</button>`;
  return html`
    <div class="slot">
      ${label ? html`<b>${label}</b>` : nothing}
      <figure ?data-empty=${!address && !busy} @dragover=${drop.over} @dragleave=${drop.leave} @drop=${drop.drop}>
        ${address ? picture : html`<figcaption>${caption}</figcaption>`}
        ${busy ? html`<p class="drawing">${spinner}${TEXTS[kind].waiting}</p>` : nothing}
      </figure>
      ${ai ? imageIcons(slot, ai) : nothing}
      <button type="button" class="button" title="Z dysku komputera" @click=${async () => take(await pickFiles('image/*'))}>
        ${icon(SCREEN)}
      </button>
      ${ai?.open && !ai.disabled ? imageHintRow(slot, ai) : nothing}
    </div>`;
}
