// Robi z pełnych krojów małe pliki, które telefon gościa pobierze w chwilę.
// Wynik jest w repozytorium; uruchom ponownie po zmianie znaków albo grubości: node tools/fonts.js

import { copyFile, readFile, writeFile } from 'node:fs/promises';
import subsetFont from 'subset-font';

const packages = new URL('../node_modules/@fontsource-variable/', import.meta.url);
const target = new URL('../src/ui/common/fonts/', import.meta.url);

const ascii = String.fromCharCode(...Array.from({ length: 95 }, (_, i) => 32 + i));
const latin = `${ascii}\u00a0óÓäöüßÄÖÜáéèêëíúçñøåÁÉÍÚÇÑØÅ„”“‚’‘«»–—…·•−×÷±°²§€†`;
// Polskie litery (poza „ó”) kroje trzymają w osobnym pliku, więc i u nas są osobno.
const polish = 'ąćęłńśźżĄĆĘŁŃŚŹŻ';
const figures = '0123456789 \u00a0ABCDE+-–−:,.%/×';

const title = { opsz: 36, wdth: 88, wght: 780 };
const text = { wght: { min: 400, max: 700 } };

const bricolage = 'bricolage-grotesque/files/bricolage-grotesque';
const cuts = [
  { to: 'bricolage.woff2', from: `${bricolage}-latin-standard-normal.woff2`, chars: latin, axes: title },
  {
    to: 'bricolage-pl.woff2',
    from: `${bricolage}-latin-ext-standard-normal.woff2`,
    chars: polish,
    axes: title,
  },
  {
    to: 'bricolage-figures.woff2',
    from: `${bricolage}-latin-standard-normal.woff2`,
    chars: figures,
    axes: { ...title, wdth: 100, wght: 800 },
    features: ['tnum'],
  },
  { to: 'lexend.woff2', from: 'lexend/files/lexend-latin-wght-normal.woff2', chars: latin, axes: text },
  {
    to: 'lexend-pl.woff2',
    from: 'lexend/files/lexend-latin-ext-wght-normal.woff2',
    chars: polish,
    axes: text,
  },
];

for (const { to, from, chars, axes, features = ['ccmp', 'locl', 'kern', 'mark', 'tnum'] } of cuts) {
  const font = await subsetFont(await readFile(new URL(from, packages)), chars, {
    targetFormat: 'woff2',
    variationAxes: axes,
    keepFeatures: features,
    noHinting: true,
  });
  await writeFile(new URL(to, target), font);
  console.log(`${to}: ${(font.length / 1024).toFixed(1)} kB`);
}

await copyFile(new URL('bricolage-grotesque/LICENSE', packages), new URL('bricolage-LICENSE.txt', target));
await copyFile(new URL('lexend/LICENSE', packages), new URL('lexend-LICENSE.txt', target));

// Pismo tablicy z żarówek stoi pod stałym adresem, bo korzysta z niego kilka gier.
const lamps = new URL('../public/fonts/familiada-custom/', import.meta.url);
for (const [to, subset, chars, targetFormat] of [
  ['familiada-fixed.woff2', 'latin', latin, 'woff2'],
  ['familiada-fixed.ttf', 'latin', latin, 'sfnt'],
  ['familiada-fixed-pl.woff2', 'latin-ext', polish, 'woff2'],
]) {
  const whole = await readFile(new URL(`doto/files/doto-${subset}-full-normal.woff2`, packages));
  const options = { targetFormat, variationAxes: { wght: 900, ROND: 100 }, noHinting: true };
  await writeFile(new URL(to, lamps), await subsetFont(whole, chars, options));
}
await copyFile(new URL('doto/LICENSE', packages), new URL('LICENSE.txt', lamps));
