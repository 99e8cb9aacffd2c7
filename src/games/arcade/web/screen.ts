import { connect } from '../../../ui/web/connection.ts';
import { byId } from '../../../ui/web/dom.ts';
import { markDrawn } from '../../../ui/web/on-tv.ts';
import { gameAddress, playersOf, RETRO_GAMES } from '../common/catalog.ts';
import type { RetroAudioPayload } from '../common/events.ts';
import { onMessage, post } from './kit/messages.ts';

const ATTRACT = '/zazov-uvozi/attract.html';
const TURNIEJ = '/zazov-uvozi/turniej.html';
const BLANK = 'about:blank';

const frame = byId<HTMLIFrameElement>('game');
const connection = connect();
let lastAudio: RetroAudioPayload | undefined;
/** Ostatnio zadany adres: jeden wybór gospodarza to trzy wiadomości, szybsze niż wczytanie ramki. */
let shown = BLANK;
/** Stan z serwera wybiera między planszą, grą i turniejem, więc przed nim stoi byle co. */
let known = false;
let loaded = false;

const page = () => (shown === BLANK ? undefined : frame.contentWindow);

function show(address: string) {
  if (address === shown) return;
  shown = address;
  loaded = false;
  frame.classList.remove('ready');
  frame.contentWindow?.location.replace(new URL(address, location.href));
}

function tellWhenSeen() {
  if (known && loaded) markDrawn();
}

function leave() {
  post(page(), { type: 'retro-audio', volume: 0, muted: true });
  // Telewizor zdejmie tę stronę sam, gdy następny widok już stoi.
  if (parent === window) show(BLANK);
  else shown = BLANK;
}

const showAttract = () => show(ATTRACT);
const showTurniej = () => show(TURNIEJ);

function showGame(id: string | undefined, players: unknown) {
  const src = id === 'rom' ? gameAddress(id) : RETRO_GAMES.find((game) => game.id === id)?.src;
  if (src) show(`${src}?players=${playersOf(players)}`);
}

function sendAudio(audio: RetroAudioPayload | undefined) {
  lastAudio = audio;
  if (audio) post(page(), { type: 'retro-audio', volume: audio.volume, muted: audio.muted });
}

connection.onConnect(() => connection.send('screen_join'));
connection.on('screen_state', ({ retroAudio, retroTournament, retroPlaying, retroGameId, retroPlayers }) => {
  if (retroAudio) sendAudio(retroAudio);
  if (retroTournament?.active) showTurniej();
  else if (retroPlaying && retroGameId) showGame(retroGameId, retroPlayers);
  // Turniej skończył się, gdy telewizor był bez sieci.
  else if (shown === TURNIEJ) showAttract();
  known = true;
  tellWhenSeen();
});
connection.on('screen_switch', ({ mode, retroTournament, play, retroGameId, players }) => {
  if (mode !== 'retro') leave();
  else if (retroTournament?.active) showTurniej();
  else if (play && retroGameId) showGame(retroGameId, players);
  else showAttract();
});
connection.on('retro_game', ({ gameId, players }) => showGame(gameId, players));
connection.on('retro_tournament', ({ active }) => active && showTurniej());
connection.on('retro_audio', sendAudio);

frame.addEventListener('load', () => {
  page()?.focus();
  sendAudio(lastAudio);
  loaded = shown !== BLANK;
  frame.classList.toggle('ready', loaded);
  tellWhenSeen();
});
// Ta strona sama klawiszy nie słucha, więc nie może zatrzymać ich dla siebie.
addEventListener('focus', () => setTimeout(() => page()?.focus()));
addEventListener('pagehide', () => show(BLANK));
onMessage('retro-input', (input) => post(page(), input));
showAttract();
