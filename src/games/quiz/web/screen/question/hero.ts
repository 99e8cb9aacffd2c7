import { html, nothing } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { mediaAddress } from '../../../../../ui/common/media-address.ts';
import { kindOf } from '../../../common/question-kinds.ts';
import { inPlayoff, isVote, type Moment } from './moment.ts';

const WITHOUT = ['HOT_OR_NOT', 'MUSIC'];
const TRIES = 6;
const FIRST_RETRY_MS = 100;

/** Obraz nad odpowiedziami. Gdy sala coś napisała, ustępuje miejsca jej słowom i liczbom. */
export function heroSource({ state, question, party, results }: Moment): string | undefined {
  if (!question || inPlayoff(state) || WITHOUT.includes(question.type)) return undefined;
  if (state.openCloud?.length || (question.type === 'LETTER' && results)) return undefined;
  if (kindOf(question.type)?.asksFor === 'number' && results && !party) return undefined;
  const stored = question.image?.trim() || question.media?.trim();
  return stored ? mediaAddress(stored) : undefined;
}

/** Odsłania się raz na pytanie, gdy obraz naprawdę jest; następne stany go nie ruszają. */
export function heroImage(moment: Moment) {
  const source = heroSource(moment);
  if (!source) return nothing;
  return keyed(
    source,
    html`
    <div id="hero-image-container" class=${isVote(moment.question) ? 'vote-mode' : ''}>
      <img id="hero-image" src=${source} alt="" @load=${triggerHeroReveal} @error=${retry}>
      <p>Brak obrazka</p>
    </div>`,
  );
}

function triggerHeroReveal({ target }: Event) {
  const image = target as HTMLImageElement;
  image.style.setProperty('--ratio', String(image.naturalWidth / image.naturalHeight));
  image.classList.add('hero-reveal');
}

/** Próby liczy sam obraz: szablon rysuje się od nowa co sekundę. */
function retry({ target }: Event) {
  const image = target as HTMLImageElement;
  const source = image.src;
  const failures = Number(image.dataset.failures ?? 0) + 1;
  image.dataset.failures = String(failures);
  console.error('❌ Błąd ładowania obrazka:', source);
  if (failures >= TRIES) {
    image.classList.add('missing');
    return;
  }
  const again = () => {
    if (image.isConnected) image.src = source;
  };
  setTimeout(again, FIRST_RETRY_MS * 2 ** (failures - 1));
}
