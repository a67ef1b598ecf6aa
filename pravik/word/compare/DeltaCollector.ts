import type { Matching, TreeNode } from './treeNodes.ts';

/** A place in the first tree: a node, or a place among the children of one. */
export class Anchor<Node extends TreeNode<Node>> {
  readonly base: Node | undefined;
  readonly target: Node | undefined;
  readonly index: number | undefined;

  constructor(root: Node | null | undefined, base?: Node, index?: number) {
    if (!root) throw new Error('Parameter error: need a reference to the tree root');
    if (base && index !== undefined) {
      this.base = base;
      this.target = base.children[index];
      this.index = index;
    } else if (base && base !== root) {
      this.base = base.par ?? undefined;
      this.target = base;
      this.index = base.childidx;
    } else this.target = root;
  }
}

/** One node becomes another one. */
export const UPDATE_NODE_TYPE = 1;
/** Neighbours among the children of a node are replaced by others. */
export const UPDATE_FOREST_TYPE = 2;

/** What has to be done at a place of the first tree. */
export interface AttachedOperation<Node extends TreeNode<Node>> {
  readonly anchor: Anchor<Node>;
  readonly type: typeof UPDATE_NODE_TYPE | typeof UPDATE_FOREST_TYPE;
  /** The way from the root down. */
  readonly path: readonly number[];
  readonly remove: readonly Node[];
  readonly insert: readonly Node[];
}

type OperationCallback<Node extends TreeNode<Node>> = (operation: AttachedOperation<Node>) => void;

/** Tells what makes the second tree of the first one, by the nodes that belong together. */
export class DeltaCollector<Node extends TreeNode<Node>> {
  readonly matching: Matching<Node>;
  readonly first: Node;
  readonly second: Node;

  constructor(matching: Matching<Node>, first: Node, second: Node, equals?: (first: Node, second: Node) => boolean) {
    this.matching = matching;
    this.first = first;
    this.second = second;
    if (equals) this.equals = equals;
  }

  /** Whether two nodes are the same but for their children. */
  equals(_first: Node, _second: Node): boolean {
    return true;
  }

  forEachChange(
    callback: OperationCallback<Node>,
    context: unknown = undefined,
    a: Node = this.first,
    b: Node = this.second,
    path: readonly number[] = [],
  ): void {
    const { matching, first } = this;
    if (matching.get(b) !== a) throw new Error('Parameter error, root_a and root_b must be partners');
    const tell = (operation: AttachedOperation<Node>): void => callback.call(context, operation);
    if (!this.equals(a, b))
      tell({ anchor: new Anchor(first, a), type: UPDATE_NODE_TYPE, path: [...path], remove: [a], insert: [b] });
    let remove: Node[] = [];
    let insert: Node[] = [];
    let i = 0;
    let k = 0;
    const flush = (): void => {
      if (remove.length === 0 && insert.length === 0) return;
      const start = i - remove.length;
      const anchor = new Anchor(first, a, start);
      tell({ anchor, type: UPDATE_FOREST_TYPE, path: [...path, start], remove, insert });
      remove = [];
      insert = [];
    };
    while (a.children[i] || b.children[k]) {
      const [own, other] = [a.children[i], b.children[k]];
      if (own && !matching.get(own)) {
        remove.push(own);
        i++;
      } else if (other && !matching.get(other)) {
        insert.push(other);
        k++;
      } else if (own && other && matching.get(other) === own) {
        flush();
        this.forEachChange(callback, context, own, other, [...path, i]);
        i++;
        k++;
      } else throw new Error('Matching is not consistent.');
    }
    flush();
  }
}
