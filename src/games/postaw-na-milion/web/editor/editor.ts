import { html } from 'lit';
import { listOf, readNumber, readRecord, textOf, type UnknownRecord } from '../../../../core/common/read.ts';
import {
  clean,
  countAtLevel,
  type DraftQuestion,
  type DraftSet,
  levelsUpTo,
  missingLevels,
  slug,
  trimmed,
} from '../../../../ui/common/level-set.ts';
import { fieldValue } from '../../../../ui/web/dom.ts';
import { mountSetEditor } from '../../../../ui/web/editor/level-set/set-page.ts';
import { unlessInHand } from '../../../../ui/web/field-in-hand.ts';
import { trapdoorsFor } from '../../common/bets.ts';
import { GAME_TITLE, normQuestion, type PnmFileEntry, ROUNDS, roundOfLevel } from '../../common/set.ts';

const categoryOf = ({ more }: DraftQuestion) => textOf(more.category).trim();
const levelOf = (record: UnknownRecord) => Math.round(readNumber(record.level) ?? 0);

function draftOf(record: UnknownRecord, top: number, newId: () => string): DraftQuestion {
  // Gra rozumie też literę w `correct` i polskie nazwy pól; bez tego zapis zmieniłby dobrą odpowiedź na A.
  const played = normQuestion(record);
  const entry = {
    ...record,
    level: roundOfLevel(levelOf(record), top),
    correct: played?.correct ?? record.correct,
    question: record.question || played?.question,
    explanation: record.explanation || played?.explanation,
  };
  return { ...clean(entry, ROUNDS, newId), more: { category: textOf(record.category || record.kategoria) } };
}

function cleanAll(file: UnknownRecord, newId: () => string): DraftSet {
  const records = listOf(file.questions ?? file.pool).map((entry) => readRecord(entry) ?? {});
  const top = Math.max(0, ...records.map(levelOf));
  return {
    title: textOf(file.title),
    questions: records.map((record) => draftOf(record, top, newId)),
    more: {},
  };
}

function verdict(questions: readonly DraftQuestion[], counts: number[]) {
  const missing = missingLevels(questions, ROUNDS).join(', ');
  if (missing) return html`<span class="alarm">brak poziomu: ${missing}</span>`;
  return counts.includes(1)
    ? html`<span class="alarm">poziom z 1 pytaniem — bez wyboru kategorii</span>`
    : 'gotowe do gry';
}

function renderCount(questions: readonly DraftQuestion[]) {
  const categories = new Set(questions.map(categoryOf).filter(Boolean)).size;
  const counts = levelsUpTo(ROUNDS).map((level) => countAtLevel(questions, level));
  const perLevel = counts.map((count, index) => `${index + 1}:${count}`).join(' ');
  return html`${questions.length} pytań · ${categories} kategorii · na poziom: ${perLevel} · ${verdict(questions, counts)}`;
}

function categoryField(question: DraftQuestion, changed: () => void) {
  function store(event: Event) {
    question.more.category = fieldValue(event).trim();
    changed();
  }
  return html`<input type="text" class="category" spellcheck="true" placeholder="kategoria" aria-label="Kategoria"
    .value=${unlessInHand(categoryOf(question))} @input=${store}>`;
}

mountSetEditor({
  game: GAME_TITLE,
  api: '/api/pnm',
  idPrefix: 'pnm',
  topLevel: ROUNDS,
  levelTitle: 'Runda (poziom trudności)',
  levelOption: String,
  levelNote: (level) => html`<b>${trapdoorsFor(level)}</b> zapadnie`,
  rules: html`<b>Jak gra korzysta z pytań:</b> 8 rund, poziom 1 = najłatwiej, 8 = finał. Każde pytanie ma 4 odpowiedzi
    — w rundach 5–7 gra sama zostawia 3, w finale 2 (zawsze z dobrą). Przed rundą gracze wybierają jedną z dwóch
    <b>kategorii</b> — dlatego warto mieć po 2+ pytania na poziom z różnych kategorii. Większa pula = gra losuje i nie
    powtarza.`,
  listed: (reply) =>
    (reply as PnmFileEntry[]).map(({ file, own }) => ({
      file,
      label: own ? file : `${file} (wbudowany)`,
      builtIn: !own,
    })),
  importsDropped: true,
  read: cleanAll,
  write: ({ title, questions }) => ({
    title: title.trim() || GAME_TITLE,
    currencyLabel: 'zł',
    questions: questions.map(trimmed),
  }),
  fileName: (title) => slug(title, 'postaw_na_milion', 'postaw'),
  countLine: renderCount,
  savedText: (filename) => `Zapisano „${filename}”. Wybierzesz go w PWA → Postaw na milion → Zestaw pytań.`,
  cardFields: categoryField,
});
