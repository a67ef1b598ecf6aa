/*
 * Registers the pane for selected cells as soon as the module is imported; its panel is imported
 * when load runs.
 */
import { c_oKweTypeSelectElement } from '#pravik/common/base/codes/editorNotices.ts';
import { objectPanes } from '../../../../common/main/lib/controller/frameParts.ts';
import { cellPaneTexts } from './texts.ts';

objectPanes.add({
  id: 'cells',
  kind: c_oKweTypeSelectElement.Cells,
  icon: 'btn-paracolor',
  hint: () => cellPaneTexts.textCells,
  load: async () => new (await import('./CellPanel.ts')).CellPanel(),
});
