import { ConstraintType as T } from '../../base/codes/binary/diagramBinary.ts';
import { BaseAlgorithm } from './BaseAlgorithm.ts';
import { ConnectorAlgorithm } from './ConnectorAlgorithm.ts';
import type { PresNode } from './PresNode.ts';
import { type Bounds, type ShadowShape, unite } from './ShadowShape.ts';

const fullTurn = 360;
const radians = Math.PI / 180;
const quarter = Math.PI / 2;
/** The most steps by which a circle is widened until its shapes fill the node. */
const steps = 24;

/** How far a shape reaches from its middle in a direction, without what people have done to its size. */
function reach(shape: ShadowShape, angle: number): number {
  const [rx, ry] = [shape.plainWidth / 2, shape.plainHeight / 2];
  const [cos, sin] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
  if (shape.node.shape?.type === 'ellipse') return rx && ry ? 1 / Math.hypot(cos / rx, sin / ry) : 0;
  return Math.min(cos ? rx / cos : Number.POSITIVE_INFINITY, sin ? ry / sin : Number.POSITIVE_INFINITY);
}

/** Children stand on a circle or a part of it, in some layouts with one in the middle. */
export class CycleAlgorithm extends BaseAlgorithm {
  private radius = 0;

  private get span(): number {
    return this.paramNumber('spanAng', fullTurn);
  }

  override get circle(): BaseAlgorithm['circle'] {
    const centre = this.middle;
    if (!centre || !this.radius) return null;
    return { ...centre, radius: this.radius, isClockwise: this.span >= 0 };
  }
  /** The middle of the circle, which moves and shrinks with its shapes. */
  private get middle(): { x: number; y: number } | null {
    const [first] = this.ring;
    if (!first) return null;
    const { x, y } = first.centre;
    const [dx, dy] = first.node.movedBy;
    const way = this.wayTo(0);
    return { x: x - dx - way.x, y: y - dy - way.y };
  }
  private angles: number[] = [];

  /** The way from the middle to a shape. Somebody may have moved that along the circle, or away from it. */
  private wayTo(index: number): { x: number; y: number } {
    const { custRadScaleInc, custRadScaleRad } = this.ring[index]!.node.point?.prSet ?? {};
    const others = this.node.children.length - (this.hub ? 1 : 0);
    const angle = this.angles[index]! + ((custRadScaleInc ?? 0) * 2 * Math.PI) / others;
    const radius = this.radius * (custRadScaleRad ?? 1);
    return { x: radius * Math.cos(angle), y: radius * Math.sin(angle) };
  }

  /** Ways along the circle need room as well: below three shapes, the last one reaches out between two of them. */
  protected override get content(): Bounds | null {
    const shapes = super.content;
    const { circle } = this;
    const ways = this.node.children.flatMap(({ algorithm }) =>
      algorithm instanceof ConnectorAlgorithm && algorithm.isCurved ? algorithm : [],
    );
    if (!shapes || !circle || !ways.length) return shapes;
    const { x, y, radius } = circle;
    const reach = Math.max(...ways.map((way) => way.outerRadius(radius)));
    const ends = [this.angles[0]!, this.isWhole ? this.angles[0]! + 2 * Math.PI : this.angles.at(-1)!];
    const points: Bounds[] = [];
    for (let at = Math.ceil(Math.min(...ends) / quarter) * quarter; at <= Math.max(...ends); at += quarter) {
      const [px, py] = [x + reach * Math.cos(at), y + reach * Math.sin(at)];
      points.push({ l: px, t: py, r: px, b: py });
    }
    return unite([shapes, ...points]);
  }
  private get isWhole(): boolean {
    return Math.abs(this.span) === fullTurn;
  }

  /** The shapes on the circle, and that in the middle. */
  private get members(): { centre: ShadowShape | null; ring: ShadowShape[] } {
    const shapes = this.placed;
    if (this.param('ctrShpMap', 'none') !== 'fNode') return { centre: null, ring: shapes };
    const [centre = null, ...ring] = shapes;
    return { centre, ring };
  }
  override get hub(): PresNode | null {
    return this.members.centre?.node ?? null;
  }
  private get ring(): ShadowShape[] {
    return this.members.ring;
  }

  protected override place(): void {
    const { centre, ring } = this.members;
    const { span, isWhole } = this;
    const step = ring.length ? span / (isWhole ? ring.length : Math.max(ring.length - 1, 1)) : 0;
    const start = this.paramNumber('stAng', 0) - 90;
    this.angles = ring.map((_, i) => (start + step * i) * radians);
    this.radius = this.leastRadius(centre, ring, isWhole);
    this.put(centre, ring);
    this.fit(centre, ring);
    this.align('ctr', 'mid');
  }

  /** The circle on which neighbours keep their distance from each other and from the shape in the middle. */
  private leastRadius(centre: ShadowShape | null, ring: readonly ShadowShape[], isWhole: boolean): number {
    const { node } = this;
    const [space, distance] = [node.getConstr(T.sp) ?? 0, node.getConstr(T.sibSp) ?? 0];
    let radius = 0;
    for (const [i, shape] of ring.entries()) {
      const angle = this.angles[i]!;
      if (centre) radius = Math.max(radius, reach(centre, angle) + reach(shape, angle) + space);
      const next = i + 1 < ring.length ? i + 1 : isWhole && ring.length > 2 ? 0 : -1;
      if (next < 0) continue;
      const half = Math.abs(this.angles[next]! - angle) / 2;
      const way = (angle + this.angles[next]!) / 2 + Math.PI / 2;
      const needed = reach(shape, way) + reach(ring[next]!, way) + distance;
      if (Math.sin(half) > 0.01) radius = Math.max(radius, needed / (2 * Math.sin(half)));
    }
    return radius;
  }

  private put(centre: ShadowShape | null, ring: readonly ShadowShape[]): void {
    if (centre) centre.node.moveTo(-centre.centre.x, -centre.centre.y);
    for (const [i, shape] of ring.entries()) {
      const way = this.wayTo(i);
      const { x, y } = shape.centre;
      shape.node.moveTo(way.x - x, way.y - y);
      if (this.param('rotPath', 'none') === 'alongPath') shape.rot = Math.atan2(way.y, way.x) + quarter;
    }
  }

  /** Widens the circle where there is room, and else shrinks all. */
  private fit(centre: ShadowShape | null, ring: readonly ShadowShape[]): void {
    const { width, height } = this.room;
    const scaleOf = (): number => {
      const { content } = this;
      return content ? Math.min(width / (content.r - content.l), height / (content.b - content.t)) : 1;
    };
    let scale = scaleOf();
    for (let i = 0; i < steps && scale > 1.001 && this.radius > 0; i++) {
      this.radius *= scale;
      this.put(centre, ring);
      scale = scaleOf();
    }
    if (scale >= 1) return;
    this.node.scaleContent(scale, scale);
    this.radius *= scale;
  }
}
