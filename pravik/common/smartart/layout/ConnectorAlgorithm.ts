import { ConstraintType as T } from '../../base/codes/binary/diagramBinary.ts';
import type { Contour, ContourPoint } from '../../shapes/create/contours.ts';
import { plainPoint } from '../../shapes/create/contours.ts';
import { Adj } from '../model/layoutParts.ts';
import { BaseAlgorithm } from './BaseAlgorithm.ts';
import { rootOf } from './HierarchyAlgorithms.ts';
import type { PresNode } from './PresNode.ts';
import { type Bounds, ShadowShape } from './ShadowShape.ts';

interface Point {
  x: number;
  y: number;
}

/** Where a connector takes hold of a box: how far to the right, and how far down. */
const sites: Readonly<Record<string, readonly [x: number, y: number]>> = {
  tL: [0, 0],
  tCtr: [0.5, 0],
  tR: [1, 0],
  midR: [1, 0.5],
  bR: [1, 1],
  bCtr: [0.5, 1],
  bL: [0, 1],
  midL: [0, 0.5],
};
const isVertical = (site: string): boolean => site === 'tCtr' || site === 'bCtr';

/** The parts of the way that an arrow leaves free at its start and its end, where the layout doesn't say. */
const usualStart = 0.22;
const usualEnd = 0.25;
const usualOfArc = 0.1;
const usualStem = 0.6;
const near = 0.01;
/** How finely the place is found where a circle leaves a box, in radians. */
const arcStep = 0.01;
const quarter = Math.PI / 2;

const centreOf = ({ l, t, r, b }: Bounds): Point => ({ x: (l + r) / 2, y: (t + b) / 2 });
const between = (from: Point, to: Point, part: number): Point => ({
  x: from.x + (to.x - from.x) * part,
  y: from.y + (to.y - from.y) * part,
});

/** The shape of a node that connectors take hold of: its own, or the first within; of a tree, that of its root. */
function shapeToJoin(node: PresNode, name: string): ShadowShape {
  const nodes = [...rootOf(node).descendants(true)];
  const named = name ? nodes.find((one) => one.name === name) : undefined;
  return (named ?? nodes.find((one) => one.shape?.isDrawn) ?? node).frame;
}

type Circle = NonNullable<BaseAlgorithm['circle']>;

/** The part of a circle that a shape on it takes to one side of its middle, in the direction of the circle or against it. */
function partOnCircle(shape: ShadowShape, { x, y, radius, isClockwise }: Circle, side: 1 | -1): number {
  const { l, t, r, b } = shape.getBounds();
  if (shape.node.shape?.type === 'ellipse') {
    const half = Math.min(r - l, b - t) / 2;
    return 2 * Math.asin(Math.min(1, half / (2 * radius)));
  }
  const middle = angleOf(shape, { x, y });
  const sign = isClockwise ? side : -side;
  let part = 0;
  const isWithin = (angle: number): boolean => {
    const [px, py] = [x + radius * Math.cos(angle), y + radius * Math.sin(angle)];
    return px > l && px < r && py > t && py < b;
  };
  while (part < Math.PI && isWithin(middle + sign * part)) part += arcStep;
  return part;
}
const angleOf = (shape: ShadowShape, { x, y }: Point): number => Math.atan2(shape.centre.y - y, shape.centre.x - x);

/** Where the circle around its neighbours leaves a shape, or comes to it; null for what stands in the middle. */
function pointOnCircle(shape: ShadowShape, { x, y, isClockwise }: Circle, isStart: boolean): Point | null {
  const radius = Math.hypot(shape.centre.x - x, shape.centre.y - y);
  if (radius < near) return null;
  const part = partOnCircle(shape, { x, y, radius, isClockwise }, isStart ? 1 : -1);
  const angle = angleOf(shape, { x, y }) + (isStart === isClockwise ? part : -part);
  return { x: x + radius * Math.cos(angle), y: y + radius * Math.sin(angle) };
}

/** Draws a line or an arrow from one shape to another. */
export class ConnectorAlgorithm extends BaseAlgorithm {
  private get isLine(): boolean {
    return this.param('dim', '2D') === '1D';
  }
  private get route(): string {
    return this.param('connRout', 'stra');
  }
  get isCurved(): boolean {
    return this.route !== 'stra' && this.route !== 'bend';
  }

  override connect(from: PresNode, to: PresNode, owner: BaseAlgorithm): void {
    const start = shapeToJoin(from, this.param('srcNode', ''));
    const end = shapeToJoin(to, this.param('dstNode', ''));
    const { isLine, isCurved } = this;
    const { circle } = owner;
    const found = this.edges(start, end, circle);
    if (!found) return;
    if (isCurved) {
      if (circle) this.drawArc(start, end, circle, isLine);
      else this.drawFreeArc(found.start, found.end, isLine);
      return;
    }
    const isBent = this.route === 'bend';
    const ends = this.shorten(found.start, found.end, isBent);
    if (isLine && isBent) this.drawLine(this.elbow(...ends, found.sites, this.bendDistance(end)));
    else this.drawStraight(ends);
  }

  /** The ends of its way, where that is straight. */
  ends: readonly [Point, Point] | null = null;
  private drawStraight(ends: readonly [Point, Point]): void {
    this.ends = ends;
    if (this.isLine) this.drawStraightLine(...ends);
    else this.drawArrow(...ends);
  }

  /** Gives straight connectors that are to be equally long the length of the shortest, in the middle of their ways. */
  static equalize(connectors: readonly ConnectorAlgorithm[]): void {
    const straight = connectors.flatMap((connector) => {
      const { ends } = connector;
      return ends ? [{ connector, ends, length: Math.hypot(ends[1].x - ends[0].x, ends[1].y - ends[0].y) }] : [];
    });
    const shortest = Math.min(...straight.map(({ length }) => length));
    for (const { connector, ends, length } of straight) {
      if (length - shortest < near) continue;
      const free = (length - shortest) / length / 2;
      connector.drawStraight([between(...ends, free), between(...ends, 1 - free)]);
    }
  }

  private candidates(
    name: 'begPts' | 'endPts',
    shape: ShadowShape,
    other: ShadowShape,
    circle: Circle | null,
  ): { point: Point; site: string }[] {
    const bounds = shape.getBounds();
    const { l, t, r, b } = bounds;
    return this.param(name, 'auto')
      .split(/[\s,]+/)
      .flatMap((site) => {
        const place = sites[site];
        const onCircle = site === 'radial' && circle ? pointOnCircle(shape, circle, name === 'begPts') : null;
        const point = place
          ? { x: l + (r - l) * place[0], y: t + (b - t) * place[1] }
          : (onCircle ?? edgePoint(shape, centreOf(other.getBounds())));
        return point ? [{ point, site }] : [];
      });
  }

  /** The two ends that lie nearest to each other. */
  private edges(
    from: ShadowShape,
    to: ShadowShape,
    circle: Circle | null,
  ): { start: Point; end: Point; sites: [start: string, end: string] } | null {
    let best: ReturnType<ConnectorAlgorithm['edges']> = null;
    let least = Number.POSITIVE_INFINITY;
    for (const start of this.candidates('begPts', from, to, circle)) {
      for (const end of this.candidates('endPts', to, from, circle)) {
        const distance = Math.hypot(start.point.x - end.point.x, start.point.y - end.point.y);
        if (distance >= least) continue;
        least = distance;
        best = { start: start.point, end: end.point, sites: [start.site, end.site] };
      }
    }
    return best;
  }

  private padding(type: number, length: number, usual: number): number {
    const { node } = this;
    const factor = node.factors.get(type);
    if (factor !== undefined) return factor;
    const given = node.getConstr(type);
    return given !== undefined && length > 0 ? given / length : usual;
  }

  private shorten(from: Point, to: Point, isBend: boolean): [Point, Point] {
    const length = Math.hypot(to.x - from.x, to.y - from.y);
    const isPlain = this.isLine || isBend;
    const start = this.padding(T.begPad, length, isPlain ? 0 : usualStart);
    const end = this.padding(T.endPad, length, isPlain ? 0 : usualEnd);
    return [between(from, to, start), between(from, to, 1 - end)];
  }

  /** Puts another shape in the place of that of the node. */
  private draw(): ShadowShape {
    const shape = new ShadowShape(this.node);
    this.node.frame.connectorShape = shape;
    return shape;
  }

  private drawArrow(from: Point, to: Point): void {
    const shape = this.draw();
    const middle = between(from, to, 0.5);
    const height = this.node.frame.height;
    shape.preset = 'rightArrow';
    shape.isFreelyTurned = true;
    shape.width = Math.hypot(to.x - from.x, to.y - from.y);
    shape.height = height;
    shape.x = middle.x - shape.width / 2;
    shape.y = middle.y - height / 2;
    shape.rot = Math.atan2(to.y - from.y, to.x - from.x);
    const stem = this.node.getConstr(T.stemThick);
    shape.customAdj = [adjustment(1, stem && height > 0 ? Math.min(stem / height, 1) : usualStem), adjustment(2, 0.5)];
  }

  /** A straight line lies flat in its frame, which is turned: so others size and turn it as one. */
  private drawStraightLine(from: Point, to: Point): void {
    const { x, y } = between(from, to, 0.5);
    const half = Math.hypot(to.x - from.x, to.y - from.y) / 2;
    this.drawLine([
      { x: x - half, y },
      { x: x + half, y },
    ]);
    const shape = this.node.frame.connectorShape!;
    shape.isFreelyTurned = true;
    shape.rot = Math.atan2(to.y - from.y, to.x - from.x);
  }

  private drawLine(points: readonly Point[]): void {
    this.drawContour({ points: points.map(({ x, y }) => plainPoint(x, y)), isClosed: false });
  }

  private drawContour(contour: Contour): void {
    const shape = this.draw();
    const [xs, ys] = [contour.points.map(({ x }) => x), contour.points.map(({ y }) => y)];
    shape.x = Math.min(...xs);
    shape.y = Math.min(...ys);
    shape.width = Math.max(...xs) - shape.x;
    shape.height = Math.max(...ys) - shape.y;
    shape.contour = contour;
    shape.hasTailArrow = this.param('endSty', 'arr') === 'arr';
    shape.hasHeadArrow = this.param('begSty', 'noArr') === 'arr';
  }

  /** How far a way bends before its end or behind its start, as much smaller as the shape at its end; 0 where nothing says that. */
  private bendDistance({ node, plainHeight }: ShadowShape): number {
    const full = node.getConstr(T.h) ?? 0;
    return ((this.node.getConstr(T.bendDist) ?? 0) * plainHeight) / (full || 1);
  }

  /** The corners of a way that leaves and arrives straight. */
  private elbow(from: Point, to: Point, [start, end]: [string, string], distance: number): Point[] {
    const [startsDown, endsDown] = [isVertical(start), isVertical(end)];
    if (Math.abs(from.x - to.x) < near || Math.abs(from.y - to.y) < near) return [from, to];
    if (startsDown !== endsDown) return [from, startsDown ? { x: from.x, y: to.y } : { x: to.x, y: from.y }, to];
    const bend = this.param('bendPt', 'end');
    const length = Math.abs(startsDown ? to.y - from.y : to.x - from.x);
    const free = distance ? Math.min(distance / length, 1) : 0.25;
    const part = bend === 'beg' ? free : bend === 'end' ? 1 - free : 0.5;
    const corner = between(from, to, part);
    return startsDown
      ? [from, { x: from.x, y: corner.y }, { x: to.x, y: corner.y }, to]
      : [from, { x: corner.x, y: from.y }, { x: corner.x, y: to.y }, to];
  }

  /** A way along the circle on which both shapes stand. */
  private drawArc(from: ShadowShape, to: ShadowShape, circle: Circle, isLine: boolean): void {
    const { x, y, radius, isClockwise } = circle;
    const sign = isClockwise ? 1 : -1;
    const turn = 2 * Math.PI;
    const [start, end] = [angleOf(from, circle), angleOf(to, circle)];
    const whole = ((((end - start) * sign) % turn) + turn) % turn;
    const leaving = partOnCircle(from, circle, 1);
    const free = whole - leaving - partOnCircle(to, circle, -1);
    if (free <= 0) return;
    const [first, last] = [T.begPad, T.endPad].map((type) => this.padding(type, free * radius, usualOfArc)) as [
      number,
      number,
    ];
    this.drawPart({ x, y }, radius, start + sign * (leaving + free * first), sign * free * (1 - first - last), isLine);
  }

  /**
   * A way between shapes that stand on no circle: on one whose diameter the layout gives, clockwise, or the other way round
   * for one below 0; or half around the middle.
   */
  private drawFreeArc(from: Point, to: Point, isLine: boolean): void {
    const diameter = this.node.getConstr(T.diam) ?? 0;
    const isClockwise = diameter >= 0;
    const half = Math.hypot(to.x - from.x, to.y - from.y) / 2;
    if (half < near) return;
    const radius = Math.max(Math.abs(diameter) / 2, half);
    const middle = between(from, to, 0.5);
    // From the middle, the centre lies at a right angle to the way, on its right side where that turns clockwise.
    const away = (Math.sqrt(radius * radius - half * half) / (2 * half)) * (isClockwise ? 1 : -1);
    const centre = { x: middle.x - (to.y - from.y) * away, y: middle.y + (to.x - from.x) * away };
    const start = Math.atan2(from.y - centre.y, from.x - centre.x);
    const end = Math.atan2(to.y - centre.y, to.x - centre.x);
    const turn = 2 * Math.PI;
    const whole = isClockwise ? (end - start + 2 * turn) % turn : -((start - end + 2 * turn) % turn);
    const length = Math.abs(whole) * radius;
    const [first, last] = [this.padding(T.begPad, length, 0), this.padding(T.endPad, length, 0)];
    this.drawPart(centre, radius, start + whole * first, whole * (1 - first - last), isLine);
  }

  /** How thick the body of an arc is, as a part of its outer radius. */
  private thicknessOn(radius: number): number {
    return Math.min(0.4, (this.node.frame.height || radius / 5) / radius / 3.4);
  }
  /** How far an arc along a circle reaches from the middle of that. */
  outerRadius(radius: number): number {
    return this.isLine ? radius : radius / (1 - this.thicknessOn(radius) / 2);
  }

  /** A part of a circle, as a line or as an arc with a body. */
  private drawPart({ x, y }: Point, radius: number, first: number, sweep: number, isLine: boolean): void {
    if (isLine) {
      this.drawContour(arc(x, y, radius, first, sweep));
      return;
    }
    const shape = this.draw();
    const side = 2 * this.outerRadius(radius);
    const degrees = (angle: number): number => (angle * 180) / Math.PI;
    const [low, high] = sweep >= 0 ? [first, first + sweep] : [first + sweep, first];
    Object.assign(shape, { x: x - side / 2, y: y - side / 2, width: side, height: side, preset: 'blockArc' });
    shape.customAdj = [
      adjustment(1, degrees(low)),
      adjustment(2, degrees(high)),
      adjustment(3, this.thicknessOn(radius)),
    ];
  }
}

function adjustment(idx: number, val: number): Adj {
  return Object.assign(new Adj(), { idx, val });
}

/** The place where the way from the middle of a shape to a point leaves the shape. */
function edgePoint(shape: ShadowShape, to: Point): Point | null {
  const { l, t, r, b } = shape.getBounds();
  const centre = centreOf({ l, t, r, b });
  const [dx, dy] = [to.x - centre.x, to.y - centre.y];
  const [rx, ry] = [(r - l) / 2, (b - t) / 2];
  if (Math.hypot(dx, dy) < near) return null;
  // What nobody sees is a box, whatever it would look like.
  const isRound = shape.node.shape?.type === 'ellipse' && shape.node.shape.isDrawn;
  const part = isRound
    ? 1 / Math.hypot(dx / (rx || near), dy / (ry || near))
    : Math.min(dx ? rx / Math.abs(dx) : Number.POSITIVE_INFINITY, dy ? ry / Math.abs(dy) : Number.POSITIVE_INFINITY);
  return { x: centre.x + dx * part, y: centre.y + dy * part };
}

/** A part of a circle as cubic curves. They meet where it is highest, lowest or widest, so that its frame holds all of it. */
function arc(x: number, y: number, radius: number, start: number, sweep: number): Contour {
  const [low, high] = sweep < 0 ? [start + sweep, start] : [start, start + sweep];
  const angles = [low];
  for (let at = (Math.floor(low / quarter) + 1) * quarter; at < high - near; at += quarter)
    if (at > low + near) angles.push(at);
  angles.push(high);
  if (sweep < 0) angles.reverse();
  const points = angles.map((angle, i): ContourPoint => {
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    const point = { x: x + radius * cos, y: y + radius * sin };
    const towards = (other: number | undefined): Point | null => {
      if (other === undefined) return null;
      const handle = (4 / 3) * Math.tan((other - angle) / 4) * radius;
      return { x: point.x - handle * sin, y: point.y + handle * cos };
    };
    return { ...point, before: towards(angles[i - 1]), after: towards(angles[i + 1]) };
  });
  return { points, isClosed: false };
}
