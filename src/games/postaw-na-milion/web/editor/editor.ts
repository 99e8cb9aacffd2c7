/*
 * Sets up the question editor page for this game on top of the shared set editor. The settings
 * passed to mountSetEditor say how files are listed, read, named and written, and add a category
 * field to each question card. Below the title a count line shows whether the set can fill all
 * rounds and offer a choice of categories; it is worked out again from the drafts it is given.
 */
import { html } from 'lit';
import { counted, countedQuestions } from '../../../../core/common/polish.ts';
import {
  countAtLevel,
  type DraftQuestion,
  levelsUpTo,
  missingLevels,
  slug,
  trimmed,
} from '../../../../ui/common/level-set.ts';
import { fieldValue } from '../../../../ui/web/dom.ts';
import { mountSetEditor } from '../../../../ui/web/editor/level-set/set-page.ts';
import { unlessInHand } from '../../../../ui/web/field-in-hand.ts';
import { trapdoorsFor } from '../../common/bets.ts';
import { GAME_TITLE, type PnmFileEntry, ROUNDS } from '../../common/set.ts';
import { pnmAi } from './ai.ts';
import { categoryOf, cleanAll } from './draft.ts';

function verdict(questions: readonly DraftQuestion[], counts: number[]) {
  // A level without questions is the graver problem, so it is reported first and hides the warning
  // about single questions.
  const missing = missingLevels(questions, ROUNDS).join(', ');
  if (missing) return html`<span class="alarm">brak poziomu: ${missing}</span>`;
  // One question on a level is playable but leaves nothing to choose from, as a choice needs two
  // categories.
  return counts.includes(1)
    ? html`<span class="alarm">poziom z 1 pytaniem — bez wyboru kategorii</span>`
    : 'gotowe do gry';
}

function renderCount(questions: readonly DraftQuestion[]) {
  // Empty names are left out, so questions without a category do not count as a category of their
  // own.
  const categories = new Set(questions.map(categoryOf).filter(Boolean)).size;
  const counts = levelsUpTo(ROUNDS).map((level) => countAtLevel(questions, level));
  // Index 0 holds level 1, hence the + 1. Two questions on level 1 and four on level 2 read as
  // '1:2 2:4'.
  const perLevel = counts.map((count, index) => `${index + 1}:${count}`).join(' ');
  return html`${countedQuestions(questions.length)} · ${counted(categories, 'kategoria', 'kategorie', 'kategorii')} · na poziom: ${perLevel} · ${verdict(questions, counts)}`;
}

function categoryField(question: DraftQuestion, changed: () => void) {
  function store(event: Event) {
    // Stored without outer spaces in more, the same place categoryOf reads, and then reported so
    // that the editor knows about the edit.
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
  // The number comes from the game's own rule for the round, so the note follows it if the rule
  // changes.
  levelNote: (level) => html`<b>${trapdoorsFor(level)}</b> zapadnie`,
  rules: html`<b>Jak gra korzysta z pytań:</b> 8 rund, poziom 1 = najłatwiej, 8 = finał. Każde pytanie ma 4 odpowiedzi
    — w rundach 5–7 gra sama zostawia 3, w finale 2 (zawsze z dobrą). Przed rundą gracze wybierają jedną z dwóch
    <b>kategorii</b> — dlatego warto mieć po 2+ pytania na poziom z różnych kategorii. Większa pula = gra losuje i nie
    powtarza.`,
  // The server sends own; the editor wants the opposite, builtIn, and built-in files are also
  // marked in their label.
  listed: (reply) =>
    (reply as PnmFileEntry[]).map(({ file, own }) => ({
      file,
      label: own ? file : `${file} (wbudowany)`,
      builtIn: !own,
    })),
  importsDropped: true,
  read: cleanAll,
  // An empty title is replaced by the name of the game, so a saved file has a title to show.
  write: ({ title, questions }) => ({
    title: title.trim() || GAME_TITLE,
    currencyLabel: 'zł',
    questions: questions.map(trimmed),
  }),
  fileName: (title) => slug(title, 'postaw_na_milion', 'postaw'),
  countLine: renderCount,
  savedText: (filename) => `Zapisano „${filename}”. Wybierzesz go w PWA → Postaw na milion → Zestaw pytań.`,
  ai: pnmAi,
  cardFields: categoryField,
});
