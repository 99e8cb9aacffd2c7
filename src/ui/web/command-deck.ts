import { html, nothing, type TemplateResult } from 'lit';
import { settles } from './settles.ts';

export interface DeckCommand {
  key: string;
  label: string;
  press(): void;
  hint?: string;
  /** Teraz nie ma sensu: gaśnie, ale trzyma swoje miejsce. */
  off?: boolean;
  /** Było do użycia raz: jest przekreślone. */
  spent?: boolean;
  /** Włączony przełącznik: palec drugiego prowadzącego mógł być w drodze do włączenia. */
  on?: boolean;
}

/**
 * Pulpit na dole panelu. Zmienia się tylko złote pole, w którym stoi polecenie `likely`; przyciski `fixed`
 * mają zawsze te same miejsca, a `extra`, potrzebne tylko czasem, stają w wierszu nad nimi.
 */
export function commandDeck(
  likely: string,
  fixed: readonly DeckCommand[],
  extra: readonly DeckCommand[] = [],
): TemplateResult {
  const gold = [...fixed, ...extra].find(({ key }) => key === likely);
  const row = (commands: readonly DeckCommand[], name: string) =>
    commands.some((command) => command !== gold)
      ? html`<div class="deck-row ${name}">${commands.map((command) => button(command, command === gold))}</div>`
      : nothing;
  return html`
    <div class="deck">
      ${row(extra, 'extra')}${row(fixed, 'fixed')}
      ${gold ? html`<button type="button" class="button main" title=${gold.hint ?? nothing} ?disabled=${gold.off} ${settles(gold.key)} @click=${gold.press}>${gold.label}</button>` : nothing}
    </div>`;
}

/** Polecenie ze złotego pola działa też na swoim miejscu, ale czytnik i klawiatura trafiają na nie raz. */
const button = ({ label, hint, off, spent, on = false, press }: DeckCommand, inGold: boolean) => html`
  <button
    type="button" class="button ${spent ? 'used' : ''}" title=${hint ?? nothing} ?disabled=${off} ${settles(on, on)} @click=${press}
    aria-hidden=${inGold ? 'true' : nothing} tabindex=${inGold ? -1 : nothing}
  >${labelParts(label)}</button>`;

/** Znaczek i dopisek w nawiasie stoją osobno, żeby w wąskim przycisku ustąpiły samej nazwie. */
function labelParts(label: string) {
  const [, sign, name, aside] = /^([^\p{L}\p{N}\s]+ )?(.*?)( \(.*\))?$/su.exec(label) ?? [];
  return html`<span>${sign ? html`<i>${sign}</i>` : nothing}${name}${aside ? html`<small>${aside}</small>` : nothing}</span>`;
}
