// The presentation editor's application: the document editor's interface, with what slides need in place of pages.
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import { startEditor } from '../../common/main/app/startEditor.ts';
import { ofPages } from '../../common/main/app/view/toolbar/panels.ts';
import { Comments } from '../../common/main/lib/controller/comments/Comments.ts';
import { ReviewChanges } from '../../common/main/lib/controller/review/ReviewChanges.ts';
import { TextCase } from '../../documenteditor/main/app/controller/TextCase.ts';
import '../../common/main/app/view/signaturePane.ts';
import { textEditor } from '../../documenteditor/main/app/textEditor.ts';
import { Design } from './app/controller/Design.ts';
import { Effects } from './app/controller/Effects.ts';
import { Footers } from './app/controller/Footers.ts';
import { Guides } from './app/controller/Guides.ts';
import { Slides } from './app/controller/Slides.ts';
import { loadEngine } from './app/engine.ts';
import { Notes } from './app/notes/Notes.ts';
import { shortcuts } from './app/shortcuts.ts';
import { Show } from './app/show/Show.ts';
import './app/view/slidePane.ts';
import { slidePanels } from './app/view/slidePanels.ts';
import { slideTexts } from './app/view/texts.ts';
import './resources/slides.css';

// The document editor's settings are spread first, so that entries below replace those of the same
// name. `parts` and `controllers` are spread once more inside, because a plain new object would
// drop the document editor's own. Spreading is shallow: lists such as `tabs` and `localeFolders`
// are replaced whole, not joined.
await startEditor<kwe_slides_api>({
  ...textEditor,
  application: 'PE',
  store: 'presentation',
  prefix: 'pe-',
  loadEngine,
  shortcuts,
  localeFolders: ['../../documenteditor/main/locale/', './locale/'],
  parts: {
    ...textEditor.parts,
    Slides,
    Design,
    Show,
    Notes,
    Guides,
    'Common.Controllers.Comments': Comments,
    'Common.Controllers.ReviewChanges': ReviewChanges,
  },
  controllers: { ...textEditor.controllers, Effects, Footers, TextCase },
  tabs: ['file', 'home', 'ins', 'draw', 'design', 'review', 'view'],
  toolbarPanels: slidePanels,
  leftOut: ofPages,
  // Must be called after the controllers are made: `Slides` has to exist and have its panel, since
  // the `!` only silences the type check.
  sidePanel: (application) => application.getController('Slides')!.panel.el,
  savedFormat: 'pptx',
  canStartOver: true,
  // A function, like the title below, so the text is looked up when it is asked for and not while
  // the module loads.
  pageIndexText: () => slideTexts.slideIndexText,
  titleText: () => slideTexts.titleText,
});
