/** Ukrywa sekrety z adresu (klucz gospodarza, hasło Wi-Fi gości), zanim trafi on do logu. */
export const maskAddress = (url: string): string =>
  url.replace(/([?&#](?:k|pass|password)=)[^&#]*/gi, '$1***');

/** Nazwę zdarzenia wymyśla strona: mogłaby dopisać do logu własne wiersze albo całe megabajty. */
export const loggedEventName = (event: unknown): string =>
  String(event)
    .slice(0, 60)
    .replace(/\p{Cc}/gu, ' ');
