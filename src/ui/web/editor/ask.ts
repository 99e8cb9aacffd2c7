import { html, nothing, render, type TemplateResult } from 'lit';

/** Okno nad stroną. Esc nie oddaje żadnej odpowiedzi. */
function openWindow<Answer>(
  question: string,
  content: (give: (answer: Answer) => void) => TemplateResult,
): Promise<Answer | undefined> {
  const dialog = document.body.appendChild(document.createElement('dialog'));
  return new Promise((done) => {
    let given: Answer | undefined;
    function give(answer: Answer) {
      given = answer;
      dialog.close();
    }
    render(html`<h2 id="question">${question}</h2>${content(give)}`, dialog);
    dialog.setAttribute('aria-labelledby', 'question');
    dialog.addEventListener('close', () => {
      dialog.remove();
      done(given);
    });
    dialog.showModal();
  });
}

/** Złota jest pierwsza odpowiedź, ta bezpieczna. */
export function ask<Answer extends string>(
  question: string,
  ...answers: Answer[]
): Promise<Answer | undefined> {
  return openWindow(question, (give) => {
    const button = (answer: Answer, place: number) => html`
      <button type="button" class="button ${place === 0 ? 'main' : ''}" ?autofocus=${place === 0}
        @click=${() => give(answer)}>${answer}</button>`;
    return html`<div class="dialog-buttons">${answers.map(button)}</div>`;
  });
}

const BACK = 'Wróć do edycji';

/** Czy gospodarz naprawdę chce coś stracić; `deed` to napis na przycisku, który to robi. */
export const agreesTo = async (deed: string, question: string): Promise<boolean> =>
  (await ask(question, BACK, deed)) === deed;

/** Nazwa, którą wpisał gospodarz; bez niej nic się nie dzieje. */
export async function askName(
  question: string,
  proposed: string,
  { note = '', placeholder = '' } = {},
): Promise<string | undefined> {
  const typed = await openWindow<string>(question, (give) => {
    function submit(event: SubmitEvent) {
      event.preventDefault();
      give(String(new FormData(event.currentTarget as HTMLFormElement).get('name')));
    }
    return html`
      ${note ? html`<p>${note}</p>` : nothing}
      <form class="ask-name" @submit=${submit}>
        <input name="name" autocomplete="off" aria-labelledby="question" placeholder=${placeholder} .value=${proposed}
          autofocus @focus=${(event: Event) => (event.currentTarget as HTMLInputElement).select()}>
        <div class="dialog-buttons">
          <button type="button" class="button" @click=${() => give('')}>Anuluj</button>
          <button class="button main">Zapisz</button>
        </div>
      </form>`;
  });
  return typed?.trim() || undefined;
}
