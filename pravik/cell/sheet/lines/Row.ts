/*
 * Keeps a sheet's rows as 16-byte records in the sheet's `rowsData` and gives them an editable
 * form. A `Row` is filled by `loadContent`, altered through setters that mark it as changed, and
 * put back by `saveContent`; until then the record keeps its old contents. The free functions at
 * the top read records straight from the store where loading a whole row would be wasteful.
 * `toXLSB` and `fromXLSB` carry the same state to and from the row headers of files. Changes of
 * hiding are reported to the sheet's `hiddenManager`, and those of format and outline level go to
 * the history.
 */
import { XLSB } from '../../../common/base/codes/binary/spreadsheetBinary.ts';
import {
  historyitem_RowCol_SetStyle,
  historyitem_Worksheet_GroupRow,
} from '../../../common/base/codes/spreadsheetHistoryItems.ts';
import type { CMemory } from '../../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../../common/base/memory/FT_Stream2.ts';
import { addMethods, type MethodsIn } from '../../../common/base/methods.ts';
import { c_maxOutlineLevel, gc_nMaxCol0, gc_nMaxRow0 } from '../../base/limits.ts';
import { Range } from '../../base/Range.ts';
import { sheetHistory } from '../../history/SpreadsheetHistory.ts';
import type { UndoRedoClass } from '../../history/UndoRedoClass.ts';
import { UndoRedoData_IndexSimpleProp } from '../../history/UndoRedoData.ts';
import { g_oUndoRedoRow, g_oUndoRedoWorksheet } from '../../history/undoRedoClasses.ts';
import type { CellXfs } from '../../styles/CellXfs.ts';
import { g_StyleCache } from '../../styles/StyleCache.ts';
import type { Worksheet } from '../Worksheet.ts';
import { rowColFormatting } from './rowColFormatting.ts';

/** A row's record: flags with the outline level above them, the format's number, the height. */
export const rowRecordSize = 16;
/**
 * Byte offsets in the record: two 32-bit integers, then a 64-bit float, which makes 16. The first
 * integer is packed: flags in bits 0 to 7, the outline level in bits 8 to 15, `further` in bits 16
 * to 23.
 */
const RecordAt = { flags: 0, xfs: 4, height: 8 } as const;

/** The level of a row, without loading all of it. */
export const outlineLevelOfRow = ({ rowsData }: Worksheet, index: number): number =>
  rowsData.hasIndex(index) ? (rowsData.getInt32(index, RecordAt.flags) >> 8) & 0xff : 0;

/**
 * Tells a written record from an empty one: without this bit `loadContent` treats the row as
 * having no record.
 */
export const g_nRowFlag_init = 1;
export const g_nRowFlag_hd = 2;
/** Hidden only in the named view of the sheet that is shown. */
export const g_nRowFlag_hdView = 4;
/**
 * Set in records only. A loaded row has `h` null instead, and `saveContent` adds the bit again.
 */
export const g_nRowFlag_NullHeight = 8;
export const g_nRowFlag_CustomHeight = 16;
export const g_nRowFlag_Collapsed = 32;
/** The height came from the row's content. */
export const g_nRowFlag_CalcHeight = 64;

/** The height of a row in points, without loading all of it; null where it has none of its own. */
export function heightOfRow({ rowsData }: Worksheet, index: number): number | null {
  if (!rowsData.hasIndex(index)) return null;
  const flags = rowsData.getInt32(index, RecordAt.flags);
  // Tests two bits at once: flags 17 give 17 & 9 = 1, a height; flags 9 give 9, a record without
  // one.
  const hasHeight = (flags & (g_nRowFlag_init | g_nRowFlag_NullHeight)) === g_nRowFlag_init;
  return hasHeight ? rowsData.getFloat64(index, RecordAt.height) : null;
}

/** From which row on all are hidden and say nothing else, down to the last one; null where fewer are hidden than not. */
export function rowsHiddenFrom(ws: Worksheet): number | null {
  const { rowsData, cellsByColRowsCount } = ws;
  const usual = ws.oSheetFormatPr.oAllRow;
  const last = new Row(ws);
  // The last row is the pattern for the rest, so it must have a record and be hidden by the
  // ordinary flag, not just in a view.
  if (usual?.getHidden() || !last.loadContent(gc_nMaxRow0) || !last.getHidden(false)) return null;
  const isPlain = !last.xfs && !last.outlineLevel && !last.further && !last.getCollapsed();
  const isUsual = last.h === (usual?.h ?? null) && last.getCustomHeight() === (usual?.getCustomHeight() ?? false);
  if (!isPlain || !isUsual) return null;
  const [flags, height] = [rowsData.getInt32(gc_nMaxRow0, RecordAt.flags), last.h ?? 0];
  // Compares raw records, so a row that differs in any single flag ends the run.
  const isLike = (row: number): boolean =>
    rowsData.hasIndex(row) &&
    rowsData.getInt32(row, RecordAt.flags) === flags &&
    rowsData.getInt32(row, RecordAt.xfs) === 0 &&
    rowsData.getFloat64(row, RecordAt.height) === height;
  let first = gc_nMaxRow0;
  // Goes upwards from the bottom and doesn't pass `cellsByColRowsCount`, even if rows above it
  // look the same.
  while (first > cellsByColRowsCount && isLike(first - 1)) first--;
  return first <= gc_nMaxRow0 / 2 ? first : null;
}

const twipsInPoint = 20;
/**
 * The sizes of the fields that `toXLSB` writes: 4 + 4 + 2 + 1 + 1 + 1 + 4 bytes.
 */
const headerSize = 17;
/** The flags of a row's header in files. */
const HeaderFlag = { level: 7, collapsed: 8, hidden: 16, customHeight: 32, format: 64 } as const;

/** Thick borders above and below, and whether readings of texts are shown. */
const FurtherRowFlag = { edges: 3, reading: 4 } as const;

/** As it stands in the history. */
export type RowHeight = Omit<RowHeightProp, 'isEqual'>;

export class RowHeightProp {
  constructor(
    readonly h: number | null,
    readonly hd: boolean,
    readonly CustomHeight: boolean,
  ) {}

  isEqual(other: RowHeight): boolean {
    return this.h === other.h && this.hd === other.hd && this.CustomHeight === other.CustomHeight;
  }
}

const groups = [rowColFormatting] as const;

export interface Row extends MethodsIn<typeof groups> {}

/** A row while somebody works with it: like a cell, it is loaded from its record and written back. */
export class Row {
  readonly ws: Worksheet;
  index = -1;
  xfs: CellXfs | null = null;
  /** Points. */
  h: number | null = null;
  flags = g_nRowFlag_init;
  outlineLevel = 0;
  /** What files say of the row for other programs: `FurtherRowFlag`. */
  further = 0;
  /**
   * Set by the setters and read by `saveContent(true)`, which skips writing when nothing was
   * changed.
   */
  _hasChanged = false;

  constructor(ws: Worksheet) {
    this.ws = ws;
  }

  clear(): void {
    this.index = -1;
    this.xfs = null;
    this.h = null;
    this.flags = g_nRowFlag_init;
    this.outlineLevel = 0;
    this.further = 0;
    this._hasChanged = false;
  }

  getIndex(): number {
    return this.index;
  }

  get usualXfs(): CellXfs | null {
    return this.ws.oAllCol?.xfs ?? null;
  }

  setIndex(index: number): void {
    this.index = index;
  }

  /**
   * Without the argument the record is written even if nothing changed. A row with a negative
   * index has no record and is passed over.
   */
  saveContent(opt_inCaseOfChange = false): void {
    if (this.index < 0 || (opt_inCaseOfChange && !this._hasChanged)) return;
    this._hasChanged = false;
    const { index, h } = this;
    const { rowsData } = this.ws;
    rowsData.checkIndex(index);
    // A missing height is stored as 0 with this bit, which keeps it apart from a real height of 0.
    const flags = h === null ? this.flags | g_nRowFlag_NullHeight : this.flags;
    // With flags 17, level 2 and `further` 4 the word is 17 + 512 + 262144 = 262673.
    rowsData.setInt32(index, RecordAt.flags, flags | (this.outlineLevel << 8) | (this.further << 16));
    rowsData.setInt32(index, RecordAt.xfs, this.xfs?.getIndexNumber() ?? 0);
    rowsData.setFloat64(index, RecordAt.height, h ?? 0);
  }

  /**
   * Drops whatever the object held, so save changes first. On false the row is blank but has its
   * index, so it can be filled and saved as a new record.
   */
  loadContent(index: number): boolean {
    this.clear();
    this.index = index;
    const { rowsData } = this.ws;
    if (!rowsData.hasIndex(index)) return false;
    const word = rowsData.getInt32(index, RecordAt.flags);
    if (!(word & g_nRowFlag_init)) return false;
    this.flags = word & 0xff & ~g_nRowFlag_NullHeight;
    this.outlineLevel = (word >> 8) & 0xff;
    this.further = (word >> 16) & 0xff;
    this.xfs = g_StyleCache.getXf(rowsData.getInt32(index, RecordAt.xfs)) ?? null;
    if (!(word & g_nRowFlag_NullHeight)) this.h = rowsData.getFloat64(index, RecordAt.height);
    return true;
  }

  private setFlag(flag: number, value: boolean): void {
    this.flags = value ? this.flags | flag : this.flags & ~flag;
    this._hasChanged = true;
  }

  getHeight(): number | null {
    return this.h;
  }

  setHeight(value: number | null): void {
    this.h = value;
    this._hasChanged = true;
  }

  getCustomHeight(): boolean {
    return (this.flags & g_nRowFlag_CustomHeight) !== 0;
  }

  setCustomHeight(value: boolean): void {
    this.setFlag(g_nRowFlag_CustomHeight, value);
  }

  setCalcHeight(value: boolean): void {
    this.setFlag(g_nRowFlag_CalcHeight, value);
  }

  getCollapsed(): boolean {
    return (this.flags & g_nRowFlag_Collapsed) !== 0;
  }

  setCollapsed(value: boolean): void {
    this.setFlag(g_nRowFlag_Collapsed, value);
  }

  getHeightProp(): RowHeightProp {
    return new RowHeightProp(this.h, this.getHidden(false), this.getCustomHeight());
  }

  setHeightProp(prop: RowHeight): void {
    this.setHeight(prop.h);
    this.setHidden(prop.hd, false);
    this.setCustomHeight(prop.CustomHeight);
  }

  getHidden(bViewLocalChange = this.ws.isRowInViewFilter(this.index)): boolean {
    return (this.flags & (bViewLocalChange ? g_nRowFlag_hdView : g_nRowFlag_hd)) !== 0;
  }

  /** A filter of a named view hides rows in that view alone. */
  setHidden(val: boolean, bViewLocalChange = this.ws.isRowInViewFilter(this.index)): void {
    // The comparison has to come before the flag is set. Reporting a change makes the manager
    // forget its list of hidden rows, which it collects again when next asked.
    const isChanged = this.getHidden(bViewLocalChange) !== val;
    if (this.index >= 0 && isChanged) this.ws.hiddenManager.addHidden(true, this.index);
    this.setFlag(bViewLocalChange ? g_nRowFlag_hdView : g_nRowFlag_hd, val);
  }

  getOutlineLevel(): number {
    return this.outlineLevel;
  }

  /** Sets the level or, without one, goes a step down or up. */
  setOutlineLevel(val: number | null, bDel = false, notAddHistory = false): void {
    const old = this.outlineLevel;
    // A given 0 counts as a level; only null means a step. A step down from 0 gives -1, which is
    // raised to 0, so nothing is marked or recorded.
    const level = val ?? old + (bDel ? -1 : 1);
    this.outlineLevel = Math.min(Math.max(level, 0), c_maxOutlineLevel);
    if (old !== this.outlineLevel) this._hasChanged = true;
    if (notAddHistory || !sheetHistory().Is_On() || old === this.outlineLevel) return;
    this.addHistory(historyitem_Worksheet_GroupRow, old, this.outlineLevel, g_oUndoRedoWorksheet);
  }

  setStyle(xfs: CellXfs | null): void {
    const old = this.xfs;
    this.setStyleInternal(xfs);
    if (old !== this.xfs) this.addHistory(historyitem_RowCol_SetStyle, old, this.xfs);
  }

  setStyleInternal(xfs: CellXfs | null): void {
    if (this.xfs && !xfs) this.ws.hadLineFormats = true;
    // The object from the cache is kept, not the one passed in; `setStyle` compares it by identity
    // to decide whether there is a change to record.
    this.xfs = xfs && g_StyleCache.addXf(xfs);
    this._hasChanged = true;
  }

  _getUpdateRange(): Range {
    // A negative index stands for all rows, so the range is the whole sheet.
    const isAll = this.index < 0;
    return new Range(0, isAll ? 0 : this.index, gc_nMaxCol0, isAll ? gc_nMaxRow0 : this.index);
  }

  /** Records a change: of the format or, where the sheet's changes have its number, of anything else. */
  addHistory(
    type: number,
    before: unknown,
    after: unknown,
    undoRedoClass: UndoRedoClass = g_oUndoRedoRow,
    oldStyle?: CellXfs | null,
  ): void {
    const data = new UndoRedoData_IndexSimpleProp(this.index, true, before, after, oldStyle);
    sheetHistory().Add(undoRedoClass, type, this.ws.getId(), this._getUpdateRange(), data);
  }

  /** Whether the row is written as the sheet's usual one would be. */
  isEqualForXLSB(other: Row): boolean {
    return (
      this.h === other.h &&
      this.xfs === other.xfs &&
      this.outlineLevel === other.outlineLevel &&
      this.further === other.further &&
      this.getHidden(false) === other.getHidden(false) &&
      this.getCollapsed() === other.getCollapsed() &&
      this.getCustomHeight() === other.getCustomHeight()
    );
  }

  /** Writes the row's header. Answers whether it says anything. */
  toXLSB(stream: CMemory, offsetIndex: number, stylesForWrite: { add(xfs: CellXfs): number }): boolean {
    const format = this.xfs ? stylesForWrite.add(this.xfs) : 0;
    // Twentieths of a point, cut to a whole number and 13 bits: 12.75 points become 255. Only
    // heights below 409.6 points fit.
    const height = this.h === null ? 0 : Math.trunc(this.h * twipsInPoint) & 0x1fff;
    let flags = this.outlineLevel & HeaderFlag.level;
    if (this.getCollapsed()) flags |= HeaderFlag.collapsed;
    if (this.getHidden(false)) flags |= HeaderFlag.hidden;
    if (this.getCustomHeight()) flags |= HeaderFlag.customHeight;
    if (this.xfs) flags |= HeaderFlag.format;
    stream.XlsbStartRecord(XLSB.rt_ROW_HDR, headerSize);
    stream.WriteULong((this.index + offsetIndex) & 0xf_ffff);
    stream.WriteULong(format);
    stream.WriteUShort(height);
    stream.WriteByte(this.further & FurtherRowFlag.edges);
    stream.WriteByte(flags);
    stream.WriteByte(this.further & FurtherRowFlag.reading ? 1 : 0);
    stream.WriteULong(0);
    stream.XlsbEndRecord();
    // True when the header holds nothing besides the row's number. A format numbered 0 still sets
    // its flag, so such a row gives false.
    return format === 0 && height === 0 && flags === 0 && this.further === 0;
  }

  fromXLSB(stream: FT_Stream2, aCellXfs: readonly (CellXfs | undefined)[]): void {
    const size = stream.XlsbReadRecordLength();
    // Taken before any field is read, so that the final seek lands behind the record even if it is
    // longer than the fields read here.
    const end = stream.GetCurPos() + size;
    // The index must come first: `setHidden` below uses it to choose between the two hidden flags
    // and to report the change.
    this.setIndex(stream.GetULongLE() & 0xf_ffff);
    const format = stream.GetULongLE();
    const height = stream.GetUShortLE();
    const edges = stream.GetUChar() & FurtherRowFlag.edges;
    const flags = stream.GetUChar();
    this.further = edges | (stream.GetUChar() & 1 ? FurtherRowFlag.reading : 0);
    this.setOutlineLevel(flags & HeaderFlag.level, false, true);
    // Flags are only switched on here, so the row should be cleared before it is read.
    if (flags & HeaderFlag.collapsed) this.setCollapsed(true);
    if (flags & HeaderFlag.hidden) this.setHidden(true);
    if (flags & HeaderFlag.customHeight) this.setCustomHeight(true);
    // A height of 0 counts only together with the custom flag; otherwise `h` stays as it was. 300
    // gives 15 points.
    if (height > 0 || flags & HeaderFlag.customHeight) this.setHeight(height / twipsInPoint);
    const xfs = flags & HeaderFlag.format ? aCellXfs[format] : undefined;
    if (xfs) this.setStyleInternal(xfs);
    stream.Seek2(end);
  }
}
// Supplies at run time the shared formatting methods that the interface `Row` merely declares.
addMethods(Row, groups);
