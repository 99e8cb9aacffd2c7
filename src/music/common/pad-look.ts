const GAP = 14;
const WIDE_FROM = 700;
const SMALLEST_SIDE = 120;

export interface GridFit {
  columns: number;
  side: number;
}

/** Największe kwadraty, które zmieszczą się naraz na szerokim ekranie; telefon zostaje przy dwóch kolumnach. */
export function fitGrid(width: number, height: number, count: number): GridFit | undefined {
  if (width < WIDE_FROM || height < 100 || count === 0) return undefined;
  const share = (length: number, parts: number) => (length - (parts - 1) * GAP) / parts;
  let best = { columns: 1, side: 0 };
  for (let columns = 1; columns <= count; columns++) {
    const side = Math.min(share(width, columns), share(height, Math.ceil(count / columns)));
    if (side > best.side) best = { columns, side };
  }
  if (best.side >= SMALLEST_SIDE) return { ...best, side: Math.floor(best.side) };
  const columns = Math.max(2, Math.floor((width + GAP) / (SMALLEST_SIDE + GAP)));
  return { columns, side: Math.floor(share(width, columns)) };
}

function channelsOf(color: string): number[] {
  const plain = color.toLowerCase().replace(/\s/g, '');
  const hex = plain === 'white' || plain === '#fff' ? '#ffffff' : plain;
  return (/^#(\w\w)(\w\w)(\w\w)$/.exec(hex)?.slice(1) ?? ['0', '0', '0']).map((pair) =>
    Number.parseInt(pair, 16),
  );
}

export const isAlmostWhite = (color: string): boolean =>
  channelsOf(color).reduce((sum, channel) => sum + channel) / 3 > 240;

/** Biały napis ginie na żółtym i na błękitnym. */
export function inkOn(color: string): string {
  const [red = 0, green = 0, blue = 0] = channelsOf(color).map((channel) => (channel / 255) ** 2.2);
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue > 0.21 ? '#120d22' : '#ffffff';
}
