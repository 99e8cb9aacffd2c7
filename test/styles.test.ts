/*
 * Collects the quoted relative .css paths in the sources under src, resolves each against the
 * folder of the file naming it, and fails with the list of stylesheets that no file names.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';

// Zgubiony import nie psuje budowy ani tekstów: strona po prostu wychodzi bez wyglądu.
test('każdy arkusz stylów jest gdzieś wczytany', () => {
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).map((file) => join('src', file));
  const loaded = files
    .filter((file) => /\.(ts|css|html)$/.test(file))
    .flatMap((file) =>
      [...readFileSync(file, 'utf8').matchAll(/["'](\.[^"']*\.css)["']/g)].map(([, path = '']) =>
        join(dirname(file), path),
      ),
    );
  expect(files.filter((file) => file.endsWith('.css') && !loaded.includes(file))).toEqual([]);
});
