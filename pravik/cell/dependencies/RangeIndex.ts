import type { Range } from '../base/Range.ts';
import type { FormulaNode, GraphNode } from './nodes.ts';

/**
 * Cells that formulas read together. Of the ranges with the same columns and the same first row each one waits for the next
 * shorter one: running totals have thousands of them, and a change goes through them one by one.
 */
export class RangeNode {
  readonly users = new Set<FormulaNode>();
  pass = 0;
  waiting = 0;
  followers: GraphNode[] | null = null;

  constructor(
    readonly chain: Chain,
    readonly r2: number,
  ) {}

  get r1(): number {
    return this.chain.r1;
  }

  getFollowers(): GraphNode[] {
    const longer = this.chain.after(this.r2);
    return longer ? [...this.users, longer] : [...this.users];
  }
}

/** The ranges with the same columns and first row, from the shortest to the longest. */
class Chain {
  readonly nodes: RangeNode[] = [];

  constructor(readonly r1: number) {}

  get r2(): number {
    return this.nodes.at(-1)?.r2 ?? -1;
  }

  private placeOf(r2: number): number {
    let [low, high] = [0, this.nodes.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (this.nodes[middle]!.r2 < r2) low = middle + 1;
      else high = middle;
    }
    return low;
  }

  /** The shortest range that reaches a row. */
  reaching(row: number): RangeNode | undefined {
    return this.nodes[this.placeOf(row)];
  }
  after(r2: number): RangeNode | undefined {
    return this.reaching(r2 + 1);
  }

  nodeOf(r2: number): RangeNode {
    const place = this.placeOf(r2);
    const known = this.nodes[place];
    if (known?.r2 === r2) return known;
    const node = new RangeNode(this, r2);
    if (place === this.nodes.length) this.nodes.push(node);
    else this.nodes.splice(place, 0, node);
    return node;
  }

  remove(node: RangeNode): void {
    this.nodes.splice(this.placeOf(node.r2), 1);
  }
}

/** The chains of the same columns by their first rows, in a tree that knows the furthest last row of each part. */
class ChainTree {
  private readonly furthest: Int32Array;
  private readonly width: number;

  constructor(private readonly chains: readonly Chain[]) {
    this.width = 2 ** Math.ceil(Math.log2(chains.length));
    const furthest = new Int32Array(this.width * 2).fill(-1);
    for (const [place, { r2 }] of chains.entries()) furthest[this.width + place] = r2;
    for (let node = this.width - 1; node > 0; node--)
      furthest[node] = Math.max(furthest[node * 2]!, furthest[node * 2 + 1]!);
    this.furthest = furthest;
  }

  /** Adds the ranges that meet some rows: of each chain the shortest, which the others wait for. */
  collect(r1: number, r2: number, found: GraphNode[], node = 1, first = 0, width = this.width): void {
    const chain = this.chains[first]!;
    if (this.furthest[node]! < r1 || chain.r1 > r2) return;
    if (width === 1) {
      const range = chain.reaching(Math.max(r1, chain.r1));
      if (range) found.push(range);
      return;
    }
    const half = width / 2;
    this.collect(r1, r2, found, node * 2, first, half);
    if (first + half < this.chains.length) this.collect(r1, r2, found, node * 2 + 1, first + half, half);
  }
}

interface Columns {
  readonly c1: number;
  readonly c2: number;
  readonly chains: Map<number, Chain>;
  tree: ChainTree | null;
}

/** The ranges of a sheet that formulas read. */
export class RangeIndex {
  private readonly groups = new Map<number, Columns>();

  private groupOf({ c1, c2 }: Range): Columns {
    const key = c1 * 65_536 + c2;
    let group = this.groups.get(key);
    if (!group) {
      group = { c1, c2, chains: new Map(), tree: null };
      this.groups.set(key, group);
    }
    return group;
  }

  add(range: Range, user: FormulaNode): RangeNode {
    const group = this.groupOf(range);
    let chain = group.chains.get(range.r1);
    if (!chain) {
      chain = new Chain(range.r1);
      group.chains.set(range.r1, chain);
      group.tree = null;
    }
    if (range.r2 > chain.r2) group.tree = null;
    const node = chain.nodeOf(range.r2);
    node.users.add(user);
    return node;
  }

  remove(range: Range, user: FormulaNode): void {
    const group = this.groupOf(range);
    const chain = group.chains.get(range.r1);
    const node = chain?.reaching(range.r2);
    if (!chain || node?.r2 !== range.r2) return;
    node.users.delete(user);
    if (node.users.size > 0) return;
    chain.remove(node);
    group.tree = null;
    if (chain.nodes.length === 0) group.chains.delete(range.r1);
  }

  /** Adds the ranges that wait for cells of a block without another one between. */
  collect(r1: number, c1: number, r2: number, c2: number, found: GraphNode[]): void {
    for (const group of this.groups.values()) {
      if (c2 < group.c1 || c1 > group.c2 || group.chains.size === 0) continue;
      group.tree ??= new ChainTree([...group.chains.values()].sort((first, second) => first.r1 - second.r1));
      group.tree.collect(r1, r2, found);
    }
  }
}
