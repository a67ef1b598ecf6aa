import type { Steps } from '../../common/base/steps.ts';
import { Range } from '../base/Range.ts';
import type { DependencyGraph, Ways, Worker } from '../dependencies/DependencyGraph.ts';
import type { FormulaNode, GraphNode, Reading } from '../dependencies/nodes.ts';
import type { NameSource } from '../dependencies/readingsOf.ts';
import { hasRoom } from '../dependencies/Spills.ts';
import type { InputCells } from '../sheet/inputTables.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { readCell } from './cellScalars.ts';
import { type CircleWorker, turnCircle } from './circles.ts';
import { Evaluator, Postponed, ReadCells } from './Evaluator.ts';
import { Endless } from './Patience.ts';
import { resultOf, valueAt } from './results.ts';
import { TriedCells } from './TriedCells.ts';
import { errors, type Matrix, type Reference, type Scalar, Unsupported } from './values.ts';

/** What trials need of the formulas of a workbook. */
export interface TriedFormulas {
  readonly graph: DependencyGraph;
  readonly nameOf: NameSource;
  /** The page wants its turn. */
  readonly isDue: boolean;
}

/** Milliseconds until somebody waits no longer for all values of one table. */
const longestTable = 30_000;
/** Results may fill other cells so many times after one value. */
const mostRefills = 20;

/** What stands above a block and beside it: the values, and the formulas. */
export function bordersOf({ r1, c1, r2, c2 }: Range): Range[] {
  return r1 > 0 && c1 > 0 ? [new Range(c1 - 1, r1 - 1, c2, r1 - 1), new Range(c1 - 1, r1, c1 - 1, r2)] : [];
}

/**
 * Finds out what formulas give for other values of one cell or of two: gives these cells one value after the other, and works
 * out what lies between them and the formulas. Whoever looks at the sheets meanwhile finds them as they were. When the work
 * was left, it goes on behind the last value: whatever changes the results makes new trials.
 */
export class TableTrials implements Worker, CircleWorker {
  private readonly results: Scalar[][] = [];
  private next = 0;
  private end = 0;
  private isLost = false;
  read = new ReadCells();
  private readonly cells = new TriedCells();
  private refilled: Reading[] = [];

  constructor(
    private readonly formulas: TriedFormulas,
    readonly node: FormulaNode,
    private readonly inputs: InputCells,
  ) {}

  get isDue(): boolean {
    return this.formulas.isDue;
  }
  get isOver(): boolean {
    return performance.now() > this.end;
  }
  get nameOf(): NameSource {
    return this.formulas.nameOf;
  }

  /** Null where there isn't time for all values. */
  *run(): Steps<Matrix | null> {
    const { ws, fills } = this.node;
    const { r1, c1, r2, c2 } = fills!;
    const { across, down } = this.inputs;
    const [rowCell, columnCell] = [across, down].map((name) => (name ? (ws.getRange2(name)?.bbox ?? null) : null));
    // A cell for the values was deleted.
    if ((across && !rowCell) || (down && !columnCell)) return [[errors.ref]];
    const above = Array.from({ length: c2 - c1 + 1 }, (_, at) => readCell(ws, r1 - 1, c1 + at));
    const beside = Array.from({ length: r2 - r1 + 1 }, (_, at) => readCell(ws, r1 + at, c1 - 1));
    // With one cell for values, each line of the block has a formula of its own.
    const width = across ? above.length : 1;
    const count = width * (down ? beside.length : 1);
    this.end = performance.now() + longestTable;
    const inputs = [rowCell, columnCell].flatMap((range) => range ?? []);
    const ways = yield* this.findWays(ws, inputs, fills!);
    const isChanged = changesOf(ws, inputs, ways);
    const restless = [...this.formulas.graph.restless].filter((node) => ways.has(node));
    const [rowUsers, columnUsers] = [rowCell, columnCell].map((range) => this.usersOf(ws, range, ways));
    this.cells.begin();
    try {
      for (let isFirst = true; this.next < count; this.next++, isFirst = false) {
        const [row, col] = [Math.floor(this.next / width), this.next % width];
        const hasNewRow = isFirst || col === 0;
        if (rowCell) this.cells.replace(ws, rowCell.r1, rowCell.c1, above[col]!);
        if (columnCell && hasNewRow) this.cells.replace(ws, columnCell.r1, columnCell.c1, beside[row]!);
        this.read.forget(isChanged);
        yield* this.follow([...restless, ...rowUsers!, ...(hasNewRow ? columnUsers! : [])], ways);
        if (this.isLost || this.isOver) return null;
        if (across && down) this.keep(row, col, readCell(ws, r1 - 1, c1 - 1));
        else if (down) for (const at of above.keys()) this.keep(row, at, readCell(ws, r1 - 1, c1 + at));
        else for (const at of beside.keys()) this.keep(at, col, readCell(ws, r1 + at, c1 - 1));
      }
    } finally {
      this.cells.putBack();
      // Nobody else waits for these.
      this.formulas.graph.takeLeft();
    }
    return this.results;
  }

  private keep(row: number, col: number, value: Scalar): void {
    this.results[row] ??= [];
    this.results[row][col] = value;
  }

  private usersOf(ws: Worksheet, range: Range | null | undefined, ways: Ways): GraphNode[] {
    const found: GraphNode[] = [];
    if (range) this.formulas.graph.collect(ws, range, found);
    return found.filter((node) => ways.has(node));
  }

  private *findWays(ws: Worksheet, inputs: readonly Range[], fills: Range): Steps<Ways> {
    const { graph } = this.formulas;
    const goals = new Set<GraphNode>();
    for (const { r1, c1, r2, c2 } of bordersOf(fills))
      for (let row = r1; row <= r2; row++)
        for (let col = c1; col <= c2; col++) {
          const node = graph.get(ws, row, col);
          if (node) goals.add(node);
        }
    const starts: GraphNode[] = [...graph.restless];
    for (const range of inputs) graph.collect(ws, range, starts);
    const ways = new Map(yield* graph.waysTo(starts, goals, this));
    // The cells for the values have what they are given, whatever formulas they had.
    for (const { r1, c1 } of inputs) {
      const own = graph.get(ws, r1, c1);
      if (own) ways.delete(own);
    }
    return ways;
  }

  private *follow(starts: Iterable<GraphNode>, ways: Ways): Steps {
    const { graph } = this.formulas;
    yield* this.pausing(graph.run(starts, this, ways));
    // Values that fill other cells than before concern those who read these.
    for (let rounds = mostRefills; this.refilled.length > 0 && rounds > 0; rounds--) {
      this.read = new ReadCells();
      const found: GraphNode[] = [];
      for (const { ws, range } of this.refilled.splice(0)) graph.collect(ws, range, found);
      yield* this.pausing(graph.run(found, this));
      this.read = new ReadCells();
    }
  }

  private *pausing(steps: Steps): Steps {
    for (const _pause of steps) {
      this.cells.exchange();
      yield;
      this.cells.exchange();
    }
  }

  workOut(node: FormulaNode): FormulaNode | null {
    const { ws, row, col, fills } = node;
    const findWaiting = node.isWandering ? this.findWaiting : undefined;
    const evaluator = new Evaluator(ws, row, col, this.nameOf, this.read, fills !== null, findWaiting);
    try {
      this.show(node, resultOf(node, evaluator));
    } catch (error) {
      if (error instanceof Postponed) return error.awaited;
      if (error instanceof Endless) this.isLost = true;
      else if (!(error instanceof Unsupported)) throw error;
    }
    return null;
  }
  private readonly findWaiting = (ws: Worksheet, range: Range): FormulaNode | null =>
    this.formulas.graph.findWaiting(ws, range);

  private show(node: FormulaNode, values: Matrix): void {
    const { ws, row, col, fills, isDynamic } = node;
    const before = fills ?? new Range(col, row, col, row);
    const { r1, c1, r2, c2 } = isDynamic ? this.makeRoom(node, before, values) : before;
    const isBlocked = isDynamic && r1 === r2 && c1 === c2 && (values.length > 1 || values[0]!.length > 1);
    for (let r = r1; r <= r2; r++)
      for (let c = c1; c <= c2; c++)
        this.cells.put(ws, r, c, isBlocked ? errors.spill : valueAt(values, r - r1, c - c1));
  }

  /** The cells for a result that takes as many as it needs. */
  private makeRoom(node: FormulaNode, before: Range, values: Matrix): Range {
    const { ws, row, col, formula } = node;
    const wanted = new Range(col, row, col + values[0]!.length - 1, row + values.length - 1);
    if (wanted.isEqual(before)) return before;
    const isFree = hasRoom(node, wanted, (r, c) => before.contains(c, r));
    const range = isFree ? wanted : new Range(col, row, col, row);
    for (let r = before.r1; r <= before.r2; r++)
      for (let c = before.c1; c <= before.c2; c++) if (!range.contains(c, r)) this.cells.replace(ws, r, c, null);
    this.cells.resize(formula, range);
    this.refilled.push({ ws, range: before.union(range) });
    return range;
  }

  *workOutCycle(nodes: readonly FormulaNode[]): Steps {
    const { calcPr } = this.node.ws.workbook;
    if (yield* turnCircle(nodes, calcPr, this)) for (const node of nodes) this.empty(node);
    this.read = new ReadCells();
  }

  repeat(node: FormulaNode): void {
    this.workOut(node);
  }

  empty(node: FormulaNode): void {
    this.show(node, [[0]]);
  }
}

/** Tells which cells have other values after each trial. */
function changesOf(ws: Worksheet, inputs: readonly Range[], ways: Ways): (cells: Reference) => boolean {
  const known = new Map<string, boolean>();
  return ({ ws: sheet, range }) => {
    const key = `${sheet.getId()} ${range.r1} ${range.c1} ${range.r2} ${range.c2}`;
    let isChanged = known.get(key);
    if (isChanged === undefined) {
      isChanged = sheet === ws && inputs.some((input) => input.isIntersect(range));
      for (const node of isChanged ? [] : ways.keys())
        if (
          'ws' in node &&
          node.ws === sheet &&
          (node.fills?.isIntersect(range) ?? range.contains(node.col, node.row))
        ) {
          isChanged = true;
          break;
        }
      known.set(key, isChanged);
    }
    return isChanged;
  };
}
