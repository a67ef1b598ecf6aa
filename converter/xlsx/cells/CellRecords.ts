import { XLSB } from '#pravik/common/base/codes/binary/spreadsheetBinary.ts';
import type { CMemory } from '#pravik/common/base/memory/CMemory.ts';

const rowHeaderSize = 17;
const cellStart = 8;

/** Writes the records of rows and cells as the editor reads them. There can be a million: nothing is made for any of them. */
export class CellRecords {
  constructor(readonly memory: CMemory) {}

  /** Stands before the first row, and behind the last. */
  writeMark(isEnd: boolean): void {
    this.startRecord(isEnd ? XLSB.rt_END_SHEET_DATA : XLSB.rt_BEGIN_SHEET_DATA, 0);
  }

  private startRecord(type: number, size: number): void {
    const { memory } = this;
    if (type > 0x7f) memory.WriteByte((type & 0x7f) | 0x80);
    memory.WriteByte(type > 0x7f ? type >>> 7 : type);
    let rest = size;
    for (; rest > 0x7f; rest >>>= 7) memory.WriteByte((rest & 0x7f) | 0x80);
    memory.WriteByte(rest);
  }

  /** The height is in twentieths of a point, 0 for one that nobody has said. */
  writeRow(row: number, height: number, style = 0, edges = 0, flags = 0, hasReading = 0): void {
    const { memory } = this;
    this.startRecord(XLSB.rt_ROW_HDR, rowHeaderSize);
    memory.WriteLong(row);
    memory.WriteLong(style);
    memory.WriteUShort(height);
    memory.WriteByte(edges);
    memory.WriteByte(flags);
    memory.WriteByte(hasReading);
    memory.WriteLong(0);
  }

  /** What a cell's record begins with; its value of that size follows. */
  startCell(type: number, column: number, style: number, size: number): void {
    this.startRecord(type, cellStart + size);
    this.memory.WriteLong(column);
    this.memory.WriteLong(style);
  }

  writeNumber(column: number, style: number, value: number): void {
    this.startCell(XLSB.rt_CELL_REAL, column, style, 8);
    this.memory.WriteDouble2(value);
  }

  /** A text by its place among the shared ones. */
  writeShared(column: number, style: number, place: number): void {
    this.startCell(XLSB.rt_CELL_ISST, column, style, 4);
    this.memory.WriteLong(place);
  }

  writeLogical(column: number, style: number, value: boolean): void {
    this.startCell(XLSB.rt_CELL_BOOL, column, style, 1);
    this.memory.WriteBool(value);
  }
}
