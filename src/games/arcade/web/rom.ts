/*
 * Runs an uploaded NES game in the browser. The ROM is fetched from the server and loaded into the
 * emulator, whose frames go to the picture and whose samples go to the sound buffer. Then a loop
 * on each animation frame passes pads and keys to the emulator and runs as many frames as are due.
 */
import { Controller, NES } from 'jsnes';
import { connect } from '../../../ui/web/connection.ts';
import { byId } from '../../../ui/web/dom.ts';
import '../common/events.ts';
import { ARROWS, readKeys } from '../common/kit/keyboard.ts';
import { either, isPressed, type RelayedPad, readPad } from '../common/kit/pads.ts';
import { createPace } from '../common/nes-pace.ts';
import { watchControls } from './kit/controls.ts';
import { flags } from './kit/flags.ts';
import { onMessage } from './kit/messages.ts';
import { createPicture } from './nes/picture.ts';
import { createSound, SAMPLE_RATE } from './nes/sound.ts';

const NO_KEYS: ReadonlySet<string> = new Set();

const hud = byId('hud');
const controls = watchControls();
const sound = createSound();
const connection = connect();
connection.onConnect(() => connection.send('screen_join'));
connection.on('retro_audio', sound.set);
onMessage('retro-audio', sound.set);

function say(text: string) {
  if (hud.textContent !== text) hud.textContent = text;
}

function setController(nes: NES, port: 1 | 2, pad: RelayedPad | undefined, keys: ReadonlySet<string>) {
  const held = either(readPad(pad, 0.4, [0]), readKeys(keys, { ...ARROWS, fire: [' ', 'x'] }));
  const buttons = [
    [Controller.BUTTON_LEFT, held.left],
    [Controller.BUTTON_RIGHT, held.right],
    [Controller.BUTTON_UP, held.up],
    [Controller.BUTTON_DOWN, held.down],
    [Controller.BUTTON_A, held.fire],
    [Controller.BUTTON_B, isPressed(pad, 1) || keys.has('z')],
    [Controller.BUTTON_START, isPressed(pad, 9) || keys.has('Enter')],
    [Controller.BUTTON_SELECT, isPressed(pad, 8)],
  ] as const;
  // Releases are reported as well as presses, otherwise a button would stay held in the emulator.
  for (const [button, down] of buttons) {
    if (down) nes.buttonDown(port, button);
    else nes.buttonUp(port, button);
  }
}

function run(nes: NES) {
  const framesDue = createPace();
  let failed = false;

  function turn(now: number) {
    // Scheduled first, so an error later in the turn cannot end the loop.
    requestAnimationFrame(turn);
    const { pads, raw } = controls;
    setController(nes, 1, pads[0], raw);
    // The keyboard belongs to player one, so the second port gets an empty key set.
    if (flags.two) setController(nes, 2, pads[1], NO_KEYS);
    // After a failure the pad status no longer overwrites the error text.
    if (!failed)
      say((pads.length ? `Pady: ${pads.length}` : 'Brak pada') + (sound.muted ? ' · dźwięk wyłączony' : ''));
    try {
      // Zero frames may be due, or several when the display lags behind.
      for (let due = framesDue(now); due > 0; due--) nes.frame();
    } catch (error) {
      failed = true;
      say(`Emulator zatrzymał klatkę: ${(error as Error)?.message || error}`);
    }
  }
  requestAnimationFrame(turn);
}

async function loadGame(): Promise<NES> {
  const reply = await fetch('/api/retro/rom');
  if (!reply.ok) throw new Error(`Serwer odpowiedział ${reply.status}`);
  const onFrame = createPicture(byId<HTMLCanvasElement>('c'));
  const nes = new NES({ onFrame, onAudioSample: sound.push, sampleRate: SAMPLE_RATE });
  nes.loadROM(new Uint8Array(await reply.arrayBuffer()));
  return nes;
}

// The handler covers a failed request, a bad status and a ROM the emulator rejects, but not errors
// thrown by run.
loadGame().then(run, (error) => {
  console.warn('NES:', error);
  say('Nie ma wgranego pliku NES. Wybierz go w Admin Zazov Uvozi.');
});
