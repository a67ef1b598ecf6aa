// What the editors of texts and of slides put into the frame: slides hold texts that take the same commands.
import { objectPanes } from '../../../common/main/lib/controller/frameParts.ts';
import { DocumentHolder } from './controller/DocumentHolder.ts';
import { Insertion } from './controller/Insertion.ts';
import { PageLayout } from './controller/PageLayout.ts';
import { Proofing } from './controller/Proofing.ts';
import { Rulers } from './controller/Rulers.ts';
import { Statusbar } from './controller/Statusbar.ts';
import { Toolbar } from './controller/Toolbar.ts';
import type { TextEditorApi } from './engine.ts';
import './view/settings/textSettings.ts';
import { TableSettings } from './view/TableSettings.ts';
import { tableSettingsTexts } from './view/tableSettingsTexts.ts';

objectPanes.add({
  id: 'table',
  icon: 'btn-inserttable',
  hint: () => tableSettingsTexts.textTitle,
  make: () => new TableSettings(),
  isSelected: (api: TextEditorApi) => api.kwe_isInTable(),
  propsOf: (api: TextEditorApi) => api.kwe_getTableProps(),
});

export const textEditor = {
  toolbar: Toolbar,
  parts: { Statusbar, Rulers, Proofing },
  controllers: { DocumentHolder, PageLayout, Insertion },
};
