/*
 * Shows one message at a time in a single toast, created and added to the body when the module
 * loads. Each new message cancels the pending timer, replaces the text and starts its own
 * countdown. The element and the timer are shared by module imports and by calls through `window`.
 */
import { alertOnFailure } from '../requests.ts';
import './status.css';

export type StatusKind = 'success' | 'error' | 'warning' | 'info';
export type ShowStatus = (message: string, kind: StatusKind) => void;

const SHOWN_MS: Record<StatusKind, number> = { success: 6000, error: 5000, warning: 8000, info: 5000 };

declare global {
  interface Window {
    showEditorStatus?: ShowStatus;
  }
}

const toast = document.createElement('output');
toast.id = 'editor-toast';
toast.className = 'toast';
toast.hidden = true;
// Warstwa nad wszystkim, także nad otwartym oknem dialogu.
toast.popover = 'manual';
document.body.append(toast);

let hiding: ReturnType<typeof setTimeout> | undefined;

/** Tuż nad przyciskami zapisu, w ilu by nie stały rzędach. */
function placeAboveCommands() {
  // With the bar's top at 700 in a window 800 high, the toast sits 116 px from the bottom; with no
  // bar, 16 px.
  const top = document.querySelector('.commands, body > footer')?.getBoundingClientRect().top ?? innerHeight;
  toast.style.bottom = `${Math.max(0, innerHeight - top) + 16}px`;
}

/** Jedna wiadomość na dole strony; nowa zastępuje poprzednią. */
export const showEditorStatus: ShowStatus = (message, kind) => {
  // Otherwise the previous message's timer would hide the new one too early.
  clearTimeout(hiding);
  // Closed first, because `showPopover` throws on a popover that is already open.
  hide();
  toast.textContent = message;
  toast.dataset.kind = kind in SHOWN_MS ? kind : 'info';
  toast.hidden = false;
  placeAboveCommands();
  toast.showPopover?.();
  hiding = setTimeout(hide, SHOWN_MS[kind] ?? SHOWN_MS.info);
};

export const sayError = (message: string): void => showEditorStatus(message, 'error');
export const saySuccess = (message: string): void => showEditorStatus(message, 'success');

/** `alertOnFailure` dla edytorów. */
export const sayOnFailure = (prefix: string, work: () => Promise<unknown>): Promise<boolean> =>
  alertOnFailure(prefix, work, sayError);

function hide() {
  if (toast.hidden) return;
  toast.hidePopover?.();
  toast.hidden = true;
}

window.showEditorStatus = showEditorStatus;
