/*
 * Shows the photo vote on the quiz's big screen and plays its sounds. `listen` merges server
 * messages into the shared quiz state, and `renderWyborczyScreen` picks the view from the phase. A
 * reveal, the "votes in" banner and the delayed music live in module variables instead. `momentOf`
 * ties these together: while question, photo and phase stay the same, `follow` leaves the overlays
 * alone and `playMoment` stays quiet.
 */
import { html, nothing } from 'lit';
import { countedVotes } from '../../../../core/common/polish.ts';
import { WYBORCZY_MUSIC } from '../../../../ui/common/question-cards.ts';
import { tiedWords } from '../../../../ui/common/tied-words.ts';
import { withIcons } from '../../../../ui/web/icons/with-icons.ts';
import { isQuestionScene } from '../../../quiz/common/state.ts';
import { stopCanvasConfetti } from '../../../quiz/web/screen/results/celebration.ts';
import type { Scene, Tv, TvState } from '../../../quiz/web/screen/scene.ts';
import {
  afterVote,
  average,
  medal,
  type PlaceReveal,
  photoNumber,
  type RankedPhoto,
  sharedPlace,
  takesRatings,
  votesOfVoters,
  type WyborczyState,
} from '../../common/wyborczy.ts';
import { picture } from '../picture.ts';
import { celebratePlace, fullPodium, interlude, ratedPhoto, revealView } from './tv-views.ts';

const MUSIC_AFTER_MS = 1200;
const BANNER_MS = 8000;
const PODIUM_MUSIC = '/uploads/sfx/podjum.mp3';

/** Faza i zdjęcie na ekranie. Inny stan quizu, np. gość wybrał drużynę, niczego tu nie zmienia. */
let shown: { moment: string; photo: string } | undefined;
let reveal: PlaceReveal | undefined;
/**
 * Serves both as the timer's id and as the sign that the banner is visible, so it must be cleared
 * whenever the timer ends or is cancelled.
 */
let banner: number | undefined;
let musicStart: number | undefined;

const fits = ({ type, wyborczyState }: TvState) => isQuestionScene(type) && Boolean(wyborczyState);
const photoOf = (state: TvState) => `${state.activeQuestion?.id} ${state.wyborczyState?.currentIndex}`;
/**
 * For question q7, photo index 2, this gives "q7 2 voting". A phase change makes a new moment
 * while `photoOf` stays the same.
 */
const momentOf = (state: TvState) => `${photoOf(state)} ${state.wyborczyState?.phase}`;

function hideBanner() {
  clearTimeout(banner);
  banner = undefined;
}

/**
 * With 5 of 20 seconds left, `--left` is 0.25 and the clock gets its `hurry` look. A duration of 0
 * means no time limit: the clock isn't shown, so the division by zero never reaches the page.
 */
function votingView(state: WyborczyState, title: string) {
  const { photo, phase, photoTimeLeft = 0, photoDuration = 0, voterCount } = state;
  const clock = html`
    <div class="timer figure ${photoTimeLeft <= 5 ? 'hurry' : ''}" style="--left: ${photoTimeLeft / photoDuration}">${photoTimeLeft}</div>`;
  return html`
    <section class="photo-stage rated">
      ${ratedPhoto(photo?.url ?? '', photo?.label ?? '')}
      <aside>
        <h1>${title}${phase === 'dogrywka' ? ' – DOGRYWKA' : ''}</h1>
        <p class="kicker">Zdjęcie ${photoNumber(state)}${photo?.label ? ` – ${tiedWords(photo.label)}` : ''}</p>
        ${photoDuration > 0 ? clock : nothing}
        <p>${voterCount ? `Głosy: ${votesOfVoters(state)}` : ''}</p>
        <p class="all-voted ${banner ? 'shown' : ''}">GŁOSY ODDANE</p>
      </aside>
    </section>`;
}

const placeSign = (place: number) => withIcons(medal(place) ?? `#${place}`);

const resultCard = (place: number, { url, label, avg, count }: RankedPhoto) => html`
  <li class=${place === 1 ? 'won' : ''}>
    ${picture(url, label)}
    <div class=${label.length > LONG_LABEL ? 'long' : ''}>
      <b>${placeSign(place)} ${tiedWords(label)}</b>
      <p><b class="figure">★ ${average(avg)}</b> <small>${countedVotes(count)}</small></p>
    </div>
  </li>`;

/**
 * Declared below `resultCard`, which is fine because that function reads it only when called,
 * after the module has loaded.
 */
const LONG_LABEL = 24;
/** Tylu zwycięzców stoi osobno, z całym zdjęciem; więcej mieści się tylko na liście. */
const MOST_WINNERS = 3;

/** Kto wygrał, widać z końca sali: jest większy i na złocie. Reszta stoi obok, w rzędach. */
function resultCards(ranking: readonly RankedPhoto[]) {
  // Winners are cut from the front of the list, so `ranking` must have the best photos first.
  const placed = ranking.map((photo) => ({ photo, place: sharedPlace(ranking, photo.place) }));
  const tied = placed.filter(({ place }) => place === 1).length;
  // Four photos sharing first place give 0 winners, and all of them go to the list.
  const winners = tied > MOST_WINNERS ? 0 : tied;
  const others = placed.length - winners;
  // With 10 photos and 2 winners, 8 others remain: 2 columns of 4 rows. Rounding up makes room for
  // an incomplete last column.
  const columns = others > 12 ? 3 : others > 5 ? 2 : 1;
  const list = (look: string, from: number, to: number) =>
    from === to
      ? nothing
      : html`<ol class=${look}>${placed.slice(from, to).map(({ photo, place }) => resultCard(place, photo))}</ol>`;
  return html`
    <section class="photo-stage">
      <h1>${withIcons('🏆 Wyniki głosowania')}</h1>
      <div class="results" style="--winners: ${winners}; --columns: ${columns}; --rows: ${Math.ceil(others / columns)}">
        ${list('winners', 0, winners)}${list('others', winners, placed.length)}
      </div>
    </section>`;
}

/**
 * A reveal comes before any phase, so it covers the view until `follow` clears it.
 */
function renderWyborczyScreen({ wyborczyState, activeQuestion }: TvState) {
  const state = wyborczyState as WyborczyState;
  const title = tiedWords(activeQuestion?.question) || 'Głosowanie';
  if (reveal) return revealView(reveal, `MIEJSCE ${reveal.place}`);
  if (takesRatings(state.phase)) return votingView(state, title);
  if (state.phase === 'podium_full') return fullPodium(state.ranking, [2, 1, 3]);
  if (state.phase === 'stats') return resultCards(state.ranking);
  if (state.phase === 'podium')
    return interlude('', '🏆 Wyniki głosowania', 'Oczekiwanie na ogłoszenie wyników…');
  return interlude('👑', title, 'Oczekiwanie na start…');
}

/**
 * Runs on entering and on every update, so it must return early when the moment is unchanged;
 * otherwise any quiz change would restart the music. Music still waiting to start is cancelled on
 * each new moment. The opening sound plays only for a new photo, not when the same one moves to
 * another rating phase. Going from the podium to the statistics lets its music play on.
 */
function playMoment(state: TvState, { sound }: Tv) {
  const before = shown;
  shown = { moment: momentOf(state), photo: photoOf(state) };
  if (shown.moment === before?.moment) return;
  const phase = state.wyborczyState?.phase;
  clearTimeout(musicStart);
  if (phase === 'podium' || phase === 'podium_full') sound.playBackground(PODIUM_MUSIC);
  else if (phase === 'idle') sound.stopBackground();
  else if (takesRatings(phase)) {
    stopCanvasConfetti();
    if (shown.photo !== before?.photo) sound.playSFX('question_open');
    musicStart = window.setTimeout(
      sound.playBackground,
      MUSIC_AFTER_MS,
      state.activeQuestion?.bgMusic || WYBORCZY_MUSIC,
    );
  } else if (!before?.moment.includes('podium')) sound.stopBackground();
}

function listen(tv: Tv) {
  const { connection } = tv;
  const amend = (next: (state: WyborczyState) => WyborczyState) => {
    if (tv.state.wyborczyState) tv.amend({ wyborczyState: next(tv.state.wyborczyState) });
  };
  connection.on('wyborczy_state', (sent) => {
    // Must be worked out before `amend`, which overwrites the old index. A new photo starts with
    // its full time; otherwise the clock reads 0 until the next timer message.
    const hasClock = takesRatings(sent.phase) && sent.currentIndex !== tv.state.wyborczyState?.currentIndex;
    amend((state) => ({ ...state, ...sent, photoTimeLeft: hasClock ? state.photoDuration : 0 }));
  });
  connection.on('wyborczy_timer', ({ timeLeft }) =>
    amend((state) => ({ ...state, photoTimeLeft: timeLeft })),
  );
  connection.on('wyborczy_vote_update', (update) => amend((state) => afterVote(state, update)));
  // Te dwa wysyła też osobny panel, gdy quiz pokazuje co innego.
  connection.on('wyborczy_all_voted', () => {
    // `shown` is empty while this scene is off the screen. A repeated message during the banner
    // neither replays the sound nor extends its time.
    if (!shown || banner) return;
    tv.sound.playSFX('stats_show');
    banner = window.setTimeout(() => {
      hideBanner();
      tv.redraw();
    }, BANNER_MS);
    tv.redraw();
  });
  connection.on('wyborczy_podium_reveal', (sent) => {
    if (!shown) return;
    reveal = { ...sent, place: sharedPlace(tv.state.wyborczyState?.ranking ?? [], sent.place) };
    celebratePlace(reveal);
    tv.redraw();
  });
}

export const wyborczyScene: Scene = {
  name: 'wyborczy',
  start: listen,
  // The same moment keeps the reveal and the banner; any other state, including one that doesn't
  // fit this scene, clears them.
  follow(state) {
    if (fits(state) && momentOf(state) === shown?.moment) return;
    reveal = undefined;
    hideBanner();
  },
  fits,
  view: (state) => html`${renderWyborczyScreen(state)}`,
  // Silence has to come first, or it would cut off the sounds `playMoment` has just started.
  enter(state, tv) {
    tv.sound.stopAllAudio();
    tv.sound.stopShipsBG();
    playMoment(state, tv);
  },
  update: playMoment,
  // Clearing `shown` makes the next entry count as a new moment. Without cancelling the timer, the
  // music could start over the following scene.
  leave({ sound }) {
    shown = undefined;
    clearTimeout(musicStart);
    sound.stopBackground();
    stopCanvasConfetti();
  },
};
