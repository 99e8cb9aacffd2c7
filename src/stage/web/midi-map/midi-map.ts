/*
 * Renders a table of effects with buttons that send a note or a test for each one over the
 * connection. On connecting it asks for the list; the list and the send confirmations change the
 * module's state, and the whole table is then drawn again from it.
 */
import { html, render } from 'lit';
import { connect } from '../../../ui/web/connection.ts';
import { byId } from '../../../ui/web/dom.ts';
import '../../common/light-cues.ts';
import type { MidiMapRow } from '../../common/light-cues.ts';

const SENT = { learn: 'Nuta wysłana — sterownik może ją zapisać.', test: 'Test wysłany do sterownika.' };

const connection = connect();
const statuses = new Map<string, string>();
/**
 * Stays undefined until the first list arrives, which lets draw tell waiting apart from an empty
 * list.
 */
let effects: MidiMapRow[] | undefined;

const row = ({ id, name, detail }: MidiMapRow) => html`
  <tr>
    <th scope="row">${name}</th>
    <td>
      <button type="button" class="button" @click=${() => connection.send('midi_map_send', { id, mode: 'learn' })}>Wyślij nutę</button>
      <p class="ok small" role="status">${statuses.get(id)}</p>
    </td>
    <td><button type="button" class="button" @click=${() => connection.send('midi_map_send', { id, mode: 'test' })}>Test</button></td>
    <td class="muted">${detail}</td>
  </tr>`;

function draw() {
  const excuse = effects ? 'Brak efektów. Zrestartuj program na komputerze.' : 'Łączenie z programem…';
  render(effects?.length ? effects.map(row) : html`<tr><td colspan="4">${excuse}</td></tr>`, byId('effects'));
}

connection.onConnect(() => connection.send('midi_map_list'));
connection.on('midi_map_list', (rows) => {
  effects = rows ?? [];
  // Confirmations are kept by effect id, so without this a new list would still show old ones.
  statuses.clear();
  draw();
});
connection.on('midi_map_sent', ({ id, mode }) => {
  statuses.set(id, SENT[mode]);
  draw();
});
draw();
