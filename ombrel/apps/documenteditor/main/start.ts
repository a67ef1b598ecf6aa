// The document editor's application.

import { mainTexts } from './app/controller/main/texts.ts';
import { Navigation } from './app/controller/Navigation.ts';
import { PageTools } from './app/controller/PageTools.ts';
import { loadEngine } from './app/engine.ts';
import { shortcuts } from './app/shortcuts.ts';
import { startEditor } from './app/startEditor.ts';
import { textEditor } from './app/textEditor.ts';

await startEditor({
  ...textEditor,
  application: 'DE',
  store: 'text',
  prefix: 'de-',
  loadEngine,
  shortcuts,
  localeFolders: ['./locale/'],
  parts: { ...textEditor.parts, Navigation, PageTools },
  savedFormat: 'docx',
  titleText: () => mainTexts.defaultTitleText,
  canReview: true,
});
