import { html, render } from 'lit';

/** Okno z pytaniem. Złota jest pierwsza odpowiedź, ta bezpieczna; Esc nie oddaje żadnej. */
export function ask<Answer extends string>(
  question: string,
  ...answers: Answer[]
): Promise<Answer | undefined> {
  const dialog = document.body.appendChild(document.createElement('dialog'));
  return new Promise((done) => {
    let chosen: Answer | undefined;
    function choose(answer: Answer) {
      chosen = answer;
      dialog.close();
    }
    const button = (answer: Answer, place: number) => html`
      <button type="button" class="button ${place === 0 ? 'main' : ''}" ?autofocus=${place === 0}
        @click=${() => choose(answer)}>${answer}</button>`;
    render(
      html`<h2 id="question">${question}</h2><div class="dialog-buttons">${answers.map(button)}</div>`,
      dialog,
    );
    dialog.setAttribute('aria-labelledby', 'question');
    dialog.addEventListener('close', () => {
      dialog.remove();
      done(chosen);
    });
    dialog.showModal();
  });
}

const BACK = 'Wróć do edycji';

/** Czy gospodarz naprawdę chce coś stracić; `deed` to napis na przycisku, który to robi. */
export const agreesTo = async (deed: string, question: string): Promise<boolean> =>
  (await ask(question, BACK, deed)) === deed;
