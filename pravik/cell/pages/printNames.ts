import type { Range } from '../base/Range.ts';
import { quoted } from '../calculation/rewriteFormula.ts';
import { changeNames } from '../names/definedNames.ts';
import { type DefinedName, formulaEngine } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

// What is printed of a sheet, and what stands on each page, are names of the sheet.

export type PrintName = 'Print_Area' | 'Print_Titles';

const isNamed = ({ Name, LocalSheetId }: DefinedName, ws: Worksheet, name: PrintName): boolean =>
  LocalSheetId === ws.getId() && Name.replace(/^_xlnm\./i, '').toLowerCase() === name.toLowerCase();

export const printNameOf = (ws: Worksheet, name: PrintName): string | null =>
  ws.workbook.dependencyFormulas.defNames.find((one) => isNamed(one, ws, name))?.Ref ?? null;

/** Commas between references, not those in the names of sheets. */
const between = /,(?=(?:[^']*'[^']*')*[^']*$)/;

/** The cells that a sheet prints, or the rows and columns that stand on each page. A formula may find them. */
export function printRanges(ws: Worksheet, name: PrintName): Range[] {
  const read = (text: string): Range[] =>
    (formulaEngine.findCells?.(text, ws, 0, 0) ?? []).flatMap((found) => (found.ws === ws ? found.range.clone() : []));
  const text = printNameOf(ws, name) ?? '';
  const all = read(text);
  // Some of them may be lost.
  return all.length > 0 ? all : text.split(between).flatMap(read);
}

/** Lets a sheet print some cells alone, or repeat some rows and columns. */
export function setPrintName(ws: Worksheet, name: PrintName, ranges: readonly Range[]): void {
  const { workbook } = ws;
  const others = workbook.dependencyFormulas.defNames.filter((one) => !isNamed(one, ws, name));
  const Ref = ranges.map((range) => `${quoted(ws.getName())}!${range.getAbsName()}`).join(',');
  const own = { Name: `_xlnm.${name}`, Ref, LocalSheetId: ws.getId(), Hidden: null };
  changeNames(workbook, ranges.length ? [...others, own] : others);
}
