import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** Wpis programu na macOS, z pliku obok niego na dysku; pusty, gdy go nie ma. */
export function readInfoPlist(executable: string, key: string): string {
  try {
    const plist = readFileSync(join(dirname(dirname(executable)), 'Info.plist'), 'utf8');
    return plist.match(new RegExp(`<key>${key}</key>\\s*<string>([^<]*)</string>`))?.[1]?.trim() ?? '';
  } catch {
    return '';
  }
}
