import { DataIntervalTree2D, type Rectangle } from '../../common/intervals/DataIntervalTree.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import { gc_nMaxCol, gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { putScalar, readCell } from '../calculation/cellScalars.ts';
import type { Matrix, Scalar } from '../calculation/values.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import type { CellFormula } from '../sheet/cells/formulaServices.ts';
import type { CellMetadata, Worksheet } from '../sheet/Worksheet.ts';

interface Place {
  readonly ws: Worksheet;
  readonly row: number;
  readonly col: number;
}

/** A formula whose values fill its neighbours, or would if nothing stood there. */
export interface Spill extends Place {
  readonly formula: CellFormula;
  /** The cells that it fills, its own among them. */
  range: Range;
  values: Matrix;
  /** The cells that it would fill. */
  blocked: Range | null;
  /** The cells that there are for its values alone. */
  readonly made: Set<number>;
  /** Nobody has worked out its values here yet. */
  isGiven: boolean;
}

/** What a file says of a value besides. That is true of this value alone. */
interface SaidOf {
  readonly value: Scalar;
  readonly metadata: CellMetadata;
}

/** Whether a cell holds what was put there. A text without letters is what an empty cell has, and an empty value counts as 0. */
const isSame = (put: Scalar | undefined, found: Scalar): boolean =>
  put === found || ((put ?? '') === '' && (found ?? '') === '') || (put === null && found === 0);

/** Whether a formula can fill some cells: nobody else has put anything there. */
export function hasRoom({ ws, row, col }: Place, target: Range, isOwn: (row: number, col: number) => boolean): boolean {
  const { r1, c1, r2, c2 } = target;
  if (r2 > gc_nMaxRow0 || c2 > gc_nMaxCol0) return false;
  if (ws.TableParts.some(({ Ref }) => Ref?.isIntersect(target)) || ws.inPivotTable(target)) return false;
  const { inner, outer } = ws.mergeManager.get(target);
  if (inner.length > 0 || outer.length > 0) return false;
  const isTaken = ws.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell, line, place) => {
    if (line === row && place === col) return undefined;
    return cell.formulaParsed !== null || (!cell.isNullTextString() && !isOwn(line, place)) || undefined;
  });
  return isTaken !== true;
}

/**
 * The values that formulas put into cells beside their own. They belong to nobody but the formula: no step of the history
 * knows them, and before cells move they are taken back. What else is found in such a cell, somebody has put there.
 */
export class Spills {
  private readonly known = new Map<CellFormula, Spill>();
  /** The same by the cells that they fill or would fill. */
  private readonly places = new Map<Worksheet, DataIntervalTree2D<Spill>>();
  /** Values that were taken back from beside their formula, and may come again. */
  private readonly withdrawn = new WeakMap<CellFormula, Matrix>();
  /** The formulas whose values came with the file, by their texts: an undo makes such a formula anew. */
  private readonly given = new WeakMap<Worksheet, Map<string, CellFormula>>();
  /** What is said of the values of a formula, by their places from its own cell on. */
  private readonly said = new WeakMap<CellFormula, Map<string, SaidOf>>();
  /** Formulas that found no room the last time. */
  readonly crowded = new WeakSet<CellFormula>();

  get size(): number {
    return this.known.size;
  }

  private add(spill: Spill): void {
    const { ws, formula } = spill;
    this.known.set(formula, spill);
    if (!this.places.has(ws)) this.places.set(ws, new DataIntervalTree2D());
    this.places.get(ws)!.insert(spill.blocked ?? spill.range, spill);
  }

  private remove(spill: Spill): void {
    this.known.delete(spill.formula);
    this.places.get(spill.ws)?.remove(spill.blocked ?? spill.range, spill);
  }

  private over(ws: Worksheet, cells: Rectangle): Spill[] {
    const found = this.places.get(ws)?.searchNodes(cells) ?? [];
    return found.map(({ data }) => data);
  }
  private overCell({ ws, row, col }: Place): Spill[] {
    return this.over(ws, { r1: row, r2: row, c1: col, c2: col });
  }

  /** The values of a formula that came with the file or with a copy stand there already. */
  take(formula: CellFormula, { ws, row, col }: Place): void {
    const range = formula.getArrayFormulaRef();
    if (!range || range.isOneCell() || this.known.has(formula)) return;
    const { r1, c1, r2, c2 } = range;
    const values = Array.from({ length: r2 - r1 + 1 }, (_, line) =>
      Array.from({ length: c2 - c1 + 1 }, (__, place) => readCell(ws, r1 + line, c1 + place)),
    );
    this.add({ formula, ws, row, col, range, values, blocked: null, made: new Set(), isGiven: true });
  }

  private isOwn(spill: Spill, row: number, col: number): boolean {
    const { range, values, ws } = spill;
    if (!range.contains(col, row) || (row === spill.row && col === spill.col)) return false;
    return isSame(values[row - range.r1]?.[col - range.c1], readCell(ws, row, col));
  }

  /** The formula whose value a cell shows. */
  at({ ws, nRow, nCol }: Cell): CellFormula | null {
    const place = { ws, row: nRow, col: nCol };
    return this.overCell(place).find((spill) => this.isOwn(spill, nRow, nCol))?.formula ?? null;
  }

  /** Lets a cell stay when the value goes that it was made for. Answers whether it was. */
  adopt({ ws, nRow, nCol }: Cell): boolean {
    return this.overCell({ ws, row: nRow, col: nCol }).some(({ made }) => made.delete(nRow * gc_nMaxCol + nCol));
  }

  /**
   * Gives the cells that are there for values alone the formats of their rows and columns, which may have others by now: others
   * have made these cells later, or not yet.
   */
  followFormats(): void {
    for (const { ws, made } of this.known.values())
      for (const place of made) {
        const [row, col] = [Math.floor(place / gc_nMaxCol), place % gc_nMaxCol];
        ws._getCellNoEmpty(row, col, (cell) => cell?.setStyleInternal(ws.getInheritedFormat(row, col)));
      }
  }

  /** The formulas that would fill some cells if nothing stood there. */
  waitingFor(ws: Worksheet, range: Range): readonly Place[] {
    return this.over(ws, range).filter(({ blocked }) => blocked !== null);
  }

  /** Empties the cells that a formula fills, but for those of a range. */
  private clear(spill: Spill, left: Range | null = null): void {
    const { ws, range } = spill;
    const places: [row: number, col: number][] = [];
    const isShared = sheetHistory().CollaborativeEditing !== null;
    ws.getRange3(range.r1, range.c1, range.r2, range.c2)._foreachNoEmpty((cell, row, col) => {
      // A formula that somebody has put there may give the same value.
      if (cell.formulaParsed || left?.contains(col, row)) return;
      if (this.isOwn(spill, row, col)) places.push([row, col]);
    });
    for (const [row, col] of places)
      ws._getCell(row, col, (cell) => {
        this.noteSaid(spill, row, col);
        cell.cleanText();
        cell.setTypeInternal(CellValueType.Number);
        cell.saveContent(true);
        const isMade = spill.made.delete(row * gc_nMaxCol + col);
        // With others, a cell that somebody has formatted is there for more than the value.
        const isPlain = isShared || cell.xfs === ws.getInheritedFormat(row, col);
        if (isMade && !cell.formulaParsed && isPlain) ws.getColDataNoEmpty(col)?.clear(row, row + 1);
      });
  }

  /**
   * Puts the values of a formula into their cells. Answers the cells that others see changed; null where something stands
   * in the way.
   */
  put(formula: CellFormula, place: Place, values: Matrix, isGiven = false): Range | null {
    const { row, col } = place;
    const own = new Range(col, row, col, row);
    const spill: Spill = this.known.get(formula) ?? {
      ...{ formula, ...place, range: own, values: [], blocked: null },
      ...{ made: new Set(), isGiven },
    };
    const target = new Range(col, row, col + (values[0]?.length ?? 1) - 1, row + values.length - 1);
    const before = spill.range;
    const isFree = target.isOneCell() || hasRoom(spill, target, (line, place) => this.isOwn(spill, line, place));
    this.clear(spill, isFree ? target : null);
    this.remove(spill);
    spill.range = isFree ? target : own;
    spill.values = isFree ? values : [];
    spill.isGiven = isGiven;
    spill.blocked = isFree ? null : target;
    formula.setArrayFormulaRef(spill.range);
    if (isFree) this.crowded.delete(formula);
    else this.crowded.add(formula);
    if (!target.isOneCell()) this.add(spill);
    if (!isFree) return null;
    const history = sheetHistory();
    history.TurnOff();
    try {
      for (const [line, row_] of values.entries())
        for (const [index, value] of row_.entries())
          if (line > 0 || index > 0) this.putBeside(spill, row + line, col + index, value);
    } finally {
      history.TurnOn();
    }
    return before.union(target);
  }

  private noteSaid({ formula, ws, ...own }: Spill, row: number, col: number): void {
    const metadata = ws.getCellMetadata(row, col);
    if (!metadata) return;
    const said = this.said.get(formula) ?? new Map<string, SaidOf>();
    said.set(`${row - own.row} ${col - own.col}`, { value: readCell(ws, row, col), metadata });
    this.said.set(formula, said);
  }

  private putBeside(spill: Spill, row: number, col: number, value: Scalar): void {
    const { ws, made, formula } = spill;
    if (!ws.hasCell(row, col)) made.add(row * gc_nMaxCol + col);
    this.noteSaid(spill, row, col);
    ws._getCell(row, col, (cell) => {
      putScalar(cell, value);
      const said = this.said.get(formula)?.get(`${row - spill.row} ${col - spill.col}`);
      if (said?.value === value) ws.setCellMetadata(row, col, said.metadata.cm, said.metadata.vm);
      cell.saveContent(true);
    });
  }

  /** Takes the values back that a formula has put beside it. It may put them there again. */
  withdraw(formula: CellFormula): Range | null {
    const spill = this.known.get(formula);
    if (!spill) return null;
    const { range, row, col, values } = spill;
    this.clear(spill);
    this.remove(spill);
    formula.setArrayFormulaRef(new Range(col, row, col, row));
    if (values.length) this.withdrawn.set(formula, values);
    if (spill.isGiven) this.keep(spill);
    return range;
  }

  private keep({ formula, ws, values }: Spill): void {
    this.withdrawn.set(formula, values);
    if (!this.given.has(ws)) this.given.set(ws, new Map());
    this.given.get(ws)!.set(formula.getFormula(), formula);
  }

  /** A formula takes the place of another one, and names the same cells: it has the same values. */
  follow(former: CellFormula, formula: CellFormula): void {
    const spill = this.known.get(former);
    const values = spill?.values ?? this.withdrawn.get(former);
    if (values?.length) this.withdrawn.set(formula, values);
    const said = this.said.get(former);
    if (said) this.said.set(formula, said);
    const place = formula.getArrayFormulaRef();
    if (!spill || spill.row !== place?.r1 || spill.col !== place.c1) return;
    if (spill.isGiven) this.keep(spill);
    this.remove(spill);
    this.add({ ...spill, formula });
  }

  /** Values that can't be worked out here come again as they were, if there is room. Answers the cells that they fill. */
  restore(formula: CellFormula, place: Place): Range | null {
    const twin = this.given.get(place.ws)?.get(formula.getFormula());
    if (twin && !this.withdrawn.has(formula)) this.follow(twin, formula);
    const values = this.withdrawn.get(formula);
    if (!values || this.known.has(formula)) return null;
    const { row, col } = place;
    const target = new Range(col, row, col + (values[0]?.length ?? 1) - 1, row + values.length - 1);
    const filled = hasRoom(place, target, () => false) ? this.put(formula, place, values, true) : null;
    if (!filled) return null;
    // An undo brings back the formula alone.
    place.ws._getCell(row, col, (cell) => {
      if (!cell.isNullText()) return;
      putScalar(cell, values[0]![0]!);
      cell.saveContent(true);
    });
    return filled;
  }

  /** Lets values come again that were taken back, as they were. Answers whether there is room for them, and their formula. */
  putBack(spill: Spill): boolean {
    return (
      spill.blocked === null &&
      this.isThere(spill) &&
      this.put(spill.formula, spill, spill.values, spill.isGiven) !== null
    );
  }

  private isThere({ ws, row, col, formula }: Spill): boolean {
    let isThere = false;
    ws._getCellNoEmpty(row, col, (cell) => {
      isThere = cell?.formulaParsed === formula;
    });
    return isThere;
  }

  /** Formulas that have left their cell. */
  *lost(): Generator<Spill> {
    for (const spill of [...this.known.values()]) if (!this.isThere(spill)) yield spill;
  }

  /** The formulas whose values stand on a sheet, or in some of its cells, or would stand there; all without a sheet. */
  on(ws: Worksheet | null, bbox: Range | null): Spill[] {
    if (ws && bbox) return this.over(ws, bbox);
    return [...this.known.values()].filter((spill) => !ws || spill.ws === ws);
  }
}
