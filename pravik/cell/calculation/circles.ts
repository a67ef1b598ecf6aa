import type { Steps } from '../../common/base/steps.ts';
import { Range } from '../base/Range.ts';
import type { FormulaNode, Reading } from '../dependencies/nodes.ts';
import type { NameSource } from '../dependencies/readingsOf.ts';
import { bordersOf, inputsOf } from '../sheet/inputTables.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { CCalcPr } from '../workbook/CCalcPr.ts';
import { readCell } from './cellScalars.ts';
import { Evaluator, Postponed, ReadCells } from './Evaluator.ts';
import { chainOf, type Node } from './parse.ts';
import { FormulaError, Unsupported } from './values.ts';

// Formulas that name each other, so that none of them comes first.

const stepsToRest = 3;
/** Of longer rows of formulas nobody finds out what they use. */
const mostFollowed = 5000;
const usualIterations = 100;
const mostIterations = 32_767;
const usualDelta = 0.001;

/** Who works such formulas out. */
export interface CircleWorker {
  readonly isDue: boolean;
  /** There is no time left. */
  readonly isOver: boolean;
  readonly nameOf: NameSource;
  /** What the formulas have read. */
  read: ReadCells;
  /** Works a formula out once more. */
  repeat(node: FormulaNode): void;
  /** Gives it 0 for its result. */
  empty(node: FormulaNode): void;
}

/** Whether a formula uses all that it names: only functions may leave something aside. */
function isPlain(node: Node | null): boolean {
  if (node?.kind === 'sign') return isPlain(node.value);
  if (node?.kind !== 'pair') return node?.kind === 'range' || node?.kind === 'value';
  const { start, links } = chainOf(node);
  return isPlain(start) && links.every(({ second }) => isPlain(second));
}

/** Works them out again and again, until they come to rest. Answers whether they never do: they need their own results. */
export function* turnCircle(nodes: readonly FormulaNode[], calcPr: CCalcPr, worker: CircleWorker): Steps<boolean> {
  const isIterating = calcPr.iterate === true;
  // A search may go through its own cell and not use it: then the results stay as they are.
  const most = isIterating ? Math.min(calcPr.iterateCount || usualIterations, mostIterations) : stepsToRest;
  const least = isIterating ? (calcPr.iterateDelta ?? usualDelta) : Number.MIN_VALUE;
  // An error that the formulas hand on to each other would never go again, though its cause is gone.
  if (isIterating) for (const node of nodes) clearError(node, worker);
  worker.read = new ReadCells();
  let change = Number.POSITIVE_INFINITY;
  for (let count = 0; count < most && change >= least && !worker.isOver; count++) {
    // At first, most have nothing to count with: a search for that would find nothing, and hand this on.
    change = turn(nodes, worker, isIterating && count === 0 && most > 1);
    if (worker.isDue) yield;
  }
  if (isIterating) return false;
  if (nodes.every(({ node }) => isPlain(node))) return true;
  if (nodes.length > mostFollowed) return change >= least;
  const order = orderOf(nodes, worker.nameOf);
  if (change < least) return !order;
  // Long chains come to rest once each formula follows those that it uses.
  for (let count = 0; order && count < usualIterations && change >= least && !worker.isOver; count++) {
    change = turn(order, worker);
    if (worker.isDue) yield;
  }
  return change >= least || !orderOf(nodes, worker.nameOf);
}

/** Gives a formula 0 for its result where that is an error. Answers whether it was one. */
function clearError(node: FormulaNode, worker: CircleWorker): boolean {
  const isWrong = readCell(node.ws, node.row, node.col) instanceof FormulaError;
  if (!isWrong || !tryOut(node, evaluatorOf(node, worker.nameOf, worker.read))) return false;
  worker.empty(node);
  return true;
}

/** Works all out once more, without errors where others are still to come. Answers how much the results have changed. */
function turn(nodes: readonly FormulaNode[], worker: CircleWorker, isBeginning = false): number {
  let largest = 0;
  for (const node of nodes) {
    largest = Math.max(largest, changeOf(node, worker));
    if (isBeginning && clearError(node, worker)) {
      worker.read = new ReadCells();
      largest = Number.POSITIVE_INFINITY;
    }
  }
  return largest;
}

const cellsOf = ({ row, col, fills }: FormulaNode): Range => fills ?? new Range(col, row, col, row);

/** Works a formula out once more. Answers how much its result has changed. */
function changeOf(node: FormulaNode, worker: CircleWorker): number {
  const { ws, row, col } = node;
  const [filled, before] = [cellsOf(node), readCell(ws, row, col)];
  worker.repeat(node);
  const after = readCell(ws, row, col);
  const own = filled.union(cellsOf(node));
  if (before !== after || !own.isOneCell())
    worker.read.forget(({ ws: sheet, range }) => sheet === ws && range.isIntersect(own));
  if (before === after) return 0;
  const isNumber = typeof after === 'number' && (typeof before === 'number' || before === null);
  return isNumber ? Math.abs(after - (before ?? 0)) : 1;
}

/**
 * The order in which each of them comes after those that it uses: they may name more, and conditions may lead elsewhere. Null
 * where some really use each other.
 */
function orderOf(nodes: readonly FormulaNode[], nameOf: NameSource): readonly FormulaNode[] | null {
  const read = new ReadCells();
  const among = {
    nodes,
    filling: nodes.filter(({ fills }) => fills?.isOneCell() === false),
    places: new Map(nodes.map((node) => [placeOf(node.ws, node.row, node.col), node])),
  };
  const left = new Map(nodes.map((node) => [node, usedBy(node, among, nameOf, read)]));
  const order: FormulaNode[] = [];
  for (let count = -1; count !== left.size; ) {
    count = left.size;
    for (const [node, others] of left)
      if (!others.some((other) => left.has(other))) {
        left.delete(node);
        order.push(node);
      }
  }
  return left.size ? null : order;
}

const holds = (node: FormulaNode, sheet: Worksheet, range: Range): boolean =>
  node.ws === sheet && cellsOf(node).isIntersect(range);

const placeOf = (ws: Worksheet, row: number, col: number): string => `${ws.getId()} ${row} ${col}`;

interface Formulas {
  readonly nodes: readonly FormulaNode[];
  /** Those that fill other cells, too. */
  readonly filling: readonly FormulaNode[];
  readonly places: ReadonlyMap<string, FormulaNode>;
}

const evaluatorOf = ({ ws, row, col, fills }: FormulaNode, nameOf: NameSource, read: ReadCells): Evaluator =>
  new Evaluator(ws, row, col, nameOf, read, fills !== null);

/** Works a formula out without a change. Answers whether somebody here can do so. */
function tryOut({ node }: FormulaNode, evaluator: Evaluator): boolean {
  try {
    if (node) evaluator.run(node);
    return node !== null;
  } catch (error) {
    if (error instanceof Unsupported || error instanceof Postponed) return false;
    throw error;
  }
}

function usedBy(
  formula: FormulaNode,
  { nodes, filling, places }: Formulas,
  nameOf: NameSource,
  read: ReadCells,
): FormulaNode[] {
  const found = new Set<FormulaNode>();
  const note = ({ ws, range }: Reading): void => {
    const own = places.get(placeOf(ws, range.r1, range.c1));
    if (own) found.add(own);
    for (const other of range.isOneCell() ? filling : nodes) if (holds(other, ws, range)) found.add(other);
  };
  const { ws, fills } = formula;
  if (fills && inputsOf(formula.formula.getFormula())) for (const range of bordersOf(fills)) note({ ws, range });
  else tryOut(formula, Object.assign(evaluatorOf(formula, nameOf, read), { onUse: note }));
  return [...found];
}
