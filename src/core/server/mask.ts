/** Ukrywa sekrety z adresu (klucz gospodarza, hasło Wi-Fi gości), zanim trafi on do logu. */
export const maskAddress = (url: string): string =>
  url.replace(/([?&#](?:k|pass|password)=)[^&#]*/gi, '$1***');
