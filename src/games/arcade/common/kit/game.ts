import type { Chance } from '../../../../core/common/chance.ts';
import type { Effects } from './effects.ts';
import type { RelayedPad, RetroPadState } from './pads.ts';
import type { Pair, SharedKeys, Side, Sides } from './sides.ts';
import type { SoundName, Speaker } from './sounds.ts';

export type Mode = 'title' | 'play' | 'over';

/** Czym reguły mówią do świata: losowanie, dźwięk i iskry. */
export interface Stage {
  readonly chance: Chance;
  readonly sfx: Speaker;
  readonly fx: Effects;
}

export interface RetroGameApi extends Stage {
  /** Wybrano grę dla dwóch. */
  readonly two: boolean;
  /** Kto zaczyna, jeśli wylosował to turniej. */
  readonly first: Side | undefined;
  readonly mode: Mode;
  readonly padLabel: string;
  score: number;
  theirs: number;
  lives: number;
  versus: boolean;
  endSound?: SoundName;
  add(points: number): void;
  end(): void;
}

export interface BotMove {
  p1?: Partial<RetroPadState>;
  p2?: Partial<RetroPadState>;
  caption?: string;
}

/** Reguły jednej gry. Bez zegara i płótna, więc test rozgrywa godzinę w sekundę. */
export interface RetroGameOptions<State> {
  id: string;
  lives?: number;
  /** Bez nich drugi gracz potrzebuje pada albo dzieli sterowanie z pierwszym. */
  keys?: SharedKeys;
  reset(api: RetroGameApi): State;
  demoReset?(state: State, api: RetroGameApi): void;
  update(state: State, dt: number, sides: Sides, api: RetroGameApi): void;
  bot?(state: State, dt: number, api: RetroGameApi): BotMove;
  /** Linijka pod obrazem: poza grą i w jej trakcie. */
  idleHud(api: RetroGameApi): string;
  hud(state: State, api: RetroGameApi): string;
}

export type RetroInputMessage = { type: 'retro-input' } & (
  | { kind: 'down' | 'up'; key: string; repeat?: boolean }
  | { kind: 'pads'; pads?: readonly (RelayedPad | null)[] }
);

export interface RetroAudioMessage {
  type: 'retro-audio';
  volume: number;
  muted: boolean;
}

/** Co gra melduje stronie, która trzyma ją w ramce. */
export type RetroReport =
  | { type: 'retro-score' | 'retro-game-over'; id: string; score: number; theirs: number }
  | { type: 'retro-demo'; id: string; p1: RetroPadState; p2: RetroPadState; caption: string };

export type RetroMessage = RetroInputMessage | RetroAudioMessage | RetroReport;

export function setScores(api: RetroGameApi, [blue = 0, red = 0]: readonly number[]): void {
  api.score = blue;
  api.theirs = red;
}

/** Koniec meczu, w którym czerwonymi może grać komputer. */
export function endMatch(api: RetroGameApi, [blue, red]: Pair<number>): void {
  if (blue === red) api.endSound = 'draw';
  else api.endSound = !api.two && red > blue ? 'gameover' : 'win';
  api.end();
}

export const drawStarter = ({ first, two, chance }: RetroGameApi): Side =>
  first ?? (two && chance() < 0.5 ? 1 : 0);
