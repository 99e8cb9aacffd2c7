import './waiting.css';

export { introScene } from './intro.ts';
export { playersQrScene } from './players-qr.ts';
export { zarazScene } from './zaraz.ts';
