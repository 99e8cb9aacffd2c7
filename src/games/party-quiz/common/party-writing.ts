import { withoutJson } from '../../../core/common/json.ts';
import { listOf, readRecord, textOf, type UnknownRecord } from '../../../core/common/read.ts';
import { type Card, WYBORCZY_MUSIC } from '../../../ui/common/question-cards.ts';
import { readQuiz } from '../../quiz/common/quiz-reading.ts';
import { writeQuestion, writeQuiz } from '../../quiz/common/quiz-writing.ts';
import {
  DEFAULT_POINTS,
  isPartySideListFilename,
  PARTY_SIDE_LIST_PREFIX,
  type PartyWelcome,
} from './party-file.ts';
import { USUAL_TITLE } from './welcome.ts';

/** Plik Party Quizu, jak go pisze edytor; pola, których edytor nie pokazuje, jadą w nim dalej. */
export interface PartyQuizFile extends UnknownRecord {
  gameMode: 'party';
  defaultPoints: number;
  disableTimePoints: true;
  welcome: PartyWelcome;
  questions: UnknownRecord[];
}

/** Pola edytora poza kartami, tak jak je wpisano. */
export interface PartyForm {
  filename: string;
  isSideList: boolean;
  sideListLabel: string;
  defaultPoints: string;
  title: string;
  subtitle: string;
  logoUrl: string;
  logoPreview: string;
  introMusicUrl: string;
  thanksText: string;
  thanksImage: string;
  thanksPreview: string;
  /** Pola pliku i powitania, których edytor nie pokazuje. */
  rest: UnknownRecord;
  welcomeRest: UnknownRecord;
}

export const EMPTY_FORM: PartyForm = {
  filename: '',
  isSideList: false,
  sideListLabel: '',
  defaultPoints: String(DEFAULT_POINTS),
  title: USUAL_TITLE,
  subtitle: 'ZARAZ ZACZYNAMY',
  logoUrl: '/img/logo_tramvela.png',
  logoPreview: '/img/logo_tramvela.png',
  introMusicUrl: '/uploads/sfx/intro_loop.mp3',
  thanksText: '',
  thanksImage: '',
  thanksPreview: '',
  rest: {},
  welcomeRest: {},
};

const whole = (typed: string) => Number.parseInt(typed, 10) || 0;

const welcomeFields = ({
  title,
  subtitle,
  logoUrl,
  introMusicUrl,
}: Partial<Record<keyof PartyWelcome, unknown>>) => ({
  title: textOf(title) || EMPTY_FORM.title,
  subtitle: textOf(subtitle),
  logoUrl: textOf(logoUrl) || EMPTY_FORM.logoUrl,
  introMusicUrl: textOf(introMusicUrl) || EMPTY_FORM.introMusicUrl,
});

/** Nazwa w polu edytora: z przedrostkiem listy bocznej albo bez niego. */
export function nameFor(typed: string, isSideList: boolean): string {
  const name = typed.trim();
  const bare = isPartySideListFilename(name) ? name.slice(PARTY_SIDE_LIST_PREFIX.length) : name;
  if (!isSideList) return bare;
  const label = withoutJson(bare).trim();
  return label && PARTY_SIDE_LIST_PREFIX + label;
}

/** W zestawie Familiady pytania nie mają rodzaju, a jako ABCD straciłyby odpowiedzi. */
const withKind = (question: UnknownRecord): UnknownRecord =>
  !question.type && listOf(question.answers).some((answer) => readRecord(answer)?.points !== undefined)
    ? { ...question, type: 'FAMILIADA' }
    : question;

/** Plik Party, quiz klasyczny albo sama lista pytań. Punkty i powitanie, których w nim nie ma, zostają z `before`. */
export function readPartyForm(
  data: unknown,
  before: PartyForm,
): { form: PartyForm; questions: UnknownRecord[] } {
  const { questions, thanksText, thanksImage, rest: fields } = readQuiz(data);
  const { gameMode: _mode, defaultPoints, welcome, partySideList, sideListLabel, ...rest } = fields;
  const shown = readRecord(welcome);
  const { title, subtitle, logoUrl, introMusicUrl, ...welcomeRest } = shown ?? {};
  const form = {
    ...before,
    isSideList: !Array.isArray(data) && (partySideList === true || isPartySideListFilename(before.filename)),
    sideListLabel: textOf(sideListLabel),
    ...(typeof defaultPoints === 'number' && { defaultPoints: String(defaultPoints) }),
    ...(shown && { ...welcomeFields(shown), logoPreview: textOf(logoUrl) }),
    thanksText,
    thanksImage,
    thanksPreview: thanksImage,
    rest,
    welcomeRest,
  };
  return { form, questions: questions.map(withKind) };
}

export function writePartyFile(form: PartyForm, cards: readonly Card[], newId: () => string): PartyQuizFile {
  const classic = writeQuiz({ ...form, cards: [], disableTimePoints: true }, 0, () => 0);
  const { partyMainList, thanksScreen: _thanks, ...rest } = form.rest;
  const label = form.sideListLabel.trim();
  const sideList = {
    partySideList: true,
    ...(label !== '' && { sideListLabel: label }),
    ...(partyMainList !== undefined && { partyMainList }),
  };
  return {
    gameMode: 'party',
    defaultPoints: whole(form.defaultPoints) || DEFAULT_POINTS,
    disableTimePoints: true,
    welcome: { ...welcomeFields(form), ...form.welcomeRest },
    questions: cards.map((card) => collectOneQuestionCard(card, newId())),
    thanksScreen: classic.thanksScreen,
    ...(form.isSideList && sideList),
    ...rest,
  };
}

const TIMED = ['LETTER', 'WYBORCZY', 'HNC'];

/** Pytanie quizu bez zegara, z tym, co dokłada Party. Czego karta nie pokazuje, wraca do pliku nietknięte. */
export function collectOneQuestionCard(card: Card, id: string): UnknownRecord {
  const { type, kind, loaded } = card;
  const seconds = whole(card.time) > 0 ? whole(card.time) : kind.time;
  const question = {
    ...writeQuestion(card, id),
    time: TIMED.includes(type) ? seconds : 0,
    speedrun: false,
    elimination: false,
    ...(type === 'ESTIMATION' && loaded.correct === -1 && { correct: -1 }),
    ...partyFields(card),
  };
  return Object.fromEntries(Object.entries(question).filter(([, value]) => value !== undefined));
}

/** `undefined` zdejmuje pole, które przyszło z pliku. */
function partyFields({ type, kind, loaded, points, items, boardRows, bgMusic }: Card): UnknownRecord {
  const worth = whole(points) > 0 ? whole(points) : undefined;
  switch (type) {
    case 'SHIPS':
      return { pointsPerHit: worth };
    case 'FAST_LIST': {
      const fastListItems = items
        .map((item) => ({ ...item.loaded, question: item.question.trim(), answer: item.answer.trim() }))
        .filter(({ question, answer }) => question !== '' || answer !== '');
      return { media: loaded.media, correct: -1, fastListItems, bgMusic: bgMusic.trim() || WYBORCZY_MUSIC };
    }
    case 'FAMILIADA': {
      const answers = boardRows
        .map((row) => ({ ...row.loaded, text: row.text.trim(), points: whole(row.points) }))
        .filter(({ text }) => text !== '')
        .sort((one, other) => other.points - one.points);
      return { media: loaded.media, correct: -1, answers };
    }
    default:
      return kind.ownPoints ? { points: worth } : {};
  }
}
