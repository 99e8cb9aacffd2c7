import { H, W } from '../../common/kit/field.ts';
import type { RetroAudioMessage, RetroReport } from '../../common/kit/game.ts';
import { noPoints } from '../../common/tournament/record.ts';
import { NAME_OF, TEAMS, type Team, type TeamPads, virtualPad } from '../../common/tournament/teams.ts';
import { write } from '../kit/lettering.ts';
import { onMessage, post } from '../kit/messages.ts';
import { YELLOW } from './duel-pictures.ts';
import type { TourGame } from './games.ts';

/** Tyle sala ogląda jeszcze ostatni obraz gry. */
const LINGER_SECONDS = 1.2;

export interface GameFrame {
  element: HTMLIFrameElement;
  remove(): void;
}

const frames = new Map<HTMLIFrameElement, (report: RetroReport) => void>();
let lastAudio: RetroAudioMessage | undefined;

onMessage('retro-audio', (audio) => {
  lastAudio = audio;
  for (const frame of frames.keys()) post(frame.contentWindow, audio);
});

for (const type of ['retro-score', 'retro-game-over', 'retro-demo'] as const) {
  onMessage(type, (report, source) => {
    for (const [frame, hear] of frames) if (frame.contentWindow === source) hear(report);
  });
}

/** Strona automatu w ramce. Nie bierze kursora ani klawiatury: jedno kliknięcie odcięłoby drużyny od klawiszy. */
export function gameFrame(address: string, title: string, hear: (report: RetroReport) => void): GameFrame {
  const element = Object.assign(document.createElement('iframe'), {
    src: `${address}&t=${Date.now()}`,
    title,
    allow: 'autoplay',
    inert: true,
    tabIndex: -1,
  });
  element.addEventListener('load', () => {
    element.classList.add('ready');
    if (lastAudio) post(element.contentWindow, lastAudio);
  });
  frames.set(element, hear);
  return {
    element,
    remove() {
      frames.delete(element);
      element.remove();
    },
  };
}

/** Runda na stronie automatu: dostaje dwa udawane pady, oddaje wynik. Wczytuje się dopiero po odliczaniu. */
export function frameGame({ src, title, first }: { src: string; title: string; first?: Team }): TourGame {
  let frame: GameFrame | undefined;
  let scores = noPoints();
  let overFor: number | undefined;
  let previewed = false;
  const done = () => overFor !== undefined && overFor >= LINGER_SECONDS;

  function startFrame(): GameFrame {
    const starter = first ? `&first=${first}` : '';
    const started = gameFrame(`${src}?players=2&tour=1${starter}`, title, (report) => {
      if (report.type === 'retro-demo') return;
      scores = { blue: report.score || 0, red: report.theirs || 0 };
      if (report.type === 'retro-game-over') overFor ??= 0;
    });
    started.element.id = 'round';
    document.body.append(started.element);
    return started;
  }

  function pushInput(input: TeamPads) {
    const pads = TEAMS.map((team) => virtualPad(NAME_OF[team], input[team]));
    post(frame?.element.contentWindow, { type: 'retro-input', kind: 'pads', pads });
  }

  return {
    get coversCanvas() {
      return frame?.element.classList.contains('ready') === true && !done();
    },
    pushInput,
    done,
    update(dt, input) {
      frame ??= startFrame();
      if (overFor !== undefined) overFor += dt;
      if (done()) frame.element.hidden = true;
      else pushInput(input);
    },
    draw(ctx) {
      if (!previewed) write(ctx, title, W / 2, (frame ? 0.5 : 0.19) * H, { size: 0.1 * H, color: YELLOW });
    },
    preview() {
      previewed = true;
    },
    scores: () => scores,
    destroy: () => frame?.remove(),
  };
}
