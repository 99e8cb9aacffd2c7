import { render } from 'lit';
import '../../../ui/web/admin-key.ts';
import { editorPage } from './editor-page.ts';
import { createPresentationEditor } from './presentation-editor.ts';

const editor = createPresentationEditor(draw);

function draw() {
  render(editorPage(editor), document.body);
}

draw();
void editor.refreshPresetList();
