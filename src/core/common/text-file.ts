/** Polski Windows zapisuje CSV, TXT i listy odtwarzania we własnej stronie kodowej, nie w UTF-8. */
export function decodeText(bytes: Uint8Array): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder('windows-1250').decode(bytes);
  }
}

export const textOfFile = async (file: { arrayBuffer(): Promise<ArrayBuffer> }): Promise<string> =>
  decodeText(new Uint8Array(await file.arrayBuffer()));
