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

function opens(media: HTMLMediaElement, address: string): Promise<boolean> {
  Object.assign(media, { preload: 'metadata', muted: true });
  return new Promise((done) => {
    media.onloadedmetadata = () => done(true);
    media.onerror = () => done(false);
    media.src = address;
  });
}

/** Film w nieznanym zapisie bywa słyszalny, ale bez obrazu. */
async function hasMovingPicture(address: string): Promise<boolean> {
  const film = document.createElement('video');
  return (await opens(film, address)) && film.videoWidth > 0;
}

/** Apple Lossless, WMA albo uszkodzony plik byłby w sali ciszą. */
export const isHeard = (address: string): Promise<boolean> => opens(new Audio(), address);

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
