/*
 * Draws the podium desk and the help overlay; each returns `nothing` when the panel does not call
 * for it. The podium desk sends the number of the place to reveal, while the place to highlight
 * next is worked out from the game state, so no progress is stored here. Closing either one
 * changes a panel field and sends nothing to the server.
 */
import { html, nothing } from 'lit';
import { commandDeck } from '../../../ui/web/command-deck.ts';
import type { Commands } from './commands.ts';
import { controlsPodium } from './game-state.ts';
import type { GameState, Panel } from './panel.ts';
import type { Command } from './question-kinds.ts';
import { podiumOf, renderPodium } from './ranking.ts';

/**
 * Gives the place revealed last. Before any reveal it stands one past the lowest place taken: 4
 * for three or more winners, 3 for two, 1 for none.
 */
const shownPlace = (state: GameState) => state.podiumStep || Math.min(3, podiumOf(state).length) + 1;

/**
 * The next place is one better than the last. Three winners with nothing revealed give 4 and so
 * 'place3'; after step 2 comes 'place1'; at 1, or with no winners, only 'thanks' is left.
 */
export const podiumStep = (state: GameState): string =>
  shownPlace(state) > 1 ? `place${shownPlace(state) - 1}` : 'thanks';

/** Miejsca odsłaniają się na telewizorze po kolei, od ostatniego. */
export function podiumPopup(panel: Panel, { send, change, showThanks }: Commands, step: string) {
  if (!controlsPodium(panel) || panel.section !== 'rozgrywka') return nothing;
  const state = panel.currentGameState ?? {};
  const winners = podiumOf(state);
  // The keys must keep the same form as the strings from `podiumStep`, because the deck receives
  // both and has to match them.
  const reveal = (place: number, label: string): Command => ({
    key: `place${place}`,
    label,
    press: () => send('admin_podium_step', place),
  });
  // In team mode the button for third place is left out, as just two teams play.
  return html`
    <section id="podium-popup" aria-label="Podium">
      <h2>🏆 PODIUM STEROWANIE</h2>
      <div id="podium-popup-results" ?hidden=${winners.length === 0}>
        <h3>🏆 Wyniki podium (tylko admin widzi)</h3>
        <ol class="list ranking">${renderPodium(winners)}</ol>
      </div>
      ${commandDeck(
        step,
        [
          ...(state.teamBattleMode ? [] : [reveal(3, '🥉 3. Miejsce')]),
          reveal(2, '🥈 2. Miejsce'),
          reveal(1, '🥇 1. Miejsce'),
        ],
        [{ key: 'thanks', label: '🎉 Wyświetl podziękowania', press: showThanks }],
      )}
      <button type="button" class="button quiet" id="qc-close" @click=${() => change({ podiumClosed: true })}>Zamknij Panel Podium</button>
    </section>`;
}

const GUIDE = [
  [
    'Generator QR WiFi',
    'pozwala gościom wejść do sieci bez wpisywania hasła. Zapisz sieć raz w ustawieniach panelu na telefonie, a potem dotknij „Wi‑Fi” w karcie „Kody QR na TV”.',
  ],
  [
    'QR do gry w sieci lokalnej',
    'otwiera grę na telefonach, które są już w Wi‑Fi na sali. Dotknij „Gra w Wi‑Fi” i poczekaj, aż na liście graczy pojawią się imiona.',
  ],
  [
    'Tunel LTE',
    'wpuszcza gości z internetem w telefonie, bez Wi‑Fi. Komputer musi mieć internet, a pierwsze połączenie trwa do minuty.',
  ],
  [
    'Team Battle',
    'dzieli gości na dwie drużyny. Wpisz nazwy i włącz tryb przed pierwszym pytaniem: każdy wybierze drużynę na telefonie, a punkty liczą się od zera.',
  ],
  [
    'Pokaż QR admin na telefonach',
    'pokazuje kody na telefonach osób, które czekają na pytanie, żeby mogły zaprosić sąsiadów przy stole.',
  ],
  [
    'Obrazki na telefonach',
    'wysyła zdjęcia z pytań także na telefony. Przy słabym Wi‑Fi wybierz „NIE”: zdjęcia zostaną na telewizorze.',
  ],
];

export function guide({ guideOpen }: Panel, { change }: Commands) {
  if (!guideOpen) return nothing;
  const close = () => change({ guideOpen: false });
  // A click inside the card bubbles up to the veil too, but its target is then an inner element.
  // Comparing it with `currentTarget` closes the guide only for clicks on the veil itself.
  return html`
    <div id="poradnik-overlay" class="veil" @click=${(event: Event) => event.target === event.currentTarget && close()}>
      <section class="card" role="dialog" aria-labelledby="guide-title">
        <h2 id="guide-title">📖 Poradnik admina</h2>
        ${GUIDE.map(([tool, use]) => html`<p><b>${tool}</b> ${use}</p>`)}
        <button type="button" class="button main" @click=${close}>Zamknij</button>
      </section>
    </div>`;
}
