import { c_oSerUserProtectedRangeType as Access } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import type { Belongings } from '../belongings/followers.ts';
import { followKept } from '../belongings/keptPlaces.ts';
import type { Reading } from '../dependencies/nodes.ts';
import { isTold, type SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import {
  UndoRedoData_CellSimpleData,
  UndoRedoData_CellValueData,
  type UndoRedoData_FromTo,
} from '../history/UndoRedoData.ts';
import type { NamesState } from '../names/definedNames.ts';
import { formulaEngine } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { StoredBlocks } from '../sheet/worksheetMove.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { userProtectedRangesOf } from './userProtectedRanges.ts';

// Who may not see some cells doesn't get at them through formulas of his own either. What others have made of such cells is
// theirs to show, and stays seen: a total of wages tells nobody's.

/** Whether who works here may not see all of some cells. */
export const areHidden = (readings: readonly Reading[]): boolean =>
  readings.some(({ ws, range }) => ws.isUserProtectedRangesIntersection(range, null, false, Access.view));

/** Whether a formula would tell in a cell what who works here may not see. */
export const readsHidden = (formula: string, ws: Worksheet, row: number, col: number): boolean =>
  hidesCells(ws.workbook) && areHidden(formulaEngine.readingsOf?.(formula, ws, row, col) ?? []);

/** The cells that who works here may not see. */
const hiddenCells = ({ aWorksheets }: Workbook): Reading[] =>
  aWorksheets.flatMap((ws) => {
    const user = ws.getUser();
    const denied = user ? userProtectedRangesOf(ws).filter((range) => !range.isUserCanView(user)) : [];
    return denied.flatMap(({ sqref }) => sqref.map((range) => ({ ws, range })));
  });
const hidesCells = (workbook: Workbook): boolean => hiddenCells(workbook).length > 0;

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

const formulaIn = (value: unknown): string | null =>
  value instanceof UndoRedoData_CellValueData ? value.formula : null;

/** The formulas that a change brings. */
function broughtBy(workbook: Workbook, { Type, SheetId, Data }: SpreadsheetHistoryItem): Written[] {
  if (Type === items.historyitem_Workbook_DefinedNamesChange) {
    const { from, to } = Data as UndoRedoData_FromTo<NamesState>;
    const known = new Set(from.names.map(({ Ref }) => Ref));
    const added = to.names.filter(({ Ref }) => !known.has(Ref));
    return added.map(({ Ref: formula }) => ({ ws: workbook.getActiveWs()!, formula, row: 0, col: 0 }));
  }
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
  const formula = formulaIn(after);
  return formula !== null && formula !== formulaIn(before) ? [{ ws, formula, row, col }] : [];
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

/** The places of formulas that a step has put where there was none. */
function filledBy(changes: readonly SpreadsheetHistoryItem[]): ReadonlySet<string> {
  const places = new Set<string>();
  for (const { SheetId, Data } of changes)
    if (Data instanceof UndoRedoData_CellSimpleData && formulaIn(Data.oOldVal) === null && formulaIn(Data.oNewVal))
      places.add(`${SheetId} ${Data.nRow} ${Data.nCol}`);
  return places;
}

/**
 * A formula that was allowed can come to read hidden cells later: by a place that it is given in another cell, a name that gets
 * another meaning, or cells that move under it. Called before a step; what it answers tells whether the step has led to that.
 */
export function watchHidden(workbook: Workbook): ((changes: readonly SpreadsheetHistoryItem[]) => boolean) | null {
  const hidden = hiddenCells(workbook);
  if (hidden.length === 0) return null;
  const sheets = new Set(workbook.aWorksheets);
  const { dependencyFormulas: graph } = workbook;
  const before = graph.readersOf(hidden);
  for (const { formula } of before) formula.isTelling = true;
  return (changes) => {
    const now = hiddenCells(workbook).filter(({ ws }) => sheets.has(ws));
    const filled = filledBy(changes);
    const after = graph.readersOf(now).filter(({ ws }) => sheets.has(ws));
    // What comes with a step was looked at by itself, but for what it finds when all is there.
    const isLed = after.some(
      ({ ws, row, col, formula, isWandering }) =>
        !formula.isTelling && (isWandering || !filled.has(`${ws.getId()} ${row} ${col}`)),
    );
    for (const { formula } of [...before, ...after]) formula.isTelling = false;
    return isLed;
  };
}
