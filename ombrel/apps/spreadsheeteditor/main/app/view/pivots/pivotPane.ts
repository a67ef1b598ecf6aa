/*
 * Adds the pivot table pane to objectPanes on import; load imports the panel's module dynamically
 * and returns a new panel each time.
 */
import { c_oKweTypeSelectElement } from '#pravik/common/base/codes/editorNotices.ts';
import { objectPanes } from '../../../../../common/main/lib/controller/frameParts.ts';
import { pivotTexts } from './pivotTexts.ts';

objectPanes.add({
  id: 'pivot',
  kind: c_oKweTypeSelectElement.PivotTable,
  icon: 'btn-pivot',
  hint: () => pivotTexts.textPivot,
  load: async () => new (await import('./PivotPanel.ts')).PivotPanel(),
});
