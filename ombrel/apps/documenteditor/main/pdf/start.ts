// The document editor's application for PDF files.
import type { kwe_pdf_api } from '#pravik/pdf/api/kwe_pdf_api.ts';
import { shortcuts } from '../../../common/main/app/shortcuts.ts';
import { startEditor } from '../../../common/main/app/startEditor.ts';
import { Filling } from '../app/controller/Filling.ts';
import { textEditor } from '../app/textEditor.ts';
import { loadEngine } from './engine.ts';
import { PdfPages } from './PdfPages.ts';
import { pdfLeftOut, pdfPanels } from './panels.ts';
import { pdfTexts } from './texts.ts';

// The order of the keys counts: what follows the spread of textEditor replaces its values. That is
// why parts and controllers are spread once more before their additions; without that, the shared
// ones would be lost.
await startEditor<kwe_pdf_api>({
  ...textEditor,
  parts: { ...textEditor.parts, Filling },
  controllers: { ...textEditor.controllers, PdfPages },
  application: 'PDFE',
  store: 'pdf',
  prefix: 'pdfe-',
  loadEngine,
  shortcuts,
  localeFolders: ['./locale/'],
  tabs: ['file', 'home', 'ins', 'draw'],
  // Given as functions, this caption and the title below are read when they are asked for, not
  // while this module is set up.
  moreTabs: () => [{ action: 'pages', caption: pdfTexts.textTabPages, dataHintTitle: 'P' }],
  toolbarPanels: pdfPanels,
  leftOut: pdfLeftOut,
  savedFormat: 'pdf',
  titleText: () => pdfTexts.titleText,
});
