/*
 * Checks, format by format, that a recording served under an alias no longer contains its title or
 * year yet decodes to the same sound. ffmpeg generates a tagged tone, a small Express server sends
 * it through `hideTags`, and the replies are compared with the file on disk. The test needs an
 * ffmpeg with these encoders in the path.
 */
import { execFileSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import express from 'express';
import { expect, onTestFinished, test } from 'vitest';
import { temporaryFolder } from '../../../../../test/folder.ts';
import { createMediaAliases } from '../media-aliases.ts';
import { hideTags } from './sound-tags.ts';

const ffmpeg = (...args: string[]) =>
  execFileSync('ffmpeg', ['-v', 'error', ...args], { maxBuffer: 2 ** 26, encoding: 'latin1' });

const COVER = ['-f', 'lavfi', '-i', 'color=size=64x64:duration=0.04'];

test.each([
  ['mp3', ['-write_id3v1', '1', '-write_apetag', '1']],
  ['flac', []],
  ['z-okładką.flac', [...COVER, '-map', '0', '-map', '1', '-disposition:v', 'attached_pic']],
  ['m4a', []],
  ['wav', []],
  ['ogg', ['-c:a', 'libvorbis']],
  ['opus.ogg', ['-c:a', 'libopus']],
  ['webm', ['-c:a', 'libopus']],
])('gość nie przeczyta z nagrania %s tytułu ani roku, a słyszy to samo', async (kind, options) => {
  const file = join(temporaryFolder(), `nagranie.${kind}`);
  // The comment alone takes 72,000 bytes, more than one Ogg page can hold, so the description has
  // to spread over several pages.
  const tags = ['title=Zgadnij', 'artist=Zgadnij', 'date=1987', `comment=${'Zgadnij '.repeat(9000)}`];
  const metadata = tags.flatMap((tag) => ['-metadata', tag]);
  ffmpeg('-f', 'lavfi', '-i', 'sine=duration=2', ...options, ...metadata, file);
  const aliases = createMediaAliases();
  const app = express().use(aliases.resolve);
  app.get('/nagranie', (_req, res) => {
    hideTags(res, file);
    res.sendFile(file);
  });
  const server = app.listen(0);
  onTestFinished(() => void server.close());
  await new Promise((done) => server.once('listening', done));
  const get = async (path: string, headers = {}) => {
    const reply = await fetch(`http://127.0.0.1:${Reflect.get(server.address() ?? {}, 'port')}${path}`, {
      headers,
    });
    return Buffer.from(await reply.arrayBuffer());
  };

  const stored = readFileSync(file);
  // Asked for by its plain address, the file comes back byte for byte.
  expect(await get('/nagranie')).toEqual(stored);
  const alias = aliases.aliasOf('/nagranie');
  const heard = await get(alias);
  expect(heard).toHaveLength(stored.length);
  expect(stored.toString('latin1')).toMatch(/Zgadnij/);
  expect(heard.toString('latin1')).not.toMatch(/Zgadnij|1987/);
  // The end of a range is inclusive, hence 70,001 in `subarray`. The range starts away from zero,
  // so patches must land correctly in a partial reply too.
  expect(await get(alias, { Range: 'bytes=300-70000' })).toEqual(heard.subarray(300, 70_001));

  const copy = `${file}.kopia`;
  writeFileSync(copy, heard);
  // Tak samo surowo czyta przeglądarka.
  const sound = (path: string) => ffmpeg('-err_detect', 'explode', '-i', path, '-vn', '-f', 'md5', '-');
  // Compares checksums of the decoded audio; `-vn` leaves the cover out.
  expect(sound(copy)).toBe(sound(file));
});
