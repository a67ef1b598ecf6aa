import {
  AlgorithmType,
  ElementType,
  ParameterType,
  ConstraintType as T,
} from '../../base/codes/binary/diagramBinary.ts';
import type { Alg } from '../model/layoutParts.ts';
import type { DataNode } from './DataNode.ts';
import type { PresNode } from './PresNode.ts';
import { type Bounds, type ShadowShape, unite } from './ShadowShape.ts';

export type ParameterName = keyof typeof ParameterType;

/** The algorithms whose children push each other away. Within them, others grow with what they hold. */
const flowing: readonly number[] = [AlgorithmType.lin, AlgorithmType.snake, AlgorithmType.hierChild];

/**
 * What places the shapes within a node. Places are relative to the corner of the node until it takes its own; it runs
 * after the algorithms of all children.
 */
export class BaseAlgorithm {
  readonly type: number;
  readonly node: PresNode;
  /** Whether the content was higher than the node. */
  hasShrunk = false;
  /** What height the children had to give up, where their widths may follow it. */
  heightFactor = 1;
  /** The same of their widths, where their heights have limits by these. */
  widthFactor = 1;
  private readonly parameters: ReadonlyMap<number, string>;

  constructor(alg: Alg, node: PresNode) {
    this.type = alg.type ?? -1;
    this.node = node;
    this.parameters = new Map(alg.param.map(({ type, val }) => [type ?? -1, val ?? '']));
  }

  param(name: ParameterName, absent: string): string {
    return this.parameters.get(ParameterType[name]) || absent;
  }
  paramNumber(name: ParameterName, absent: number): number {
    const value = Number(this.param(name, String(absent)));
    return Number.isFinite(value) ? value : absent;
  }

  /** The width of the node for each millimetre of its height, or 0 where both are free. */
  get aspectRatio(): number {
    return Math.max(this.paramNumber('ar', 0), 0);
  }

  /** Whether the children make room for each other, across and down. */
  get makesRoom(): readonly [across: boolean, down: boolean] {
    const isFlow = flowing.includes(this.type);
    return [isFlow, isFlow];
  }

  /** Whether others grow with the node; else its content has to stay in its frame. */
  protected get isGrowing(): boolean {
    return flowing.includes(this.node.parent?.algorithm?.type ?? -1);
  }

  calculateShapePositions(): void {
    this.place();
    const { x, y } = this.takeFrame();
    // All that lies within counts from the corner of what lies around now. What moves with it has that place already.
    for (const { frame } of this.node.descendants()) frame.shift(x, y);
  }

  /** Places the children from the corner of the node on. */
  protected place(): void {}

  protected takeFrame(): { x: number; y: number } {
    const { x, y } = this.node.takeFrame();
    return { x, y };
  }

  /** The children that count where they are placed beside each other. */
  get placed(): ShadowShape[] {
    return this.node.children.map(({ frame }) => frame).filter((frame) => frame.isPlaced);
  }
  protected get content(): Bounds | null {
    return unite(this.placed.map((frame) => frame.getBounds()));
  }

  /** The room that the node has. */
  protected get room(): { width: number; height: number } {
    return { width: this.node.getConstr(T.w)!, height: this.node.getConstr(T.h)! };
  }

  /** Aligns the content in the node. */
  protected align(horizontal: string, vertical: string, { width, height } = this.room, content = this.content): void {
    if (!content) return;
    const { l, t, r, b } = content;
    const [x, y] = [this.param('horzAlign', horizontal), this.param('vertAlign', vertical)];
    const dx = x === 'ctr' ? (width - r - l) / 2 : x === 'l' ? -l : x === 'r' ? width - r : 0;
    const dy = y === 'mid' ? (height - b - t) / 2 : y === 't' ? -t : y === 'b' ? height - b : 0;
    this.node.moveContent(dx, dy);
  }

  /** Lets the connectors among the children lead from shape to shape, once all have their places. */
  setConnections(): void {
    for (const { algorithm, data } of this.node.children) {
      if (!algorithm?.connect || !data.owner) continue;
      const [from, to] =
        data.type === ElementType.parTrans ? this.parentEnds(data.owner) : this.siblingEnds(data.owner);
      if (from && to && from !== to) algorithm.connect(from, to, this);
    }
  }

  /** Of a connector: draws itself between two nodes. */
  connect?(from: PresNode, to: PresNode, owner: BaseAlgorithm): void;

  protected nodeOf(item: DataNode | null): PresNode | null {
    if (!item) return null;
    const isShape = ({ algorithm }: PresNode): boolean => algorithm !== null && !algorithm.connect;
    return this.node.children.find((child) => isShape(child) && child.context === item) ?? null;
  }

  /** The node in the middle, to which those belong that belong to nothing else here. */
  get hub(): PresNode | null {
    return null;
  }

  /** An item, and the one that it belongs to: that stands beside it, or is the root of the tree around it. */
  private parentEnds(item: DataNode): [PresNode | null, PresNode | null] {
    const to = this.nodeOf(item);
    const beside = this.nodeOf(item.parent) ?? this.hub;
    if (beside) return [beside, to];
    let at: PresNode | null = this.node;
    while (at && at.algorithm?.type !== AlgorithmType.hierRoot) at = at.parent;
    return [at, to];
  }

  /** An item and the next one; behind the last one, the ring begins again. */
  private siblingEnds(item: DataNode): [PresNode | null, PresNode | null] {
    const siblings = item.parent?.children ?? [];
    return [this.nodeOf(item), this.nodeOf(siblings[item.index + 1] ?? siblings[0] ?? null)];
  }

  /** The circle on which the children stand, where they do. */
  get circle(): { x: number; y: number; radius: number; isClockwise: boolean } | null {
    return null;
  }
}

/** What counts as smaller, beside what rounding does. */
export const shrunk = 0.999;

/** By how much something must shrink to have room; what has room stays. */
export const fitting = (room: number, taken: number): number =>
  taken > room && taken > 0 ? Math.max(room, 0) / taken : 1;
