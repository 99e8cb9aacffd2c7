/*
 * Chooses what fills the stage for the main game: a running tablet game comes first, then a solo
 * game on the seat, and otherwise the preparations. Once a game is shown, the set, rule and
 * sign-up controls move into folds built from the same setup pieces. The functions hold no state;
 * they read the panel and return templates.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { commandDeck } from '../../../../ui/web/command-deck.ts';
import { formatMoney } from '../../common/money.ts';
import { earlyEndings, multiStage, multiStatus } from './multi-stage.ts';
import { button, errorLine, fold, hint, type Panel, runningMulti } from './panel.ts';
import {
  loadCommand,
  lobbyCommand,
  newGameCommand,
  playerRows,
  ruleSelect,
  setSection,
  startCommand,
  tabletsSection,
} from './setup.ts';
import { lifelinesSection, soloStage } from './solo-stage.ts';

/** Pierwszy ekran pokazuje to, co trwa: przygotowania, fotel albo tablety. Reszta zwija się pod nim. */
export function gameTab(panel: Panel): TemplateResult {
  const multi = runningMulti(panel);
  const { solo } = panel;
  // A finished solo game still counts as seated, so its stage stays up until the phase returns to
  // 'idle'.
  const seated = solo && solo.phase !== 'idle' ? solo : undefined;
  // Must end up undefined when there is no game: the ?? below would let false through and the
  // preparations would not appear.
  const game = multi ? multiStage(panel, multi) : seated && soloStage(panel, seated);
  // The status line tests active rather than runningMulti, so open sign-ups already show tablet
  // facts while the preparations fill the stage.
  return html`
    <section class="stage">
      <p class="facts">${panel.multi?.active ? multiStatus(panel.multi) : soloStatus(panel)}</p>
      ${errorLine(panel.gameError)}
      ${game ?? preparations(panel)}
    </section>
    ${multi ? earlyEndings(panel, multi) : lifelinesSection(panel)}
    ${game ? fold('📂 Zestaw pytań', html`${setSection(panel)}${button(newGameCommand(panel))}`) : nothing}
    ${game ? fold('🎮 Gra', ruleSelect(panel)) : nothing}
    ${tabletsSection(panel, game ? html`${button(lobbyCommand(panel))}${playerRows(panel)}` : nothing)}`;
}

function soloStatus({ solo }: Panel) {
  if (!solo) return 'Faza: idle · Poziom: — · Nagroda: 0 zł';
  const { phase, qNo, currentLevel } = solo;
  // On question 5 at rung 5 this reads '5 / 12'. On question 5 at rung 3 the two are written out
  // separately.
  const level =
    qNo === currentLevel ? `${currentLevel} / 12` : `pytanie ${qNo}/12 · szczebel ${currentLevel}`;
  return `Faza: ${phase} · Poziom: ${level} · Nagroda: ${formatMoney(solo.prize, solo.currencyLabel)}`;
}

function preparations(panel: Panel) {
  const loaded = Boolean(panel.solo?.questionCount);
  // Zestaw wybrany na liście, ale nie wczytany: złoto zaczęłoby grę poprzednim.
  const mustLoad = !loaded || (panel.chosenFile !== '' && panel.chosenFile !== panel.solo?.setFile);
  // Sign-ups appear above the set picker once a set is loaded, and below it while loading is still
  // the first job.
  const signingUp = panel.multi?.phase === 'lobby';
  return html`
    ${signingUp && loaded ? playerRows(panel) : nothing}
    <h2>📂 Zestaw pytań</h2>
    ${setSection(panel)}
    ${ruleSelect(panel)}
    ${hint(loaded ? 'Bieżące pytanie pojawi się tutaj po starcie gry.' : 'Najpierw załaduj zestaw pytań.')}
    ${signingUp && !loaded ? playerRows(panel) : nothing}
    ${commandDeck(mustLoad ? 'load' : 'start', [lobbyCommand(panel), startCommand(panel)], mustLoad ? [loadCommand(panel)] : [])}`;
}
