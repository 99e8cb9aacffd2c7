import { GAME_MODES, type GameMode } from '../../common/views.ts';
import type { EventFamily } from '../hub.ts';

export interface GameModes {
  readonly gameMode: GameMode | null;
  onChange(listener: (next: GameMode, previous: GameMode | null) => void): void;
  /** Strona gry zgłosiła się w trybie, który trwa. */
  onGreeting(listener: (mode: GameMode) => void): void;
}

/** Tryb zmienia tylko przełącznik telewizora; pokoje dostają sam odczyt. */
export interface GameModeSwitch extends GameModes {
  setGameMode(next: GameMode, source: string): void;
  events: EventFamily;
}

/** Który silnik gry rządzi telewizorem i stanem wysyłanym do wszystkich: ten, którego grę sala widzi. */
export function createGameModes(): GameModeSwitch {
  let gameMode: GameMode | null = null;
  const changeListeners: Parameters<GameModes['onChange']>[0][] = [];
  const greetingListeners: Parameters<GameModes['onGreeting']>[0][] = [];

  function setGameMode(next: GameMode, source: string) {
    if (next === gameMode) return;
    const previous = gameMode;
    console.log(`🎮 Tryb gry: ${previous ?? 'brak'} → ${next} (${source})`);
    gameMode = next;
    for (const tell of changeListeners) tell(next, previous);
  }

  const events: EventFamily = (connection) => {
    connection.on('set_game_mode', (wanted) => {
      const mode = GAME_MODES.find((known) => known === wanted);
      if (mode !== 'quiz' && mode !== 'party') return;
      // Strona otwarta obok innej gry niczego jej nie zabiera. Bez telewizora grę próbuje się przy biurku.
      if (gameMode === null && connection.isOperator) setGameMode(mode, 'set_game_mode');
      if (mode === gameMode) for (const tell of greetingListeners) tell(mode);
    });
  };

  return {
    get gameMode() {
      return gameMode;
    },
    setGameMode,
    onChange: (listener) => changeListeners.push(listener),
    onGreeting: (listener) => greetingListeners.push(listener),
    events,
  };
}
