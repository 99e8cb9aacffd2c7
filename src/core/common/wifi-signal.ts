/** Jak dobrze telefon gospodarza słyszy sieć; pokazuje to strona startowa. */
export interface PhoneWifiSignal {
  stars: number;
  medianMs?: number | null;
  at: number | null;
  stale: boolean;
}

declare module './events.ts' {
  interface PageToServer {
    wifi_signal: (report: { stars: number; medianMs: number | null }) => void;
  }
  interface ServerToPage {
    wifi_signal: (signal: PhoneWifiSignal) => void;
  }
}
