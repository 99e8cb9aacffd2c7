/*
 * Opens the presentation screen in one of two modes, chosen from the page address. A connected
 * screen joins the server and turns its events into calls on the player and the visualisations. A
 * background screen has no connection: it fetches a presentation by name and takes further orders
 * as window messages. Both modes share the same player, release hooks and arrow keys.
 */
import { readRecord, textOf } from '../../../core/common/read.ts';
import '../../../core/common/volumes.ts';
import { type Connection, connect } from '../../../ui/web/connection.ts';
import { markDrawn } from '../../../ui/web/on-tv.ts';
import { followCaptions } from '../captions/caption-layer.ts';
import { fetchConfig } from '../files.ts';
import '../../common/presentation-events.ts';
import { showErrorPanel, watchErrors } from './error-panel.ts';
import { applyPrezPhoto } from './overlays.ts';
import { createPlayer, type Player } from './player.ts';
import { createVisualisations, type Visualisations } from './visualisation.ts';

const ARROWS: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1 };

/** Telewizor ma zawsze brać stronę z serwera, nigdy z kopii offline. */
async function forgetOfflineCopies() {
  // The serviceWorker and caches objects are missing in insecure contexts, so an absent one counts
  // as an empty list.
  for (const worker of (await navigator.serviceWorker?.getRegistrations()) ?? []) await worker.unregister();
  for (const name of (await window.caches?.keys()) ?? []) await caches.delete(name);
}

function followServer(connection: Connection, stage: Player, visualisations: Visualisations) {
  // Sent on connecting and not once at start, so that a renewed connection joins and asks for the
  // volume again.
  connection.onConnect(() => {
    connection.send('prezentacja_join');
    connection.send('games_volume_request');
  });
  // Player methods are closures that do not use this, so they can be handed over unbound here and
  // below.
  connection.onLost(stage.releaseTramvelaStage);
  // The photo and the two background settings go elsewhere; what remains has the shape of a Show
  // for the player.
  connection.on('prezentacja_state', ({ photo, deruzede, fluidBg, ...show }) => {
    applyPrezPhoto(photo);
    visualisations.tune({ deruzede, fluidBg });
    stage.show(show);
    if (!show.config) markDrawn();
  });
  connection.on('prezentacja_loaded', ({ photo, deruzede, fluidBg, milkdrop, ...show }) => {
    applyPrezPhoto(photo);
    stage.forgetCountdownZero();
    // A freshly loaded presentation stands still until a later event starts it.
    stage.show({ ...show, playing: false });
    visualisations.tune({ deruzede, fluidBg });
    // Must follow show, which has stopped the previous engine. The new one starts only after its
    // loader's promise settles, so it finds this name already stored.
    visualisations.wantMilkdrop(milkdrop.presetName);
  });
  connection.on('prezentacja_config_updated', stage.show);
  connection.on('prezentacja_slide', ({ index, playing }) => stage.goTo(index, playing));
  connection.on('prezentacja_playing', ({ playing }) => stage.setPlaying(playing));
  connection.on('prezentacja_loop', ({ loop }) => stage.setLoop(loop));
  connection.on('prezentacja_overlay', stage.setOverlay);
  connection.on('prezentacja_photo', applyPrezPhoto);
  connection.on('dmx_show_logo_url', ({ url }) => stage.setShowLogo(url));
  followCaptions(connection);
  connection.on('prezentacja_deruzede', (deruzede) => visualisations.tune({ deruzede }));
  connection.on('prezentacja_fluid_bg', (fluidBg) => visualisations.tune({ fluidBg }));
  connection.on('prezentacja_milkdrop', ({ presetName }) => visualisations.wantMilkdrop(presetName));
  connection.on('prezentacja_winamp_mode', ({ delta }) => visualisations.step(delta));
  // All three events set the same level, so the latest to arrive wins. A value that Number cannot
  // read becomes NaN, which the player ignores.
  for (const event of ['games_volume', 'master_volume', 'prezentacja_volume'] as const) {
    connection.on(event, ({ volume }) => stage.setPrezentacjaGamesVolume(Number(volume)));
  }
}

/** Tło za quizem. Liczy się ostatnia prośba, nie ostatnia odpowiedź. */
function backgroundLoader(stage: Player, visualisations: Visualisations) {
  let requests = 0;
  async function loadBgOnlyByName(name: string) {
    if (!name) return;
    const request = ++requests;
    const config = await fetchConfig(name);
    // If A is request 1 and B is request 2, a late answer for A compares 1 with 2 and is dropped.
    // An answer without a slide list leaves the current show as it is.
    if (request !== requests || !Array.isArray(config?.slides)) return;
    stage.show({ config, index: 0, playing: true, loop: config.loop !== false });
    const { deruzede, fluidBg } = config.vizSettings ?? {};
    visualisations.tune({ deruzede, fluidBg });
  }
  function stopBackground() {
    // Outdates any fetch still under way, so its answer cannot start the show after the background
    // was hidden.
    requests++;
    stage.releaseTramvelaStage();
  }
  return { loadBgOnlyByName, stopBackground };
}

function openScreen() {
  const asked = new URLSearchParams(location.search);
  // Background mode needs both bgOnly=1 and a name that is not blank; otherwise the page connects
  // to the server.
  const background = asked.get('bgOnly') === '1' ? (asked.get('name') ?? '').trim() : '';
  const connection = background ? undefined : connect();
  const visualisations = createVisualisations(
    connection && ((presetName) => connection.send('prezentacja_milkdrop_report', { presetName })),
  );
  // Without a connection the second argument is undefined, which is what makes the player silent.
  // In the same way the visualisations above get no report callback.
  const stage = createPlayer(
    visualisations,
    connection && ((index) => connection.send('prezentacja_video_ended', { index })),
  );
  const { loadBgOnlyByName, stopBackground } = backgroundLoader(stage, visualisations);

  window.releaseTramvelaStage = stage.releaseTramvelaStage;
  for (const leaving of ['pagehide', 'beforeunload']) addEventListener(leaving, stage.releaseTramvelaStage);
  watchErrors(() => {
    connection?.close();
    stage.releaseTramvelaStage();
  });
  addEventListener('keydown', (event) => {
    const delta = ARROWS[event.key];
    // The key keeps its browser default unless the running visualization has something to switch.
    if (delta && visualisations.step(delta)) event.preventDefault();
  });
  addEventListener('message', ({ origin, data }) => {
    // A message from another origin, or one that yields no record, becomes an empty object, so
    // none of the conditions below holds.
    const { type, state, name, delta } = (origin === location.origin && readRecord(data)) || {};
    if (type === 'prezentacja_deruzede' && state) visualisations.tune({ deruzede: state });
    if (type === 'prezentacja_fluid_bg' && state) visualisations.tune({ fluidBg: state });
    if (type === 'party_bg_presentation' && background) void loadBgOnlyByName(textOf(name).trim());
    if (type === 'party_bg_hidden' && background) stopBackground();
    // Połączona strona dostaje ten sam krok od serwera.
    if (type === 'prezentacja_winamp_mode' && !connection?.connected && (delta === 1 || delta === -1)) {
      visualisations.step(delta);
    }
  });

  document.documentElement.classList.toggle('prez-bg-only', !connection);
  stage.show({ config: null, loop: true });
  if (connection) followServer(connection, stage, visualisations);
  else void loadBgOnlyByName(background);
}

// Not awaited: the screen opens while the cleanup runs, and a failed cleanup only leaves a
// warning.
forgetOfflineCopies().catch((error) => console.warn('Kopia offline została:', error));
// Catches what openScreen throws while it sets up; promises rejected later do not reach this
// block.
try {
  openScreen();
} catch (error) {
  console.error('Prezentacja błąd:', error);
  showErrorPanel(
    'Błąd ładowania prezentacji',
    (error as Error).message,
    'Wczytaj prezentację jeszcze raz w panelu.',
  );
}
