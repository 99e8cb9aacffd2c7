import { html, nothing, type TemplateResult } from 'lit';

export interface FileButton {
  id?: string;
  label: string;
  /** Na przykład `image/*` albo `.zip`. */
  accept: string;
  several?: boolean;
  className?: string;
  take(files: File[]): void;
}

/** Przycisk, który otwiera wybór plików. Wybór zawsze się czyści, żeby ten sam plik dało się wziąć jeszcze raz. */
export function fileButton({ id, label, accept, several, className = '', take }: FileButton): TemplateResult {
  return html`
    <button type="button" class="button ${className}" @click=${open}>${label}</button>
    <input type="file" id=${id ?? nothing} accept=${accept} ?multiple=${several} hidden @change=${chosen}>`;

  function open({ currentTarget }: Event) {
    ((currentTarget as HTMLElement).nextElementSibling as HTMLInputElement).click();
  }

  function chosen({ currentTarget }: Event) {
    const chooser = currentTarget as HTMLInputElement;
    const files = [...(chooser.files ?? [])];
    chooser.value = '';
    if (files.length > 0) take(files);
  }
}

const carriesFiles = (event: DragEvent) => event.dataTransfer?.types.includes('Files') ?? false;

/** Pliki przeciągnięte na ten kawałek strony. */
export const dropFiles = (accept: string, take: (files: File[]) => void) => ({
  over(event: DragEvent) {
    if (carriesFiles(event)) (event.currentTarget as HTMLElement).classList.add('drop');
  },
  leave({ currentTarget }: DragEvent) {
    (currentTarget as HTMLElement).classList.remove('drop');
  },
  drop(event: DragEvent) {
    (event.currentTarget as HTMLElement).classList.remove('drop');
    const kind = accept.replace('*', '');
    const files = [...(event.dataTransfer?.files ?? [])].filter(({ type }) => type.startsWith(kind));
    if (files.length > 0) take(files);
  },
});

/** Zdjęcie upuszczone obok pola otworzyłoby się zamiast edytora. */
export function keepPageOnDrop(): void {
  for (const event of ['dragover', 'drop'] as const) {
    addEventListener(event, (moved) => carriesFiles(moved) && moved.preventDefault());
  }
}
