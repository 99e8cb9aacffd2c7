/*
 * Drives the light show through a running test server, with real UDP packets, sockets and HTTP
 * requests. Each test starts its own server and leaves it in the shared variable, which the hook
 * closes afterwards. What the screens receive is checked through dmx_tv_state and related events,
 * and what the engine holds through the status address.
 */
import { randomBytes } from 'node:crypto';
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { openDesk, patchTv } from '../../../../test/art-net.ts';
import { temporaryFolder } from '../../../../test/folder.ts';
import { sendJson } from '../../../../test/http.ts';
import { next, startTestServer, type TestServer } from '../../../../test/server.ts';
import type { DmxTvState } from '../../common/show/tv-state.ts';
import type { DmxTvEngine } from './dmx-engine.ts';

let server: TestServer;
afterEach(async () => {
  // Real time comes back first, so closing the server does not run on a frozen clock.
  vi.useRealTimers();
  await server.close();
});

const status = async () =>
  (await (await fetch(`${server.url}/api/dmx-tv/status`)).json()) as ReturnType<DmxTvEngine['getStatus']>;

/**
 * The config is written to the folder before the server starts, because the engine reads it while
 * it is being created.
 */
async function openStage() {
  const dataDir = temporaryFolder();
  const port = await patchTv(dataDir);
  server = await startTestServer({ dataDir });
  return { port, host: await server.host() };
}

const post = (address: string, body: object) => sendJson(server.url + address, body);

/**
 * Builds the 18-byte header by hand, followed by the levels. The opcode is the high byte of a
 * little-endian field, so 0x50 reads as 0x5000. The length can be set apart from the levels, to
 * promise more data than the packet carries; as a single byte it reaches 255.
 */
function artDmx(levels: number[], { universe = 0, length = levels.length, opCode = 0x50 } = {}) {
  return Buffer.from([
    ...Buffer.from('Art-Net\0'),
    0,
    opCode,
    0,
    14,
    0,
    0,
    universe,
    0,
    0,
    length,
    ...levels,
  ]);
}

test('konsola prowadzi pokaz od ustawionego kanału, a gdy zamilknie, oddaje go symulatorowi', async () => {
  const { port, host } = await openStage();
  const desk = await openDesk(port);
  onTestFinished(desk.close);
  // The address is sent as text and comes back as a number. Eight channels from 261 end at 261 + 8
  // - 1 = 268.
  expect(await (await post('/api/dmx-tv/start-address', { start: '261' })).json()).toMatchObject({
    startAddress: 261,
    lastChannel: 268,
  });
  // Only Date is frozen. Timers and performance.now keep running, so the stale check still ticks
  // while the show cannot age on its own.
  vi.useFakeTimers({ toFake: ['Date'] });
  desk.send([200, 9, 3, 4, 255, 128, 1, 77], 261);
  expect(await next(host, 'dmx_tv_state', ({ viz }) => viz.dimmer > 0)).toMatchObject({
    live: true,
    viz: { dimmer: 200, shutter: 9, preset: 3, preset2: 4, color1: [255, 128, 1], effect: 77 },
    logoUrl: expect.stringMatching(/^\/img\/prezentacje\/event-logo\.png\?v=\d+$/),
  });

  desk.fallSilent();
  // The console still counts as live, so the simulated 1 has to be dropped. The join then brings
  // the stored state back, with the dimmer still at 200.
  host.emit('dmx_tv_simulate', { channels: [1] }).emit('dmx_tv_join');
  expect((await next(host, 'dmx_tv_state')).viz.dimmer).toBe(200);
  // 2100 ms is just over the 2000 ms limit, so the next stale check announces the end of the live
  // show and keeps the picture.
  vi.setSystemTime(Date.now() + 2100);
  expect(await next(host, 'dmx_tv_state')).toMatchObject({ live: false, viz: { dimmer: 200 } });
  // With the console silent the sliders work again: 300 is cut to 255, -5 is raised to 0 and text
  // counts as 0.
  host.emit('dmx_tv_simulate', { channels: [300, -5, 'abc' as never] });
  expect(await next(host, 'dmx_tv_state')).toMatchObject({
    simulated: true,
    viz: { dimmer: 255, shutter: 0, preset: 0 },
  });
});

test('śmieci i cudze universe przepadają, a ramka z czterema kanałami działa', async () => {
  const { port, host } = await openStage();
  const udp = createSocket('udp4');
  onTestFinished(() => void udp.close());
  // Random packets of 0 to 39 bytes, so lengths on both sides of the 18-byte header are tried.
  const noise = Array.from({ length: 40 }, (_, length) => randomBytes(length));
  // In turn: no levels, nine promised but one sent, a different opcode, and a correct frame for
  // another universe.
  const broken = [
    artDmx([]),
    artDmx([1], { length: 9 }),
    artDmx([1], { opCode: 0x20 }),
    artDmx([1], { universe: 1 }),
  ];
  for (const packet of [...noise, ...broken, artDmx([10, 20, 30, 40])]) udp.send(packet, port, '127.0.0.1');
  // The first state to arrive must already be the good frame. Its four levels fill the first four
  // channels and the missing colours read as 0.
  expect((await next(host, 'dmx_tv_state')).viz).toMatchObject({
    dimmer: 10,
    preset2: 40,
    color1: [0, 0, 0],
  });
  // Two packets pass the parser, the good frame and the one for universe 1. The second is counted
  // but does not reach the screen.
  expect((await status()).receiver.packets).toBe(2);
});

test('każdy stan dostają gospodarz i ekran, reszta najnowszy, a telefony gości żadnego', async () => {
  const { host } = await openStage();
  const [screen, other, phone] = await Promise.all([
    server.guest(),
    server.guest(),
    server.guest({ page: '/vote.html', reads: [] }),
  ]);
  // Waiting for the config proves that the screen is in the room before the counting starts.
  await next(screen.emit('dmx_tv_join'), 'dmx_tv_config');
  const heard = [screen, other, phone].map((socket) => {
    const states: DmxTvState[] = [];
    socket.on('dmx_tv_state', (state) => states.push(state));
    return states;
  });
  // A guest may not simulate, so 99 must not appear among the states counted below.
  await next(other.emit('dmx_tv_simulate', { channels: [99] }), 'admin_auth_required');
  // Simulated states skip the 25 ms throttle of console frames, so forty requests give forty
  // broadcasts.
  for (let level = 1; level <= 40; level++) host.emit('dmx_tv_simulate', { channels: [level] });
  await Promise.all(
    [screen, other].map((socket) => next(socket, 'dmx_tv_state', ({ viz }) => viz.dimmer === 40)),
  );
  // The screen hears all forty, the ordinary guest a few including the last one, and the phone
  // page that reads nothing hears none.
  expect(heard.map(({ length }) => length)).toEqual([40, expect.toSatisfy((count) => count < 10), 0]);

  // A page may send a report of any size, yet the two 40,000-letter fields must shrink to under
  // 400 characters before they go out to everyone.
  other.emit('dmx_show_info_report', {
    name: 'x'.repeat(40_000),
    total: 395,
    extra: 'y'.repeat(40_000),
  } as never);
  expect(JSON.stringify(await next(host, 'dmx_show_info')).length).toBeLessThan(400);
});

test('zajęty port i plik z pierwszej wersji nie zatrzymują programu', async () => {
  const taken = createSocket('udp4');
  onTestFinished(() => void taken.close());
  // Port 0 lets the system pick a free port, which the config below then points the receiver at.
  await once(taken.bind(0), 'listening');
  const dataDir = temporaryFolder();
  // 600 lies beyond the last usable start. Eight channels must end by 512, so the start becomes
  // 512 - 8 + 1 = 505. The logo block and the shifted dimmer are expected to vanish.
  const blocks = { viz: { baseAddress: 600, channels: { dimmer: 5 } }, logo: {} };
  writeFileSync(
    join(dataDir, 'lighting-tv.json'),
    JSON.stringify({ version: 1, artnet: { port: taken.address().port }, blocks }),
  );
  server = await startTestServer({ dataDir });
  const { receiver, config } = await status();
  // The server answers although the bind failed, and the status says that nothing is listening.
  expect(receiver.listening).toBe(false);
  expect(config).toMatchObject({
    version: 2,
    startAddress: 505,
    blocks: { viz: { channels: { dimmer: 0 } } },
  });
  expect(Object.keys(config.blocks)).toEqual(['viz']);
});

test('sceny i logo przeżywają restart, po którym bank gra sam', async () => {
  server = await startTestServer();
  let host = await server.host();
  host.emit('dmx_show_style_update', { text: { effectIndex: 5 } });
  // The eight levels are dimmer, shutter, two presets, three colour parts and the effect. No name
  // is given, so the first scene becomes "Scena 1".
  host.emit('dmx_tv_simulate', { channels: [120, 0, 0, 0, 1, 2, 3, 50] }).emit('dmx_show_bank_save', {});
  const { scene } = await next(host, 'dmx_show_bank_saved');
  // Changes the live style after the save. After the restart the text effect must come back as 5
  // from the scene, while the logo stays visible, because a scene brings only its text style.
  host.emit('dmx_show_style_update', { text: { effectIndex: 0 }, logo: { visible: true } });
  host.emit('dmx_show_logo_set', {
    id: 'number',
    customLogoUrl: '/uploads/../tajne.png',
    number: 'a1-234567',
  });
  // The address with ".." is refused, and the number keeps its first six digits: a1-234567 gives
  // 123456.
  expect(await next(host, 'dmx_show_logo_url')).toMatchObject({ id: 'default', number: '123456' });
  host
    .emit('dmx_show_logo_graphic', { id: 'heart' })
    .emit('dmx_show_bank_playback', { enabled: true, intervalSec: 2 });
  // The two seconds asked for are raised to the minimum of five.
  await next(host, 'dmx_show_bank', ({ playback }) => playback.intervalSec === 5);
  await server.close({ keepData: true });

  server = await startTestServer({ dataDir: server.dataDir });
  // Nobody sends anything after the restart, so the state has to come from the bank's own tick.
  await expect
    .poll(async () => (await status()).lastState)
    .toMatchObject({
      fromBank: true,
      bankSceneName: 'Scena 1',
      viz: { dimmer: 120, color1: [1, 2, 3], effect: 50 },
      text: { effectIndex: 5 },
      logo: { visible: true },
      logoUrl: expect.stringContaining('/img/dmx-logos/heart.svg?v='),
    });
  host = await server.host();
  await next(
    host.emit('dmx_show_bank_delete', { id: scene.id }),
    'dmx_show_bank',
    ({ scenes }) => !scenes.length,
  );
});

test('prezentacja przynosi swoje logo i styl napisu, ale nie jego treść', async () => {
  server = await startTestServer();
  const host = await server.host();
  const file = (name: string) => join(server.dataDir, 'prezentacje', `${name}.json`);
  const slides = [{ type: 'visualization', preset: 'deruzede' }];
  writeFileSync(
    file('Para'),
    JSON.stringify({ slides, logo: '/uploads/para.png', napis2: { text: 'stary', color: '#112233' } }),
  );
  // The caption must be in place before the presentation loads, otherwise there would be no text
  // to preserve.
  await next(host.emit('napis2_update', { text: 'Ola i Jan' }), 'napis2', ({ text }) => text !== '');
  host.emit('prezentacja_load', { name: 'Para' });
  // Both waits are set up together, because one event could arrive while the other is still
  // awaited.
  const [caption, logo] = await Promise.all([next(host, 'napis2'), next(host, 'dmx_show_logo_url')]);
  expect(caption).toMatchObject({ text: 'Ola i Jan', color: '#112233' });
  expect(logo.url).toMatch(/^\/uploads\/para\.png\?v=/);
  // Pliku nie ma, a mimo to adres nie zmienia się z każdym stanem.
  expect((await next(host.emit('dmx_tv_simulate', { channels: [] }), 'dmx_tv_state')).logoUrl).toBe(logo.url);

  await post('/api/prezentacje/save-viz-preset', { name: 'Kopia' });
  const { napis2 } = JSON.parse(readFileSync(file('Kopia'), 'utf8'));
  // The saved copy carries the colour but no text field at all.
  expect([napis2.color, napis2.text]).toEqual(['#112233', undefined]);
});
