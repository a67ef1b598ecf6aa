import { historyitem_Worksheet_ChangeMerge } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import type { Range } from '../base/Range.ts';
import type { Belongings } from '../belongings/followers.ts';
import { isTold, type SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import {
  UndoRedoData_CellData,
  UndoRedoData_CellSimpleData,
  UndoRedoData_CellValueData,
  type UndoRedoData_FromTo,
} from '../history/UndoRedoData.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { type BlockForm, type Change, changesOf, hasText, isBelongings, isBlock } from './changes.ts';
import { isTableInTheWay } from './mergeTables.ts';
import { isBlockMove } from './placeAfter.ts';
import type { SharedStep } from './SharedStep.ts';

// Tables, merged cells and array formulas don't lie on each other: of two people who make some in one place, the first has it.

const arrayOf = (data: unknown): Range[] => {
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
  if (oData instanceof UndoRedoData_CellSimpleData) return arrayOf(oData.oNewVal);
  const isFirst = ({ nRow, nCol }: UndoRedoData_CellSimpleData, { r1, c1 }: Range): boolean =>
    nRow === r1 && nCol === c1;
  return isBlock(change)
    ? (oData as BlockForm).cells.flatMap((cell) => arrayOf(cell.oNewVal).filter((range) => isFirst(cell, range)))
    : [];
}

const mergeOf = ({ Type, Data }: SpreadsheetHistoryItem): UndoRedoData_FromTo<Range | null> | null =>
  Type === historyitem_Worksheet_ChangeMerge ? (Data as UndoRedoData_FromTo<Range | null>) : null;
export const joinsCells = (item: SpreadsheetHistoryItem): boolean => isTold(item) && Boolean(mergeOf(item)?.to);
/** Whether joined cells come apart because others were moved. */
export const partsJoined = (item: SpreadsheetHistoryItem): boolean => !isTold(item) && mergeOf(item)?.to === null;

/** Whether a step has touched an area of some kind that is so by now. */
const hasTouched =
  (areaOf: (item: SpreadsheetHistoryItem) => Range | null | undefined, is: (ws: Worksheet, area: Range) => boolean) =>
  (workbook: Workbook, items: readonly SpreadsheetHistoryItem[]): boolean => {
    const known = new Set<string>();
    return items.some((item) => {
      const area = areaOf(item);
      if (!area || item.SheetId === null) return false;
      // Each cell of an area may say it.
      const name = `${item.SheetId} ${area.getName()}`;
      if (known.has(name)) return false;
      known.add(name);
      const ws = workbook.getWorksheetById(item.SheetId);
      return ws !== null && is(ws, area);
    });
  };
/** Whether a step has taken some of its cells from a formula for several, and has left it others. */
export const cutsArray = hasTouched(
  ({ Data }) => (Data instanceof UndoRedoData_CellSimpleData ? arrayOf(Data.oOldVal)[0] : null),
  (ws, area) => {
    let left = 0;
    ws.getRange3(area.r1, area.c1, area.r2, area.c2)._foreachNoEmpty(({ formulaParsed }) => {
      if (formulaParsed?.getArrayFormulaRef()?.isEqual(area)) left++;
    });
    return left > 0 && left < area.getWidth() * area.getHeight();
  },
);
/** Whether a step has joined cells of which another than the first has a text by now. */
export const hidesText = hasTouched(
  ({ Type, Data }) =>
    Type === historyitem_Worksheet_ChangeMerge ? (Data as UndoRedoData_FromTo<Range | null>).to : null,
  (ws, { r1, c1, r2, c2 }) =>
    ws
      .getRange3(r1, c1, r2, c2)
      ._foreachNoEmpty((cell, row, col) => ((row !== r1 || col !== c1) && cell.hasContent() ? true : undefined)) ===
    true,
);

/**
 * Of joined cells, one is seen. Where others have joined some into which a change puts texts, they come apart: nobody would find
 * these otherwise.
 */
export function partJoined(workbook: Workbook, change: Change): void {
  const { nSheetId, oData } = change;
  const manager = nSheetId === null ? undefined : workbook.getWorksheetById(nSheetId)?.mergeManager;
  if (!manager?.getCount()) return;
  const cells = isBlock(change) ? (oData as BlockForm).cells : [oData];
  for (const cell of cells) {
    if (!(cell instanceof UndoRedoData_CellSimpleData)) continue;
    const { nRow, nCol, oNewVal: data } = cell;
    const value: unknown = data instanceof UndoRedoData_CellData ? data.value : data;
    if (!(value instanceof UndoRedoData_CellValueData) || !hasText(value)) continue;
    const joined = manager.getByCell(nRow, nCol);
    if (joined && !(joined.bbox.r1 === nRow && joined.bbox.c1 === nCol)) manager.removeElement(joined);
  }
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
