import { Range } from '../base/Range.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

// Results look like what they are made from. Made from an amount that was taken for a day, they look like days, and totals leave
// them out, until that is corrected.

/** The places on a sheet of results that have their look from a cell, or from such a result. */
export function resultsLike(ws: Worksheet, row: number, col: number): Range[] {
  const look = ws.getCell3(row, col).ofFirstCell((cell) => cell.getNumFormatStr());
  const isTaken = (cell: Cell): boolean => cell.getNumFormatStr() === look && cell.formatOfSources() === look;
  const found = new Map([[`${row} ${col}`, new Range(col, row, col, row)]]);
  // More are found on the way.
  for (const range of found.values())
    for (const reader of ws.workbook.dependencyFormulas.readersOf([{ ws, range }])) {
      const place = `${reader.row} ${reader.col}`;
      if (reader.ws !== ws || found.has(place)) continue;
      const cell = ws.getCell3(reader.row, reader.col);
      if (cell.ofFirstCell(isTaken)) found.set(place, new Range(reader.col, reader.row, reader.col, reader.row));
    }
  return [...found.values()].slice(1);
}

/** Gives results the look of what they are made from now. */
export function lookLikeSources(ws: Worksheet, results: readonly Range[]): void {
  for (const { r1, c1 } of results) ws._getCell(r1, c1, (cell) => cell.setNumFormat('General'));
  for (const { r1, c1 } of results) ws._getCell(r1, c1, (cell) => cell._adjustCellFormat());
}
