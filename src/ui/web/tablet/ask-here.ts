import { html, render } from 'lit';

let layer: HTMLElement | undefined;

/** Gra poszła dalej: zgoda z poprzedniej chwili trafiłaby już w co innego. */
export function dropQuestion(): void {
  layer?.remove();
  layer = undefined;
}

/** Pyta w samej stronie, bo okno przeglądarki wyrzuca tablet z pełnego ekranu. */
export const askHere = (question: string, act: () => unknown) => (): void => {
  dropQuestion();
  layer = document.createElement('div');
  layer.className = 'veil';
  layer.setAttribute('role', 'alertdialog');
  layer.setAttribute('aria-label', 'Pytanie');
  const answer = (isYes: boolean) => () => {
    dropQuestion();
    if (isYes) act();
  };
  render(
    html`
      <section class="card">
        <p>${question}</p>
        <button type="button" class="button" @click=${answer(true)}>Tak</button>
        <button type="button" class="button" @click=${answer(false)}>Nie</button>
      </section>`,
    layer,
  );
  document.body.append(layer);
};
