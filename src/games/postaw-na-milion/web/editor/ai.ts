/*
 * Tells the shared set editor how to talk to the AI about this game. Outgoing prompts get the
 * game's rules attached, and questions are translated between the game's 8 rounds and the 12
 * levels used with the AI. toAi prepares a draft for sending, and fromAi turns an answer back into
 * a draft.
 */
import { countedQuestions } from '../../../../core/common/polish.ts';
import type { AiKind } from '../../../../ui/web/editor/level-set/set-ai.ts';
import { ROUNDS } from '../../common/set.ts';
import { categoryOf, draftOf } from './draft.ts';

/** AI liczy poziomy tak jak Milionerzy. */
const AI_LEVELS = 12;

const PNM_RULES = [
  'TO SĄ PYTANIA DO GRY „POSTAW NA MILION”: każde pytanie ma 4 odpowiedzi i jedną poprawną, rosnąca trudność.',
  'KAŻDE pytanie MUSI mieć pole "category" — krótka kategoria 1–2 słowa (np. Geografia, Historia, Sport, Muzyka, Film, Kuchnia, Przyroda, Nauka).',
  'Na każdym poziomie używaj kilku różnych kategorii. Odpowiedzi błędne mają być wiarygodne.',
].join(' ');

/**
 * The result is the highest of the 12 levels that belongs to the given round, so a round survives
 * the trip there and back. Round 2 gives 24 / 8 = 3, round 3 gives 36 / 8 = 4.5, cut to 4, and
 * round 8 gives 12. Level 0 is raised to 1.
 */
const to12 = (level: number) => Math.max(1, Math.floor((level * AI_LEVELS) / ROUNDS));

export const pnmAi: AiKind = {
  promptHint: `Napisz, o czym i dla kogo mają być pytania. Np.:
• 60 pytań z wiedzy ogólnej na wesele
• pytania o latach 90. dla firmy
• rodzinne pytania na urodziny babci

Gdy pytania już są, napisz co zmienić: „poziom 8 trudniejszy”, „dodaj 5 z kategorii Sport”.`,
  sourceHint:
    'Opcjonalnie: wklej tekst albo upuść tu plik (PDF, Word, TXT) — AI ułoży pytania z jego treści.',
  nothingGiven: 'Napisz po lewej, o czym i dla kogo mają być pytania — albo wklej tekst / plik.',
  invitation: ['Napisz po lewej, o czym i dla kogo mają być, i kliknij', ' — albo otwórz gotowy zestaw.'],
  newSet({ prompt, material, hasCount }) {
    // The default size is added just when the user gave no number, since two numbers in one prompt
    // would contradict each other.
    const count = hasCount
      ? ''
      : ' (jeśli nie podano liczby: 40 pytań, po 5 na każdy z 8 poziomów trudności)';
    const order = `${PNM_RULES}\n\nPOLECENIE UŻYTKOWNIKA: ${prompt || 'Ułóż pytania z materiału poniżej.'}${count}`;
    return material ? `${order}\n\nMATERIAŁ:\n${material}` : order;
  },
  rewrite: (prompt) => `${prompt}\n(${PNM_RULES})`,
  // Drafts keep the category inside more; for the AI it moves to the top level, where the rules
  // ask for it.
  toAi: ({ more, ...question }) => ({ ...question, category: more.category, level: to12(question.level) }),
  // The scale is passed as a fixed 12, because an answer holding a few easy questions does not
  // reveal its own top level.
  fromAi: (question, newId) => draftOf(question, AI_LEVELS, newId),
  advice(questions) {
    const bare = questions.filter((question) => !categoryOf(question)).length;
    const reminder = bare
      ? `${countedQuestions(bare)} bez kategorii — dopisz ją, klikając w złotą etykietę. `
      : '';
    return `${reminder}Kliknij w dowolny tekst, żeby go poprawić.`;
  },
};
