/** Ścieżki względem `uploads/` z każdego pola quizu, także tego, którego karty nie pokazują; z powtórzeniami. */
export function uploadsNamedIn(quiz: unknown): string[] {
  const paths: string[] = [];
  JSON.stringify(quiz, (_field, value: unknown) => {
    const path = typeof value === 'string' && /(?:^|\/)uploads\/(.+)$/.exec(value.trim())?.[1];
    if (path) paths.push(path);
    return value;
  });
  return paths;
}
