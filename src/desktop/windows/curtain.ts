import { readFileSync } from 'node:fs';
import { join } from 'node:path';

/** To, co strona TV pokazuje, zanim coś się zacznie: sala nie zauważy, kiedy ona sama się wczytała. */
export function curtain(appRoot: string): string {
  const logo = readFileSync(join(appRoot, 'public/img/logo_tramvela.svg'), 'utf8');
  return `<!doctype html><title>Tramvela</title><style>
    body {
      display: grid;
      place-items: center;
      height: 100vh;
      margin: 0;
      background:
        radial-gradient(42vw 48vh at 20% 0, rgba(104, 58, 176, 0.55), transparent),
        radial-gradient(36vw 34vh at 90% 0, rgba(255, 140, 60, 0.24), transparent),
        linear-gradient(#1c1434, #0f0a1e);
    }
    svg { width: 46vw }
  </style>${logo}`;
}
