import { expect, test } from 'vitest';
import { repairDecadesGame } from './decades-repair.ts';
import { safeConfigName } from './names.ts';
import { fitGrid } from './pad-look.ts';
import { musicTilePlayPayload } from './play.ts';
import { parsePlaylistText } from './playlists.ts';
import { addLegacyMusicGames, cleanMusicGame, importedGameName, type LegacyList } from './studio.ts';
import { buildOvraSamplerConfigFromBankAssignments, readSamplerSet } from './tiles.ts';

const track = (displayName: string, audio = `/uploads/${displayName}.mp3`) => ({
  id: displayName,
  audio,
  displayName,
});

test.each([
  ['../../etc/x.json', 'etcxjson'],
  ['  Moja   lista! ', 'Moja_lista'],
  ['Wejścia', 'Wejścia'],
  ['a !', 'a_'],
  ['?!', 'domyslna'],
])('nazwa %j to plik %j', (name, file) => expect(safeConfigName(name)).toBe(file));

test.each([
  [{ volume: 150, normalizedGain: 0 }, [1, 1]],
  [{ volume: '40', normalizedGain: '2' }, [0.4, 1]],
  [{ volume: null, normalizedGain: 2 }, [1, 2]],
  [{ volume: -5 }, [0, 1]],
])('kafelek %j gra z poziomem i mnożnikiem %j', (tile, levels) => {
  const { itemVolume, normalizedGain } = musicTilePlayPayload({ audio: 'a.mp3', ...tile }, 't0');
  expect([itemVolume, normalizedGain]).toEqual(levels);
});

test('banki na występ nazywają się jak zestawy, chyba że mają własną nazwę', () => {
  const sets: Record<string, object> = {
    PRANK_NERD: { tileCount: 10, tiles: [{ audio: 'a.mp3' }] },
    dwa_banki: { banks: [{ name: 'Kafelki' }, { name: 'Finał' }] },
    bez_nazw: { banks: [{}, { name: 'Bank 2' }] },
  };
  const { banks } = buildOvraSamplerConfigFromBankAssignments(
    [...Object.keys(sets), 'nie_ma'],
    (name) => sets[name] && readSamplerSet(sets[name], name),
  );
  expect(banks.map(({ id, name, tiles }) => `${id} ${name}: ${tiles.length}`)).toEqual([
    'b1 PRANK NERD: 10',
    'b2 dwa banki 1: 8',
    'b3 Finał: 8',
    'b4 bez_nazw 1: 8',
    'b5 bez_nazw 2: 8',
    'b6 nie ma: 8',
  ]);
});

test.each([
  [
    'a.m3u',
    '\uFEFF#EXTM3U\r\n#x.mp3\r\nC:\\M\\a.mp3\r\nDance/b.FLAC\nC:/M/a.mp3\nhttp://x/c.mp3',
    ['C:/M/a.mp3', 'Dance/b.FLAC'],
  ],
  ['a.txt', '[playlist]\nFile1 = /m/a.mp3\nTitle1=b.mp3\nFile2="/m/c.wav"', ['/m/a.mp3', '/m/c.wav']],
  ['drop.txt', 'file:///C:/Music/a%20b.mp3\nfile:///m/100%.mp3', ['C:/Music/a b.mp3', 'file:///m/100%.mp3']],
  ['a.html', '<td><b>/m/A &amp; B.mp3</b></td><td>netsearch://x.mp3</td>', ['/m/A & B.mp3']],
  ['a.html', '<td>x.vdjcache</td><a title="D:\\hity\\a.mp3">', ['D:/hity/a.mp3']],
])('lista %s: %j', (name, text, paths) => expect(parsePlaylistText(text, name)).toEqual(paths));

test('stare listy stają się grami, ale ten sam bank tylko raz', () => {
  const banks = [[], [track('a'), track('b')], [track('c')]].map((tracks, at) => ({
    name: `Bank ${at + 1}`,
    tracks,
  }));
  const decades: LegacyList = { engine: 'bitwa', name: 'Dekady_PL', screenGraphic: '', banks };
  const plain: LegacyList = { ...decades, name: 'domyslna', banks: banks.slice(2) };
  const present = cleanMusicGame({ name: 'dekady pl 1', tracks: [track('b'), track('a')] });
  expect(addLegacyMusicGames([present], [decades, plain]).map(({ name }) => name)).toEqual([
    'dekady pl 1',
    'Dekady PL 2',
    'Deziz oruduzi',
  ]);
  expect(importedGameName(decades, 2)).toBe('Dekady PL 3');
});

test('poprawka dekad zmienia tylko odpowiedzi, które zna wzór', () => {
  const reference = [track('Żółta łódź'), track('dekady 60'), track('Neonowe miasto'), track('dekady 80')];
  const stored = ['zolta lodz', 'dekady 90', 'Neonove miasta', 'dekady 70', 'samotny', 'Obcy', 'dekady 00'];
  const { tracks, changes } = repairDecadesGame(
    'D',
    stored.map((name) => track(name)),
    reference,
  );
  expect(tracks.map(({ displayName }) => displayName).filter((name) => name?.startsWith('dekady'))).toEqual([
    'dekady 60',
    'dekady 80',
    'dekady 00',
  ]);
  expect([tracks.length, changes[0]]).toEqual([7, 'D: „zolta lodz” dekady 90 → dekady 60']);
});

test.each([
  [1248, 650, 8, { columns: 4, side: 301 }],
  [800, 400, 40, { columns: 6, side: 121 }],
  [699, 900, 8, undefined],
])('na ekranie %i×%i %i kafelków stoi tak: %j', (width, height, count, fit) => {
  expect(fitGrid(width, height, count)).toEqual(fit);
});
