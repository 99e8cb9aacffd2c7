/** Tak przedstawia się przy połączeniu strona z listy `guestPages`. */
export interface GuestPageHello {
  /** Jej adres ze spisu stron. */
  page: string;
  /** Zdarzenia, których słucha; innych serwer jej nie wysyła. */
  reads: string[];
  /** Znak przeglądarki: ten sam po odświeżeniu, w drugiej karcie i w każdej grze. */
  device?: string;
}

/** Znacznik `<meta>`, w którym budowa wpisuje stronie gościa jej adres. */
export const GUEST_PAGE_META = 'guest-page';

declare module './events.ts' {
  interface PageToServer {
    /** Strona zaczęła czegoś słuchać już po połączeniu. */
    page_reads: (event: string) => void;
  }
}
