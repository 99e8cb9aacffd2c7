import './ai-parts.css';
import { html, nothing, type TemplateResult } from 'lit';
import type { AiRefusal } from '../../common/ai-import.ts';
import { getJson } from '../requests.ts';
import { agreesTo } from './ask.ts';

/** To, co wspólne dla każdego edytora, który rozmawia z AI. */

/** Na powitanie dość tyle; co ustawić, mówi odmowa po naciśnięciu przycisku AI. */
export const NO_MODEL = 'AI nie jest podłączone. Pytania napiszesz ręcznie.';

export const balanceText = (tokens: unknown): string => `Saldo: ${Number.isFinite(tokens) ? tokens : '—'}`;

/** Saldo teraz i po każdym powrocie do okna, bo konto mogło się zmienić gdzie indziej. */
export function watchBalance(
  show: (tokens: number | undefined) => void,
  failed: () => void = () => {},
): void {
  const read = () =>
    getJson<{ account?: { loggedIn: boolean; tokens: number } }>('/api/account').then(
      ({ account }) => show(account?.loggedIn ? account.tokens : undefined),
      failed,
    );
  addEventListener('focus', read);
  void read();
}

export const needsLogin = (status: number, reply: AiRefusal): boolean =>
  status === 401 || reply.needLogin === true;
export const needsTokens = (status: number, reply: AiRefusal): boolean =>
  status === 402 || reply.needTokens === true;

/** Odpowiedź AI przychodzi nieraz w środku pisania; spacja wybrałaby wtedy przycisk, zanim ktoś przeczyta pytanie. */
export function agreesToReply(question: string): Promise<boolean> {
  const agreed = agreesTo('Zastąp', question);
  document.activeElement?.closest('dialog')?.focus();
  return agreed;
}

export const spinner = html`<span class="loader" aria-hidden="true"></span>`;

export type NoteBlock = readonly [heading: string, items: readonly string[] | undefined, look?: string];

export function noteBlocks(blocks: readonly NoteBlock[]): TemplateResult | typeof nothing {
  const shown = blocks.filter(([, items]) => items?.length);
  if (shown.length === 0) return nothing;
  return html`${shown.map(
    ([heading, items = [], look = '']) => html`
      <div class="ai-note ${look}">
        <b>${heading}</b>
        <ul>${items.map((item) => html`<li>• ${item}</li>`)}</ul>
      </div>`,
  )}`;
}

export const MODE_PAGES = { milionerzy: '/milionerzy/editor.html', pnm: '/postaw-na-milion/editor.html' };
