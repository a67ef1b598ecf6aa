import {
  historyitem_Cell_SetStyle,
  historyitem_Worksheet_MakeCell,
} from '../../common/base/codes/spreadsheetHistoryItems.ts';
import type { SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import {
  UndoRedoData_CellSimpleData,
  UndoRedoData_CellValueData,
  UndoRedoData_IndexSimpleProp,
} from '../history/UndoRedoData.ts';
import { g_oUndoRedoCol, g_oUndoRedoRow } from '../history/undoRedoClasses.ts';
import { g_StyleCache } from '../styles/StyleCache.ts';
import { type Change, changesOf, isOfLook, isOfValue } from './changes.ts';

/** What is said in the history of a look or a value that is given to what has it already; null for other changes. */
export function givenAgain(change: Change): object | null {
  const { oClass, oData } = change;
  if (oData instanceof UndoRedoData_CellSimpleData)
    return isOfLook(change) || isOfValue(change)
      ? new UndoRedoData_CellSimpleData(oData.nRow, oData.nCol, oData.oNewVal, oData.oNewVal)
      : null;
  if (!(oData instanceof UndoRedoData_IndexSimpleProp) || (oClass !== g_oUndoRedoCol && oClass !== g_oUndoRedoRow))
    return null;
  return new UndoRedoData_IndexSimpleProp(oData.index, oData.bRow, oData.oNewVal, oData.oNewVal);
}

/** Whether an item is about what cells, rows or columns look like, and nothing else. */
export const isLook = (item: SpreadsheetHistoryItem): boolean =>
  changesOf(item).every((change) => {
    const { oClass, nActionType } = change;
    const isLine = oClass === g_oUndoRedoCol || oClass === g_oUndoRedoRow;
    return isLine || isOfLook(change) || nActionType === historyitem_Worksheet_MakeCell;
  });

/** Whether anybody can see what an item has changed. A cell without a look of its own has the usual one. */
export function isSeen({ Type, Data }: SpreadsheetHistoryItem): boolean {
  if (!(Data instanceof UndoRedoData_CellSimpleData || Data instanceof UndoRedoData_IndexSimpleProp)) return true;
  const [before, after] = [Data.oOldVal, Data.oNewVal];
  // What a formula gives everybody finds by himself.
  if (before instanceof UndoRedoData_CellValueData && after instanceof UndoRedoData_CellValueData && after.formula)
    return before.formula !== after.formula || before.formulaRef !== after.formulaRef;
  if (Type !== historyitem_Cell_SetStyle) return before !== after;
  const { firstXf } = g_StyleCache;
  return (before ?? firstXf) !== (after ?? firstXf);
}

/** Whether somebody has given a cell what it had already. */
export const isSame = ({ Data }: SpreadsheetHistoryItem): boolean =>
  Data instanceof UndoRedoData_CellSimpleData && Data.oOldVal !== null && Data.oOldVal === Data.oNewVal;
