/*
 * Gives the shared set editor what its AI panel needs for this game: Polish prompts and hints, the
 * text of the order, and the conversion of questions in both directions. Questions go out in a
 * slimmer form and come back through the same cleaning as questions read from a file.
 */
import { clean } from '../../../../ui/common/level-set.ts';
import type { AiKind } from '../../../../ui/web/editor/level-set/set-ai.ts';
import { TOP_LEVEL } from '../../common/ladder.ts';

export const milionerzyAi: AiKind = {
  promptHint: `Napisz, o czym i dla kogo ma być quiz. Np.:
• świąteczne pytania dla dzieci 8–10 lat
• quiz o Basi i Tomku dla gości weselnych
• 36 pytań z wiedzy ogólnej dla firmy

Gdy pytania już są, napisz co zmienić: „pytanie 5 trudniejsze”, „dodaj 3 o kolędach”.`,
  sourceHint:
    'Opcjonalnie: wklej tekst albo upuść tu plik (PDF, Word, TXT) — AI ułoży pytania z jego treści. Przy quizie o parze młodej wpisz tu fakty o nich.',
  fileHint: 'Trudność AI ustawi sama: od łatwych za 500 zł do pytania za milion.',
  nothingGiven: 'Napisz po lewej, o czym i dla kogo ma być quiz — albo wklej tekst / plik.',
  invitation: ['Napisz po lewej, o czym i dla kogo ma być quiz, i kliknij', '.'],
  newSet({ prompt, material }) {
    // With material alone the order would be empty, so a default sentence asks for questions based
    // on it.
    const order = `POLECENIE UŻYTKOWNIKA: ${prompt || 'Ułóż pytania do Milionerów z materiału poniżej.'}`;
    return material ? `${order}\n\nMATERIAŁ (tekst / fakty / gotowe pytania):\n${material}` : order;
  },
  rewrite: (prompt) => prompt,
  // Of the extra fields only the media goes out; an empty one becomes undefined, which JSON leaves
  // out.
  toAi: ({ more, ...question }) => ({ ...question, media: more.media || undefined }),
  fromAi: (question, newId) => clean(question, TOP_LEVEL, newId),
  advice: (_questions, askUser) =>
    `Kliknij w dowolny tekst, żeby go poprawić.${askUser.length ? `\nAI pyta: ${askUser.join(' ')}` : ''}`,
};
