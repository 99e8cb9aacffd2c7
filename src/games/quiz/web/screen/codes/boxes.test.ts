/// <reference types="vite/client" />
import { expect, test } from 'vitest';
import type { TvState } from '../scene.ts';
import { introCodes, playersCodes, shortAddress } from './boxes.ts';

const IMAGES = { wifi: 'w', local: 'l', tunnel: 't' };
const TUNNEL = { tunnelUrl: 'https://tunel.test', shortUrl: 'https://krotki.test/a' };

test.each<[string, TvState, object, string, string, string]>([
  // stan, obrazy, kody powitania, kody „Dołącz do gry”, krótki adres
  [
    'wszystko',
    { hasWifi: true, showLocalGameQR: true, ...TUNNEL },
    IMAGES,
    '1 2 LUB 3',
    '1 2 LUB 3',
    'krotki.test/a',
  ],
  ['sam tunel', TUNNEL, IMAGES, 'sam', 'sam', 'krotki.test/a'],
  ['kod tunelu wyłączony', { ...TUNNEL, showTunnelQR: false }, IMAGES, '', 'sam', ''],
  ['bez sieci', { showLocalGameQR: true, ...TUNNEL }, IMAGES, '1 LUB 2', '1 LUB 2', 'krotki.test/a'],
  ['obrazy jeszcze nie przyszły', { hasWifi: true, ...TUNNEL }, {}, '', '', ''],
])('kody: %s', (_name, state, images, intro, players, address) => {
  const shown = introCodes(state, images);
  const read = (codes: typeof shown) =>
    codes.map(({ step, instead }) => (instead ? `LUB ${step}` : (step ?? 'sam'))).join(' ');
  expect([read(shown), read(playersCodes(state, images)), shortAddress(state, shown)]).toEqual([
    intro,
    players,
    address,
  ]);
});
