/** Powód, który gospodarz usunie sam, więc strona mówi go zamiast zwykłego „nie wgrano”. */
export class NotOnTv extends Error {}

export const reasonOr = (usual: string, error: unknown): string =>
  error instanceof NotOnTv ? error.message : usual;

async function hasPicture(address: string): Promise<boolean> {
  const picture = new Image();
  picture.src = address;
  return picture.decode().then(
    () => true,
    () => false,
  );
}

/** Film w nieznanym zapisie bywa słyszalny, ale bez obrazu. */
function hasMovingPicture(address: string): Promise<boolean> {
  const film = Object.assign(document.createElement('video'), { preload: 'metadata', muted: true });
  return new Promise((done) => {
    film.onloadedmetadata = () => done(film.videoWidth > 0);
    film.onerror = () => done(false);
    film.src = address;
  });
}

/** Telewizor rysuje ten sam laptop: czego nie pokaże edytor, nie zobaczy i sala. */
export async function requireShownPicture(address: string): Promise<void> {
  if (!(await hasPicture(address)))
    throw new NotOnTv(
      'Telewizor nie pokaże tego zdjęcia. Otwórz je na komputerze, zapisz jako JPG i dodaj jeszcze raz.',
    );
}

const FILM = /^video\/|\.(mp4|m4v|mov|mkv|avi|webm)$/i;

export async function requireShownFile(file: File): Promise<void> {
  const address = URL.createObjectURL(file);
  try {
    if (!FILM.test(`${file.type}${file.name}`)) return await requireShownPicture(address);
    if (!(await hasMovingPicture(address)))
      throw new NotOnTv(
        'Telewizor nie pokaże tego filmu. Zapisz go w programie do filmów jako MP4 (H.264) i dodaj jeszcze raz.',
      );
  } finally {
    URL.revokeObjectURL(address);
  }
}
