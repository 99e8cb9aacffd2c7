import { GAME_MODES, type GameMode } from '../../common/views.ts';
import type { EventFamily } from '../hub.ts';

export interface GameModes {
  readonly gameMode: GameMode | null;
  /** Zmienia tryb; `false`, gdy był już taki. */
  setGameMode(next: GameMode, source: string): boolean;
  /** Wejście do gry z panelu: jak `setGameMode`, ale gra może zacząć rundę od nowa. */
  enterGameMode(next: GameMode, source: string): boolean;
  onChange(listener: (next: GameMode, previous: GameMode | null) => void): void;
  onEnter(listener: (mode: GameMode, changed: boolean) => void): void;
  events: EventFamily;
}

/** Który silnik gry rządzi telewizorem i stanem wysyłanym do wszystkich. */
export function createGameModes(): GameModes {
  let gameMode: GameMode | null = null;
  const changeListeners: Parameters<GameModes['onChange']>[0][] = [];
  const enterListeners: Parameters<GameModes['onEnter']>[0][] = [];

  function setGameMode(next: GameMode, source: string): boolean {
    if (next === gameMode) return false;
    const previous = gameMode;
    console.log(`🎮 Tryb gry: ${previous ?? 'brak'} → ${next} (${source || '?'})`);
    gameMode = next;
    for (const tell of changeListeners) tell(next, previous);
    return true;
  }

  function enterGameMode(next: GameMode, source: string): boolean {
    const changed = setGameMode(next, source);
    for (const tell of enterListeners) tell(next, changed);
    return changed;
  }

  const events: EventFamily = (connection) => {
    connection.on('set_game_mode', (wanted) => {
      const mode = GAME_MODES.find((known) => known === wanted);
      // Gość może tylko potwierdzić tryb, który już trwa: tak łączą się tablety z przyciskami.
      if (!mode || (!connection.isOperator && mode !== gameMode)) return;
      if (mode === 'quiz' || mode === 'party') enterGameMode(mode, 'set_game_mode');
    });
  };

  return {
    get gameMode() {
      return gameMode;
    },
    setGameMode,
    enterGameMode,
    onChange: (listener) => changeListeners.push(listener),
    onEnter: (listener) => enterListeners.push(listener),
    events,
  };
}
