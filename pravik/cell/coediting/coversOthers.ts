import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { commentsOf } from '../comments/CellComment.ts';
import {
  UndoRedoData_CellSimpleData,
  type UndoRedoData_FromTo,
  UndoRedoData_SheetRemove,
  UndoRedoData_ShiftCells,
} from '../history/UndoRedoData.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { type BlockForm, type Change, type MoveForm, partOfCell } from './changes.ts';
import { backOf, isBlockMove, isOfWholeLines, MadeBefore, type Place, placeAfter } from './placeAfter.ts';

/** The cells whose texts a change replaces or hides. */
function takenBy(change: Change): Place | null {
  const { nActionType, nSheetId, oData } = change;
  const sheetId = nSheetId ?? '';
  if (oData instanceof UndoRedoData_CellSimpleData) {
    if (nActionType === items.historyitem_Worksheet_MakeCell || partOfCell(change) === 'format') return null;
    const { nRow, nCol } = oData;
    return { sheetId, range: new Range(nCol, nRow, nCol, nRow) };
  }
  if (oData instanceof UndoRedoData_ShiftCells) return oData.isInsert ? null : { sheetId, range: oData.bbox };
  if (oData instanceof UndoRedoData_SheetRemove)
    return { sheetId: oData.sheetId, range: new Range(0, 0, gc_nMaxCol0, gc_nMaxRow0) };
  if (nActionType === items.historyitem_Worksheet_ChangeMerge) {
    const range = (oData as UndoRedoData_FromTo<Range | null>).to;
    return range && { sheetId, range };
  }
  if (nActionType !== items.historyitem_Worksheet_MoveCells) return null;
  if ('bbox' in oData!) return { sheetId, range: (oData as BlockForm).bbox };
  return movedTo(oData as MoveForm);
}

const movedTo = ({ from, offset, target }: MoveForm): Place => {
  const range = from.clone();
  range.setOffset(offset);
  return { sheetId: target, range };
};
/** What is said of cells goes with them, and where others come to their place. New texts leave it there. */
const takesComments = (change: Change): boolean =>
  change.oData instanceof UndoRedoData_ShiftCells ||
  change.oData instanceof UndoRedoData_SheetRemove ||
  isBlockMove(change);

/** Where a cell was before some changes; null for one that is new, or has come as a copy. */
function originOf(cell: Place, changes: readonly Change[]): Place | null {
  return changes.reduceRight<Place | null>((now, change) => {
    const copied = isBlockMove(change) && (change.oData as MoveForm).isCopy ? movedTo(change.oData as MoveForm) : null;
    const isCopy = copied?.sheetId === now?.sheetId && copied?.range.containsRange(now!.range);
    return isCopy ? null : now && placeAfter(now, backOf(change));
  }, cell);
}

/** Whether a change may put some cells elsewhere than others of their lines. */
const isParting = ({ oData }: Change): boolean =>
  oData instanceof UndoRedoData_ShiftCells ? !isOfWholeLines(oData) : oData instanceof MadeBefore || 'offset' in oData!;

/**
 * Whether somebody's change, as it is made behind others, replaces texts or comments that he had elsewhere, or didn't know: these
 * have come to its place since.
 */
export function coversOthers(
  workbook: Workbook,
  change: Change,
  now: readonly Change[],
  since: readonly Change[],
): boolean {
  const wanted = since.some(isParting) ? takenBy(change) : null;
  if (!wanted) return false;
  // What comes back to a line that was removed since goes with that.
  const isNewLeft = !since.some(({ oData }) => oData instanceof MadeBefore && oData.isReversal);
  return now.some((one) => {
    const taken = takenBy(one);
    const ws = taken && workbook.getWorksheetById(taken.sheetId);
    if (!ws) return false;
    const { sheetId, range } = taken;
    const isForeign = (row: number, col: number): boolean => {
      const own = originOf({ sheetId, range: new Range(col, row, col, row) }, since);
      return own ? own.sheetId !== wanted.sheetId || !wanted.range.containsRange(own.range) : isNewLeft;
    };
    let isCovered =
      takesComments(one) && commentsOf(ws).some(({ row, col }) => range.contains(col, row) && isForeign(row, col));
    ws.getRange3(range.r1, range.c1, range.r2, range.c2)._foreachNoEmpty((cell) => {
      isCovered ||= (cell.isFormula() || !cell.isNullTextString()) && isForeign(cell.nRow, cell.nCol);
    });
    return isCovered;
  });
}
