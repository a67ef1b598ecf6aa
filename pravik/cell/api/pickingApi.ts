import { methodsOf } from '../../common/base/methods.ts';
import { toShownReferences } from '../base/referenceStyle.ts';
import { quoted } from '../calculation/rewriteFormula.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** Cells that somebody points at for a dialog. What was selected before comes back when that is over. */
export const pickingApi = methodsOf<kwe_spreadsheet_api>()({
  kwe_startPicking(): void {
    this.picking = this.view.sheet?.selectionRange.clone() ?? null;
    const controller = this.getGraphicController();
    this.pickingFor = controller?.getSelectedArray().slice() ?? [];
    // Presses reach the cells, not what marks those of a drawing.
    controller?.resetSelection();
    controller?.updateSelectionState();
    this.view.refresh();
  },
  kwe_endPicking(): void {
    const { picking, workbook, view } = this;
    this.picking = null;
    const sheet = picking?.worksheet;
    if (!sheet || !workbook?.aWorksheets.includes(sheet)) return;
    if (sheet !== view.sheet) view.showSheet(sheet.getIndex());
    sheet.selectionRange = picking;
    // The dialog is about these cells, though they may be hidden.
    view.isHiddenMeant = true;
    view.refresh();
    const controller = this.getGraphicController();
    controller?.resetSelection();
    for (const drawing of this.pickingFor) controller?.selectObject(drawing, 0);
    this.pickingFor = [];
    controller?.updateSelectionState();
  },
  /** The selected cells as the sheet that asks names them: with the name of theirs where it is another one. */
  kwe_getPickedName(isFormula: boolean): string {
    const { sheet, namedRange } = this.view;
    const prefix = sheet && sheet !== this.picking?.worksheet ? `${quoted(sheet.getName())}!` : '';
    const name = isFormula ? toShownReferences(namedRange.getAbsName(), this.activePlace) : namedRange.getName();
    return `${isFormula ? '=' : ''}${prefix}${name}`;
  },
});
