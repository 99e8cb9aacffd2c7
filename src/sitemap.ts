/** Adres każdej strony i plik, który ją rysuje. Budowa stron i serwer czytają tę samą listę. */
export const sitemap: Readonly<Record<string, string>> = {
  '/start.html': 'src/venue/web/start.html',
  '/certyfikat.html': 'src/core/web/certyfikat.html',
};
