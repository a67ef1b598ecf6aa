import { AlgorithmType, ElementType, ConstraintType as T } from '../../base/codes/binary/diagramBinary.ts';
import { BaseAlgorithm, fitting } from './BaseAlgorithm.ts';
import type { PresNode } from './PresNode.ts';
import { type Bounds, unite } from './ShadowShape.ts';

// Trees: a root with the blocks of those below it, and blocks of trees side by side. A tree moves as near to the one
// before as the shapes on each level allow.

const isMain = ({ algorithm }: PresNode): boolean => algorithm !== null && !algorithm.connect;

/** The boxes of all that is seen below a node. */
const boxesOf = (node: PresNode): Bounds[] =>
  [...node.descendants(true)]
    .filter(({ shape, frame }) => shape?.isDrawn && !shape.isConnector && !frame.isEmpty)
    .map(({ frame }) => frame.getBounds());
const boundsOf = (nodes: readonly PresNode[]): Bounds | null => unite(nodes.flatMap(boxesOf));

abstract class HierarchyAlgorithm extends BaseAlgorithm {
  protected get main(): PresNode[] {
    return this.node.children.filter(isMain);
  }

  /** The outermost tree shrinks until it has room. */
  protected fit(): void {
    const around = this.node.parent?.algorithm?.type;
    if (around === AlgorithmType.hierRoot || around === AlgorithmType.hierChild) return;
    const content = boundsOf(this.node.children);
    const { width, height } = this.room;
    if (!content) return;
    const scale = Math.min(fitting(width, content.r - content.l), fitting(height, content.b - content.t));
    this.node.scaleContent(scale, scale);
    const { l, t, r, b } = boundsOf(this.node.children)!;
    for (const child of this.node.children) child.moveTo((width - l - r) / 2, (height - t - b) / 2);
  }

  protected override takeFrame(): { x: number; y: number } {
    const content = boundsOf(this.node.children);
    const { frame } = this.node;
    if (content) {
      const { l, t, r, b } = content;
      Object.assign(frame, { x: l, y: t });
      frame.resize({ width: r - l, height: b - t });
    }
    const around = this.node.parent?.algorithm?.type;
    if (around === AlgorithmType.hierRoot || around === AlgorithmType.hierChild) return { x: 0, y: 0 };
    return super.takeFrame();
  }
}

/** Trees follow each other in a row or a column, or hang on both sides of a line. */
export class HierarchyChildAlgorithm extends HierarchyAlgorithm {
  private get direction(): string {
    return this.param('linDir', 'fromL');
  }
  get isHang(): boolean {
    return this.param('secLinDir', '') !== '';
  }

  protected override place(): void {
    const trees = this.main;
    const space = this.node.getConstr(T.sibSp) ?? 0;
    if (this.isHang) this.hang(trees, space);
    else this.line(trees, space);
    this.fit();
  }

  private line(trees: readonly PresNode[], space: number): void {
    const isRow = /[LR]$/.test(this.direction);
    const order = /[RB]$/.test(this.direction) ? [...trees].reverse() : trees;
    const alignment = this.param('chAlign', isRow ? 't' : 'l');
    const placed: Bounds[] = [];
    for (const [index, tree] of order.entries()) {
      const own = boundsOf([tree]);
      if (!own) continue;
      const root = unite(boxesOf(rootOf(tree))) ?? own;
      const across = isRow
        ? alignment === 'b'
          ? -own.b
          : -root.t
        : alignment === 'r'
          ? -root.r
          : alignment === 'l'
            ? -root.l
            : -(own.l + own.r) / 2;
      tree.moveTo(isRow ? -own.l : across, isRow ? across : -own.t);
      const boxes = boxesOf(tree);
      const move = index ? clearance(placed, boxes, isRow) + space : 0;
      tree.moveTo(isRow ? move : 0, isRow ? 0 : move);
      placed.push(...boxesOf(tree));
    }
  }

  /** Every second tree stands on the other side; each pair stands below the one before. */
  private hang(trees: readonly PresNode[], space: number): void {
    const isAcross = /[LR]$/.test(this.direction);
    const isReversed = /[RB]$/.test(this.direction);
    let along = 0;
    for (let i = 0; i < trees.length; i += 2) {
      const pair = trees.slice(i, i + 2);
      let depth = 0;
      for (const [side, tree] of pair.entries()) {
        const { l, t, r, b } = boundsOf([tree]) ?? { l: 0, t: 0, r: 0, b: 0 };
        const isFirst = (side === 0) !== isReversed;
        const away = space / 2;
        if (isAcross) tree.moveTo(isFirst ? -away - r : away - l, along - t);
        else tree.moveTo(along - l, isFirst ? -away - b : away - t);
        depth = Math.max(depth, isAcross ? b - t : r - l);
      }
      along += depth + space;
    }
  }
}

/** How far boxes must move to the right or down until they stand beside others on the same heights. */
function clearance(placed: readonly Bounds[], boxes: readonly Bounds[], isRow: boolean): number {
  let move = 0;
  for (const one of placed) {
    for (const box of boxes) {
      const isBeside = isRow ? one.t < box.b && box.t < one.b : one.l < box.r && box.l < one.r;
      if (isBeside) move = Math.max(move, isRow ? one.r - box.l : one.b - box.t);
    }
  }
  return move;
}

/** Of a tree, the node of its root; any other node itself. */
export const rootOf = (node: PresNode): PresNode =>
  node.algorithm?.type === AlgorithmType.hierRoot ? (node.children.find(isMain) ?? node) : node;

const isOfAssistants = ({ children }: PresNode): boolean =>
  children.some((tree) => isMain(tree) && tree.context.type === ElementType.asst);

/** A root stands over the blocks of those below it, or beside them. Its assistants come first. */
export class HierarchyRootAlgorithm extends HierarchyAlgorithm {
  protected override place(): void {
    const [root, ...others] = this.main.filter((child) => boxesOf(child).length);
    if (!root) return;
    const blocks = [...others.filter(isOfAssistants), ...others.filter((block) => !isOfAssistants(block))];
    const alignment = this.param('hierAlign', 'tCtrCh');
    const [side] = alignment;
    const isDown = side === 't' || side === 'b';
    const space = this.node.getConstr(T.sp) ?? 0;
    const own = boundsOf([root])!;
    let at = isDown ? own.b : own.r;
    for (const block of blocks) {
      const { l, t, r, b } = boundsOf([block])!;
      this.alignBlock(root, block, alignment.slice(1), isDown);
      block.moveTo(isDown ? 0 : at + space - l, isDown ? at + space - t : 0);
      at += space + (isDown ? b - t : r - l);
    }
    if (side === 'b' || side === 'r') this.mirror(isDown);
    this.fit();
  }

  private alignBlock(root: PresNode, block: PresNode, how: string, isDown: boolean): void {
    const [start, end] = isDown ? (['l', 'r'] as const) : (['t', 'b'] as const);
    const own = boundsOf([root])!;
    const all = boundsOf([block])!;
    const middle = (own[start] + own[end]) / 2;
    const hanging = block.algorithm as HierarchyChildAlgorithm;
    let move: number;
    if (hanging.isHang) move = middle;
    else if (how.startsWith('Ctr')) {
      const roots =
        how === 'CtrCh' ? unite(block.children.filter(isMain).flatMap((tree) => boxesOf(rootOf(tree)))) : all;
      const centred = roots ?? all;
      move = middle - (centred[start] + centred[end]) / 2;
    } else {
      const offset = (own[end] - own[start]) * (this.node.getConstr(T.alignOff) ?? 0);
      const isFirst = how === 'L' || how === 'T';
      move = isFirst ? own[start] + offset - all[start] : own[end] - offset - all[end];
    }
    block.moveTo(isDown ? move : 0, isDown ? 0 : move);
  }

  /** The root stands on the other side of its blocks. */
  private mirror(isDown: boolean): void {
    const { children } = this.node;
    const all = boundsOf(children)!;
    for (const child of children) {
      const own = boundsOf([child]);
      if (!own) continue;
      child.moveTo(isDown ? 0 : all.l + all.r - own.l - own.r, isDown ? all.t + all.b - own.t - own.b : 0);
    }
  }
}
