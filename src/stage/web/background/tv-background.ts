/*
 * Puts a moving background behind the TV screen, either a Milkdrop visualisation or a presentation
 * shown in an iframe. Two connection events each store their latest state and then run the same
 * function, which picks one background from the stored pair, so it doesn't matter which event
 * comes first. The layers go straight into the body, outside the lit view, which renders nothing.
 */
import { nothing } from 'lit';
import '../../../games/party-quiz/common/events.ts';
import '../../../games/quiz/common/events.ts';
import type { QuizBgViz } from '../../../games/quiz/common/state.ts';
import type { Connection } from '../../../ui/web/connection.ts';
import { createMilkdropBackdrop } from '../../../ui/web/milkdrop/backdrop.ts';
import { type PartyBackground, tvBackground } from '../../common/tv-background.ts';
import './tv-background.css';

const layer = (id: string) => Object.assign(document.createElement('div'), { id });

/** Ramka wczytuje się raz; potem dostaje już tylko nazwę następnej prezentacji, a pusta ją zatrzymuje. */
function presentationFrame() {
  const frame = Object.assign(document.createElement('iframe'), {
    id: 'party-fl-bg-frame',
    title: 'Tło szybkiej listy',
    tabIndex: -1,
    allow: 'autoplay; microphone',
  });
  let first = '';
  // An empty name means stopped. It is also the starting value, so asking for no presentation
  // before one was ever shown returns early and the frame loads nothing.
  let wanted = '';
  const tell = () =>
    frame.contentWindow?.postMessage(
      wanted ? { type: 'party_bg_presentation', name: wanted } : { type: 'party_bg_hidden' },
      location.origin,
    );
  // Zmiany wysłanej w czasie wczytywania nikt tam jeszcze nie słyszał.
  frame.addEventListener('load', () => wanted !== first && tell());

  function show(name: string) {
    if (name === wanted) return;
    wanted = name;
    // After the first name the address stays put and later names go by message. If A is still
    // loading when B is asked for, the load handler repeats B; if A is wanted again by then,
    // nothing is sent, as the address already names it.
    if (first) return tell();
    first = name;
    frame.src = `/prezentacja-screen.html?bgOnly=1&name=${encodeURIComponent(name)}`;
  }
  return { frame, show };
}

function start({ connection }: { connection: Connection }) {
  const [host, dim, wrap] = [layer('party-fl-bg'), layer('party-fl-bg-dim'), layer('party-bg-viz-wrap')];
  const presentation = presentationFrame();
  const milkdrop = createMilkdropBackdrop(wrap, {
    bodyClass: 'party-bg-viz-on',
    canvasId: 'party-bg-viz-canvas',
    warning: 'Party bg viz:',
  });
  host.hidden = true;
  host.append(dim);
  document.body.prepend(wrap, host);
  let party: PartyBackground | undefined;
  let quiz: QuizBgViz | undefined;

  function applyScreenBgViz() {
    const wanted = tvBackground(party, quiz);
    // The two kinds exclude each other: any choice but Milkdrop tears the visualisation down
    // before the presentation layer is set.
    if (wanted.kind === 'milkdrop') milkdrop.apply({ enabled: true, ...wanted });
    else milkdrop.teardown();
    const shown = wanted.kind === 'presentation' ? wanted : undefined;
    document.body.classList.toggle('party-fl-bg-on', shown?.game === 'party');
    document.body.classList.toggle('quiz-pres-bg-on', shown?.game === 'quiz');
    host.hidden = !shown;
    // Schowane tło dalej trzymałoby mikrofon i grało muzykę odliczania.
    presentation.show(shown?.name ?? '');
    if (!shown) return;
    dim.style.opacity = String(shown.dim / 100);
    // The frame joins the page when first needed, ahead of the dimming layer. Once connected it
    // must not be inserted again, because moving an iframe reloads it.
    if (!presentation.frame.isConnected) host.prepend(presentation.frame);
  }

  connection.on('party_state', (state) => {
    party = state;
    applyScreenBgViz();
  });
  connection.on('update_state', ({ quizBgViz }) => {
    quiz = quizBgViz;
    applyScreenBgViz();
  });
}

/** Ruchome tło za quizem i Party Quizem. Ma własne warstwy, bo ramka narysowana od nowa wczytałaby się od nowa. */
export const backgroundOverlay = { name: 'background', start, view: (): typeof nothing => nothing };
