/** Tekst z dokumentów. Te funkcje jadą do wątku jako tekst, więc sięgają tylko do siebie nawzajem. */

export function looksLikeRawPdf(text: string): boolean {
  const start = text.slice(0, 5000).trim();
  if (start.startsWith('%PDF-')) return true;
  return /\bendobj\b/.test(start) && /\/Type\s*\/(Catalog|Page|StructElem|XObject|Font)/.test(start);
}

export function tidyLines(text: string): string {
  const lines = text.split('\n').map((line) => line.trimEnd());
  return lines
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
}

export function xmlToPlain(xml: string): string {
  const named: Record<string, string> = { lt: '<', gt: '>', amp: '&', quot: '"', apos: "'" };
  const text = xml
    .replace(/<(?:w|text):tab(?:\s[^<>]*)?\/?>/g, '\t')
    .replace(/<(?:w:br|text:line-break)(?:\s[^<>]*)?\/?>/g, '\n')
    .replace(/<text:s(?:\s[^<>]*)?\/>/g, ' ')
    .replace(/<\/(?:w:p|text:p|text:h|p|tr|h[1-6]|si|row)>/gi, '\n')
    .replace(/<[^<>]*>/g, '')
    .replace(/&(?:(lt|gt|amp|quot|apos)|#(\d+)|#x([0-9a-fA-F]+));/g, (whole, name, decimal, hex) => {
      if (name) return named[name] ?? whole;
      const code = decimal ? Number(decimal) : Number.parseInt(hex, 16);
      return code <= 0x10ffff ? String.fromCodePoint(code) : whole;
    });
  return tidyLines(text);
}

/** Komórki arkusza trzymają tylko numery tekstów; teksty spoza pierwszego arkusza idą przed nim. */
export function sheetToPlain(sharedXml: string, sheetXml: string): string {
  const shared = sharedXml
    .split(/<si(?=[\s/>])/)
    .slice(1)
    .map((item) => xmlToPlain(`<si${item}`));
  const unused = new Set(shared.keys());
  const cellText = (cell: string) => {
    const value = xmlToPlain(`<c${cell.replace(/<f[\s>][^<]*<\/f>/, '')}`);
    if (!/^[^>]*\st="s"/.test(cell)) return value;
    unused.delete(Number(value));
    return shared[Number(value)] ?? '';
  };
  const rows = (sheetXml.split('</sheetData>')[0] ?? '').split(/<row(?=[\s/>])/).slice(1);
  const lines = rows.map((row) =>
    row
      .split(/<c(?=[\s/>])/)
      .slice(1)
      .map(cellText)
      .join('\t'),
  );
  return tidyLines(`${[...unused].map((index) => shared[index]).join('\n')}\n\n${lines.join('\n')}`);
}

export function rtfToPlain(rtf: string): string {
  const notText = /^(fonttbl|colortbl|stylesheet|info|pict|listtable|listoverridetable|themedata)$/;
  const signs: Record<string, string> = {
    par: '\n',
    pard: '\n',
    line: '\n',
    // TextEdit na Macu kończy akapit samym ukośnikiem przed końcem wiersza.
    '\n': '\n',
    '\r': '\n',
    row: '\n',
    tab: '\t',
    cell: '\t',
    '~': ' ',
    _: '-',
    '\\': '\\',
    '{': '{',
    '}': '}',
    endash: '–',
    emdash: '—',
    lquote: '‘',
    rquote: '’',
    ldblquote: '“',
    rdblquote: '”',
    bullet: '•',
  };
  const page = /\\ansicpg(125\d|874)\b/.exec(rtf)?.[1] ?? '1250';
  const decoder = new TextDecoder(page === '1259' ? 'windows-1250' : `windows-${page}`);
  const outer: { hidden: boolean; spares: number }[] = [];
  let group = { hidden: false, spares: 1 };
  /** Po `\uN` stoją znaki zastępcze dla starych czytników. */
  let toSkip = 0;
  let text = '';
  const write = (piece: string) => {
    if (!group.hidden) text += piece.slice(toSkip);
    toSkip = Math.max(0, toSkip - piece.length);
  };

  const tokens = /\\'([0-9a-f]{2})|\\([a-z]+)(-?\d+)? ?|\\(.)|([{}])|([^\\{}\r\n]+)/gis;
  for (const [, hex, word, number, symbol, brace, plain] of rtf.matchAll(tokens)) {
    const control = word ?? symbol ?? '';
    if (brace === '{') outer.push({ ...group });
    else if (brace) group = outer.pop() ?? group;
    else if (plain) write(plain);
    else if (hex) write(decoder.decode(Uint8Array.of(Number.parseInt(hex, 16))));
    else if (control === '*' || notText.test(control)) group.hidden = true;
    else if (control === 'uc') group.spares = Number(number ?? 1);
    else if (control === 'u') {
      toSkip = 0;
      write(String.fromCharCode(Number(number)));
      toSkip = group.spares;
    } else if (Object.hasOwn(signs, control)) write(signs[control] ?? '');
    if (brace) toSkip = 0;
  }
  return tidyLines(text);
}
