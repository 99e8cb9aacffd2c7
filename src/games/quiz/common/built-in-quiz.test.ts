/*
 * Checks the quizzes and sounds in the public directory as they lie on disk. Each quiz gets its
 * own group, which tests that its questions can be played and that its media exist. A separate
 * test lets ffmpeg measure the screen's sounds, so that program has to be installed.
 */
import { spawnSync } from 'node:child_process';
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, test } from 'vitest';
import { KINDS } from './question-kinds.ts';
import type { QuizFile, QuizQuestion } from './quiz-file.ts';

const built = join(import.meta.dirname, '../../../../public');
/**
 * Read while the module loads, because describe.each needs the names before any test runs. Each
 * entry is parsed as JSON, so another kind of file here would break the run.
 */
const quizzes = readdirSync(join(built, 'quizzes'));

const read = (name: string): QuizFile => JSON.parse(readFileSync(join(built, 'quizzes', name), 'utf8'));

/** Liczba odpowiedzi, którą edytor ma dla danego rodzaju. */
const ANSWERS: Record<string, number> = { QUIZ: 4, MUSIC: 5, VOTE: 2, VOTE_IMG: 2, HOT_OR_NOT: 2 };

/**
 * Accepts one slot or a list and drops -1, which marks no answer: [0, -1, 2] gives [0, 2], and a
 * missing value gives an empty list.
 */
const correctOf = ({ correct }: QuizQuestion) =>
  (Array.isArray(correct) ? correct : [correct ?? -1]).filter((slot) => slot !== -1);

describe.each(quizzes)('%s', (name) => {
  const quiz = read(name);

  test('każde pytanie da się zagrać', () => {
    expect(quiz.questions.length).toBeGreaterThan(0);
    expect(new Set(quiz.questions.map(({ id }) => id)).size).toBe(quiz.questions.length);
    for (const question of quiz.questions) {
      // Comparisons with NaN are false, so an ESTIMATION question without correctValue fails the
      // range check below instead of slipping through.
      const { type, answers = [], min = 0, max = 0, correctValue = Number.NaN } = question;
      expect(Object.keys(KINDS), question.question).toContain(type);
      // Blank answers are not counted. A type missing from ANSWERS must have no filled answers at
      // all.
      expect(
        answers.filter((answer) => answer.trim() !== ''),
        question.question,
      ).toHaveLength(ANSWERS[type] ?? 0);
      for (const slot of correctOf(question)) expect(answers[slot], question.question).toBeDefined();
      if (type === 'QUIZ' || type === 'MUSIC') expect(correctOf(question), question.question).not.toEqual([]);
      if (type === 'ESTIMATION')
        expect(min < correctValue && correctValue < max, question.question).toBe(true);
    }
  });

  test('każdy obrazek i każda melodia są w programie', () => {
    // Searching the serialised quiz finds addresses in whichever field they sit. A match runs from
    // /uploads/ up to the closing quote.
    const media = JSON.stringify(quiz).match(/\/uploads\/[^"]+/g) ?? [];
    expect(media).not.toEqual([]);
    expect(media.filter((address) => !existsSync(join(built, address)))).toEqual([]);
  });
});

test('każdy dźwięk ekranu quizu jest i nie milczy', () => {
  const effects = 'question_open stats_show correct_answer leaderboard win_3 win_2 win_1 podziekowanie';
  const loops = 'intro_loop clock_loop podjum seabattle tlowyborcze';
  const files = `${effects} ${loops}`.split(' ').map((name) => join(built, 'uploads/sfx', `${name}.mp3`));
  expect(files.filter((file) => !existsSync(file))).toEqual([]);

  // Jeden ffmpeg na wszystkie pliki: samo jego uruchomienie trwa dłużej niż pomiar.
  const inputs = files.flatMap((file) => ['-t', '2', '-i', file]);
  // Index i ties each output to its own input, cut to the first 2 seconds. The null format
  // discards the audio; the measurements are read from stderr.
  const measures = files.flatMap((_, i) => ['-map', `${i}:a`, '-af', 'volumedetect', '-f', 'null', '-']);
  const { stderr } = spawnSync('ffmpeg', [...inputs, ...measures], { encoding: 'utf8' });
  const loudest = [...stderr.matchAll(/max_volume: (-?[\d.]+) dB/g)].map(([, decibels]) => Number(decibels));
  // A file that could not be measured leaves no max_volume entry. Without this count it would go
  // unnoticed, and an empty list would even pass below, since Math.min() of nothing is Infinity.
  expect(loudest).toHaveLength(files.length);
  // The quietest file decides: peaks of -3, -8 and -15 dB give -15 and fail.
  expect(Math.min(...loudest)).toBeGreaterThan(-12);
});
