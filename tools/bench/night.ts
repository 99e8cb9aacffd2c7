import { startVitest } from 'vitest/node';
import { PATIENCE } from '../../test/patience.ts';

const LONGEST_MS = 3_600_000;

/** Wesele prowadzą te same pomoce co w teście, a one działają tylko w Vitest. */
export async function measureNight() {
  const vitest = await startVitest('test', [], {
    config: false,
    watch: false,
    include: ['test/wedding/memory.ts'],
    testTimeout: LONGEST_MS,
    expect: { poll: PATIENCE },
    disableConsoleIntercept: true,
  });
  await vitest.close();
}
