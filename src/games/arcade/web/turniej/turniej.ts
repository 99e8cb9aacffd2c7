import { html, nothing, render } from 'lit';
import { attempt } from '../../../../ui/web/attempt.ts';
import { connect } from '../../../../ui/web/connection.ts';
import { byId } from '../../../../ui/web/dom.ts';
import { sharedBoardSize } from '../../common/duels/fleets.ts';
import '../../common/events.ts';
import { anyPressed } from '../../common/kit/pads.ts';
import type { SoundName } from '../../common/kit/sounds.ts';
import {
  isRoundOn,
  type Phase,
  type RetroTournamentPayload,
  takesReady,
} from '../../common/tournament/record.ts';
import { clockFace, isTimeUp, type RoundClock, runClock } from '../../common/tournament/round-clock.ts';
import { type Round, roundMeta } from '../../common/tournament/rounds.ts';
import { createStarterDraw } from '../../common/tournament/starter.ts';
import { splitPads, TEAMS, type Team, type TeamPads, type Teams } from '../../common/tournament/teams.ts';
import { watchControls } from '../kit/controls.ts';
import { onMessage } from '../kit/messages.ts';
import { RetroSfx } from '../kit/sfx.ts';
import { createSurface } from '../kit/surface.ts';
import { type Demo, startDemo } from './demo.ts';
import { frameGame } from './framed.ts';
import { canvasGame, type TourGame } from './games.ts';
import { HALL } from './hall.ts';
import { howtoView } from './howto.ts';
import { countdownView, finalView, inviteView, previewView, roundScoreView, topBar } from './overlays.ts';

/** To, co żyje tylko przez jeden etap jednej próby. */
interface Scene extends RoundClock {
  key: string;
  round: Round;
  starter?: Team;
  game?: TourGame;
  demo?: Demo;
  /** Wynik przerwanej gry wisi jeszcze przez odliczanie. */
  interrupted?: Teams<number>;
  result?: Teams<number>;
  /** Telewizor wczytany w środku rundy zaczyna ją od nowa, więc najpierw daje drużynom chwilę. */
  startsAt: number;
}

const RELOADED_COUNT_MS = 5000;

const PHASE_SOUNDS: Partial<Record<Phase, SoundName[]>> = {
  preview: ['powerup'],
  howto: ['select'],
  play: ['go'],
  round_score: ['win'],
  final: ['cheer', 'win'],
};

/** Przy ukrytym oknie nikt nie gra; jego 0:0 skończyłoby rundę na prawdziwym telewizorze. */
const isUnseen = attempt(() => new URLSearchParams(top?.location.search).has('audioHost')) ?? false;

const connection = connect({ asksToPair: false });
const controls = watchControls();
const beginFrame = createSurface(byId<HTMLCanvasElement>('c'), HALL);
const firstSide = createStarterDraw(Math.random);

function teamPads(): TeamPads {
  const { pads, raw } = controls;
  // Gdy pad niebieskich zaśnie, ten z drugiego miejsca dalej jest czerwonych.
  const isRedAlone = pads.length === 1 && pads[0]?.index === 1;
  return splitPads(isRedAlone ? [{ id: '', axes: [], buttons: [] }, ...pads] : pads, raw);
}

let state: RetroTournamentPayload | undefined;
let scene: Scene | undefined;
/** Po przerwie w łączności nie wiadomo, czy nasza runda jeszcze trwa. */
let upToDate = false;
/** Czy drużyny stoją przy tym ekranie i czy serwer już o tym wie. */
let played = false;
let claimed = false;
let deadline = 0;
let count = 0;
let phaseSince = 0;
let before = teamPads();
let lastFrame: number | undefined;

function makeGame(
  { roundId, shipsBlue, shipsRed, autoplay }: RetroTournamentPayload,
  first?: Team,
): TourGame {
  const { src, title } = roundMeta(roundId);
  if (src) return frameGame({ src, title, first });
  const boardSize = sharedBoardSize(shipsBlue, shipsRed);
  return canvasGame(roundId, RetroSfx, { boardSize, blue: shipsBlue, red: shipsRed, auto: autoplay, first });
}

function showPhase(next: RetroTournamentPayload) {
  const { phase, roundId } = next;
  const interrupted = state?.phase === 'play' ? scene?.game?.scores() : undefined;
  const startsAt = phase === 'play' && !state ? performance.now() + RELOADED_COUNT_MS : 0;
  state = next;
  deadline = next.until && performance.now() + next.until - next.serverNow;
  const key = [phase, next.roundIndex, next.attempt, roundId].join();
  if (key === scene?.key) return;

  scene?.game?.destroy?.();
  scene?.demo?.stopDemo?.();
  RetroSfx.stopAll();
  for (const sound of PHASE_SOUNDS[startsAt ? 'countdown' : phase] ?? []) RetroSfx.play(sound);
  count = 0;
  phaseSince = performance.now();
  scene = { key, round: roundMeta(roundId), starter: firstSide(next), startsAt, playT: 0, soloT: 0 };
  if (phase === 'preview' || isRoundOn(phase)) scene.game = makeGame(next, scene.starter);
  if (phase === 'preview') scene.game?.preview();
  if (phase === 'howto') scene.demo = startDemo(scene.round);
  if (phase === 'countdown') scene.interrupted = interrupted;
}

function reportResult() {
  if (scene?.result && upToDate && !isUnseen) connection.send('retro_tournament_round_over', scene.result);
}

function play(now: Scene, game: TourGame, dt: number, pads: TeamPads) {
  game.update(dt, pads);
  if (now.result) return;
  runClock(now, dt, now.round, game.alive?.());
  if (!game.done() && !isTimeUp(now, now.round)) return;
  now.result = game.scores();
  reportResult();
}

/** Rozpędzone kciuki zaczęłyby nowy turniej, zanim sala zobaczy, kto wygrał ten. */
const FINAL_REST_MS = 5000;

function takeReadyPresses({ phase, ready }: RetroTournamentPayload, pads: TeamPads) {
  if (phase === 'final' && performance.now() - phaseSince < FINAL_REST_MS) return;
  for (const side of TEAMS) {
    if (!pads[side].fire || before[side].fire || ready[side] || isUnseen) continue;
    if (connection.send('retro_tournament_ready', { side })) RetroSfx.play('select');
  }
}

/** Odtąd cudzy telefon ani telewizor bez padów nie zakończy nam rundy. */
function claimTournament(pads: TeamPads) {
  played ||= TEAMS.some((team) => anyPressed(pads[team]));
  nameThisScreen();
}

function nameThisScreen() {
  if (played && !claimed && !isUnseen) claimed = connection.send('tournament_played_here');
}

/** Odliczanie po wczytaniu zna tylko ta strona; dla serwera runda trwa. */
const phaseHere = ({ phase }: RetroTournamentPayload, { startsAt }: Scene): Phase =>
  phase === 'play' && performance.now() < startsAt ? 'countdown' : phase;

function runCount(phase: Phase, until: number) {
  const left = until && Math.max(0, Math.ceil((until - performance.now()) / 1000));
  if (phase === 'countdown' && left > 0 && left !== count) RetroSfx.play('count');
  count = left;
}

function overlay(shown: RetroTournamentPayload, now: Scene) {
  const { starter, demo } = now;
  if (demo) return howtoView(shown, demo, count);
  if (shown.phase === 'preview') return previewView(shown, count, starter);
  if (phaseHere(shown, now) === 'countdown') return countdownView(count, starter);
  if (shown.phase === 'round_score') return roundScoreView(shown);
  if (shown.phase === 'final') return finalView(shown);
  return shown.phase === 'invite' ? inviteView(shown) : nothing;
}

function view() {
  if (!state || !scene) return topBar();
  const playing = state.phase === 'play';
  const bar = playing
    ? topBar(scene.game?.scores(), clockFace(scene, scene.round))
    : topBar(scene.interrupted);
  return html`${bar}${overlay(state, scene)}`;
}

/** Pod planszą, która zakrywa cały ekran, nie ma po co malować. */
const isCanvasSeen = () => !state || state.phase === 'idle' || scene?.game !== undefined;

function frame(now: number) {
  requestAnimationFrame(frame);
  const dt = Math.min(0.05, (now - (lastFrame ?? now)) / 1000);
  lastFrame = now;
  const pads = teamPads();
  claimTournament(pads);
  if (state && scene) {
    if (takesReady(state.phase)) takeReadyPresses(state, pads);
    const phase = phaseHere(state, scene);
    if (phase === 'play' && scene.game) play(scene, scene.game, dt, pads);
    runCount(phase, deadline || scene.startsAt);
  }
  before = pads;
  render(view(), byId('stage'));
  scene?.demo?.tickDemo?.(dt);
  if (!isCanvasSeen() || scene?.game?.coversCanvas) return;
  const ctx = beginFrame(scene?.game?.shaking ?? 0);
  scene?.game?.draw(ctx);
}

connection.onConnect(() => {
  // Najpierw, bo wynik z czasu przerwy serwer przyjmie tylko od ekranu, który już zna.
  nameThisScreen();
  connection.send('screen_join');
});
connection.onLost(() => {
  upToDate = false;
  claimed = false;
});
connection.on('retro_tournament', showPhase);
connection.on('screen_state', ({ retroTournament }) => {
  if (retroTournament) showPhase(retroTournament);
  upToDate = true;
  // Jeśli ta sama próba wciąż trwa, wynik zginął po drodze.
  reportResult();
});
onMessage('retro-input', () => scene?.game?.pushInput?.(teamPads()));
requestAnimationFrame(frame);
