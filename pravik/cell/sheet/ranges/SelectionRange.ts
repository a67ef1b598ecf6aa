import { CellBase } from '../../base/CellBase.ts';
import { Range } from '../../base/Range.ts';
import type { Worksheet } from '../Worksheet.ts';

/** The selected cells of a sheet: one or more ranges, and the cell in one of them that typing goes to. */
export class SelectionRange {
  ranges: Range[] = [new Range(0, 0, 0, 0)];
  activeCell = new CellBase(0, 0);
  /** The range with the active cell. */
  activeCellId = 0;
  /** Whether the file has brought it, and nobody has selected anything since. */
  isOfFile = false;
  /** What was selected before all of it was hidden, until somebody selects something else. */
  hidden: readonly Range[] = [];
  readonly worksheet: Worksheet | null;

  constructor(worksheet: Worksheet | null = null) {
    this.worksheet = worksheet;
  }

  clone(worksheet: Worksheet | null = this.worksheet): SelectionRange {
    const copy = new SelectionRange(worksheet);
    copy.ranges = this.ranges.map((range) => range.clone());
    copy.activeCell = this.activeCell.clone();
    copy.activeCellId = this.activeCellId;
    copy.isOfFile = this.isOfFile;
    copy.hidden = this.hidden.map((range) => range.clone());
    return copy;
  }

  /** Selects one range, from its first cell on. */
  assign2(range: Range): void {
    this.ranges = [range.clone()];
    this.activeCellId = 0;
    this.activeCell = new CellBase(range.r1, range.c1);
  }

  addRange(): void {
    this.activeCellId = this.ranges.push(new Range(0, 0, 0, 0)) - 1;
    this.activeCell.reset();
  }

  getLast(): Range {
    return this.ranges[this.ranges.length - 1]!;
  }

  /** Joined cells are selected together. Files may name one of them alone. */
  takeJoined(): void {
    const wholeCell = (row: number, col: number): Range | null =>
      this.worksheet?.mergeManager.getByCell(row, col)?.bbox ?? null;
    for (const range of this.ranges) range.assign2((range.isOneCell() && wholeCell(range.r1, range.c1)) || range);
    const active = wholeCell(this.activeCell.row, this.activeCell.col);
    if (active) this.activeCell = new CellBase(active.r1, active.c1);
  }

  /** Goes where its cells are now, as far as these are left. False where none is: then it stays as it was. */
  follow(placeOf: (range: Range) => Range | null): boolean {
    const places = this.ranges.map(placeOf);
    const left = places.filter((range) => range !== null);
    if (left.length === 0) return false;
    const { row, col } = this.activeCell;
    const range = places[this.activeCellId] ?? left[0]!;
    const cell = placeOf(new Range(col, row, col, row));
    const isWithin = cell && range.contains(cell.c1, cell.r1);
    this.ranges = left;
    this.hidden = this.hidden.flatMap((one) => placeOf(one) ?? []);
    this.activeCellId = left.indexOf(range);
    this.activeCell = isWithin ? new CellBase(cell.r1, cell.c1) : new CellBase(range.r1, range.c1);
    return true;
  }

  setOffset(rows: number, cols: number): void {
    for (const range of this.ranges) range.setOffset(new CellBase(rows, cols));
    this.activeCell = new CellBase(this.activeCell.row + rows, this.activeCell.col + cols);
  }

  getUnion(): SelectionRange {
    const copy = this.clone();
    const [first, ...others] = copy.ranges;
    for (const range of others) first!.union2(range);
    copy.ranges = [first!];
    copy.activeCellId = 0;
    return copy;
  }

  isSingleRange(): boolean {
    return this.ranges.length === 1;
  }

  contains(col: number, row: number): boolean {
    return this.ranges.some((range) => range.contains(col, row));
  }

  isEqual(other: SelectionRange): boolean {
    return (
      this.activeCellId === other.activeCellId &&
      this.activeCell.isEqual(other.activeCell) &&
      this.ranges.length === other.ranges.length &&
      this.ranges.every((range, place) => range.isEqual(other.ranges[place]!))
    );
  }
}
