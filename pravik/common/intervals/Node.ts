import type { BaseTree } from './IntervalTree.ts';
import { isSame } from './isSame.ts';

/** An interval of whole numbers, both ends included, and what the caller keeps there. */
export interface IntervalRecord<T> {
  low: number;
  high: number;
  data: T;
}

export interface IntervalRecordWithId<T> extends IntervalRecord<T> {
  id: string | number;
}

/** Height of a subtree; a missing one counts -1, so that a leaf has 0. */
export function height(node: BaseNode<IntervalRecord<unknown>> | undefined): number {
  return node ? node.height : -1;
}

/** All records of one lower end. The kinds of nodes differ in how they keep them. */
export abstract class BaseNode<R extends IntervalRecord<unknown>> {
  intervalTree: BaseTree<R>;
  key: number;
  abstract records: { values(): Iterable<R> };
  /** The highest upper end in the node's subtree. */
  max: number;
  height = 0;
  left: BaseNode<R> | undefined = undefined;
  right: BaseNode<R> | undefined = undefined;
  parent: BaseNode<R> | undefined = undefined;

  constructor(intervalTree: BaseTree<R>, record: R) {
    this.intervalTree = intervalTree;
    this.key = record.low;
    this.max = record.high;
  }

  abstract get recordsCount(): number;
  /** Answers false when the record cannot be added beside those that are here. */
  abstract addRecord(record: R): boolean;
  /** Answers false when no such record is here. */
  abstract removeRecord(record: R): boolean;

  /** The highest upper end of the node's own records. */
  getNodeHigh(): number {
    let high = Number.NEGATIVE_INFINITY;
    for (const record of this.records.values()) if (record.high > high) high = record.high;
    return high;
  }

  updateHeight(): void {
    this.height = Math.max(height(this.left), height(this.right)) + 1;
  }

  updateMax(): void {
    let max = this.getNodeHigh();
    if (this.left && this.left.max > max) max = this.left.max;
    if (this.right && this.right.max > max) max = this.right.max;
    this.max = max;
  }

  updateMaxOfParents(): void {
    for (let node: BaseNode<R> | undefined = this; node; node = node.parent) node.updateMax();
  }

  /** The node of the lowest key in this subtree. */
  _minValue(): BaseNode<R> {
    let node: BaseNode<R> = this;
    while (node.left) node = node.left;
    return node;
  }

  _rebalance(): void {
    const { left, right } = this;
    if (left && height(left) >= height(right) + 2) {
      if (height(left.left) < height(left.right)) left._leftRotate();
      this._rightRotate();
      this._updateMaxAfterRightRotate();
    } else if (right && height(right) >= height(left) + 2) {
      if (height(right.right) < height(right.left)) right._rightRotate();
      this._leftRotate();
      this._updateMaxAfterLeftRotate();
    }
  }

  _leftRotate(): void {
    const top = this.right!;
    this.replaceInParent(top);
    this.right = top.left;
    if (this.right) this.right.parent = this;
    top.left = this;
    this.parent = top;
    this.updateHeight();
    top.updateHeight();
  }

  _rightRotate(): void {
    const top = this.left!;
    this.replaceInParent(top);
    this.left = top.right;
    if (this.left) this.left.parent = this;
    top.right = this;
    this.parent = top;
    this.updateHeight();
    top.updateHeight();
  }

  /** The new top's other child is renewed too: after a double rotation it is new in its place. */
  _updateMaxAfterRightRotate(): void {
    const top = this.parent!;
    top.left?.updateMax();
    this.updateMax();
    top.updateMax();
  }

  _updateMaxAfterLeftRotate(): void {
    const top = this.parent!;
    top.right?.updateMax();
    this.updateMax();
    top.updateMax();
  }

  /** Puts another node, or none, where this one hangs. */
  replaceInParent(node: BaseNode<R> | undefined): void {
    const parent = this.parent;
    if (!parent) this.intervalTree.root = node;
    else if (parent.left === this) parent.left = node;
    else parent.right = node;
    if (node) node.parent = parent;
  }
}

export class Node<T> extends BaseNode<IntervalRecord<T>> {
  override records: IntervalRecord<T>[];

  constructor(intervalTree: BaseTree<IntervalRecord<T>>, record: IntervalRecord<T>) {
    super(intervalTree, record);
    this.records = [record];
  }

  override get recordsCount(): number {
    return this.records.length;
  }

  override addRecord(record: IntervalRecord<T>): boolean {
    this.records.push(record);
    return true;
  }

  override removeRecord(record: IntervalRecord<T>): boolean {
    const index = this.records.findIndex((other) => other.high === record.high && isSame(other, record));
    if (index >= 0) this.records.splice(index, 1);
    return index >= 0;
  }
}

/** Finds a record by its id at once, however many share the lower end. */
export class NodeWithId<T> extends BaseNode<IntervalRecordWithId<T>> {
  override records: Map<string | number, IntervalRecordWithId<T>>;

  constructor(intervalTree: BaseTree<IntervalRecordWithId<T>>, record: IntervalRecordWithId<T>) {
    super(intervalTree, record);
    this.records = new Map([[record.id, record]]);
  }

  override get recordsCount(): number {
    return this.records.size;
  }

  override addRecord(record: IntervalRecordWithId<T>): boolean {
    if (this.records.has(record.id)) return false;
    this.records.set(record.id, record);
    return true;
  }

  override removeRecord(record: IntervalRecordWithId<T>): boolean {
    return isSame(this.records.get(record.id), record) && this.records.delete(record.id);
  }
}
