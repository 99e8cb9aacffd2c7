/*
 * Puts the question sets of three games behind one interface, so library code can list, open,
 * name, build and announce a set without knowing whose it is. createShelves returns one adapter
 * per mode, and each leaves listing and reading to its game's own file code. For a save, nameFor
 * settles the file name and content builds the value to store; announce then covers what has to be
 * refreshed afterwards.
 */
import { listOf, readRecord, textOf, type UnknownRecord } from '../../core/common/read.ts';
import type { Frame } from '../../core/server/room.ts';
import { createNamedSets, type NamedSets } from '../../core/server/storage/named-sets.ts';
import type { Familiada } from '../../games/familiada/server/familiada.ts';
import {
  ensurePartySideListFilename,
  stripPartySideListFilename,
} from '../../games/party-quiz/common/party-file.ts';
import type { PartyQuiz } from '../../games/party-quiz/server/party-quiz.ts';
import type { Quiz } from '../../games/quiz/server/quiz.ts';
import type { Mode } from '../common/questions.ts';
import { partyFileFields, quizFileFields } from '../common/set-file.ts';

/** Zestawy jednej gry, tak jak potrzebuje ich biblioteka Studia. */
export interface Shelf {
  sets: NamedSets;
  list(): string[];
  open(name: string, stored: unknown): object;
  /** Nazwa, pod którą ten zapis musi leżeć. */
  nameFor(name: string, request: UnknownRecord): string;
  content(questions: unknown[], old: UnknownRecord, request: UnknownRecord, name: string): unknown;
  announce(): void;
}

export interface Games {
  quiz: Quiz;
  familiada: Familiada;
  party: PartyQuiz;
}

export function createShelves(frame: Frame, { quiz, familiada, party }: Games): Record<Mode, Shelf> {
  const { io } = frame;
  return {
    quiz: {
      sets: createNamedSets(frame, { folder: 'quizzes', mirror: 'quizzes' }),
      list: quiz.files.list,
      open(name) {
        const { questions, options, thanksScreen } = quiz.files.load(name);
        return { questions, quizMeta: { ...options, thanksScreen }, defaultPoints: 100 };
      },
      nameFor: (name) => name,
      // questions comes after the spread, so the new list wins over a questions key among the
      // other fields.
      content: (questions, old, request) => ({ ...quizFileFields(old, request), questions }),
      announce: () => io.emit('files_list', quiz.files.list()),
    },

    party: {
      sets: party.files.sets,
      list: party.files.getPartyQuizEditorFiles,
      open(name, stored) {
        const { questions, options, meta } = party.files.loadPartyQuestions(name);
        const partyMeta = {
          welcome: meta.welcome ?? null,
          thanksScreen: meta.thanksScreen ?? null,
          partySideList: meta.partySideList === true,
          sideListLabel: textOf(meta.sideListLabel),
        };
        // partyMeta is sent when the stored value reads as a record or the side list flag is set.
        // Otherwise the key is absent altogether, since spreading false adds nothing.
        const hasMeta = readRecord(stored) !== undefined || partyMeta.partySideList;
        return {
          questions,
          quizMeta: options,
          defaultPoints: meta.defaultPoints ?? 10,
          ...(hasMeta && { partyMeta }),
        };
      },
      nameFor(name, request) {
        const meta = readRecord(request.partyMeta) ?? {};
        // The key's presence is tested, not its truth. A request without partySideList leaves the
        // name alone, true turns Para into a name with the SL prefix, and false takes that prefix
        // off.
        if (!('partySideList' in meta)) return name;
        return meta.partySideList ? ensurePartySideListFilename(name) : stripPartySideListFilename(name);
      },
      content: (questions, old, request, name) => ({
        ...partyFileFields(old, request, stripPartySideListFilename(name)),
        questions,
      }),
      // A save can turn a set into a side list or back, so the side lists are read again from disk
      // as well.
      announce() {
        io.emit('party_editor_files_list', party.files.getPartyQuizEditorFiles());
        party.files.refreshPartySideListsFromDisk();
      },
    },

    familiada: {
      sets: familiada.banks.sets,
      list: familiada.banks.getFamiliadaFiles,
      open: (name) => ({ questions: listOf(familiada.banks.read(name)) }),
      nameFor: (name) => name,
      // A Familiada set is the bare question array, so there is nowhere to keep fields from old or
      // request.
      content: (questions) => questions,
      announce() {},
    },
  };
}
