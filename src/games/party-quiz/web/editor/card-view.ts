/*
 * Draws the question cards of the Party editor. Each card gets a frame with its number, warning
 * mark and star, and a body chosen by its kind and type. Edits go back as patches through
 * cards.change under the card's key.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { guard } from 'lit/directives/guard.js';
import { repeat } from 'lit/directives/repeat.js';
import type { Card } from '../../../../ui/common/question-cards.ts';
import { cardFrame } from '../../../../ui/web/editor/card-frame.ts';
import type { Cards } from '../../../../ui/web/editor/cards.ts';
import { answersSection, estimation } from '../../../quiz/web/editor/parts/answers.ts';
import { mediaSection } from '../../../quiz/web/editor/parts/media-field.ts';
import { noQuestions } from '../../../quiz/web/editor/parts/page-parts.ts';
import type { PhotoLists } from '../../../quiz/web/editor/parts/photo-lists.ts';
import { photoSection } from '../../../quiz/web/editor/parts/photo-section.ts';
import type { Golden } from './golden.ts';
import { letterHelp, openHelp } from './help.ts';
import type { PartyEditor } from './party-editor.ts';
import { familiadaSection, fastListSection, pointsField } from './party-rows.ts';

export interface CardsPlace {
  editor: PartyEditor;
  golden: Golden;
  photoLists: PhotoLists;
}

export function questionCards({ editor, golden, photoLists }: CardsPlace): TemplateResult {
  const { cards, check, media } = editor;
  // While the golden file itself is being edited, cards have no star for adding them to it.
  const hasStars = !editor.isEditingPartyGoldenFile();

  // Kinds with photoText have a section of their own and skip the points, media and answers.
  function body(card: Card) {
    if (card.kind.photoText) return photoSection(card, cards, photoLists);
    return html`
      ${pointsField(card, (patch) => cards.change(card.key, patch))}
      ${mediaSection(card, cards, media)}
      <div class="answers-area">${answers(card, cards)}</div>`;
  }

  function cardView(card: Card, index: number) {
    // guard compares these values one by one by identity and reuses the old drawing when none
    // differs. A card or golden list changed in place would therefore not show, so a changed one
    // has to be a new object. Anything else the card view comes to depend on must be added to the
    // array; index is there because moving a card changes its number.
    const flagged = index === check.flagged;
    // Każda litera rysuje tylko swoją kartę.
    return guard([card, index, flagged, hasStars, golden.list], () => {
      const tools = hasStars ? golden.star(card) : nothing;
      return cardFrame(card, cards, { number: index + 1, flagged, tools }, body(card));
    });
  }

  // Keyed by card, so when the order changes the DOM elements move with their cards instead of
  // being refilled with another card's content.
  return html`
    <div id="questions-container">${repeat(cards.list, ({ key }) => key, cardView)}</div>
    ${cards.list.length === 0 ? noQuestions : nothing}`;
}

function answers(card: Card, cards: Cards) {
  const change = (patch: Partial<Card>) => cards.change(card.key, patch);
  // LETTER and OPEN have no answers to edit and show help text instead. Types not named here get
  // the general answers section.
  switch (card.type) {
    case 'FAST_LIST':
      return fastListSection(card, change);
    case 'FAMILIADA':
      return familiadaSection(card, change);
    case 'LETTER':
      return letterHelp;
    case 'OPEN':
      return openHelp;
    case 'ESTIMATION':
      return estimation(card, cards, 'gracz odpowiada na głos');
    default:
      return answersSection(card, cards);
  }
}
