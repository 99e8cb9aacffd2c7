/** Kafelki samplera: to, co prowadzący odpala w trakcie zabawy. */
import { type Mixer, mixer } from '../arranging.ts';
import type { Place } from '../band.ts';
import { clockwork, crash, type Drum, kick, ride, snap, snare, timpani } from '../drums.ts';
import { keyboardLead, synthTom, twang } from '../electric.ts';
import {
  bass,
  bell,
  brass,
  electricPiano,
  glockenspiel,
  harp,
  piano,
  quickStrings,
  strings,
  vibraphone,
} from '../instruments.ts';
import { mastered, type Titled } from './built-in.ts';
import { dances } from './dances.ts';
import * as noises from './noises.ts';
import { type Performance, perform, type Style } from './players.ts';
import { disco, handsUp, powerBallad } from './styles.ts';

type Hit = (decibels: number, drum: Drum, pattern?: string, where?: Place & { step?: number }) => void;

/** W tempie 60 ćwierćnuta trwa sekundę, więc wszystkie czasy są tu w sekundach. */
function effect(title: string, seconds: number, play: (part: Mixer['part'], hit: Hit) => void): Titled {
  return mastered('efekt', title, () => {
    const desk = mixer({ tempo: 60, beats: seconds });
    play(desk.part, (decibels, drum, pattern = 'x', where = {}) =>
      desk.track(decibels, (solo) => solo.beat(drum, pattern, where)),
    );
    return desk.show;
  });
}

const music = (title: string, performance: Performance) =>
  mastered('efekt', title, () => perform(performance));

export const right = effect('Dobrze!', 1.9, (part) => {
  part(0, vibraphone, 'c5:0.09 e5:0.09 g5:0.09 c6+e6:1');
  part(-4, glockenspiel, 'c6:0.09 e6:0.09 g6:0.09 c7:1');
});

export const wrong = effect('Źle!', 1.7, (_, hit) => {
  hit(0, noises.buzzer(0.2));
  hit(0, noises.buzzer(0.7), 'x', { at: 0.3 });
});

export const drumRoll = effect('Werble', 6.5, (_, hit) => {
  for (const [i, decibels] of [-8, -6, -4, -2, 0].entries()) {
    hit(decibels, snare, 'x'.repeat(14), { at: i * 0.7, step: 0.05, force: 0.5 + i * 0.12, room: 0.25 });
  }
  hit(-1, kick, 'x', { at: 3.55 });
  hit(0, crash, 'x', { at: 3.55, room: 0.3 });
});

export const fanfare = effect('Fanfara', 4.4, (part, hit) => {
  const call =
    'e4+g4:0.14 e4+g4:0.14 e4+g4:0.14 g4+c5:0.42 e4+g4:0.2 g4+c5:0.2 c5+e5:0.42 a4+f5:0.2 b4+f5:0.2';
  part(0, brass, `${call} g4+c5+e5+g5:1.4`, { width: 0.4, force: 0.95, touch: 0.85, room: 0.4 });
  part(-6, brass, '-:0.42 c3:0.82 c3:0.42 g2:0.4 c3:1.3', { room: 0.3 });
  hit(-6, timpani(130.8), 'x...x', { at: 0.42, step: 0.41 });
  hit(-8, crash, 'x', { at: 2.06, room: 0.3 });
});

export const trombone = effect('Smutny puzon', 4, (_, hit) => hit(0, noises.sadTrombone));

function clapping(hit: Hit, seconds: number) {
  for (const pan of [-0.8, -0.3, 0.3, 0.8]) hit(0, noises.applause(seconds), 'x', { pan, room: 0.5 });
}

export const applause = effect('Oklaski', 5.3, (_, hit) => clapping(hit, 5));

export const ovation = effect('Owacja', 9.3, (_, hit) => {
  clapping(hit, 9);
  hit(-3, noises.whistle, '.x...x..x', { step: 0.6, pan: 0.5, room: 0.6 });
  hit(-5, noises.whistle, '..x...x', { step: 0.7, pan: -0.6, room: 0.6 });
});

export const countdown = effect('10 sekund', 12, (part, hit) => {
  hit(-3, clockwork(1250), 'x'.repeat(10), { step: 1 });
  hit(-4, clockwork(900), 'x'.repeat(10), { step: 1, at: 0.5 });
  const rising = 'a2+e3:2 bb2+f3:2 b2+f#3:2 c3+g3:2 c#3+ab3 d3+a3';
  part(-1, strings, rising, { width: 0.5 });
  part(3, bell, 'a5', { at: 10 });
});

export const gong = effect('Gong', 5, (_, hit) => hit(0, noises.gong, 'x', { room: 0.4 }));

export const rimshot = effect('Ba-dum-tss', 3.4, (_, hit) => {
  hit(-2, snare);
  hit(-2, synthTom(150));
  hit(0, synthTom(98), 'x', { at: 0.16 });
  hit(-3, kick, 'x', { at: 0.55 });
  hit(0, crash, 'x', { at: 0.55 });
});

export const crickets = {
  ...effect('Świerszcze', 4.6, (_, hit) => {
    hit(0, noises.cricket(4300), 'xx.xx.xx.xx', { step: 0.36, pan: -0.4, room: 0.4 });
    hit(-7, noises.cricket(3850), 'xxxxxxx', { step: 0.53, at: 0.2, pan: 0.6, room: 0.7 });
  }),
  // Sam wysoki ton kłuje w uszy, a świerszcze mają podkreślać ciszę.
  loudness: -21,
};

export const airHorn = effect('Trąba', 2.5, (_, hit) => {
  hit(-2, noises.airHorn(0.11), 'xxx', { step: 0.17, room: 0.3 });
  hit(0, noises.airHorn(1.1), 'x', { at: 0.51, room: 0.3 });
});

export const drama = effect('Dramat', 4.2, (part, hit) => {
  const blows = 'g3+c4+eb4:0.35 -:0.1 f3+ab3+d4:0.35 -:0.1 f#3+a3+c4+f#4:2.2';
  part(0, brass, blows, { width: 0.5, force: 1, room: 0.45 });
  part(-4, quickStrings, blows, { width: 0.7, transpose: 12, room: 0.45 });
  hit(-3, timpani(92.5), 'xxx', { step: 0.45, room: 0.4 });
});

export const boing = effect('Boing', 1.6, (_, hit) => hit(0, noises.spring));
export const scratch = effect('Stop, płyta!', 1.3, (_, hit) => hit(0, noises.scratch));
export const bleep = effect('Cenzura', 1.6, (_, hit) => hit(0, noises.bleep, 'x', { room: 0 }));
export const siren = effect('Syrena', 4, (_, hit) => hit(0, noises.siren));

export const gameOver = effect('Game over', 2.9, (part) => {
  part(0, keyboardLead, 'a5:0.13 e5:0.13 c5:0.26 g5:0.13 d5:0.13 bb4:0.26 f5:0.2 e5:0.2 a4:0.8', { room: 0 });
  part(-5, keyboardLead, 'a3:0.52 g3:0.52 f3:0.2 e3:0.2 a2:0.8', { room: 0 });
});

export const attention = effect('Uwaga!', 3.6, (part) =>
  part(0, vibraphone, 'f4:0.4 a4:0.4 c5:0.4 f5', { room: 0.5 }),
);
export const toast = effect('Toast', 2.6, (_, hit) =>
  hit(0, noises.glass, 'xxxxx', { step: 0.22, room: 0.4 }),
);
export const whoosh = effect('Przejście', 1.5, (_, hit) => hit(0, noises.whoosh, 'x', { room: 0.4 }));

export const magic = effect('Czary', 3.2, (part) => {
  const run = [4, 5, 6].flatMap((octave) => [...'cdega'].map((name) => `${name}${octave}:0.055`)).join(' ');
  part(0, harp, run, { touch: 18, room: 0.6, pan: -0.3 });
  part(-3, glockenspiel, 'g6:0.1 c7:0.1 e7:0.1 c7+g7', { at: 0.75, room: 0.7, pan: 0.3 });
});

export const tada = effect('Ta-dam!', 2.6, (part, hit) => {
  part(0, brass, 'c3+g4+c5+e5:0.16 c3+g4+c5+e5+g5:1.3', { width: 0.4, force: 1, touch: 0.8, room: 0.4 });
  hit(-7, crash, 'x', { at: 0.16 });
});

const lounge: Style = (play) => {
  play.lead(0, vibraphone, { room: 0.4 });
  play.chords(-3, electricPiano, 'x__x__x_', { width: 0.4 });
  play.bass(-2, bass, '1__55__1');
  play.drum(-16, snap, 'x..x..x.');
  play.drum(-19, ride, 'xoxoxoxo');
};

const suspense: Style = (play) => {
  play.lead(-3, strings, { width: 0.6, room: 0.5 });
  play.chords(-3, quickStrings, '11511151', { transpose: -12, touch: 0.6, width: 0.4 });
  play.bass(-4, piano, '1');
  play.drum(-3, kick, 'xo......xo......');
};

const spy: Style = (play) => {
  play.lead(0, twang, { transpose: -12, room: 0.5 });
  play.chords(-5, brass, '......x.', { force: 1, touch: 0.7 });
  play.bass(-2, bass, '1353');
  play.drum(-14, ride, 'x..x.ox..x.o');
  play.drum(-11, snap, '.x.x');
};

export const background = {
  ...music('Tło: elegancko', {
    style: lounge,
    tempo: 108,
    chords: 'C Am7 Dm7 G7 Em7 A7 Dm7 G7',
    tune: `e5:3 g5:3 b5:2 | a5:3 e5:5 | f5:3 a5:3 c6:2 | b5:3 d5:5 |
      g5:3 b5:3 d6:2 | c#6:3 g5:5 | f5:3 e5:3 d5:2 | b4:3 d5:5`,
    ending: 'loop',
  }),
  loop: true,
};

export const tension = {
  ...music('Tło: napięcie', {
    style: suspense,
    tempo: 84,
    chords: 'Dm Dm Bb A',
    tune: 'a4:8 | d5:4 e5:4 | f5:8 | e5:4 c#5:4',
    ending: 'loop',
  }),
  loop: true,
};

const entrance = (title: string, style: Style, tempo: number, chords: string, tune: string) =>
  music(title, { style, tempo, chords, tune, times: 2, ending: 'crash' });

// biome-ignore format: tabela, jedno wejście w dwóch wierszach
export const [champion, star, party, agent, royal] = [
  entrance('Mistrz', powerBallad, 112, 'Am F,G Am F,E',
    'a4+e5:2 - a4+e5 c5+g5:2 a4+e5:2 | c5+f5:3 -:1 d5+g5:4 | a4+e5:2 - a4+e5 c5+g5:2 e5+a5:2 | f5+c6:4 e5+b5:4'),
  entrance('Gwiazda', disco, 122, 'F G Em7 Am7',
    'c5 f5 a5 c6:5 | b5:3 g5:3 d5:2 | b4 e5 g5 b5:5 | a5:3 e5:3 a5:2'),
  entrance('Impreza', handsUp, 140, 'Em C G D',
    'e5 e5 b5 e5 g5 e5 b5:2 | e5 e5 c6 e5 g5 e5 c6:2 | d5 d5 b5 d5 g5 d5 b5:2 | a5:1.5 f#5:1.5 d5 a5:2 f#5:2'),
  entrance('Tajny agent', spy, 132, 'Dm Dm Gm A7',
    'd4:3 f4 ab4 a4:3 | -:2 c5 a4 ab4 f4 d4:2 | g4:3 bb4 c#5 d5:3 | c#5:2 bb4:2 a4:4'),
  entrance('Jego wysokość', dances.march.style, 108, 'C F,C Dm,G7 C',
    'c5:2 g4:1.5 c5:0.5 e5:2 g5:2 | a5:3 f5 g5:4 | f5:2 a5:1.5 f5:0.5 d5:2 g5:2 | e5:2 c5:1.5 c5:0.5 c5:4'),
] as const;
