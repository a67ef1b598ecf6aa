import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';

/** A point of an outline, in units of the design. */
export type Point = readonly [x: number, y: number];

export interface Outline {
  XX: number[];
  YY: number[];
  /** The extent along the sign and across it. */
  W: number;
  H: number;
}

/** Closed figures of an outline: each starts at a point, and goes on by lines to the next or by curves over three. */
export type Path = readonly (readonly [start: number, ...steps: readonly ('l' | 'c')[]])[];

const mmPerUnit = 25.4 / (1000 * 96 * 64);

/** The length in millimetres of a unit in which outlines are designed. */
export const unitOf = (fontSize: number): number => fontSize * mmPerUnit;

/** A sign without letters of its own, drawn as an outline that grows along its length. It lies as above an argument. */
export abstract class CGlyphOperator {
  /** The sign serves a group: it is lower than a bracket. */
  isOfGroup = false;
  /** The room beside an upright sign, in 36ths of the font size: away from its content and towards it. */
  readonly margins: readonly [outer: number, inner: number] = [0.4, 1.2];
  protected readonly fontSize: number;

  constructor(fontSize: number) {
    this.fontSize = fontSize;
  }

  protected get u(): number {
    return unitOf(this.fontSize);
  }

  /** A 36th of the font size. */
  protected get b(): number {
    return this.fontSize / 36;
  }

  /** The natural length, and the thickness that goes with a wanted length. */
  calcSize(stretch: number): { width: number; height: number } {
    const { W } = this.calcCoord(0);
    return { width: W, height: this.calcCoord(stretch).H };
  }

  abstract calcCoord(stretch: number): Outline;

  drawPath(graphics: CGraphicsBase, XX: readonly number[], YY: readonly number[]): void {
    graphics._m(XX[0]!, YY[0]!);
    for (let i = 1; i < XX.length; i++) graphics._l(XX[i]!, YY[i]!);
    graphics._z();
  }
}

/** Draws a path beside the grid of pixels, on which thin signs would lose their shape. */
export function drawFreely(graphics: CGraphicsBase, draw: () => void): void {
  const isOnGrid = graphics.GetIntegerGrid();
  graphics.SetIntegerGrid(false);
  graphics._s();
  draw();
  graphics._s();
  graphics.SetIntegerGrid(isOnGrid);
}

/** Scales the points of a design and moves some of them along by as much as the sign is longer. */
export function grownOutline(
  points: readonly Point[],
  u: number,
  [along, across]: readonly [along: number, across: number],
  extra: number,
  moved: readonly number[],
  lift = 0,
): Outline {
  const XX = points.map(([x], index) => x * u + (moved.includes(index) ? extra : 0));
  const YY = points.map(([, y]) => (y - lift) * u);
  return { XX, YY, W: XX[along]!, H: YY[across]! };
}

/** Draws curves and lines through the points of an outline. */
export function drawSteps(graphics: CGraphicsBase, XX: readonly number[], YY: readonly number[], steps: string): void {
  let at = 0;
  graphics._m(XX[0]!, YY[0]!);
  for (const step of steps) {
    if (step === 'l') {
      at++;
      graphics._l(XX[at]!, YY[at]!);
    } else {
      // The point reached is the first control point too.
      graphics._c(XX[at]!, YY[at]!, XX[at + 1]!, YY[at + 1]!, XX[at + 2]!, YY[at + 2]!);
      at += 2;
    }
  }
  graphics._z();
}
