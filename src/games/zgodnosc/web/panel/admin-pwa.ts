import { html, nothing, render } from 'lit';
import { connect } from '../../../../ui/web/connection.ts';
import { offerTv } from '../../../../ui/web/offer-tv.ts';
import { ignoreDoubleTaps, steadyRedraw } from '../../../../ui/web/steady-redraw.ts';
import { createMessageLine, panelHead } from '../../../../ui/web/team-panel.ts';
import type { ZgodnoscBankPayload } from '../../common/questions.ts';
import type { ZgodnoscStatePayload } from '../../common/views.ts';
import { bankSection } from './bank.ts';
import { currentBox, deck, flowSettings, isBeforeGame, isPulsing, statusLine } from './flow.ts';
import type { Panel } from './panel.ts';
import { coupleSection, teamsSection } from './people.ts';
import { queueSection } from './queue.ts';

const connection = connect();
const redraw = steadyRedraw(draw);
const message = createMessageLine(5000, redraw);
let bank: ZgodnoscBankPayload = { list: [], own: false, warning: '' };
/** Zawsze ten sam obiekt, bo wiersze listy pytań żyją dłużej niż jeden stan. */
let panel: Panel | undefined;

function follow(state: ZgodnoscStatePayload) {
  panel = Object.assign(panel ?? {}, { state, bank, connection, send: connection.send, redraw });
  redraw();
}

/** Przed grą na pierwszym ekranie stoi Para, w grze pytanie. */
function sections(shown: Panel) {
  const before = isBeforeGame(shown.state);
  return html`
    <section class="stage ${isPulsing(shown.state) ? 'pulsing' : ''}">
      ${statusLine(shown.state)}${before ? coupleSection(shown) : nothing}${currentBox(shown)}${deck(shown)}
    </section>
    ${flowSettings(shown)}${before ? nothing : coupleSection(shown)}${teamsSection(shown)}
    ${queueSection(shown)}${bankSection(shown)}`;
}

function draw() {
  const head = panelHead('💞 Test zgodności – pilot', connection.connected);
  render(html`${head}${panel ? sections(panel) : nothing}${message.view()}`, document.body);
}

connection.on('zg_state', follow);
connection.on('zg_bank', (next) => {
  bank = next;
  if (panel) follow(panel.state);
});
connection.on('zg_error', message.say);
connection.onConnect(() => connection.send('zg_register', { role: 'admin' }));
connection.onLost(redraw);
ignoreDoubleTaps();
draw();
offerTv(connection, 'zgodnosc');
