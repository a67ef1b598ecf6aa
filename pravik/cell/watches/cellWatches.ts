/*
 * Reads and rewrites the watched cells of a sheet, which are held as bytes in one kept record and
 * not as objects. watchesOf decodes that record anew at each call; addWatches and removeWatches
 * compare its result with the cells they are given, and setWatches encodes the whole new list and
 * swaps the record inside changeBelongings. Both call setWatches only when the list has grown or
 * shrunk, so a call that alters nothing leaves the sheet's kept items alone.
 */
import {
  c_oSerWorksheetsTypes as SheetItem,
  c_oSerCellWatch as Watch,
} from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { closeItem, items, properties } from '../../common/base/memory/itemFraming.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { Range } from '../base/Range.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';
import { changeBelongings } from '../belongings/followers.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

/** So many cells of a selection are watched. */
export const c_nKweMaxAddCellWatchesCount = 1000;

/** The cells of a sheet whose values somebody keeps an eye on. */
export function watchesOf(ws: Worksheet): Range[] {
  const record = keptOf(ws).find(({ item }) => item === SheetItem.CellWatches);
  const cells: Range[] = [];
  if (!record) return cells;
  const stream = new FT_Stream2(record.bytes);
  items.read(stream, record.bytes.length, (item, length) => {
    if (item !== SheetItem.CellWatch) return;
    properties.read(stream, length, (property, size) => {
      // Other properties, and names for which the cache has no range, add nothing to the list.
      const cell = property === Watch.R ? g_oRangeCache.getKweRange(stream.GetString2LE(size)) : null;
      if (cell) cells.push(cell);
    });
  });
  return cells;
}

function setWatches(ws: Worksheet, cells: readonly Range[]): void {
  const memory = new CMemory(true);
  memory.Init(256);
  for (const cell of cells) {
    const place = items.open(memory, SheetItem.CellWatch);
    properties.text(memory, Watch.R, cell.getName());
    closeItem(memory, place);
  }
  // The new record replaces the old one and goes behind the others; when no cell is left, it is
  // dropped, not stored empty.
  const others = keptOf(ws).filter(({ item }) => item !== SheetItem.CellWatches);
  const record = { item: SheetItem.CellWatches, bytes: memory.GetDataUint8().slice() };
  changeBelongings(ws, () => {
    ws.kept = cells.length ? [...others, record] : others;
  });
}

/** Watches each cell of a range; those that are watched already count among the ones that there is room for. */
export function addWatches(ws: Worksheet, { c1, r1, c2, r2 }: Range): void {
  const known = watchesOf(ws);
  const cells = [...known];
  let count = 0;
  // The count rises for each cell visited, watched already or not, and starts anew with each call:
  // of A1:B600, rows 1 to 500 are taken.
  for (let row = r1; row <= r2 && count < c_nKweMaxAddCellWatchesCount; row++)
    for (let col = c1; col <= c2 && count < c_nKweMaxAddCellWatchesCount; col++, count++) {
      const cell = new Range(col, row, col, row);
      // Comparing with the old list is enough, since the loops visit no cell twice.
      if (!known.some((one) => one.isEqual(cell))) cells.push(cell);
    }
  if (cells.length > known.length) setWatches(ws, cells);
}

/** Watches some cells no longer. */
export function removeWatches(ws: Worksheet, cells: readonly Range[]): void {
  const known = watchesOf(ws);
  const left = known.filter((one) => !cells.some((cell) => cell.isEqual(one)));
  if (left.length < known.length) setWatches(ws, left);
}
