import type { CView3d } from '../model/formats.ts';
import type { Box } from './ChartPicture.ts';
import type { Point } from './drawing.ts';

const usualPerspective = 30;
const fittings = 6;
const hundred = 100;
const radians = (degrees: number): number => (degrees / 180) * Math.PI;

/** A place in a chart with depth: to the right, up from the floor, and away from the one who looks. */
export type Place = readonly [x: number, y: number, z: number];

/** From where a chart with depth is seen. It turns places of its box into points of the page. */
export class ChartView {
  w = 1;
  h = 1;
  /** How deep the box is, as a part of its width. */
  private readonly depthShare: number;
  private readonly hPercent: number | null;
  private readonly isOblique: boolean;
  private readonly sinX: number;
  private readonly cosX: number;
  private readonly sinY: number;
  private readonly cosY: number;
  private readonly perspective: number;
  private scale = 1;
  private left = 0;
  private top = 0;

  constructor({ hPercent, perspective, rAngAx, rotX, rotY }: CView3d, depthShare: number) {
    const [a, b] = [radians(rotY ?? 0), radians(rotX ?? 0)];
    this.isOblique = rAngAx !== false;
    [this.sinX, this.cosX, this.sinY, this.cosY] = [Math.sin(b), Math.cos(b), Math.sin(a), Math.cos(a)];
    this.perspective = Math.tan(radians(Math.max(1, perspective ?? usualPerspective) / 4));
    this.hPercent = hPercent;
    this.depthShare = depthShare;
  }

  get d(): number {
    return this.w * this.depthShare;
  }

  /** The wall behind everything, the wall at the side, and the depth of the edge in front. */
  get backZ(): number {
    return this.isOblique || this.cosY >= 0 ? this.d : 0;
  }
  get frontZ(): number {
    return this.d - this.backZ;
  }
  get sideX(): number {
    return this.sinY >= 0 ? 0 : this.w;
  }
  /** Whether the wall at the side is seen on the left: from behind, right and left change places. */
  get isSideLeft(): boolean {
    return (this.sideX === 0) === (this.isOblique || this.cosY >= 0);
  }
  get isFromAbove(): boolean {
    return this.sinX >= 0;
  }

  private turn([x, y, z]: Place): Point {
    if (this.isOblique) return [x + z * this.sinY, -(y + z * this.sinX)];
    const [cx, cy, cz] = [x - this.w / 2, y - this.h / 2, z - this.d / 2];
    const right = cx * this.cosY + cz * this.sinY;
    const away = cz * this.cosY - cx * this.sinY;
    const up = cy * this.cosX + away * this.sinX;
    const distance = Math.max(this.w, this.h, this.d) / 2 / this.perspective;
    const nearness = distance / Math.max(distance / 10, distance + away * this.cosX - cy * this.sinX);
    return [right * nearness, -up * nearness];
  }

  project(place: Place): Point {
    const [x, y] = this.turn(place);
    return [this.left + x * this.scale, this.top + y * this.scale];
  }

  private extent(): Box {
    const { w, h, d } = this;
    const corners = [0, w].flatMap((x) => [0, h].flatMap((y) => [0, d].map((z) => this.turn([x, y, z]))));
    const [xs, ys] = [corners.map(([x]) => x), corners.map(([, y]) => y)];
    const [x, y] = [Math.min(...xs), Math.min(...ys)];
    return { x, y, w: Math.max(...xs) - x, h: Math.max(...ys) - y };
  }

  /** Gives the box the size at which it fills a room. A box whose height is given keeps its form. */
  fit(room: Box): void {
    [this.w, this.h] = [room.w, room.h];
    // Seen in perspective, a box that says nothing has the form of its room; else it fills that.
    const percent = this.hPercent ?? (this.isOblique ? null : (room.h / room.w) * hundred);
    for (let round = 0; round < fittings; round++) {
      const { w, h } = this.extent();
      if (percent === null) {
        this.w *= room.w / w;
        this.h = Math.min(2 * room.h, Math.max(room.h / 5, (this.h * room.h) / h));
      } else {
        this.w *= Math.min(room.w / w, room.h / h);
        this.h = (this.w * percent) / hundred;
      }
    }
    const { x, y, w, h } = this.extent();
    this.scale = Math.min(1, room.w / w, room.h / h);
    this.left = room.x + (room.w - w * this.scale) / 2 - x * this.scale;
    this.top = room.y + (room.h - h * this.scale) / 2 - y * this.scale;
  }

  /** Whether an outline that runs clockwise around its face is seen from the front. */
  static isFront(points: readonly Point[]): boolean {
    let area = 0;
    for (const [index, [x, y]] of points.entries()) {
      const [nextX, nextY] = points[(index + 1) % points.length]!;
      area += x * nextY - nextX * y;
    }
    return area > 0;
  }

  /** Places in the order in which they are painted: what lies in front of others comes later. */
  order(one: Place, other: Place, isLying = false): number {
    const depth = (this.backZ > 0 ? -1 : 1) * (one[2] - other[2]);
    const aside = (this.sinY >= 0 ? 1 : -1) * (one[0] - other[0]);
    const upwards = (this.isFromAbove ? 1 : -1) * (one[1] - other[1]);
    return depth || (isLying ? upwards || aside : aside || upwards);
  }
}
