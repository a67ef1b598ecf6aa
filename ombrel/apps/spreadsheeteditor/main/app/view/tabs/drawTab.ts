import { toolbarTexts } from '../../../../../common/main/app/view/toolbar/texts.ts';
import { hasCells, type RibbonTab } from './RibbonTab.ts';

/** Pens and the eraser put their own buttons there. */
export const drawTab = (): RibbonTab => ({
  action: 'draw',
  caption: toolbarTexts.textTabDraw,
  dataHintTitle: 'C',
  isShown: hasCells,
  groups: [['drawselect'], ['drawpen drawpen2 drawmarker draweraser'], ['drawsize']],
  commands: {},
});
