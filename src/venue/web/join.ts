/**
 * Copies the button's `data-text` to the clipboard and, if that worked, shows a confirmation for
 * 2.5 seconds. The clipboard API is tried first, then a temporary text field.
 */
const SHOWN_MS = 2500;

const button = document.getElementById('copy');
const copied = document.getElementById('copied');

/** Pod `http://` przeglądarka nie daje schowka, ale kopiuje zaznaczony tekst. */
function copyFromField(text: string): boolean {
  const field = document.createElement('textarea');
  field.value = text;
  field.readOnly = true;
  document.body.append(field);
  field.select();
  field.setSelectionRange(0, text.length);
  const done = document.execCommand('copy');
  field.remove();
  return done;
}

async function copy(text: string): Promise<boolean> {
  try {
    // Where `navigator.clipboard` is undefined this throws a `TypeError`, so the `catch` handles
    // that case as well as a refusal.
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    return copyFromField(text);
  }
}

let hiding = 0;

button?.addEventListener('click', async () => {
  if (!copied || !(await copy(button.dataset.text ?? ''))) return;
  copied.textContent = 'Skopiowano – połącz się w WiFi';
  copied.hidden = false;
  clearTimeout(hiding);
  hiding = window.setTimeout(() => {
    copied.hidden = true;
  }, SHOWN_MS);
});
