import { CellBase } from '../base/CellBase.ts';
import { countUpTo } from '../base/countUpTo.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range, without } from '../base/Range.ts';
import {
  changeReferences,
  dropSheet,
  isSameSheet,
  moveReferences,
  type NamedCells,
  ownBook,
  renameSheet,
  takeNamesOfBook,
  withSheetOfNames,
} from '../calculation/rewriteFormula.ts';
import { UndoRedoData_GrownRows } from '../history/UndoRedoData.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { dropColumns, replaceTables } from '../tables/columnReferences.ts';
import type { TablePart } from '../tables/TablePart.ts';

/** How far the cells for which a formula is read anew lie around the one for which it is written. */
export interface Reach {
  readonly up: number;
  readonly down: number;
  readonly left: number;
  readonly right: number;
}

/** A name may stand in any cell. */
export const everywhere: Reach = { up: gc_nMaxRow0, down: gc_nMaxRow0, left: gc_nMaxCol0, right: gc_nMaxCol0 };

/** All cells that a reference means for some of them: without a "$", others for each. */
const readWithin = (range: Range, { up, down, left, right }: Reach): Range =>
  new Range(
    Math.max(0, range.c1 - (range.isAbsC1() ? 0 : left)),
    Math.max(0, range.r1 - (range.isAbsR1() ? 0 : up)),
    Math.min(gc_nMaxCol0, range.c2 + (range.isAbsC2() ? 0 : right)),
    Math.min(gc_nMaxRow0, range.r2 + (range.isAbsR2() ? 0 : down)),
  );

/** Cells are elsewhere now, or are called otherwise: what names them follows. */
export interface CellChange {
  /**
   * The formula of another sheet or, with the sheet's name, of that sheet itself. One that is read anew for each of several
   * cells says how far these reach.
   */
  formula(text: string, own: string, reach?: Reach): string;
  /** The one that all rows of a table have, as the first of them has it. */
  formulaOfRows?(text: string, own: string, rows: Range): string;
}

/** Where the cells of a sheet are after a change. */
export interface PlaceChange {
  /** Puts a range where its cells are; false where none is left. */
  move(range: Range): boolean;
  /** Where the cells of a range are, which may be several places. */
  placesOf(range: Range): Range[];
  /** The parts of a range that are left, where they were. */
  partsLeft(range: Range): Range[];
}

/** Takes out of a formula what a table has no longer. */
type TableLoss = (formula: string) => string;

/** Cells were inserted at a range or, with a negative offset, removed with it, and others moved. */
export class ShiftedCells implements CellChange, PlaceChange {
  private readonly name: string;
  private losses: readonly TableLoss[] = [];

  constructor(
    readonly sheet: Worksheet,
    readonly bbox: Range,
    readonly offset: CellBase,
  ) {
    this.name = sheet.getName();
  }

  /** The same for tables that are still where they were: formulas hear of those that go, and of their columns. */
  withTables(): this {
    this.losses = this.sheet.TableParts.flatMap((table) => lossOf(table, this) ?? []);
    return this;
  }

  get isInsert(): boolean {
    return this.offset.row > 0 || this.offset.col > 0;
  }

  /** Where cells have come or gone, as the sheet is then. */
  get places(): readonly Range[] {
    return [this.bbox];
  }

  move(range: Range): boolean {
    const { bbox, offset } = this;
    return !bbox.isIntersectForShift(range, offset) || range.forShift(bbox, offset);
  }

  placesOf(range: Range): Range[] {
    return this.bbox.partsAfterShift(range, this.offset);
  }

  partsLeft(range: Range): Range[] {
    return this.isInsert ? [range] : this.bbox.difference(range);
  }

  formula(text: string, own: string): string {
    return this.follow(text, own, (range) => this.move(range));
  }

  /** Where rows come and go among them, it goes on naming what stands beside each row. */
  formulaOfRows(text: string, own: string, { r1, r2 }: Range): string {
    const { bbox, offset, name } = this;
    const isAmong = offset.row !== 0 && own === name && bbox.r1 >= r1 && bbox.r1 <= r2 + 1;
    return this.follow(text, own, (range) => (isAmong && !(range.isAbsR1() && range.isAbsR2())) || this.move(range));
  }

  private follow(text: string, own: string, move: (range: Range) => boolean): string {
    return this.losses.reduce((left, lose) => lose(left), moveReferences(text, own, this.name, move));
  }
}

/** What formulas lose of a table whose cells go: all of it, or some columns. */
function lossOf({ DisplayName, Ref, TableColumns }: TablePart, change: ShiftedCells): TableLoss | null {
  const { bbox, offset } = change;
  if (!DisplayName || !Ref || offset.row > 0 || offset.col > 0) return null;
  if (!change.move(Ref.clone())) return (formula) => replaceTables(formula, DisplayName, () => '#REF!');
  if (offset.col === 0 || !bbox.isIntersectForShift(Ref, offset)) return null;
  const columns = TableColumns.map(({ Name }) => Name ?? '');
  const names = columns.flatMap((name, place) =>
    name && bbox.c1 <= Ref.c1 + place && Ref.c1 + place <= bbox.c2 ? name.toLowerCase() : [],
  );
  return names.length ? (formula) => dropColumns(formula, DisplayName, columns, new Set(names)) : null;
}

/** Cells that lie below each other are removed at once, as formulas follow them. */
export class RemovedParts extends ShiftedCells {
  /** How many rows have gone above each part. */
  private readonly gone: readonly number[];

  constructor(
    sheet: Worksheet,
    private readonly parts: readonly Range[],
  ) {
    const gone = [0];
    for (const part of parts) gone.push(gone.at(-1)! + part.getHeight());
    super(sheet, parts[0]!, new CellBase(-gone.pop()!, 0));
    this.gone = gone;
  }

  override get places(): Range[] {
    return this.parts.map(({ c1, r1, c2, r2 }, at) => new Range(c1, r1 - this.gone[at]!, c2, r2 - this.gone[at]!));
  }

  /** Where a row is or, if it has gone, the next one. */
  private placeOf(row: number): number {
    const { parts, gone } = this;
    const at = countUpTo(row, parts.length, (place) => parts[place]!.r1) - 1;
    return at < 0 ? row : Math.max(parts[at]!.r1, row - parts[at]!.getHeight()) - gone[at]!;
  }

  override move(range: Range): boolean {
    const { c1, r1, c2 } = this.bbox;
    // Whole columns stay whole.
    const isWhole = range.r1 === 0 && range.r2 === gc_nMaxRow0;
    if (isWhole || range.c1 < c1 || range.c2 > c2 || range.r2 < r1) return true;
    const [first, end] = [this.placeOf(range.r1), this.placeOf(range.r2 + 1)];
    if (first === end) return false;
    [range.r1, range.r2] = [first, end - 1];
    return true;
  }

  override placesOf(range: Range): Range[] {
    const moving = new Range(this.bbox.c1, 0, this.bbox.c2, gc_nMaxRow0);
    const moved = moving.intersectionSimple(range);
    if (!moved) return [range];
    return [...(this.move(moved) ? [moved] : []), ...moving.difference(range)];
  }
}

/** Rows of a range went to the places of others, or columns did (`isByRow`). */
export class SortedLines implements PlaceChange {
  private known: ReadonlyMap<number, number> | null = null;

  constructor(
    readonly bbox: Range,
    private readonly from: readonly number[],
    private readonly to: readonly number[],
    readonly isByRow: boolean,
  ) {}

  /** How far each line has gone. Most sheets have nothing that asks. */
  private get steps(): ReadonlyMap<number, number> {
    this.known ??= new Map(this.from.map((line, place) => [line, this.to[place]! - line]));
    return this.known;
  }

  /** What lies in one of the lines goes along; all else stays. */
  move(range: Range): true {
    const { bbox, isByRow } = this;
    const isInLine = bbox.containsRange(range) && (isByRow ? range.isOneCol() : range.isOneRow());
    const step = (isInLine && this.steps.get(isByRow ? range.c1 : range.r1)) || 0;
    if (step !== 0) range.setOffset(isByRow ? new CellBase(0, step) : new CellBase(step, 0));
    return true;
  }

  placesOf(range: Range): Range[] {
    const moved = range.clone();
    this.move(moved);
    return [moved];
  }

  /** Lines in pieces that stay together. */
  together(lines: Range): Range[] {
    const [first, last] = this.isByRow ? (['c1', 'c2'] as const) : (['r1', 'r2'] as const);
    const pieces: Range[] = [];
    for (let line = lines[first]; line <= lines[last]; line++) {
      const piece = pieces.at(-1);
      if (piece && this.steps.get(line) === this.steps.get(piece[last])) piece[last] = line;
      else pieces.push(Object.assign(lines.clone(), { [first]: line, [last]: line }));
    }
    return pieces;
  }

  /** Where the cells of a range are by now, each for itself. A range that has the same lines as before is the same. */
  partsOf(range: Range): Range[] {
    const sorted = range.intersectionSimple(this.bbox);
    if (!sorted) return [range];
    const [first, last] = this.isByRow ? (['c1', 'c2'] as const) : (['r1', 'r2'] as const);
    const lines = Array.from({ length: sorted[last] - sorted[first] + 1 }, (_, at) => sorted[first] + at)
      .map((line) => line + (this.steps.get(line) ?? 0))
      .sort((one, other) => one - other);
    if (lines[0] === sorted[first] && lines.at(-1) === sorted[last]) return [range];
    const parts: Range[] = [];
    for (const line of lines) {
      const former = parts.at(-1);
      if (former && former[last] === line - 1) former[last] = line;
      else parts.push(Object.assign(sorted.clone(), { [first]: line, [last]: line }));
    }
    return [...parts, ...sorted.difference(range)];
  }

  partsLeft(range: Range): Range[] {
    return [range];
  }
}

/**
 * Lets a range whose last (or first) rows or columns move away from the others still reach them: a sum loses nothing. A total
 * between them would count itself: what moves behind the `cell` of the formula, where that is on the same sheet, leaves the range.
 * So does what `isLeaving` anyway. False for one that stays as it is.
 */
export function stretch(
  range: Range,
  from: Range,
  offset: CellBase,
  cell: CellBase | null = null,
  isLeaving = false,
): boolean {
  if (!from.isIntersect(range) || (offset.row !== 0 && offset.col !== 0)) return false;
  const isSideways = offset.col !== 0;
  const [first, last, step] = isSideways ? (['c1', 'c2', offset.col] as const) : (['r1', 'r2', offset.row] as const);
  const isAcross = isSideways ? from.r1 <= range.r1 && range.r2 <= from.r2 : from.c1 <= range.c1 && range.c2 <= from.c2;
  const end = step > 0 ? last : first;
  const hasEnd = from[first] <= range[end] && range[end] <= from[last];
  const isWhole = range[first] === 0 && range[last] === (isSideways ? gc_nMaxCol0 : gc_nMaxRow0);
  if (!isAcross || !hasEnd || isWhole) return false;
  const isBeside = cell !== null && !range.contains2(cell) && !from.contains2(cell);
  range[end] += step;
  if (isLeaving || (isBeside && range.contains2(cell))) range[end] = step > 0 ? from[first] - 1 : from[last] + 1;
  return true;
}

/** A block of cells went to another place, where it covers others. A copy leaves the block where it is. */
export class MovedCells implements CellChange {
  readonly to: Range;

  constructor(
    readonly sheet: Worksheet,
    readonly from: Range,
    readonly offset: CellBase,
    readonly target: Worksheet,
    readonly isCopy: boolean,
    /** Formulas as another workbook takes them, for a block that comes to many places there. */
    readonly taken = new Map<string, string | null>(),
    /** The total behind which it goes, so that ranges which end with it lose it. */
    readonly passedTotal: CellBase | null = null,
  ) {
    this.to = from.clone();
    this.to.setOffset(offset);
  }

  get isToOtherWorkbook(): boolean {
    return this.sheet.workbook !== this.target.workbook;
  }

  /** Whether the block comes here from another editor. */
  get isFromElsewhere(): boolean {
    return this.sheet.workbook.isFromElsewhere && !this.target.workbook.isPassing;
  }

  /** A formula of the block as the workbook of its target has it, before it goes to its place; null where that lacks what it names. */
  take(text: string): string | null {
    let own = this.taken.get(text);
    if (own === undefined) {
      own = this.target.workbook.takeFormulaOf(this.sheet, this.target, text, this.tables);
      this.taken.set(text, own);
    }
    return own;
  }

  /** The tables that lie within the block. */
  get tables(): TablePart[] {
    return this.sheet.TableParts.filter(({ Ref }) => Ref && this.from.containsRange(Ref));
  }

  /** Where cells that a formula names are then; undefined where they stay. */
  placeOf(range: Range, name: string, reach?: Reach, cell: CellBase | null = null): NamedCells | undefined {
    if (!isSameSheet(name, this.sheet.getName())) return undefined;
    const isRelative = reach !== undefined && !range.isAbsAll();
    if (this.from.containsRange(isRelative ? readWithin(range, reach) : range)) range.setOffset(this.offset);
    else if (isRelative || this.sheet !== this.target) return undefined;
    else if (!stretch(range, this.from, this.offset, cell, this.passedTotal !== null)) return undefined;
    return { range, sheet: this.target.getName() };
  }

  formula(text: string, own: string, reach?: Reach, cell?: CellBase): string {
    if (this.isCopy) return text;
    const there = cell && isSameSheet(own, this.sheet.getName()) ? cell : null;
    return changeReferences(text, own, own, (range, name) => this.placeOf(range, name, reach, there));
  }

  private knownNames: { readonly own: ReadonlySet<string>; readonly common: ReadonlySet<string> } | undefined;
  /**
   * The names that only the sheet of the block has, in small letters, and those of the workbook that the other sheet has for
   * itself: there, they would mean something else or nothing.
   */
  private get names(): NonNullable<MovedCells['knownNames']> {
    const { dependencyFormulas: graph } = this.sheet.workbook;
    if (!this.knownNames) {
      const own = graph.namesOf(this.sheet);
      const ofTarget = graph.namesOf(this.target);
      const common = [...graph.namesOf(null)].filter((name) => ofTarget.has(name) && !own.has(name));
      this.knownNames = { own, common: new Set(common) };
    }
    return this.knownNames;
  }

  /** A formula that goes with the block, as the sheet where it comes to has it. A copy means what lies beside it there. */
  formulaInBlock(text: string): string {
    const [sheet, target] = [this.sheet.getName(), this.target.getName()];
    if (this.isCopy || this.sheet === this.target) return this.formula(text, sheet);
    const { own, common } = this.names;
    const withOwn = own.size > 0 ? withSheetOfNames(text, own, sheet) : text;
    const told = common.size > 0 ? withSheetOfNames(withOwn, common, ownBook) : withOwn;
    return changeReferences(told, sheet, target, (range, name) => {
      if (!isSameSheet(name, sheet) || !this.from.containsRange(range)) return undefined;
      range.setOffset(this.offset);
      return { range, sheet: target };
    });
  }

  /** The cells that a chart shows which goes with the block: in another editor, those that came with it. */
  chartInBlock(text: string): string {
    if (!this.isFromElsewhere) return this.formulaInBlock(text);
    const [sheet, target] = [this.sheet.getName(), this.target.getName()];
    return changeReferences(text, sheet, target, (range, name) => {
      if (!isSameSheet(name, sheet) || !this.from.containsRange(range)) return undefined;
      range.setOffset(this.offset);
      return { range, sheet: target };
    });
  }

  /** The cells that a sparkline shows. A copy means those beside it, though it names its sheet. */
  sparklineInBlock(text: string): string {
    return this.isCopy ? renameSheet(text, this.sheet.getName(), this.target.getName()) : this.formulaInBlock(text);
  }

  /** The cell whose text a shape shows that is copied with the block: the same as before, and none in another workbook. */
  linkInBlock(text: string): string {
    if (this.isFromElsewhere) return '';
    return this.isCopy ? changeReferences(text, this.sheet.getName(), this.target.getName(), () => undefined) : text;
  }

  /** What of a sheet stays where it is: neither goes with the block nor is covered by it. */
  staying(ws: Worksheet): PlaceChange {
    const holes = [...(ws === this.sheet && !this.isCopy ? [this.from] : []), ...(ws === this.target ? [this.to] : [])];
    const partsLeft = (range: Range): Range[] =>
      holes.reduce((parts, hole) => parts.flatMap((part) => hole.difference(part)), [range]);
    return { move: (range) => partsLeft(range).length > 0, placesOf: partsLeft, partsLeft };
  }

  /** The block alone, where it is then. */
  get going(): PlaceChange {
    const partsLeft = (range: Range): Range[] => [this.from.intersectionSimple(range) ?? []].flat();
    const placesOf = (range: Range): Range[] =>
      partsLeft(range).map((part) => {
        const moved = part.clone();
        moved.setOffset(this.offset);
        return moved;
      });
    const move = (range: Range): boolean => {
      const [place] = placesOf(range);
      if (place) range.assign2(place);
      return place !== undefined;
    };
    return { move, placesOf, partsLeft };
  }

  /**
   * Whether ranges have the same cells of the block where it was and where it comes to. What is said of them stays in place: a rota
   * marks the gap, too, from which a name was dragged.
   */
  isAlikeIn(ranges: readonly Range[]): boolean {
    const { going, to } = this;
    const moved = ranges.flatMap((range) => going.placesOf(range));
    const there = ranges.flatMap((range) => to.intersectionSimple(range) ?? []);
    return moved.length > 0 && without(moved, there).length === 0 && without(there, moved).length === 0;
  }
}

/**
 * Parts of a block that are moved one after the other, as many as a filter leaves of it. Formulas follow all of them at once, as if
 * they had followed each.
 */
export class MovedParts {
  /** The parts by their first rows, with their places in the order of the moves. */
  private readonly byRow: readonly { readonly place: number; readonly part: MovedCells }[];

  constructor(private readonly parts: readonly MovedCells[]) {
    this.byRow = parts
      .map((part, place) => ({ place, part }))
      .sort((one, other) => one.part.from.r1 - other.part.from.r1);
  }

  /** Which part a row belongs to. */
  private at(row: number): number {
    const { byRow } = this;
    const found = byRow[countUpTo(row, byRow.length, (place) => byRow[place]!.part.from.r1) - 1];
    return found?.part.from.containsRow(row) ? found.place : -1;
  }

  /** Only the parts with the first or the last row of a range concern it. */
  private placeOf(range: Range, sheet: string, reach?: Reach, cell?: CellBase | null): NamedCells | undefined {
    let found: NamedCells | undefined;
    let now: NamedCells = { range, sheet };
    for (let done = -1; ; ) {
      const next = [this.at(now.range.r1), this.at(now.range.r2)].filter((place) => place > done);
      if (next.length === 0) return found;
      done = Math.min(...next);
      found = this.parts[done]!.placeOf(now.range, now.sheet, reach, cell) ?? found;
      now = found ?? now;
    }
  }

  formula(text: string, own: string, reach?: Reach, cell?: CellBase): string {
    const there = cell && isSameSheet(own, this.parts[0]!.sheet.getName()) ? cell : null;
    return changeReferences(text, own, own, (range, name) => this.placeOf(range, name, reach, there));
  }

  /** A formula that goes with one of the parts. */
  formulaIn({ sheet, target, from }: MovedCells, text: string): string {
    return changeReferences(text, sheet.getName(), target.getName(), (range, name) => {
      const isNamed = sheet !== target && !from.containsRange(range);
      const place = this.placeOf(range, name);
      return place && { ...place, isNamed };
    });
  }
}

/** A list has got more rows: whatever named all of a column, or of several, or rules them goes on to do so. */
export class GrownRows implements CellChange, PlaceChange {
  constructor(
    readonly sheet: Worksheet,
    /** The list as it was, with the row of its header. */
    private readonly list: Range,
    private readonly firstRow: number,
    private readonly lastRow: number,
    /** Where rows have come before the first one. */
    private readonly newFirstRow = firstRow,
  ) {}

  static of(sheet: Worksheet, { list, before, after }: UndoRedoData_GrownRows): GrownRows {
    return new GrownRows(sheet, list, before.r1, after.r2, after.r1);
  }
  get data(): UndoRedoData_GrownRows {
    const { list, firstRow, lastRow, newFirstRow } = this;
    const rows = (first: number, last: number): Range => new Range(list.c1, first, list.c2, last);
    return new UndoRedoData_GrownRows(list, rows(firstRow, list.r2), rows(newFirstRow, lastRow));
  }

  /** Who named some empty rows below the list, too, meant all that comes. */
  private endsWithList({ r2 }: Range): boolean {
    return r2 >= this.list.r2 && r2 <= this.lastRow;
  }

  isNew({ c1, r1, r2, c2 }: Range): boolean {
    const { list, firstRow, lastRow, newFirstRow } = this;
    const isBelow = r1 > list.r2 && r2 <= lastRow;
    return c1 >= list.c1 && c2 <= list.c2 && (isBelow || (r1 >= newFirstRow && r2 < firstRow));
  }

  private grow(range: Range): void {
    const { list, firstRow, lastRow, newFirstRow } = this;
    if (range.c1 < list.c1 || range.c2 > list.c2) return;
    range.r2 = lastRow;
    if (range.r1 === firstRow) range.r1 = newFirstRow;
  }

  formula(text: string, own: string): string {
    return this.formulaIn(text, own, null);
  }

  formulaOfRows(text: string, own: string, { r1 }: Range): string {
    return this.formulaIn(text, own, r1);
  }

  /** The same for a formula in a row: a running total names the rows up to its own, in the last one, too. */
  formulaIn(text: string, own: string, row: number | null): string {
    // Long columns of formulas that name single cells need not be read.
    if (!text.includes(':')) return text;
    const { list, firstRow, newFirstRow } = this;
    const name = this.sheet.getName();
    let [isKnown, hasOwnRow, isUpToOwnRow] = [false, false, false];
    const grown = moveReferences(text, own, name, (range) => {
      const isOwnRow = own === name && range.r1 === row && range.r2 === row;
      if (this.isNew(range)) [isKnown, hasOwnRow] = [isKnown || !isOwnRow, hasOwnRow || isOwnRow];
      isUpToOwnRow ||= own === name && range.r2 + 1 === row && !range.isAbsR2();
      const isAll = this.endsWithList(range) && (range.r1 === firstRow || range.r1 === list.r1) && range.r1 < range.r2;
      const isRunning = own === name && range.r2 === row && range.isAbsR1() && !range.isAbsR2();
      if (!isRunning && isAll) this.grow(range);
      else if (isRunning && range.r1 === firstRow) range.r1 = newFirstRow;
      return true;
    });
    // Who names the new cells by themselves would count them twice. A share of the total names its own row beside all of them.
    return isKnown || (hasOwnRow && isUpToOwnRow) ? text : grown;
  }

  move(range: Range): true {
    if (this.endsWithList(range) && range.r1 <= this.firstRow) this.grow(range);
    return true;
  }

  placesOf(range: Range): Range[] {
    const grown = range.clone();
    this.move(grown);
    return [grown];
  }

  partsLeft(range: Range): Range[] {
    return [range];
  }
}

export class RenamedSheet implements CellChange {
  constructor(
    readonly from: string,
    readonly to: string,
    private readonly isCopy = false,
    /** The names of the workbook that a copy has for itself, in small letters. */
    private readonly names: ReadonlySet<string> = new Set(),
  ) {}

  formula(text: string): string {
    const renamed = renameSheet(text, this.from, this.to, this.isCopy);
    return this.names.size > 0 ? takeNamesOfBook(renamed, this.names, this.to) : renamed;
  }
}

export class RemovedSheet implements CellChange {
  constructor(
    readonly name: string,
    /** The names of all sheets, as they were before. */
    private readonly order: readonly string[],
    /** The names of the tables that it had. */
    private readonly tables: readonly string[] = [],
  ) {}

  formula(text: string): string {
    const left = dropSheet(text, this.name, this.order);
    return this.tables.reduce((known, table) => replaceTables(known, table, () => '#REF!'), left);
  }
}
