/** Nazwa, pod którą quiz trafi na dysk; strona pyta o zastąpienie tego samego pliku, który serwer zapisze. */
export function quizFileName(typed: string): string | undefined {
  const name = typed
    .trim()
    .replace(/[/\\:*?"<>|]/g, '')
    .replace(/\s+/g, ' ');
  const isJson = /\.json$/i.test(name);
  if ((isJson ? name.slice(0, -5) : name).trim() === '') return undefined;
  return isJson ? name : `${name}.json`;
}
