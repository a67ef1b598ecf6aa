import { AlgorithmType } from '../../base/codes/binary/diagramBinary.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import type { CLn } from '../../format/lines/CLn.ts';
import type { Contour } from '../../shapes/create/contours.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import type { Adj } from '../model/layoutParts.ts';
import type { StyleDefStyleLbl } from '../model/StyleDef.ts';
import type { PresNode } from './PresNode.ts';

export interface Bounds {
  l: number;
  t: number;
  r: number;
  b: number;
}

export function unite(all: Iterable<Bounds>): Bounds | null {
  let union: Bounds | null = null;
  for (const { l, t, r, b } of all) {
    if (!union) union = { l, t, r, b };
    else {
      union.l = Math.min(union.l, l);
      union.t = Math.min(union.t, t);
      union.r = Math.max(union.r, r);
      union.b = Math.max(union.b, b);
    }
  }
  return union;
}

/** What points to the right: layouts turn it around themselves. */
export const pointingOutlines: readonly string[] = ['homePlate', 'chevron', 'rightArrow'];
/** What looks the same from both sides. */
const evenOutlines: readonly string[] = ['', 'none', 'rect', 'roundRect', 'ellipse', 'trapezoid', 'hexagon'];

/** The frame of a node while a diagram is laid out, in millimetres and radians, and how it will look. */
export class ShadowShape {
  readonly node: PresNode;
  x = 0;
  y = 0;
  width = 0;
  height = 0;
  /** Its size without what people have done to that. */
  plainWidth = 0;
  plainHeight = 0;
  rot = 0;
  /** The frame is that before the turn, not that which the layout has given to what is turned. */
  isFreelyTurned = false;
  /** Adjustments that an algorithm has set, in place of those of the layout. */
  customAdj: Adj[] | null = null;
  /** A free outline, in millimetres of the diagram. */
  contour: Contour | null = null;
  /** The name of another outline than that of the layout. */
  preset: string | null = null;
  /** What stands in for the shape where a connector is drawn. */
  connectorShape: ShadowShape | null = null;
  hasTailArrow = false;
  hasHeadArrow = false;
  fill: CUniFill | null = null;
  ln: CLn | null = null;
  look: StyleDefStyleLbl | null = null;
  editorShape: CShape | null = null;

  constructor(node: PresNode) {
    this.node = node;
  }

  get centre(): { x: number; y: number } {
    return { x: this.x + this.width / 2, y: this.y + this.height / 2 };
  }

  get isEmpty(): boolean {
    return this.width <= 0 && this.height <= 0;
  }

  getBounds(): Bounds {
    const { x, y, width, height } = this;
    return { l: x, t: y, r: x + width, b: y + height };
  }

  /** Takes the size of what lies within. */
  resize({ width, height }: { readonly width: number; readonly height: number }): void {
    Object.assign(this, { width, height, plainWidth: width, plainHeight: height });
  }

  /** The bounds around the same middle without what people have done to the size. */
  get plainBounds(): Bounds {
    const { x, y } = this.centre;
    const [w, h] = [this.plainWidth / 2, this.plainHeight / 2];
    return { l: x - w, t: y - h, r: x + w, b: y + h };
  }

  /** Whether left and right are exchanged: margins, and the outline where it has sides. */
  isMirrored = false;
  isFlipped = false;

  /** Exchanges left and right. What points somewhere is turned around by its layout. */
  mirror(): void {
    const { shape } = this.node;
    this.isMirrored = true;
    const { type = '', blipPhldr } = shape ?? {};
    // Nobody wants to see pictures the wrong way round.
    if (blipPhldr || evenOutlines.includes(type) || pointingOutlines.includes(type)) return;
    this.isFlipped = true;
    this.rot = -this.rot;
  }

  shift(dx: number, dy: number): void {
    this.x += dx;
    this.y += dy;
  }

  /** Stretches the place and the frame. */
  scale(x: number, y: number): void {
    this.x *= x;
    this.y *= y;
    this.width *= x;
    this.height *= y;
    this.plainWidth *= x;
    this.plainHeight *= y;
  }

  /** Whether the layout has given the frame to what is turned in it. */
  get isOnSide(): boolean {
    return !this.isFreelyTurned && Math.abs(Math.abs(Math.sin(this.rot)) - 1) < 0.01;
  }

  /** The frame that is turned to give this one: what lies on its side is as wide as this is high. */
  get ownFrame(): { x: number; y: number; width: number; height: number } {
    const { x, y, width, height } = this;
    if (!this.isOnSide) return { x, y, width, height };
    return { x: x + (width - height) / 2, y: y + (height - width) / 2, width: height, height: width };
  }

  /** Whether it counts where others are placed beside it. */
  get isPlaced(): boolean {
    const { node } = this;
    if (this.isEmpty || !node.algorithm || node.isTxXfrm) return false;
    if (node.algorithm.type === AlgorithmType.conn) return false;
    const isSpace = node.algorithm.type === AlgorithmType.sp;
    return !isSpace || node.shape?.isDrawn === true || node.parent?.algorithm?.type === AlgorithmType.composite;
  }
}
