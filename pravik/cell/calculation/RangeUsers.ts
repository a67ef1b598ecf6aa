import type { Range } from '../base/Range.ts';

interface Entry<User> {
  readonly range: Range;
  readonly users: User[];
}

/**
 * Ranges of the same columns by their first rows, in a tree that knows the furthest last row of each part: running totals
 * have thousands of ranges, and few hold a given row.
 */
class RowTree<User> {
  private readonly furthest: Int32Array;
  private readonly width: number;

  constructor(private readonly entries: readonly Entry<User>[]) {
    this.width = 2 ** Math.ceil(Math.log2(entries.length));
    const furthest = new Int32Array(this.width * 2).fill(-1);
    for (const [place, { range }] of entries.entries()) furthest[this.width + place] = range.r2;
    for (let node = this.width - 1; node > 0; node--)
      furthest[node] = Math.max(furthest[node * 2]!, furthest[node * 2 + 1]!);
    this.furthest = furthest;
  }

  collect(row: number, found: User[], node = 1, first = 0, width = this.width): void {
    if (this.furthest[node]! < row || this.entries[first]!.range.r1 > row) return;
    if (width === 1) {
      for (const user of this.entries[first]!.users) found.push(user);
      return;
    }
    const half = width / 2;
    this.collect(row, found, node * 2, first, half);
    if (first + half < this.entries.length) this.collect(row, found, node * 2 + 1, first + half, half);
  }
}

interface Columns<User> {
  readonly c1: number;
  readonly c2: number;
  readonly entries: Map<number, Entry<User>>;
  tree: RowTree<User> | null;
}

/** Who uses which ranges of a sheet. */
export class RangeUsers<User> {
  private readonly groups = new Map<number, Columns<User>>();

  add(range: Range, user: User): void {
    const { r1, c1, r2, c2 } = range;
    const columns = c1 * 65_536 + c2;
    let group = this.groups.get(columns);
    if (!group) {
      group = { c1, c2, entries: new Map(), tree: null };
      this.groups.set(columns, group);
    }
    group.tree = null;
    const rows = r1 * 2 ** 21 + r2;
    const entry = group.entries.get(rows);
    if (entry) entry.users.push(user);
    else group.entries.set(rows, { range, users: [user] });
  }

  /** Adds those whose ranges hold a cell. */
  collect(row: number, col: number, found: User[]): void {
    for (const group of this.groups.values()) {
      if (col < group.c1 || col > group.c2) continue;
      group.tree ??= new RowTree([...group.entries.values()].sort((first, second) => first.range.r1 - second.range.r1));
      group.tree.collect(row, found);
    }
  }
}
