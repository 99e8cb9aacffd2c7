/*
 * Checks the show modules together with captions, the TV background and the snake demo, mostly
 * through tables of inputs and expected results. Time and chance are passed in as plain arguments,
 * so no test here waits or depends on luck. banksOf wraps the preset banks in a recorder that
 * tells which names one action loaded.
 */
import { expect, test } from 'vitest';
import { defaultNapis2 } from '../../../ui/common/napis2.ts';
import { sanitizeNapis2 } from '../captions.ts';
import { advance, newSnakeDemo, press, togglePause } from '../snake-demo.ts';
import { type PartyBackground, tvBackground } from '../tv-background.ts';
import { defaultStyle, patchStyle } from './overlay-style.ts';
import { createPresetBanks } from './preset-banks.ts';
import { dueScene, readBank, styleFromScene } from './scene-bank.ts';
import { createBeatDetector, flashFactor } from './strobe.ts';

/**
 * Names count from 1 while indexes count from 0, so `nr 42` is the entry at index 41.
 */
function banksOf(count: number) {
  const loaded: string[] = [];
  const banks = createPresetBanks((name) => loaded.push(name));
  banks.fill(
    Array.from({ length: count }, (_, index) => `nr ${index + 1}`),
    0.5,
  );
  // Clearing the log first means the result covers this one action; an empty string means that
  // nothing was loaded.
  const after = (act: () => void) => {
    loaded.length = 0;
    act();
    return loaded.join();
  };
  return {
    banks,
    after,
    channels: (a: number, b: number) => after(() => banks.applyPresetsFromChannels(a, b)),
  };
}

test('dwa kanały wybierają motyw z dwóch banków, ale nie pierwszym stanem', () => {
  const { channels } = banksOf(1000);
  // The moves share one set of banks, so their order matters. The first only sets the starting
  // point. Raising the second channel from 8 to 9 moves the choice 240 names on, from `nr 42` to
  // `nr 282`, while 8 still loads nothing new.
  const moves = [
    [40, 0],
    [41, 0],
    [41, 8],
    [41, 9],
    [0, 255],
    [0, 8],
    [255, 0],
  ] as const;
  expect(moves.map(([a, b]) => channels(a, b))).toEqual([
    '',
    'nr 42',
    '',
    'nr 282',
    'nr 1000',
    'nr 1',
    'nr 255',
  ]);
});

test('motyw wybrany ręcznie przetrwa drgnięcia suwaka, a nowa scena niczego nie wczytuje', () => {
  const { banks, after, channels } = banksOf(200);
  channels(0, 0);
  expect(after(() => banks.step(-1))).toBe('nr 100');
  // Levels 3 and 6 are too close to the earlier 0 to replace the manual choice; 10 is far enough
  // to take over.
  expect([channels(3, 0), channels(6, 0), channels(10, 0)]).toEqual(['', '', 'nr 9']);
  banks.newScene();
  expect([channels(200, 0), channels(200, 99), after(() => banks.step(1))]).toEqual(['', '', '']);
});

test('stroboskop błyska na basie, najwyżej co 300 ms', () => {
  const { detectMilkdropBeat } = createBeatDetector();
  // The 1.5 at 1016 is a jump from 1, so it counts. The 2 at 1100 comes only 84 ms later and is
  // refused. The 1.1 at 1416 is too low for a jump but exceeds 1.06 times the average, which is
  // the other way to score a beat.
  const frames = [
    [1000, 1],
    [1016, 1.5],
    [1100, 2],
    [1400, 1],
    [1416, 1.1],
  ] as const;
  expect(frames.map(([at, bass]) => detectMilkdropBeat({ bass, bass_att: 1 }, at))).toEqual([
    false,
    true,
    false,
    false,
    true,
  ]);
  // Level 7 is below STROBE_FROM, so it leaves the picture alone. At full level the dark phase is
  // 1 - 0.85 = 0.15, and a beat with bass 2 gives 1 + 1.8 + 0.5 = 3.3.
  const factors = [flashFactor(7, true, 2), flashFactor(255, false, 1), flashFactor(255, true, 2)];
  expect(factors.map((factor) => factor.toFixed(2))).toEqual(['1.00', '0.15', '3.30']);
});

test.for([
  [{ index: 7 }, 0, 1],
  [{ index: -1 }, 0, 2],
  [{ index: 2, intervalSec: 5 }, 95_000, 0],
  [{ intervalSec: 1 }, 96_000, undefined],
  [{ intervalSec: 0 }, 41_000, undefined],
  [{ enabled: false }, 0, undefined],
] as const)('rotacja %o, ostatnia zmiana %i: scena %s', ([playback, lastAt, scene]) => {
  // The null entry is dropped, so the indexes wrap over three scenes. With the clock at 100 000, a
  // last change at 95 000 is exactly 5 seconds old and already due.
  const bank = readBank({ scenes: [{}, null, {}, {}], playback: { enabled: true, ...playback } });
  expect(dueScene(bank, lastAt, 100_000)).toBe(scene);
});

test('styl trzyma się granic, także ze starych plików', () => {
  expect(
    patchStyle(defaultStyle(), { logo: { sizePct: 'duże', dimmer: 255 }, text: { effectIndex: 99 } }),
  ).toMatchObject({
    logo: { sizePct: 10, visible: false },
    text: { effectIndex: 14, shadow: 180 },
  });
  expect(readBank({ logoSizePct: 33 }).liveStyle.logo.sizePct).toBe(33);
  // Level 255 divided by 17 gives 15, which is then held to the last effect, 14; size 51 of 255 is
  // 20 percent.
  expect(styleFromScene({ text: { effect: 255, size: 51 } })).toMatchObject({ effectIndex: 14, sizePct: 20 });
});

// The line break is normalised before the text is cut to 400 characters, hence 398 letters after
// `a` and the break. The last row shows that rejected values leave the defaults, even for
// `toString`, a name plain objects inherit.
test.for([
  [{ text: `a\r\n${'b'.repeat(400)}` }, { text: `a\n${'b'.repeat(398)}` }],
  [
    { fontSize: 3, zLayers: 7.5, fontIndex: 12.6 },
    { fontSize: 4, zLayers: 8, fontIndex: 12 },
  ],
  [
    { color: '#AABBCC', preset: 'neon' },
    { color: '#AABBCC', preset: 'neon' },
  ],
  [{ color: '#abc', fontSize: 'x', zDepth: null, visible: 1, preset: 'toString', extra: 1 }, {}],
])('napis przyjmuje tylko to, co ma sens (%#)', ([patch, taken]) => {
  expect(sanitizeNapis2(patch)).toEqual({ ...defaultNapis2(), ...taken });
});

const PARTY: PartyBackground = {
  active: true,
  currentIndex: 0,
  finalScreenVisible: false,
  activePartyQuestionType: 'FAMILIADA',
  fastBgName: '',
  fastBgDim: 45,
  bgVizEnabled: true,
  bgVizPresetIndex: 3,
  bgVizOpacity: 25,
};

// In the first row the bulb board wins over a chosen background. In the last one the party is
// inactive, so the quiz decides and its visibility of 60 becomes a dim of 40.
test.for([
  [{ fastBgName: 'x1' }, { kind: 'none' }],
  [{ currentIndex: -1 }, { kind: 'milkdrop', presetIndex: 3 }],
  [
    { finalScreenVisible: true, fastBgName: 'x1' },
    { name: 'x1', dim: 45 },
  ],
  [{ activePartyQuestionType: 'QUIZ', bgVizEnabled: false }, { kind: 'none' }],
  [
    { active: false, fastBgName: 'x1' },
    { name: 'Deruzede', dim: 40 },
  ],
] as const)('tło przy %o', ([party, background]) => {
  const quiz = { enabled: true, name: 'Deruzede', visibility: 60 };
  expect(tvBackground({ ...PARTY, ...party }, quiz)).toMatchObject(background);
});

test('wąż nie zawraca, a po końcu czeka cztery sekundy i na puszczenie klawiszy', () => {
  const game = newSnakeDemo(() => 0);
  // The first press starts the game and steps right to x 5, because left would be a reversal. Up
  // is then queued, and the second left is refused since the snake still faces right.
  press(game, 'left');
  press(game, 'up');
  press(game, 'left');
  advance(game, 180, true);
  togglePause(game);
  // Nine seconds spent paused must not turn into moves; togglePause throws the collected time
  // away.
  advance(game, 9000, true);
  togglePause(game);
  expect(game.snake[0]).toEqual({ x: 5, y: 5 });
  const modeAfter = (ms: number, held: boolean) => {
    advance(game, ms, held);
    press(game);
    return game.mode;
  };
  // The snake hits the top wall within the first 2000 ms. After 5000 ms more the wait is over, but
  // the held key still blocks a restart until it is released.
  expect([modeAfter(2000, true), modeAfter(5000, true), modeAfter(0, false)]).toEqual([
    'over',
    'over',
    'play',
  ]);
});
