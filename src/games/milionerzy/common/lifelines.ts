/** Koła ratunkowe. Na fotelu pomagają zawsze tak samo, na tabletach słabną z każdym pytaniem. */
import { type Chance, pick, shuffled } from '../../../core/common/chance.ts';
import { ANSWER_INDICES, letterOf } from './set.ts';

export const MILIONERZY_LIFELINE_TYPES = ['fiftyFifty', 'phone', 'audience'] as const;
export type Lifeline = (typeof MILIONERZY_LIFELINE_TYPES)[number];
export const readLifeline = (value: unknown) => MILIONERZY_LIFELINE_TYPES.find((type) => type === value);

export const MILIONERZY_PHONE_SECONDS = 30;

/** Pytanie tak, jak widzi je jeden gracz. */
export interface Asked {
  correct: number;
  /**
   * Indices of answers already taken away; they get no votes and no friend's hint.
   */
  hidden: readonly number[];
}

export interface FriendHint {
  text: string;
  index: number;
  sure: boolean;
}

type Phrases = Record<'sure' | 'unsure', string[]>;

const SOLO_PHRASES: Phrases = {
  sure: ['Jestem prawie pewien, że to ', 'Myślę, że odpowiedź to ', 'Na 90% to '],
  unsure: ['Nie jestem pewien, ale spróbuj ', 'Może to ', 'Słyszałem, że to '],
};
const TABLET_PHRASES: Phrases = {
  sure: ['Jestem pewien — ', 'Na sto procent ', 'Bez wahania: '],
  unsure: ['Hmm… strzelałbym ', 'Nie dam głowy, ale chyba ', 'Kiedyś czytałem, że to '],
};

/**
 * Wrong answers still on view. After a fifty-fifty there is one left.
 */
const openWrong = ({ correct, hidden }: Asked) =>
  ANSWER_INDICES.filter((index) => index !== correct && !hidden.includes(index));

/**
 * Both ends are included: with `most` equal to 25 the result runs from 0 to 25, as long as
 * `chance` stays below 1.
 */
const upTo = (most: number, chance: Chance) => Math.floor(chance() * (most + 1));

/**
 * Returns the answers to hide, not those that stay; the correct one is never among them.
 */
export const fiftyFifty = (correct: number, chance: Chance): number[] =>
  shuffled(openWrong({ correct, hidden: [] }), chance).slice(0, 2);

/** Dobra odpowiedź dostaje `share` procent, złe biorą z reszty po kolei, a ostatnia to, co zostało. */
function shareOut(
  correct: number,
  share: number,
  wrong: number[],
  take: (rest: number, left: number) => number,
) {
  // Hidden answers keep their zero, as only the correct and the listed wrong ones are filled in.
  const votes = [0, 0, 0, 0];
  votes[correct] = share;
  let rest = 100 - share;
  wrong.forEach((index, served) => {
    const left = wrong.length - served;
    // The last wrong answer takes the whole remainder, which keeps the sum at 100 despite
    // rounding.
    const taken = left === 1 ? rest : take(rest, left);
    votes[index] = taken;
    rest -= taken;
  });
  return votes;
}

export function milionerzyGenerateAudienceVotes(asked: Asked, chance: Chance): number[] {
  // With nothing hidden the correct answer gets 40 to 65 percent, otherwise 60 to 85. A share of
  // 50 leaves the three wrong ones 16, 17 and 17.
  const share = (asked.hidden.length ? 60 : 40) + upTo(25, chance);
  return shareOut(asked.correct, share, openWrong(asked), (rest, left) =>
    Math.max(1, Math.floor(rest / left)),
  );
}

export function audienceVotes(asked: Asked, questionNumber: number, chance: Chance): number[] {
  // The first question gives 68 to 85 percent. The base falls by 4 with each question and stops at
  // 28 from the eleventh.
  const base = Math.max(28, 72 - 4 * questionNumber) + upTo(17, chance);
  const wrong = shuffled(openWrong(asked), chance);
  // Against a single wrong answer the audience is surer by 15 points, but at most 92, so the rival
  // keeps at least 8.
  const share = wrong.length === 1 ? Math.min(92, base + 15) : base;
  const votes = shareOut(asked.correct, share, wrong, (rest) => Math.floor(chance() * (rest + 1) * 0.7));
  const [rival] = wrong;
  // From the ninth question on, one time in four the audience misleads: the correct answer and the
  // first rival swap votes, so the sum does not change.
  if (questionNumber >= 9 && rival !== undefined && chance() < 0.25) {
    votes[asked.correct] = votes[rival] ?? 0;
    votes[rival] = share;
  }
  return votes;
}

function callFriend(asked: Asked, certainty: number, phrases: Phrases, chance: Chance): FriendHint {
  const sure = chance() < certainty;
  // An unsure friend always names a wrong answer that is still on view, so at least one must
  // remain.
  const index = sure ? asked.correct : pick(openWrong(asked), chance);
  return { text: `${pick(sure ? phrases.sure : phrases.unsure, chance)}${letterOf(index)}.`, index, sure };
}

export const milionerzyGeneratePhoneHint = (asked: Asked, chance: Chance): FriendHint =>
  callFriend(asked, 0.72, SOLO_PHRASES, chance);

/**
 * Certainty drops from 0.88 on the first question to the floor of 0.45 on the twelfth.
 */
export const phoneHint = (asked: Asked, questionNumber: number, chance: Chance): FriendHint =>
  callFriend(asked, Math.max(0.45, 0.92 - 0.04 * questionNumber), TABLET_PHRASES, chance);
