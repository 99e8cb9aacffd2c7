import type { TemplateResult } from 'lit';
import type { Connection } from '../../../../ui/web/connection.ts';
import type { UpdateStatePayload } from '../../common/state.ts';

/**
 * Telewizor quizu pokazuje naraz jedną scenę: pierwszą z listy `scenes.ts`, która pasuje do stanu.
 * Inne pokoje dokładają swoje sceny i nakładki do tej samej listy.
 */

export type TvState = Readonly<Partial<UpdateStatePayload>>;

export interface Scene {
  /** Staje się `data-scene` na `body`. */
  name: string;
  fits(state: TvState, tv: Tv): boolean;
  view(state: TvState, tv: Tv): TemplateResult;
  /** Scena się pojawia: dźwięk, animacja wejścia. `before` to poprzedni stan, także innej sceny. */
  enter?(state: TvState, tv: Tv, before: TvState | undefined): void;
  /** Następny stan tej samej sceny, już narysowany. */
  update?(state: TvState, tv: Tv, before: TvState): void;
  leave?(tv: Tv): void;
}

/** Wszystko, czego scena potrzebuje poza stanem. */
export interface Tv {
  readonly connection: Connection;
  readonly sound: TvSound;
  readonly codes: JoinCodes;
  /** Strona stoi w ramce programu na telewizorze, więc nie ma własnych przycisków. */
  readonly inTvShell: boolean;
  /** Rysuje jeszcze raz z tego samego stanu, np. po kroku animacji. */
  redraw(): void;
}

/** Obrazy kodów z ostatnich wiadomości; brak znaczy, że serwer kod wycofał. */
export interface JoinCodes {
  wifi?: string;
  wifiName?: string;
  local?: string;
  tunnel?: string;
  admin?: string;
  adminUrl?: string;
}

/** Pięć odtwarzaczy strony. Zatrzymanie odwołuje też to, co dopiero miało zagrać. */
export interface TvSound {
  /** Efekt `/uploads/sfx/<name>.mp3`. */
  playSFX(name: string): void;
  playMusic(url: string): void;
  playClock(): void;
  stopClock(): void;
  playPodiumMusic(): void;
  stopPodiumMusic(): void;
  startShipsBG(): void;
  stopShipsBG(): void;
  stopAllAudio(): void;
  /** Dźwięk jest już odblokowany dotknięciem albo przez program na telewizorze. */
  readonly unlocked: boolean;
}
