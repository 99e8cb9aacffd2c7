/** Błysk przycisku ma kolor, w jakim drużynę widać na ekranie. */
export type LightFlash = 'blue' | 'red' | 'jingle';

/** Sygnały, które gry dają konsoli świateł. */
export interface Lights {
  /** Familiada weszła na telewizor: światło gry, bez błysku. */
  wolfmixFamiliadaBase(): void;
  /** Światło gry świeci tylko przez pytanie Familiady w Party Quizie. */
  wolfmixSyncPartyQuestion(familiadaQuestion: boolean): void;
  /** Krótki błysk, po którym wraca światło gry. */
  flash(game: 'familiada' | 'party', light: LightFlash): void;
}
