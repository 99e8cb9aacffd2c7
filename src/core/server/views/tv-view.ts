import type { GameMode, ScreenMode, ScreenStatePayload, ScreenSwitchPayload } from '../../common/views.ts';
import type { PageConnection } from '../hub.ts';

/**
 * Wpis jednego widoku telewizora. Pokój oddaje taki wpis i to wszystko:
 * przełącznik wykonuje wpisy w kolejności listy.
 */
export interface TvView {
  mode: ScreenMode;
  /** Tryb gry, który widok ustawia. */
  gameMode?: GameMode;
  /** Strona dla telefonów; bez niej goście zostają w poprzedniej grze. */
  guestPage?: { url: string; name: string };
  /** Gra ma pytanie, wynik albo punkty, których kafelek nie może jej zabrać. */
  isUnderWay?(): boolean;
  /** Gra się skończyła: kafelek ją jeszcze przywróci, ale koniec programu nikomu już nic nie zabierze. */
  isOver?(): boolean;
  /** Gra, do której nikt na widowni nie potrzebuje telefonu: „Koniec duvadoy” jej nie kończy. */
  isOnStage?(): boolean;
  /** Widać włączone kody wejścia do gry, czyli nie zasłania ich na przykład pytanie. */
  takesCodes?(): boolean;
  /** Pytanie do gospodarza, dopóki przejście na inny widok zakończyłoby grę; każdą zmianę mówi `tellStake`. */
  lostElsewhere?(): string | undefined;
  /**
   * Sala przestaje widzieć grę, ktokolwiek to sprawił: staje jej zegar i dźwięk.
   * Kamera, strumień i pulpit się nie liczą (`stageAfter`).
   */
  unseen?(): void;
  /** Sala widzi grę, pierwszy raz albo znowu: zegar idzie dalej. */
  seen?(): void;
  /** Pokój socket.io ze stronami tej gry na telewizorze; z nim sala widzi grę dopiero, gdy któraś stoi. */
  screens?: string;
  /** Telewizor przechodzi na ten widok; `resume` to powrót do gry bez ekranu startowego. */
  enter?(resume: boolean): void;
  /** Telewizor przechodzi na którykolwiek inny widok. */
  elsewhere?(): void;
  /** Wszyscy już wiedzą o przejściu na ten widok. */
  entered?(): void;
  /** Pola dopisywane do każdego `screen_switch`. */
  switchFields?(shown: ScreenMode): Partial<ScreenSwitchPayload>;
  /** Pola dopisywane do stanu dla dołączającego ekranu albo panelu. */
  stateFields?(): Partial<ScreenStatePayload>;
  /** Co jeszcze dostaje ekran albo panel, który dołącza. */
  greet?(connection: PageConnection): void;
}
