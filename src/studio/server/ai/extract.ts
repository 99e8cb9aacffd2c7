/*
 * Turns an uploaded document, pasted text or both into plain text. The format is chosen from the
 * file name and the first bytes; zipped formats have one or two XML entries unpacked and stripped,
 * PDFs go through unpdf, and the rest is decoded as text. PDF, XML and RTF parsing runs through
 * inThread, away from the server's own thread. Failures are rethrown with a message for the user
 * and the original error as cause.
 */
import { createRequire } from 'node:module';
import { text as readAll } from 'node:stream/consumers';
import yauzl from 'yauzl';
import { decodeText } from '../../../core/common/text-file.ts';
import { looksLikeRawPdf, rtfToPlain, sheetToPlain, tidyLines, xmlToPlain } from '../../common/plain-text.ts';
import { inThread } from './in-thread.ts';

/** Kilka megabajtów archiwum potrafi się rozpakować do gigabajtów. */
const MOST_ENTRY_BYTES = 50_000_000;
/**
 * After trimming, a layer such as 'Str. 1' has 6 characters and is treated as a scan.
 */
const SHORTEST_PDF_TEXT = 8;

/**
 * Uses only its arguments and process, nothing from this module's scope, because it runs in
 * another thread. The other inThread calls likewise list the helpers their function needs.
 */
async function readPdfInThread(library: string, bytes: Uint8Array): Promise<string> {
  const unpdf: typeof import('unpdf') = process.getBuiltinModule('node:module').createRequire(library)(
    library,
  );
  // Makes a plain Uint8Array copy, whatever kind of byte array came in.
  const pdf = await unpdf.getDocumentProxy(new Uint8Array(bytes), { verbosity: 0 });
  return (await unpdf.extractText(pdf)).text.join('\n\n');
}

async function readPdf(bytes: Buffer): Promise<string> {
  let library: string;
  try {
    // Resolved here, apart from the reading, so a missing library gets different advice than a
    // damaged PDF.
    library = createRequire(import.meta.url).resolve('unpdf');
  } catch (cause) {
    throw new Error('Nie udało się odczytać PDF. Zrestartuj Tramvela Quiz.', { cause });
  }
  const layer = await inThread(readPdfInThread, [library, bytes]).catch((cause) => {
    throw new Error('Uszkodzony albo nieobsługiwany PDF. Zapisz jako Word/TXT albo wklej treść.', { cause });
  });
  const text = layer.replaceAll('\0', '').trim();
  if (text.length < SHORTEST_PDF_TEXT || looksLikeRawPdf(text)) {
    throw new Error('PDF bez warstwy tekstu (skan). Zapisz jako Word/TXT albo wklej treść.');
  }
  return text;
}

/** Wpis, którego nie ma, jest pusty. Czytnik sam przerywa wpis dłuższy, niż podaje spis archiwum. */
function zipEntry(bytes: Buffer, name: string): Promise<string> {
  return new Promise((done, failed) => {
    // With lazyEntries each readEntry() delivers one entry, so a skipped entry must ask for the
    // next or the promise never settles. 'end' comes only when no name matched.
    yauzl.fromBuffer(bytes, { lazyEntries: true }, (error, zip) => {
      if (error) return failed(error);
      zip.on('error', failed).on('end', () => done(''));
      zip.on('entry', (entry: yauzl.Entry) => {
        if (entry.fileName !== name) return zip.readEntry();
        // Checked before the stream is opened, so an entry that admits its size is never unpacked.
        if (entry.uncompressedSize > MOST_ENTRY_BYTES) return failed(new Error('za duży wpis'));
        zip.openReadStream(entry, (trouble, stream) => (trouble ? failed(trouble) : done(readAll(stream))));
      });
      zip.readEntry();
    });
  });
}

const readDocument = async (bytes: Buffer, entry: string) =>
  inThread(xmlToPlain, [await zipEntry(bytes, entry)], [tidyLines]);

/**
 * Cells may refer to shared strings by number, so both entries are needed. A workbook without
 * shared strings gives '' for the first and is still read. Only sheet1.xml is taken.
 */
async function readSheet(bytes: Buffer) {
  const shared = await zipEntry(bytes, 'xl/sharedStrings.xml');
  const sheet = await zipEntry(bytes, 'xl/worksheets/sheet1.xml');
  return inThread(sheetToPlain, [shared, sheet], [xmlToPlain, tidyLines]);
}

async function orSay(reading: Promise<string>, message: string): Promise<string> {
  const text = await reading.catch((cause) => {
    throw new Error(message, { cause });
  });
  // Empty text is a failure as well: a zip without the expected entry yields '' and would
  // otherwise pass as an empty document.
  if (!text) throw new Error(message);
  return text;
}

/** Tekst dokumentu; błąd niesie zdanie dla gospodarza. */
export async function extractSourceFromBuffer(bytes: Buffer, fileName: string): Promise<string> {
  if (bytes.length === 0) return '';
  const name = fileName.toLowerCase();
  const endsIn = (...endings: string[]) => endings.some((ending) => name.endsWith(ending));
  // Latin-1 maps one byte to one character, so the comparison is exact for binary data too.
  const startsWith = (start: string) =>
    bytes.length > 5 && bytes.toString('latin1', 0, start.length) === start;

  // The signature is tested before any other extension, so a PDF named .txt is not decoded as
  // text.
  if (endsIn('.pdf') || startsWith('%PDF-')) return readPdf(bytes);
  // A .doc is accepted only if it starts like a zip archive. Other .doc files reach the old-format
  // refusal below, so this test has to stay above it.
  if (endsIn('.docx') || (endsIn('.doc') && startsWith('PK'))) {
    const message = 'Nie udało się odczytać Worda. Zapisz jako .docx albo wklej tekst.';
    return orSay(readDocument(bytes, 'word/document.xml'), message);
  }
  if (endsIn('.odt', '.odt.txt')) {
    return orSay(readDocument(bytes, 'content.xml'), 'Nie udało się odczytać OpenDocument. Wklej tekst.');
  }
  if (endsIn('.xlsx')) {
    return orSay(readSheet(bytes), 'Nie udało się odczytać arkusza. Zapisz jako CSV albo wklej tekst.');
  }
  if (endsIn('.xls', '.doc')) {
    throw new Error('Stary format .doc / .xls nie wchodzi. Zapisz jako .docx, .xlsx, CSV albo wklej tekst.');
  }
  // Any remaining name is read as text; only .rtf needs its markup removed.
  const text = decodeText(bytes);
  return endsIn('.rtf') ? inThread(rtfToPlain, [text], [tidyLines]) : text.trim();
}

export async function joinedSource(pasted: string, file?: { bytes: Buffer; name: string }): Promise<string> {
  if (!file?.bytes.length) {
    if (!looksLikeRawPdf(pasted)) return pasted.trim();
    throw new Error(
      'To jest surowy PDF, nie tekst. Wrzuć plik PDF jeszcze raz — Studio samo wyciągnie treść.',
    );
  }
  const extracted = await extractSourceFromBuffer(file.bytes, file.name);
  // A raw PDF in the field is dropped once the file has given text. Ordinary pasted text follows
  // the file's: 'z pliku' and 'z pola' are joined with a blank line between them.
  if (extracted && looksLikeRawPdf(pasted)) return extracted;
  return [extracted, pasted.trim()].filter(Boolean).join('\n\n');
}
