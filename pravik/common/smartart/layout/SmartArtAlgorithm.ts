import {
  AlgorithmType,
  AnimateLevel,
  AnimateOne,
  AxisType,
  ConstraintType,
  DiagramDirection,
  ElementType,
  FunctionType as F,
  HierarchyBranch,
  FunctionOperator as Op,
  ResizeHandles,
} from '../../base/codes/binary/diagramBinary.ts';
import { ConnectionType, type DataModel, type Point } from '../model/DataModel.ts';
import {
  type Choose,
  ForEach,
  type If,
  type LayoutBaseClass,
  type LayoutDef,
  LayoutNode,
  ownLayouts,
  PresOf,
} from '../model/LayoutDef.ts';
import type { Alg } from '../model/layoutParts.ts';
import { BaseAlgorithm, shrunk } from './BaseAlgorithm.ts';
import { ConnectorAlgorithm } from './ConnectorAlgorithm.ts';
import { CycleAlgorithm } from './CycleAlgorithm.ts';
import { type EqualHeights, equalize, growsWithText, setConstraints, setRules, stretchOf } from './constraints.ts';
import { type DataNode, dataTree } from './DataNode.ts';
import { largestBetween } from './fillText.ts';
import { HierarchyChildAlgorithm, HierarchyRootAlgorithm } from './HierarchyAlgorithms.ts';
import { LinearAlgorithm } from './LinearAlgorithm.ts';
import { applyOwnMoves } from './ownMoves.ts';
import { PresNode } from './PresNode.ts';
import { PyramidAlgorithm } from './PyramidAlgorithm.ts';
import { CompositeAlgorithm, SpaceAlgorithm, TextAlgorithm } from './plainAlgorithms.ts';
import type { ShadowShape } from './ShadowShape.ts';
import { SnakeAlgorithm } from './SnakeAlgorithm.ts';

type Algorithms = Readonly<Record<number, new (alg: Alg, node: PresNode) => BaseAlgorithm>>;
const algorithms: Algorithms = {
  [AlgorithmType.composite]: CompositeAlgorithm,
  [AlgorithmType.lin]: LinearAlgorithm,
  [AlgorithmType.snake]: SnakeAlgorithm,
  [AlgorithmType.conn]: ConnectorAlgorithm,
  [AlgorithmType.cycle]: CycleAlgorithm,
  [AlgorithmType.pyra]: PyramidAlgorithm,
  [AlgorithmType.hierRoot]: HierarchyRootAlgorithm,
  [AlgorithmType.hierChild]: HierarchyChildAlgorithm,
  [AlgorithmType.sp]: SpaceAlgorithm,
  [AlgorithmType.tx]: TextAlgorithm,
};

const ownItem = Object.assign(new PresOf(), { axis: [AxisType.self] });

/** More nodes than this no diagram needs: a layout that makes them goes round in a circle. */
const mostNodes = 20_000;

/** The names that the variables of a layout have for conditions, with the words for their values. */
const variableWords = {
  dir: ['dir', DiagramDirection, 'norm'],
  hierBranch: ['hierBranch', HierarchyBranch, 'std'],
  animLvl: ['animLvl', AnimateLevel, 'none'],
  animOne: ['animOne', AnimateOne, 'one'],
  resizeHandles: ['resizeHandles', ResizeHandles, 'rel'],
} as const;

/** Measures the texts of a diagram. */
export interface TextHeights {
  /** How high the texts of nodes of some widths are, with letters of a size or less. */
  measure(rooms: readonly (readonly [node: PresNode, width: number])[], fontSize: number): number[];
  /** Whether texts stay within boxes that are as high as their letters say. */
  hasRoom(nodes: readonly PresNode[], fontSize: number): boolean;
  /** Another word whenever one of the texts has changed. */
  markOf(nodes: readonly PresNode[]): string;
  /** Where the size lies that was found last. */
  step: number;
}

const largestFontSize = 65;
const leastFontSize = 5;
/** Heights follow the size of the letters more finely than that is shown. */
const stepCount = 1024;
const sizeAt = (step: number): number => leastFontSize + ((largestFontSize - leastFontSize) * step) / stepCount;
const isText = (node: PresNode): boolean => node.algorithm?.type === AlgorithmType.tx && node.contentNodes.length > 0;

/** What rules let shrink in lines that break, and the steps in which they do. */
const shrinking: ReadonlyMap<number, number> = new Map([
  [ConstraintType.w, 0.5],
  [ConstraintType.h, 0.5],
  [ConstraintType.primFontSz, 1],
  [ConstraintType.secFontSz, 1],
]);

/** Lays a diagram out: its data and the definition of its layout become nodes, and these get their frames. */
export class SmartArtAlgorithm {
  private readonly layout: LayoutDef;
  readonly dataRoot: DataNode | null;
  presRoot: PresNode | null = null;
  /** The largest size that letters may have, in points. */
  fontSize = largestFontSize;
  /** Whether shapes become higher with their texts. */
  isGrowing = false;
  /** What these need: as long as that is the same, so are all places and sizes. */
  needs = '';
  private readonly forEachMap = new Map<string, ForEach>();
  /** The points that stand for shapes, by that around them and by their name. */
  private readonly storedChildren = new Map<string, Point[]>();
  private readonly storedRoots = new Map<string, Point>();
  /** The iterations that are under way, with the data and the nodes that they are about. */
  private readonly running = new Map<ForEach, Set<string>>();
  private count = 0;

  constructor(model: DataModel, layout: LayoutDef) {
    this.layout = layout;
    this.dataRoot = dataTree(model);
    this.findStored(model);
    if (layout.layoutNode) this.collectNamed(layout.layoutNode);
  }

  private findStored(model: DataModel): void {
    const points = model.ptLst?.getPtMap() ?? new Map<string, Point>();
    const connections = [...(model.cxnLst?.list ?? [])].sort((a, b) => (a.srcOrd ?? 0) - (b.srcOrd ?? 0));
    for (const { kind, srcId, destId } of connections) {
      const point = points.get(destId ?? '');
      const key = `${srcId} ${point?.prSet?.presName ?? ''}`;
      if (!point) continue;
      if (kind === ConnectionType.presParOf) {
        if (!this.storedChildren.has(key)) this.storedChildren.set(key, []);
        this.storedChildren.get(key)!.push(point);
      } else if (kind === ConnectionType.presOf) this.storedRoots.set(key, point);
    }
  }

  private collectNamed(element: LayoutBaseClass): void {
    for (const one of element.list) {
      if (one instanceof ForEach && one.name && !this.forEachMap.has(one.name)) this.forEachMap.set(one.name, one);
      if ('if' in one) for (const branch of [...one.if, ...(one.else ? [one.else] : [])]) this.collectNamed(branch);
      else this.collectNamed(one);
    }
  }

  // The nodes

  /** Carries the layout out for the data. */
  executeLayoutAlgorithms(): void {
    const { dataRoot, layout } = this;
    if (dataRoot && layout.layoutNode) this.presRoot = this.executeNode(layout.layoutNode, null, dataRoot);
  }

  private executeNode(element: LayoutNode, parent: PresNode | null, data: DataNode): PresNode | null {
    if (++this.count > mostNodes) return null;
    const name = element.name ?? '';
    const node = new PresNode(name, element.styleLbl ?? '', this.storedPoint(name, parent, data), data);
    node.moveWith = element.moveWith ?? '';
    parent?.addChild(node);
    this.execute(element, node, data);
    // A text that doesn't say what it shows has that of its own item.
    if (!node.saysWhatItShows && node.algorithm?.type === AlgorithmType.tx && data.type !== ElementType.doc)
      this.present(ownItem, node, data);
    return node;
  }

  /** What the data keep of a node: its settings, and those that the user has made on its shape. */
  private storedPoint(name: string, parent: PresNode | null, data: DataNode): Point | null {
    if (!parent) return this.storedRoots.get(`${data.point?.getModelId()} ${name}`) ?? null;
    if (!parent.point) return null;
    const stored = this.storedChildren.get(`${parent.point.getModelId()} ${name}`) ?? [];
    const item = data.point?.getModelId();
    const own = stored.findIndex(({ prSet }) => !prSet?.presAssocID || prSet.presAssocID === item);
    // Nodes that aren't there for an item may be named after what they show.
    const found = own < 0 && data.type === ElementType.doc ? 0 : own;
    return found < 0 ? null : (stored.splice(found, 1)[0] ?? null);
  }

  private execute(element: LayoutBaseClass, node: PresNode, data: DataNode): void {
    if (element.varLst) node.variables = element.varLst;
    if (element.shape) node.shape = element.shape;
    if (element.alg) {
      const Algorithm = algorithms[element.alg.type ?? -1] ?? BaseAlgorithm;
      node.algorithm = new Algorithm(element.alg, node);
    }
    for (const one of element.list) {
      if (one instanceof LayoutNode) this.executeNode(one, node, data);
      else if (one instanceof ForEach) this.executeForEach(one, node, data);
      else this.executeChoose(one, node, data);
    }
    if (element.presOf) this.present(element.presOf, node, data);
    node.constraints.push(...(element.constrLst?.list ?? []));
    node.rules.push(...(element.ruleLst?.list ?? []));
  }

  private present(presOf: NonNullable<LayoutBaseClass['presOf']>, node: PresNode, data: DataNode): void {
    node.saysWhatItShows = true;
    const selected = data.select(presOf);
    if (!selected.length) return;
    node.contentNodes.push(...selected);
    node.data = node.contentNodes[0]!;
    for (const one of selected) {
      if (node.algorithm?.type === AlgorithmType.tx) one.textNode = node;
      // A place for a picture has no text: that stands beside it.
      else if (node.shape?.isDrawn && !node.shape.blipPhldr) one.contentNode = node;
    }
  }

  private executeForEach(element: ForEach, node: PresNode, data: DataNode): void {
    const other = element.ref ? this.forEachMap.get(element.ref) : undefined;
    const body = other ?? element;
    if (body.hideLastTrans[0] === false) {
      const last = (data.parent ?? data).children.at(-1)?.sibNode;
      if (last) last.isHideLastTrans = false;
    }
    const running = this.running.get(body) ?? new Set();
    this.running.set(body, running);
    for (const one of data.select(body)) {
      // An iteration that comes back to itself with the same data would never end.
      const key = `${one.point?.getModelId() ?? one.type} ${node.name}`;
      if (running.has(key) || this.count > mostNodes) continue;
      running.add(key);
      this.execute(body, node, one);
      running.delete(key);
    }
  }

  private executeChoose(element: Choose, node: PresNode, data: DataNode): void {
    const branch = element.if.find((one) => this.checkCondition(one, node, data)) ?? element.else;
    if (branch) this.execute(branch, node, data);
  }

  // Conditions

  private checkCondition(branch: If, node: PresNode, data: DataNode): boolean {
    const result = this.valueOf(branch, node, data);
    if (result === undefined) return false;
    const { val = '', op } = branch;
    const expected = typeof result === 'number' ? Number(val) : typeof result === 'boolean' ? isTrue(val) : val;
    switch (op) {
      case Op.equ:
      case undefined:
        return result === expected;
      case Op.neq:
        return result !== expected;
      case Op.gt:
        return result > expected;
      case Op.lt:
        return result < expected;
      case Op.gte:
        return result >= expected;
      case Op.lte:
        return result <= expected;
      default:
        return false;
    }
  }

  private valueOf(branch: If, node: PresNode, data: DataNode): number | string | boolean | undefined {
    if (branch.func === F.var) return this.variableOf(branch.arg ?? '', node);
    const nodes = data.select(branch);
    const [first = data] = nodes;
    switch (branch.func) {
      case F.cnt:
        return nodes.length;
      case F.depth:
        return data.depth;
      case F.maxDepth: {
        // Layouts that ask from the root on want to know how deep the whole diagram is.
        const start = branch.axis[0] === AxisType.root ? 0 : data.depth;
        const own = data.type === ElementType.parTrans ? start - 1 : start;
        return nodes.reduce((most, one) => Math.max(most, one.depth - own), 0);
      }
      case F.pos:
        return first.index + 1;
      case F.revPos:
        return first.siblingCount - first.index;
      case F.posEven:
        return first.index % 2;
      case F.posOdd:
        return 1 - (first.index % 2);
      default:
        return undefined;
    }
  }

  private variableOf(name: string, node: PresNode): number | string | boolean | undefined {
    let at: PresNode | null = node;
    if (name === 'dir') while (at.parent) at = at.parent;
    else while (!at.point?.prSet?.presLayoutVars && !at.variables && at.parent) at = at.parent;
    const variables = at.point?.prSet?.presLayoutVars ?? at.variables;
    switch (name) {
      case 'chMax':
      case 'chPref':
        return variables?.[name] ?? -1;
      case 'orgChart':
        return variables?.orgChart ?? false;
      case 'bulEnabled':
      case 'bulletEnabled':
        return variables?.bulletEnabled ?? false;
      default: {
        const [key, words, absent] = variableWords[name as keyof typeof variableWords] ?? [];
        if (!key) return undefined;
        const number = variables?.[key];
        return Object.entries(words!).find(([, value]) => value === number)?.[0] ?? absent;
      }
    }
  }

  // The frames

  /**
   * Builds the nodes and places all shapes in a frame of a size in millimetres. Where nodes grow with their texts, the
   * letters are as large as the frame allows.
   */
  startFromBegin(width: number, height: number, texts: TextHeights | null = null): void {
    if (!this.presRoot) this.executeLayoutAlgorithms();
    const root = this.presRoot;
    if (!root) return;
    this.findFollowers(root);
    for (const node of root.descendants(true)) setRules(node);
    // The layouts of this system leave it to the boxes themselves to stand the other way round.
    if (this.layout.uniqueId?.startsWith(ownLayouts) && this.variableOf('dir', root) === 'rev')
      for (const { algorithm } of root.descendants(true))
        if (algorithm instanceof CompositeAlgorithm) algorithm.isMirrored = true;
    const nodes = [...root.descendants(true)];
    const growing = nodes.filter((node) => isText(node) && growsWithText(node));
    this.run(root, width, height, largestFontSize, []);
    const fixed = nodes.filter(
      (node) => isText(node) && node.ofLetters.has(ConstraintType.h) && !growing.includes(node),
    );
    const stretching = nodes.filter((node) => isText(node) && stretchOf(node));
    this.isGrowing = growing.length + fixed.length + stretching.length > 0;
    const { heightFactor = 1, widthFactor = 1 } = root.algorithm ?? {};
    const flows = nodes.filter(({ algorithm, rules }) => algorithm instanceof SnakeAlgorithm && rules.length);
    if (flows.length) this.shrinkByRules(flows, root, [width, height], growing, texts);
    else if (texts && growing.length + fixed.length) {
      const rooms = growing.map((node) => [node, node.frame.width] as const);
      texts.step = largestStep(texts.step, (step) => {
        const heights = texts.measure(rooms, sizeAt(step));
        const high = growing.map((node, index) => [node, heights[index]!] as const);
        return this.run(root, width, height, sizeAt(step), high) && texts.hasRoom(fixed, sizeAt(step));
      });
      this.fontSize = sizeAt(texts.step);
      // Letters are shown in whole sizes.
      const heights = [this.fontSize, Math.round(this.fontSize)].map((size) => texts.measure(rooms, size));
      this.needs = [texts.step, ...heights].join();
      if (!growing.length) {
        this.fontSize = Math.floor(this.fontSize);
        this.run(root, width, height, this.fontSize, []);
      }
    } else if (Math.min(heightFactor, widthFactor) < 1) {
      // What follows from the sizes of the children is found anew for those that they have room for.
      for (const child of root.children) Object.assign(child, { heightFactor, widthFactor });
      this.run(root, width, height, largestFontSize, []);
    } else if (texts && stretching.length) this.stretch(root, [width, height], stretching, texts);
    // Letters of other texts shrink in the room that these have.
    if (texts) this.needs += ` ${texts.markOf(nodes.filter((node) => isText(node) && !growing.includes(node)))}`;
    applyOwnMoves(root, width, height);
    for (const node of root.descendants(true)) {
      node.algorithm?.setConnections();
      const alike = node.children.filter(({ isAsLong }) => isAsLong).map(({ algorithm }) => algorithm);
      ConnectorAlgorithm.equalize(alike.filter((one) => one instanceof ConnectorAlgorithm));
    }
  }

  /** Makes boxes higher whose texts have too little room with small letters, as long as nothing else has to shrink for that. */
  private stretch(
    root: PresNode,
    [width, height]: readonly [number, number],
    nodes: readonly PresNode[],
    texts: TextHeights,
  ): void {
    const { fontSize, fact } = stretchOf(nodes[0]!)!;
    const before = nodes.map(({ frame }) => ({ width: frame.width, height: frame.height }));
    const heights = texts.measure(
      nodes.map((node) => [node, node.frame.width] as const),
      fontSize,
    );
    const needed = Math.max(...heights.map((least, index) => least / before[index]!.height));
    const place = (heightFactor: number): void => {
      for (const node of nodes) node.heightFactor = heightFactor;
      this.run(root, width, height, largestFontSize, []);
    };
    if (!(needed > 1)) return;
    place(Math.min(needed, fact));
    if (nodes.some(({ frame }, index) => frame.width < before[index]!.width * shrunk)) place(1);
  }

  /** In lines that break, rules let sizes and letters shrink, one after the other, before all is made smaller. */
  private shrinkByRules(
    flows: readonly PresNode[],
    root: PresNode,
    [width, height]: readonly [number, number],
    growing: readonly PresNode[],
    texts: TextHeights | null,
  ): void {
    let heights: number[] = [];
    const place = (): void => {
      this.run(root, width, height, largestFontSize, []);
      if (!texts || !growing.length) return;
      heights = texts.measure(
        growing.map((node) => [node, node.getConstr(ConstraintType.w)!] as const),
        largestFontSize,
      );
      this.run(
        root,
        width,
        height,
        largestFontSize,
        growing.map((node, index) => [node, heights[index]!] as const),
      );
    };
    place();
    const sizes: number[] = [];
    for (const flow of flows)
      for (const { type = 0, val = Number.NaN, fact = 1, for: whom, forName, ptType } of flow.rules) {
        const { isScaled } = flow.algorithm as SnakeAlgorithm;
        const targets = flow.addressed(whom, forName, ptType);
        const unit = shrinking.get(type);
        if (!isScaled || !unit || !targets.length) continue;
        const now = Math.max(...targets.map((node) => node.getConstr(type) ?? 0));
        const least = Number.isNaN(val) ? now * fact : val;
        if (least >= now) continue;
        const take = (size: number): boolean => {
          for (const { most } of targets) most.set(type, size * unit);
          place();
          return !(flow.algorithm as SnakeAlgorithm).isScaled;
        };
        const first = Math.ceil(least / unit);
        const size = take(first) ? largestBetween(first, Math.ceil(now / unit), take) : first;
        if (size > first) take(size);
        sizes.push(size);
      }
    this.needs = [...sizes, ...heights].join();
  }

  /** Lays out for letters of a size; false when that takes more than the height of the frame. */
  private run(
    root: PresNode,
    width: number,
    height: number,
    fontSize: number,
    texts: readonly (readonly [node: PresNode, height: number])[],
  ): boolean {
    const nodes = [...root.descendants(true)];
    for (const node of nodes) {
      node.textHeight = null;
      node.forgetConstraints();
    }
    for (const [node, least] of texts) node.textHeight = least;
    const equal: EqualHeights = [];
    root.setConstr(ConstraintType.w, width);
    root.setConstr(ConstraintType.h, height);
    for (const node of nodes) setConstraints(node, fontSize, equal);
    equalize(equal);
    // Children come before those that they stand in.
    for (const node of nodes.reverse()) {
      if (node.algorithm) node.algorithm.calculateShapePositions();
      else node.takeFrame();
    }
    return !root.algorithm?.hasShrunk;
  }

  private findFollowers(root: PresNode): void {
    const nodes = [...root.descendants(true)];
    for (const node of nodes) {
      if (!node.moveWith || !node.parent) continue;
      const lead = [...node.parent.descendants()].find(({ name }) => name === node.moveWith);
      if (!lead || lead === node) continue;
      lead.moveWithNodes.push(node);
      node.lead = lead;
    }
  }

  /** The shapes that are seen, the lowest first. */
  getShadowShapes(): ShadowShape[] {
    if (!this.presRoot) return [];
    const shown = [...this.presRoot.descendants(true)].map((node) => node.frame).filter(isShown);
    const offsetOf = (shape: ShadowShape): number => shape.node.shape?.zOrderOff ?? 0;
    // One after the other, shapes go so many places up or down from where they lie by then. There is room above the
    // highest, so that the last item's shapes lie over each other as those of the others do.
    const room = Math.min(Math.max(0, ...shown.map(offsetOf)), shown.length);
    const ordered: (ShadowShape | null)[] = [...shown, ...Array<null>(room).fill(null)];
    for (const shape of shown) {
      const offset = offsetOf(shape);
      if (!offset) continue;
      const at = ordered.indexOf(shape);
      ordered.splice(at, 1);
      ordered.splice(Math.max(at + offset, 0), 0, shape);
    }
    return ordered.filter((shape) => shape !== null);
  }
}

/** The last step for which there is room, or the first one: that is tried last of all. Often it is a known one. */
function largestStep(known: number, fits: (step: number) => boolean): number {
  if (known < stepCount && !fits(known + 1) && fits(known)) return known;
  let [low, high] = [0, stepCount];
  if (fits(high)) return high;
  while (high - low > 1) {
    const middle = (low + high) >> 1;
    if (fits(middle)) low = middle;
    else high = middle;
  }
  fits(low);
  return low;
}

const isTrue = (word: string): boolean => word === 'true' || word === '1' || word === 'on';

function isShown(shape: ShadowShape): boolean {
  const { node } = shape;
  const isTextNode = node.algorithm?.type === AlgorithmType.tx;
  if (!shape.width && !shape.height && isTextNode) return false;
  if (!node.shape || node.isTxXfrm) return false;
  if (node.shape.isDrawn) return true;
  // A room for text that no item has filled isn't there.
  return isTextNode && node.shape.type === 'rect' && node.contentNodes.length > 0;
}
