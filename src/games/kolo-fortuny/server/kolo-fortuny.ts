/*
 * Holds the prize wheel's state on the server: the banks, the chosen bank and the phase, which
 * goes from idle to spin to result and back. A spin is decided here in full and announced at once;
 * a timer later publishes the result. Bank changes arrive by HTTP or socket, and their file writes
 * go through one queue, so two of them never run together. Pages learn of changes through
 * kolo_state, which carries the whole state.
 */
import { join } from 'node:path';
import { type Request, Router } from 'express';
import { readBasis } from '../../../core/common/file-marks.ts';
import { readList, readRecord, textOf } from '../../../core/common/read.ts';
import { createQueue } from '../../../core/server/in-turn.ts';
import { answering, Refusal } from '../../../core/server/refusal.ts';
import type { Frame, Room } from '../../../core/server/room.ts';
import {
  amendDocument,
  answerSave,
  holdDocument,
  markInUse,
  markOfFile,
  saveDocument,
  saveInUse,
  tellMark,
  withTrip,
} from '../../../core/server/storage/documents.ts';
import { readJson } from '../../../core/server/storage/json-file.ts';
import type { KoloField } from '../../../ui/common/kolo-field.ts';
import {
  BANKS_ADDRESS,
  filledFields,
  type KoloBank,
  type KoloBanks,
  type KoloPayload,
  type KoloPhase,
  planSpin,
  readBanks,
} from '../common/wheel.ts';

const FIRST_BANK = 'oczepiny';
const EFFECTS = 6;
/** Wynik ma przyjść, gdy telewizor już zatrzymał koło. */
const SETTLING_MS = 40;

const toFile = (stored: KoloBanks) => JSON.stringify(stored, null, 2);

/**
 * The own file counts only if it has at least one usable bank. Otherwise the built-in banks are
 * taken together with the default choice, and the own bankId is ignored.
 */
function loadKoloBanks(ownFile: string, builtInFile: string): KoloBanks {
  const own = readJson(ownFile, readRecord);
  const banks = readBanks(own?.banks);
  if (banks.length > 0) return { banks, bankId: textOf(own?.bankId) || FIRST_BANK };
  return { banks: readBanks(readJson(builtInFile, readRecord)?.banks), bankId: FIRST_BANK };
}

export function createKoloFortuny({ io, places, onClose }: Frame): Room {
  const file = join(places.dataDir, 'kolo-banks.json');
  let { banks: koloBanks, bankId: koloBankId } = loadKoloBanks(
    file,
    join(places.publicDir, 'kolo-fortuny', 'banks-default.json'),
  );
  holdDocument(file);
  let koloPhase: KoloPhase = 'idle';
  let koloRotation = 0;
  let koloResult: KoloField | null = null;
  // Fields of the wheel as it was spun, null when idle. Saves put new arrays into the banks
  // instead of changing this one, so the wheel on screen keeps its prizes.
  let spunFields: KoloField[] | null = null;
  let koloEffect = 0;
  let koloSpinTimer: NodeJS.Timeout | undefined;
  onClose(() => clearTimeout(koloSpinTimer));

  const bankWith = (wanted: unknown) => koloBanks.find(({ id }) => id === wanted);
  // An unknown id falls back to the first bank, and an empty list to a blank bank, so callers need
  // no check for a missing one.
  const koloBank = () => bankWith(koloBankId) ?? koloBanks[0] ?? { id: '', title: '', fields: [] };
  const stored = (): KoloBanks => ({ banks: koloBanks, bankId: koloBankId });

  const koloPayload = (): KoloPayload => ({
    bankId: koloBank().id,
    title: koloBank().title,
    banks: koloBanks.map(({ id, title }) => ({ id, title })),
    fields: koloBank().fields,
    wheel: spunFields ?? koloBank().fields,
    phase: koloPhase,
    rotation: koloRotation,
    field: koloResult,
    effect: koloEffect,
    mark: markInUse(file),
  });

  function rest() {
    koloPhase = 'idle';
    koloResult = null;
    spunFields = null;
    io.emit('kolo_state', koloPayload());
  }

  /** Koła, które się kręci, zmiana banków nie zatrzymuje, a zapis nie zdejmuje też nagrody, którą sala ogląda. */
  function showBanks(stays = koloPhase === 'spin') {
    if (stays) io.emit('kolo_state', koloPayload());
    else rest();
  }

  /** Każdy zapis zaczyna od tego, co zostawił poprzedni. */
  const inTurn = createQueue(1);

  // change runs inside the queue, so it starts from the banks the previous save left. Memory is
  // updated in the callback given to saveInUse, not before the write is attempted.
  const saveBanks = (change: () => KoloBank[], chosen?: string) =>
    inTurn(async () => {
      const banks = change();
      await saveInUse(file, toFile({ banks, bankId: chosen ?? koloBankId }), () => {
        koloBanks = banks;
        koloBankId = chosen ?? koloBankId;
        // Any phase but idle keeps the state, so saving prizes while a result is shown does not
        // clear it.
        showBanks(koloPhase !== 'idle');
      });
    });

  function spin(velocity: unknown, typed: unknown, sent: unknown) {
    if (koloPhase !== 'idle') return;
    const isTyped = readList(typed) !== undefined;
    // Typed prizes go into the bank in memory before the draw, so the wheel lands on what the
    // panel shows; the file is written later.
    if (isTyped) koloBank().fields = filledFields(typed);
    const { fields } = koloBank();
    const { index, target, duration } = planSpin(koloRotation, fields.length, velocity);
    const field = fields[index];
    // An empty bank ends here, before the phase or the effect has changed.
    if (!field) return;
    koloPhase = 'spin';
    koloEffect = (koloEffect + 1) % EFFECTS;
    // The winner is known from the start of the spin, while koloRotation keeps its old value until
    // the timer fires. A page joining in between can still tell where the wheel set off.
    koloResult = field;
    spunFields = fields;
    io.emit('kolo_spin', { from: koloRotation, target, duration, fields, field, effect: koloEffect });
    // A swipe of velocity 1 takes 4440 ms, so the result comes after 4480 ms.
    koloSpinTimer = setTimeout(() => {
      koloRotation = target;
      koloPhase = 'result';
      io.emit('kolo_state', koloPayload());
    }, duration + SETTLING_MS);
    if (!isTyped) return;
    const basis = readBasis(sent);
    const save = (from = basis) => withTrip({ basis: from }, () => saveDocument(file, toFile(stored())));
    // Koło już się kręci, więc zamiast pytać, cudzy zapis idzie do Kosza, a następny z tego panelu nie jest cudzy.
    const replace = () =>
      save(basis && { ...basis, mark: markOfFile(file), opened: basis.mark, replaces: true });
    return inTurn(() => save().catch(replace));
  }

  const routes = Router();
  routes.get(BANKS_ADDRESS, (_request, response) => {
    tellMark(file);
    response.json(stored());
  });
  async function putBanks({ body }: Request) {
    const { banks, bankId } = readRecord(body) ?? {};
    if (!readList(banks)) throw new Refusal(400, 'banks');
    const next = readBanks(banks);
    // A requested bankId is used only if it is among the uploaded banks; otherwise the current
    // choice stays.
    await saveBanks(() => next, next.find(({ id }) => id === bankId)?.id);
    return { ok: true };
  }
  routes.put(BANKS_ADDRESS, answering(putBanks));

  return {
    routes,
    views: [{ mode: 'kolo', greet: ({ socket }) => socket.emit('kolo_state', koloPayload()) }],
    events({ onHost, onMove }) {
      onHost('kolo_select_bank', ({ bankId }) => {
        const bank = bankWith(bankId);
        if (!bank) return;
        koloBankId = bank.id;
        // A new bank starts from angle 0, but a turning wheel keeps the angle it started from.
        if (koloPhase !== 'spin') koloRotation = 0;
        showBanks();
        return inTurn(() => amendDocument(file, toFile(stored())));
      });
      onHost('kolo_save_fields', ({ fields, bankId, basis }) => {
        if (!readList(fields)) return;
        // The bank is settled when the message arrives, so choosing another one while the save
        // waits in the queue does not redirect it.
        const { id } = bankWith(bankId) ?? koloBank();
        const withFields = () =>
          koloBanks.map((bank) => (bank.id === id ? { ...bank, fields: filledFields(fields) } : bank));
        return answerSave(basis, 'nagród', () => saveBanks(withFields));
      });
      onMove('kolo_spin', ({ velocity, fields, basis }) => spin(velocity, fields, basis));
      onMove('kolo_next', () => {
        // Ignored unless a result is showing, so it cannot cut a spin short.
        if (koloPhase === 'result') rest();
      });
    },
  };
}
