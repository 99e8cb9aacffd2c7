/*
 * Sends JPEGs from a folder to the quiz program on the same computer, one item per request. Each
 * pass lists the folder, groups file names into items, skips groups already sent and posts the
 * rest to the address read from a file in the temporary folder. With --watch the passes repeat
 * every two seconds; without it there is one.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

// W miejsce programu fotobudki: „node tools/booth.js FOLDER [--watch]” wysyła JPEG-i z folderu na telewizor.

const WATCH_MS = 2000;
const BEACON = join(tmpdir(), 'tramvela-quiz-lan.json');
const BOOTH_FILE = /^(.+)_(raw|ai|wydruk)\.jpg$/i;

const watching = process.argv.includes('--watch');
const folder = process.argv.slice(2).find((word) => word !== '--watch');
if (!folder) {
  console.error('Który folder wysłać? node tools/booth.js FOLDER [--watch]');
  process.exit(1);
}

/** Pliki jednej pozycji: `x_raw.jpg` z `x_ai.jpg` to para. Wydruki na końcu, bo ich rodzaj zależy od par. */
function groups() {
  const names = readdirSync(folder).filter((name) => /\.jpe?g$/i.test(name));
  const isPrint = (name) => Number(/_wydruk\.jpg$/i.test(name));
  // Without the first condition a file lacking the suffix would find itself, as replace then
  // changes nothing. Case is ignored, so X_RAW.JPG matches x_ai.jpg.
  const partner = (name, from, to) =>
    names.find((other) => other !== name && other.toLowerCase() === name.toLowerCase().replace(from, to));
  return names
    .sort((a, b) => isPrint(a) - isPrint(b) || a.localeCompare(b))
    .filter((name) => !partner(name, /_ai\.jpg$/, '_raw.jpg'))
    .map((name) => [name, partner(name, /_raw\.jpg$/, '_ai.jpg')].filter(Boolean));
}

/**
 * The key of x_raw.jpg is x; a name outside the booth pattern, such as IMG.jpg, is its own key. A
 * lone x_ai.jpg goes as classic.
 */
function itemOf([first, ai]) {
  const spec = (fileName) => ({ fileName, base64: readFileSync(join(folder, fileName), 'base64') });
  const key = BOOTH_FILE.exec(first)?.[1] ?? first;
  return ai
    ? { kind: 'ai-pair', key, raw: spec(first), ai: spec(ai) }
    : { kind: 'classic', key, file: spec(first) };
}

async function push(item) {
  let response;
  try {
    const { pushItems } = JSON.parse(readFileSync(BEACON, 'utf8'));
    // Plik leży we wspólnym folderze, a zdjęcia mają zostać na tym komputerze.
    if (new URL(pushItems).hostname !== '127.0.0.1') throw new Error(`obcy adres w ${BEACON}`);
    const headers = { 'Content-Type': 'application/json' };
    response = await fetch(pushItems, { method: 'POST', headers, body: JSON.stringify({ items: [item] }) });
  } catch (error) {
    throw new Error(`Tramvela Quiz nie odpowiada na tym komputerze (${error.message})`);
  }
  const reply = await response.json();
  // A reply without results is judged as a whole.
  const result = reply.results?.[0] ?? reply;
  if (!result.ok) throw new Error(result.error);
  if (result.fallback) throw new Error('weszło tylko zdjęcie z aparatu, wynik AI jest nieczytelny');
  return result.duplicate ? 'już jest' : 'wysłane';
}

/**
 * Keyed by the whole group: x_raw.jpg sent alone goes again as a pair once x_ai.jpg appears,
 * because the label changes.
 */
const sent = new Set();
const lastFailure = new Map();
for (;;) {
  for (const group of groups()) {
    const label = group.join(' + ');
    if (sent.has(label)) continue;
    try {
      console.log(`✅ ${label}: ${await push(itemOf(group))}`);
      sent.add(label);
    } catch ({ message }) {
      // In watch mode a failed group is retried on each pass, so a message that repeats is printed
      // once.
      if (lastFailure.get(label) !== message) console.error(`❌ ${label}: ${message}`);
      lastFailure.set(label, message);
      process.exitCode = 1;
    }
  }
  if (!watching) break;
  await sleep(WATCH_MS);
}
