/*
 * Steps through a list of questions, showing each with a text effect and its answer on request.
 * Buttons and keys lead to `move` or `toggleAnswer`, which render the page first and then let
 * `FastListCaption` fill the heading or the answer box. The page is drawn once with an empty list,
 * and the first question appears when loading has ended, whether or not it succeeded.
 */
import { html, render } from 'lit';
import { listOf, readRecord, textOf } from '../../../core/common/read.ts';
import '../../../ui/web/admin-key.ts';
import { FastListCaption } from '../../../ui/web/captions/fast-list-caption.ts';
import { requestJson } from '../../../ui/web/requests.ts';

const FILE = '/party-quizzes/40-50 - wybuchowa paczka.json';

/**
 * Both elements are made once outside the template, so a redraw puts back the same nodes and
 * leaves the text written into them alone.
 */
const prompt = Object.assign(document.createElement('h1'), { textContent: '…' });
const answerBox = Object.assign(document.createElement('p'), { className: 'answer-box' });
let title = '40/50 — wybuchowa paczka';
let items: { question: string; answer: string }[] = [];
let index = 0;
let answered = false;

function draw() {
  render(
    html`
      <main>
        <p class="title muted">${title}</p>
        <p class="figure wait">${index + 1} / ${items.length}</p>
        ${prompt}
        <div class="slot">${answered ? answerBox : html`<i class="muted">Odpowiedź:</i>`}</div>
      </main>
      <footer class="demo-bar">
        <button type="button" class="button" @click=${() => move(-1)}>Poprzednie</button>
        <button type="button" class="button main" @click=${toggleAnswer}>Pokaż odpowiedź</button>
        <button type="button" class="button" @click=${() => move(1)}>Następne pytanie</button>
        <p class="muted">Efekt: ${FastListCaption.label(FastListCaption.effectAt(index))}</p>
      </footer>`,
    document.body,
  );
}

function move(delta: number) {
  if (!items.length) return;
  // Adding the length keeps the result from going negative: in a list of five, going back from 0
  // gives (0 − 1 + 5) % 5 = 4. An empty list has to be turned away above, as the remainder would
  // be NaN.
  index = (index + delta + items.length) % items.length;
  answered = false;
  draw();
  // The effect depends on the position alone, so it matches the label in the footer and returns
  // with the same question.
  FastListCaption.showQuestion(prompt, items[index]?.question, FastListCaption.effectAt(index));
}

function toggleAnswer() {
  answered = !answered;
  draw();
  // The box is on the page only after the draw above. An empty answer is shown as `na żywo`.
  if (answered) FastListCaption.showAnswer(answerBox, items[index]?.answer || 'na żywo');
}

async function load() {
  const file = readRecord(await requestJson(FILE)) ?? {};
  // An empty title leaves the starting one in place. Items come from the first entry of
  // `questions` only.
  title = textOf(readRecord(file.welcome)?.title) || title;
  items = listOf(readRecord(listOf(file.questions)[0])?.fastListItems).map((item) => ({
    question: textOf(readRecord(item)?.question),
    answer: textOf(readRecord(item)?.answer),
  }));
}

const KEYS: Record<string, () => void> = {
  ArrowLeft: () => move(-1),
  ArrowRight: () => move(1),
  ' ': toggleAnswer,
  Enter: toggleAnswer,
};
addEventListener('keydown', (event) => {
  if (!KEYS[event.key]) return;
  // Inaczej ten sam klawisz nacisnąłby jeszcze przycisk z fokusem.
  event.preventDefault();
  KEYS[event.key]?.();
});

draw();
// A failure becomes a list with one entry, so the closing `move(0)` shows the message the same way
// as a question. The step of 0 stays on the first entry.
load()
  .catch(() => {
    items = [{ question: 'Nie udało się wczytać listy 40/50.', answer: '' }];
  })
  .then(() => move(0));
