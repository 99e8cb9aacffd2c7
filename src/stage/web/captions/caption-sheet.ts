/*
 * Gives the phone panel a folding caption form whose edits go out over the connection. The tuning
 * object holds the values: local edits enter through `change`, and states from the connection
 * through `heard`. The returned view reads those shared values and one `open` flag, so copies in
 * several cards show the same caption and unfold together.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { defaultNapis2, NAPIS2_FONTS, type Napis2State } from '../../../ui/common/napis2.ts';
import { adminChangeIsRemote, notifyAdminSync } from '../admin-sync.ts';
import '../../../ui/web/captions/fonts.css';
import type { Connection } from '../../../ui/web/connection.ts';
import { fieldValue } from '../../../ui/web/dom.ts';
import { unlessInHand } from '../../../ui/web/field-in-hand.ts';
import { POSITIONS, SAMPLE_TEXT } from '../../common/captions.ts';
import '../../common/show/events.ts';
import { choice } from '../phone/controls.ts';
import { createTuning } from '../phone/tuning.ts';
import { captionControls } from './caption-controls.ts';
import './caption-sheet.css';

const SCROLL_AFTER_MS = 150;
const POSITION_NAMES = { top: '⬆️ Góra', center: '⬌ Środek', bottom: '⬇️ Dół' };

/** „Napis 2.0” w panelu. Oddaje widok, który może stać w kilku kartach naraz. */
export function bindPwa(connection: Connection, redraw: () => void): () => TemplateResult {
  let open = false;
  const send = (state: Napis2State) => connection.send('napis2_update', state);
  const caption = createTuning(defaultNapis2(), 40, send, redraw);
  const { change } = caption;

  connection.onConnect(() => connection.send('napis2_get'));
  // The sender's id is split off here, so it takes no part in the caption values and serves only
  // to tell whether another panel made the change.
  connection.on('napis2', ({ originId, ...heard }) => {
    // The sample text counts as no text. Only in that case is a new object made, and the identity
    // check two lines down uses this to decide whether the emptied state must be sent back.
    const state = heard.text === SAMPLE_TEXT ? { ...heard, text: '' } : heard;
    caption.heard(state);
    if (state !== heard) send(state);
    if (adminChangeIsRemote(connection.id, { originId })) notifyAdminSync('Napis 2.0', state.text);
  });

  function toggle({ currentTarget }: Event) {
    open = !open;
    // Przycisk stoi na dole karty, więc pola otworzyłyby się za brzegiem ekranu.
    const host = (currentTarget as Element).parentElement;
    // The delay leaves time for the fields to be drawn before scrolling. The host is taken
    // beforehand, because `currentTarget` is cleared once the event has been dispatched.
    if (open) setTimeout(() => host?.scrollIntoView({ behavior: 'smooth' }), SCROLL_AFTER_MS);
    // Unfolding the form also shows the caption and folding it hides the caption. When visibility
    // already matches, no change is made, so the redraw below is what shows the new fold.
    if (caption.values.visible !== open) change({ visible: open });
    redraw();
  }

  function showOrHide({ currentTarget }: Event) {
    // The view may stand in several cards, so the text is taken from the sheet holding the pressed
    // button. An empty box falls back to the stored text, so showing or hiding doesn't wipe it.
    const typed = (currentTarget as Element).closest('.napis2-sheet')?.querySelector('textarea')?.value;
    change({ visible: !caption.values.visible, text: typed || caption.values.text });
  }

  // Typing also marks the caption visible, so the first letter turns a hidden one on. The font is
  // kept as a position in the font list, and a value that is not a number becomes 0, the first
  // font.
  function sheet(state: Napis2State) {
    const { color, size, models, settings } = captionControls(state, change);
    return html`
      <div class="napis2-sheet">
        <div class="bar">
          <button type="button" class="button" aria-pressed=${state.visible} @click=${showOrHide}>${state.visible ? 'Na TV · WŁ' : 'Na TV'}</button>
          ${color}${size}
        </div>
        <div class="field">
          <textarea
            rows="3" maxlength="400" aria-label="Tekst napisu" placeholder="Tekst Napis 2.0 — Enter = nowa linia" .value=${unlessInHand(state.text)}
            @input=${(event: Event) => change({ text: fieldValue(event), visible: true })}></textarea>
          <select
            aria-label="Pismo" style="font-family: ${NAPIS2_FONTS[state.fontIndex]?.family}"
            @change=${(event: Event) => change({ fontIndex: Number(fieldValue(event)) || 0 })}>
            ${NAPIS2_FONTS.map(
              ({ name, family }, index) =>
                html`<option value=${index} style="font-family: ${family}" .selected=${live(index === state.fontIndex)}>${name}</option>`,
            )}
          </select>
        </div>
        <div class="row">
          ${POSITIONS.map((position) => choice(POSITION_NAMES[position], state.position === position, () => change({ position })))}
        </div>
        ${models}${settings}
      </div>`;
  }

  // The button carries two states: its class follows the caption's visibility and `aria-expanded`
  // follows the form. They differ when the caption is switched off while the form stays unfolded.
  return () => html`
    <section class="napis2-host">
      <button type="button" class="button napis2-toggle ${caption.values.visible ? 'is-on' : ''}" aria-expanded=${open} @click=${toggle}>Napis 2.0</button>
      ${open ? sheet(caption.values) : nothing}
    </section>`;
}
