import { c_oSerUserProtectedRangeType as Access } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import type { Belongings } from '../belongings/followers.ts';
import { followKept } from '../belongings/keptPlaces.ts';
import type { Reading } from '../dependencies/nodes.ts';
import { isTold, type SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import {
  UndoRedoData_CellSimpleData,
  UndoRedoData_CellValueData,
  type UndoRedoData_FromTo,
} from '../history/UndoRedoData.ts';
import { formulaEngine } from '../sheet/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { StoredBlocks } from '../sheet/worksheetMove.ts';
import type { Workbook } from '../workbook/Workbook.ts';

// Who may not see some cells doesn't get at them through formulas of his own either. What others have made of such cells is
// theirs to show, and stays seen: a total of wages tells nobody's.

const wholeSheet = new Range(0, 0, gc_nMaxCol0, gc_nMaxRow0);

/** Whether who works here may not see all of some cells. */
export const areHidden = (readings: readonly Reading[]): boolean =>
  readings.some(({ ws, range }) => ws.isUserProtectedRangesIntersection(range, null, false, Access.view));

/** Whether a formula would tell in a cell what who works here may not see. */
export const readsHidden = (formula: string, ws: Worksheet, row: number, col: number): boolean =>
  hidesCells(ws.workbook) && areHidden(formulaEngine.readingsOf?.(formula, ws, row, col) ?? []);

const hidesCells = ({ aWorksheets }: Workbook): boolean =>
  areHidden(aWorksheets.map((ws) => ({ ws, range: wholeSheet })));

interface Written {
  readonly ws: Worksheet;
  readonly formula: string;
  readonly row: number;
  readonly col: number;
}

/** The formulas that some blocks of cells have now. */
function inBlocks({ blocks }: StoredBlocks): Written[] {
  const found: Written[] = [];
  for (const block of blocks)
    block.forEach((cell) => {
      if (cell.isFormula()) found.push({ ws: block.ws, formula: cell.getFormula(), row: cell.nRow, col: cell.nCol });
    });
  return found;
}

/** The formulas in what belongs to a sheet: of rules, of lists to choose from, of small charts. */
function inBelongings(ws: Worksheet, belongings: Belongings, others: Belongings): Written[] {
  const known = keptOf(others);
  const found: Written[] = [];
  const formula = (text: string): string => {
    found.push({ ws, formula: text, row: 0, col: 0 });
    return text;
  };
  const changed = keptOf(belongings).filter((record) => !known.includes(record));
  followKept(changed, ws, { formula });
  return found;
}

/** The formulas that a change brings. */
function broughtBy(workbook: Workbook, { Type, SheetId, Data }: SpreadsheetHistoryItem): Written[] {
  const ws = workbook.getWorksheetById(SheetId ?? '');
  if (!ws) return [];
  const without = (after: Written[], before: Written[]): Written[] => {
    const known = new Set(before.map(({ formula }) => formula));
    return after.filter(({ formula }) => !known.has(formula));
  };
  if (Type === items.historyitem_Worksheet_MoveCells) {
    const { from, to } = Data as UndoRedoData_FromTo<StoredBlocks>;
    return without(inBlocks(to), inBlocks(from));
  }
  if (Type === items.historyitem_Worksheet_ChangeBelongings) {
    const { from, to } = Data as UndoRedoData_FromTo<Belongings>;
    return without(inBelongings(ws, to, from), inBelongings(ws, from, to));
  }
  if (!(Data instanceof UndoRedoData_CellSimpleData)) return [];
  const { nRow: row, nCol: col, oOldVal: before, oNewVal: after } = Data;
  const formula = after instanceof UndoRedoData_CellValueData ? after.formula : null;
  const isNew = formula !== (before instanceof UndoRedoData_CellValueData ? before.formula : null);
  return formula !== null && isNew ? [{ ws, formula, row, col }] : [];
}

/** Whether a step brings formulas that tell what who works here may not see. */
export const bringsHidden = (workbook: Workbook, changes: readonly SpreadsheetHistoryItem[]): boolean =>
  hidesCells(workbook) &&
  changes
    .filter((change) => isTold(change) && !change.IsByItself)
    .some((change) =>
      broughtBy(workbook, change).some(({ ws, formula, row, col }) =>
        areHidden(formulaEngine.readingsOf?.(formula, ws, row, col) ?? []),
      ),
    );
