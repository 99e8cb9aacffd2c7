/** Obrazki wbudowanych quizów: klucz to nazwa pliku w `public/uploads/`. */
import { dance, gifts, hearts, legs, party, pianist, portrait } from './dance-floor.ts';
import { cat, dog } from './guests.ts';
import { flight, fruit, palace, soups, trouble } from './still-life.ts';

/**
 * `make.ts` accepts these keys as arguments and adds `-thumb` for the small version. It also looks
 * up four of them as `quiz-` plus a demo photo name, so rename in both places.
 */
export const scenes: Record<string, string> = {
  'quiz-nogi': legs,
  'quiz-zupy': soups,
  'quiz-taniec': dance,
  'quiz-kot': portrait(cat, 'cool'),
  'quiz-pies': portrait(dog, 'rose'),
  'quiz-serca': hearts,
  'quiz-palac': palace,
  'quiz-kot-i-tort': trouble,
  'quiz-samolot': flight,
  'quiz-owoce': fruit,
  'quiz-prezenty': gifts,
  'quiz-pianino': pianist,
  'quiz-podziekowanie': party,
};
