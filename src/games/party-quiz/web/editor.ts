/*
 * Puts together the Party Quiz editor page and draws it into the body. The editor, saving, golden
 * list, bank and upload parts are created once and share a single redraw, which renders the whole
 * page from their current state. Loading, pasting and saving run through the saving object, which
 * works on the same editor as the cards. Connection events only switch the banner about a lost
 * connection.
 */
import '../../../ui/web/client-diagnostics.ts';
import { html, render } from 'lit';
import { connect } from '../../../ui/web/connection.ts';
import { keepPageOnDrop } from '../../../ui/web/editor/file-drop.ts';
import { fold } from '../../../ui/web/editor/fold.ts';
import { addButtons, importButtons, nameField, pasteDialog } from '../../quiz/web/editor/parts/page-parts.ts';
import {
  createUploadTools,
  filesView,
  lostBanner,
  saveCommands,
} from '../../quiz/web/editor/parts/server-parts.ts';
import { createBankPanel } from './editor/bank.ts';
import { questionCards } from './editor/card-view.ts';
import { createGolden } from './editor/golden.ts';
import { ADD_BUTTONS, goldenFileHint, header, legend } from './editor/help.ts';
import { createPartyEditor } from './editor/party-editor.ts';
import { createPartySaving } from './editor/saving.ts';
import { listSettings, screenSettings } from './editor/settings.ts';

const connection = connect();
/**
 * redraw can be passed on here because function declarations are hoisted, but it reads golden,
 * bank, uploads and isLost. It must not run before these are initialised, or it would throw a
 * ReferenceError, so the parts may keep it but not call it while being created.
 */
const editor = createPartyEditor(redraw);
const saving = createPartySaving(editor, connection, redraw);
const golden = createGolden(connection, redraw);
const bank = createBankPanel(editor.cards, redraw);
const { photoLists, uploads } = createUploadTools(editor, redraw);
let isLost = false;

function redraw() {
  render(
    html`
      ${header}
      <aside>
        ${nameField(editor.form.filename, (filename) => editor.change({ filename }))}
        ${fold('📂 Pliki: wczytaj, importuj, usuń', html`${filesView(saving.files, saving)}${importButtons(saving)}`)}
        ${fold('⚙️ Lista boczna, punkty, powitanie i koniec', html`${listSettings(editor, golden)}${screenSettings(editor)}`)}
      </aside>
      <main>
        ${goldenFileHint(editor.isEditingPartyGoldenFile())}
        ${questionCards({ editor, golden, photoLists })}
        ${addButtons(editor.cards, ADD_BUTTONS)}
        ${bank()}${legend}${uploads()}
        <footer class="commands">${saveCommands(saving)}</footer>
      </main>
      ${pasteDialog(saving)}${editor.check.view()}${saving.files.dialogView()}${lostBanner(isLost)}`,
    document.body,
  );
}

function showLost(lost: boolean) {
  isLost = lost;
  redraw();
}

connection.onConnect(() => showLost(false));
connection.onLost(() => showLost(true));
keepPageOnDrop();
// The first draw comes last, when each part that redraw reads exists.
redraw();
