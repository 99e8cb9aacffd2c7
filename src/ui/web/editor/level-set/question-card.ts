import { html, nothing, type TemplateResult } from 'lit';
import { type DraftQuestion, levelsUpTo } from '../../../common/level-set.ts';
import { fieldValue } from '../../dom.ts';
import { unlessInHand } from '../../field-in-hand.ts';
import type { SetEditor } from './set-editor.ts';

/** Pole na jeden akapit: Enter kończy pisanie, a wklejone wiersze się sklejają. */
export function textField(
  name: string,
  placeholder: string,
  text: string,
  store: (text: string) => void,
): TemplateResult {
  function endOnEnter(event: KeyboardEvent) {
    if (event.key !== 'Enter') return;
    event.preventDefault();
    (event.currentTarget as HTMLElement).blur();
  }
  return html`
    <textarea class=${name} rows="1" spellcheck="true" placeholder=${placeholder} aria-label=${placeholder}
      .value=${unlessInHand(text)} @keydown=${endOnEnter}
      @input=${(event: Event) => store(fieldValue(event).replace(/[\r\n]+/g, ' '))}></textarea>`;
}

export function questionCard(editor: SetEditor, question: DraftQuestion): TemplateResult {
  const { kind, state } = editor;
  const typed = (field: 'question' | 'explanation') => (text: string) => {
    question[field] = text;
    editor.redraw();
  };
  function chosen(field: 'level' | 'correct', value: number) {
    question[field] = value;
    editor.arrange();
  }
  function left({ currentTarget, relatedTarget }: FocusEvent) {
    if (!(currentTarget as Node).contains(relatedTarget as Node | null)) editor.arrange();
  }

  function answer(text: string, index: number) {
    const letter = 'ABCD'.charAt(index);
    const store = (next: string) => {
      question.answers[index] = next;
      editor.redraw();
    };
    return html`
      <div class="choice" data-answer=${letter}>
        <button type="button" class="button figure" title="Kliknij, żeby to była poprawna odpowiedź"
          aria-pressed=${index === question.correct} @click=${() => chosen('correct', index)}>${letter}</button>
        ${textField('', `odpowiedź ${letter}`, text, store)}
      </div>`;
  }

  return html`
    <article class="card level-card ${state.faulty.has(question) ? 'faulty' : ''}" @focusout=${left}>
      <div class="level">
        <select title=${kind.levelTitle} @change=${(event: Event) => chosen('level', Number(fieldValue(event)))}>
          ${levelsUpTo(kind.topLevel).map(
            (level) =>
              html`<option value=${level} .selected=${level === question.level}>${kind.levelOption(level)}</option>`,
          )}
        </select>
        <small>${kind.levelNote(question.level)}</small>
      </div>
      <div class="texts">
        ${kind.cardFields?.(question, editor.redraw) ?? nothing}
        ${textField('wording', 'Treść pytania', question.question, typed('question'))}
        ${question.answers.map(answer)}
        ${textField('trivia', '+ ciekawostka po odsłonięciu (opcjonalnie)', question.explanation, typed('explanation'))}
      </div>
      <button type="button" class="button quiet" title="Usuń pytanie" @click=${() => editor.remove(question)}>✕</button>
    </article>`;
}
