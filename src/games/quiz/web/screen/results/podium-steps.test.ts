/*
 * Feeds runs of raw step commands through nextStep and checks the step shown after each one, for
 * players and for two teams.
 */
import { expect, test } from 'vitest';
import { nextStep, type PodiumStep } from './podium-steps.ts';

test.each<[string, boolean, unknown[], PodiumStep[]]>([
  ['gracze po kolei', false, [0, 3, 2, 1], [0, 3, 2, 1]],
  ['od razu pierwsze miejsce', false, [0, 1], [0, 1]],
  ['krok, którego nie ma, nic nie zmienia', false, [3, 5, 2, 'x'], [3, 3, 2, 0]],
  ['krok tekstem', false, ['3'], [3]],
  ['drużyny: trzecie miejsce to drugie', true, [0, 3, 2, 1], [0, 2, 2, 1]],
  ['drużyny: odsłonięta nie znika', true, [1, 2, 0, 2], [1, 1, 0, 2]],
])('podium, %s', (_name, teams, asked, shown) => {
  let current: PodiumStep = 0;
  const steps = asked.map((step) => {
    // Each result becomes the next call's current: in [3, 5, 2, 'x'] the unknown 5 keeps 3, while
    // 'x' turns into NaN and then 0.
    current = nextStep(step, current, teams);
    return current;
  });
  expect(steps).toEqual(shown);
});
