/*
 * Collects into one info object what surrounds the cursor or selection, going down from a content
 * through controls and table cells to the paragraphs. The same object is handed on at each level,
 * so what an inner level sets is added to what the outer ones have set.
 */
import { methodsOf } from '../../common/base/methods.ts';
import type { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import { CSelectedElementsInfo } from '../document/CSelectedElementsInfo.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CTable } from '../table/CTable.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';

export const contentInfo = methodsOf<CDocumentContentBase>()({
  /** Tells what the cursor or the selection is in. */
  GetSelectedElementsInfo(info: CSelectedElementsInfo = new CSelectedElementsInfo()): CSelectedElementsInfo {
    if (this.isInDrawing() && !this.ApplyToAll) return info;
    const labels = this.getSelectedLabels();
    if (labels) {
      labels.CurPara.GetSelectedElementsInfo(info);
      return info;
    }
    const elements = this.getTargetElements();
    // Several elements give only this flag, unless the info was made to check all of the
    // selection. Then each element reports too, in order.
    if (elements.length > 1) info.SetMixedSelection();
    if (elements.length === 1 || info.IsCheckAllSelection())
      for (const element of elements) this.withAll(element, () => this.tellOfElement(element, info));
    return info;
  },

  tellOfElement(element: CDocumentContentElementBase, info: CSelectedElementsInfo): void {
    if (element.IsParagraph()) (element as Paragraph).GetSelectedElementsInfo(info);
    else if (element.IsBlockLevelSdt()) {
      const control = element as CBlockLevelSdt;
      info.SetBlockLevelSdt(control);
      control.Content.GetSelectedElementsInfo(info);
    } else {
      const table = element as CTable;
      info.SetTable();
      // One selected cell is named but not entered, and several are neither. Only without a cell
      // selection does the search go on into the current cell.
      const cells = table.IsCellSelection() ? table.targetCells() : [];
      if (cells.length === 1) info.SetSingleCell(cells[0]!);
      else if (cells.length === 0) table.CurCell?.Content.GetSelectedElementsInfo(info);
    }
  },
});
