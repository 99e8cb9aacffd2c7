/*
 * Works out what the welcome screen shows and plays from a quiz file's optional welcome data. Each
 * value goes through a chain of fallbacks ending in a constant, so a null welcome or blank fields
 * still give usable text, a logo and music.
 */
import { withoutJson } from '../../../core/common/json.ts';
import { textOf } from '../../../core/common/read.ts';
import type { PartyWelcome } from './party-file.ts';

/** Wpisuje go edytor, więc nic nie mówi o samym pliku. */
export const USUAL_TITLE = 'Party Quiz';
const STARTING_SOON = 'ZARAZ ZACZYNAMY';
const LONGEST_SUBTITLE = 48;
/**
 * Matches anywhere in the text and in any letter case, so a single such word is enough to reject a
 * subtitle.
 */
const EDITOR_NOTE = /edytor|placeholder|pytania i odpowiedzi|uzupełnij|sprawdź/i;

type Welcome = PartyWelcome | null | undefined;

/** Adres z pliku liczy się od korzenia serwera; pusty zostaje pusty. */
export function absoluteAddress(typed: unknown): string {
  const address = textOf(typed).trim();
  // 'img/a.png' becomes '/img/a.png'; a leading slash or an http(s) prefix leaves the address as
  // typed.
  return address === '' || /^(https?:\/)?\//i.test(address) ? address : `/${address}`;
}

/**
 * Uses || because a blank address comes back as '', which ?? would keep.
 */
export const partyLogo = (welcome: Welcome): string =>
  absoluteAddress(welcome?.logoUrl) || '/img/logo_tramvela.png';

export const partyIntroMusic = (welcome: Welcome): string =>
  textOf(welcome?.introMusicUrl).trim() || '/uploads/sfx/intro_loop.mp3';

export const getPartyQuizFileDisplayTitle = (file: string | null | undefined): string =>
  withoutJson((file ?? '').replace(/^.*[/\\]/, '')).trim();

export const introLine = (file: string | null, welcome: Welcome): string => {
  const title = textOf(welcome?.title).trim();
  // The editor's default title counts as blank here, so the file name wins over it.
  return (
    (title === USUAL_TITLE ? '' : title) ||
    getPartyQuizFileDisplayTitle(file) ||
    textOf(welcome?.subtitle).trim() ||
    STARTING_SOON
  );
};

/** Tekst pełnoekranowego powitania. Notatka autora pliku nie trafia na telewizor. */
export function welcomeText(file: string | null | undefined, welcome: Welcome): string {
  const title = textOf(welcome?.title).trim() || getPartyQuizFileDisplayTitle(file) || USUAL_TITLE;
  const subtitle = textOf(welcome?.subtitle).trim();
  // A subtitle of exactly 48 characters still fits; 49 gives way to the standard line.
  const fits = subtitle !== '' && subtitle.length <= LONGEST_SUBTITLE && !EDITOR_NOTE.test(subtitle);
  return `${title}\n${fits ? subtitle : STARTING_SOON}`;
}
