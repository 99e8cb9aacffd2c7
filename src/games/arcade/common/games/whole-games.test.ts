/*
 * Plays the arcade games through to their end, with random button mashing or with their own bots,
 * and compares their pace at two frame rates. playOut is the shared loop: it advances a game in
 * quarter seconds, checks numbers and HUD text on the way and expects it to finish.
 */
import { expect, test } from 'vitest';
import { arcadeOf, GAMES, paceOf, padHolding, seeded } from '../../../../../test/arcade.ts';
import { BUTTONS } from '../kit/pads.ts';

/**
 * The default seeds 0 to 3 cover one and two players at both 20 and 60 Hz in the mashing test.
 */
const SEEDS = Array.from({ length: Number(process.env.ARCADE_SEEDS ?? 4) }, (_, seed) => seed);
const HOUR = 3600;

function expectSoundNumbers(state: unknown) {
  // Used only to walk the nested state: the replacer sees NaN and Infinity before JSON would turn
  // them into null.
  JSON.stringify(state, (key, value) => {
    if (typeof value === 'number' && !Number.isFinite(value)) throw new Error(`${key} = ${value}`);
    return value;
  });
}

function playOut(arcade: ReturnType<typeof arcadeOf>, everyQuarter = () => {}) {
  // The cap is an hour of game time; a game still running then fails the mode check below.
  for (let time = 0; time < HOUR && arcade.api.mode === 'play'; time += 0.25) {
    everyQuarter();
    arcade.run(0.25);
    // Steps of 0.25 add up exactly in floating point, so this test does hit whole multiples of 5.
    if (time % 5 === 0) expectSoundNumbers(arcade.state());
    expect(arcade.cabinet.hud).not.toMatch(/undefined|NaN/);
  }
  expect(arcade.api.mode).toBe('over');
  expectSoundNumbers([arcade.state(), arcade.api.score, arcade.api.theirs]);
}

test.each(GAMES)('$id: kto wali w pad na oślep, dochodzi do końca gry', (game) => {
  for (const seed of SEEDS) {
    const chance = seeded(seed);
    const two = seed % 2 === 1;
    const arcade = arcadeOf(
      game,
      { two, tour: true },
      { chance: seeded(seed + 100), hz: seed % 4 < 2 ? 20 : 60 },
    );
    // Draws a new set of held buttons per quarter second, each with a 30% chance.
    const mash = () => padHolding(...BUTTONS.filter(() => chance() < 0.3));
    playOut(arcade, () => {
      arcade.controls.pads = two ? [mash(), mash()] : [mash()];
    });
  }
});

// Pokaz skoczni powtarza pierwszy skok i końca nie ma.
test.each(GAMES.filter(({ id, bot }) => bot && id !== 'skoki2'))(
  '$id: boty pokazu zdobywają punkty i kończą grę',
  (game) => {
    for (const seed of SEEDS) {
      const arcade = arcadeOf(game, { two: seed % 2 === 0, demo: true }, { chance: seeded(seed) });
      playOut(arcade);
      expect(arcade.api.score + arcade.api.theirs).toBeGreaterThan(0);
    }
  },
);

test.each(GAMES)('$id idzie tak samo szybko przy 60 i 120 Hz', (game) => {
  // One decimal place of precision lets the ratio stray by less than 0.05.
  expect(paceOf(game, 120) / paceOf(game, 60)).toBeCloseTo(1, 1);
});
