import { html, nothing, type TemplateResult } from 'lit';
import { byId } from '../../../ui/web/dom.ts';

interface Modal {
  id: string;
  title: string;
  body: unknown;
  /** `false`: zostaje, dopóki strona jest otwarta. */
  closable?: boolean;
}

const element = (id: string) => byId<HTMLDialogElement>(id);

export const showModal = (id: string): void => element(id).showModal();

/** Okno nad stroną. Tło jest częścią samego `dialog`, więc kliknięcie w nie ma go za cel. */
export const modal = ({ id, title, body, closable = true }: Modal): TemplateResult => html`
  <dialog
    id=${id}
    aria-labelledby="${id}-title"
    closedby=${closable ? 'any' : 'none'}
    @click=${({ target, currentTarget }: Event) => closable && target === currentTarget && element(id).close()}
    @cancel=${(event: Event) => closable || event.preventDefault()}
  >
    <div class="window">
      <h2 id="${id}-title">${title}</h2>
      ${
        closable
          ? html`<button type="button" class="close" aria-label="Zamknij" @click=${() => element(id).close()}>×</button>`
          : nothing
      }
      ${body}
    </div>
  </dialog>`;
