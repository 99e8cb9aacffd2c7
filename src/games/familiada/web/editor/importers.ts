/*
 * Brings questions into the editor from pasted text, a chosen file or a dropped file. The three
 * entry points each describe their input as a `Source` and pass it to `importText`, which reads
 * it, offers the questions to the host through `take` and shows the outcome in the status line.
 * The returned `buttons` and `dialog` templates have to be placed on the page by the host, since
 * the handlers look up their elements by id.
 */
import { html } from 'lit';
import { withoutBom } from '../../../../core/common/json.ts';
import { countedQuestions } from '../../../../core/common/polish.ts';
import { textOfFile } from '../../../../core/common/text-file.ts';
import { byId } from '../../../../ui/web/dom.ts';
import { dropFiles, fileButton } from '../../../../ui/web/editor/file-drop.ts';
import { importPackage } from '../../../../ui/web/editor/packages.ts';
import { showEditorStatus as showStatus } from '../../../../ui/web/editor/status.ts';
import type { FamiliadaBank } from '../../common/bank.ts';
import { type Format, readImport } from './formats.ts';

const NOTHING_FOUND = 'Nie znaleziono żadnego pytania. Lista została bez zmian.';

const isPackage = ({ name }: File) => /\.zip$/i.test(name);
/**
 * "Zupy-pakiet.zip" becomes "Zupy". One extension is removed, so "a.json.xml" becomes "a.json".
 */
const titleOf = ({ name }: File) => name.replace(/(-pakiet)?\.(json|xml|txt|zip)$/i, '');
/** Studio daje zestaw na drugi komputer jako pakiet ZIP. */
const bankText = async (file: File) =>
  isPackage(file) ? JSON.stringify(await importPackage(file)) : textOfFile(file);
/**
 * The MIME type also counts, so an XML file without the .xml ending is still recognised.
 */
const isXmlFile = ({ name, type }: File) => /\.xml$/i.test(name) || /^(text|application)\/xml$/.test(type);

/** Pytania z wklejonego tekstu albo z pliku; `take` zastępuje nimi listę główną, jeśli gospodarz się zgodzi. */
export function createImporters(take: (questions: FamiliadaBank, name?: string) => Promise<boolean>) {
  // Looked up on each call, because the dialog does not exist until the host has rendered the
  // template returned below.
  const pasteWindow = () => byId<HTMLDialogElement>('paste-window');
  const pasteArea = () => byId<HTMLTextAreaElement>('pasteArea');

  interface Source {
    /**
     * May be a promise. `importText` awaits it inside its `try`, so a file that cannot be read is
     * reported with the `failed` prefix like a parsing error.
     */
    text: string | Promise<string>;
    name?: string;
    forced?: Format;
    done(count: number, format: Format): string;
    failed: string;
  }

  // Returns true when questions were found, even if the host then refused them, and false when
  // nothing was found or something threw. The paste window relies on this: it closes after a
  // refusal but stays open, with the text still in it, after an error.
  async function importText({ text, name, forced, done, failed }: Source): Promise<boolean> {
    try {
      const { questions, format } = readImport(withoutBom(await text), forced);
      // Checked before `take`, so an import without questions cannot wipe the main list.
      if (questions.length === 0) {
        showStatus(NOTHING_FOUND, 'error');
        return false;
      }
      // The success message waits for the host's consent; a refusal shows no message from here.
      if (await take(questions, name)) showStatus(done(questions.length, format), 'success');
      return true;
    } catch (error) {
      showStatus(`${failed}: ${(error as Error).message}`, 'error');
      return false;
    }
  }

  function openPasteModal() {
    pasteArea().value = '';
    pasteWindow().showModal();
  }

  async function loadFromPaste() {
    const text = pasteArea().value.trim();
    if (text === '') return showStatus('Wklej treść JSON lub XML', 'error');
    const done: Source['done'] = (count, format) => `Wczytano ${countedQuestions(count)} z ${format}`;
    if (await importText({ text, done, failed: 'Błąd XML' })) pasteWindow().close();
  }

  // No format is forced, so the content decides and JSON that fails to parse gets a second try as
  // XML or text.
  async function loadFromFile([file]: File[]) {
    if (!file) return;
    await importText({
      text: bankText(file),
      name: titleOf(file),
      done: (count, format) => `Wczytano ${countedQuestions(count)} z pliku (${format})`,
      failed: 'Błąd pliku',
    });
  }

  async function handleDroppedFile([file]: File[]) {
    if (!file) return;
    // The XML test comes first because it can accept a file by its type alone, whatever its name.
    if (!isXmlFile(file) && !/\.(json|txt|zip)$/i.test(file.name))
      return showStatus('Upuść plik XML lub JSON (.xml, .json)', 'error');
    // XML, .json and .zip files force their format, so a broken one reports its own error instead
    // of being tried as something else. A package counts as JSON because `bankText` has already
    // turned it into a JSON string. A .txt file is recognised by content.
    await importText({
      text: bankText(file),
      name: titleOf(file),
      forced: isXmlFile(file) ? 'XML' : /\.(json|zip)$/i.test(file.name) ? 'JSON' : undefined,
      done: (count, format) => `Zaimportowano ${countedQuestions(count)} z ${format}`,
      failed: 'Błąd',
    });
  }

  const zone = dropFiles('*', handleDroppedFile);

  return {
    buttons: html`
      <h2>Szybkie akcje:</h2>
      <div class="quick">
        <button type="button" class="button wide" @click=${openPasteModal}>📋 Wklej JSON</button>
        ${fileButton({ label: '📂 Z dysku (JSON)', accept: '.json,.zip', take: loadFromFile })}
        ${fileButton({ id: 'any-file', label: '📄 Importuj XML', accept: '.xml,.json,.txt,.zip', take: handleDroppedFile })}
      </div>
      <button type="button" class="drop-zone" @click=${() => byId('any-file').click()}
        @dragover=${zone.over} @dragleave=${zone.leave} @drop=${zone.drop}>
        <b>📥 Przeciągnij plik XML, JSON lub TXT tutaj</b> lub kliknij, aby wybrać plik
      </button>`,
    dialog: html`
      <dialog id="paste-window">
        <h2>Wklej JSON, XML lub tekst</h2>
        <p>
          Wklej treść: JSON, XML lub tekst. Obsługiwane formaty:<br>
          • Pytanie 1: ... / Odpowiedź - 40<br>
          • Pytanie? + lista odpowiedzi (każda w nowej linii)
        </p>
        <textarea id="pasteArea" rows="12" aria-label="Treść do wczytania"></textarea>
        <div class="dialog-buttons">
          <button type="button" class="button" @click=${() => pasteWindow().close()}>Anuluj</button>
          <button type="button" class="button main" @click=${loadFromPaste}>Załaduj</button>
        </div>
      </dialog>`,
  };
}
