import {
  historyitem_RowCol_SetStyle,
  historyitem_Worksheet_GroupCol,
} from '../../../common/base/codes/spreadsheetHistoryItems.ts';
import { addMethods, type MethodsIn } from '../../../common/base/methods.ts';
import { isSameKept, type KeptItems } from '../../../common/base/records/keptItems.ts';
import { c_maxOutlineLevel, g_nAllColIndex, gc_nMaxCol0, gc_nMaxRow0 } from '../../base/limits.ts';
import { Range } from '../../base/Range.ts';
import { sheetHistory } from '../../history/SpreadsheetHistory.ts';
import type { UndoRedoClass } from '../../history/UndoRedoClass.ts';
import { UndoRedoData_IndexSimpleProp } from '../../history/UndoRedoData.ts';
import { g_oUndoRedoCol, g_oUndoRedoWorksheet } from '../../history/undoRedoClasses.ts';
import type { CellXfs } from '../../styles/CellXfs.ts';
import { g_StyleCache } from '../../styles/StyleCache.ts';
import type { Worksheet } from '../Worksheet.ts';
import { rowColFormatting } from './rowColFormatting.ts';

/** The width of a column and whether it is shown, as the history keeps them. */
export class ColWidthProp {
  constructor(
    readonly width: number | null,
    readonly hd: boolean | null,
    readonly CustomWidth: boolean | null,
    readonly BestFit: boolean | null,
    readonly OutlineLevel: number | null,
  ) {}

  /** A flag that isn't set is off. */
  isEqual(other: ColWidthProp): boolean {
    const names = Object.keys(this) as (keyof ColWidthProp)[];
    return names.every((name) => (this[name] ?? false) === (other[name] ?? false));
  }
}

const groups = [rowColFormatting] as const;

export interface Col extends MethodsIn<typeof groups> {}

/** A column that differs from the others, or, at `g_nAllColIndex`, all columns without a record of their own. */
export class Col {
  readonly ws: Worksheet;
  index: number;
  /** In characters of the workbook's usual font. */
  width: number | null = null;
  BestFit: boolean | null = null;
  CustomWidth: boolean | null = null;
  hd: boolean | null = null;
  xfs: CellXfs | null = null;
  readonly usualXfs = null;
  outlineLevel = 0;
  collapsed = false;
  /** What a file says of it besides. */
  kept: KeptItems | undefined;
  /** What the view makes of the width: pixels and whole characters. */
  widthPx: number | null = null;
  charCount: number | null = null;

  constructor(ws: Worksheet, index: number) {
    this.ws = ws;
    this.index = index;
  }

  getIndex(): number {
    return this.index;
  }

  /** A width that came without any use has none; a hidden column of no width is as wide as others once it is shown. */
  fixOnOpening(): void {
    if (this.width === null || this.width > 0) return;
    this.width = null;
    this.hd = true;
  }

  isEqual(other: Col): boolean {
    const { xfs } = this;
    return (
      this.BestFit === other.BestFit &&
      this.hd === other.hd &&
      this.width === other.width &&
      this.CustomWidth === other.CustomWidth &&
      this.outlineLevel === other.outlineLevel &&
      this.collapsed === other.collapsed &&
      isSameKept(this.kept, other.kept) &&
      (xfs && other.xfs ? xfs.isEqual(other.xfs) : xfs === other.xfs)
    );
  }

  /** Whether the column makes the part of the sheet wider that one can scroll to. */
  isUpdateScroll(): boolean {
    return this.hd === true || this.xfs !== null || this.width !== null || this.outlineLevel > 0;
  }

  cloneTo(target: Col): void {
    for (const name of ['BestFit', 'hd', 'width', 'CustomWidth', 'xfs', 'widthPx', 'charCount'] as const)
      if (this[name] !== null) Object.assign(target, { [name]: this[name] });
    target.outlineLevel = this.outlineLevel;
    target.collapsed = this.collapsed;
    target.kept = this.kept;
  }

  clone(ws: Worksheet = this.ws): Col {
    const copy = new Col(ws, this.index);
    this.cloneTo(copy);
    return copy;
  }

  getWidthProp(): ColWidthProp {
    return new ColWidthProp(this.width, this.hd, this.CustomWidth, this.BestFit, this.outlineLevel);
  }

  setWidthProp(prop: ColWidthProp | null): void {
    if (!prop) return;
    this.width = prop.width;
    this.CustomWidth = prop.CustomWidth;
    this.BestFit = prop.BestFit;
    this.setHidden(prop.hd);
    if (prop.OutlineLevel !== null) this.outlineLevel = prop.OutlineLevel;
    this.ws.initColumn(this);
  }

  getHidden(): boolean {
    return this.hd === true;
  }

  setHidden(value: boolean | null): void {
    if (Boolean(value) !== this.getHidden()) this.ws.hiddenManager.addHidden(false, this.index);
    this.hd = value;
  }

  getOutlineLevel(): number {
    return this.outlineLevel;
  }

  /** Sets the level or, without one, goes a step down or up. */
  setOutlineLevel(val: number | null, bDel = false, notAddHistory = false): void {
    const old = this.outlineLevel;
    const level = val ?? old + (bDel ? -1 : 1);
    this.outlineLevel = Math.min(Math.max(level, 0), c_maxOutlineLevel);
    if (notAddHistory || !sheetHistory().Is_On() || old === this.outlineLevel) return;
    this.addHistory(historyitem_Worksheet_GroupCol, old, this.outlineLevel, g_oUndoRedoWorksheet);
  }

  getCollapsed(): boolean {
    return this.collapsed;
  }

  setCollapsed(value: boolean): void {
    this.collapsed = value;
  }

  setStyle(xfs: CellXfs | null): void {
    const old = this.xfs;
    this.setStyleInternal(xfs);
    if (old !== this.xfs) this.addHistory(historyitem_RowCol_SetStyle, old, this.xfs);
  }

  setStyleInternal(xfs: CellXfs | null): void {
    if (this.xfs && !xfs) this.ws.hadLineFormats = true;
    this.xfs = xfs && g_StyleCache.addXf(xfs);
  }

  _getUpdateRange(): Range {
    const isAll = this.index === g_nAllColIndex;
    return new Range(isAll ? 0 : this.index, 0, isAll ? gc_nMaxCol0 : this.index, gc_nMaxRow0);
  }

  /** Records a change: of the format or, where the sheet's changes have its number, of anything else. */
  addHistory(
    type: number,
    before: unknown,
    after: unknown,
    undoRedoClass: UndoRedoClass = g_oUndoRedoCol,
    oldStyle?: CellXfs | null,
  ): void {
    const data = new UndoRedoData_IndexSimpleProp(this.index, false, before, after, oldStyle);
    sheetHistory().Add(undoRedoClass, type, this.ws.getId(), this._getUpdateRange(), data);
  }
}
addMethods(Col, groups);
