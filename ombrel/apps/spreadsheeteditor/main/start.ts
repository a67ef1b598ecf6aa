// The spreadsheet editor's application: the frame that all editors share, with the ribbon and the menus of cells.
import '../../common/main/lib/view/settings/drawingPanes.ts';
import '../../common/main/app/view/settings/correctionSettings.ts';
import '../../common/main/app/view/signaturePane.ts';
import { Draw } from '../../common/main/app/controller/Draw.ts';
import { NewDrawings } from '../../common/main/app/controller/NewDrawings.ts';
import { ThemeMenus } from '../../common/main/app/controller/ThemeMenus.ts';
import { startEditor } from '../../common/main/app/startEditor.ts';
import { Comments } from '../../common/main/lib/controller/comments/Comments.ts';
import { ExternalLinks } from '../../common/main/lib/controller/ExternalLinks.ts';
import { Commands } from './app/controller/Commands.ts';
import { Menus } from './app/controller/Menus.ts';
import { SheetDrawings } from './app/controller/SheetDrawings.ts';
// The panel of what cells belong to comes before that of the cells.
import './app/view/pivots/pivotPane.ts';
import './app/view/cellPane.ts';
import './app/view/slicers/slicerPane.ts';
import { Toolbar } from './app/controller/Toolbar.ts';
import { type Api, loadEngine } from './app/engine.ts';
import { refusalText } from './app/refusals.ts';
import { shortcuts } from './app/shortcuts.ts';
import { sheetTexts } from './app/view/texts.ts';

await startEditor<Api>({
  application: 'SSE',
  store: 'table',
  prefix: 'sse-',
  loadEngine,
  shortcuts,
  // Much of the toolbar is that of the document editor.
  localeFolders: ['../../documenteditor/main/locale/', './locale/'],
  toolbar: Toolbar,
  parts: { Menus, 'Common.Controllers.Comments': Comments },
  controllers: { Commands, ExternalLinks, SheetDrawings, NewDrawings, Draw, ThemeMenus },
  savedFormat: 'xlsx',
  titleText: () => sheetTexts.titleText,
  refusalText,
});
