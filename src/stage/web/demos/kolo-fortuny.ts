/*
 * Spins a prize wheel when someone swipes across the canvas or the phone strip. The swipe gives a
 * speed, `planSpin` turns it into a target angle and a duration, and `spin` moves the shared
 * rotation there frame by frame. Each frame is drawn by `draw`, which also works out the winning
 * field from the angle. While `spinning` is set, new swipes and the Bankrut switch are ignored.
 */
import { html, render } from 'lit';
import { live } from 'lit/directives/live.js';
import { planSpin } from '../../../games/kolo-fortuny/common/wheel.ts';
import { type KoloField, segmentAt, TAU } from '../../../ui/common/kolo-field.ts';
import '../../../ui/web/admin-key.ts';
import { KoloWheel } from '../../../ui/web/kolo-wheel.ts';

const [DARK, WARM, COOL] = ['#1a1404', '#fff8f0', '#f4f1ea'];
/**
 * Numbers are given before any Bankrut field is inserted, so a prize keeps its number when that
 * field comes or goes.
 */
const PRIZES: KoloField[] = (
  [
    ['#f1c40f', DARK, 'Zrób selfie z parą młodą'],
    ['#c0392b', WARM, 'Zatańcz z nieznajomą osobą'],
    ['#1a5276', COOL, 'Zatańcz z nieznajomym'],
    ['#d35400', WARM, 'Zadedykuj piosenkę'],
    ['#1e8449', COOL, 'Opowiedz kawał'],
    ['#6c3483', COOL, 'Wygłoś toast za parę młodą'],
    ['#b7950b', DARK, 'Poproś DJ-a o wolny utwór'],
    ['#922b21', WARM, 'Zrób zdjęcie ze świadkiem'],
    ['#117a65', COOL, 'Naucz parę młodą jednego kroku'],
    ['#1b4f72', COOL, 'Powiedz komplement młodym'],
    ['#a04000', WARM, 'Złap kogoś do wspólnego zdjęcia'],
    ['#7d3c98', COOL, 'Zaśpiewaj refren ulubionej piosenki'],
  ] as const
).map(([color, ink, text], place) => ({ n: String(place + 1), color, ink, text }));
const BANKRUT: KoloField = {
  n: 'B',
  color: '#141414',
  ink: '#f1c40f',
  text: 'Bankrut — brak nagrody',
  bust: true,
};

const SIZE = 900;
/** W pikselach na milisekundę. */
const SLOWEST_SWIPE = 0.35;
const SWIPE_MS = 80;

const canvas = Object.assign(document.createElement('canvas'), { width: SIZE, height: SIZE });
const swipeArea = Object.assign(document.createElement('div'), {
  className: 'swipe',
  textContent: 'Przesuń w lewo albo w prawo',
});
let fields = PRIZES;
let rotation = 0;
let spinning = false;

/**
 * The field count is read at each call, because one angle can mean another field on a wheel of 13
 * than on one of 12.
 */
const indexAt = (angle: number) => segmentAt(angle, fields.length);

function draw() {
  const pen = canvas.getContext('2d');
  if (pen) KoloWheel.draw(pen, fields, rotation, SIZE);
  const won = fields[indexAt(rotation)];
  // The check is by identity, so `layOut` has to insert this very object and not a copy.
  const withBust = fields.includes(BANKRUT);
  render(
    html`
      <main>
        <img src="/img/logo_tramvela.png" alt="Tramvela Quiz">${canvas}
        <output ?hidden=${spinning}><small>${won?.bust ? 'BANKRUT' : `NUMER ${won?.n}`}</small>${won?.text}</output>
      </main>
      <aside>
        <h2>TELEFON</h2>
        <p class="muted">Przesuń palcem po polu. Im szybszy ruch, tym dłużej kręci się koło na ekranie.</p>
        <label><input type="checkbox" .checked=${live(withBust)} @change=${() => spinning || layOut(!withBust)}> Pole Bankrut</label>
        ${swipeArea}
      </aside>`,
    document.body,
  );
}

function layOut(withBust: boolean) {
  // Bankrut goes in after the sixth prize, making 13 fields. The starting angle is 0.42 of a
  // field's width below zero, so it shrinks with the fields: about 12.6 degrees for 12 and 11.6
  // for 13.
  fields = withBust ? [...PRIZES.slice(0, 6), BANKRUT, ...PRIZES.slice(6)] : PRIZES;
  rotation = (-0.42 * TAU) / fields.length;
  draw();
}

function spin(velocity: number) {
  // The sign gives the direction, so only the size is compared. A swipe of 20 pixels in 80 ms is
  // 0.25 and does nothing, while 40 pixels give 0.5 and spin the wheel.
  if (spinning || Math.abs(velocity) < SLOWEST_SWIPE) return;
  const from = rotation;
  const { target, duration } = planSpin(from, fields.length, velocity);
  const startedAt = performance.now();
  function turn() {
    // Progress comes from the clock, so slow frames make the motion coarser but not longer. The
    // cap at 1 makes the last frame land on the target.
    const done = Math.min(1, (performance.now() - startedAt) / duration);
    // Set before drawing, so the final frame already uncovers the result.
    spinning = done < 1;
    // The wheel starts fast and slows down: halfway through the time it has covered 1 − 0.5³ =
    // 0.875 of the way.
    rotation = from + (target - from) * (1 - (1 - done) ** 3);
    draw();
    if (spinning) requestAnimationFrame(turn);
  }
  turn();
}

function trackSwipe(area: HTMLElement) {
  let samples: PointerEvent[] = [];
  area.onpointerdown = (event) => {
    if (spinning) return;
    // Capture keeps the moves and the release coming to this area even when the finger slides off
    // it.
    area.setPointerCapture(event.pointerId);
    samples = [event];
  };
  area.onpointermove = (event) => {
    // Only the samples within 80 ms of the newest one stay, so the speed is that of the release
    // and not of the whole drag. An empty list means no press began here.
    if (samples.length)
      samples = [...samples, event].filter(({ timeStamp }) => event.timeStamp - timeStamp <= SWIPE_MS);
  };
  area.onpointerup = () => {
    const [first, last] = [samples[0], samples.at(-1)];
    samples = [];
    // A plain tap has one sample, so its speed is 0 / 16 = 0 and `spin` ignores it. The floor of
    // 16 ms also prevents division by zero.
    if (first && last) spin((last.clientX - first.clientX) / Math.max(16, last.timeStamp - first.timeStamp));
  };
  area.onpointercancel = () => {
    samples = [];
  };
}

trackSwipe(canvas);
trackSwipe(swipeArea);
layOut(true);
