/*
 * Paints the wheel and its prize caption from what the server sends. A state message sets the
 * fields, the resting angle and the caption, while a spin message starts an animation that ends by
 * showing the prize and playing its sound. Both paths share `fields`, `rotation`, `stopped` and
 * `nextFrame`, and `paint` draws whatever these hold at the moment.
 */
import { type KoloField, segmentAt } from '../../../ui/common/kolo-field.ts';
import type { Napis2State } from '../../../ui/common/napis2.ts';
import { tiedWords } from '../../../ui/common/tied-words.ts';
import { mount } from '../../../ui/web/captions/napis2.ts';
import { connect } from '../../../ui/web/connection.ts';
import { byId } from '../../../ui/web/dom.ts';
import { KoloWheel } from '../../../ui/web/kolo-wheel.ts';
import { markDrawn } from '../../../ui/web/on-tv.ts';
import { prizeText } from '../common/wheel.ts';
import { click, setVolume, stopSound } from './sounds.ts';

const KOLO_NAPIS2: Partial<Napis2State> = {
  color: '#fff8d6',
  fontSize: 9,
  position: 'bottom',
  model: 'ztext',
  preset: '3d',
  zDepth: 1.2,
  zLayers: 8,
  zPersp: 940,
  zFade: true,
  zSwayX: 6,
  zSwayY: 5,
  zSpeed: 0.9,
  spAmp: 18,
  spSpeed: 1.4,
  spStagger: 0.55,
  fontIndex: 12,
};

const canvas = byId<HTMLCanvasElement>('wheel');
const pen = canvas.getContext('2d');
const caption = mount(byId('prize'));
const connection = connect();
let fields: KoloField[] = [];
let rotation = 0;
let nextFrame = 0;
let stopped = false;

function paint() {
  // A winning segment is passed only while the wheel stands, so nothing is singled out during a
  // spin.
  const won = stopped ? segmentAt(rotation, fields.length) : undefined;
  if (pen) KoloWheel.draw(pen, fields, rotation, canvas.width, won);
}

/** Koło robi miejsce nagrodzie, żeby nie zasłoniła mu pól. */
function stop(field: KoloField | null) {
  // Null means there is no prize to show: the caption is emptied and the canvas loses its
  // `stopped` class.
  stopped = field !== null;
  canvas.classList.toggle('stopped', stopped);
  caption.apply(
    field
      ? { ...KOLO_NAPIS2, visible: true, text: tiedWords(prizeText(field)) }
      : { visible: false, text: '' },
  );
  paint();
}

function animateTo(from: number, target: number, duration: number, done: () => void) {
  const started = performance.now();
  let before = { rotation: from, at: started };
  function frame() {
    const now = performance.now();
    const part = Math.min(1, (now - started) / duration);
    // Cubic ease-out: halfway through the time the wheel has covered 1 - 0.5³ = 87.5% of the way.
    // The last frame takes `target` itself, so no rounding error remains.
    rotation = part < 1 ? from + (target - from) * (1 - (1 - part) ** 3) : target;
    if (segmentAt(rotation, fields.length) !== segmentAt(before.rotation, fields.length)) {
      // Radians per millisecond times 16 approximates one frame at 60 Hz. The lower bound of 1 ms
      // prevents division by zero.
      click((Math.abs(rotation - before.rotation) / Math.max(1, now - before.at)) * 16);
    }
    before = { rotation, at: now };
    paint();
    if (part < 1) nextFrame = requestAnimationFrame(frame);
    else done();
  }
  // An earlier animation has to go first, or two loops would both write `rotation`.
  cancelAnimationFrame(nextFrame);
  frame();
}

connection.on('kolo_state', (state) => {
  fields = state.wheel;
  // Przerwane kręcenie nie może już pokazać swojej nagrody.
  if (state.phase === 'idle') cancelAnimationFrame(nextFrame);
  // During a spin the animation owns the angle; taking it from the state would make the wheel
  // jump.
  if (state.phase !== 'spin') rotation = state.rotation;
  stop(state.phase === 'result' ? state.field : null);
  markDrawn();
});
connection.on('kolo_spin', (spin) => {
  fields = spin.fields;
  stop(null);
  animateTo(spin.from, spin.target, spin.duration, () => {
    stop(spin.field);
    stopSound(spin.field.bust);
  });
});
connection.on('games_volume', ({ volume }) => setVolume(volume));
connection.on('volumes_all', ({ games }) => setVolume(games));
connection.onConnect(() => {
  connection.send('games_volume_request');
  connection.send('screen_join');
});
paint();

// Płótno nie przerysuje się samo, gdy dojdzie pismo numerów.
void document.fonts.load('800 1em Bricolage').then(paint);
