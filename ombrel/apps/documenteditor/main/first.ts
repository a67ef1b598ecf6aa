// The page of an editor that starts before anybody knows what document comes. It runs what all editors begin with, and then
// becomes the editor that the document needs.
import { loadFontFiles } from '#pravik/common/api/fontFilesOfPage.ts';
import type { EditorFrame } from '../../api/documents/DocEditor.ts';
import '../../common/main/app/startEditor.ts';

const editors = {
  word: { name: 'document', start: () => import('./start.ts') },
  cell: { name: 'spreadsheet', start: () => import('../../spreadsheeteditor/main/start.ts') },
  slide: { name: 'presentation', start: () => import('../../presentationeditor/main/start.ts') },
};

window.applicationStarted();
// Whoever needs them hears of a failure.
for (const part of [import('#pravik/common/index.ts'), import('#pravik/word/index.ts'), loadFontFiles()])
  part.catch(() => undefined);
const { type, address } = await (window.frameElement as EditorFrame).decision!;
// Whatever is named from the page's address, or loads the page again, finds the right editor.
history.replaceState(null, '', address);
document.body.dataset['editorType'] = editors[type].name;
await editors[type].start();
