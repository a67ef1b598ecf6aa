/*
 * Builds a tree of items from the points and connections of a model, and picks nodes from it for
 * layouts. `dataTree` goes down from the main point and gives each item below it two transition
 * nodes, which hang on the item and not among the children. `select` then runs its steps: for each
 * node, `along` offers items in order, `byType` turns each into the node that fits the wanted type
 * or drops it, and start, step and count thin out the rest.
 */
import { AxisType, ElementType, PointType } from '../../base/codes/binary/diagramBinary.ts';
import type { DataModel, Point } from '../model/DataModel.ts';
import { ConnectionType } from '../model/DataModel.ts';
import type { IteratorAttributes } from '../model/LayoutDef.ts';
import type { PresNode } from './PresNode.ts';

/**
 * An item of a diagram, or what leads from one to the next: the transition to its next sibling, or that from its parent.
 * Layouts walk over these nodes.
 */
export class DataNode {
  readonly point: Point | null;
  readonly depth: number;
  /** Of a transition, the item that it belongs to. */
  readonly owner: DataNode | null;
  /**
   * Stays null for the root and for transitions, which reach the tree through their owner.
   */
  parent: DataNode | null = null;
  readonly children: DataNode[] = [];
  /**
   * Both transitions are set on each item but the root; a transition has none itself.
   */
  sibNode: DataNode | null = null;
  parNode: DataNode | null = null;
  readonly type: number;
  /** Of the transition behind the last item, which most layouts don't show. */
  isHideLastTrans = false;
  /** The nodes that show the text of the item, and its shape. */
  textNode: PresNode | null = null;
  contentNode: PresNode | null = null;

  constructor(point: Point | null, depth: number, type: number, owner: DataNode | null = null) {
    this.point = point;
    this.depth = depth;
    this.type = type;
    this.owner = owner;
  }

  get isTransition(): boolean {
    return this.owner !== null;
  }
  private get itemParent(): DataNode | null {
    return this.owner ? this.owner.parent : this.parent;
  }

  /** The item among its siblings, from 0 on. */
  get index(): number {
    return this.itemParent?.children.indexOf(this.owner ?? this) ?? 0;
  }
  get siblingCount(): number {
    return this.itemParent?.children.length ?? 1;
  }

  /**
   * What stands for this node when a type is asked for: an item answers with its own transition
   * for `sibTrans` or `parTrans`, while a transition answers just to its own type or to `all`.
   */
  private byType(type: number): DataNode | null {
    if (this.owner) return type === this.type || type === ElementType.all ? this : null;
    const isAssistant = this.type === ElementType.asst;
    const isRoot = this.type === ElementType.doc;
    switch (type) {
      case ElementType.node:
        return isRoot ? null : this;
      case ElementType.asst:
        return isAssistant ? this : null;
      case ElementType.nonAsst:
        return isAssistant ? null : this;
      case ElementType.doc:
        return isRoot ? this : null;
      case ElementType.sibTrans:
        return this.sibNode;
      case ElementType.parTrans:
        return this.parNode;
      case ElementType.norm:
      case ElementType.nonNorm:
      case ElementType.pres:
        return null;
      default:
        return this;
    }
  }

  *descendants(isWithSelf = false): Generator<DataNode> {
    if (isWithSelf) yield this;
    for (const child of this.children) yield* child.descendants(true);
  }

  private *along(axis: number, type: number): Generator<DataNode> {
    const siblings = this.itemParent?.children ?? [];
    switch (axis) {
      case AxisType.self:
        yield this;
        break;
      case AxisType.ch:
        yield* this.children;
        break;
      case AxisType.des:
        yield* this.descendants();
        break;
      case AxisType.desOrSelf:
        yield* this.descendants(true);
        break;
      case AxisType.par:
        if (this.itemParent) yield this.itemParent;
        break;
      case AxisType.root: {
        let root: DataNode = this.owner ?? this;
        while (root.parent) root = root.parent;
        yield root;
        break;
      }
      case AxisType.followSib:
        // The transition behind an item comes before its next sibling, so the item itself is
        // offered first. From A of A, B, C this finds the transitions of A, B and C, and a count
        // of 1 takes that of A.
        if (!this.owner && type === ElementType.sibTrans) yield this;
        yield* siblings.slice(this.index + 1);
        break;
      case AxisType.follow:
        if (!this.owner && type === ElementType.sibTrans) yield* this.descendants(true);
        for (const sibling of siblings.slice(this.index + 1)) yield* sibling.descendants(true);
        break;
      case AxisType.precedSib:
        // Siblings keep their order, so the nearest is last and a start of -1 finds it.
        yield* siblings.slice(0, this.index);
        if (!this.owner && type === ElementType.parTrans) yield this;
    }
  }

  private byAxis(axis: number, type: number): DataNode[] {
    const found: DataNode[] = [];
    for (const candidate of this.along(axis, type)) {
      const node = candidate.byType(type);
      if (node) found.push(node);
    }
    return found;
  }

  /** The nodes that lie behind some steps. Each step goes from all nodes that the one before has found. */
  select({ axis, ptType, cnt, st, step }: IteratorAttributes): DataNode[] {
    // Without this, no steps would return the node itself.
    if (!axis.length) return [];
    let nodes: DataNode[] = [this];
    for (const [i, way] of axis.entries()) {
      const [stride, start] = [step[i] || 1, st[i] ?? 1];
      // Start, step and count apply to the finds of each node separately: a count of 1 takes the
      // first child of every node. Duplicates stay, so two siblings that step to their parent
      // yield it twice.
      nodes = nodes.flatMap((node) => {
        const found = node.byAxis(way, ptType[i] ?? ElementType.all);
        const taken: DataNode[] = [];
        let left = cnt[i] || found.length;
        // Starts count from 1, negative ones from the end. Of five nodes, start 2 and step 2
        // without a count read indexes 1 and 3, then stop at 5; start -1 reads index 4.
        for (let at = start > 0 ? start - 1 : start < 0 ? found.length + start : 0; left > 0; at += stride, left--) {
          const one = found[at];
          if (!one) break;
          taken.push(one);
        }
        return taken;
      });
    }
    // Just the end of the result is checked, so one node at most is dropped.
    if (nodes.at(-1)?.isHideLastTrans) nodes.pop();
    return nodes;
  }
}

const typeOf = (point: Point): number =>
  point.kind === PointType.doc ? ElementType.doc : point.kind === PointType.asst ? ElementType.asst : ElementType.node;

/** The items of a diagram as a tree. A point that hangs from several others stands where it is met first. */
export function dataTree(model: DataModel): DataNode | null {
  const main = model.getMainPoint();
  if (!main) return null;
  const points = model.ptLst!.getPtMap();
  const byParent = new Map<string, { order: number; id: string; par: string | null; sib: string | null }[]>();
  for (const one of model.cxnLst?.list ?? []) {
    if (one.kind !== ConnectionType.parOf || !one.srcId || !one.destId) continue;
    if (!byParent.has(one.srcId)) byParent.set(one.srcId, []);
    byParent.get(one.srcId)!.push({ order: one.srcOrd ?? 0, id: one.destId, par: one.parTransId, sib: one.sibTransId });
  }
  const root = new DataNode(main, 0, ElementType.doc);
  // Holds the main point from the start, so connections that lead in a circle end there.
  const seen = new Set([main.getModelId()]);
  const queue = [root];
  // Goes level by level: a point with several parents lands under one nearest to the root.
  for (let node = queue.shift(); node; node = queue.shift()) {
    // Equal orders keep the sequence of the connection list.
    const below = (byParent.get(node.point!.getModelId()) ?? []).sort((a, b) => a.order - b.order);
    for (const { id, par, sib } of below) {
      const point = points.get(id);
      if (!point || seen.has(id)) continue;
      seen.add(id);
      const child = new DataNode(point, node.depth + 1, typeOf(point));
      // Made even if the model has no such point; its `point` is then null.
      child.sibNode = new DataNode(points.get(sib ?? '') ?? null, child.depth, ElementType.sibTrans, child);
      child.parNode = new DataNode(points.get(par ?? '') ?? null, child.depth, ElementType.parTrans, child);
      child.parent = node;
      node.children.push(child);
      queue.push(child);
    }
    const last = node.children.at(-1)?.sibNode;
    if (last) last.isHideLastTrans = true;
  }
  return root;
}
