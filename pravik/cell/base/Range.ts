import { columnName } from '../../common/base/columnNames.ts';
import { CellBase } from './CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from './limits.ts';

/** What kind of cells a range names; and what else can be selected on a sheet. */
export const c_oKweSelectionType = {
  RangeCells: 1,
  RangeCol: 2,
  RangeRow: 3,
  RangeMax: 4,
  RangeImage: 5,
  RangeChart: 6,
  RangeShape: 7,
  RangeShapeText: 8,
  RangeChartText: 9,
  RangeSlicer: 10,
} as const;
export type c_oKweSelectionType = (typeof c_oKweSelectionType)[keyof typeof c_oKweSelectionType];

/** How a reference is written: with or without the signs of fixed rows and columns. */
export const referenceType = { A: 0, ARRC: 1, RRAC: 2, R: 3 } as const;
export type referenceType = (typeof referenceType)[keyof typeof referenceType];

/** The bounds of a range that a formula keeps where it is copied to. */
export const FixedBound = { c1: 1, r1: 2, c2: 4, r2: 8, all: 15 } as const;

/** A rectangle of cells, counted from 0 on, its last row and column included. */
export class Range {
  c1: number;
  r1: number;
  c2: number;
  r2: number;
  /** The bounds that are written with a "$": `FixedBound`. */
  fixed = 0;

  constructor(c1: number, r1: number, c2: number, r2: number, isNormalized = false) {
    this.c1 = c1;
    this.r1 = r1;
    this.c2 = c2;
    this.r2 = r2;
    if (isNormalized) this.normalize();
  }

  clone(): Range {
    const copy = new Range(this.c1, this.r1, this.c2, this.r2);
    copy.fixed = this.fixed;
    return copy;
  }

  assign(c1: number, r1: number, c2: number, r2: number, isNormalized = false): this {
    this.c1 = c1;
    this.r1 = r1;
    this.c2 = c2;
    this.r2 = r2;
    return isNormalized ? this.normalize() : this;
  }

  assign2(other: Range): this {
    this.fixed = other.fixed;
    return this.assign(other.c1, other.r1, other.c2, other.r2);
  }

  /** Puts the corners in order. With the flag, what is fixed goes along with its bound. */
  normalize(withFixed = false): this {
    const { c1, r1, c2, r2, fixed } = this;
    const swap = (first: number, second: number): void => {
      if (!withFixed) return;
      const [isFirst, isSecond] = [this.fixed & first, this.fixed & second];
      this.fixed = (this.fixed & ~first & ~second) | (isSecond ? first : 0) | (isFirst ? second : 0);
    };
    this.fixed = fixed;
    if (c1 > c2) {
      this.c1 = c2;
      this.c2 = c1;
      swap(FixedBound.c1, FixedBound.c2);
    }
    if (r1 > r2) {
      this.r1 = r2;
      this.r2 = r1;
      swap(FixedBound.r1, FixedBound.r2);
    }
    return this;
  }

  isEqual(other: Range): boolean {
    return this.c1 === other.c1 && this.r1 === other.r1 && this.c2 === other.c2 && this.r2 === other.r2;
  }

  isOneCell(): boolean {
    return this.r1 === this.r2 && this.c1 === this.c2;
  }

  isOneCol(): boolean {
    return this.c1 === this.c2;
  }

  isOneRow(): boolean {
    return this.r1 === this.r2;
  }

  getFirstCell(): CellBase {
    return new CellBase(this.r1, this.c1);
  }

  getWidth(): number {
    return this.c2 - this.c1 + 1;
  }

  getHeight(): number {
    return this.r2 - this.r1 + 1;
  }

  getType(): c_oKweSelectionType {
    const isCol = this.r1 === 0 && this.r2 === gc_nMaxRow0;
    const isRow = this.c1 === 0 && this.c2 === gc_nMaxCol0;
    if (isCol) return isRow ? c_oKweSelectionType.RangeMax : c_oKweSelectionType.RangeCol;
    return isRow ? c_oKweSelectionType.RangeRow : c_oKweSelectionType.RangeCells;
  }

  contains(col: number, row: number): boolean {
    return this.c1 <= col && col <= this.c2 && this.r1 <= row && row <= this.r2;
  }

  contains2(cell: Readonly<{ row: number; col: number }>): boolean {
    return this.contains(cell.col, cell.row);
  }

  containsRange(other: Range): boolean {
    return this.contains(other.c1, other.r1) && this.contains(other.c2, other.r2);
  }

  containsCol(col: number): boolean {
    return this.c1 <= col && col <= this.c2;
  }

  containsRow(row: number): boolean {
    return this.r1 <= row && row <= this.r2;
  }

  /** Whether the cell lies in the first or last row or column. */
  isOnTheEdge(col: number, row: number): boolean {
    return this.contains(col, row) && (col === this.c1 || col === this.c2 || row === this.r1 || row === this.r2);
  }

  isIntersect(other: Range): boolean {
    return this.c1 <= other.c2 && other.c1 <= this.c2 && this.r1 <= other.r2 && other.r1 <= this.r2;
  }

  /** The common rectangle. */
  intersectionSimple(other: Range): Range | null {
    if (!this.isIntersect(other)) return null;
    const { max, min } = Math;
    return new Range(max(this.c1, other.c1), max(this.r1, other.r1), min(this.c2, other.c2), min(this.r2, other.r2));
  }

  intersection(other: Range): Range | null {
    return this.intersectionSimple(other);
  }

  union(other: Range): Range {
    return this.clone().union2(other);
  }

  /** Grows to take in the other. */
  union2(other: Range): this {
    this.c1 = Math.min(this.c1, other.c1);
    this.r1 = Math.min(this.r1, other.r1);
    this.c2 = Math.max(this.c2, other.c2);
    this.r2 = Math.max(this.r2, other.r2);
    return this;
  }

  /** Grows to take in a cell. */
  union3(col: number, row: number): this {
    this.c1 = Math.min(this.c1, col);
    this.r1 = Math.min(this.r1, row);
    this.c2 = Math.max(this.c2, col);
    this.r2 = Math.max(this.r2, row);
    return this;
  }

  /** The pieces of the other that lie outside this one: above, below, left and right of it. */
  difference(other: Range): Range[] {
    const common = this.intersectionSimple(other);
    if (!common) return [other.clone()];
    const pieces: Range[] = [];
    if (other.r1 < common.r1) pieces.push(new Range(other.c1, other.r1, other.c2, common.r1 - 1));
    if (other.r2 > common.r2) pieces.push(new Range(other.c1, common.r2 + 1, other.c2, other.r2));
    if (other.c1 < common.c1) pieces.push(new Range(other.c1, common.r1, common.c1 - 1, common.r2));
    if (other.c2 > common.c2) pieces.push(new Range(common.c2 + 1, common.r1, other.c2, common.r2));
    return pieces;
  }

  setOffset(offset: CellBase): void {
    this.setOffsetFirst(offset);
    this.setOffsetLast(offset);
  }

  /** A copy whose first corner, or else the last one, lies elsewhere. */
  withMovedCorner(col: number | null, row: number | null, isFirst: boolean): Range {
    const range = this.clone();
    const offset = new CellBase(row ?? 0, col ?? 0);
    if (isFirst) range.setOffsetFirst(offset);
    else range.setOffsetLast(offset);
    return range;
  }

  setOffsetFirst({ row, col }: CellBase): void {
    this.c1 = within(this.c1 + col, gc_nMaxCol0);
    this.r1 = within(this.r1 + row, gc_nMaxRow0);
  }

  setOffsetLast({ row, col }: CellBase): void {
    this.c2 = within(this.c2 + col, gc_nMaxCol0);
    this.r2 = within(this.r2 + row, gc_nMaxRow0);
  }

  /**
   * Moves the bounds that are not fixed. False where the range would leave the sheet; with `canResize` it is cut instead,
   * as long as anything remains.
   */
  setOffsetWithAbs({ row, col }: CellBase, canResize = false): boolean {
    const { fixed } = this;
    const c1 = fixed & FixedBound.c1 ? this.c1 : this.c1 + col;
    const r1 = fixed & FixedBound.r1 ? this.r1 : this.r1 + row;
    const c2 = fixed & FixedBound.c2 ? this.c2 : this.c2 + col;
    const r2 = fixed & FixedBound.r2 ? this.r2 : this.r2 + row;
    const isWholeRow = this.c1 === 0 && this.c2 === gc_nMaxCol0;
    const isWholeCol = this.r1 === 0 && this.r2 === gc_nMaxRow0;
    const isInside = (value: number, limit: number): boolean => value >= 0 && value <= limit;
    const isValid =
      (isWholeRow || (isInside(c1, gc_nMaxCol0) && isInside(c2, gc_nMaxCol0))) &&
      (isWholeCol || (isInside(r1, gc_nMaxRow0) && isInside(r2, gc_nMaxRow0)));
    const hasRest = Math.max(c1, c2) >= 0 && Math.max(r1, r2) >= 0 && c1 <= gc_nMaxCol0 && r1 <= gc_nMaxRow0;
    if (!isValid && !(canResize && hasRest)) return false;
    if (!isWholeRow) {
      this.c1 = within(c1, gc_nMaxCol0);
      this.c2 = within(c2, gc_nMaxCol0);
    }
    if (!isWholeCol) {
      this.r1 = within(r1, gc_nMaxRow0);
      this.r2 = within(r2, gc_nMaxRow0);
    }
    this.normalize(true);
    return true;
  }

  isAbsC1(): boolean {
    return (this.fixed & FixedBound.c1) !== 0;
  }

  isAbsR1(): boolean {
    return (this.fixed & FixedBound.r1) !== 0;
  }

  isAbsC2(): boolean {
    return (this.fixed & FixedBound.c2) !== 0;
  }

  isAbsR2(): boolean {
    return (this.fixed & FixedBound.r2) !== 0;
  }

  /** Whole rows and columns are fixed without a sign at their ends. */
  isAbsAll(): boolean {
    const kind = this.getType();
    const areRows = this.isAbsR1() && this.isAbsR2();
    const areCols = this.isAbsC1() && this.isAbsC2();
    return (areRows || kind === c_oKweSelectionType.RangeCol) && (areCols || kind === c_oKweSelectionType.RangeRow);
  }

  /**
   * Whether cells that are inserted or removed here move the other range as a whole, or resize it: it lies within the rows
   * that move sideways, or within the columns that move up or down.
   */
  isIntersectForShift(other: Range, offset: CellBase): boolean {
    if (offset.col !== 0) return this.r1 <= other.r1 && other.r2 <= this.r2 && this.c1 <= other.c2;
    return this.c1 <= other.c1 && other.c2 <= this.c2 && this.r1 <= other.r2;
  }

  /** Follows cells that are inserted or, with a negative offset, removed there. False where nothing of the range remains. */
  forShift(changed: Range, offset: CellBase): boolean {
    const isByColumn = offset.col !== 0;
    const span = isByColumn
      ? shiftSpan(this.c1, this.c2, changed.c1, changed.c2, offset.col, gc_nMaxCol0)
      : shiftSpan(this.r1, this.r2, changed.r1, changed.r2, offset.row, gc_nMaxRow0);
    if (!span) return false;
    if (isByColumn) [this.c1, this.c2] = span;
    else [this.r1, this.r2] = span;
    return true;
  }

  /**
   * Where the cells of another range are when some are inserted or, with a negative offset, removed here. What of it reaches
   * beyond the rows or columns that move stays.
   */
  partsAfterShift(other: Range, offset: CellBase): Range[] {
    const { c1, r1, c2, r2 } = this;
    const moving = offset.col === 0 ? new Range(c1, 0, c2, gc_nMaxRow0) : new Range(0, r1, gc_nMaxCol0, r2);
    const common = moving.intersectionSimple(other);
    if (!common || !this.isIntersectForShift(common, offset)) return [other];
    const moved = common.clone();
    const isLeft = moved.forShift(this, offset);
    if (isLeft && moved.isEqual(common)) return [other];
    return [...(isLeft ? [moved] : []), ...moving.difference(other)];
  }

  getName(type?: referenceType): string {
    const fixed = type === undefined ? this.fixed : fixedOf[type];
    const sign = (bound: number): string => (fixed & bound ? '$' : '');
    const column = (index: number, bound: number): string => sign(bound) + columnName(index);
    const row = (index: number, bound: number): string => sign(bound) + (index + 1);
    const kind = this.getType();
    if (kind === c_oKweSelectionType.RangeCol)
      return `${column(this.c1, FixedBound.c1)}:${column(this.c2, FixedBound.c2)}`;
    if (kind === c_oKweSelectionType.RangeRow || kind === c_oKweSelectionType.RangeMax)
      return `${row(this.r1, FixedBound.r1)}:${row(this.r2, FixedBound.r2)}`;
    const first = column(this.c1, FixedBound.c1) + row(this.r1, FixedBound.r1);
    const last = column(this.c2, FixedBound.c2) + row(this.r2, FixedBound.r2);
    // "A$1:A1" grows where it is copied to.
    return first === last ? first : `${first}:${last}`;
  }

  getAbsName(): string {
    return this.getName(referenceType.A);
  }

  static compareByLeftTop(this: void, first: Range, second: Range): number {
    return first.r1 - second.r1 || first.c1 - second.c1;
  }

  static compareByRightBottom(this: void, first: Range, second: Range): number {
    return first.r2 - second.r2 || first.c2 - second.c2;
  }
}

/** How many cells there are in ranges that have none in common. */
export const areaOf = (ranges: readonly Range[]): number =>
  ranges.reduce((sum, range) => sum + range.getWidth() * range.getHeight(), 0);

/** What is left of ranges beside others. */
export const without = (ranges: readonly Range[], holes: readonly Range[]): readonly Range[] =>
  holes.reduce((rest, hole) => (rest.length ? rest.flatMap((part) => hole.difference(part)) : rest), ranges);

/** Ranges with one more, which becomes one with those beside it that go on with its rows or columns. */
export function withRange(ranges: readonly Range[], added: Range): Range[] {
  const goesOn = (first: Range, second: Range): boolean =>
    (first.c1 === second.c1 && first.c2 === second.c2 && (first.r2 + 1 === second.r1 || second.r2 + 1 === first.r1)) ||
    (first.r1 === second.r1 && first.r2 === second.r2 && (first.c2 + 1 === second.c1 || second.c2 + 1 === first.c1));
  const left = [...ranges];
  let whole = added;
  for (;;) {
    const place = left.findIndex((one) => goesOn(one, whole));
    if (place < 0) return [...left, whole];
    whole = whole.union(left.splice(place, 1)[0]!);
  }
}

/** The first row and column among several ranges. Formulas that these share count from there. */
export const cornerOf = (ranges: readonly Range[]): CellBase =>
  new CellBase(Math.min(...ranges.map(({ r1 }) => r1)), Math.min(...ranges.map(({ c1 }) => c1)));

const fixedOf: Readonly<Record<referenceType, number>> = {
  [referenceType.A]: FixedBound.all,
  [referenceType.ARRC]: FixedBound.r1 | FixedBound.r2,
  [referenceType.RRAC]: FixedBound.c1 | FixedBound.c2,
  [referenceType.R]: 0,
};

const within = (value: number, limit: number): number => Math.min(Math.max(value, 0), limit);

/** Where a span of rows or columns stands after others were inserted or removed. */
function shiftSpan(
  first: number,
  last: number,
  from: number,
  to: number,
  offset: number,
  limit: number,
): [first: number, last: number] | null {
  if (last < from) return [first, last];
  // Whole columns stay whole when rows come or go, and so do whole rows.
  const isWhole = first === 0 && last === limit;
  if (isWhole && (from > 0 || to < limit)) return [first, last];
  if (offset > 0) {
    const start = first >= from ? first + offset : first;
    return start > limit ? null : [start, Math.min(last + offset, limit)];
  }
  if (first >= from && last <= to) return null;
  const place = (index: number, isLast: boolean): number =>
    index < from ? index : index > to ? index + offset : isLast ? from - 1 : from;
  return [place(first, false), place(last, true)];
}
