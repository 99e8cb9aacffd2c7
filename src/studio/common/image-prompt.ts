export interface ImageOrder {
  question: string;
  type: string;
  hint: string;
  field: string;
}

const ASKS = /napis|tekst|wypisz|podpis|has[łl]o|tytu[łl]|literami|text|caption|lettering/i;
const REFUSES = /(?<!\p{L})(?:bez|no|nie\s+(?:r[óo]b|dawaj))\s+(?:napis|tekst|liter|s[łl][óo]w|text)/iu;
const QUOTED = /["'„“”«»‚‘’]([^"'„“”«»‚‘’]{1,120})["'„“”«»‚‘’]/;
const TRIGGER =
  /(?:(?:napis|tekst)(?:em|u)?|has[łl]o|(?:tytu[łl]|podpis)(?:em)?|wypisz|text|caption)(?=[\s:–-]|$)/i;
const CONNECTOR = /^\s*(?:o tre[śs]ci|z tre[śs]ci[ąa]|tre[śs]ci|brzmi[ąa]cy|[:–-])?/i;

/** Napis, który gospodarz chce zobaczyć na obrazku; pusty, gdy o żaden nie prosi. */
export function requestedImageText(note: string): string {
  if (!ASKS.test(note) || REFUSES.test(note)) return '';
  const trigger = TRIGGER.exec(note);
  const rest = trigger ? note.slice(trigger.index + trigger[0].length).replace(CONNECTOR, '') : '';
  return (QUOTED.exec(note)?.[1] ?? rest)
    .replace(/\s+/g, ' ')
    .replace(/[ .,;]+$/, '')
    .trim()
    .slice(0, 120);
}

const BAN =
  'No writing of any kind: no letters, words, captions, logos, watermarks, numerals, signs or interface elements.';

const textRule = (text: string) => [
  `The picture must show exactly this text: «${text}».`,
  'Spell it letter for letter, keeping its Polish letters (ą ć ę ł ń ó ś ź ż) and capitals, in large, legible lettering that suits the scene.',
  'No other writing, numbers, logos or watermarks may appear.',
];

function screenLines({ question, hint, field }: ImageOrder, text: string): string[] {
  const screen = field === 'welcome' ? 'welcome' : 'thank-you';
  return [
    `Create one landscape 16:9 background for the ${screen} screen of a party quiz shown on a large TV.`,
    text
      ? 'The text is the centrepiece; keep the rest calm enough to read it from afar.'
      : 'Keep the centre calm, a little darker and empty, because the program lays its own title over it; put the detail towards the edges.',
    'Style: festive, suited to weddings and parties, photographic or a finished illustration.',
    ...(text ? textRule(text) : [BAN]),
    question && `Subject only${text ? '' : ', never to be written on the picture'}: ${question}`,
    hint && `The host's note: ${hint}`,
  ];
}

function questionLines({ question, type, hint, field }: ImageOrder, text: string): string[] {
  const ban = `${BAN} No titles, scoreboards, speech bubbles, digits, tally marks or charts, and no number of objects equal to an answer.`;
  return [
    'Create one landscape 16:9 illustration for a party quiz shown on a TV.',
    'The question only chooses the main subject; nothing in the picture may give the answer away.',
    'Example: for "How many legs does a spider have?" show just the spider, its legs out of sight, with no numbers or labels.',
    ...(text ? textRule(text) : [ban]),
    'Never show the numeric or factual answer, only the mood and the subject.',
    'Style: festive, clean, photographic or a finished illustration, a plain background, no infographics.',
    type && `Question type (do not draw it): ${type}`,
    field === 'imageA' ? 'Show the mood of option A only, with no winner badge.' : '',
    field === 'imageB' ? 'Show the mood of option B only, different from A, with no winner badge.' : '',
    question ? `Topic only, never copied onto the picture: ${question}` : "Follow the host's note.",
    hint && `The host's note${text ? '' : ' (scene details only, still no text or digits)'}: ${hint}`,
  ];
}

export function buildImagePrompt(order: ImageOrder): string {
  const text = requestedImageText(order.hint);
  const isScreen = order.field === 'welcome' || order.field === 'thanks';
  const lines = (isScreen ? screenLines : questionLines)(order, text);
  const closing = text ? 'Return a single image.' : 'Return a single image, free of any lettering.';
  return [...lines, closing].filter(Boolean).join('\n');
}
