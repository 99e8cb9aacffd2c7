/*
 * Puts the right decade answers back into a stored game. The stored list is read as question and
 * answer pairs, each question is looked up in the reference list, and an answer that differs is
 * replaced by the reference one. The result carries the new track list, the changes made and a
 * readable report; the lists passed in are not modified.
 */
import { fileNameOf } from './names.ts';
import type { MusicTrack } from './tracks.ts';

/** Dawne wydania mieszały odpowiedzi w grach z dekadami; wzorem jest wbudowana lista. */

interface Pair {
  question: MusicTrack;
  answer: MusicTrack;
}

export interface Repair {
  tracks: MusicTrack[];
  changes: string[];
  report: string[];
}

const nameOf = (track: MusicTrack) => String(track.displayName ?? '').trim();
const fileOf = (track: MusicTrack) => fileNameOf(track.audio);

/**
 * Reduces a name to bare letters and digits, so „1234567-Żółte.MP3” becomes „zolte”. The letter ł
 * has no decomposed form and needs its own step, and the extension must go before the dots are
 * stripped.
 */
const folded = (text: string) =>
  text
    .toLowerCase()
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replace(/ł/g, 'l')
    .replace(/\.(mp3|wav|m4a|ogg|vdjsample)$/, '')
    .replace(/^\d{6,}-/, '')
    .replace(/\bdekady\b/g, '')
    .replace(/[^a-z0-9]/g, '');

/**
 * Either the name, such as „Dekady 80”, or the file, such as dekady_80.mp3, is enough.
 */
const isAnswer = (track: MusicTrack) =>
  /^dekady\s*\d0$/i.test(nameOf(track)) || /dekady_\d0\.mp3$/i.test(fileOf(track));

export const isDecadesGame = (name: string, tracks: readonly MusicTrack[]): boolean =>
  /dekad/i.test(name) || tracks.filter((track) => /^dekady /i.test(nameOf(track))).length >= 10;

/**
 * Counts the single-letter insertions, deletions and changes between two texts, keeping only the
 * previous row: „kot” and „kat” give 1.
 */
function editDistance(one: string, other: string): number {
  let above = Array.from({ length: other.length + 1 }, (_, column) => column);
  for (const [row, letter] of [...one].entries()) {
    const line = [row + 1];
    for (const [column, against] of [...other].entries()) {
      const changed = (above[column] as number) + (letter === against ? 0 : 1);
      line.push(Math.min(changed, (above[column + 1] as number) + 1, (line[column] as number) + 1));
    }
    above = line;
  }
  return above[other.length] as number;
}

/**
 * Texts of five characters or fewer never match loosely, since two edits could turn one short
 * title into another.
 */
const isAlike = (one: string, other: string) =>
  Math.min(one.length, other.length) > 5 &&
  (one.includes(other) || other.includes(one) || editDistance(one, other) <= 2);

/**
 * Goes from strict to loose: the same name, then the same file, then a similar name. No match
 * gives undefined, and the stored answer stays.
 */
function referenceAnswer(track: MusicTrack, pairs: readonly Pair[]): MusicTrack | undefined {
  const name = folded(nameOf(track));
  const file = folded(fileOf(track));
  const pair =
    pairs.find(({ question }) => name !== '' && folded(nameOf(question)) === name) ??
    pairs.find(({ question }) => file !== '' && folded(fileOf(question)) === file) ??
    pairs.find(({ question }) => isAlike(folded(nameOf(question)), name));
  return pair?.answer;
}

export function repairDecadesGame(
  gameName: string,
  stored: readonly MusicTrack[],
  reference: readonly MusicTrack[],
): Repair {
  // Even positions are questions and the next track is the answer. A last question without an
  // answer is dropped.
  const pairs = reference.flatMap((question, index) => {
    const answer = reference[index + 1];
    return index % 2 === 0 && answer ? [{ question, answer }] : [];
  });
  const repair: Repair = { tracks: [], changes: [], report: [`== ${gameName}`] };
  const waiting = [...stored];
  for (let question = waiting.shift(); question; question = waiting.shift()) {
    repair.tracks.push(question);
    let answer = waiting[0];
    // A track without its answer is kept as it is. The one after it stays in the queue and gets
    // its own turn as a question.
    if (isAnswer(question) || !answer || !isAnswer(answer)) {
      repair.report.push(`   (bez pary) ${nameOf(question)} | ${fileOf(question)}`);
      continue;
    }
    waiting.shift();
    const right = referenceAnswer(question, pairs);
    if (right && (fileOf(right) !== fileOf(answer) || nameOf(right) !== nameOf(answer))) {
      repair.changes.push(`${gameName}: „${nameOf(question)}” ${nameOf(answer)} → ${nameOf(right)}`);
      // The stored gain belonged to the replaced audio, so it is cleared; the answer's other
      // fields stay.
      answer = { ...answer, audio: right.audio, displayName: nameOf(right), normalizedGain: undefined };
    }
    repair.tracks.push(answer);
    // A question mark in the report means the reference list had no match.
    const mark = right ? '   ' : ' ? ';
    repair.report.push(`${mark}${nameOf(question)}  →  ${nameOf(answer)}   | ${fileOf(question)}`);
  }
  return repair;
}
