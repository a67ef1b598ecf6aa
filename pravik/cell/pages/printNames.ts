import { historyitem_Workbook_DefinedNamesChange } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import type { Range } from '../base/Range.ts';
import { quoted } from '../calculation/rewriteFormula.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import { g_oUndoRedoWorkbook } from '../history/undoRedoClasses.ts';
import type { DefinedName } from '../sheet/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';

// What is printed of a sheet, and what stands on each page, are names of the sheet.

export type PrintName = 'Print_Area' | 'Print_Titles';

/** The place of the names of a workbook, which all that uses them shares. */
function putNames(workbook: Workbook, names: readonly DefinedName[]): void {
  const list = workbook.dependencyFormulas.defNames as DefinedName[];
  list.splice(0, list.length, ...names);
}

g_oUndoRedoWorkbook.register(
  historyitem_Workbook_DefinedNamesChange,
  (workbook, { from, to }: UndoRedoData_FromTo<{ names: readonly DefinedName[] }>, isUndo) =>
    putNames(workbook, (isUndo ? from : to).names),
);

const isNamed = ({ Name, LocalSheetId }: DefinedName, ws: Worksheet, name: PrintName): boolean =>
  LocalSheetId === ws.getId() && Name.replace(/^_xlnm\./i, '').toLowerCase() === name.toLowerCase();

export const printNameOf = (ws: Worksheet, name: PrintName): string | null =>
  ws.workbook.dependencyFormulas.defNames.find((one) => isNamed(one, ws, name))?.Ref ?? null;

/** Lets a sheet print some cells alone, or repeat some rows and columns. */
export function setPrintName(ws: Worksheet, name: PrintName, ranges: readonly Range[]): void {
  const { workbook } = ws;
  const before = [...workbook.dependencyFormulas.defNames];
  const others = before.filter((one) => !isNamed(one, ws, name));
  const Ref = ranges.map((range) => `${quoted(ws.getName())}!${range.getAbsName()}`).join(',');
  const own = { Name: `_xlnm.${name}`, Ref, LocalSheetId: ws.getId(), Hidden: null };
  const after = ranges.length ? [...others, own] : others;
  putNames(workbook, after);
  const data = new UndoRedoData_FromTo({ names: before }, { names: after });
  sheetHistory().Add(g_oUndoRedoWorkbook, historyitem_Workbook_DefinedNamesChange, null, null, data, true);
}
