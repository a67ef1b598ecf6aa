import type { Steps } from '../../common/base/steps.ts';
import { Range } from '../base/Range.ts';
import type { CellReaders } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { FormulaNode, type GraphNode, type Reading } from './nodes.ts';
import { RangeIndex, type RangeNode } from './RangeIndex.ts';

/** Things by the cells of a sheet: a map for each column, whose keys are small numbers. */
class CellMap<T> {
  size = 0;
  private readonly columns: (Map<number, T> | undefined)[] = [];

  get(row: number, col: number): T | undefined {
    return this.columns[col]?.get(row);
  }

  set(row: number, col: number, value: T): void {
    this.columns[col] ??= new Map();
    const column = this.columns[col];
    const before = column.size;
    column.set(row, value);
    this.size += column.size - before;
  }

  delete(row: number, col: number): void {
    if (this.columns[col]?.delete(row)) this.size--;
  }

  *values(): Generator<T> {
    for (const column of this.columns) if (column) yield* column.values();
  }

  /** Hands over what a block of cells has. */
  forEachIn({ r1, c1, r2, c2 }: Range, action: (value: T) => void): void {
    for (let col = c1; col <= Math.min(c2, this.columns.length - 1); col++) {
      const column = this.columns[col];
      if (!column) continue;
      if (r2 - r1 < column.size)
        for (let row = r1; row <= r2; row++) {
          const value = column.get(row);
          if (value !== undefined) action(value);
        }
      else for (const [row, value] of column) if (row >= r1 && row <= r2) action(value);
    }
  }
}

/** Who stands where on a sheet, and who reads what. */
class SheetNodes {
  readonly at = new CellMap<FormulaNode>();
  /** The readers of single cells. Most cells have one. */
  readonly cells = new CellMap<FormulaNode | Set<FormulaNode>>();
  readonly ranges = new RangeIndex();

  addReader(row: number, col: number, node: FormulaNode): void {
    const known = this.cells.get(row, col);
    if (known === undefined) this.cells.set(row, col, node);
    else if (known instanceof Set) known.add(node);
    else if (known !== node) this.cells.set(row, col, new Set([known, node]));
  }

  removeReader(row: number, col: number, node: FormulaNode): void {
    const known = this.cells.get(row, col);
    if (known instanceof Set) known.delete(node);
    if (known === node || (known instanceof Set && known.size === 0)) this.cells.delete(row, col);
  }
}

function addReaders(readers: FormulaNode | Set<FormulaNode> | undefined, found: GraphNode[]): void {
  if (readers instanceof Set) for (const reader of readers) found.push(reader);
  else if (readers) found.push(readers);
}

export interface Worker {
  /** Others want their turn: the work goes on after a pause. */
  readonly isDue: boolean;
  /** Works a formula out. Where it reads another one that is not ready yet, it answers that, and comes again behind it. */
  workOut(node: FormulaNode): FormulaNode | null;
  /** Formulas that wait for each other, or for themselves. Answers whether they need their own results. */
  workOutCycle(nodes: readonly FormulaNode[]): Steps<boolean>;
  /** Gives those that do 0 for their results. */
  giveUpCycle(nodes: readonly FormulaNode[]): void;
}

export type Ways = ReadonlyMap<GraphNode, GraphNode[]>;

/** So many formulas are found between two looks at the clock. */
const foundAtOnce = 1000;

/** Formulas, what they read, and the order in which a change goes through them. */
export class DependencyGraph {
  private sheets = new Map<Worksheet, SheetNodes>();
  private pass = 0;
  /** Formulas that wait in this pass. */
  private left = new Set<FormulaNode>();
  /** Those of them that fill other cells, too. */
  private leftArrays = new Set<FormulaNode>();
  /** A pass has begun and doesn't know yet all that it concerns. */
  isSearching = false;
  /** Formulas are worked out again and again that need each other. */
  isCircling = false;
  readonly restless = new Set<FormulaNode>();
  private readonly ofSheets = new Set<FormulaNode>();
  /** Formulas that may name more cells than they read. */
  private readonly unsure = new Set<FormulaNode>();

  clear(): void {
    this.sheets.clear();
    this.restless.clear();
    this.ofSheets.clear();
    this.unsure.clear();
  }

  private nodesOf(ws: Worksheet): SheetNodes {
    let nodes = this.sheets.get(ws);
    if (!nodes) {
      nodes = new SheetNodes();
      this.sheets.set(ws, nodes);
    }
    return nodes;
  }

  get(ws: Worksheet, row: number, col: number): FormulaNode | undefined {
    return this.sheets.get(ws)?.at.get(row, col);
  }

  *all(): Generator<FormulaNode> {
    for (const { at } of this.sheets.values()) yield* at.values();
  }

  /** Formulas that read cells which they don't name: nobody knows before whether a change concerns them. */
  finders(): FormulaNode[] {
    return Array.from(this.restless).filter(({ isWandering }) => isWandering);
  }

  /** Whether the order and the names of sheets make a difference to formulas. */
  get isOfSheets(): boolean {
    return this.ofSheets.size > 0;
  }

  /** How many formulas there are. */
  get size(): number {
    let size = 0;
    for (const { at } of this.sheets.values()) size += at.size;
    return size;
  }

  add(node: FormulaNode): void {
    this.nodesOf(node.ws).at.set(node.row, node.col, node);
    if (node.isRestless) this.restless.add(node);
    if (node.isOfSheets) this.ofSheets.add(node);
    if (node.isUnsure) this.unsure.add(node);
    for (const { ws, range } of node.readings) {
      const nodes = this.nodesOf(ws);
      if (!range.isOneCell()) {
        nodes.ranges.add(range, node);
        continue;
      }
      nodes.addReader(range.r1, range.c1, node);
    }
  }

  remove(node: FormulaNode): void {
    this.nodesOf(node.ws).at.delete(node.row, node.col);
    this.restless.delete(node);
    this.ofSheets.delete(node);
    this.unsure.delete(node);
    for (const { ws, range } of node.readings) {
      const nodes = this.nodesOf(ws);
      if (!range.isOneCell()) {
        nodes.ranges.remove(range, node);
        continue;
      }
      nodes.removeReader(range.r1, range.c1, node);
    }
  }

  /** Adds those that read cells of a block: formulas, and ranges that others read. */
  collect(ws: Worksheet, range: Range, found: GraphNode[]): void {
    const nodes = this.sheets.get(ws);
    if (!nodes) return;
    nodes.cells.forEachIn(range, (readers) => addReaders(readers, found));
    nodes.ranges.collect(range.r1, range.c1, range.r2, range.c2, found);
  }

  readersAt(ws: Worksheet, row: number, col: number): CellReaders {
    const [single, ranges]: [FormulaNode[], RangeNode[]] = [[], []];
    const found: GraphNode[] = [];
    this.collect(ws, new Range(col, row, col, row), found);
    for (const node of found) node instanceof FormulaNode ? single.push(node) : ranges.push(node);
    return { single, ranges };
  }

  /** The formulas that name some cells, themselves or through names and tables. */
  readersOf(areas: readonly Reading[]): FormulaNode[] {
    const found: GraphNode[] = [];
    for (const { ws, range } of areas) this.collect(ws, range, found);
    const readers = new Set(found);
    for (const node of readers)
      if (!(node instanceof FormulaNode)) for (const follower of node.getFollowers()) readers.add(follower);
    return Array.from(readers).filter((node) => node instanceof FormulaNode);
  }

  /** The formulas that stand among some cells of a sheet, and those that name others there, or may do so. */
  concernedBy(ws: Worksheet, cells: Range, named: Range): FormulaNode[] {
    const found = new Set(this.readersOf([{ ws, range: named }]));
    this.sheets.get(ws)?.at.forEachIn(cells, (node) => found.add(node));
    for (const node of this.unsure) found.add(node);
    return [...found];
  }

  private followersOf(node: GraphNode): GraphNode[] {
    if (!(node instanceof FormulaNode)) return node.getFollowers();
    const found: GraphNode[] = [];
    const { ws, row, col, fills } = node;
    if (fills) this.collect(ws, fills, found);
    else {
      const nodes = this.sheets.get(ws);
      addReaders(nodes?.cells.get(row, col), found);
      nodes?.ranges.collect(row, col, row, col, found);
    }
    return found;
  }

  /** A formula among some cells that is still to be worked out. Those of a circle don't wait for each other. */
  findWaiting(ws: Worksheet, range: Range): FormulaNode | null {
    if (this.isCircling) return null;
    const isOneCell = range.isOneCell();
    const own = isOneCell ? this.get(ws, range.r1, range.c1) : undefined;
    if (own && this.left.has(own)) return own;
    for (const node of isOneCell ? this.leftArrays : this.left)
      if (node.ws === ws && (node.fills ? node.fills.isIntersect(range) : range.contains(node.col, node.row)))
        return node;
    return null;
  }

  /** Formulas that a pass has not come to. It can be left then, and another one takes them over. */
  takeLeft(): FormulaNode[] {
    const left = [...this.left];
    this.left.clear();
    this.leftArrays.clear();
    return left;
  }

  /** What leads from some formulas to others: each node on the way, with those on it that follow. */
  *waysTo(starts: Iterable<GraphNode>, goals: ReadonlySet<GraphNode>, worker: Worker): Steps<Ways> {
    const found = new Map<GraphNode, GraphNode[]>();
    const before = new Map<GraphNode, GraphNode[]>();
    const queue = [...starts];
    for (const node of queue) {
      if (found.has(node)) continue;
      const followers = this.followersOf(node);
      found.set(node, followers);
      for (const follower of followers) {
        const known = before.get(follower);
        if (known) known.push(node);
        else {
          before.set(follower, [node]);
          queue.push(follower);
        }
      }
      if (found.size % foundAtOnce === 0 && worker.isDue) yield;
    }
    const needed = new Set<GraphNode>();
    const ends = [...goals].filter((node) => found.has(node));
    for (const node of ends) {
      if (needed.has(node)) continue;
      needed.add(node);
      // Nobody knows yet which of all these it reads.
      if (node instanceof FormulaNode && node.isWandering) return found;
      ends.push(...(before.get(node) ?? []));
    }
    return new Map(Array.from(needed, (node) => [node, found.get(node)!.filter((one) => needed.has(one))]));
  }

  /**
   * Goes through all that a change concerns: each formula comes after those that it reads. Where somebody knows the ways to
   * go, nothing else is worked out.
   */
  *run(starts: Iterable<GraphNode>, worker: Worker, ways?: Ways): Steps {
    const pass = ++this.pass;
    const found: GraphNode[] = [];
    const reach = (node: GraphNode): void => {
      if (node.pass === pass) return;
      node.pass = pass;
      node.waiting = 0;
      found.push(node);
    };
    this.isSearching = true;
    try {
      for (const node of starts) reach(node);
      let count = 0;
      for (const node of found) {
        node.followers = ways ? [...(ways.get(node) ?? [])] : this.followersOf(node);
        for (const follower of node.followers) {
          reach(follower);
          follower.waiting++;
        }
        if (++count % foundAtOnce === 0 && worker.isDue) yield;
      }
      this.left = new Set(found.filter((node) => node instanceof FormulaNode));
      this.leftArrays = new Set([...this.left].filter(({ fills }) => fills));
      this.isSearching = false;
      const ready = found.filter(({ waiting }) => waiting === 0);
      yield* this.follow(ready, worker);
      // What is left goes round in circles, or waits for something that does.
      for (let hasCircles = true; this.left.size > 0 && hasCircles; ) {
        hasCircles = false;
        for (const group of groupsOf(found.filter(({ waiting }) => waiting > 0)))
          if (isClosed(group)) {
            hasCircles = true;
            yield* this.goRound(group, worker);
          }
      }
      this.takeLeft();
    } finally {
      this.isSearching = false;
      this.isCircling = false;
      for (const node of found) node.followers = null;
    }
  }

  private *follow(ready: GraphNode[], worker: Worker): Steps {
    const late: FormulaNode[] = [];
    for (let place = 0, tried = 0; place < ready.length || tried < late.length; ) {
      if (worker.isDue) yield;
      const node = ready[place];
      if (node) place++;
      // What some read shows only while they are worked out: they come when all others are ready.
      if (node instanceof FormulaNode && (node.isWandering || node.isCrowded)) {
        late.push(node);
        continue;
      }
      const next = node ?? late[tried++]!;
      const awaited = next instanceof FormulaNode ? worker.workOut(next) : null;
      if (awaited) {
        awaited.followers!.push(next);
        next.waiting++;
      } else this.release(next, ready);
    }
  }

  /** Lets those come that have waited for a node, and wait for no other. */
  private release(node: GraphNode, ready: GraphNode[]): void {
    if (node instanceof FormulaNode && this.left.delete(node)) this.leftArrays.delete(node);
    node.waiting = -1;
    for (const follower of node.followers!) if (--follower.waiting === 0) ready.push(follower);
  }

  /**
   * Formulas that wait for themselves may have found others on the way that are not ready either: they wait for these, too.
   * Answers whether there are any.
   */
  private hasFoundLeft(group: readonly GraphNode[]): boolean {
    const own = new Set(group);
    let hasFound = false;
    for (const node of group) {
      if (!(node instanceof FormulaNode && node.isWandering)) continue;
      const others = new Set<FormulaNode>();
      for (const { ws, range } of node.found) {
        this.sheets.get(ws)?.at.forEachIn(range, (other) => others.add(other));
        for (const other of this.leftArrays) if (other.ws === ws && other.fills!.isIntersect(range)) others.add(other);
      }
      for (const other of others) {
        if (own.has(other) || !this.left.has(other)) continue;
        other.followers!.push(node);
        node.waiting++;
        hasFound = true;
      }
    }
    return hasFound;
  }

  /** Works out what waits for itself, and then what has waited for that. */
  private *goRound(group: readonly GraphNode[], worker: Worker): Steps {
    const formulas = group.filter((node) => node instanceof FormulaNode);
    this.isCircling = true;
    const isEndless = yield* worker.workOutCycle(formulas);
    this.isCircling = false;
    if (this.hasFoundLeft(group)) return;
    if (isEndless) worker.giveUpCycle(formulas);
    const ready: GraphNode[] = [];
    for (const node of group) node.waiting = -1;
    for (const node of group) this.release(node, ready);
    yield* this.follow(ready, worker);
  }
}

/** Whether some nodes wait for each other, and for nothing else. */
function isClosed(group: readonly GraphNode[]): boolean {
  const own = new Set(group);
  let open = 0;
  for (const { waiting, followers } of group) {
    if (waiting <= 0) return false;
    open += waiting;
    for (const follower of followers!) if (own.has(follower)) open--;
  }
  return open === 0;
}

/** The nodes that wait for each other, group by group: each group comes after those that it waits for. */
function groupsOf(nodes: readonly GraphNode[]): GraphNode[][] {
  const own = new Set(nodes);
  const numbers = new Map<GraphNode, number>();
  const lowest = new Map<GraphNode, number>();
  const open = new Set<GraphNode>();
  const stack: GraphNode[] = [];
  const groups: GraphNode[][] = [];
  for (const start of nodes) {
    if (numbers.has(start)) continue;
    const way: { node: GraphNode; next: number }[] = [{ node: start, next: 0 }];
    while (way.length > 0) {
      const step = way.at(-1)!;
      const { node } = step;
      if (step.next === 0) {
        numbers.set(node, numbers.size);
        lowest.set(node, numbers.get(node)!);
        stack.push(node);
        open.add(node);
      }
      const follower = node.followers![step.next++];
      if (follower) {
        if (!own.has(follower)) continue;
        if (!numbers.has(follower)) way.push({ node: follower, next: 0 });
        else if (open.has(follower)) lowest.set(node, Math.min(lowest.get(node)!, numbers.get(follower)!));
        continue;
      }
      way.pop();
      const before = way.at(-1)?.node;
      if (before) lowest.set(before, Math.min(lowest.get(before)!, lowest.get(node)!));
      if (lowest.get(node) !== numbers.get(node)) continue;
      const group = stack.splice(stack.lastIndexOf(node));
      for (const member of group) open.delete(member);
      groups.push(group);
    }
  }
  return groups.reverse();
}
