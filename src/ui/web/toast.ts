const SHOWN_MS = 1600;

/** Krótka wiadomość u dołu strony; wygląd ma w `overlays.css`. */
export function toast(text: string, shownMs = SHOWN_MS): HTMLElement {
  const message = document.createElement('p');
  message.className = 'toast';
  message.setAttribute('role', 'status');
  message.textContent = text;
  document.body.append(message);
  setTimeout(() => message.remove(), shownMs);
  return message;
}
