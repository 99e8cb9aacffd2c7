import { memory } from './memory.ts';

const STORED = 'tramvela_device';

function newMark(): string {
  const mark = Math.random().toString(36).slice(2) + Date.now().toString(36);
  memory.write(STORED, mark);
  return mark;
}

/** Po tym serwer poznaje, że ta sama przeglądarka wróciła po swoje miejsce. Wspólne dla jej kart. */
export const deviceMark: string = memory.read(STORED) || newMark();
