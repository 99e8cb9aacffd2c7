/** Numery wersji zapisywano różnie; każde porównanie dzieli tekst po swojemu. */
function compare(a: string[], b: string[]): number {
  for (let place = 0; place < Math.max(a.length, b.length); place++) {
    const difference = leadingNumber(a[place]) - leadingNumber(b[place]);
    if (difference) return difference;
  }
  return 0;
}

const leadingNumber = (piece = '') => Number.parseInt(piece, 10) || 0;

/** Poniżej zera: `a` jest starsza. */
export const cmpVer = (a = '', b = ''): number => compare(a.split(/[.-]/), b.split(/[.-]/));

export const compareReleaseVersions = (a: string, b: string): number => compare(a.split('.'), b.split('.'));

export const versionGreater = (remote: string, current: string): boolean =>
  compare(remote.match(/\d+/g) ?? [], current.match(/\d+/g) ?? []) > 0;
