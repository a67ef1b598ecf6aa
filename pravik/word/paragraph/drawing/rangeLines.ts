/*
 * Gathers coloured rectangles and horizontal lines in the order they are added and gives them back
 * one at a time, or with touching neighbours merged. Each list keeps a single reading position,
 * which getNext moves on and joined uses too, so what one has read the other no longer gives.
 * Clear empties a list and starts its reading again.
 */
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';

export interface LineColor {
  r: number;
  g: number;
  b: number;
}

/** Neighbours that look alike as one: seams between them would show. */
function* join<Item extends LineColor & { x0: number; x1: number }>(
  items: { getNext(): Item | null },
  isAlike: (first: Item, next: Item) => boolean,
): Generator<Item> {
  let current: Item | null = null;
  for (let item = items.getNext(); item; item = items.getNext()) {
    // Only the piece just before is compared, so order matters: 0 to 10 followed by 10 to 25 in
    // one colour becomes 0 to 25, while a gap of 0.001 or more starts a new piece.
    const isNext: boolean =
      current !== null &&
      Math.abs(current.x1 - item.x0) < 0.001 &&
      current.r === item.r &&
      current.g === item.g &&
      current.b === item.b &&
      isAlike(current, item);
    if (isNext) current!.x1 = item.x1;
    else {
      if (current) yield current;
      // A copy, because widening x1 on the stored item would change the list itself.
      current = { ...item };
    }
  }
  if (current) yield current;
}

export interface DrawnRectangle extends LineColor {
  y0: number;
  y1: number;
  x0: number;
  x1: number;
  w: number;
  a: number;
  Additional: unknown;
  Additional2: unknown;
}

/** Rectangles behind text, gathered before they are painted. */
export class CParaDrawingRangeLines {
  private items: DrawnRectangle[] = [];
  private next = 0;

  Clear(): void {
    this.items = [];
    this.next = 0;
  }

  Add(
    y0: number,
    y1: number,
    x0: number,
    x1: number,
    w: number,
    r: number,
    g: number,
    b: number,
    Additional?: unknown,
    Additional2?: unknown,
  ): void {
    this.items.push({ y0, y1, x0, x1, w, r, g, b, a: 255, Additional, Additional2 });
  }

  addWithAlpha(
    y0: number,
    y1: number,
    x0: number,
    x1: number,
    w: number,
    r: number,
    g: number,
    b: number,
    a: number,
    Additional?: unknown,
  ): void {
    this.items.push({ y0, y1, x0, x1, w, r, g, b, a, Additional, Additional2: undefined });
  }

  getNext(): DrawnRectangle | null {
    // The position moves on even at the end, so a list is read once and needs Clear before it is
    // filled anew.
    return this.items[this.next++] ?? null;
  }

  joined(): Generator<DrawnRectangle> {
    const isAlike = (first: DrawnRectangle, next: DrawnRectangle): boolean =>
      first.a === next.a && first.y0 === next.y0 && first.y1 === next.y1 && first.Additional === next.Additional;
    return join(this, isAlike);
  }
}

export interface DrawnLine extends LineColor {
  x0: number;
  x1: number;
  Additional: unknown;
  textPr: CTextPr | undefined;
  /** The line may change its height from run to run. */
  y: number;
  w: number;
}

/** Horizontal lines under or through text. */
export class CParaDrawingRangeHorizontalLines {
  private items: DrawnLine[] = [];
  private next = 0;
  y = 0;
  width = 0;

  Clear(): void {
    this.items = [];
    this.next = 0;
  }

  set(y: number, width: number): void {
    this.y = y;
    this.width = width;
  }

  Add(x0: number, x1: number, { r, g, b }: LineColor, Additional?: unknown, textPr?: CTextPr): void {
    // Height and width come from the latest set, which must therefore precede the lines it is
    // meant for; Clear leaves both as they are.
    this.items.push({ x0, x1, r, g, b, Additional, textPr, y: this.y, w: this.width });
  }

  getNext(): DrawnLine | null {
    return this.items[this.next++] ?? null;
  }

  joined(): Generator<DrawnLine> {
    // Two lines without textPr count as alike in kind, since both sides are undefined.
    const isAlike = (first: DrawnLine, next: DrawnLine): boolean =>
      Math.abs(first.y - next.y) < 0.001 &&
      Math.abs(first.w - next.w) < 0.001 &&
      first.textPr?.UnderlineKind === next.textPr?.UnderlineKind;
    return join(this, isAlike);
  }
}
