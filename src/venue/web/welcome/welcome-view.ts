import './welcome-view.css';
import { html, nothing, render } from 'lit';
import { tiedWords } from '../../../ui/common/tied-words.ts';
import type { Connection } from '../../../ui/web/connection.ts';
import type { FontSize, WelcomeScreenData } from '../../common/welcome.ts';

const FONT_SIZES: Readonly<Record<FontSize, string>> = {
  small: 'clamp(1.2rem, 3vw, 2.5rem)',
  medium: 'clamp(2rem, 5vw, 4rem)',
  large: 'clamp(2.8rem, 7vw, 5.5rem)',
};

const SMALLEST_FIT = 0.2;

/** Rysuje ekran powitalny od razu po każdej zmianie, także gdy telewizor pokazuje co innego. */
export function showWelcome(connection: Connection, view: HTMLElement): void {
  const fitting = new ResizeObserver(() => fitText(view));
  fitting.observe(view);
  // Krój tytułów dochodzi po pierwszym napisie i ma inną szerokość niż zastępczy.
  document.fonts.addEventListener('loadingdone', () => fitText(view));

  function updateWelcome(welcome: WelcomeScreenData) {
    render(greeting(welcome), view);
    fitText(view);
    // Ukryty widok sam nie wczytuje kroju, a sala widziałaby, jak litery się zmieniają.
    document.fonts.load('800 1em Bricolage', welcome.text).catch(console.warn);
  }
  connection.on('welcome_update', updateWelcome);
  connection.on('screen_state', ({ welcome, partyWelcome = welcome }) => {
    if (partyWelcome) updateWelcome(partyWelcome);
  });
}

function greeting({ partyMode, logoVisible, imageUrl, ...words }: WelcomeScreenData) {
  return html`
    <div class="welcome ${partyMode ? 'party' : ''} ${imageUrl && !partyMode ? 'photo' : 'lamps'}">
      ${imageUrl ? picture(imageUrl) : nothing}
      ${
        logoVisible === false
          ? nothing
          : html`<img class="welcome-logo" src="/img/logo_tramvela.png" alt="Tramvela Quiz">`
      }
      ${words.text ? caption(words) : nothing}
    </div>`;
}

/** Zdjęcie, które się nie wczytało, zostawiłoby w rogu telewizora ikonę przeglądarki. */
const picture = (address: string) =>
  html`<img class="welcome-picture" src=${address} alt="" @load=${showIfLoaded} @error=${showIfLoaded}>`;

function showIfLoaded({ type, currentTarget }: Event) {
  (currentTarget as HTMLElement).hidden = type === 'error';
}

const caption = ({
  text,
  textPosition,
  fontSize,
  textColor,
}: Pick<WelcomeScreenData, 'text' | 'textPosition' | 'fontSize' | 'textColor'>) => html`
  <p
    class="welcome-text"
    data-position=${textPosition}
    style="--size: ${FONT_SIZES[fontSize] ?? FONT_SIZES.medium}; color: ${textColor || '#ffffff'}"
    .textContent=${tiedWords(text)}
  ></p>`;

/** Długie życzenia są mniejsze, ale nigdy ucięte. */
function fitText(view: HTMLElement) {
  const text = view.querySelector<HTMLElement>('.welcome-text');
  if (!text || view.hidden) return;
  for (let fit = 1; fit >= SMALLEST_FIT; fit -= 0.05) {
    text.style.setProperty('--fit', String(fit));
    if (text.scrollHeight <= text.clientHeight) return;
  }
}
