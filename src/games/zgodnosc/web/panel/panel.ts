import type { Connection } from '../../../../ui/web/connection.ts';
import type { QuestionType, ZgodnoscBankPayload } from '../../common/questions.ts';
import type { ZgodnoscStatePayload } from '../../common/views.ts';

/** To, z czego rysuje się każda część pilota. */
export interface Panel {
  readonly state: ZgodnoscStatePayload;
  readonly bank: ZgodnoscBankPayload;
  readonly connection: Connection;
  send: Connection['send'];
  redraw(): void;
}

export const TYPE_NAMES: Record<QuestionType, string> = { kto: 'Kto?', liczba: 'Liczba', wybor: 'Wybór' };

/** Szybkie zmiany wychodzą, zanim wróci pierwsza, więc każda mówi, od czego się liczy. */
export const setQueue = ({ state, send }: Panel, ids: string[]): boolean =>
  send('zg_select', { ids, seen: state.order });

export const pendingIds = ({ order = [], done = [] }: ZgodnoscStatePayload): string[] =>
  order.filter((id) => !done.includes(id));
