import { ECellTypeType } from '../../common/base/codes/binary/spreadsheetBinary.ts';
import type { KeptItems } from '../../common/base/records/keptItems.ts';
import { CellValueType, c_oKweNumFormatType } from '../../common/numbers/constants.ts';
import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import { Range } from '../base/Range.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';
import { errorOf, type Scalar } from '../calculation/values.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import { cErrorOrigin } from '../sheet/cells/errorTexts.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

// What a workbook knows of the cells of another one: those that its formulas read, with the values that they had last.

export const nameOfCell = (row: number, col: number): string => new Range(col, row, col, row).getName();

const isNumber = (text: string): boolean => text.trim() !== '' && Number.isFinite(Number(text));

export class ExternalCell {
  Ref: string | null = null;
  /** `ECellTypeType`. */
  CellType: number | null = null;
  CellValue: string | null = null;
  vm: number | null = null;
  kept?: KeptItems | undefined;
  /** A formula wants it, and nobody has read it yet. */
  isUnread = false;

  constructor(Ref: string | null = null) {
    this.Ref = Ref;
  }

  getRange(): Range | null {
    return this.Ref ? g_oRangeCache.getKweRange(this.Ref) : null;
  }

  /** Null for an empty one. */
  getFormulaValue(): Scalar {
    const text = this.CellValue;
    if (text === null || text === '') return null;
    switch (this.CellType) {
      case ECellTypeType.celltypeBool:
        return text === '1' || text.toUpperCase() === 'TRUE';
      case ECellTypeType.celltypeError:
        return errorOf(text);
      case ECellTypeType.celltypeStr:
      case ECellTypeType.celltypeSharedString:
      case ECellTypeType.celltypeInlineStr:
        return text;
      default:
        return isNumber(text) ? Number(text) : text;
    }
  }

  /** Takes what a cell of the source holds. Answers whether that is something else than before. */
  initFromCell(cell: Cell, isUpdate = false): boolean {
    if (!isUpdate) this.Ref = nameOfCell(cell.nRow, cell.nCol);
    const { CellType, CellValue } = this;
    this.isUnread = false;
    this.CellValue = valueIn(cell);
    this.CellType = typeOf(cell);
    return this.CellValue !== CellValue || this.CellType !== CellType;
  }

  setUnknown(): void {
    this.isUnread = true;
    this.CellType = ECellTypeType.celltypeError;
    this.CellValue = cErrorOrigin.ref;
  }

  clone(): ExternalCell {
    return Object.assign(new ExternalCell(), this);
  }
}

function valueIn(cell: Cell): string {
  const number = cell.getNumberValue();
  if (number !== null) return String(number);
  // Errors have their names in the language of the person only where they are shown.
  return cell.type === CellValueType.Error ? (cell.text ?? '') : cell.getValueWithoutFormat();
}

function typeOf(cell: Cell): number | null {
  if (cell.isNullText()) return null;
  switch (cell.type) {
    case CellValueType.String:
      return ECellTypeType.celltypeStr;
    case CellValueType.Bool:
      return ECellTypeType.celltypeBool;
    case CellValueType.Error:
      return ECellTypeType.celltypeError;
    default: {
      const format = oNumFormatCache.get(cell.getNumFormatStr());
      const isDay = format.isDateTimeFormat() && format.getType() !== c_oKweNumFormatType.Time;
      return isDay ? ECellTypeType.celltypeDate : ECellTypeType.celltypeNumber;
    }
  }
}

export class ExternalRow {
  R: number | null = null;
  Cell: ExternalCell[] = [];
  kept?: KeptItems | undefined;

  getCell(col: number, isMade = false): ExternalCell | null {
    const known = this.Cell.find((cell) => cell.getRange()?.c1 === col);
    if (known || !isMade) return known ?? null;
    const cell = new ExternalCell(nameOfCell(this.R! - 1, col));
    this.Cell.push(cell);
    return cell;
  }

  clone(): ExternalRow {
    return Object.assign(new ExternalRow(), this, { Cell: this.Cell.map((cell) => cell.clone()) });
  }
}

const keyOf = ({ r1, c1, r2, c2 }: Range): string => `${r1} ${c1} ${r2} ${c2}`;

/** Of whole columns, no more than this is kept as unknown. */
const mostUnknown = 1000;

export class ExternalSheetDataSet {
  SheetId: number | null = null;
  /** The sheet could not be read when somebody wanted to. */
  RefreshError: boolean | null = null;
  Row: ExternalRow[] = [];
  kept?: KeptItems | undefined;
  /** The file says nothing of the sheet: this only notes what formulas read. */
  isSilent = false;
  /** What the formulas of the file read. Files leave out cells that are empty. */
  private readonly asked = new Set<string>();
  /** Of these, the blocks of several cells. */
  private readonly areas: Range[] = [];
  private wasFilled = false;
  /** What was read of the source since then, with its empty cells. */
  private readonly whole = new Set<string>();
  private readonly wholeAreas: Range[] = [];
  /** Formulas want cells that nobody has read yet. */
  private isWaiting = false;

  constructor(sheetId: number | null = null) {
    this.SheetId = sheetId;
  }

  /** What was read of a file is complete. Rows are in order there, as a rule. */
  endReading(): void {
    this.Row = this.Row.filter(({ R }) => R !== null).sort((first, second) => first.R! - second.R!);
    // Errors may stand there because nobody has read the source.
    this.wasFilled = this.Row.some(({ Cell }) => Cell.some(({ CellValue }) => CellValue !== cErrorOrigin.ref));
  }

  /** The place of the first row that has at least this number. */
  private placeOf(number: number): number {
    let [start, end] = [0, this.Row.length];
    while (start < end) {
      const middle = (start + end) >> 1;
      if (this.Row[middle]!.R! < number) start = middle + 1;
      else end = middle;
    }
    return start;
  }

  getRow(number: number, isMade = false): ExternalRow | null {
    const place = this.placeOf(number);
    const known = this.Row[place];
    if (known?.R === number) return known;
    if (!isMade) return null;
    const row = new ExternalRow();
    row.R = number;
    this.Row.splice(place, 0, row);
    return row;
  }

  /** Cells that formulas read since the file was written. */
  noteAsked(range: Range): void {
    const key = keyOf(range);
    if (this.asked.has(key)) return;
    this.asked.add(key);
    if (!range.isOneCell()) this.areas.push(range);
  }

  /** Whether all of some cells was read: what is missing there is empty. */
  private isComplete(range: Range): boolean {
    const isIn = (areas: readonly Range[]): boolean => areas.some((area) => area.containsRange(range));
    const key = keyOf(range);
    if (this.whole.has(key) || isIn(this.wholeAreas)) return true;
    return this.wasFilled && (this.asked.has(key) || isIn(this.areas));
  }

  /** Whether anything is known of some cells, if only that they are empty. */
  isKnown(range: Range): boolean {
    const key = keyOf(range);
    if (this.whole.has(key)) return true;
    if (this.asked.has(key)) return this.wasFilled;
    if (this.isComplete(range)) {
      this.asked.add(key);
      return true;
    }
    return this.hasCell(range, () => true);
  }

  /** Whether all of a range was read. */
  isWhole(range: Range): boolean {
    return this.whole.has(keyOf(range));
  }

  wasAsked(range: Range): boolean {
    return this.asked.has(keyOf(range));
  }

  /** Cells that nobody has read are an error until somebody does, also where others beside them are known. */
  addUnknown(range: Range): ExternalCell[] {
    const { r1, c1, r2, c2 } = range;
    const most = (r2 - r1 + 1) * (c2 - c1 + 1) > mostUnknown ? 1 : mostUnknown;
    const added: ExternalCell[] = [];
    if (this.isComplete(range)) return added;
    for (let row = r1; row <= r2; row++)
      for (let col = c1; col <= c2; col++) {
        if (added.length === most) return added;
        if (this.getRow(row + 1)?.getCell(col) || this.isComplete(new Range(col, row, col, row))) continue;
        const cell = this.getRow(row + 1, true)!.getCell(col, true)!;
        cell.setUnknown();
        this.isWaiting = true;
        added.push(cell);
      }
    return added;
  }

  /** Whether some cells are still to be read: what counts or looks up would leave them out as errors. */
  hasUnread(range: Range): boolean {
    return this.isWaiting && !this.isComplete(range) && this.hasCell(range, (cell) => cell.isUnread);
  }
  private hasCell(range: Range, isMeant: (cell: ExternalCell) => boolean): boolean {
    for (let place = this.placeOf(range.r1 + 1); place < this.Row.length; place++) {
      const { R, Cell } = this.Row[place]!;
      if (R! > range.r2 + 1) return false;
      if (Cell.some((cell) => isMeant(cell) && cell.getRange()?.isIntersect(range))) return true;
    }
    return false;
  }

  /** Takes cells of the source, also empty ones. */
  initFromSheet(sheet: Worksheet, ranges: readonly Range[]): void {
    for (const range of ranges) {
      const key = keyOf(range);
      if (!this.whole.has(key) && !range.isOneCell()) this.wholeAreas.push(range);
      this.whole.add(key);
      const r2 = Math.min(range.r2, Math.max(range.r1, sheet.getRowsCount() - 1));
      const c2 = Math.min(range.c2, Math.max(range.c1, sheet.getColsCount() - 1));
      sheet.getRange3(range.r1, range.c1, r2, c2)._foreach((cell) => {
        this.getRow(cell.nRow + 1, true)!
          .getCell(cell.nCol, true)!
          .initFromCell(cell);
      });
    }
  }

  /** Reads all cells that are known again. Answers whether any has changed. */
  updateFromSheet(sheet: Worksheet): boolean {
    let isChanged = false;
    this.isWaiting = false;
    for (const { Cell: cells } of this.Row)
      for (const known of cells) {
        const range = known.getRange();
        if (range)
          sheet.getRange3(range.r1, range.c1, range.r1, range.c1)._foreach((cell) => {
            isChanged = known.initFromCell(cell, true) || isChanged;
          });
      }
    return isChanged;
  }

  clone(): ExternalSheetDataSet {
    const copy = new ExternalSheetDataSet();
    for (const key of this.asked) copy.asked.add(key);
    for (const key of this.whole) copy.whole.add(key);
    copy.areas.push(...this.areas);
    copy.wholeAreas.push(...this.wholeAreas);
    return Object.assign(copy, {
      SheetId: this.SheetId,
      RefreshError: this.RefreshError,
      Row: this.Row.map((row) => row.clone()),
      kept: this.kept,
      isSilent: this.isSilent,
      wasFilled: this.wasFilled,
      isWaiting: this.isWaiting,
    });
  }
}

/** A name of the other workbook that formulas use. */
export class ExternalDefinedName {
  Name: string | null = null;
  /** May begin with "=". */
  RefersTo: string | null = null;
  /** The place of the sheet that it belongs to. */
  SheetId: number | null = null;
  kept?: KeptItems | undefined;

  get formula(): string {
    return (this.RefersTo ?? '').replace(/^=/, '');
  }

  clone(): ExternalDefinedName {
    return Object.assign(new ExternalDefinedName(), this);
  }
}
