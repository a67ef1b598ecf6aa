import { gc_nMaxCol0, gc_nMaxRow0 } from '#pravik/cell/base/limits.ts';
import { Range } from '#pravik/cell/base/Range.ts';
import { allPivots } from '#pravik/cell/pivots/refreshPivots.ts';
import type { Cell } from '#pravik/cell/sheet/cells/Cell.ts';
import { formulaEngine } from '#pravik/cell/sheet/cells/formulaServices.ts';
import { HeldCells } from '#pravik/cell/sheet/cells/HeldCells.ts';
import type { Worksheet } from '#pravik/cell/sheet/Worksheet.ts';
import type { Workbook } from '#pravik/cell/workbook/Workbook.ts';
import type { Step } from './sheetSteps.ts';

// Whatever is done, a formula that nobody changed and whose cells nobody changed keeps its result.

/** These bring back or change formulas anywhere, or let names stand for something else. */
const unknown: readonly Step['do'][] = ['undo', 'redo', 'replace', 'name', 'resizeTable', 'table', 'since1904'];
/** Formulas go on naming the same places while the cells change theirs. */
const ordering: readonly Step['do'][] = ['sort', 'sortBy', 'sortFiltered', 'duplicates'];
/** What these say depends on the clock, on places, or on what is hidden. */
const special =
  /\b(?:RAND|NOW|TODAY|ROW|COLUMN|OFFSET|INDIRECT|CELL|SUBTOTAL|AGGREGATE|GETPIVOTDATA|SHEETS?|FORMULATEXT)\(|#/;

/** These change cells that nobody has selected, or put others in their places. */
const reaching: readonly Step['do'][] = [
  ...unknown,
  ...ordering,
  ...(['columns', 'choose', 'pivot', 'arrangePivot', 'refreshPivots', 'filterPivot'] as const),
  ...(['sortPivot', 'groupPivot', 'pivotSource', 'foldPivot', 'limitPivot', 'movePivotItem', 'spanPivot'] as const),
  ...(['noPivot', 'changeTable', 'tableTracks', 'noTableTracks', 'total', 'noTable'] as const),
];

/** These take away whole lines or sheets in which only some cells are selected. */
const removing: readonly Step['do'][] = ['noTableTracks', 'duplicates', 'noSheet', 'changeTable', 'columns'];

/** These look for cells where others stand: rows that come among some of them set them apart. */
const pairing = /\b(?:(?:SUM|COUNT|AVERAGE)IFS?|SUMPRODUCT|[VHX]?LOOKUP|X?MATCH|INDEX|FILTER)\(/;

/** A cell with what it held before a step. */
interface Known {
  readonly held: HeldCells;
  readonly place: string;
  readonly formula: string;
  readonly value: string;
  readonly reads: readonly string[];
  /** Whether somebody has put it there, and no formula. */
  readonly isTyped: boolean;
  /** Whether it reads cells together: some may go elsewhere without the others. */
  readonly hasRanges: boolean;
}

const keyOf = (ws: Worksheet, row: number, col: number): string => `${ws.getId()} ${row} ${col}`;

interface Found extends Pick<Known, 'formula' | 'value' | 'isTyped'> {
  readonly cell: [Worksheet, Range];
}

function cellsOf(workbook: Workbook): Map<string, Found> {
  const cells = new Map<string, Found>();
  const reports = allPivots(workbook).map(({ ws, pivot }) => ({ ws, range: pivot.table.range }));
  const isOfReport = (sheet: Worksheet, row: number, col: number): boolean =>
    reports.some(({ ws, range }) => ws === sheet && range?.contains(col, row));
  for (const ws of workbook.aWorksheets)
    ws._forEachCell((cell: Cell) => {
      if (!cell.hasContent()) return;
      const { nRow: row, nCol: col } = cell;
      const value = cell.getValueWithoutFormat();
      const array = cell.formulaParsed?.getArrayFormulaRef();
      // All cells of an array change with the first one.
      const isArray = array && !array.isOneCell() && cell.formulaParsed?.getCm() === null;
      const formula = isArray ? '#' : cell.getFormula();
      const isTyped = !cell.isFormula() && !workbook.dependencyFormulas.spillAt(cell) && !isOfReport(ws, row, col);
      cells.set(keyOf(ws, row, col), { formula, value, isTyped, cell: [ws, new Range(col, row, col, row)] });
    });
  return cells;
}

/** The filled cells that a formula names. */
function readBy(
  formula: string,
  [ws, { r1, c1 }]: readonly [Worksheet, Range],
  cells: ReadonlyMap<string, { cell: [Worksheet, Range] }>,
): { reads: string[]; hasRanges: boolean } {
  const readings = formula ? (formulaEngine.readingsOf?.(formula, ws, r1, c1) ?? []) : [];
  const reads = Array.from(cells).flatMap(([key, { cell }]) =>
    readings.some((one) => one.ws === cell[0] && one.range.containsRange(cell[1])) ? key : [],
  );
  return { reads, hasRanges: readings.some(({ range }) => !range.isOneCell()) };
}

/** Most cells for which this is looked at. */
const mostCells = 600;

/** What formulas come to before a step; null where there is too much to look at. */
export class Untouched {
  private readonly known: readonly Known[];
  private readonly selected: readonly (readonly [Worksheet, Range])[];

  constructor(
    private readonly workbook: Workbook,
    private readonly step: Step,
    /** Whether cells go along that were cut elsewhere. */
    private readonly isMoving: boolean,
  ) {
    const cells = cellsOf(workbook);
    const isKnown = !unknown.includes(step.do) && cells.size <= mostCells;
    this.selected = this.selection();
    this.known = Array.from(isKnown ? cells : [], ([place, { formula, value, isTyped, cell }]) => {
      const held = new HeldCells(cell[0]);
      held.cells.ranges = [cell[1].clone()];
      return { held, place, formula, value, isTyped, ...readBy(formula, cell, cells) };
    });
  }

  private selection(): (readonly [Worksheet, Range])[] {
    const ws = this.workbook.getActiveWs()!;
    const { ranges, activeCell } = ws.selectionRange;
    // Whole columns may cross a merged cell that begins beside them: what is typed comes there.
    const merged = ws.mergeManager.getByCell(activeCell.row, activeCell.col);
    const all = [...ranges, ...(merged ? [merged.bbox] : [])].map((range) => range.clone());
    // Whole rows and columns may go with some of their cells.
    const { do: name, way } = this.step;
    for (const range of name === 'delete' && way % 4 < 2 ? all : [])
      if (way % 4 === 0) range.assign(0, range.r1, gc_nMaxCol0, range.r2);
      else range.assign(range.c1, 0, range.c2, gc_nMaxRow0);
    return all.map((range) => [ws, range] as const);
  }

  /** The first formula that says something else now without a reason. */
  changed(): string | undefined {
    for (const { held } of this.known) held.drop();
    if (this.known.length === 0) return undefined;
    const now = cellsOf(this.workbook);
    const placeNow = new Map<Known, string | null>(
      this.known.map((one) => {
        const { r1, c1 } = one.held.cells.ranges[0]!;
        return [one, one.held.areThere ? keyOf(one.held.sheet, r1, c1) : null];
      }),
    );
    const placesBefore = new Map(Array.from(placeNow, ([one, place]) => [place, one.place]));
    const hasGone = (one: Known): boolean => placeNow.get(one) !== one.place;
    const touched = new Set<string>();
    const touchedNow = new Set(now.keys());
    for (const one of this.known) touchedNow.delete(placeNow.get(one) ?? '');
    const places = new Map(this.known.map((one) => [one.place, one]));
    // Whole rows and columns that come tear no cells apart.
    const isWhole = this.step.do === 'insert' && this.step.way % 4 < 2;
    const touch = (one: Known): void => {
      touched.add(one.place);
      const place = placeNow.get(one);
      if (place) touchedNow.add(place);
    };
    const selected = [...this.selected, ...this.selection()];
    for (const one of this.known) {
      const place = placeNow.get(one);
      const next = place ? now.get(place) : undefined;
      const [ws, cell] = [one.held.sheet, one.held.cells.ranges[0]!];
      const isSelected = selected.some(([sheet, range]) => sheet === ws && range.containsRange(cell));
      const isReaching = this.isMoving || reaching.includes(this.step.do);
      const isLeft = one.isTyped && place !== null && !isSelected && !isReaching;
      const isGone = one.isTyped && place === null && !isSelected && !removing.includes(this.step.do);
      if (isGone) return `${ws.getName()}!${cell.getName()} with ${one.value} is gone`;
      if (isLeft && next?.value !== one.value)
        return `${ws.getName()}!${cell.getName()} was ${one.value}, is ${next?.value}`;
      const isOther = !next || (next.formula === '') !== (one.formula === '');
      if (isOther || isSelected || (!one.formula && next.value !== one.value)) touch(one);
      else if (hasGone(one) && ordering.includes(this.step.do)) touch(one);
    }
    let size = -1;
    while (size !== touched.size) {
      size = touched.size;
      for (const one of this.known) {
        if (!one.formula || touched.has(one.place)) continue;
        const next = now.get(placeNow.get(one)!)!;
        const { reads } = readBy(next.formula, next.cell, now);
        const isLost = (place: string): boolean =>
          hasGone(places.get(place)!) && !reads.includes(placeNow.get(places.get(place)!) ?? '');
        const hasCome = (place: string): boolean => {
          const before = placesBefore.get(place);
          return before !== undefined && before !== place && !one.reads.includes(before);
        };
        const isTorn = !isWhole && one.hasRanges && (one.reads.some(isLost) || reads.some(hasCome));
        const isReached = one.reads.some((place) => touched.has(place)) || reads.some((place) => touchedNow.has(place));
        const isApart = pairing.test(one.formula) && next.formula !== one.formula;
        if (
          isTorn ||
          isApart ||
          isReached ||
          special.test(one.formula) ||
          next.formula.includes('#REF!') ||
          next.value === '#SPILL!' ||
          // What had no place or name gets it.
          /^#(?:SPILL!|REF!|NAME\?)$/.test(one.value)
        )
          touch(one);
      }
    }
    const wrong = this.known.find(
      (one) => one.formula && !touched.has(one.place) && now.get(placeNow.get(one)!)!.value !== one.value,
    );
    if (!wrong) return undefined;
    const next = now.get(placeNow.get(wrong)!)!;
    const name = `${next.cell[0].getName()}!${next.cell[1].getName()}`;
    return `${name} =${wrong.formula} was ${wrong.value}, =${next.formula} is ${next.value}`;
  }
}

/** What a typed formula comes to before anything follows from it; null for one that can't be told. */
export function meaningOf(
  ws: Worksheet,
  cell: Range,
  typed: string,
): { readonly value: string; readonly isRead: boolean; readonly isOfColumn: boolean } | null {
  const { r1, c1 } = cell;
  const table = ws.TableParts.find(({ Ref }) => Ref?.contains(c1, r1))?.DisplayName;
  const text = typed.startsWith('=') ? formulaEngine.read?.(typed.slice(1), table ?? null) : undefined;
  if (typeof text !== 'string' || special.test(text) || formulaEngine.isDynamic?.(text, ws)) return null;
  // An array may not let it in, and what counts itself has no meaning.
  const isFormula = ws.getCell3(r1, c1).ofFirstCell((one) => one.isFormula());
  const readings = formulaEngine.readingsOf?.(text, ws, r1, c1) ?? [];
  if (isFormula || readings.some((one) => one.ws === ws && one.range.contains(c1, r1))) return null;
  const value = formulaEngine.evaluate?.(text, ws, r1, c1) ?? null;
  const isOfColumn = readings.some((one) => one.ws === ws && one.range.c1 <= c1 && c1 <= one.range.c2);
  const isRead = ws.workbook.dependencyFormulas.readersOf([{ ws, range: cell }]).length > 0;
  return value === null ? null : { value: String(value).toUpperCase(), isRead, isOfColumn };
}
