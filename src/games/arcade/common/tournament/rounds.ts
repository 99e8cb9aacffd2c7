/*
 * Holds the table of tournament rounds, with the texts, controls, time limits and address that
 * describe each one. The order of ROUNDS is the default playing order and the order in which a
 * chosen set of games is normalised. Other modules keep only a round's id and come back through
 * findRound or roundMeta for the rest. Rounds with src run as a separate game page, the others on
 * the tournament's own canvas. Optional fields switch on behaviour: overtime starts the solo
 * countdown in the round clock, and drawnStarter makes the starter draw pick a team.
 */
import { gameAddress } from '../catalog.ts';

/** Wiersz legendy: znaki na klawiszu i co robią. */
export type Control = readonly [icon: string, text: string];

/**
 * The clock obeys limit, while minutes only feeds the panel's estimate, so the two may differ: the
 * ski jumping round is capped at 360 s but counted as 4 minutes.
 */
export interface Round {
  /**
   * Must be unique, since findRound returns the first match. It travels in roundIds, played and
   * the panel's selection, and forms part of the starter draw's key, so renaming it means older
   * lists no longer find the round.
   */
  id: string;
  /**
   * Reaches the panel through the payload as roundTitle and in the list of all games.
   */
  title: string;
  /**
   * States the rules in words only. Changing limit or a winning score does not change this text,
   * so the two have to be edited together.
   */
  goal: string;
  /** Podpis pod pokazem gry. */
  caption: string;
  /**
   * Legend rows in display order. They are descriptive and bind no keys; the team key tables do
   * that.
   */
  controls: readonly Control[];
  /** Sekundy gry. */
  limit: number;
  /** Tyle sekund ma jeszcze drużyna, która została sama. */
  overtime?: number;
  /**
   * When set, the starting team is drawn and announced from the preview on. Without it
   * createStarterDraw returns undefined, and no team is named as the starter.
   */
  drawnStarter?: boolean;
  /** Strona automatu; bez niej runda toczy się na płótnie turnieju. */
  src?: string;
  /** Ile runda zwykle trwa, do szacunku w panelu. */
  minutes: number;
}

/**
 * The order is relied on: the falling blocks round takes slice(2) to get just left and right, so
 * the vertical arrows must stay first.
 */
const MOVES: Control[] = [
  ['↑', 'ruch w górę'],
  ['↓', 'ruch w dół'],
  ['←', 'ruch w lewo'],
  ['→', 'ruch w prawo'],
];
/**
 * Shared by the rounds where X simply shoots; rounds that need a fuller explanation write their
 * own row.
 */
const SHOT: Control = ['X', 'strzał'];

/** W tej kolejności idą rundy, dopóki gospodarz nie wybierze inaczej. */
export const ROUNDS: readonly [Round, ...Round[]] = [
  {
    id: 'waz',
    title: 'Wąż',
    goal: 'Więcej jabłek wygrywa · runda do 2 min',
    caption: 'Zjadaj jabłka · nie wjeżdżaj w ściany i węże',
    controls: MOVES,
    limit: 120,
    overtime: 15,
    minutes: 2,
  },
  {
    id: 'klocki',
    title: 'Klocki',
    goal: 'Więcej skasowanych linii wygrywa · tempo rośnie · runda do 2,5 min',
    caption: 'Układaj pełne linie — znikają i dają punkt',
    controls: [['↓', 'szybsze opadanie'], ...MOVES.slice(2), ['X', 'obrót']],
    limit: 150,
    overtime: 20,
    minutes: 2.5,
  },
  {
    id: 'statki',
    title: 'Statki',
    goal: 'Więcej trafień wygrywa · 10 strzałów na drużynę · kto zaczyna — losowanie',
    caption: 'Wybierz pole i strzelaj · trafienie = punkt',
    controls: [...MOVES, SHOT],
    limit: 180,
    drawnStarter: true,
    minutes: 2.5,
  },
  {
    id: 'paletki',
    title: 'Paletki',
    goal: 'Mecz do 3 trafień · runda do 2 min',
    caption: 'Odbijaj piłkę · przepuszczona = punkt dla rywala',
    controls: [
      ['↑', 'paletka w górę'],
      ['↓', 'paletka w dół'],
    ],
    limit: 120,
    minutes: 1.5,
  },
  {
    id: 'skoki',
    title: 'Skocznia K120',
    goal: 'Dwa skoki na drużynę, na zmianę · wyższa suma punktów wygrywa · kto zaczyna — losowanie',
    caption: '',
    controls: [
      ['↑ ↓', 'kąt nart w locie (trzymaj w zielonym)'],
      ['X', '1. start z belki · 2. wybicie na samym progu · 3. telemark tuż nad śniegiem'],
    ],
    limit: 360,
    drawnStarter: true,
    src: gameAddress('skoki2'),
    minutes: 4,
  },
  {
    id: 'kolko',
    title: 'Kółko i krzyżyk',
    goal: 'Pojedynek do 3 wygranych partii · ruch na zmianę · kto zaczyna — losowanie',
    caption: 'Trzy znaki w linii wygrywają partię',
    controls: [
      ['↑↓←→', 'wybór pola'],
      ['X', 'postaw znak'],
    ],
    limit: 240,
    drawnStarter: true,
    src: gameAddress('kolko'),
    minutes: 3,
  },
  {
    id: 'motory',
    title: 'Świetlne motory',
    goal: 'Pojedynek do 3 wygranych rund · nie wjedź w ślad',
    caption: 'Skręcaj przed ścianą i śladem — kto wjedzie, przegrywa',
    controls: [['↑↓←→', 'skręt motoru']],
    limit: 180,
    src: gameAddress('motory'),
    minutes: 2.5,
  },
  {
    id: 'strzal',
    title: 'Rakiety',
    goal: 'Obie drużyny lecą naraz · więcej punktów wygrywa · runda do 2 min',
    caption: 'Lataj i strzelaj · omijaj pociski',
    controls: [
      ['↑↓←→', 'lot statku'],
      ['X', 'ogień (trzymaj)'],
    ],
    limit: 120,
    src: gameAddress('strzal'),
    minutes: 2,
  },
  {
    id: 'skaly',
    title: 'Asteroidy',
    goal: 'Oba statki naraz na jednym niebie · więcej punktów wygrywa · runda do 2 min',
    caption: 'Obracaj statek do skały i strzelaj',
    controls: [['← →', 'obrót'], ['↑', 'ciąg'], ['↓', 'skok w nadprzestrzeń'], SHOT],
    limit: 120,
    src: gameAddress('skaly'),
    minutes: 2,
  },
  {
    id: 'cegly',
    title: 'Cegły',
    goal: 'Obie drużyny naraz, każda swój mur · więcej punktów wygrywa · runda do 2 min',
    caption: 'Łap piłkę paletką i rozbijaj cegły',
    controls: [
      ['← →', 'paletka'],
      ['X', 'wypuść piłkę'],
    ],
    limit: 120,
    src: gameAddress('cegly'),
    minutes: 2,
  },
  {
    id: 'najezdzcy',
    title: 'Najeźdźcy',
    goal: 'Dwa działka naraz · więcej zestrzelonych wygrywa · runda do 2 min',
    caption: 'Jedź pod najeźdźcę i strzelaj · uciekaj przed bombami',
    controls: [['← →', 'ruch działka'], SHOT],
    limit: 120,
    src: gameAddress('najezdzcy'),
    minutes: 2,
  },
  {
    id: 'karne',
    title: 'Rzuty karne',
    goal: '5 strzałów na drużynę, na zmianę · więcej goli wygrywa · remis → nagła śmierć · kto zaczyna — losowanie',
    caption: 'Strzelec: kierunek + X w zielonym · bramkarz: rzut strzałką',
    controls: [
      ['← →', 'strzał w róg · bramkarz: rzut'],
      ['↑', 'strzał górą · bramkarz: wyskok'],
      ['X', 'strzał, gdy siła w zielonym'],
    ],
    limit: 240,
    drawnStarter: true,
    src: gameAddress('karne'),
    minutes: 2,
  },
  {
    id: 'pojedynek',
    title: 'Pojedynek rewolwerowców',
    goal: 'Do 5 trafień · X dopiero po „OGNIA!” · falstart albo podpucha = punkt dla rywala',
    caption: 'Czekaj na „OGNIA!” — wtedy X, kto pierwszy',
    controls: [['X', 'strzał — dopiero po „OGNIA!”']],
    limit: 150,
    src: gameAddress('pojedynek'),
    minutes: 1.5,
  },
  {
    id: 'sekwencja',
    title: 'Powtórz sekwencję',
    goal: 'Obie drużyny naraz · punkt za każdy powtórzony ciąg · 2 życia · ciąg rośnie co rundę',
    caption: 'Zapamiętaj kolejność i powtórz strzałkami',
    controls: [['↑↓←→', 'powtórz ciąg strzałek w tej samej kolejności']],
    limit: 240,
    src: gameAddress('sekwencja'),
    minutes: 2.5,
  },
];

/**
 * A short list of ids and titles for the payload's allGames, so the rules, controls and addresses
 * are not sent with each state message.
 */
export const RETRO_TOURNAMENT_ROUNDS = ROUNDS.map(({ id, title }) => ({ id, title }));

/**
 * Accepts unknown, so an id straight from a message can be looked up. The comparison is strict: a
 * missing value or another type gives undefined.
 */
export const findRound = (id: unknown): Round | undefined => ROUNDS.find((round) => round.id === id);
/**
 * Never returns undefined: an unknown or missing id falls back to the first round. The tuple type
 * of ROUNDS guarantees that one exists. Use findRound where an unknown id has to be noticed.
 */
export const roundMeta = (id: string | undefined): Round => findRound(id) ?? ROUNDS[0];
