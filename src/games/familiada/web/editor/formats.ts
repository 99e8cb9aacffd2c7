/*
 * Turns pasted or loaded text into a list of questions with answers and points. `readImport` takes
 * the format from the caller or guesses it from the content, then passes the text to the matching
 * parser. When guessed JSON fails to parse, it calls itself once with a fixed format, so a second
 * failure reaches the caller.
 */
import {
  type FamiliadaBank,
  type FamiliadaQuestion,
  parseFamiliadaQuestionsFromJsonString,
} from '../../common/bank.ts';
import { isTextLike, isXmlLike, parseTextFamiliada } from '../../common/text-import.ts';

export type Format = 'XML' | 'tekstu' | 'JSON';

const capital = (name: string) => name.charAt(0).toUpperCase() + name.slice(1);
/**
 * XML names are case-sensitive, so `count` and `Count` are tried in turn. An empty `count` still
 * wins, because `??` skips only a missing one.
 */
const attribute = (element: Element, name: string) =>
  element.getAttribute(name) ?? element.getAttribute(capital(name)) ?? '';

function inside(parent: Document | Element, name: string): Element[] {
  const found = [...parent.getElementsByTagName(name)];
  return found.length > 0 ? found : [...parent.getElementsByTagName(capital(name))];
}

export function parseXmlFamiliada(text: string): FamiliadaQuestion[] {
  // An XML declaration must be the very first thing in the text, hence `trimStart`. `DOMParser`
  // reports bad XML as a `parsererror` element instead of throwing.
  const xml = new DOMParser().parseFromString(text.trimStart(), 'text/xml');
  const trouble = xml.querySelector('parsererror');
  if (trouble) throw new Error(`Błąd parsowania XML: ${trouble.textContent || 'nieznany'}`);
  // A count of "70 pkt" gives 70, a missing one 0. A question with no text survives if it has
  // answers.
  return inside(xml, 'question')
    .map((element) => ({
      question: attribute(element, 'text').trim(),
      answers: inside(element, 'answer')
        .map((answer) => ({
          text: answer.textContent.trim(),
          points: Number.parseInt(attribute(answer, 'count'), 10) || 0,
        }))
        .filter((answer) => answer.text !== ''),
    }))
    .filter(({ question, answers }) => question !== '' || answers.length > 0);
}

/** Rozpoznaje zapis po treści, chyba że mówi o nim nazwa pliku. */
export function readImport(text: string, forced?: Format): { format: Format; questions: FamiliadaBank } {
  const format = forced ?? (isXmlLike(text) ? 'XML' : isTextLike(text) ? 'tekstu' : 'JSON');
  if (format === 'XML') return { format, questions: parseXmlFamiliada(text) };
  if (format === 'tekstu') return { format, questions: parseTextFamiliada(text) };
  try {
    return { format, questions: parseFamiliadaQuestionsFromJsonString(text) };
  } catch (error) {
    if (forced) throw error;
    return readImport(text, text.includes('<question') && text.includes('<answer') ? 'XML' : 'tekstu');
  }
}
