// The document editor's application.

import { mainTexts } from '../../common/main/app/controller/main/texts.ts';
import { shortcuts } from '../../common/main/app/shortcuts.ts';
import { startEditor } from '../../common/main/app/startEditor.ts';
import { Controls } from '../../common/main/lib/controller/Controls.ts';
import { Comments } from '../../common/main/lib/controller/comments/Comments.ts';
import { ReviewChanges } from '../../common/main/lib/controller/review/ReviewChanges.ts';
import { DocProtection } from './app/controller/DocProtection.ts';
import { Filling } from './app/controller/Filling.ts';
import { Forms } from './app/controller/Forms.ts';
import { Headers } from './app/controller/Headers.ts';
import { MailMerge } from './app/controller/MailMerge.ts';
import { Navigation } from './app/controller/Navigation.ts';
import { PageTools } from './app/controller/PageTools.ts';
import { Reading } from './app/controller/Reading.ts';
import { References } from './app/controller/References.ts';
import { Sections } from './app/controller/Sections.ts';
import { Styles } from './app/controller/Styles.ts';
import { TextCase } from './app/controller/TextCase.ts';
import { TextTools } from './app/controller/TextTools.ts';
import { loadEngine, type TextEditorApi } from './app/engine.ts';
import { textEditor } from './app/textEditor.ts';
import '../../common/main/app/view/signaturePane.ts';

await startEditor<TextEditorApi>({
  ...textEditor,
  controllers: {
    ...textEditor.controllers,
    References,
    Headers,
    Sections,
    Styles,
    TextCase,
    TextTools,
    MailMerge,
    Reading,
    Forms,
  },
  application: 'DE',
  store: 'text',
  prefix: 'de-',
  loadEngine,
  shortcuts,
  localeFolders: ['./locale/'],
  parts: {
    ...textEditor.parts,
    Navigation,
    PageTools,
    Controls,
    DocProtection,
    Filling,
    'Common.Controllers.Comments': Comments,
    'Common.Controllers.ReviewChanges': ReviewChanges,
  },
  savedFormat: 'docx',
  // A function, so the title is read when it is asked for and not while this object is built.
  titleText: () => mainTexts.defaultTitleText,
  canReview: true,
});
