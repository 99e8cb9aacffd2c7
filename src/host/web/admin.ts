/*
 * Runs the host panel: server messages change one shared `panel` object, and `draw` renders the
 * whole page from it with lit. Buttons act through `commands`, which send to the server and change
 * `panel`; drawing goes through `redraw`, so that a press under way isn't lost. After each draw
 * `follow` scrolls to whatever has just opened. The order of the start-up lines matters, because
 * the first draw needs the commands and the background card, and the widgets mounted afterwards
 * need the drawn page.
 */
import { html, render } from 'lit';
import { connect } from '../../ui/web/connection.ts';
import { createCountdown } from '../../ui/web/countdown.ts';
import { byId } from '../../ui/web/dom.ts';
import { goFullScreen, noFullScreenToOffer, onFullScreenChange } from '../../ui/web/full-screen.ts';
import { fullScreenIcon } from '../../ui/web/full-screen-icon.ts';
import { createKeepAwake } from '../../ui/web/keep-awake.ts';
import { memory } from '../../ui/web/memory.ts';
import { registerPageCache } from '../../ui/web/service-worker.ts';
import { ignoreDoubleTaps, steadyRedraw } from '../../ui/web/steady-redraw.ts';
import { TvQrButtons } from '../../ui/web/tv-qr-buttons.ts';
import { TramvelaGamesVolume, type VolumeBar } from '../../ui/web/volume-bar.ts';
import { createCommands } from './admin/commands.ts';
import { gameSection } from './admin/game-section.ts';
import { applyFiles, applyGameState, controlsQuestion } from './admin/game-state.ts';
import { cut, header, tunnelMessage } from './admin/header.ts';
import { isComputer, nextStep } from './admin/next-step.ts';
import { guide, podiumPopup } from './admin/overlays.ts';
import { type GameState, isOffTv, newPanel, type Panel, type Section } from './admin/panel.ts';
import { startKinds } from './admin/question-kinds.ts';
import { placeIn } from './admin/quiz-list.ts';
import { settingsSection } from './admin/settings-section.ts';
import { bindQuizBgViz } from './admin/tv-background.ts';

const connection = connect();
const panel = newPanel(firstSection());
const clock = createCountdown();
/** Czas, który czeka na telewizor, stoi i tutaj. */
const secondsLeft = ({ currentGameState: state }: Panel) =>
  state?.questionStartTime === null ? (state.timeLeft ?? 0) : clock.left();
/**
 * Mounted only after the first draw, while `commands` are created earlier, so they get a function
 * that reads the current value.
 */
let volumeBar: VolumeBar | undefined;

const redraw = steadyRedraw(draw);
const commands = createCommands(panel, connection, () => volumeBar, redraw);
const backgroundCard = bindQuizBgViz(connection, redraw);

/** Telefon zaczyna zawsze od ustawień, szersze okno od tego, co było widać ostatnio. */
function firstSection(): Section {
  // Touch decides between 768 and 1023 pixels: a tablet 820 wide counts as a phone, a mouse-only
  // window of the same width doesn't.
  const phone = innerWidth < 768 || (navigator.maxTouchPoints > 0 && innerWidth < 1024);
  return !phone && memory.read('adminActiveSection') === 'rozgrywka' ? 'rozgrywka' : 'admin';
}

/**
 * The next step is worked out once per draw and given to both the game section and the podium
 * popup, so the two can't disagree. The focused element is remembered before rendering, since
 * moving it in the page takes the focus away.
 */
function draw() {
  const { activeElement } = document;
  const step = nextStep(panel, commands);
  document.body.classList.toggle('in-rozgrywka', panel.section === 'rozgrywka');
  document.body.classList.toggle('off-tv', isOffTv(panel));
  render(
    html`
      ${header(panel, commands)}
      ${settingsSection(panel, commands)}
      ${gameSection(panel, commands, secondsLeft(panel), backgroundCard(), step)}
      ${podiumPopup(panel, commands, step)}
      ${guide(panel, commands)}
      <button
        type="button" class="button quiet full-screen own-window" title="Pełny ekran" aria-label="Pełny ekran"
        ?hidden=${noFullScreenToOffer()} @click=${goFullScreen}
      >${fullScreenIcon} <span>Pełny ekran</span></button>`,
    document.body,
  );
  // Has to come after `render`, because it looks up elements that may have appeared only in this
  // draw.
  follow();
  // Sterowanie przeniesione pod następne pytanie gubi fokus, a Enter ma dalej działać.
  if (activeElement instanceof HTMLElement && activeElement !== document.activeElement) activeElement.focus();
}

/**
 * Index of the question last scrolled to; -1 means its controls weren't on view. This and the two
 * values below are compared in `follow` so that an ordinary redraw doesn't move the page under the
 * host's finger.
 */
let shownPlace = -1;
/** Wiersze rankingu dochodzą chwilę po jego otwarciu; -1: zwinięty. */
let rankingRows = -1;
let playoffShown = false;

/** Przewija do tego, co się właśnie otworzyło. */
function follow() {
  const state = panel.currentGameState ?? {};
  // Outside the game section the place is -1, so coming back to it counts as a change and scrolls
  // to the question again.
  const place = controlsQuestion(state) && panel.section === 'rozgrywka' ? placeIn(state) : -1;
  // Dogrywka zwija długą chmurę słów, a z nią uciekłoby całe sterowanie.
  const playoff = state.playoff?.active === true;
  // An open ranking without rows is 0 and a closed one -1, so opening it scrolls once (0 > -1) and
  // the arrival of 5 rows scrolls again (5 > 0). Fewer rows or closing it don't scroll.
  const rows = panel.inlineRankingOpen ? (panel.ranking.rows?.length ?? 0) : -1;
  if (place >= 0 && (place !== shownPlace || playoff !== playoffShown)) {
    // W wąskim oknie wiersz pytania jest schowany, a w szerokim sterowanie się nie przewija.
    document.querySelector('#questions-list .now')?.scrollIntoView();
    document.getElementById('question-control')?.scrollIntoView();
  } else if (rows > rankingRows) {
    document.getElementById('ranking-inline')?.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
  }
  shownPlace = place;
  playoffShown = playoff;
  rankingRows = rows;
}

// The first draw fills the body, so that the box for the TV code buttons can be found on the next
// line.
draw();
TvQrButtons.mount(byId('tvqr-box'), connection);
volumeBar = TramvelaGamesVolume.mount(connection);
ignoreDoubleTaps();
onFullScreenChange(redraw);
// The remaining seconds change without any message from the server, so the page is redrawn twice a
// second, but only while a question is being controlled.
setInterval(() => controlsQuestion(panel.currentGameState ?? {}) && redraw(), 500);

connection.onConnect(() => {
  // Login goes out before `admin_join`, and the computer flag is sent only when it is true.
  if (isComputer) connection.send('admin_login', { isComputer });
  else connection.send('admin_login');
  connection.send('admin_join');
  commands.change({ link: 'online' });
});
connection.onLost(() => commands.change({ link: 'lost' }));

connection.on('screen_switch', ({ mode }) => commands.change({ onTv: mode }));
connection.on('screen_state', ({ mode }) => commands.change({ onTv: mode }));
connection.on('update_state', (state) => {
  // Wyjątek puszczony dalej zgubiłby też wiadomości, które przyszły w tej samej paczce.
  try {
    takeState(state);
  } catch (error) {
    console.error('update_state error:', error);
  }
});

/**
 * Party states are skipped whole, so `panel` keeps the last quiz state and can still warn about
 * points that would be lost.
 */
function takeState(state: GameState) {
  if (state.scene === 'party') return;
  // Must be read before `applyGameState` puts the new state in place. Codes are then requested
  // only when they turn from hidden to shown, not with every state.
  const codesWereShown = panel.currentGameState?.showPlayersWithQR === true;
  applyGameState(panel, state);
  // The key names one run of one question: starting it again changes the start time and loading a
  // quiz again changes the load stamp, while further states of the same run keep the key.
  clock.sync(
    `${state.loadStamp} ${state.activeQuestionIndex} ${state.questionStartTime}`,
    state.timeLeft ?? 0,
  );
  if (state.showPlayersWithQR && !codesWereShown) connection.send('request_qr_codes_on_phones');
  redraw();
}

// Kod włączony albo zmieniony później nie przychodzi sam.
connection.on('tv_qr_state', () => {
  if (panel.currentGameState?.showPlayersWithQR) connection.send('request_qr_codes_on_phones');
});
startKinds(connection, {
  state: () => panel.currentGameState ?? {},
  // Merges the given fields over the latest state, so a partial update leaves the other fields
  // alone.
  amend: (fields) => commands.change({ currentGameState: { ...panel.currentGameState, ...fields } }),
});
// Muzykę włącza i zatrzymuje też drugi panel.
connection.on('admin_play_intro_music', () => commands.change({ introMusicActive: true }));
for (const stopped of ['admin_stop_music', 'party_intro_music_auto_stopped'] as const)
  connection.on(stopped, () => commands.change({ introMusicActive: false }));
connection.on('users_count', (usersCount) => commands.change({ usersCount }));
connection.on('qr_codes_on_phones', (phoneCodes) => commands.change({ phoneCodes }));

connection.on('files_list', (files) => {
  applyFiles(panel, files);
  redraw();
});
connection.on('quiz_error', (quizError) => commands.change({ quizError }));

connection.on('team_mode_error', (error) =>
  alert(`Błąd: ${error?.message || 'Nie udało się aktywować trybu drużynowego'}`),
);

connection.on('tunnel_started', () => commands.change({ tunnelError: null }));
connection.on('tunnel_error', (tunnelError) => {
  commands.change({ tunnelError });
  // Okno zatrzymuje stronę, więc najpierw rysuje się baner.
  setTimeout(() => alert(`Błąd tunelu:\n\n${cut(tunnelMessage(tunnelError), 500)}`), 50);
});

const screen = createKeepAwake();
screen.on();
addEventListener('click', () => screen.on(), { once: true });

let scrolled = 0;
addEventListener(
  'scroll',
  () => {
    // Hides the header when scrolling down past 100 pixels and shows it on the way up: 300 to 340
    // hides it, 340 to 320 brings it back.
    document.getElementById('admin-header')?.classList.toggle('away', scrollY > 100 && scrollY >= scrolled);
    scrolled = scrollY;
  },
  { passive: true },
);

registerPageCache();
