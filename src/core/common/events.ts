/**
 * Umowa między stronami a serwerem. Każdy pokój dopisuje tu swoje zdarzenia:
 *
 *   declare module '../../../core/common/events.ts' {
 *     interface PageToServer { familiada_reveal: (row: { index: number }) => void }
 *     interface ServerToPage { board_update: (update: FamiliadaBoardUpdate) => void }
 *   }
 */

// biome-ignore lint/suspicious/noEmptyInterface: dopisują się do niego pokoje
export interface PageToServer {}

// biome-ignore lint/suspicious/noEmptyInterface: dopisują się do niego pokoje
export interface ServerToPage {}

/**
 * To, co naprawdę przyszło z sieci: każdy w tym Wi-Fi może wysłać cokolwiek,
 * więc pola trzeba odczytać i sprawdzić, zanim zaufa się ich typowi.
 */
export type Untrusted<T> = T extends readonly unknown[]
  ? unknown
  : T extends object
    ? { readonly [K in keyof T]?: unknown }
    : unknown;
