/*
 * Mounts the shared set editor with the rules of this game. A file becomes a draft through read,
 * and a draft becomes a file again through write; fields the editor does not show travel between
 * them in more. Levels, prizes and checkpoints come from the common ladder.
 */
import { html, nothing } from 'lit';
import { listOf, readRecord, textOf, type UnknownRecord } from '../../../../core/common/read.ts';
import {
  clean,
  type DraftQuestion,
  type DraftSet,
  missingLevels,
  slug,
  trimmed,
} from '../../../../ui/common/level-set.ts';
import { otherFields } from '../../../../ui/web/editor/document.ts';
import { mountSetEditor } from '../../../../ui/web/editor/level-set/set-page.ts';
import { MILIONERZY_CHECKPOINTS, milionerzyPrizeForLevel, TOP_LEVEL } from '../../common/ladder.ts';
import { questionListOf } from '../../common/set.ts';
import { milionerzyAi } from './ai.ts';

function shortAmount(amount: number) {
  // One million is the highest amount this can name. Below it, 40000 gives "40 tys." and 500 stays
  // "500".
  if (amount >= 1_000_000) return '1 mln';
  return amount >= 1000 ? `${amount / 1000} tys.` : String(amount);
}

function read(file: UnknownRecord, newId: () => string): DraftSet {
  const { entries, isPool } = questionListOf(file);
  const questions = entries.map((entry, index) => {
    const record = readRecord(entry);
    // A question without a level takes its position in a plain list, so the third gets 3. Position
    // says nothing in a pool, so there it starts at 1.
    return clean({ ...record, level: record?.level || (isPool ? 1 : index + 1) }, TOP_LEVEL, newId);
  });
  return {
    title: textOf(file.title),
    questions,
    more: otherFields(file, ['title', 'questions', 'pool', 'mode']),
  };
}

/**
 * The order of the spreads decides who wins: a currency or time from the file replaces the
 * default, while title, ladder and type are always set here. The mode is never carried over by
 * read, so a pool of 24 cut down to 12 is saved as a plain set.
 */
const write = ({ title, questions, more }: DraftSet) => ({
  currencyLabel: 'zł',
  ...more,
  title: title.trim() || 'Milionerzy',
  ladder: 'pl-12',
  questions: questions.map((question) => ({ time: 0, ...trimmed(question), type: 'MILIONERZY' })),
  ...(questions.length > TOP_LEVEL && { mode: 'pool' }),
});

function countLine(questions: readonly DraftQuestion[]) {
  const { length } = questions;
  // An empty text means that no level is missing. The count alone cannot tell: 13 questions may
  // still lack a level.
  const missing = missingLevels(questions, TOP_LEVEL).join(', ');
  const count =
    length > TOP_LEVEL
      ? `Pula ${length} pytań — gra losuje po jednym z każdego poziomu`
      : `${length} / 12 pytań`;
  if (missing) return html`${count} · <span class="alarm">brak poziomu: ${missing}</span>`;
  return html`${count}${length === TOP_LEVEL ? ' · gotowe do gry' : nothing}`;
}

mountSetEditor({
  game: 'Milionerzy',
  api: '/api/milionerzy',
  idPrefix: 'm',
  topLevel: TOP_LEVEL,
  levelTitle: 'Poziom (pozycja na drabince)',
  levelOption: (level) => `${level}${MILIONERZY_CHECKPOINTS.includes(level) ? ' ★' : ''}`,
  levelNote: (level) => `${shortAmount(milionerzyPrizeForLevel(level))} zł`,
  listed: (names) => listOf(names).map((name) => ({ file: textOf(name), label: textOf(name) })),
  read,
  write,
  fileName: (title) => slug(title, 'milionerzy'),
  countLine,
  ai: milionerzyAi,
  savedText: (filename) => `Zapisano „${filename}”. Wybierzesz go w PWA → Milionerzy → Zestaw pytań.`,
});
