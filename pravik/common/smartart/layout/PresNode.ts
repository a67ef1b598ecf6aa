import {
  AlgorithmType,
  ConstraintFor,
  ElementType,
  ConstraintType as T,
} from '../../base/codes/binary/diagramBinary.ts';
import type { Point } from '../model/DataModel.ts';
import type { Constr, Rule, SShape, VarLst } from '../model/layoutParts.ts';
import type { BaseAlgorithm } from './BaseAlgorithm.ts';
import type { DataNode } from './DataNode.ts';
import { ShadowShape } from './ShadowShape.ts';

/** The value of another node, or another one of the same, that a value follows. */
interface Source {
  readonly node: PresNode;
  readonly type: number;
  /** Whether it only bounds the value. */
  readonly isLimit?: boolean;
}

const places = { w: [T.l, T.r, T.ctrX], h: [T.t, T.b, T.ctrY] } as const;

/** Deeper items share a label. */
const deepestLabel = 4;

/** Moves nodes with what follows them: each once, also where both are among them. */
function move(nodes: Iterable<PresNode>, dx: number, dy: number): void {
  if (!dx && !dy) return;
  const moved = new Set(nodes);
  for (const node of [...moved])
    for (const follower of node.moveWithNodes) for (const one of follower.descendants(true)) moved.add(one);
  for (const { frame } of moved) frame.shift(dx, dy);
}

/** A node of the layout as it was carried out for some data: it has a shape, or holds others that have. */
export class PresNode {
  readonly name: string;
  private readonly label: string;
  /** What the data keep of the node; null for a new one. */
  point: Point | null;
  data: DataNode;
  /** The data node for which the node was made. */
  readonly context: DataNode;
  parent: PresNode | null = null;
  readonly children: PresNode[] = [];
  algorithm: BaseAlgorithm | null = null;
  shape: SShape | null = null;
  variables: VarLst | null = null;
  readonly constraints: Constr[] = [];
  readonly rules: Rule[] = [];
  /** By type, the factors that rules put in the place of those by which values follow others. */
  readonly factorRules = new Map<number, number>();
  /** The data whose texts it shows. */
  readonly contentNodes: DataNode[] = [];
  /** Whether the layout says so, and be it that it shows nothing. */
  saysWhatItShows = false;
  readonly moveWithNodes: PresNode[] = [];
  moveWith = '';
  /** The node that this one moves with. */
  lead: PresNode | null = null;
  readonly frame = new ShadowShape(this);

  /** What constraints say of nodes that there are none of, by name and type. */
  readonly absent = new Map<string, number>();
  private readonly values = new Map<number, number>();
  private readonly sources = new Map<number, Source>();
  /** How high the node is at least, for the text in it. */
  textHeight: number | null = null;
  /** The most that rules leave of a width, a height or a size of letters where there is too little room. */
  readonly most = new Map<number, number>();
  /** The sizes, places and margins that follow the size of letters. */
  readonly ofLetters = new Set<number>();
  /** What follows a font size or the length of a connector, which are found last: the factor of each. */
  readonly factors = new Map<number, number>();
  /** Of a connector: whether it is as long as its neighbours. */
  isAsLong = false;
  /** How large or small one side may be beside the other: that goes on when the other changes. */
  readonly sideLimits: {
    readonly type: number;
    readonly other: number;
    readonly fact: number;
    readonly isMost: boolean;
  }[] = [];
  /** How small the letters may become, and the marks that texts of one size share. */
  leastFontSize: number | null = null;
  readonly fontGroups = new Map<number, object>();
  /** Texts than which those of the node are never larger, or than some part of them. */
  readonly fontLimits: { readonly node: PresNode; readonly fact: number }[] = [];
  /** The size that the letters were given, in points. */
  fontSize: number | null = null;

  /** How far somebody has moved it from where the layout puts it. */
  movedBy: readonly [dx: number, dy: number] = [0, 0];
  /** How far it was moved back into the diagram, when somebody had moved it out. */
  movedBack: readonly [dx: number, dy: number] = [0, 0];

  constructor(name: string, label: string, point: Point | null, data: DataNode) {
    this.name = name;
    this.label = label;
    this.point = point;
    this.data = data;
    this.context = data;
  }

  /** The label by which colours and styles know the shape: where the layout names none, it follows from what is shown. */
  get styleLbl(): string {
    const { label, algorithm, shape, parent, context } = this;
    const isSeen = algorithm?.type === AlgorithmType.tx || (shape?.type && shape.type !== 'none');
    if (label || !isSeen) return label;
    if (parent?.algorithm?.connect) return parent.styleLbl;
    const sides = algorithm?.connect && algorithm.param('dim', '2D') === '1D' ? '1D' : '2D';
    if (context.type === ElementType.sibTrans) return `sibTrans${sides}1`;
    const level = Math.min(Math.max(context.depth, 1), deepestLabel);
    if (context.type === ElementType.parTrans) return `parChTrans${sides}${level}`;
    return `${context.type === ElementType.asst ? 'asst' : 'node'}${level}`;
  }

  /** A text without a shape of its own, which stands in the shape of its item. */
  get isTxXfrm(): boolean {
    const [content] = this.contentNodes;
    if (!content || content.textNode !== this || !content.contentNode || content.contentNode === this) return false;
    return this.shape !== null && !this.shape.isDrawn;
  }

  /** The node that says how the text of its shape stands; a text may have a node of its own beside that of its shape. */
  get textNode(): PresNode | null {
    if (this.algorithm?.type === AlgorithmType.tx) return this;
    const [item] = this.contentNodes;
    const text = item?.contentNode === this ? item.textNode : null;
    return text && text !== this && text.isTxXfrm ? text : null;
  }

  addChild(child: PresNode): void {
    child.parent = this;
    this.children.push(child);
  }

  *descendants(isWithSelf = false): Generator<PresNode> {
    if (isWithSelf) yield this;
    for (const child of this.children) yield* child.descendants(true);
  }

  /** The nodes that a constraint is for, or refers to. */
  addressed(whom: number | undefined, name: string | undefined, type: number | undefined): PresNode[] {
    const candidates =
      whom === ConstraintFor.ch ? this.children : whom === ConstraintFor.des ? [...this.descendants()] : [this];
    return candidates.filter((node) => (!name || node.name === name) && node.isOfType(type ?? ElementType.all));
  }

  private isOfType(type: number): boolean {
    const own = this.data.type;
    switch (type) {
      case ElementType.all:
        return true;
      case ElementType.node:
        return own === ElementType.node || own === ElementType.asst;
      case ElementType.nonAsst:
        return own !== ElementType.asst;
      default:
        return own === type;
    }
  }

  // Sizes and places, in millimetres; font sizes and margins are in points

  forgetConstraints(): void {
    this.movedBy = [0, 0];
    this.values.clear();
    this.absent.clear();
    this.sources.clear();
    this.fontGroups.clear();
    this.factors.clear();
    this.ofLetters.clear();
    this.fontLimits.length = 0;
    this.sideLimits.length = 0;
  }

  hasValue(type: number): boolean {
    return this.values.has(type);
  }

  /** Whether a constraint gives the size, or a place from which it follows. */
  hasSize(name: 'w' | 'h'): boolean {
    const value = this.values.get(T[name]);
    if (value !== undefined) return Number.isFinite(value);
    return places[name].filter((type) => this.values.has(type)).length > 1;
  }

  /** What a constraint has set, or what follows from others. A node without a size has that of the one around it. */
  getConstr(type: number): number | undefined {
    const known = this.values.get(type);
    if (type === T.h && this.textHeight !== null) return Math.max(known ?? 0, this.textHeight);
    if (known !== undefined && Number.isFinite(known)) return known;
    switch (type) {
      case T.w:
      case T.h:
        return this.size(type === T.w ? 'w' : 'h');
      case T.l:
      case T.t:
        return this.start(type === T.l ? 'w' : 'h');
      case T.r:
        return this.getConstr(T.l)! + this.getConstr(T.w)!;
      case T.b:
        return this.getConstr(T.t)! + this.getConstr(T.h)!;
      case T.ctrX:
        return this.getConstr(T.l)! + this.getConstr(T.w)! / 2;
      case T.ctrY:
        return this.getConstr(T.t)! + this.getConstr(T.h)! / 2;
      default:
        return undefined;
    }
  }

  /** A margin in points. One that follows a length shrinks with the node. */
  marginOf(type: number): number | undefined {
    const value = this.getConstr(type);
    const source = this.sources.get(type)?.type;
    if (value === undefined || (source !== T.w && source !== T.h)) return value;
    const [size, full] = [this.frame[source === T.w ? 'width' : 'height'], this.getConstr(source)!];
    return size > 0 && full > 0 ? (value * size) / full : value;
  }

  private size(name: 'w' | 'h'): number {
    const [start, end, centre] = places[name].map((type) => this.values.get(type));
    if (start !== undefined && end !== undefined) return end - start;
    if (start !== undefined && centre !== undefined) return 2 * (centre - start);
    if (end !== undefined && centre !== undefined) return 2 * (end - centre);
    return this.parent?.getConstr(T[name]) ?? 0;
  }

  private start(name: 'w' | 'h'): number {
    const [, last, middle] = places[name];
    const [end, centre] = [this.values.get(last), this.values.get(middle)];
    if (end === undefined && centre === undefined) return 0;
    const size = this.getConstr(T[name])!;
    return centre !== undefined ? centre - size / 2 : end! - size;
  }

  /** The parts of its height and its width that the line in which it stands has room for. */
  heightFactor = 1;
  widthFactor = 1;

  setConstr(type: number, value: number, source: Source | null = null): void {
    if (source) this.sources.set(type, source);
    else this.sources.delete(type);
    // What follows the same side of a neighbour is as short as that already.
    const isShortened = source?.node.parent === this.parent && source?.type === type;
    const factor = type === T.h ? this.heightFactor : type === T.w ? this.widthFactor : 1;
    this.values.set(
      type,
      Math.min(isShortened ? value : value * factor, this.most.get(type) ?? Number.POSITIVE_INFINITY),
    );
  }

  limitSides(): void {
    for (const { type, other, fact, isMost } of this.sideLimits) {
      const [now, limit] = [this.getConstr(type)!, this.getConstr(other)! * fact];
      if (isMost ? now > limit : now < limit) this.setConstr(type, limit, { node: this, type: other, isLimit: true });
    }
  }

  /** Makes the node smaller, in the middle of its place. */
  narrow(width: number, height: number): void {
    const { values } = this;
    const [left, top] = [this.getConstr(T.l)!, this.getConstr(T.t)!];
    const [x, y] = [(this.getConstr(T.w)! - width) / 2, (this.getConstr(T.h)! - height) / 2];
    values.set(T.w, width);
    values.set(T.h, height);
    values.set(T.l, left + x);
    values.set(T.t, top + y);
    for (const type of [T.r, T.b, T.ctrX, T.ctrY]) values.delete(type);
  }

  /** Whether others stand in it one after the other, and nothing of its own is drawn. */
  get isRow(): boolean {
    return this.children.length > 0 && this.algorithm?.type === AlgorithmType.lin && !this.shape?.isDrawn;
  }

  /** Whether the node is to be as large as a row beside it, which is never shorter than what stands there. */
  private spans(type: number): boolean {
    const source = this.sources.get(type);
    if (!source || source.type !== type || source.node.parent !== this.parent) return false;
    return source.node.isRow;
  }

  /** Whether one side of the node follows the other: then both shrink alike, unless that other side spans a row. */
  isTied(within: PresNode): boolean {
    for (const type of [T.w, T.h]) {
      const seen = new Set<string>();
      let at = this.sources.get(type);
      while (at && !at.isLimit && at.node !== within && !seen.has(`${at.type} ${at.node.name}`)) {
        if ((at.type === T.w || at.type === T.h) && at.type !== type) {
          if (!at.node.spans(at.type)) return true;
          break;
        }
        seen.add(`${at.type} ${at.node.name}`);
        at = at.node.sources.get(at.type);
      }
    }
    return false;
  }

  // The frame

  /** Moves the node with all that belongs to it. */
  moveTo(dx: number, dy: number): void {
    move(this.descendants(true), dx, dy);
  }
  /** Moves what lies within. */
  moveContent(dx: number, dy: number): void {
    move(this.descendants(), dx, dy);
  }

  /** Stretches what lies within, from the corner on. */
  scaleContent(x: number, y: number): void {
    if (x === 1 && y === 1) return;
    for (const { frame } of this.descendants()) frame.scale(x, y);
  }

  /** The part of what a size gave up that lies before the node: it stays at the side that has a place. */
  private freedBefore(first: number, last: number, freed: number): number {
    if (this.values.has(first)) return 0;
    return this.values.has(last) ? freed : freed / 2;
  }

  /** Takes the frame that the constraints give. */
  takeFrame(): ShadowShape {
    const { frame } = this;
    const prSet = this.point?.prSet;
    const [w, h] = [this.getConstr(T.w)!, this.getConstr(T.h)!];
    const offset = (type: number): number => this.values.get(type) ?? 0;
    const [width, height] = [w + offset(T.wOff), h + offset(T.hOff)];
    // Who makes a shape larger makes what goes with it larger.
    const led = this.lead?.point?.prSet;
    frame.plainWidth = width;
    frame.plainHeight = height;
    frame.width = prSet?.custSzX ?? width * (prSet?.custScaleX ?? 1) * (led?.custScaleX ?? 1);
    frame.height = prSet?.custSzY ?? height * (prSet?.custScaleY ?? 1) * (led?.custScaleY ?? 1);
    frame.rot = ((this.shape?.rot ?? 0) * Math.PI) / 180;
    // A side moves by its own offset, by that of the other side and by that of the middle.
    const place = (near: number, offsets: readonly number[], far: number, room: number, size: number): number =>
      offsets.reduce((sum, type) => sum + offset(type), this.getConstr(near)!) +
      this.freedBefore(near, far, room) +
      size / 2;
    frame.x = place(T.l, [T.lOff, T.rOff, T.ctrXOff], T.r, w - width, width - frame.width);
    frame.y = place(T.t, [T.tOff, T.bOff, T.ctrYOff], T.b, h - height, height - frame.height);
    return frame;
  }
}
