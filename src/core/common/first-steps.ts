/** Odpowiedź `/api/first-steps`: co nowy gospodarz już zrobił. */
export type FirstStep = 'tv' | 'admin' | 'game' | 'guest' | 'account';

export interface FirstStepInfo {
  id: FirstStep;
  title: string;
  hint: string;
  done: boolean;
  optional?: true;
}

export interface FirstStepsReply {
  steps: FirstStepInfo[];
  dismissed: boolean;
  /** Wszystkie kroki, bez których nie ma gry. */
  allDone: boolean;
}
