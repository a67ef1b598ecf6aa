import { notAvailable } from '../../common/charts/model/constants.ts';
import type { SourceCell, SourceCells } from '../../common/charts/model/data.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import { gc_nMaxCol0 } from '../base/limits.ts';
import type { Range } from '../base/Range.ts';
import { parseFormula } from '../calculation/parse.ts';
import { quoted } from '../calculation/rewriteFormula.ts';
import type { Reading } from '../dependencies/nodes.ts';
import { linkText } from '../external/linkTexts.ts';
import { formulaEngine } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

// What charts read of cells.

/** Before a name may stand the file that the workbook was saved as. */
const ownFile = /^(?:'[^'[\]!]+\.xl\w{1,2}'|[^'[\]!]+\.xl\w{1,2})!/i;

/** The cells that the formula of a chart stands for, in its order. Names and tables may mean others from time to time. */
export const rangesOf = (formula: string, ws: Worksheet): readonly Reading[] =>
  formulaEngine.findCells?.(formula.replace(/^=/, '').replace(ownFile, ''), ws, 0, 0) ?? [];

/** The cells that somebody means by a text; none for what only reckons with cells. */
export function cellsNamed(text: string, ws: Worksheet): readonly Reading[] {
  const node = parseFormula(text.replace(/^=/, ''));
  const parts = node?.kind === 'union' ? node.parts : [node];
  const areNames = parts.every((one) => one?.kind === 'range' || one?.kind === 'name' || one?.kind === 'table');
  return areNames ? rangesOf(text, ws) : [];
}

/** The one block of cells that somebody means by a text. */
export function blockNamed(text: string, ws: Worksheet): Reading | null {
  const [block, ...others] = cellsNamed(text, ws);
  return block && !others.length ? block : null;
}

export function formulaOf({ ws, range }: Reading): string {
  const number = ws.workbook.linkOwner?.workbook.getExternalIndexByWorksheet(ws);
  const sheet = number ? linkText(number, ws.getName()) : `${quoted(ws.getName())}!`;
  return sheet + range.getAbsName();
}

/** The formula of all these cells. */
export function formulaOfAll(readings: readonly Reading[]): string {
  const formulas = readings.map(formulaOf).join(',');
  return readings.length > 1 ? `(${formulas})` : formulas;
}

/** A chart leaves room for values to come, but not as many as whole columns have. */
const mostPoints = 32_000;
/** The part of a range that a chart reads. */
export const readPart = (reading: Reading): Range =>
  Math.max(reading.range.getWidth(), reading.range.getHeight()) > mostPoints || reading.range.getWidth() > gc_nMaxCol0
    ? usedPart(reading)
    : reading.range.clone();

/** The part of a range in which there can be anything. */
export function usedPart({ ws, range }: Reading): Range {
  const used = range.clone();
  used.r2 = Math.max(used.r1, Math.min(used.r2, ws.getRowsCount() - 1));
  used.c2 = Math.max(used.c1, Math.min(used.c2, ws.getColsCount() - 1));
  return used;
}

/** A cell as charts keep it; null for an empty one. */
export function cellFor(ws: Worksheet, row: number, col: number, isNumber: boolean): SourceCell | null {
  let found: SourceCell | null = null;
  ws._getCellNoEmpty(row, col, (cell) => {
    if (!cell || cell.isNullTextString()) return;
    const { number, type } = cell;
    const isPlain = number !== null && type === CellValueType.Number;
    const numFormatStr = cell.getNumFormatStr();
    if (isNumber && type === CellValueType.Error && cell.text === notAvailable) return;
    // Texts are numbers without height.
    if (isNumber) found = { val: isPlain ? number : 0, numFormatStr };
    else
      found = {
        val: isPlain && oNumFormatCache.get(numFormatStr).isDateTimeFormat() ? number : cell.getValue(),
        number: isPlain ? number : null,
        numFormatStr,
      };
  });
  return found;
}

/** The cells of some ranges one after the other. Hidden ones can be left out. */
export function cellsOf(readings: readonly Reading[], isNumber: boolean, isWithHidden = true): (SourceCell | null)[] {
  return readings.flatMap((reading) => {
    const { ws } = reading;
    const { r1, c1, r2, c2 } = readPart(reading);
    const cells: (SourceCell | null)[] = [];
    for (let row = r1; row <= r2; row++) {
      if (!isWithHidden && ws.getRowHidden(row)) continue;
      for (let col = c1; col <= c2; col++)
        if (isWithHidden || !ws.getColHidden(col)) cells.push(cellFor(ws, row, col, isNumber));
    }
    return cells;
  });
}

/** Whether there is something that a chart could show. */
export const hasNumbers = (reading: Reading): boolean =>
  cellsOf([reading], false).some((cell) => typeof (cell?.number ?? cell?.val) === 'number');

export const sourceOf = (readings: Reading | readonly Reading[], isNumber: boolean): SourceCells => {
  const all = [readings].flat();
  const NumCache = cellsOf(all, isNumber);
  return { Formula: formulaOfAll(all), NumCache, formatCode: NumCache[0]?.numFormatStr ?? null };
};
