// What the editors of texts and of slides put into the frame: slides hold texts that take the same commands.
import { c_oKweTypeSelectElement } from '#pravik/common/base/codes/editorNotices.ts';
import { ChartLinks } from '../../../common/main/lib/controller/ChartLinks.ts';
import { objectPanes } from '../../../common/main/lib/controller/frameParts.ts';
import '../../../common/main/lib/view/settings/drawingPanes.ts';
import { Draw } from '../../../common/main/app/controller/Draw.ts';
import { NewDrawings } from '../../../common/main/app/controller/NewDrawings.ts';
import { ThemeMenus } from '../../../common/main/app/controller/ThemeMenus.ts';
import { DocumentHolder } from './controller/DocumentHolder.ts';
import { Drawings } from './controller/Drawings.ts';
import { Insertion } from './controller/Insertion.ts';
import { PageLayout } from './controller/PageLayout.ts';
import { Proofing } from './controller/Proofing.ts';
import { Rulers } from './controller/Rulers.ts';
import { Statusbar } from './controller/Statusbar.ts';
import { Toolbar } from './controller/Toolbar.ts';
import './view/settings/textSettings.ts';
import '../../../common/main/app/view/settings/correctionSettings.ts';
import { tableSettingsTexts } from './view/tableSettingsTexts.ts';

// Runs as soon as this module is imported, so the pane is registered without a call from
// elsewhere. Its kind is the engine's code for a selected table.
objectPanes.add({
  id: 'table',
  kind: c_oKweTypeSelectElement.Table,
  icon: 'btn-inserttable',
  // A function, so that the text is read when the hint is asked for and not while modules load.
  hint: () => tableSettingsTexts.textTitle,
  // The pane's code is imported, and its object made, only when load is called.
  load: async () => new (await import('./view/TableSettings.ts')).TableSettings(),
});

/**
 * Holds classes, not objects: whoever starts the editor has to make the instances. DocumentHolder
 * is the controller here, not the view of the same name. The keys are the class names, so renaming
 * a class here renames its key as well.
 */
export const textEditor = {
  toolbar: Toolbar,
  parts: { Statusbar, Rulers, Proofing },
  controllers: { ChartLinks, DocumentHolder, PageLayout, Insertion, Drawings, NewDrawings, Draw, ThemeMenus },
};
