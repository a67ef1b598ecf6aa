import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { hasContent, lastRowIn } from '../sheet/cells/cellRecord.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

// Where cells with content begin and end.

export function isAnyFilled(sheet: Worksheet, r1: number, c1: number, r2: number, c2: number): boolean {
  if (r1 < 0 || c1 < 0 || r2 > gc_nMaxRow0 || c2 > gc_nMaxCol0) return false;
  for (let col = c1; col <= c2; col++) {
    const store = sheet.getColDataNoEmpty(col);
    if (store && hasContent(store, r1, r2)) return true;
  }
  return false;
}

/**
 * The next cell in a direction where content ends or begins; the last one of the sheet where there is no more. Nobody goes to
 * hidden cells: what is typed next would fall on what isn't seen.
 */
export function nextEdge(sheet: Worksheet, row: number, col: number, rows: number, cols: number): Range {
  const isFilled = (r: number, c: number): boolean => isAnyFilled(sheet, r, c, r, c);
  const isHidden = (r: number, c: number): boolean => (rows ? sheet.getRowHidden(r) : sheet.getColHidden(c));
  const lastRow = sheet.cellsByColRowsCount - 1;
  const lastCol = sheet.getColDataLength() - 1;
  const isInside = (r: number, c: number): boolean => r >= 0 && c >= 0 && r <= lastRow && c <= lastCol;
  const after = (r: number, c: number): [row: number, col: number] => {
    let next: [row: number, col: number] = [r + rows, c + cols];
    while (isInside(...next) && isHidden(...next)) next = [next[0] + rows, next[1] + cols];
    return next;
  };
  let [r, c] = after(row, col);
  if (isFilled(row, col) && isFilled(r, c)) {
    for (let next = after(r, c); isFilled(...next); next = after(r, c)) [r, c] = next;
    return new Range(c, r, c, r);
  }
  while (isInside(r, c) && !isFilled(r, c)) [r, c] = after(r, c);
  if (isInside(r, c)) return new Range(c, r, c, r);
  const end = (step: number, now: number, last: number): number => (step > 0 ? last : step < 0 ? 0 : now);
  [r, c] = [end(rows, row, gc_nMaxRow0), end(cols, col, gc_nMaxCol0)];
  while ((r !== row || c !== col) && isHidden(r, c)) [r, c] = [r - rows, c - cols];
  return new Range(c, r, c, r);
}

/** Where a selection goes on to: content ends where it does beside the active cell, however wide the selection is. */
export function nextEnd(sheet: Worksheet, active: Range, end: Range, rows: number, cols: number): Range {
  const row = rows === 0 ? end.r1 : nextEdge(sheet, end.r1, active.c1, rows, 0).r1;
  const col = cols === 0 ? end.c1 : nextEdge(sheet, active.r1, end.c1, 0, cols).c1;
  return new Range(col, row, col, row);
}

/** The cells around one that hang together: empty ones surround them. */
export function regionAround(sheet: Worksheet, row: number, col: number): Range {
  const region = new Range(col, row, col, row);
  let isGrowing = true;
  while (isGrowing) {
    const { c1, r1, c2, r2 } = region;
    const [left, right] = [
      (): number => Math.max(0, region.c1 - 1),
      (): number => Math.min(gc_nMaxCol0, region.c2 + 1),
    ];
    while (isAnyFilled(sheet, region.r1 - 1, left(), region.r1 - 1, right())) region.r1--;
    while (isAnyFilled(sheet, region.r2 + 1, left(), region.r2 + 1, right())) region.r2++;
    while (isAnyFilled(sheet, region.r1, region.c1 - 1, region.r2, region.c1 - 1)) region.c1--;
    while (isAnyFilled(sheet, region.r1, region.c2 + 1, region.r2, region.c2 + 1)) region.c2++;
    isGrowing = region.c1 < c1 || region.r1 < r1 || region.c2 > c2 || region.r2 > r2;
  }
  return region;
}

/** Of a range that goes on to the end of the sheet, the part down to the last row with content, and up to the last column. */
export function withinData(sheet: Worksheet, { c1, r1, c2, r2 }: Range): Range {
  const [isOpenBelow, isOpenBeside] = [r2 === gc_nMaxRow0, c2 === gc_nMaxCol0];
  if (!isOpenBelow && !isOpenBeside) return new Range(c1, r1, c2, r2);
  let [lastRow, lastCol] = [r1, c1];
  for (const [col, store] of sheet.cellsByCol.entries()) {
    const row = store ? lastRowIn(store, false) : -1;
    lastRow = Math.max(lastRow, row);
    if (row >= 0) lastCol = Math.max(lastCol, col);
  }
  return new Range(c1, r1, isOpenBeside ? lastCol : c2, isOpenBelow ? lastRow : r2);
}

/** The rows behind the last one of a range that has something. */
export function freeEnd(sheet: Worksheet, { c1, r1, c2, r2 }: Range): Range | null {
  let first = r1;
  sheet.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell, row) => {
    if (cell.hasContent()) first = row + 1;
  });
  return first <= r2 ? new Range(c1, first, c2, r2) : null;
}
