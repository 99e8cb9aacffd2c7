import type { UnknownRecord } from '../../../core/common/read.ts';
import type { Card, CardMedia } from '../../common/question-cards.ts';
import { createCardList, newKey } from './card-list.ts';
import type { MediaPlace, MediaStore } from './media-store.ts';
import { showEditorStatus as showStatus } from './status.ts';

export type CardChange = Partial<Card> | ((card: Card) => Partial<Card>);

/** Lista pytań w edytorze, w kolejności gry. Każda zmiana rysuje stronę od nowa. */
export interface Cards {
  readonly list: readonly Card[];
  /** Dodaje kartę na końcu i zwraca jej klucz. */
  addQuestion(type: string, question?: UnknownRecord): string;
  removeQuestion(key: string): void;
  moveQuestionUp(key: string): void;
  moveQuestionDown(key: string): void;
  change(key: string, change: CardChange): void;
  /** Wgrywa plik do pola karty. */
  uploadFile(key: string, place: MediaPlace, file: File): Promise<void>;
  replaceAll(questions: readonly UnknownRecord[]): void;
}

export interface CardsOptions {
  store: MediaStore;
  redraw: () => void;
  newCard(type: string, key: string, question?: UnknownRecord): Card;
}

/** Do dalekiej karty się skacze: mijane po drodze dopiero poznają swoją wysokość, więc płynna jazda by chybiła. */
export function scrollToCard(card: Element | null): void {
  const isNear = card !== null && Math.abs(card.getBoundingClientRect().top) < 1.5 * innerHeight;
  card?.scrollIntoView({ behavior: isNear ? 'smooth' : 'instant', block: 'center' });
}

export function createCards({ store, redraw, newCard }: CardsOptions): Cards {
  const cards = createCardList<Card>(redraw);
  const { change } = cards;

  const changeMedia = (key: string, place: MediaPlace, media: Partial<CardMedia>) =>
    change(key, (card) => ({ [place]: { ...card[place], ...media } }));

  return {
    get list() {
      return cards.list;
    },
    addQuestion: (type, question) => cards.add(newCard(type, newKey(), question)),
    removeQuestion: cards.remove,
    moveQuestionUp: (key) => cards.move(key, -1),
    moveQuestionDown: (key) => cards.move(key, 1),
    change,
    async uploadFile(key, place, file) {
      const isAudio =
        place === 'media' && cards.list.find((card) => card.key === key)?.kind.media === 'audio';
      // W oknie wyboru da się wskazać każdy plik, a na telewizorze z filmu zostałby „Brak obrazka”.
      if (!isAudio && /^(audio|video)/.test(file.type))
        return showStatus(`„${file.name}” to nie obrazek. Film pokaże Prezentacja.`, 'error');
      changeMedia(key, place, { busy: true });
      try {
        const stored = await (isAudio ? store.keepAudio(file) : store.keepPicture(file, place));
        changeMedia(key, place, { ...stored, preview: stored.path });
      } catch (error) {
        showStatus((error as Error).message, 'error');
      } finally {
        changeMedia(key, place, { busy: false });
      }
    },
    replaceAll: (questions) =>
      cards.replaceAll(
        questions.map((question) => newCard(String(question.type || 'QUIZ'), newKey(), question)),
      ),
  };
}
