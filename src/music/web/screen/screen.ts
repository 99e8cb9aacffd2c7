/*
 * Decides what the page does from where it is opened: inside the TV controller it only joins as
 * the audio host, elsewhere it becomes the laptop page.
 */
import type { MusicAudioMode } from '../../../core/common/views.ts';
import { attempt } from '../../../ui/web/attempt.ts';
import { connect, WEBSOCKET_FIRST } from '../../../ui/web/connection.ts';
import { MUSIC_GAMES } from '../../common/games.ts';
import { joinAsScreen } from './sound.ts';

const game = MUSIC_GAMES[document.body.dataset.game as MusicAudioMode];
/**
 * Reading the top window's path throws when that window has another origin, hence `attempt`.
 */
const isTvAudioHost = attempt(() => window.top?.location.pathname.endsWith('/screen-controller.html'));
/**
 * Without a value the page reloads as `?editor=1`; `?editor=2` would open it with `editorFirst`
 * false.
 */
const fromEditor = new URLSearchParams(location.search).get('editor');

// W telewizorze tylko dźwięk: edytor wczytałby listę od nowa w środku gry.
if (isTvAudioHost) joinAsScreen(connect(WEBSOCKET_FIRST), game, true);
else if (!fromEditor) location.replace(`${location.pathname}?editor=1${location.hash}`);
else void import('./laptop.ts').then(({ openOnLaptop }) => openOnLaptop(game, fromEditor === '1'));
