/** Zdjęcia zmniejszane w stronie, zanim gdziekolwiek pójdą. */

export const SCREEN_WIDTH = 1920;
export const PHONE_WIDTH = 500;

/** Rozkodowany raz, bo z jednego zdjęcia robi się duży obrazek i miniaturę. */
export async function openPicture(file: Blob): Promise<HTMLImageElement> {
  // Reading the bytes first gives an unreadable file its own message, separate from a picture that
  // will not decode.
  const bytes = await file.arrayBuffer().catch(() => {
    throw new Error('Błąd odczytu pliku');
  });
  const address = URL.createObjectURL(new Blob([bytes], { type: file.type }));
  const picture = new Image();
  picture.src = address;
  try {
    await picture.decode();
    return picture;
  } catch {
    throw new Error('Błąd ładowania obrazka');
  } finally {
    // Released on success too: the picture is decoded by now and no longer needs the address.
    URL.revokeObjectURL(address);
  }
}

/** Zmniejsza do podanej szerokości, nigdy nie powiększa. */
export async function resizeImage(
  picture: HTMLImageElement,
  maxWidth: number,
  quality = 0.85,
): Promise<Blob> {
  const { naturalWidth, naturalHeight } = picture;
  const canvas = document.createElement('canvas');
  canvas.width = Math.min(naturalWidth, maxWidth);
  // Keeps the proportions: 4000×3000 at a limit of 1920 gives 1920×1440. A very flat picture would
  // round down to 0 rows, so at least one is kept.
  canvas.height = Math.max(1, Math.floor((naturalHeight * canvas.width) / naturalWidth));
  const pen = canvas.getContext('2d');
  if (pen) {
    pen.imageSmoothingQuality = 'high';
    pen.drawImage(picture, 0, 0, canvas.width, canvas.height);
  }
  const bytes = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/webp', quality));
  // `toBlob` hands over null when the canvas cannot be encoded.
  if (!pen || !bytes) throw new Error('Błąd kompresji obrazka');
  return bytes;
}
