import { listOf, readRecord, type UnknownRecord } from '../../../core/common/read.ts';
import { type Card, isPhotoGame, shownMedia } from '../../../ui/common/question-cards.ts';
import { isValidShip } from '../../../ui/common/ships-board.ts';
import type { QuizFile, QuizQuestion } from './quiz-file.ts';

/** To, co edytor pokazuje poza kartami. */
export interface QuizForm {
  cards: readonly Card[];
  disableTimePoints: boolean;
  thanksText: string;
  thanksImage: string;
  rest: UnknownRecord;
}

const or = (number: number, otherwise: number) => (Number.isNaN(number) ? otherwise : number);

export function writeQuiz(form: QuizForm, now: number, random: () => number): QuizFile {
  const text = form.thanksText.trim() || null;
  const image = form.thanksImage.trim() || null;
  const { thanksScreen, ...rest } = form.rest;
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
  const correct = correctOf(card);
  const shown = {
    id,
    type,
    question: card.text,
    time: type === 'SHIPS' ? 0 : Number.parseInt(card.time, 10) || kind.time,
    speedrun: kind.boxes && card.speedrun,
    elimination: kind.boxes && card.elimination,
    answers: [...card.answers, ...(listOf(loaded.answers).slice(kind.rows) as string[])],
    ...mediaOf(card),
    ...ownFields(card),
    ...(correct !== undefined && { correct }),
  };
  return { ...shown, ...hidden(card, shown) };
}

/** Pola z pliku, których karta nie ma. */
function hidden({ type, media, kind, loaded }: Card, shown: object): UnknownRecord {
  const left = Object.entries(loaded).filter(([name]) => !Object.hasOwn(shown, name));
  const rest = Object.fromEntries(left);
  // Stara miniatura pokazywałaby na telefonach poprzedni obrazek.
  if (media.path !== shownMedia(loaded, kind)) delete rest.mediaSmall;
  if (type === 'ESTIMATION') delete rest.correct;
  return rest;
}

function mediaOf({ type, kind, media, loaded }: Card) {
  const { path } = media;
  if (!kind.media) return isPhotoGame(type) ? {} : { media: (loaded.media ?? '') as string };
  if (kind.media === 'audio') {
    const hasCover = loaded.media && loaded.audio && loaded.media !== loaded.audio;
    return { media: hasCover ? (loaded.media as string) : path, audio: path };
  }
  const untouched = path !== '' && path === shownMedia(loaded, kind);
  const before = untouched ? { image: (loaded.image || loaded.media || '') as string } : undefined;
  return { media: path, image: before?.image ?? path, imageSmall: media.small };
}

function ownFields(card: Card): Partial<QuizQuestion> {
  const { imageA, imageB, kind, boardSize } = card;
  if (kind.photoText) {
    const text = kind.photoText;
    const photos = card.photos
      .filter(({ url }) => url !== '')
      .map((photo) => ({ ...photo.loaded, url: photo.url, [text]: photo.text }));
    return { ...(card.type === 'WYBORCZY' && { bgMusic: card.bgMusic.trim() }), photos };
  }
  switch (card.type) {
    case 'HOT_OR_NOT':
      return {
        imageA: imageA.path.trim(),
        imageB: imageB.path.trim(),
        imageSmallA: imageA.small.trim(),
        imageSmallB: imageB.small.trim(),
      };
    case 'ESTIMATION':
      return {
        correctValue: or(Number.parseFloat(card.correctValue), 0),
        min: or(Number.parseFloat(card.min), 0),
        max: or(Number.parseFloat(card.max), 100),
      };
    case 'SHIPS':
      return { boardSize, ships: card.ships.filter((ship) => isValidShip(ship, boardSize)) };
    default:
      return {};
  }
}

function correctOf({ type, kind, loaded, both, correct }: Card): QuizQuestion['correct'] | undefined {
  if (['ESTIMATION', 'OPEN', 'SHIPS'].includes(type)) return undefined;
  if (kind.rows === 0) {
    const isKnown = type === 'LETTER' || kind.photoText !== undefined;
    return isKnown ? -1 : ((loaded.correct ?? -1) as QuizQuestion['correct']);
  }
  if (type === 'HOT_OR_NOT' && both) return [0, 1];
  const marks = [...new Set(correct)].sort((a, b) => a - b);
  return marks.length > 1 ? marks : (marks[0] ?? -1);
}
