// The presentation editor's application: the document editor's interface, with what slides need in place of pages.

import { useEngine } from '../../documenteditor/main/app/engine.ts';
import { useSetup } from '../../documenteditor/main/app/setup.ts';
import { Slides } from './app/controller/Slides.ts';
import { loadEngine } from './app/engine.ts';
import { Notes } from './app/notes/Notes.ts';
import { Show } from './app/show/Show.ts';
import { slidePanels } from './app/view/slidePanels.ts';
import { slideTexts } from './app/view/texts.ts';

useEngine(loadEngine);
useSetup({
  localeFolders: ['../../documenteditor/main/locale/', './locale/'],
  tabs: ['file', 'home', 'ins', 'view'],
  toolbarPanels: slidePanels,
  controllers: { Slides, Show, Notes },
  sidePanel: (application) => application.getController('Slides')!.panel.el,
  savedFormat: 'pptx',
  canStartOver: true,
  pageIndexText: () => slideTexts.slideIndexText,
  titleText: () => slideTexts.titleText,
});
await import('../../documenteditor/main/start.ts');
