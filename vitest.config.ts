import { readdirSync, readFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { dirname, join } from 'node:path/posix';
import { defineConfig } from 'vitest/config';
import { BaseSequencer, type TestSpecification } from 'vitest/node';
import { PATIENCE } from './test/patience.ts';

/** Zajmują stałe porty programu, więc idą po kolei i dopiero po pozostałych. */
const WHOLE_PROGRAM = ['test/program.test.ts', 'test/desktop.test.ts'];

const tests = ['src', 'test', 'tools'].flatMap((folder) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((path) => /\.test\.[jt]s$/.test(path))
    .map((path) => join(folder, path.replaceAll('\\', '/'))),
);

/** Sieć, przeglądarka, drugi program albo zbudowane strony. */
const HEAVY =
  /^(?!import type ).*from '(playwright-core|express|socket\.io.*|node:(child_process|dgram|https?|net))'|build\/pages/m;

/** Ciężki jest też test, który bierze coś ciężkiego z `test/`. */
function isHeavy(file: string): boolean {
  const code = readFileSync(file, 'utf8');
  const helpers = [...code.matchAll(/from '(\..+)'/g)]
    .map(([, path = '']) => join(dirname(file), path))
    .filter((path) => path.startsWith('test/'));
  return HEAVY.test(code) || helpers.some(isHeavy);
}
const rules = tests.filter((file) => !isHeavy(file));

/**
 * Świeży klon nie zna czasów i zaczyna od największych plików, a testy wielu pokoi naraz są krótkie i trwają
 * najdłużej: zaczęte na końcu, szłyby same.
 */
class ManyRoomsFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const place = ({ moduleId, project }: TestSpecification) =>
      2 * project.config.sequence.groupOrder +
      (dirname(moduleId) === join(import.meta.dirname, 'test') ? 0 : 1);
    return (await super.sort(files)).sort((one, other) => place(one) - place(other));
  }
}

export default defineConfig({
  test: {
    silent: 'passed-only',
    testTimeout: 300_000,
    hookTimeout: 120_000,
    expect: { poll: PATIENCE },
    // Testy stawiają prawdziwe serwery i przeglądarki: część rdzeni zostaje dla nich.
    maxWorkers: Math.max(2, Math.round(availableParallelism() * 0.6)),
    env: { TRAMVELA_APP_PATH: import.meta.dirname },
    sequence: { sequencer: ManyRoomsFirst },
    projects: [
      { extends: true, test: { name: 'zasady', include: rules } },
      {
        extends: true,
        test: {
          name: 'pokoje',
          include: tests.filter((file) => ![...rules, ...WHOLE_PROGRAM].includes(file)),
          globalSetup: 'test/certificates.ts',
        },
      },
      {
        extends: true,
        test: {
          name: 'program',
          include: WHOLE_PROGRAM,
          globalSetup: 'test/certificates.ts',
          fileParallelism: false,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
