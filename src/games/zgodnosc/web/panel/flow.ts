import { html, nothing, type TemplateResult } from 'lit';
import { askFirst, askWhileAnswering } from '../../../../ui/web/ask-first.ts';
import { commandDeck, type DeckCommand } from '../../../../ui/web/command-deck.ts';
import { panelButton, tickBox } from '../../../../ui/web/team-panel.ts';
import { PRONOUN, partnerOf, ROLES, type Role } from '../../common/answers.ts';
import type { ZgodnoscPhase } from '../../common/game.ts';
import type { AskedQuestion, ZgodnoscStatePayload } from '../../common/views.ts';
import { ZgIcon } from '../ikony.ts';
import { type Panel, TYPE_NAMES } from './panel.ts';
import { sendTypedNames } from './people.ts';

const PHASES: Record<ZgodnoscPhase, { name: string; likely: string }> = {
  idle: { name: 'czeka', likely: 'open' },
  lobby: { name: 'start na TV', likely: 'next' },
  question: { name: 'odpowiadają', likely: 'reveal' },
  reveal: { name: 'odkryte', likely: 'next' },
  final: { name: 'wynik', likely: 'again' },
};

export const statusLine = ({ phase, number, left, matches, asked, percent }: ZgodnoscStatePayload) => html`
  <p class="muted small">
    Faza: <b class="badge">${PHASES[phase].name}</b> · Pytanie: <b>${number > 0 ? `${number} (w kolejce: ${left})` : '—'}</b>
    · <span class="whole">Zgodność: <b>${asked > 0 ? `${matches} / ${asked} · ${percent}%` : '—'}</b></span>
  </p>`;

function manualAnswer({ state, send }: Panel, { type, opts }: AskedQuestion, role: Role) {
  const set = (value: string | number) => send('zg_set_answer', { role, value });
  function askForNumber() {
    const reply = prompt(`Odpowiedź (${state.names[role]}):`)?.trim();
    if (reply) set(reply);
  }
  function choose({ target }: Event) {
    const list = target as HTMLSelectElement;
    if (list.selectedIndex > 0) set(list.selectedIndex - 1);
    list.selectedIndex = 0;
  }
  if (type === 'liczba') return panelButton('wpisz…', askForNumber);
  if (type === 'kto')
    return [panelButton('JA', () => set('me')), panelButton(PRONOUN[partnerOf(role)], () => set('partner'))];
  return html`
    <label class="field">
      <select aria-label="Odpowiedź (${state.names[role]})" @change=${choose}>
        <option>ręcznie…</option>${opts?.map((option) => html`<option>${option}</option>`)}
      </select>
    </label>`;
}

/** Złoto pokazałoby wtedy na telewizorze wynik gry, której nie było. */
const hasEmptyQueue = ({ phase, left }: ZgodnoscStatePayload) => phase === 'lobby' && left === 0;

export function currentBox(panel: Panel): TemplateResult {
  const { phase, question, number, percent, names, live, reveal } = panel.state;
  if (phase === 'idle')
    return html`<p>Kliknij <b>💞 Pokaż grę na TV</b> — na ekranie pojawi się plansza z imionami Pary.</p>`;
  if (phase === 'final')
    return html`<p class="card">🏁 Wynik końcowy na TV: <b>${percent}%</b>. „Od nowa” zeruje wynik.</p>`;
  if (hasEmptyQueue(panel.state)) return html`<p>Kolejka pusta — zaznacz pytania na liście niżej.</p>`;
  if (!question)
    return html`<p>Plansza startowa na TV. <b>▶ Pytanie</b> zada pierwsze pytanie z kolejki.</p>`;
  const side = (role: Role) => html`
    <div class="side ${role}">
      <p>${ZgIcon(role)}${names[role]}</p>
      <b>${live?.[role] ?? (reveal ? '—' : '…')}</b>
      ${reveal ? nothing : html`<div class="deck-row extra">${manualAnswer(panel, question, role)}</div>`}
    </div>`;
  return html`
    <p class="kicker small">Pytanie ${number} · ${TYPE_NAMES[question.type]}${question.unit && ` (${question.unit})`}</p>
    <h1>${question.q}</h1>
    <div class="sides">${ROLES.map(side)}</div>
    ${reveal ? html`<p class="outcome ${reveal.match ? 'wait' : 'muted'}">${reveal.match ? '💞 Zgodni' : 'Różne zdania'}</p>` : nothing}`;
}

const openCommand = (panel: Panel): DeckCommand => ({
  key: 'open',
  label: '💞 Pokaż grę na TV (start)',
  press() {
    sendTypedNames(panel);
    panel.send('screen_switch', { mode: 'zgodnosc' });
  },
});

const againCommand = ({ send }: Panel): DeckCommand => ({
  key: 'again',
  label: '↺ Od nowa (zeruj wynik)',
  press: askFirst('Wyzerować wynik i zacząć kolejkę od początku?', () => send('zg_reset')),
});

const sfxCommand = ({ send }: Panel): DeckCommand => ({
  key: 'sfx',
  label: '😬 To skomplikowane',
  hint: 'dźwięk „trudne sprawy” z samplera + napis na TV',
  press: () => send('zg_sfx', { kind: 'hard' }),
});

export const isBeforeGame = ({ phase }: ZgodnoscStatePayload): boolean =>
  phase === 'idle' || phase === 'lobby';

export const isPulsing = ({ phase, left, answered, auto }: ZgodnoscStatePayload): boolean =>
  (phase === 'lobby' && left > 0) ||
  phase === 'reveal' ||
  (phase === 'question' && answered.groom && answered.bride && !auto);

export function deck(panel: Panel): TemplateResult {
  const { state, send } = panel;
  const asking = state.phase === 'question';
  const atEnd = state.phase === 'reveal' && state.left === 0;
  const showFinal = () => send('zg_final');
  const tables = state.teams.filter(({ awaited, betDone }) => state.betWait > 0 && (awaited || betDone));
  const given = [...ROLES.map((role) => state.answered[role]), ...tables.map(({ betDone }) => betDone)];
  const fixed: DeckCommand[] = [
    {
      key: 'next',
      label: atEnd ? '🏁 Koniec kolejki' : '▶ Pytanie',
      hint: atEnd ? 'kliknij „Wynik”' : 'następne z kolejki',
      off: asking || state.phase === 'idle' || hasEmptyQueue(state),
      press() {
        sendTypedNames(panel);
        send('zg_next');
      },
    },
    {
      key: 'reveal',
      label: '💞 Odkryj',
      hint: 'odpowiedzi na TV',
      off: !asking,
      press: askWhileAnswering(given.filter(Boolean).length, given.length, () => send('zg_reveal')),
    },
    {
      key: 'final',
      label: '🏁 Wynik',
      hint: '% zgodności na TV',
      press: asking ? askFirst('Pytanie jest w trakcie. Pokazać wynik końcowy?', showFinal) : showFinal,
    },
  ];
  const extra = {
    idle: [openCommand(panel)],
    lobby: [],
    question: [sfxCommand(panel)],
    reveal: [sfxCommand(panel)],
    final: [againCommand(panel)],
  };
  return commandDeck(atEnd ? 'final' : PHASES[state.phase].likely, fixed, extra[state.phase]);
}

export function flowSettings(panel: Panel): TemplateResult {
  const { state, send } = panel;
  const { label, press } = openCommand(panel);
  return html`
    <section class="part">
      <h2>🎬 Prowadzenie</h2>
      ${tickBox('Odkryj samo, gdy oboje odpowiedzą', state.auto, (auto) => send('zg_settings', { auto }))}
      ${tickBox('🎵 Muzyka w tle na TV („Bossa we dwoje”, Tramvela)', state.music, (music) => send('zg_settings', { music }))}
      <div class="tools">
        ${isBeforeGame(state) || state.phase === 'final' ? panelButton(sfxCommand(panel).label, sfxCommand(panel).press) : nothing}
        ${state.phase === 'idle' ? nothing : panelButton(label, press)}
        ${state.phase === 'final' ? nothing : panelButton(againCommand(panel).label, againCommand(panel).press)}
      </div>
    </section>`;
}
