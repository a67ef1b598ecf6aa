import * as codes from '../../../common/base/codes/equations.ts';
import {
  historyitem_MathMatrix_Interval,
  historyitem_MathMatrix_RemoveColumn,
  historyitem_MathMatrix_RemoveRow,
} from '../../../common/base/codes/historyItems.ts';
import { historyitem_type_eqArr, historyitem_type_matrix } from '../../../common/base/codes/objectTypes.ts';
import { History } from '../../../common/base/globals.ts';
import { registerObjectClass } from '../../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../../common/base/memory/FT_Stream2.ts';
import { list } from '../../../common/base/records/kinds.ts';
import type { FieldKind } from '../../../common/base/records/record.ts';
import { g_dKoef_pt_to_mm } from '../../../common/base/units.ts';
import { CChangesBase, registerChange } from '../../../common/history/changes/CChangesBase.ts';
import { CMathAmp } from '../characters/CMathText.ts';
import type { CMathContent } from '../content/CMathContent.ts';
import { MathText } from '../input/text/MathText.ts';
import { MathTextAndStyles } from '../input/text/MathTextAndStyles.ts';
import { joinRows } from '../layout/alignmentPoints.ts';
import { CMathPosition, type MathPositionInfo } from '../layout/records.ts';
import type { CMathMenuBase } from '../menu/CMathMenuBase.ts';
import { CMathMenuEqArray, CMathMenuMatrix } from '../menu/elementMenus.ts';
import {
  c_oMathMenuAction as actions,
  c_oKweMathInterfaceMatrixColumnAlign as columnAligns,
  c_oKweMathInterfaceMatrixMatrixAlign as matrixAligns,
  c_oKweMathInterfaceEqArrayLineRule as rules,
} from '../menu/mathInterface.ts';
import { CMathBase } from './CMathBase.ts';
import { flag, type MathField, mathProperties, numberOf, type PlainProperties } from './CMathPr.ts';
import { ElementContentChange } from './elementChanges.ts';

/** The room between rows and between columns, in parts of the font size. */
const rowRoom = 0.3;
const columnRoom = 1;
/** A row is as high as a line of letters, whatever stands in it. */
const rowAscent = 0.66;
const rowDescent = 0.21;

/** What fits but for rounding fits. */
const tolerance = 0.01;

const twipsPerPoint = 20;
const exactly = 3;
const multiple = 4;

export interface MatrixSpacing {
  readonly Type?: number;
  readonly Rule: number;
  readonly Gap: number;
}

/** Adjacent columns of one alignment. */
export class CMathMatrixColumnPr {
  count: number;
  mcJc: number;

  constructor(count = 1, mcJc: number = codes.MCJC_CENTER) {
    this.count = count;
    this.mcJc = mcJc;
  }

  Copy(): CMathMatrixColumnPr {
    return new CMathMatrixColumnPr(this.count, this.mcJc);
  }

  Write_ToBinary(writer: CMemory): void {
    writer.WriteLong(this.count);
    writer.WriteLong(this.mcJc);
  }

  Read_FromBinary(reader: FT_Stream2): void {
    this.count = reader.GetLong();
    this.mcJc = reader.GetLong();
  }
}

const columnGroup: FieldKind<CMathMatrixColumnPr> = {
  copy: (value) => value.Copy(),
  isEqual: (first, second) => first.count === second.count && first.mcJc === second.mcJc,
  write: (writer, value) => value.Write_ToBinary(writer),
  read(reader) {
    const value = new CMathMatrixColumnPr();
    value.Read_FromBinary(reader);
    return value;
  },
};

const columnGroups: MathField<CMathMatrixColumnPr[]> = {
  kind: list(columnGroup),
  initial: [],
  take: (groups) =>
    Array.isArray(groups) && groups.length
      ? (groups as { count?: number; mcJc?: number }[]).map(({ count, mcJc }) => new CMathMatrixColumnPr(count, mcJc))
      : undefined,
};

const baseJc = numberOf(codes.BASEJC_CENTER, [codes.BASEJC_CENTER, codes.BASEJC_TOP, codes.BASEJC_BOTTOM]);

export class CMathMatrixPr extends mathProperties({
  row: numberOf(1),
  cGp: numberOf(0),
  cGpRule: numberOf(0),
  rSp: numberOf(0),
  rSpRule: numberOf(0),
  baseJc,
  plcHide: flag(),
  mcs: columnGroups,
}) {
  /** Does not travel to others. */
  cSp = 0;

  override Set_FromObject(source: PlainProperties): void {
    super.Set_FromObject(source);
    if (typeof source['cSp'] === 'number') this.cSp = source['cSp'];
    const column = source['column'];
    if (this.mcs.length === 0 && typeof column === 'number') this.mcs = [new CMathMatrixColumnPr(column)];
  }

  override Copy(): this {
    const copy = super.Copy();
    copy.cSp = this.cSp;
    copy.mcs = this.mcs.map((group) => group.Copy());
    return copy;
  }

  override toObject(): Record<string, unknown> {
    return { ...super.toObject(), cSp: this.cSp };
  }

  Get_ColumnsCount(): number {
    return this.mcs.reduce((sum, { count }) => sum + count, 0);
  }

  /** Fits the columns to the widest of the rows that are given. */
  initByContent(rows: readonly (readonly unknown[])[]): void {
    this.row = rows.length;
    const missing = Math.max(...rows.map(({ length }) => length)) - this.Get_ColumnsCount();
    if (missing > 0) this.mcs = [...this.mcs, new CMathMatrixColumnPr(missing)];
  }

  Get_ColumnMcJc(column: number): number {
    let end = 0;
    return this.mcs.find(({ count }) => (end += count) > column)?.mcJc ?? codes.MCJC_CENTER;
  }

  /** Aligns one column: it leaves the group that it belongs to. */
  Set_ColumnJc(mcJc: number, column: number): void {
    let start = 0;
    this.mcs = this.mcs.flatMap((group) => {
      const at = column - start;
      start += group.count;
      if (at < 0 || at >= group.count) return [group];
      const parts = [
        new CMathMatrixColumnPr(at, group.mcJc),
        new CMathMatrixColumnPr(1, mcJc),
        new CMathMatrixColumnPr(group.count - at - 1, group.mcJc),
      ];
      return parts.filter(({ count }) => count > 0);
    });
  }

  /** Changes no group that is there: recorded changes hold them. */
  Modify_ColumnCount(column: number, step: number): void {
    let end = 0;
    const own = this.mcs.find(({ count }) => (end += count) > column) ?? this.mcs.at(-1);
    this.mcs = this.mcs
      .map((group) => (group === own ? new CMathMatrixColumnPr(group.count + step, group.mcJc) : group))
      .filter(({ count }) => count > 0);
  }
}

/** The change of a spacing rule and its value. */
export class CChangesMathMatrixInterval extends CChangesBase<CMatrixBase> {
  ItemType: number;
  Old: { Rule?: number | undefined; Gap?: number | undefined };
  New: { Rule?: number | undefined; Gap?: number | undefined };

  constructor(matrix: CMatrixBase, type = 0, oldRule?: number, oldGap?: number, newRule?: number, newGap?: number) {
    super(matrix);
    this.ItemType = type;
    this.Old = { Rule: oldRule, Gap: oldGap };
    this.New = { Rule: newRule, Gap: newGap };
  }

  Undo(): void {
    this.Class.raw_SetInterval(this.ItemType, this.Old.Rule, this.Old.Gap);
  }

  Redo(): void {
    this.Class.raw_SetInterval(this.ItemType, this.New.Rule, this.New.Gap);
  }

  private values(): (number | undefined)[] {
    return [this.New.Rule, this.New.Gap, this.Old.Rule, this.Old.Gap];
  }

  WriteToBinary(writer: CMemory): void {
    const values = this.values();
    writer.WriteLong(values.reduce<number>((flags, value, bit) => flags | (value === undefined ? 0 : 1 << bit), 0));
    writer.WriteLong(this.ItemType);
    for (const value of values) if (value !== undefined) writer.WriteLong(value);
  }

  ReadFromBinary(reader: FT_Stream2): void {
    const flags = reader.GetLong();
    this.ItemType = reader.GetLong();
    const [newRule, newGap, oldRule, oldGap] = [0, 1, 2, 3].map((bit) =>
      flags & (1 << bit) ? reader.GetLong() : undefined,
    );
    this.New = { Rule: newRule, Gap: newGap };
    this.Old = { Rule: oldRule, Gap: oldGap };
  }

  CreateReverseChange(): CChangesMathMatrixInterval {
    const { ItemType, New, Old } = this;
    return new CChangesMathMatrixInterval(this.Class, ItemType, New.Rule, New.Gap, Old.Rule, Old.Gap);
  }

  Copy(): this {
    const { ItemType, New, Old } = this;
    return new CChangesMathMatrixInterval(this.Class, ItemType, Old.Rule, Old.Gap, New.Rule, New.Gap) as this;
  }
}
registerChange(historyitem_MathMatrix_Interval, CChangesMathMatrixInterval);

/** Rows of one column or several, with room between them. */
export abstract class CMatrixBase extends CMathBase {
  abstract override readonly Pr: CMathMatrixPr | CMathEqArrPr;
  nRow = 0;
  nCol = 0;
  /** The room behind each row and each column. */
  protected gaps: { row: number; column: number } = { row: 0, column: 0 };
  /** The heights of the rows, and the widths of the columns. */
  protected rows: { ascent: number; descent: number }[] = [];
  protected columns: number[] = [];

  getContentElement(row: number, column: number): CMathContent {
    return this.Content[row * this.nCol + column]!;
  }

  /** The room that a rule gives, for what is usual there in parts of the font size. */
  Get_Gap({ Rule, Gap }: MatrixSpacing, fontSize: number, usual: number): number {
    const single = usual * fontSize;
    const points =
      Rule === exactly
        ? Gap / twipsPerPoint
        : Rule === multiple
          ? (single * Gap) / 2
          : single * (Rule === 1 ? 1.5 : Rule === 2 ? 2 : 1);
    return points * g_dKoef_pt_to_mm;
  }

  getMetrics(): void {
    const strut = this.fontSize * g_dKoef_pt_to_mm;
    this.rows = Array.from({ length: this.nRow }, () => ({ ascent: rowAscent * strut, descent: rowDescent * strut }));
    this.columns = Array.from({ length: this.nCol }, () => 0);
    this.Content.forEach(({ size }, index) => {
      const row = this.rows[Math.floor(index / this.nCol)]!;
      const column = index % this.nCol;
      row.ascent = Math.max(row.ascent, size.ascent);
      row.descent = Math.max(row.descent, size.descent);
      this.columns[column] = Math.max(this.columns[column]!, size.width);
    });
  }

  protected setDistance(): void {
    const { rSp, rSpRule } = this.Pr;
    this.gaps.row = this.Get_Gap({ Rule: rSpRule, Gap: rSp }, this.fontSize, rowRoom);
  }

  override recalculateSize(): void {
    this.setDistance();
    this.getMetrics();
    const height = this.rows.reduce((sum, { ascent, descent }) => sum + ascent + descent, 0);
    const [first, last] = [this.rows[0], this.rows.at(-1)];
    this.size.height = height + this.gaps.row * (this.nRow - 1);
    this.size.width = this.columns.reduce((sum, width) => sum + width, 0) + this.gaps.column * (this.nCol - 1);
    const { baseJc: justification } = this.Pr;
    if (justification === codes.BASEJC_TOP) this.size.ascent = first?.ascent ?? 0;
    else if (justification === codes.BASEJC_BOTTOM) this.size.ascent = this.size.height - (last?.descent ?? 0);
    else this.size.ascent = this.size.height / 2 + this.ParaMath!.GetShiftCenter(this.fontSize);
  }

  /** Where a cell stands in its column, from the left. */
  protected alignCell(_column: number, _free: number): number {
    return 0;
  }

  override placeParts(x: number, top: number, info: MathPositionInfo): void {
    let line = top;
    this.rows.forEach(({ ascent, descent }, row) => {
      let left = x;
      this.columns.forEach((width, column) => {
        const cell: CMathContent | undefined = this.getContentElement(row, column);
        // The last row may want cells.
        if (!cell) return;
        const shift = this.alignCell(column, width - cell.size.width);
        cell.setPosition(new CMathPosition(left + shift, line + ascent), info);
        left += width + this.gaps.column;
      });
      line += ascent + descent + this.gaps.row;
    });
  }

  Remove_Row(index: number): void {
    if (this.nRow < 2) return;
    const start = index * this.nCol;
    const cells = this.Content.slice(start, start + this.nCol);
    History.Add(new CChangesMathMatrixRemoveRow(this, start, cells, false));
    this.Content.splice(start, cells.length);
    this.private_UpdateSelectionPosOnRemove(start, cells.length);
    this.fillContent();
  }

  Add_Row(index: number): void {
    for (let column = 0; column < this.nCol; column++)
      this.AddToContent(index * this.nCol + column, this.createArgument());
    this.fillContent();
  }

  /** Rows come and go at the cursor. */
  protected changeRows(action: number): void {
    const row = Math.floor(this.State.ContentPos / this.nCol);
    if (action & actions.InsertMatrixRow) this.Add_Row(row + 1);
    if (action & actions.DeleteMatrixRow) this.Remove_Row(row);
  }

  Modify_Interval({ Type = codes.MATH_MATRIX_ROW }: { Type?: number }, rule: number, gap: number): void {
    const [oldRule, oldGap] = this.getInterval(Type);
    if (oldRule === rule && oldGap === gap) return;
    const change = new CChangesMathMatrixInterval(this, Type, oldRule, oldGap, rule, gap);
    History.Add(change as unknown as CChangesBase);
    change.Redo();
  }

  protected getInterval(_type: number): [rule: number, gap: number] {
    return [this.Pr.rSpRule, this.Pr.rSp];
  }

  raw_SetInterval(_type: number, rule?: number, gap?: number): void {
    if (rule !== undefined) this.Pr.rSpRule = rule;
    if (gap !== undefined) this.Pr.rSp = gap;
    this.afterPropertyChange();
  }
}

/** Rows and columns of cells. */
export class CMathMatrix extends CMatrixBase {
  readonly kind = codes.MATH_MATRIX;
  readonly ClassType = historyitem_type_matrix;
  readonly Pr = new CMathMatrixPr();

  constructor(properties: PlainProperties = {}) {
    super();
    this.Pr.Set_FromObject(properties);
    const rows = properties['mrs'] as CMathContent[][] | undefined;
    if (rows?.length) this.Pr.initByContent(rows);
    const columns = this.Pr.Get_ColumnsCount();
    const content = rows?.flatMap((row) => Array.from({ length: columns }, (_, column) => row[column])) ?? undefined;
    this.init(content ? { ...properties, content } : properties, this.Pr.row * columns);
  }

  protected override propertiesForCopy(): PlainProperties {
    return { ...super.propertiesForCopy(), row: this.nRow };
  }

  override fillContent(): void {
    this.nCol = Math.max(1, this.Pr.Get_ColumnsCount());
    this.nRow = Math.ceil(this.Content.length / this.nCol);
    this.Pr.row = this.nRow;
    for (const cell of this.Content) cell.plhHide = this.Pr.plcHide;
  }

  protected override setDistance(): void {
    super.setDistance();
    const { cGp, cGpRule } = this.Pr;
    this.gaps.column = this.Get_Gap({ Rule: cGpRule, Gap: cGp }, this.fontSize, columnRoom);
  }

  protected override alignCell(column: number, free: number): number {
    const mcJc = this.Pr.Get_ColumnMcJc(column);
    if (mcJc === codes.MCJC_LEFT) return 0;
    return mcJc === codes.MCJC_RIGHT ? free : free / 2;
  }

  protected override getInterval(type: number): [rule: number, gap: number] {
    const { cGpRule, cGp } = this.Pr;
    return type === codes.MATH_MATRIX_ROW ? super.getInterval(type) : [cGpRule, cGp];
  }

  override raw_SetInterval(type: number, rule?: number, gap?: number): void {
    if (type === codes.MATH_MATRIX_ROW) {
      super.raw_SetInterval(type, rule, gap);
      return;
    }
    if (rule !== undefined) this.Pr.cGpRule = rule;
    if (gap !== undefined) this.Pr.cGp = gap;
    this.afterPropertyChange();
  }

  // Columns and rows

  Remove_Column(index: number): void {
    const cells = Array.from({ length: this.nRow }, (_, row) => this.getContentElement(row, index));
    const change = new CChangesMathMatrixRemoveColumn(this, index, cells, false);
    change.UseArray = true;
    // Each row before has lost a cell when the turn of the next one comes.
    change.PosArray = cells.map((_, row) => row * (this.nCol - 1) + index);
    const next = this.Pr.Copy();
    next.Modify_ColumnCount(index, -1);
    History.Add(change);
    change.Redo();
    this.changeProperties({ mcs: next.mcs });
  }

  Add_Column(index: number): void {
    const { nCol } = this;
    // From the last row on, the places before keep their numbers.
    for (let row = this.nRow - 1; row >= 0; row--) this.AddToContent(row * nCol + index, this.createArgument());
    const next = this.Pr.Copy();
    next.Modify_ColumnCount(Math.min(index, nCol - 1), 1);
    this.changeProperties({ mcs: next.mcs });
  }

  private changeCells(action: number): void {
    const column = this.State.ContentPos % this.nCol;
    this.changeRows(action);
    if (action & actions.InsertMatrixColumn) this.Add_Column(column + 1);
    if (action & actions.DeleteMatrixColumn && this.nCol > 1) this.Remove_Column(column);
  }

  override Get_InterfaceProps(): CMathMenuBase {
    return new CMathMenuMatrix(this);
  }

  override getMenuFields(): object {
    const { rSpRule, rSp, cGpRule, cGp, plcHide } = this.Pr;
    const mcJc = this.Pr.Get_ColumnMcJc(this.State.ContentPos % this.nCol);
    const align = mcJc === codes.MCJC_LEFT ? columnAligns.Left : columnAligns.Center;
    return {
      MatrixAlign: alignOfBase(this.Pr.baseJc),
      ColumnAlign: mcJc === codes.MCJC_RIGHT ? columnAligns.Right : align,
      ...{ RowRule: rSpRule, RowGap: shownGap(rSpRule, rSp), ColumnRule: cGpRule, ColumnGap: shownGap(cGpRule, cGp) },
      HidePlaceholder: plcHide,
    };
  }

  override Apply_MenuProps(properties: CMathMenuBase): void {
    if (!(properties instanceof CMathMenuMatrix)) return;
    this.changeCells(properties.Action);
    const { MatrixAlign, ColumnAlign, RowRule, RowGap, ColumnRule, ColumnGap, HidePlaceholder } = properties;
    if (MatrixAlign !== undefined) this.changeProperties({ baseJc: baseOfAlign(MatrixAlign) });
    if (HidePlaceholder !== undefined) this.changeProperties({ plcHide: HidePlaceholder });
    if (ColumnAlign !== undefined) {
      const next = this.Pr.Copy();
      const mcJc = { [columnAligns.Left]: codes.MCJC_LEFT, [columnAligns.Right]: codes.MCJC_RIGHT }[ColumnAlign];
      next.Set_ColumnJc(mcJc ?? codes.MCJC_CENTER, this.State.ContentPos % this.nCol);
      this.changeProperties({ mcs: next.mcs });
    }
    if (RowRule !== undefined)
      this.Modify_Interval({ Type: codes.MATH_MATRIX_ROW }, RowRule, storedGap(RowRule, RowGap));
    if (ColumnRule !== undefined)
      this.Modify_Interval({ Type: codes.MATH_MATRIX_COLUMN }, ColumnRule, storedGap(ColumnRule, ColumnGap));
  }

  GetTextOfElement(target?: MathTextAndStyles | boolean): MathTextAndStyles {
    const text = new MathTextAndStyles(target);
    const isLaTeX = text.IsLaTeX();
    const piece = (sign: string): MathText => new MathText(sign, this);
    text.AddText(piece(isLaTeX ? '\\begin{matrix}' : '■('));
    this.Content.forEach((cell, index) => {
      const isNewRow = index % this.nCol === 0;
      if (index > 0) text.AddText(piece(isNewRow ? (isLaTeX ? '\\\\' : '@') : '&'), true);
      text.Add(cell, true, 0);
    });
    text.AddText(piece(isLaTeX ? '\\\\\\end{matrix}' : ')'), true);
    return text;
  }
}
registerObjectClass(historyitem_type_matrix, () => new CMathMatrix());

/** Cells that a row took with it. */
export class CChangesMathMatrixRemoveRow extends ElementContentChange {}
registerChange(historyitem_MathMatrix_RemoveRow, CChangesMathMatrixRemoveRow);

/** Cells that a column took with it, one from each row. */
export class CChangesMathMatrixRemoveColumn extends ElementContentChange {}
registerChange(historyitem_MathMatrix_RemoveColumn, CChangesMathMatrixRemoveColumn);

const alignOfBase = (justification: number): number =>
  justification === codes.BASEJC_CENTER
    ? matrixAligns.Center
    : justification === codes.BASEJC_BOTTOM
      ? matrixAligns.Bottom
      : matrixAligns.Top;

const baseOfAlign = (align: number): number =>
  align === matrixAligns.Center
    ? codes.BASEJC_CENTER
    : align === matrixAligns.Bottom
      ? codes.BASEJC_BOTTOM
      : codes.BASEJC_TOP;

/** The interface counts in points and in lines. */
function shownGap(rule: number, gap: number): number | undefined {
  if (rule === rules.Exactly) return gap / twipsPerPoint;
  return rule === rules.Multiple ? gap / 2 : undefined;
}

function storedGap(rule: number, gap = 0): number {
  if (rule === rules.Exactly) return Math.round(gap * twipsPerPoint);
  return rule === rules.Multiple ? Math.round(gap * 2) : 0;
}

export class CMathEqArrPr extends mathProperties({
  row: numberOf(1),
  maxDist: numberOf(0),
  objDist: numberOf(0),
  rSp: numberOf(0),
  rSpRule: numberOf(0),
  baseJc,
}) {}

/** Equations one below the other, aligned at the places that their ampersands mark. */
export class CEqArray extends CMatrixBase {
  readonly kind = codes.MATH_EQ_ARRAY;
  readonly ClassType = historyitem_type_eqArr;
  readonly Pr = new CMathEqArrPr();
  /** Where the rows begin. */
  private start = 0;

  constructor(properties: PlainProperties = {}) {
    super();
    this.init(properties, Math.max(1, (properties['row'] as number | undefined) ?? 1));
  }

  override fillContent(): void {
    this.nCol = 1;
    this.nRow = this.Content.length;
    this.Pr.row = this.nRow;
  }

  get SpaceRow(): MatrixSpacing {
    return { Type: codes.MATH_MATRIX_ROW, Rule: this.Pr.rSpRule, Gap: this.Pr.rSp };
  }

  getElement(row: number): CMathContent {
    return this.Content[row]!;
  }

  override recalculateSize(): void {
    const common = joinRows(this.Content.map(({ InfoPoints }) => InfoPoints.ContentPoints));
    for (const row of this.Content) row.ApplyPoints(common);
    this.start = 0;
    if (this.Pr.maxDist && this.isAlone()) this.spreadNumbers(this.ParaMath!.lineWidth - tolerance);
    super.recalculateSize();
  }

  /** Whether the equation is nothing else. */
  private isAlone(): boolean {
    const { Root } = this.ParaMath!;
    return Root.Content.every((item) => item === (this as object) || (item.IsRun() && item.Content.length === 0));
  }

  /** Rows with a number fill the line: they stand in its middle, and their numbers at its end. */
  private spreadNumbers(line: number): void {
    const rows = this.Content.map((row) => ({ row, parts: row.partsAtNumber() }));
    const numbers = rows.flatMap(({ parts }) => (parts ? [parts.number] : []));
    if (!numbers.length) return;
    const widest = Math.max(...rows.map(({ row, parts }) => parts?.equation ?? row.size.width));
    const apart = this.fontSize * g_dKoef_pt_to_mm;
    const free = line - widest - apart - Math.max(...numbers);
    if (free < 0) return;
    this.start = Math.min((line - widest) / 2, free);
    for (const { row, parts } of rows) if (parts) row.spreadAtNumber(line - this.start - parts.equation - parts.number);
  }

  override getMetrics(): void {
    super.getMetrics();
    this.columns = this.columns.map((width) => this.start + width);
  }

  protected override alignCell(): number {
    return this.start;
  }

  /** The key that deletes leads from a row with nothing in it to the end of the one before, or to the next. */
  removeEmptyRow(direction: number): void {
    const row = this.State.ContentPos;
    this.Remove_Row(row);
    const isBefore = direction < 0 && row > 0;
    const next = this.getElement(isBefore ? row - 1 : Math.min(row, this.nRow - 1));
    if (isBefore) next.MoveCursorToEndPos();
    else next.MoveCursorToStartPos();
    this.SetCurrentMathContent(next);
  }

  /** Aligns rows that came without alignment points. */
  setJustificationForConversion(justification: number): void {
    for (const row of this.Content) {
      const runs = row.Content.filter((item) => item.IsRun());
      if (justification === codes.MCJC_LEFT) runs[0]?.AddToContent(0, new CMathAmp());
      else if (justification === codes.MCJC_RIGHT) runs.at(-1)?.AddToContent(-1, new CMathAmp());
    }
  }

  override Get_InterfaceProps(): CMathMenuBase {
    return new CMathMenuEqArray(this);
  }

  override getMenuFields(): object {
    const { rSpRule, rSp } = this.Pr;
    const RowRule = rSpRule > rules.Multiple ? rules.Single : rSpRule;
    return { BaseJc: alignOfBase(this.Pr.baseJc), RowRule, RowGap: shownGap(RowRule, rSp) };
  }

  override Apply_MenuProps(properties: CMathMenuBase): void {
    if (!(properties instanceof CMathMenuEqArray)) return;
    this.changeRows(properties.Action);
    const { BaseJc, RowRule, RowGap } = properties;
    if (BaseJc !== undefined) this.changeProperties({ baseJc: baseOfAlign(BaseJc) });
    if (RowRule !== undefined) this.Modify_Interval(this.SpaceRow, RowRule, storedGap(RowRule, RowGap));
  }

  GetTextOfElement(target?: MathTextAndStyles | boolean): MathTextAndStyles {
    const text = new MathTextAndStyles(target);
    const isLaTeX = text.IsLaTeX();
    const piece = (sign: string): MathText => new MathText(sign, this);
    if (this.Pr.maxDist && this.nRow === 1 && !isLaTeX) {
      text.Add(this.getElement(0), true, 0);
      return text;
    }
    text.AddText(piece(isLaTeX ? '\\array{' : '█('));
    this.Content.forEach((row, index) => {
      if (index > 0) text.AddText(piece(isLaTeX ? '\\\\' : '@'), true);
      text.Add(row, true, 0);
    });
    // LaTeX takes a last separator for the end.
    if (isLaTeX && this.nRow > 1 && this.getElement(this.nRow - 1).IsPlaceholder()) text.AddText(piece('\\\\'), true);
    text.AddText(piece(isLaTeX ? '}' : ')'), true);
    return text;
  }
}
registerObjectClass(historyitem_type_eqArr, () => new CEqArray());
