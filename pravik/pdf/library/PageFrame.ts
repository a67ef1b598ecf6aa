import type { Pdfium, Pointer } from './pdfium.ts';
import type { PdfRect } from './types.ts';

type Point = readonly [x: number, y: number];

/**
 * A page as it is seen, beside its own coordinates: these run upwards, may begin anywhere, and the page may be turned.
 * Places that are seen count from the upper left corner.
 */
export class PageFrame {
  readonly width: number;
  readonly height: number;
  private readonly left: number;
  private readonly top: number;
  private readonly right: number;
  private readonly bottom: number;
  /** Quarter turns to the right. */
  private readonly turns: number;

  constructor(pdfium: Pdfium, page: Pointer) {
    const { api } = pdfium;
    this.width = api.FPDF_GetPageWidthF(page);
    this.height = api.FPDF_GetPageHeightF(page);
    // A damaged page may not know.
    this.turns = Math.max(0, api.FPDFPage_GetRotation(page));
    const box = pdfium.rectOf((buffer) => api.FPDF_GetPageBoundingBox(page, buffer));
    [this.left, this.top, this.right, this.bottom] = box ?? [0, this.height, this.width, 0];
  }

  /** How far what is upright to people is turned in the page's own coordinates, in degrees to the left. */
  get angle(): number {
    return 90 * this.turns;
  }

  toSeen(x: number, y: number): Point {
    const { left, top, right, bottom } = this;
    return (
      [
        [x - left, top - y],
        [y - bottom, x - left],
        [right - x, y - bottom],
        [top - y, right - x],
      ] as const
    )[this.turns]!;
  }

  toOwn(x: number, y: number): Point {
    const { left, top, right, bottom } = this;
    return (
      [
        [left + x, top - y],
        [left + y, bottom + x],
        [right - x, bottom + y],
        [right - y, top - x],
      ] as const
    )[this.turns]!;
  }

  /** Left, top, right and bottom of a rectangle as it is seen, from any two opposite corners. */
  seenRect(x0: number, y0: number, x1: number, y1: number): PdfRect {
    const [first, second] = [this.toSeen(x0, y0), this.toSeen(x1, y1)];
    return [
      Math.min(first[0], second[0]),
      Math.min(first[1], second[1]),
      Math.max(first[0], second[0]),
      Math.max(first[1], second[1]),
    ];
  }

  /** The same back, as the library takes rectangles: left, top, right, bottom, with the top above the bottom. */
  ownRect([x0, y0, x1, y1]: PdfRect): PdfRect {
    const [first, second] = [this.toOwn(x0, y0), this.toOwn(x1, y1)];
    return [
      Math.min(first[0], second[0]),
      Math.max(first[1], second[1]),
      Math.max(first[0], second[0]),
      Math.min(first[1], second[1]),
    ];
  }

  /** Something of each side, as left, top, right and bottom of what is seen, or back. */
  seenSides(sides: PdfRect): PdfRect {
    return this.turnSides(sides, 4 - this.turns);
  }
  ownSides(sides: PdfRect): PdfRect {
    return this.turnSides(sides, this.turns);
  }
  private turnSides(sides: PdfRect, turns: number): PdfRect {
    return [0, 1, 2, 3].map((side) => sides[(side + turns) % 4]!) as unknown as PdfRect;
  }

  /** Brings a drawing that was made for the page as it is seen, from its lower left corner upwards, to its place. */
  get matrix(): readonly [number, number, number, number, number, number] {
    const origin = this.toOwn(0, this.height);
    const [right, up] = [this.toOwn(1, this.height), this.toOwn(0, this.height - 1)];
    return [right[0] - origin[0], right[1] - origin[1], up[0] - origin[0], up[1] - origin[1], origin[0], origin[1]];
  }
}
