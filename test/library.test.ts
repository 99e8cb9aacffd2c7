/*
 * Checks two things about stored files: that the list of orphaned uploads leaves out those still
 * in use by a room, and that each sound named by Party Quiz exists on disk. The first test puts
 * files straight into the uploads folder and mentions most of them only in socket messages.
 */
import { existsSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { PARTY_QUIZ_SOUNDS } from '../src/games/party-quiz/common/events.ts';
import { caughtUp, startQuizParty } from './quiz-party.ts';

test('sprzątanie biblioteki omija to, co pokoje trzymają tylko w pamięci', async () => {
  const { server, host } = await startQuizParty();
  function upload(name: string) {
    const file = join(server.dataDir, 'uploads', name);
    writeFileSync(file, '');
    // Dated to 1970, so that a file can't stay off the list merely for being new.
    utimesSync(file, 0, 0);
    return `/uploads/${name}`;
  }
  upload('niczyje.webp');
  upload('trudne_sprawy.mp3');
  host.emit('welcome_update', { imageUrl: upload('para młoda.webp') });
  host.emit('prezentacja_overlay', { type: 'logo', logoUrl: upload('logo.webp') });
  host.emit('prezentacja_photo', { url: upload('tort.webp'), visible: true });
  host.emit('hnc_setup', {
    photos: ['pies.webp', 'kot.webp'].map((name) => ({ url: upload(name), desc: '' })),
    time: 15,
    questionText: '',
  });
  host.emit('wyborczy_admin_start', { photos: [{ url: upload('pirat.webp'), label: '' }] });
  // The messages must be handled before the list is requested, or files in use would still look
  // orphaned.
  await caughtUp(host);
  const reply = await fetch(`${server.url}/api/uploads/orphans`);
  // The array has to match exactly, so one extra name fails; other fields of the reply are
  // ignored.
  expect(await reply.json()).toMatchObject({ orphans: ['niczyje.webp'] });
});

test('każdy efekt, który zapowiada Party Quiz, jest w programie', () => {
  expect(PARTY_QUIZ_SOUNDS.filter((name) => !existsSync(`public/uploads/sfx/${name}.mp3`))).toEqual([]);
});
