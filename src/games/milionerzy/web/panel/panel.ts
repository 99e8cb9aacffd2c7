/*
 * Holds the state shared by both tabs and the small templates they are drawn with. Server messages
 * and the host's typing meet in one Panel object; the tabs read it and answer through its send and
 * redraw. Commands are plain data, so the same one can go into a deck or be drawn alone by button.
 */
import { html, type TemplateResult } from 'lit';
import type { DeckCommand } from '../../../../ui/web/command-deck.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import { hasQuestion } from '../../common/couple.ts';
import type { OnoPublicState } from '../../common/couple-view.ts';
import type { JoinCode } from '../../common/join-code.ts';
import type { MilmPublicState } from '../../common/multi-view.ts';
import { isBeforeQuestions, isOver } from '../../common/solo.ts';
import type { MilionerzyPublicState } from '../../common/solo-view.ts';

export type Tab = 'mil' | 'ono';

/** Ostatnie wiadomości serwera i to, co prowadzący wpisał. */
export interface Panel {
  /**
   * This and the other optional fields stay undefined until a matching message arrives, so readers
   * must allow for that.
   */
  solo?: MilionerzyPublicState;
  multi?: MilmPublicState;
  couple?: OnoPublicState;
  code?: JoinCode;
  onTv?: boolean;
  files: string[];
  /**
   * An empty string means no file is chosen, and it matches the empty option in the list.
   */
  chosenFile: string;
  playerName: string;
  setError: string;
  gameError: string;
  coupleError: string;
  /** Polecenie kasuje błąd poprzedniego. */
  send: Connection['send'];
  redraw(): void;
}

/** Gra na tabletach po zapisach: wtedy to ją prowadzą wspólne przyciski. */
export const runningMulti = ({ multi }: Panel) =>
  multi?.active && multi.phase !== 'lobby' ? multi : undefined;

/** Czy trwa któraś z trzech gier: otwarcie albo start innej ją kończy. */
export function isPlayed(panel: Panel): boolean {
  const { solo, couple } = panel;
  const multi = runningMulti(panel);
  // Before the questions, a solo game counts just in 'intro' with a contestant; an intro without
  // one is not being played. Later phases count until the game is over.
  const onSeat =
    solo && (isBeforeQuestions(solo.phase) ? solo.phase === 'intro' && solo.contestant : !isOver(solo.phase));
  // Open sign-ups and final results do not count as played, so callers that would wipe those add
  // their own condition.
  return Boolean(onSeat || (multi && multi.phase !== 'final') || (couple && hasQuestion(couple.phase)));
}

/**
 * enabled accepts any value and is judged by truthiness, so a caller can pass an object such as
 * the current lifeline directly.
 */
export const command = (key: string, label: string, enabled: unknown, press: () => void): DeckCommand => ({
  key,
  label,
  off: !enabled,
  press,
});

export const button = ({ label, off, press }: DeckCommand): TemplateResult =>
  html`<button type="button" class="button" ?disabled=${off} @click=${press}>${label}</button>`;

export const fold = (title: string, content: unknown): TemplateResult =>
  html`<details class="fold"><summary>${title}</summary>${content}</details>`;

export const hint = (text: string): TemplateResult => html`<p class="muted small">${text}</p>`;

/**
 * The element stays on the page while empty, so the alert region already exists when a message
 * arrives.
 */
export const errorLine = (text: string): TemplateResult =>
  html`<p class="alarm" role="alert" ?hidden=${!text}>${text}</p>`;

/**
 * A missing or empty QR gives the image an empty data URL and hides it, while the join address is
 * still printed if known.
 */
export const joinCode = (title: string, code: JoinCode | undefined): TemplateResult =>
  fold(
    title,
    html`<img class="join-code" src=${code?.qr || 'data:,'} alt="Kod QR" ?hidden=${!code?.qr}>${hint(code?.joinUrl ?? '')}`,
  );

/**
 * The cross looks the same in each row, so the label carries the name for screen readers.
 */
export const removeButton = (who: string, press: () => void): TemplateResult =>
  html`<button type="button" class="button quiet remove" aria-label="Usuń: ${who}" @click=${press}>✕</button>`;
