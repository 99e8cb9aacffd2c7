/*
 * Checks text extraction on real sample documents and on buffers built in place. The same short
 * survey in several formats must give the same lines, while unreadable input must end in a
 * sentence meant for the user.
 */
import { readFileSync } from 'node:fs';
import { zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { extractSourceFromBuffer, joinedSource } from './extract.ts';

const document = (name: string) => readFileSync(`test/documents/${name}`);
const read = (name: string, as = name) => extractSourceFromBuffer(document(name), as);

// The second name does not fit the content: a zipped document called .DOC is still read as Word.
// The last row shows a PDF recognised by its first bytes despite .txt.
test.each([
  ['ankieta.docx', 'ankieta.docx'],
  ['ankieta.docx', 'STARA.DOC'],
  ['ankieta.odt', 'ankieta.odt'],
  ['ankieta.rtf', 'ankieta.rtf'],
  ['ankieta.pdf', 'ankieta.txt'],
])('%s pod nazwą %s', async (name, as) => {
  // Splits on runs of newlines, because formats may differ in blank lines.
  expect((await read(name, as)).split(/\n+/)).toEqual([
    'Ankieta Młodych',
    'Gdzie się poznali? Żółta łódź w Łebie',
    'Ulubiony duet: Bolek & Lolek',
  ]);
});

test('arkusz oddaje wiersze z tekstami, nie z ich numerami', async () => {
  expect(await read('ankieta.xlsx')).toBe('Pytanie\tOdpowiedź\nStolica?\tWarszawa\nIle lat ma Żaneta?\t29');
});

test.each([
  ['skan.pdf', 'skan.pdf', 'PDF bez warstwy tekstu'],
  ['z-haslem.pdf', 'z-haslem.pdf', 'Uszkodzony albo nieobsługiwany PDF'],
  ['ankieta.rtf', 'ankieta.doc', 'Stary format'],
  ['ankieta.rtf', 'ankieta.docx', 'Nie udało się odczytać Worda'],
  ['ankieta.docx', 'ankieta.xlsx', 'Nie udało się odczytać arkusza'],
])('%s jako %s: %s', async (name, as, message) => {
  await expect(read(name, as)).rejects.toThrow(message);
});

test('bomba w archiwum kończy się zdaniem, także gdy kłamie o swoim rozmiarze', async () => {
  // One million bytes above the 50,000,000 limit, so the declared size alone is enough to refuse
  // it.
  const bomb = Buffer.from(zipSync({ 'content.xml': Buffer.alloc(51_000_000, 'a') }, { level: 1 }));
  await expect(extractSourceFromBuffer(bomb, 'a.odt')).rejects.toThrow('odczytać OpenDocument');
  // Offset 24 of the central directory record holds the uncompressed size. Now it claims 1000
  // bytes, passes the size check, and has to fail while being read.
  bomb.writeUInt32LE(1000, bomb.lastIndexOf('PK\x01\x02') + 24);
  await expect(extractSourceFromBuffer(bomb, 'a.odt')).rejects.toThrow('odczytać OpenDocument');
});

test('CSV z polskiego Excela nie traci ogonków', async () => {
  // Not valid UTF-8, so decoding must fall back to another encoding.
  const bytes = Buffer.from([0xaf, 0xf3, 0xb3, 0x77, 0x3b, 0x9c, 0xb9]);
  expect(await joinedSource('', { bytes, name: 'a.csv' })).toBe('Żółw;śą');
});

test('surowy PDF w polu ustępuje plikowi, a bez pliku jest odmową', async () => {
  const file = { bytes: Buffer.from('\uFEFFz pliku'), name: 'a.txt' };
  expect(await joinedSource('z pola', file)).toBe('z pliku\n\nz pola');
  // The raw PDF in the field is dropped because the file gave text.
  expect(await joinedSource('%PDF-1.7', file)).toBe('z pliku');
  await expect(joinedSource('%PDF-1.7')).rejects.toThrow('To jest surowy PDF');
});
