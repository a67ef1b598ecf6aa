import { historyitem_Worksheet_ChangeMerge } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import type { Range } from '../base/Range.ts';
import type { Belongings } from '../belongings/followers.ts';
import { isTold } from '../history/SpreadsheetHistory.ts';
import {
  UndoRedoData_CellData,
  UndoRedoData_CellSimpleData,
  UndoRedoData_CellValueData,
  type UndoRedoData_FromTo,
} from '../history/UndoRedoData.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { type BlockForm, type Change, changesOf, isBelongings, isBlock } from './changes.ts';
import { isTableInTheWay } from './mergeTables.ts';
import { isBlockMove } from './placeAfter.ts';
import type { SharedStep } from './SharedStep.ts';

// Tables, merged cells and array formulas don't lie on each other: of two people who make some in one place, the first has it.

const arrayOf = ({ oNewVal: data }: UndoRedoData_CellSimpleData): Range[] => {
  const value = data instanceof UndoRedoData_CellData ? data.value : data;
  if (!(value instanceof UndoRedoData_CellValueData) || value.cm !== null) return [];
  return value.formulaRef?.isOneCell() === false ? [value.formulaRef] : [];
};

/** The cells that become one by a change, or are those of an array formula then. */
export function joinedCells(change: Change): Range[] {
  const { nActionType, oData } = change;
  if (nActionType === historyitem_Worksheet_ChangeMerge) {
    const { to } = oData as UndoRedoData_FromTo<Range | null>;
    return to ? [to] : [];
  }
  if (oData instanceof UndoRedoData_CellSimpleData) return arrayOf(oData);
  const isFirst = ({ nRow, nCol }: UndoRedoData_CellSimpleData, { r1, c1 }: Range): boolean =>
    nRow === r1 && nCol === c1;
  return isBlock(change)
    ? (oData as BlockForm).cells.flatMap((cell) => arrayOf(cell).filter((range) => isFirst(cell, range)))
    : [];
}

const joins = (change: Change): boolean =>
  isBlockMove(change) ||
  joinedCells(change).length > 0 ||
  (isBelongings(change) && (change.oData as UndoRedoData_FromTo<Belongings>).to.tables.length > 0);

/** Whether a change makes one of these where others were first to make another with their steps. */
export const isPlaceTaken = (workbook: Workbook, change: Change, others: readonly SharedStep[]): boolean =>
  isOnOthers(workbook, change) &&
  others.some(({ point }) => point.Items.some((item) => isTold(item) && changesOf(item).some(joins)));

function isOnOthers(workbook: Workbook, change: Change): boolean {
  const { nSheetId, nActionType, oData } = change;
  const ws = nSheetId === null ? null : workbook.getWorksheetById(nSheetId);
  if (!ws || !oData) return false;
  if (isBelongings(change)) {
    const { from, to } = oData as UndoRedoData_FromTo<Belongings>;
    return 'from' in oData && isTableInTheWay(ws, from, to);
  }
  const isMerging = nActionType === historyitem_Worksheet_ChangeMerge;
  return joinedCells(change).some(
    (range) => ws.meetsTable(range) || (!isMerging && ws.mergeManager.getAny(range) !== null),
  );
}
