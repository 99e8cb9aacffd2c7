/*
 * Runs the Studio page: draws it, switches the game mode and shows the token balance and the AI
 * status. page builds the whole body from the shared state, and the callback given to drawWith
 * renders it. On load the mode from the address is settled first, then drawing is set up, and only
 * then are the library, the balance and the status asked for. A change of mode keeps the questions
 * but resets the settings and starts the conversation again.
 */
import '../../ui/web/admin-key.ts';
import { html, render } from 'lit';
import { listOf, readRecord } from '../../core/common/read.ts';
import type { AiStatus } from '../../ui/common/ai-import.ts';
import { balanceText, MODE_PAGES, NO_MODEL, watchBalance } from '../../ui/web/editor/ai-parts.ts';
import { keepPageOnDrop } from '../../ui/web/editor/file-drop.ts';
import { isSurvey, MODE_INFO, type Mode } from '../common/questions.ts';
import { conversationView } from './conversation.ts';
import { loadGolden, loadGoldenPref } from './panels/golden.ts';
import { libraryBar, refreshLibrary } from './panels/library.ts';
import { failureText, readJsonResponse } from './requests.ts';
import { validation } from './saving.ts';
import { stageView } from './stage.ts';
import { drawing, drawWith, opened, renderCards, say, sayError, startConversation, state } from './state.ts';

function syncModeExtras() {
  // The golden list is loaded for Party and Familiada only. Neither this nor the library is waited
  // for, so the cards are drawn straight away.
  if (state.mode !== 'quiz') void Promise.all([loadGolden(), loadGoldenPref()]);
  void refreshLibrary();
  renderCards();
  // Przeniesione pytania nie leżą jeszcze w żadnym pliku nowego trybu.
  opened.replace('', { unsaved: state.questions.length > 0 });
}

function switchMode(mode: Mode) {
  if (mode === state.mode) return;
  // Ankieta z punktami ma rodzaj tylko w Party: bez niego byłaby tam pytaniem ABCD, a z nim w quizie martwą tablicą.
  for (const question of state.questions) {
    if (mode !== 'party' && question.type === 'FAMILIADA') delete question.type;
    // Only a survey with at least one answer kept as a record gets the type; a survey whose
    // answers are all bare text stays as it was.
    if (mode === 'party' && isSurvey(question) && listOf(question.answers).some(readRecord))
      question.type = 'FAMILIADA';
  }
  // The mode has to change before the calls below, since syncModeExtras reads it to choose what to
  // load.
  Object.assign(state, { mode, partyMeta: null, quizMeta: {}, defaultPoints: 10 });
  startConversation();
  syncModeExtras();
}

const updateTokenBalance = drawing((tokens?: number) => {
  state.tokens = tokens;
});

async function checkStatus() {
  const { configured, site, missing } = await readJsonResponse<AiStatus>(
    await fetch('/api/ai-import/status'),
  );
  state.aiMissing = Boolean(missing);
  // Checked before configured, so nobody is told to log in while there is no model to use.
  if (missing) return say(NO_MODEL);
  if (configured) return;
  // site is empty when the account is kept on this computer, and that picks the second sentence.
  say(
    site
      ? `Zaloguj się na Moje konto (${site}). AI działa przez stronę Ovra i płaci się tokenami z konta.`
      : 'Zaloguj się na Moje konto (na tym komputerze). Za AI płaci się tokenami z konta; ręczna edycja działa bez logowania.',
  );
}

const modeTab = (mode: Mode) => html`
  <button type="button" role="tab" aria-selected=${mode === state.mode} @click=${() => switchMode(mode)}>
    ${MODE_INFO[mode].name}
  </button>`;

const page = () => html`
  <header class="top">
    <div class="title">
      <h1>Studio pytań</h1>
      <p class="muted">
        Quiz, Party Quiz, Familiada, Milionerzy i Postaw na milion w jednym miejscu. Wrzuć kartkę, XML albo JSON — AI
        złoży pytania, a po prawej poprawisz je ręcznie albo na czacie.
      </p>
    </div>
    <a class="button" href="/start.html">Zamknij</a>
    <nav class="tabs" role="tablist" aria-label="Tryb gry">
      ${(['familiada', 'party', 'quiz'] as const).map(modeTab)}
      <a role="tab" aria-selected="false" href=${MODE_PAGES.milionerzy}>Milionerzy</a>
      <a role="tab" aria-selected="false" href=${MODE_PAGES.pnm}>Postaw na milion</a>
    </nav>
    <div class="tokens">
      <small>AI kosztuje: 1 obrazek = 1 token · 1 prompt = 1 token · 1 test = 1 token</small>
      <a class="balance" href="/moje-konto.html" title="Moje konto">${balanceText(state.tokens)}</a>
    </div>
  </header>
  ${libraryBar()}
  <aside>${conversationView()}</aside>
  <main>${stageView()}</main>
  ${validation.view()}`;

const wanted = new URLSearchParams(location.search).get('mode');
// These two games have pages of their own. replace leaves no Studio entry in the history, so the
// Back button does not lead here and get redirected again.
if (wanted === 'milionerzy' || wanted === 'pnm') location.replace(MODE_PAGES[wanted]);
// Anything else, familiada included, leaves the mode that the state starts with.
if (wanted === 'party' || wanted === 'quiz') state.mode = wanted;

// Comes before syncModeExtras, which already asks for the cards to be drawn.
drawWith(() => render(page(), document.body));
keepPageOnDrop();
syncModeExtras();
// The second callback passes no number, which sets tokens to undefined, so an outdated balance
// does not stay on screen.
watchBalance(updateTokenBalance, () => updateTokenBalance());
checkStatus().catch((error) => sayError(failureText(error, 'Brak połączenia z importem AI.')));
