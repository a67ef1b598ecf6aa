import { type BaseNode, type IntervalRecord, type IntervalRecordWithId, Node, NodeWithId } from './Node.ts';

/**
 * A balanced search tree over the lower ends of intervals. Each node also knows the highest upper end below it, so that
 * a search passes over the subtrees that end too early, and stops at the keys that begin too late.
 */
export abstract class BaseTree<R extends IntervalRecord<unknown>> {
  root: BaseNode<R> | undefined = undefined;
  /** The number of records. */
  count = 0;

  protected abstract createNode(record: R): BaseNode<R>;

  /** Answers whether the record was added. */
  insert(record: R): boolean {
    let parent: BaseNode<R> | undefined;
    let node = this.root;
    while (node && node.key !== record.low) {
      parent = node;
      node = record.low < node.key ? node.left : node.right;
    }
    if (node) {
      if (!node.addRecord(record)) return false;
      for (; node && node.max < record.high; node = node.parent) node.max = record.high;
    } else {
      const added = this.createNode(record);
      added.parent = parent;
      if (!parent) this.root = added;
      else if (record.low < parent.key) parent.left = added;
      else parent.right = added;
      this.settle(parent);
    }
    this.count++;
    return true;
  }

  /** Answers whether there was such a record. */
  remove(record: R): boolean {
    const node = this.findNode(record.low);
    if (!node?.removeRecord(record)) return false;
    this.count--;
    if (node.recordsCount > 0) node.updateMaxOfParents();
    else this.removeNode(node);
    return true;
  }

  /** All records that overlap the interval, by lower end; they are appended to a given list. */
  search(low: number, high: number, found: R[] = []): R[] {
    collect(this.root, low, high, found);
    return found;
  }

  /** A record with exactly these ends. */
  searchExisting(low: number, high: number): R | undefined {
    const node = this.findNode(low);
    if (node) for (const record of node.records.values()) if (record.high === high) return record;
    return undefined;
  }

  /** Any record that overlaps the interval. */
  searchAny(low: number, high: number): R | undefined {
    let node = this.root;
    while (node && node.max >= low) {
      if (node.key <= high) for (const record of node.records.values()) if (record.high >= low) return record;
      // When an interval on the left reaches the wanted one and yet lies above it, so does everything on the right.
      if (node.left && node.left.max >= low) node = node.left;
      else node = node.key <= high ? node.right : undefined;
    }
    return undefined;
  }

  inOrder(): IterableIterator<R> {
    return InOrder(this.root);
  }

  preOrder(): IterableIterator<R> {
    return PreOrder(this.root);
  }

  private findNode(key: number): BaseNode<R> | undefined {
    let node = this.root;
    while (node && node.key !== key) node = key < node.key ? node.left : node.right;
    return node;
  }

  private removeNode(node: BaseNode<R>): void {
    let leaving = node;
    if (node.left && node.right) {
      leaving = node.right._minValue();
      node.key = leaving.key;
      node.records = leaving.records;
    }
    leaving.replaceInParent(leaving.right ?? leaving.left);
    this.settle(leaving.parent);
  }

  /** Sets height, maximum and balance right from a node whose subtree changed up to the root. */
  private settle(from: BaseNode<R> | undefined): void {
    for (let node = from; node; node = node.parent) {
      node.updateHeight();
      node.updateMax();
      node._rebalance();
    }
  }
}

export class IntervalTree<T> extends BaseTree<IntervalRecord<T>> {
  protected override createNode(record: IntervalRecord<T>): Node<T> {
    return new Node(this, record);
  }
}

/** Records carry an id each; a second one with the same id and lower end is not taken. */
export class IntervalTreeWithId<T> extends BaseTree<IntervalRecordWithId<T>> {
  protected override createNode(record: IntervalRecordWithId<T>): NodeWithId<T> {
    return new NodeWithId(this, record);
  }
}

function collect<R extends IntervalRecord<unknown>>(
  node: BaseNode<R> | undefined,
  low: number,
  high: number,
  found: R[],
): void {
  if (!node || node.max < low) return;
  collect(node.left, low, high, found);
  if (node.key > high) return;
  for (const record of node.records.values()) if (record.high >= low) found.push(record);
  collect(node.right, low, high, found);
}

function* InOrder<R extends IntervalRecord<unknown>>(start: BaseNode<R> | undefined): IterableIterator<R> {
  const stack: BaseNode<R>[] = [];
  let node = start;
  while (node || stack.length > 0) {
    for (; node; node = node.left) stack.push(node);
    const next = stack.pop()!;
    yield* next.records.values();
    node = next.right;
  }
}

function* PreOrder<R extends IntervalRecord<unknown>>(start: BaseNode<R> | undefined): IterableIterator<R> {
  const stack = start ? [start] : [];
  for (let node = stack.pop(); node; node = stack.pop()) {
    yield* node.records.values();
    if (node.right) stack.push(node.right);
    if (node.left) stack.push(node.left);
  }
}
