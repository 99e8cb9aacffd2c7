import { randomBytes } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { textOf, type UnknownRecord } from '../../common/read.ts';
import { writeWholeSync } from '../storage/json-file.ts';

/** Pod tą nazwą i z tym kluczem przekaźnik w chmurze zna imprezę. */
export interface Album {
  computerCode: string;
  /** DDMMYYYY; puste, dopóki album nie ruszył. */
  albumDate: string;
  hostKey: string;
}

export const CODE_FILE = 'computer-code.txt';

/** Bez znaków, które łatwo pomylić. */
const ALPHABET = 'abcdefghjkmnpqrstuvwxyz23456789';

const plain = (value: unknown) =>
  textOf(value)
    .toLowerCase()
    .replace(/[^a-z0-9]/g, '');
const asCode = (value: unknown) => plain(value).match(/^.{8}/)?.[0];
const asKey = (value: unknown) => plain(value).match(/^.{24,64}$/)?.[0];
const newCode = () => Array.from(randomBytes(8), (byte) => ALPHABET[byte % ALPHABET.length]).join('');
const newKey = () => randomBytes(16).toString('hex');

function keptIn(path: string, accept: (text: string) => string | undefined, make: () => string): string {
  const fresh = make();
  try {
    const kept = existsSync(path) ? accept(readFileSync(path, 'utf8')) : undefined;
    if (kept) return kept;
    writeWholeSync(path, `${fresh}\n`, { ownerOnly: true });
  } catch (error) {
    console.warn(`⚠️ ${path}:`, (error as Error).message);
  }
  return fresh;
}

/** Bierze kod i klucz z zapisanego stanu, potem z ich plików, a na końcu robi nowe. */
export function openAlbum(folder: string, saved: UnknownRecord, keyFile?: string): Album {
  return {
    computerCode: asCode(saved.computerCode) ?? keptIn(join(folder, CODE_FILE), asCode, newCode),
    albumDate:
      textOf(saved.albumDate)
        .replace(/\D/g, '')
        .match(/^\d{8}/)?.[0] ?? '',
    hostKey: asKey(saved.hostKey) ?? (keyFile ? keptIn(join(folder, keyFile), asKey, newKey) : newKey()),
  };
}

export function today(): string {
  const now = new Date();
  const dayAndMonth = [now.getDate(), now.getMonth() + 1].map((part) => String(part).padStart(2, '0'));
  return `${dayAndMonth.join('')}${now.getFullYear()}`;
}

/** Impreza po północy zostaje w albumie, w którym się zaczęła. */
export function freezeAlbumDate(album: Album): void {
  album.albumDate ||= today();
}

export const currentAlbumId = ({ albumDate, computerCode }: Album): string =>
  `${albumDate || today()}-${computerCode}`;
