/*
 * Holds the fixed Polish texts of the editor page as lit templates: the header, help for two
 * question types and the legend, plus the list of buttons for adding questions. The templates are
 * constants built once at import, except goldenFileHint, which is a function because its
 * visibility depends on the file being edited. Both texts that name the golden file take the name
 * from PARTY_GOLDEN_FILE, so they follow that constant.
 */
import { html, type TemplateResult } from 'lit';
import { PARTY_GOLDEN_FILE } from '../../common/party-file.ts';

export const header = html`
  <header class="top">
    <div>
      <h1>🥳 Edytor Party Quiz</h1>
      <p class="muted">
        Pytania quizowe i Familiada w jednym pliku. Na początek wybierz, czy trafi na klasyczną listę pytań, czy na
        listę boczną. Gwiazdki dodają pytania do złotej listy (${PARTY_GOLDEN_FILE}).
      </p>
    </div>
    <a class="push small" href="/party-quiz/PARTY_QUIZ_LLM_INSTRUKCJA.md" download>🤖 Instrukcja dla AI (ChatGPT, Claude…) — pobierz .md</a>
    <a class="button" href="/start.html">Zamknij</a>
  </header>`;

/**
 * The paragraph stays in the page and is toggled with the hidden attribute, which is removed when
 * shown is true.
 */
export const goldenFileHint = (shown: boolean): TemplateResult => html`
  <p class="help golden-hint" ?hidden=${!shown}>
    <b>Edytujesz złotą listę</b> (${PARTY_GOLDEN_FILE}), więc gwiazdki są ukryte. Po edycji zapisz plik pod inną
    nazwą i dodaj pytania gwiazdkami: tylko tak zmienia się złotą listę.
  </p>`;

/**
 * Pairs of question type and button label. The as const keeps the types as literals, so a caller
 * can derive a union from them instead of getting plain strings.
 */
export const ADD_BUTTONS = [
  ['QUIZ', '🅰️ QUIZ (ABCD)'],
  ['MUSIC', '🎵 Muzyka (ABCD)'],
  ['ESTIMATION', '🔢 Szacowanie'],
  ['OPEN', '💬 Pytanie otwarte'],
  ['LETTER', '🔤 Pytanie z literą'],
  ['FAST_LIST', '⚡ Szybka lista'],
  ['SHIPS', '⚓ Statki Solo'],
  ['FAMILIADA', '🎤 Familiada'],
] as const;

export const openHelp = html`
  <div class="help">
    <b>💬 Pytanie otwarte</b>
    <p>
      Drużyny odpowiadają na głos, a punkty przyznajesz w panelu: jednej, obu albo żadnej. Pytanie trwa, aż naciśniesz
      „Bez punktów”.
    </p>
  </div>`;

export const letterHelp = html`
  <div class="help">
    <b>🔤 Pytanie z literą</b>
    <p>
      Gracze mówią na głos słowo na wylosowaną literę, którą widać na TV. Kolejną losujesz przyciskiem „Następna
      litera”. Każda uznana odpowiedź to 10 punktów dla wskazanej drużyny. Pytanie trwa, aż naciśniesz w panelu
      „Bez punktów”.
    </p>
  </div>`;

/**
 * The keys are printed as the bold terms, so renaming one changes the page. None looks like an
 * integer, so Object.entries keeps the order written here.
 */
const LEGEND = {
  'QUIZ (ABCD)':
    'pytanie z poprawną odpowiedzią. Kto pierwszy naciśnie buzzer odpowiada ustnie. Poprawna odp = punkty dla drużyny, zła = strata szansy (logika Familiady).',
  Muzyka: 'jak QUIZ + audio w pytaniu.',
  Szacowanie:
    'admin wpisuje odpowiedź podaną ustnie przez drużynę; punkty wg odległości od właściwej wartości.',
  'Pytanie otwarte': 'odpowiedź ustna, admin przyznaje punkty. Bez dogrywki.',
  'Pytanie z literą': 'odpowiedź ustna zaczynająca się na podaną literę. Bez dogrywki.',
  'Statki Solo':
    'drużyny strzelają na zmianę. Admin klika trafione pole i przyznaje punkty drużynie (domyślnie 5 pkt / trafienie).',
  Familiada:
    'pytanie z listą odpowiedzi punktowanych. Obowiązuje pełna logika Familiady: buzzer, pula, kontra, strata szansy.',
};

/**
 * The list items are computed once at import, so changing LEGEND at run time would not alter the
 * page.
 */
export const legend = html`
  <details class="legend" open>
    <summary>📋 Legenda typów pytań w Party Quiz</summary>
    <ul>${Object.entries(LEGEND).map(([term, text]) => html`<li><b>${term}</b> – ${text}</li>`)}</ul>
    <p>
      Uwaga: w Party Quiz <b>nie ma</b> Speedrunu, Eliminacji ani dogrywki TAK/NIE — odpowiedzi są ustne, punkty
      przyznaje admin.
    </p>
  </details>`;
