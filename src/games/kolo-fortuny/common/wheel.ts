import type { Chance } from '../../../core/common/chance.ts';
import type { SaveBasis } from '../../../core/common/file-marks.ts';
import { listOf, readList, readNumber, readRecord, recordsOf, textOf } from '../../../core/common/read.ts';
import { type KoloField, segmentAt, TAU } from '../../../ui/common/kolo-field.ts';

/** Tyle pól zostaje po zapisie z telefonu. */
export const MOST_SAVED_FIELDS = 24;
export const BANKS_ADDRESS = '/api/kolo/banks';

export type KoloPhase = 'idle' | 'spin' | 'result';

export interface KoloBank {
  id: string;
  title: string;
  fields: KoloField[];
}

export interface KoloBanks {
  banks: KoloBank[];
  bankId: string;
}

export interface KoloPayload {
  bankId: string;
  title: string;
  banks: Pick<KoloBank, 'id' | 'title'>[];
  fields: KoloField[];
  /** Pola, które widzi sala: bank zmieniony w czasie kręcenia wchodzi na koło dopiero po nim. */
  wheel: KoloField[];
  phase: KoloPhase;
  /** W czasie kręcenia wciąż ten, z którego koło ruszyło. */
  rotation: number;
  field: KoloField | null;
  effect: number;
  /** Znak pliku z bankami; panel oddaje go przy zapisie. */
  mark: string;
}

export interface KoloSpinPayload {
  from: number;
  target: number;
  duration: number;
  fields: KoloField[];
  field: KoloField;
  effect: number;
}

declare module '../../../core/common/events.ts' {
  interface PageToServer {
    kolo_select_bank: (choice: { bankId: string }) => void;
    /** Bez `bankId` do tego banku, który jest na kole. */
    kolo_save_fields: (edit: { fields: KoloField[]; bankId?: string; basis?: SaveBasis }) => void;
    /** `fields`: nagrody wpisane w panelu i jeszcze niezapisane. */
    kolo_spin: (swipe: { velocity: number; fields?: readonly KoloField[]; basis?: SaveBasis }) => void;
    kolo_next: () => void;
  }
  interface ServerToPage {
    kolo_state: (state: KoloPayload) => void;
    kolo_spin: (spin: KoloSpinPayload) => void;
  }
}

/** Pola zostają takie, jakie przyszły, także z nieznanymi składowymi. */
const readFields = (fields: unknown) => listOf(fields).filter(readRecord) as KoloField[];

export const filledFields = (fields: unknown): KoloField[] =>
  readFields(fields)
    .filter(({ n, text }) => textOf(n).trim() && textOf(text).trim())
    .slice(0, MOST_SAVED_FIELDS);

export const readBanks = (banks: unknown): KoloBank[] =>
  recordsOf(banks)
    .filter(({ id, fields }) => textOf(id) && readList(fields))
    .map((bank) => ({
      ...bank,
      id: textOf(bank.id),
      title: textOf(bank.title),
      fields: readFields(bank.fields),
    }));

/** O polu decyduje siła ruchu; los wybiera tylko miejsce w polu, zawsze z dala od granicy. */
export function planSpin(from: number, count: number, velocity: unknown, chance: Chance = Math.random) {
  const swipe = readNumber(velocity) || 1;
  const speed = Math.abs(swipe);
  const turns = 1.2 * (3 + Math.min(7, 1.6 * speed));
  const landing = from + Math.sign(swipe) * turns * TAU;
  const index = segmentAt(landing, count);
  const base = (-(index + 0.22 + 0.56 * chance()) * TAU) / count;
  return {
    index,
    target: base + TAU * Math.round((landing - base) / TAU),
    duration: 1.2 * (2800 + Math.min(4200, 900 * speed)),
  };
}

export const prizeText = (field: KoloField): string => (field.bust ? 'BANKRUT' : textOf(field.text).trim());
