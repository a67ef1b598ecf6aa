import { addMethods, type MethodsIn } from '../../../common/base/methods.ts';
import { CellValueType } from '../../../common/numbers/constants.ts';
import { Range } from '../../base/Range.ts';
import type { SheetMemory } from '../../memory/SheetMemory.ts';
import type { CMultiTextElem } from '../../strings/CMultiTextElem.ts';
import type { CellXfs } from '../../styles/CellXfs.ts';
import { g_StyleCache } from '../../styles/StyleCache.ts';
import type { Worksheet } from '../Worksheet.ts';
import { cellFormatting } from './cellFormatting.ts';
import { cellFormulas } from './cellFormulas.ts';
import { CellRecord, formatMask, g_nCellFlag_init, recordFlags, ValueKind } from './cellRecord.ts';
import { cellValues } from './cellValues.ts';
import type { CellFormula } from './formulaServices.ts';

const groups = [cellValues, cellFormatting, cellFormulas] as const;

export interface Cell extends MethodsIn<typeof groups> {}

/**
 * A cell while somebody works with it. Sheets keep no such objects, only records: a cell is loaded from its record and
 * written back. At most one object stands for a record at a time: `Workbook.loadCells` lists those in use.
 */
export class Cell {
  readonly ws: Worksheet;
  nRow = -1;
  nCol = -1;
  xfs: CellXfs | null = null;
  formulaParsed: CellFormula | null = null;
  type: CellValueType = CellValueType.Number;
  number: number | null = null;
  text: string | null = null;
  multiText: readonly CMultiTextElem[] | null = null;
  /** The place of the text among the workbook's strings, as it was loaded; 0 after it changed. */
  textIndex = 0;
  /** The formula's value is out of date. */
  isDirty = false;
  /** How its text is read aloud stands above it, in programs that show that. */
  hasReading = false;
  _hasChanged = false;

  constructor(ws: Worksheet) {
    this.ws = ws;
  }

  /** Back to a cell without place and content. */
  clear(): void {
    this.nRow = -1;
    this.nCol = -1;
    this.empty();
    this._hasChanged = false;
  }

  private empty(): void {
    this.xfs = null;
    this.formulaParsed = null;
    this.type = CellValueType.Number;
    this.number = null;
    this.text = null;
    this.multiText = null;
    this.textIndex = 0;
    this.isDirty = false;
    this.hasReading = false;
  }

  /** Takes away value, formula and format. */
  clearData(): void {
    this.empty();
    this._hasChanged = true;
  }

  hasRowCol(): boolean {
    return this.nRow >= 0 && this.nCol >= 0;
  }

  setRowCol(row: number, col: number): void {
    this.nRow = row;
    this.nCol = col;
  }

  setChanged(value: boolean): void {
    this._hasChanged = value;
  }

  /** The cell alone, as a range. */
  getRange(): Range {
    return new Range(this.nCol, this.nRow, this.nCol, this.nRow);
  }

  getName(): string {
    return this.getRange().getName();
  }

  /** Nothing that removing the cell would take away. */
  isEmpty(): boolean {
    return this.isNullText() && !this.formulaParsed && !this.xfs;
  }

  setStyleInternal(xfs: CellXfs | null): void {
    const before = this.xfs?.num;
    this.xfs = xfs && g_StyleCache.addXf(xfs);
    this._hasChanged = true;
    if (before !== this.xfs?.num && this.ws.workbook.calcPr.fullPrecision === false) this.followNumFormat();
  }

  _toFlags(kind: number): number {
    return recordFlags(kind, this.type, this.isDirty) | (this.hasReading ? CellRecord.readingFlag : 0);
  }

  /** Answers the kind of value that the record holds. */
  _fromFlags(flags: number): number {
    this.type = ((flags >> 3) & 3) as CellValueType;
    this.isDirty = (flags & CellRecord.dirtyFlag) !== 0;
    this.hasReading = (flags & CellRecord.readingFlag) !== 0;
    return (flags >> 1) & 3;
  }

  /** The place of the cell's text among the workbook's strings. */
  getTextIndex(): number {
    if (this.textIndex === 0) {
      const { sharedStrings } = this.ws.workbook;
      this.textIndex = this.multiText ? sharedStrings.addMultiText(this.multiText) : sharedStrings.addText(this.text!);
    }
    return this.textIndex;
  }

  saveContent(opt_inCaseOfChange = false): void {
    if (!this.hasRowCol() || (opt_inCaseOfChange && !this._hasChanged)) return;
    this._hasChanged = false;
    const { ws, nRow } = this;
    ws.sheetMergedStyles.version++;
    // An undo may have left the empty record of a cell behind the sheet's end.
    ws.coverCell(nRow, this.nCol);
    const store = ws.getColData(this.nCol);
    store.checkIndex(nRow);
    const hasText = this.text !== null || this.multiText !== null;
    const kind = this.number !== null ? ValueKind.number : hasText ? ValueKind.text : ValueKind.none;
    store.setInt32(nRow, 0, (this.xfs?.getIndexNumber() ?? 0) | (this._toFlags(kind) << 24));
    const formula = this.formulaParsed && ws.workbook.workbookFormulas.add(this.formulaParsed);
    store.setInt32(nRow, CellRecord.formula, formula?.getIndexNumber() ?? 0);
    if (kind === ValueKind.number) store.setFloat64(nRow, CellRecord.value, this.number!);
    else if (kind === ValueKind.text) store.setInt32(nRow, CellRecord.value, this.getTextIndex());
  }

  /** Loads the cell at a place. False where there is none: the cell is then empty. */
  loadContent(row: number, col: number, opt_sheetMemory?: SheetMemory): boolean {
    this.clear();
    this.nRow = row;
    this.nCol = col;
    const { ws } = this;
    const store = opt_sheetMemory ?? ws.getColDataNoEmpty(col);
    if (!store?.hasIndex(row)) return false;
    const word = store.getInt32(row, 0);
    const flags = word >>> 24;
    if (!(flags & g_nCellFlag_init)) return false;
    const kind = this._fromFlags(flags);
    const xfIndex = word & formatMask;
    if (xfIndex > 0) this.xfs = g_StyleCache.getXf(xfIndex) ?? null;
    const formula = store.getInt32(row, CellRecord.formula);
    if (formula > 0) this.formulaParsed = ws.workbook.workbookFormulas.get(formula) ?? null;
    if (kind === ValueKind.number) this.number = store.getFloat64(row, CellRecord.value);
    else if (kind === ValueKind.text) {
      this.textIndex = store.getInt32(row, CellRecord.value);
      const entry = ws.workbook.sharedStrings.get(this.textIndex) ?? '';
      if (typeof entry === 'string') this.text = entry;
      else this.multiText = entry;
    }
    return true;
  }

  /** A copy on the same sheet, with a formula of its own. */
  duplicate(): Cell {
    const copy = new Cell(this.ws);
    this.copyContent(copy);
    if (this.formulaParsed) copy.formulaParsed = this.copyFormula(copy);
    return copy;
  }

  /** A copy for another sheet. */
  clone(newWs: Worksheet = this.ws): Cell {
    const copy = new Cell(newWs);
    this.copyContent(copy);
    if (this.formulaParsed) {
      copy.setFormulaInternal(this.copyFormula(copy));
      newWs.workbook.dependencyFormulas.addToBuildDependencyCell(copy);
    }
    return copy;
  }

  private copyContent(copy: Cell): void {
    copy.setRowCol(this.nRow, this.nCol);
    copy.xfs = this.xfs;
    copy.type = this.type;
    copy.hasReading = this.hasReading;
    copy.number = this.number;
    copy.text = this.text;
    copy.multiText = this.multiText;
    copy._hasChanged = true;
  }
}
addMethods(Cell, groups);
