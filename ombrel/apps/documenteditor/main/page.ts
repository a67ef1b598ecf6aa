// The page of the text editor. One that has started before anybody knows what document comes runs what all editors begin
// with, and then becomes the editor that the document needs.
import { loadFontFiles } from '#pravik/common/api/fontFilesOfPage.ts';
import type { UndecidedFrame } from '../../api/documents/DocEditor.ts';
import '../../common/main/app/startEditor.ts';

const editors = {
  word: { name: 'document', start: () => import('./start.ts') },
  cell: { name: 'spreadsheet', start: () => import('../../spreadsheeteditor/main/start.ts') },
  slide: { name: 'presentation', start: () => import('../../presentationeditor/main/start.ts') },
};

/** The frame around this page; none where a page of another origin has made it. */
const { decision } = (window.frameElement ?? {}) as Partial<UndecidedFrame>;
let type: keyof typeof editors = 'word';
if (decision) {
  window.applicationStarted();
  // Whoever needs them hears of a failure.
  for (const part of [import('#pravik/common/index.ts'), import('#pravik/word/index.ts'), loadFontFiles()])
    part.catch(() => undefined);
  const { address, ...decided } = await decision;
  ({ type } = decided);
  // Whatever is named from the page's address, or loads the page again, finds the right editor.
  if (address !== location.href) history.replaceState(null, '', address);
  document.body.dataset['editorType'] = editors[type].name;
}
await editors[type].start();
