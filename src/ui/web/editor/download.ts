/** Podaje plik do zapisania na dysku. */
export function download(content: Blob, name: string): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(content);
  link.download = name;
  link.click();
  // Przeglądarka zaczyna czytać dopiero po kliknięciu.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
}

export const downloadJson = (content: unknown, name: string): void =>
  download(new Blob([JSON.stringify(content, null, 2)], { type: 'application/json' }), name);
