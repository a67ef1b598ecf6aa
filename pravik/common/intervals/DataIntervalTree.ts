import { type BaseTree, IntervalTree, IntervalTreeWithId } from './IntervalTree.ts';
import type { IntervalRecord, IntervalRecordWithId } from './Node.ts';

/** The questions that both kinds of tree answer. */
abstract class Searches<T, R extends IntervalRecord<T>> {
  abstract readonly tree: BaseTree<R>;

  get count(): number {
    return this.tree.count;
  }

  /** The records that overlap the interval, by lower end. */
  searchNodes(low: number, high: number): R[] {
    return this.tree.search(low, high);
  }

  search(low: number, high: number): T[] {
    return this.tree.search(low, high).map((record) => record.data);
  }

  searchExisting(low: number, high: number): T | undefined {
    return this.tree.searchExisting(low, high)?.data;
  }

  searchAny(low: number, high: number): T | undefined {
    return this.tree.searchAny(low, high)?.data;
  }

  inOrder(): IterableIterator<R> {
    return this.tree.inOrder();
  }

  preOrder(): IterableIterator<R> {
    return this.tree.preOrder();
  }
}

/** Data by intervals of whole numbers, both ends included. */
export class DataIntervalTree<T> extends Searches<T, IntervalRecord<T>> {
  override readonly tree = new IntervalTree<T>();

  insert(low: number, high: number, data: T): boolean {
    return this.tree.insert({ low, high, data });
  }

  remove(low: number, high: number, data: T): boolean {
    return this.tree.remove({ low, high, data });
  }
}

/** The same where many records share a lower end and are removed often: the id finds them at once. */
export class DataIntervalTreeWithId<T> extends Searches<T, IntervalRecordWithId<T>> {
  override readonly tree = new IntervalTreeWithId<T>();

  insert(low: number, high: number, data: T, id: string | number): boolean {
    return this.tree.insert({ low, high, data, id });
  }

  remove(low: number, high: number, data: T, id: string | number): boolean {
    return this.tree.remove({ low, high, data, id });
  }
}

/** First and last row, first and last column. */
export interface Rectangle {
  r1: number;
  r2: number;
  c1: number;
  c2: number;
}

/** Data by rectangles of cells: a tree of row intervals, each with a tree of the columns taken in these rows. */
export class DataIntervalTree2D<T> {
  readonly tree = new DataIntervalTree<IntervalTree<T>>();

  insert({ r1, r2, c1, c2 }: Rectangle, data: T): void {
    let columns = this.tree.searchExisting(r1, r2);
    if (!columns) {
      columns = new IntervalTree();
      this.tree.insert(r1, r2, columns);
    }
    columns.insert({ low: c1, high: c2, data });
  }

  remove({ r1, r2, c1, c2 }: Rectangle, data: T): void {
    this.tree.searchExisting(r1, r2)?.remove({ low: c1, high: c2, data });
  }

  /** The column records of all rectangles that meet the given one. */
  searchNodes({ r1, r2, c1, c2 }: Rectangle): IntervalRecord<T>[] {
    const found: IntervalRecord<T>[] = [];
    for (const columns of this.tree.search(r1, r2)) columns.search(c1, c2, found);
    return found;
  }

  searchAny({ r1, r2, c1, c2 }: Rectangle): T | null {
    for (const columns of this.tree.search(r1, r2)) {
      const record = columns.searchAny(c1, c2);
      if (record) return record.data;
    }
    return null;
  }
}
