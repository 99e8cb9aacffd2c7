/*
 * Renders the part of the panel that belongs to a round: the category choice, the question with
 * its correct answer marked, and the betting controls for the team without a tablet. Each function
 * returns nothing when its data is absent, so the caller can place all three in every phase. Bets
 * made here leave through placeForHost and return as hostLocal on the next draw.
 */
import { html, nothing } from 'lit';
import { settles } from '../../../../ui/web/settles.ts';
import { doorLetter, placed } from '../../common/bets.ts';
import { betControls, worth } from '../pieces.ts';
import type { Panel } from './panel.ts';

/**
 * The index in the offer is what gets sent, not the category name, and offerQuestions is read by
 * the same index, so both lists must keep one order.
 */
export function categorySection({ state: { offer, offerQuestions }, send }: Panel): unknown {
  if (!offer) return nothing;
  return html`
    <p class="muted small">Wybierz kategorię niżej.</p>
    <h2>📚 Wybór kategorii</h2>
    <p class="muted small">Na TV są dwie kategorie. Zapytaj graczy i kliknij wybraną — pokaże się pytanie z tej kategorii.</p>
    <div class="categories">
      ${offer.map(
        ({ category }, index) => html`
          <button type="button" class="button" ${settles(category)} @click=${() => send('pnm_pick', { index })}>
            <b>${category}</b><small>${offerQuestions?.[index]}</small>
          </button>`,
      )}
    </div>`;
}

/**
 * Without totals the amounts stay blank; with totals, a door nobody chose shows a zero amount
 * instead.
 */
export function questionSection({
  state: { question, adminCorrect, totals, phase, clockWaits },
}: Panel): unknown {
  if (!question) return nothing;
  return html`
    <section class="asked">
      <p class="muted small">❓ Pytanie (dobra odpowiedź widoczna tylko tu)</p>
      <p class="kicker small">${question.category}</p>
      <h1>${question.text}</h1>
      ${question.answers.map(
        (answer, door) => html`
          <div class="answer ${door === adminCorrect ? 'right' : ''}" data-answer=${doorLetter(door)}>
            <b>${doorLetter(door)}</b><span>${answer}</span>
            <output class="figure">${totals ? worth(totals.bundles[door] ?? 0) : nothing}</output>
          </div>`,
      )}
    </section>
    <p class="muted small" ?hidden=${phase !== 'question'}>${clockWaits ? 'Czas stoi, dopóki gra nie wróci na telewizor.' : 'Czas biegnie od chwili pokazania pytania.'} Gdy wszyscy będą gotowi, zakłady zamkną się same.</p>`;
}

export function renderHost({ state, hostLocal, placeForHost }: Panel): unknown {
  const team = state.players.find(({ host, status }) => host && status === 'playing');
  if (!team?.bets || !state.question || state.phase !== 'question') return nothing;
  // The local layout wins over the server's, so the next tap builds on what is on screen. With 20
  // bundles held and 8 on the doors, the line below shows the worth of 12. Passing place is what
  // allows betControls to enable its buttons.
  const table = { bets: hostLocal ?? team.bets, held: team.bundles, place: placeForHost };
  return html`
    <section class="host-team">
      <h2>🎤 Drużyna bez tabletu — rozkład pieniędzy</h2>
      <p>Do rozłożenia: <b>${worth(table.held - placed(table.bets))}</b> z ${worth(table.held)}</p>
      ${state.question.answers.map(
        (answer, door) => html`
          <div data-answer=${doorLetter(door)}>
            <p><b>${doorLetter(door)}</b> ${answer}</p>
            ${betControls(table, door, worth(table.bets[door] ?? 0))}
          </div>`,
      )}
      <p class="muted small">Rozkładasz pliki za drużynę, która gra bez tabletu. Jedna zapadnia musi zostać pusta.</p>
    </section>`;
}
