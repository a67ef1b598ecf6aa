import type { Steps } from '../../common/base/steps.ts';
import { Range } from '../base/Range.ts';
import type { DependencyGraph, Ways, Worker } from '../dependencies/DependencyGraph.ts';
import type { FormulaNode, GraphNode, Reading } from '../dependencies/nodes.ts';
import type { NameSource } from '../dependencies/readingsOf.ts';
import { hasRoom } from '../dependencies/Spills.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { type CircleWorker, turnCircle } from './circles.ts';
import { Evaluator, Postponed, ReadCells } from './Evaluator.ts';
import { Endless } from './Patience.ts';
import { resultOf, valueAt } from './results.ts';
import { TriedCells } from './TriedCells.ts';
import { errors, type Matrix, Unsupported } from './values.ts';

/** What trials need of the formulas of a workbook. */
export interface TriedFormulas {
  readonly graph: DependencyGraph;
  readonly nameOf: NameSource;
  /** The page wants its turn. */
  readonly isDue: boolean;
}

/** Milliseconds until somebody waits no longer for all results. */
export const longestTrials = 30_000;
/** Results may fill other cells so many times after one value. */
const mostRefills = 20;
/** Formulas that may have found these cells are worked out anew so many times. */
export const mostLooks = 9;

/** Works formulas out as if something were different. Whoever looks at the sheets meanwhile finds them as they were. */
export class Trials implements Worker, CircleWorker {
  protected end = performance.now() + longestTrials;
  protected isLost = false;
  read = new ReadCells();
  protected readonly cells = new TriedCells();
  private refilled: Reading[] = [];

  constructor(protected readonly formulas: TriedFormulas) {}

  get isDue(): boolean {
    return this.formulas.isDue;
  }
  get isOver(): boolean {
    return performance.now() > this.end;
  }
  get nameOf(): NameSource {
    return this.formulas.nameOf;
  }

  protected *follow(starts: Iterable<GraphNode>, ways?: Ways): Steps {
    const { graph } = this.formulas;
    yield* this.pausing(graph.run(starts, this, ways));
    // Values that fill other cells than before concern those who read these, or may have found them.
    for (let rounds = mostRefills; this.refilled.length > 0 && rounds > 0; rounds--) {
      this.read = new ReadCells();
      const finders = rounds > mostRefills - mostLooks ? graph.finders() : [];
      const found: GraphNode[] = finders.filter((node) => !ways || ways.has(node));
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

  *workOutCycle(nodes: readonly FormulaNode[]): Steps<boolean> {
    const isEndless = yield* turnCircle(nodes, nodes[0]!.ws.workbook.calcPr, this);
    this.read = new ReadCells();
    return isEndless;
  }
  giveUpCycle(nodes: readonly FormulaNode[]): void {
    for (const node of nodes) this.empty(node);
    this.read = new ReadCells();
  }

  repeat(node: FormulaNode): void {
    this.workOut(node);
  }

  empty(node: FormulaNode): void {
    this.show(node, [[0]]);
  }
}
