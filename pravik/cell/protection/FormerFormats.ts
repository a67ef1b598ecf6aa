/*
 * Rebuilds the formats that cells had before a step from the old values in its history items. The
 * constructor walks the changes in the order given, which has to be the order they were made in,
 * and keeps the earliest format of each cell. A lookup tries that record first, then the inherited
 * format inside blocks that were moved or covered, and elsewhere the present format.
 */
import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import type { Range } from '../base/Range.ts';
import type { SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import type {
  UndoRedoData_CellData,
  UndoRedoData_CellSimpleData,
  UndoRedoData_FromTo,
} from '../history/UndoRedoData.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { StoredBlock, StoredBlocks } from '../sheet/worksheetMove.ts';
import type { CellXfs } from '../styles/CellXfs.ts';

/** The cells of a sheet that a change moves or covers, as they were before. */
export const blocksBefore = (ws: Worksheet, { Type, Data }: SpreadsheetHistoryItem): readonly StoredBlock[] =>
  Type === items.historyitem_Worksheet_MoveCells
    ? (Data as UndoRedoData_FromTo<StoredBlocks>).from.blocks.filter((block) => block.ws === ws)
    : [];

/**
 * The space keeps cells apart: without it, row 1, column 11 and row 11, column 1 would both give
 * "111".
 */
const keyOf = (row: number, col: number): string => `${row} ${col}`;

/** The formats that the cells of a sheet had before a step, which may have brought others. */
export class FormerFormats {
  private readonly formats = new Map<string, CellXfs | null>();
  /** Where the sheet had no cells but those that are listed. */
  private readonly known: Range[] = [];

  constructor(
    private readonly ws: Worksheet,
    changes: readonly SpreadsheetHistoryItem[],
  ) {
    for (const change of changes) {
      const { Type, Data } = change;
      if (Type >> 8 === items.historyitem_Cell_SetStyle >> 8 || Type === items.historyitem_Worksheet_RemoveCell)
        this.takeCell(Type, Data as UndoRedoData_CellSimpleData);
      for (const block of blocksBefore(ws, change)) {
        block.forEach(({ nRow, nCol, xfs }) => {
          this.take(nRow, nCol, xfs);
        });
        // Comes after the cells of the block are taken, since `take` skips whatever lies in a
        // known range.
        this.known.push(block.bbox);
      }
    }
  }

  /**
   * The old format sits in a different place for each type. A change that tells no old style
   * records nothing, so a later one still can.
   */
  private takeCell(type: number, { nRow, nCol, oOldVal, oldStyle }: UndoRedoData_CellSimpleData): void {
    if (type === items.historyitem_Worksheet_RemoveCell)
      this.take(nRow, nCol, (oOldVal as UndoRedoData_CellData).style);
    else if (type === items.historyitem_Cell_SetStyle) this.take(nRow, nCol, oOldVal as CellXfs | null);
    else if (oldStyle !== undefined) this.take(nRow, nCol, oldStyle);
  }

  /** The first change tells. */
  private take(row: number, col: number, xfs: CellXfs | null): void {
    const key = keyOf(row, col);
    if (!this.formats.has(key) && !this.known.some((range) => range.contains(col, row))) this.formats.set(key, xfs);
  }

  at(row: number, col: number): CellXfs | null {
    const xfs = this.formats.get(keyOf(row, col));
    // Null is a recorded answer, a cell without a format; undefined means that no change told of
    // it.
    if (xfs !== undefined) return xfs;
    const wasEmpty = this.known.some((range) => range.contains(col, row));
    return wasEmpty ? this.ws.getInheritedFormat(row, col) : this.ws.getCellFormat(row, col);
  }
}
