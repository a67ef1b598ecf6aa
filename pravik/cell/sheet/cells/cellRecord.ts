import { CellValueType } from '../../../common/numbers/constants.ts';
import type { SheetMemory } from '../../memory/SheetMemory.ts';

// The record of a cell: 16 bytes. The lowest 24 bits name the format, the 8 above are flags; then comes the formula's place in
// the workbook's table, and a number or the place of a text.

export const cellRecordSize = 16;

/** The low bits of the first word. */
export const formatMask = 0xff_ffff;

/** The record holds a cell. */
export const g_nCellFlag_init = 1;

export const CellRecord = { formula: 4, value: 8, dirtyFlag: 32, readingFlag: 64 } as const;

/** In files, the bit above the number of a cell's format: how its text is read aloud stands above it. */
export const shownReading = 1 << 24;

/** What a record holds as its value. */
export const ValueKind = { none: 0, number: 1, text: 2 } as const;

/** The flags that say what a record holds, and as which type of value. */
export const valueFlags = 0b1_1110;

/** The flags of a record: what it holds, as which type of value, and whether that is out of date. */
export const recordFlags = (kind: number, type: number, isDirty: boolean): number =>
  g_nCellFlag_init | (kind << 1) | (type << 3) | (isDirty ? CellRecord.dirtyFlag : 0);

/** Takes the content out of the records of some cells, whose formats stay. */
export function emptyRecords(store: SheetMemory, first: number, last: number): void {
  const end = Math.min(last, store.getMaxIndex());
  for (let row = Math.max(first, store.getMinIndex()); row <= end; row++) {
    const look = store.getInt32(row, 0);
    if (((look >>> 24) & g_nCellFlag_init) === 0) continue;
    store.setInt32(row, 0, (look & formatMask) | (recordFlags(ValueKind.none, CellValueType.Number, false) << 24));
    store.setInt32(row, CellRecord.formula, 0);
    store.setFloat64(row, CellRecord.value, 0);
  }
}

/** Whether the record at a place holds a value. */
const hasValueAt = (store: SheetMemory, row: number): boolean =>
  ((store.getInt32(row, 0) >>> 25) & 3) !== ValueKind.none;

/** Whether the record at a place holds a value or a formula. */
const isFilledAt = (store: SheetMemory, row: number): boolean =>
  hasValueAt(store, row) || store.getInt32(row, CellRecord.formula) > 0;

/** Whether some of a column's records do: formulas count before they are worked out, too. */
export function hasContent(store: SheetMemory, first: number, last: number): boolean {
  const end = Math.min(last, store.getMaxIndex());
  for (let row = Math.max(first, store.getMinIndex()); row <= end; row++) if (isFilledAt(store, row)) return true;
  return false;
}

/** Whether a record holds that or a format. */
const isUsedAt = (store: SheetMemory, row: number): boolean =>
  isFilledAt(store, row) || (store.getInt32(row, 0) & formatMask) !== 0;

/** The last row of a column that has content or, with the flag, a format; -1 where none has. */
export function lastRowIn(store: SheetMemory, hasFormats: boolean): number {
  const isFound = hasFormats ? isUsedAt : isFilledAt;
  for (let row = store.getMaxIndex(); row >= 0 && row >= store.getMinIndex(); row--)
    if (isFound(store, row)) return row;
  return -1;
}
