import { html, nothing, type TemplateResult } from 'lit';
import { repeat } from 'lit/directives/repeat.js';
import { countedQuestions } from '../../core/common/polish.ts';
import { scrollToCard } from '../../ui/web/editor/cards.ts';
import { blankQuestion, modeTypes } from '../common/questions.ts';
import { questionCard } from './cards/card.ts';
import { renderBank } from './panels/bank.ts';
import { renderGoldenPanel } from './panels/golden.ts';
import { renderSettings } from './panels/settings.ts';
import { reviewPanel } from './review.ts';
import { saveBlock, validation } from './saving.ts';
import { renderCards, state } from './state.ts';

function add(type: string) {
  state.questions.push(blankQuestion(state.mode, type));
  renderCards();
  const card = [...document.querySelectorAll('.question-card')].at(-1) ?? null;
  scrollToCard(card);
  card?.querySelector('textarea')?.focus({ preventScroll: true });
}

function editToggle(isLower: boolean) {
  function toggle() {
    state.editing = !state.editing;
    renderCards();
    const lowerBar = [...document.querySelectorAll('.type-bar')].at(-1);
    if (isLower) scrollToCard(lowerBar ?? null);
  }
  const isNextStep = state.aiMissing && !state.editing && state.questions.length === 0;
  return html`<button type="button" class="button ${isNextStep ? 'main' : ''}" aria-pressed=${state.editing} @click=${toggle}>
    ${state.editing ? 'Koniec edycji' : 'Edycja ręczna'}
  </button>`;
}

const addButton = (type: string, label: string) =>
  html`<button type="button" class="button" @click=${() => add(type)}>+ ${label}</button>`;

const renderTypeBar = () =>
  state.editing
    ? html`<div class="type-bar">${modeTypes(state.mode).map(([type, label]) => addButton(type, label))}</div>`
    : nothing;

const emptyStage = html`
  <div class="state">
    <h2>Tu pojawi się zestaw</h2>
    <p class="muted">Włącz edycję ręczną albo wrzuć źródło i naciśnij Załaduj.</p>
  </div>`;

export function stageView(): TemplateResult {
  const { questions, editing, mode } = state;
  const underCards = html`
    <div class="options">
      ${editing && mode === 'familiada' ? addButton('FAMILIADA', 'Pytanie') : nothing}${editToggle(true)}
    </div>
    ${renderTypeBar()}`;
  return html`
    <header class="stage-top">
      <h2>Pytania</h2>
      <span class="badge count">${questions.length ? countedQuestions(questions.length) : '0'}</span>
      <span class="push">${editToggle(false)}</span>
    </header>
    ${renderTypeBar()}
    ${questions.length === 0 && !editing ? emptyStage : nothing}
    ${repeat(
      questions,
      (question) => question,
      (question, place) => questionCard(question, place, place === validation.flagged),
    )}
    ${questions.length > 0 ? underCards : nothing}
    ${renderSettings()}
    ${reviewPanel()}
    ${mode === 'quiz' ? nothing : html`${renderGoldenPanel()}${renderBank()}`}
    ${saveBlock()}`;
}
