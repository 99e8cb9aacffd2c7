/** Ukrywa sekrety z adresu (klucz gospodarza, hasło Wi-Fi, token gościa, logowanie Google), zanim trafi on do logu. */
export const maskAddress = (url: string): string =>
  url.replace(/([?&#](?:k|pass|password|guestToken|state)=)[^&#]*/gi, '$1***');

/** Tekst, który wymyśla strona: mogłaby dopisać do logu własne wiersze albo całe megabajty. */
export const loggedText = (text: unknown): string =>
  String(text)
    .slice(0, 60)
    .replace(/\p{Cc}/gu, ' ');
