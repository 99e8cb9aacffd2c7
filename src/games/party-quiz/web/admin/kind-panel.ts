import type { LiveQuestion } from '../../common/live-question.ts';
import type { Gate } from './gate.ts';
import type { Remote } from './remote.ts';

export interface Controls {
  remote: Remote;
  gate: Gate;
  live: LiveQuestion;
}

/** Sterowanie jednego rodzaju pytania. Czego nie podaje, to ma takie jak QUIZ. */
export interface KindPanel {
  body: unknown;
  /** Wiersz pulpitu nad drużynami; działa też po zamknięciu pytania. */
  steps?: unknown;
  teams?: unknown;
  /** Dolny wiersz pulpitu, dopóki pytanie jest otwarte. */
  closing?: unknown;
}
