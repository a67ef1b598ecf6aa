import type { Steps } from '../../common/base/steps.ts';
import type { Range } from '../base/Range.ts';
import type { Ways } from '../dependencies/DependencyGraph.ts';
import type { FormulaNode, GraphNode } from '../dependencies/nodes.ts';
import { bordersOf, type InputCells } from '../sheet/inputTables.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { readCell } from './cellScalars.ts';
import { longestTrials, Trials, type TriedFormulas } from './Trials.ts';
import { errors, type Matrix, type Reference, type Scalar } from './values.ts';

/**
 * Finds out what formulas give for other values of one cell or of two: gives these cells one value after the other, and works
 * out what lies between them and the formulas. When the work was left, it goes on behind the last value: whatever changes the
 * results makes new trials.
 */
export class TableTrials extends Trials {
  private readonly results: Scalar[][] = [];
  private next = 0;

  constructor(
    formulas: TriedFormulas,
    readonly node: FormulaNode,
    private readonly inputs: InputCells,
  ) {
    super(formulas);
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
    this.end = performance.now() + longestTrials;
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
