/*
 * Registers the pane that belongs to a selected slicer; its panel is imported only when `load` is
 * called.
 */
import { c_oKweTypeSelectElement } from '#pravik/common/base/codes/editorNotices.ts';
import { objectPanes } from '../../../../../common/main/lib/controller/frameParts.ts';
import { slicerTexts } from './slicerTexts.ts';

objectPanes.add({
  id: 'slicer',
  kind: c_oKweTypeSelectElement.Slicer,
  icon: 'btn-slicer',
  hint: () => slicerTexts.textSlicer,
  load: async () => new (await import('./SlicerPanel.ts')).SlicerPanel(),
});
