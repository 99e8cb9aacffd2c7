import './results.css';

export { leaderboardScene } from './leaderboard.ts';
export { podiumScene } from './podium.ts';
export { thanksScene } from './thanks.ts';
