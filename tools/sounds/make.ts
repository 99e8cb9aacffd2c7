/**
 * Robi całą muzykę i wszystkie efekty programu i zapisuje je w `public/uploads/`.
 * Z nazwami plików (albo ich początkami) jako argumentami robi tylko te, np. `sfx/win_1`.
 */
import { mkdirSync } from 'node:fs';
import { finish, level, loudness, save } from './master.ts';
import { listedPieces, writeLists } from './music/lists.ts';
import { classics } from './pieces/classics.ts';
import { familiada } from './pieces/familiada.ts';
import { games } from './pieces/games.ts';
import { intro } from './pieces/intro.ts';
import { suspense } from './pieces/milionerzy.ts';
import { question } from './pieces/question.ts';
import { results } from './pieces/results.ts';
import { songs } from './pieces/songs.ts';
import { countdownBell } from './pieces/stage.ts';
import { zgodnosc } from './pieces/zgodnosc.ts';
import { checkTools, withInstruments } from './sampled.ts';
import { chance } from './synth.ts';

const folder = process.env.SOUNDS_DIR ?? 'public/uploads';
const wanted = process.argv.slice(2);

checkTools();
for (const inside of ['sfx', '../sfx']) mkdirSync(`${folder}/${inside}`, { recursive: true });
writeLists(`${folder}/..`);
for (const piece of [
  intro,
  ...question,
  ...results,
  ...games,
  ...songs,
  ...classics,
  ...listedPieces,
  ...familiada,
  countdownBell,
  suspense,
  ...zgodnosc,
]) {
  if (wanted.length > 0 && !wanted.some((name) => piece.file.startsWith(name))) continue;
  const show = withInstruments(() => {
    chance.seed = 7;
    return piece.play();
  });
  const mixed = finish(show.out, {
    seconds: show.seconds,
    loop: piece.loop ?? false,
    hall: piece.hall ?? 1.6,
  });
  const sound = level(mixed, piece.loudness);
  save(sound, `${folder}/${piece.file}.mp3`, piece.kilobits ?? 112);
  console.log(`${piece.file}: ${show.seconds.toFixed(1)} s, ${loudness(sound).toFixed(1)} LUFS`);
}
