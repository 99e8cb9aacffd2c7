import { nothing } from 'lit';
import { commandDeck } from '../../../../ui/web/command-deck.ts';
import type { Gate } from './gate.ts';
import type { Remote } from './remote.ts';
import { LOAD_FILE } from './setup.ts';

/** Złote pole między pytaniami. Pytanie na telewizorze i rozwinięty wiersz mają własne. */
export function nextStep({ state, live, send, loadFile }: Remote, gate: Gate): unknown {
  const { chosenFile, currentFile, quiz, server, openPartyListIdx, activePartySideListIdx } = state;
  const openRow = openPartyListIdx === undefined ? undefined : quiz.questions[openPartyListIdx];
  if (live() || openRow || activePartySideListIdx !== undefined) return nothing;
  const only = (label: string, press: () => void) => commandDeck(label, [{ key: label, label, press }]);
  const index = quiz.questions.findIndex((_, place) => !server.askedIndices.includes(place));
  // Serwer po restarcie nie ma już pliku, z którego ten panel ma pytania.
  const isLoaded = currentFile === server.activeFile;
  if (index < 0 || !isLoaded || (chosenFile && chosenFile !== currentFile)) return only(LOAD_FILE, loadFile);
  return only(`▶ Pytanie ${index + 1}`, () =>
    gate.requestPartyNavigate(() => send('party_run_question', index)),
  );
}
