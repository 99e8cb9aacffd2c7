import type { nothing, TemplateResult } from 'lit';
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
  /** Raz, przy wczytaniu strony: własne zdarzenia sceny. */
  start?(tv: Tv): void;
  /** Każdy nowy stan, także cudzej sceny, zanim wybierze się scenę. */
  follow?(state: TvState, tv: Tv): void;
  fits(state: TvState, tv: Tv): boolean;
  view(state: TvState, tv: Tv): TemplateResult;
  /** Scena się pojawia: dźwięk, animacja wejścia. `before` to poprzedni stan, także innej sceny. */
  enter?(state: TvState, tv: Tv, before: TvState | undefined): void;
  /** Następny stan tej samej sceny, już narysowany. */
  update?(state: TvState, tv: Tv, before: TvState): void;
  leave?(tv: Tv): void;
}

/** Rysuje się w każdej scenie, pod nią albo nad nią (decyduje jej własny `z-index`). */
export interface Overlay {
  name: string;
  start?(tv: Tv): void;
  view(state: TvState, tv: Tv): TemplateResult | typeof nothing;
}

/** Wszystko, czego scena potrzebuje poza stanem. */
export interface Tv {
  readonly connection: Connection;
  readonly sound: TvSound;
  readonly codes: JoinCodes;
  /** Strona stoi w ramce programu na telewizorze, więc nie ma własnych przycisków. */
  readonly inTvShell: boolean;
  /** Tę samą stronę prowadzi teraz Party Quiz. */
  readonly party: boolean;
  /** Odblokowuje dźwięk i prosi o pełny ekran, tak jak pierwsze dotknięcie. */
  initAudioContext(): void;
  /** Rysuje jeszcze raz z tego samego stanu, np. po kroku animacji; scena może się przy tym zmienić. */
  redraw(): void;
  /** Ostatni stan, razem z poprawkami. */
  readonly state: TvState;
  /** Mała wiadomość gry wyprzedza pełny stan: sceny dostają jej pola tak, jakby przyszły w nim. */
  amend(fields: TvState): void;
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

/** Odtwarzacze strony. Zatrzymanie odwołuje też to, co dopiero miało zagrać. */
export interface TvSound {
  /** Efekt `/uploads/sfx/<name>.mp3`. */
  playSFX(name: string): void;
  /** Nazwa efektu, który gra albo zaraz zagra. */
  readonly playingSFX: string | undefined;
  /** Ten sam utwór, gdy już gra, zatrzymuje. */
  playMusic(url: string): void;
  playClock(): void;
  stopClock(): void;
  playPodiumMusic(): void;
  stopPodiumMusic(): void;
  startShipsBG(): void;
  stopShipsBG(): void;
  /** Podkład sceny, w pętli; ten sam plik gra dalej. `level`: część głośności gier. */
  playBackground(url: string, level?: number): void;
  stopBackground(): void;
  stopAllAudio(): void;
  /** Głośność gier, od 0 do 1, dla scen z własnymi odtwarzaczami. */
  readonly gamesVolume: number;
  onVolume(changed: () => void): void;
  /** Dźwięk jest już odblokowany dotknięciem albo przez program na telewizorze. */
  readonly unlocked: boolean;
}
