/** Polski Windows zapisuje CSV, TXT i listy odtwarzania we własnej stronie kodowej, a Notatnik bywa, że w UTF-16. */
export function decodeText(bytes: Uint8Array): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder('windows-1250').decode(bytes);
  }
}

/** Rzuca, gdy to zdjęcie, nagranie albo paczka: w polu tekstu stanęłyby krzaki. */
export async function textOfFile(file: {
  name: string;
  arrayBuffer(): Promise<ArrayBuffer>;
}): Promise<string> {
  const text = decodeText(new Uint8Array(await file.arrayBuffer()));
  if (text.includes('\0')) throw new Error(`W pliku „${file.name}” nie ma tekstu.`);
  return text;
}
