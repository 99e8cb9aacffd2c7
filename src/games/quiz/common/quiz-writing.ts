/*
 * Turns the editor form back into a quiz file. `writeQuiz` handles the quiz as a whole and calls
 * `writeQuestion` for each card, which combines the card's fields, the media from `mediaOf` and
 * the kind's own `write`. `hidden` then adds what the loaded question had beyond these.
 */
import { listOf, readRecord, type UnknownRecord } from '../../../core/common/read.ts';
import type { Card } from '../../../ui/common/question-cards.ts';
import { shownMedia } from './cards.ts';
import { kindOf } from './question-kinds.ts';
import type { QuizFile, QuizQuestion } from './quiz-file.ts';

/** To, co edytor pokazuje poza kartami. */
export interface QuizForm {
  cards: readonly Card[];
  disableTimePoints: boolean;
  thanksText: string;
  thanksImage: string;
  /**
   * Spread last into the file, so it must not hold `questions` or `disableTimePoints`; `readQuiz`
   * takes both out.
   */
  rest: UnknownRecord;
}

export function writeQuiz(form: QuizForm, now: number, random: () => number): QuizFile {
  const text = form.thanksText.trim() || null;
  const image = form.thanksImage.trim() || null;
  const { thanksScreen, ...rest } = form.rest;
  // Unknown end-screen fields keep the screen in the file even when its text and image are empty.
  const thanksRest = readRecord(thanksScreen);
  return {
    disableTimePoints: form.disableTimePoints,
    questions: form.cards.map((card) => writeQuestion(card, `q_${now}_${random().toString(36).slice(2, 7)}`)),
    thanksScreen: text || image || thanksRest ? { text, image, ...thanksRest } : null,
    ...rest,
  };
}

/** Pola karty kładzie na pytanie z pliku, żeby nie zginęło nic, czego karta nie pokazuje. */
export function writeQuestion(card: Card, id: string): QuizQuestion {
  const { kind, type, loaded } = card;
  // Later spreads win, so `kind.write` can replace any field above it. A kind whose time is 0
  // stays at 0 whatever the card says.
  const shown = {
    id,
    type,
    question: card.text,
    time: kind.time && (Number.parseInt(card.time, 10) || kind.time),
    speedrun: kind.boxes && card.speedrun,
    elimination: kind.boxes && card.elimination,
    answers: [...card.answers, ...(listOf(loaded.answers).slice(kind.rows) as string[])],
    ...mediaOf(card),
    ...kind.write(card),
  };
  return { ...shown, ...hidden(card, shown) };
}

/** Pola z pliku, których karta nie ma. */
function hidden({ type, media, kind, loaded }: Card, shown: object): UnknownRecord {
  // A name already in `shown` is skipped, so an old value cannot overwrite an edited one.
  const left = Object.entries(loaded).filter(([name]) => !Object.hasOwn(shown, name));
  const rest = Object.fromEntries(left);
  // Stara miniatura pokazywałaby na telefonach poprzedni obrazek.
  if (media.path !== shownMedia(loaded, kind)) delete rest.mediaSmall;
  // Kinds that ask for a number do not carry over a leftover `correct`.
  if (kindOf(type)?.asksFor === 'number') delete rest.correct;
  return rest;
}

function mediaOf({ type, kind, media, loaded }: Card) {
  const { path } = media;
  // Photo kinds get no `media` here; other kinds without a media field keep the file's value.
  if (!kind.media) return kindOf(type)?.card.photoText ? {} : { media: (loaded.media ?? '') as string };
  if (kind.media === 'audio') {
    // Different `media` and `audio` mean the first is a cover, which stays when the song changes.
    const hasCover = loaded.media && loaded.audio && loaded.media !== loaded.audio;
    return { media: hasCover ? (loaded.media as string) : path, audio: path };
  }
  const untouched = path !== '' && path === shownMedia(loaded, kind);
  // While the picture is unchanged, the file's own `image` is kept, even if it differs from
  // `media`.
  const before = untouched ? { image: (loaded.image || loaded.media || '') as string } : undefined;
  return { media: path, image: before?.image ?? path, imageSmall: media.small };
}
