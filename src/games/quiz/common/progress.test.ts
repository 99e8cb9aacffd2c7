/*
 * Runs `quizProgress` over a table of states and compares the stage and both flags. A row lists
 * just the fields that differ from the shared half-played quiz.
 */
import { expect, test } from 'vitest';
import { type QuizStage, quizProgress } from './progress.ts';
import type { UpdateStatePayload } from './state.ts';

/**
 * Question 0 is active and asked, and three players hold points, so a row that changes neither
 * keeps both flags.
 */
const played: Partial<UpdateStatePayload> = {
  questions: [{ id: 'q', type: 'QUIZ', question: 'Co?' }],
  askedQuestions: [0],
  activeQuestionIndex: 0,
  playersCount: 3,
  hasPoints: true,
};

// After the podium `hasPoints` is still true, but stage `over` clears `pointsAtStake`, so only
// `trwa` remains.
test.each<[string, Partial<UpdateStatePayload>, QuizStage, string]>([
  ['przed wczytaniem', { questions: [], hasPoints: false }, 'empty', ''],
  ['wczytany', { type: 'INTRO', activeQuestionIndex: -1, askedQuestions: [], hasPoints: false }, 'ready', ''],
  ['pytanie', { type: 'GAME' }, 'asking', 'trwa, punkty'],
  ['odpowiedź na ekranie', { type: 'GAME', showCorrect: true }, 'between', 'trwa, punkty'],
  ['rozstrzygnięte statki', { type: 'GAME', questionDecided: true }, 'between', 'trwa, punkty'],
  ['przerwa', { type: 'IDLE' }, 'between', 'trwa, punkty'],
  ['przerwa w próbie bez gości', { type: 'IDLE', playersCount: 0, hasPoints: false }, 'between', ''],
  ['przerwa po podium', { type: 'IDLE', winners: [{ name: 'A', score: 1 }] }, 'over', 'trwa'],
  ['po resecie', { type: 'IDLE', activeQuestionIndex: -1, hasPoints: false }, 'reset', ''],
])('%s', (_name, state, stage, words) => {
  // Both flags become one string, and an empty one means neither is set.
  const { underWay, pointsAtStake, ...progress } = quizProgress({ ...played, ...state });
  expect(progress.stage).toBe(stage);
  expect([underWay && 'trwa', pointsAtStake && 'punkty'].filter(Boolean).join(', ')).toBe(words);
});
