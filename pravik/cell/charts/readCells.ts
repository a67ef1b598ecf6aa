import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import type { SourceCell, SourceCells } from '../../common/charts/model/data.ts';
import type { Range } from '../base/Range.ts';
import { toKeptReferences, toShownReferences } from '../base/referenceStyle.ts';
import type { Reading } from '../dependencies/nodes.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { cellFor, cellsOf, formulaOfAll, rangesOf, readPart } from './chartCells.ts';

const isBlock = ({ r1, c1, r2, c2 }: Range): boolean => r2 > r1 && c2 > c1;

/** The lines of a block whose cells stand at the same points: its columns, or its rows where there are fewer of them. */
export function linesOf(reading: Reading, isWithHidden: boolean, isDown?: boolean): (SourceCell | null)[][] {
  const { ws } = reading;
  const { r1, c1, r2, c2 } = readPart(reading);
  const [width, height] = [c2 - c1 + 1, r2 - r1 + 1];
  const isInColumns = isDown ?? height >= width;
  const across = Array.from({ length: width }, (_, at) => c1 + at);
  const down = Array.from({ length: height }, (_, at) => r1 + at);
  const cols = isWithHidden || isInColumns ? across : across.filter((col) => !ws.getColHidden(col));
  const rows = isWithHidden || !isInColumns ? down : down.filter((row) => !ws.getRowHidden(row));
  return isInColumns
    ? cols.map((col) => rows.map((row) => cellFor(ws, row, col, false)))
    : rows.map((row) => cols.map((col) => cellFor(ws, row, col, false)));
}

/** The names of several levels that a block of cells is for a chart; null for one line of cells. */
export function levelsIn(readings: readonly Reading[], isWithHidden: boolean, isDown?: boolean): SourceCells['lines'] {
  const [first, ...others] = readings;
  return first && !others.length && isBlock(first.range) ? linesOf(first, isWithHidden, isDown) : null;
}

const sheetName = /^=?\(?(?:'((?:[^']|'')+)'|([^'!(),]+))!/;

/** The formulas of charts belong to no cell. */
const corner = { row: 0, col: 0 } as const;

/** The cells that a text names, or one of the error numbers. */
function readCells(ws: Worksheet, typed: string, isNumber: boolean): SourceCells | number {
  // A series may be called "C" without meaning a column.
  const text = /[=\d]/.test(typed) ? toKeptReferences(typed, corner) : typed;
  const readings = rangesOf(text, ws);
  if (readings.length === 0) {
    const [, quoted, plain] = sheetName.exec(text) ?? [];
    const name = quoted?.replaceAll("''", "'") ?? plain;
    const isMissing = name !== undefined && !ws.workbook.getWorksheetByName(name);
    return isMissing ? c_oKweError.ID.InvalidReference : c_oKweError.ID.DataRangeError;
  }
  const NumCache = cellsOf(readings, isNumber);
  return {
    Formula: formulaOfAll(readings),
    NumCache,
    formatCode: NumCache[0]?.numFormatStr ?? null,
    lines: isNumber ? null : levelsIn(readings, true),
  };
}

CChartSpace.cellReader = (space, text, isNumber) => readCells(space.worksheet as Worksheet, text, isNumber);
CChartSpace.formulaWriter = (formula) => toShownReferences(formula, corner);
