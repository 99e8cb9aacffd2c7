/*
 * Drives the big screen of the separate photo vote. Messages update `lastState`, `reveal` and
 * `allVoted`, and each handler that accepts one ends with `draw`, which renders whatever `view`
 * chooses. The page sends nothing except a request for the state on connecting.
 */
import { html, nothing, render } from 'lit';
import { countedVotes } from '../../../../core/common/polish.ts';
import { connect } from '../../../../ui/web/connection.ts';
import { withIcons } from '../../../../ui/web/icons/with-icons.ts';
import { stopCanvasConfetti } from '../../../quiz/web/screen/results/celebration.ts';
import {
  afterVote,
  average,
  buildWyborczyState,
  medal,
  type PlaceReveal,
  photoNumber,
  placeTitle,
  type RankedPhoto,
  sharedPlace,
} from '../../common/wyborczy.ts';
import { picture } from '../picture.ts';
import { celebratePlace, fullPodium, interlude, ratedPhoto, revealView } from './tv-views.ts';

const SCALE = ' / 10';
const COLUMNS = ['Miejsce', 'Zdjęcie', 'Opis', 'Głosy', 'Średnia', 'Wynik'];

const connection = connect();
let lastState = buildWyborczyState(null);
let reveal: PlaceReveal | undefined;
let allVoted = false;

/**
 * The default argument is evaluated on each call, so `view` can call this without arguments and
 * still get the latest `lastState`.
 */
const votingView = ({ photo, currentVotes = 0 } = lastState) => html`
  <section class="photo-stage rated">
    ${ratedPhoto(photo?.url ?? '', photo?.label ?? '')}
    <aside>
      <h1>${withIcons('👑 Głosowanie')}</h1>
      <p class="kicker">${photoNumber(lastState)}</p>
      <p class="caption">${photo?.label}</p>
      <p>${countedVotes(currentVotes)}</p>
    </aside>
  </section>`;

const resultRow = ({ place, url, label, count, avg }: RankedPhoto) => html`
  <tr>
    <td>${medal(place) ?? `#${place}`}</td><td>${picture(url)}</td><td>${label || '—'}</td>
    <td>${count}</td><td class="wait">${average(avg)}</td><td><progress max="10" value=${avg}></progress></td>
  </tr>`;

/**
 * Shared places are worked out against the full ranking, best first, and only then are the rows
 * reversed. `map` has already made a new array, so `ranking` keeps its order. An empty ranking
 * still sets `--rows` to 1.
 */
const resultTable = (ranking: readonly RankedPhoto[]) => html`
  <section class="photo-stage">
    <h1>${withIcons('📊 Wyniki szczegółowe')}</h1>
    <div class="result-table" style="--rows: ${ranking.length || 1}">
      <table>
        <tr class="muted">${COLUMNS.map((name) => html`<th>${name}</th>`)}</tr>
        ${ranking.map((photo) => resultRow({ ...photo, place: sharedPlace(ranking, photo.place) })).reverse()}
      </table>
    </div>
  </section>`;

const allVotedVeil = html`
  <div class="photo-veil"><p>✅</p><h2>Głosy Oddane</h2><p>Administrator przejdzie do następnego zdjęcia</p></div>`;

/**
 * A reveal wins over the phase and stays until the next accepted state clears it.
 */
function view() {
  const { phase, ranking } = lastState;
  if (reveal) return revealView(reveal, placeTitle(reveal.place), SCALE);
  if (phase === 'voting') return html`${votingView()}${allVoted ? allVotedVeil : nothing}`;
  if (phase === 'podium') return interlude('🏆', 'Podium', '');
  if (phase === 'podium_full') return fullPodium(ranking, [3, 1, 2], SCALE);
  if (phase === 'stats') return resultTable(ranking);
  return interlude('👑', 'Dodatek Wyborczy', 'Czekaj na uruchomienie przez administratora…');
}

const draw = () => render(view(), document.body);

// A `dogrywka` state is skipped entirely, so the previous picture stays, along with any reveal.
// Confetti is stopped on every other phase except the full podium, where it may go on falling.
connection.on('wyborczy_state', (state) => {
  if (state.phase === 'dogrywka') return;
  lastState = state;
  reveal = undefined;
  allVoted = false;
  if (state.phase !== 'podium_full') stopCanvasConfetti();
  draw();
});
connection.on('wyborczy_vote_update', (update) => {
  lastState = afterVote(lastState, update);
  draw();
});
connection.on('wyborczy_all_voted', () => {
  allVoted = true;
  draw();
});
connection.on('wyborczy_podium_reveal', (sent) => {
  // A reveal without a photo address is ignored and the current view stays.
  if (!sent.url) return;
  reveal = { ...sent, place: sharedPlace(lastState.ranking, sent.place) };
  celebratePlace(reveal);
  draw();
});
// Drawing right away puts the waiting view on the screen before the server replies.
connection.onConnect(() => connection.send('wyborczy_get_state'));
draw();
