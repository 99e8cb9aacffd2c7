import { html, type TemplateResult } from 'lit';
import { counted, countedPhotos, countedShips } from '../../../core/common/polish.ts';
import { listOf, recordsOf, textOf } from '../../../core/common/read.ts';
import { type ShipAim, WYBORCZY_MUSIC } from '../../../ui/common/question-cards.ts';
import { keptShips, readBoardSize } from '../../../ui/common/ships-board.ts';
import { textField } from '../../../ui/web/editor/fields.ts';
import { fileButton } from '../../../ui/web/editor/file-drop.ts';
import { type Board, type BoardWording, shipsBoard } from '../../../ui/web/editor/ships-board.ts';
import { labelOf } from '../../common/pictures.ts';
import type { Question } from '../../common/questions.ts';
import { redraw, state } from '../state.ts';
import { thumbnail } from './answers.ts';
import { action, fact, numberField, writeTo } from './controls.ts';
import { mediaRow, uploadToCard } from './media.ts';

/** Pytania, których AI nie układa: statki i dwie gry na zdjęcia. */

/** Jeden wybór masztów na całą stronę; podgląd i komunikat należą do ostatnio dotkniętej karty. */
let shipsPick: { card?: Question; aim: ShipAim } = { aim: { size: 0, vertical: true } };

const direction = (vertical: boolean) => (vertical ? 'pionowo' : 'poziomo');

const WORDING: BoardWording = {
  board: (size) => `${size}×${size}`,
  ship: (size) => counted(size, 'maszt', 'maszty', 'masztów'),
  turn: (vertical) => `Obrót: ${direction(vertical)}`,
  aim: ({ size, vertical }) =>
    size
      ? `${size}-masztowiec, ${direction(vertical)} — kliknij planszę.`
      : 'Wybierz maszty i kliknij planszę. Statki tylko ręcznie — AI ich nie układa.',
  refused: 'Tu się nie mieści.',
};

export function shipsEditorHtml(question: Question, place: number): TemplateResult {
  const boardSize = readBoardSize(question.boardSize);
  const ships = keptShips(question.ships, boardSize);
  const perHit = question.pointsPerHit || 5;
  if (!state.editing)
    return fact(
      `Plansza ${boardSize}×${boardSize}`,
      `${countedShips(ships.length)} · ${perHit} pkt/trafienie`,
    );

  const { size, vertical } = shipsPick.aim;
  function change({ aim = shipsPick.aim, ...fields }: Partial<Board>) {
    shipsPick = { card: question, aim: fields.boardSize ? { ...aim, size: 0 } : aim };
    Object.assign(question, fields);
    redraw();
  }
  const aim = shipsPick.card === question ? shipsPick.aim : { size, vertical };
  const tools = action('Cofnij', () => Object.assign(question, { ships: ships.slice(0, -1) }));
  return html`
    <label class="inline">
      ${numberField({ label: 'pkt za trafienie', value: perHit, input: writeTo(question, 'pointsPerHit') })}
      pkt za trafienie
    </label>
    ${shipsBoard({ key: String(place), boardSize, ships, aim }, change, { title: '⚓ Statki', wording: WORDING, tools })}`;
}

function photoList(question: Question, field: 'desc' | 'label', placeholder: string) {
  const photos = recordsOf(question.photos);
  const keep = (kept: readonly unknown[]) => Object.assign(question, { photos: kept });
  async function take(files: File[]) {
    for (const file of files) {
      // Reszta zdjęć z porzuconego zestawu kazałaby pytać o następny.
      if (!state.questions.includes(question)) return;
      const append = ({ path }: { path: string }) =>
        keep([...listOf(question.photos), { url: path, [field]: labelOf(file) }]);
      await uploadToCard(file, 'image', append, 'Błąd uploadu zdjęcia.');
    }
  }
  const rows = photos.map((photo) => {
    const value = textOf(photo[field] ?? photo.desc ?? photo.label);
    return html`
      <div class="row">
        ${thumbnail(photo.url)}
        ${textField({ className: '', value, placeholder, input: writeTo(photo, field) })}
        ${action('×', () => keep(photos.filter((other) => other !== photo)), 'Usuń zdjęcie')}
      </div>`;
  });
  return html`
    <div class="rows">${rows}</div>
    ${fileButton({ label: '+ Zdjęcia', accept: 'image/*', several: true, take })}`;
}

export function championHtml(question: Question): TemplateResult {
  if (!state.editing)
    return fact('Champion', `${countedPhotos(listOf(question.photos).length)} (4 / 8 / 16)`);
  return html`
    <p class="help">Ręcznie: 4, 8 albo 16 zdjęć. AI tego nie wstawia.</p>
    ${photoList(question, 'desc', 'opis')}`;
}

export function wyborczyHtml(question: Question): TemplateResult {
  if (!state.editing) {
    return fact(
      'Wyborczy · oceny 1–10',
      `${countedPhotos(listOf(question.photos).length)} · ${question.time || 15} s na zdjęcie`,
    );
  }
  return html`
    <p class="help">
      Bez punktów: goście dają każdemu zdjęciu od 1 do 10 gwiazdek, na końcu ranking. Zdjęcia dodajesz ręcznie.
    </p>
    ${photoList(question, 'label', 'podpis (np. imię)')}
    ${mediaRow(question, 'bgMusic', 'Muzyka w tle', WYBORCZY_MUSIC)}`;
}
