/** Okno wyboru plików, otwierane z kliknięcia. Zamknięte bez wyboru daje pustą listę. */
export function pickFiles(accept: string, multiple = false): Promise<File[]> {
  const input = Object.assign(document.createElement('input'), {
    type: 'file',
    hidden: true,
    accept,
    multiple,
  });
  // Safari gubi wybór z pola, którego nie ma na stronie.
  document.body.append(input);
  return new Promise((picked) => {
    for (const end of ['change', 'cancel']) {
      input.addEventListener(end, () => {
        picked([...(input.files ?? [])]);
        input.remove();
      });
    }
    input.click();
  });
}
