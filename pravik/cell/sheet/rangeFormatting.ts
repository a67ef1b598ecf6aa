/*
 * Gives worksheet ranges their methods for changing and reading cells. The plain format setters
 * are generated from the shared list, and those with special needs are written out; both end up in
 * one object. Changes to formats, values and merges run inside changeAsOne, which makes them one
 * step of the history. What is read comes from the first cell of the range.
 */
import { methodsOf } from '../../common/base/methods.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import {
  type FormatSetter,
  type FormatSetterMethods,
  formatSetterList,
  type RowColFormatSetter,
} from './formatSetters.ts';
import type { WorksheetRange } from './WorksheetRange.ts';

type Setters = Record<FormatSetter, (value: unknown) => void>;

/** The setters of cells for a whole range, as one step of the history. */
const setters = Object.fromEntries(
  formatSetterList.map(([name, { rowCol }]) => [
    name,
    function (this: WorksheetRange, value: unknown): void {
      // The same function serves rows, columns and cells, as each has a setter of this name.
      const set = (item: unknown): void => (item as Setters)[name](value);
      this.changeAsOne(() => {
        this.createCellOnRowColCross();
        // Formats without a history code for rows and columns are set on cells only.
        this._setProperty(rowCol ? set : null, rowCol ? set : null, set);
      });
    },
  ]),
) as FormatSetterMethods<FormatSetter & (RowColFormatSetter | FormatSetter)>;

const others = methodsOf<WorksheetRange>()({
  // The transaction is closed even if the change throws; the error still reaches the caller, and
  // what was changed by then is not taken back here.
  changeAsOne(change: () => void): void {
    const history = sheetHistory();
    history.Create_NewPoint();
    history.StartTransaction();
    try {
      change();
    } finally {
      history.EndTransaction();
    }
  },

  setNumFormat(code: string): void {
    this.changeAsOne(() => {
      this.createCellOnRowColCross();
      this._setProperty(
        (row) => row.setNumFormat(code),
        (col) => col.setNumFormat(code),
        (cell) => cell.setNumFormat(code),
      );
    });
  },

  setCellStyle(name: string): void {
    this.changeAsOne(() => {
      this.createCellOnRowColCross();
      // The setters answer a value, which is of no use here and is dropped.
      this._setProperty(
        (row) => void row.setCellStyle(name),
        (col) => void col.setCellStyle(name),
        (cell) => void cell.setCellStyle(name),
      );
    });
  },

  /** Sets what somebody typed into every cell. */
  setValue(text: string): void {
    this.changeAsOne(() => this._foreach((cell) => cell.setValue(text)));
  },

  /** Takes away values and formulas; formats stay. */
  cleanText(): void {
    // The cells themselves remain, unlike with cleanAll.
    this.changeAsOne(() => this._foreachNoEmpty((cell) => cell.setValue('')));
  },

  /** Removes cells altogether. */
  cleanAll(): void {
    const { worksheet } = this;
    this.changeAsOne(() => {
      this._foreachNoEmpty((cell, row, col) => worksheet._removeCell(row, col, cell));
    });
  },

  /** The format of the first cell, with what rows and columns give it. */
  getXfs(): CellXfs | null {
    return this.worksheet.getCellFormat(this.bbox.r1, this.bbox.c1);
  },

  getValue(): string {
    let text = '';
    this.worksheet._getCellNoEmpty(this.bbox.r1, this.bbox.c1, (cell) => {
      // A cell that does not exist reads as empty text.
      text = cell?.getValue() ?? '';
    });
    return text;
  },

  getValueForEdit(): string {
    let text = '';
    this.worksheet._getCellNoEmpty(this.bbox.r1, this.bbox.c1, (cell) => {
      text = cell?.getValueForEdit() ?? '';
    });
    return text;
  },

  /** The link of the first cell goes. */
  removeHyperlink(): void {
    const { workbook, hyperlinkManager } = this.worksheet;
    // While a step is undone or redone, this does nothing.
    if (workbook.bUndoChanges || workbook.bRedoChanges) return;
    const element = hyperlinkManager.getByCell(this.bbox.r1, this.bbox.c1);
    // The whole element goes, also where it covers more cells than the first.
    if (element) hyperlinkManager.removeElement(element);
  },

  /** Makes the range one cell. What the other cells held goes. */
  merge(): void {
    const { worksheet, bbox } = this;
    // Returns before a step of the history is made.
    if (bbox.isOneCell()) return;
    this.changeAsOne(() => {
      // Older merges go first, so that the new one does not overlap them.
      worksheet.mergeManager.remove(bbox, true);
      this._foreachNoEmpty((cell, row, col) => {
        // Merging B2:C3 keeps the value of B2 and empties C2, B3 and C3.
        if (row !== bbox.r1 || col !== bbox.c1) cell.setValue('');
      });
      // The manager gets its own copy of the box, apart from that of this range.
      worksheet.mergeManager.add(bbox.clone());
    });
  },

  unmerge(): void {
    this.changeAsOne(() => this.worksheet.mergeManager.remove(this.bbox, true));
  },

  // One merged area that touches the range is enough.
  hasMerged(): boolean {
    return this.worksheet.mergeManager.getAny(this.bbox) !== null;
  },
});

/**
 * A method written out would replace a generated one of the same name.
 */
export const rangeFormatting = { ...setters, ...others };
