import { DrawGrapheme, GetGraphemeWidth } from '../../../common/fonts/graphemes.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';

/** Measured letters in one size, which are drawn one beside the other. */
export class LetterRow {
  readonly width: number;

  constructor(
    private readonly graphemes: readonly number[],
    readonly size: number,
    /** What stands between two letters more than usual. */
    private readonly spacing = 0,
  ) {
    this.width = Math.max(
      0,
      graphemes.reduce((sum, one) => sum + GetGraphemeWidth(one) * size + spacing, 0),
    );
  }

  get count(): number {
    return this.graphemes.length;
  }

  /** Draws the letters from a place on, with more room between them on demand. */
  draw(graphics: CGraphicsBase, x: number, y: number, gap = 0): void {
    let left = x;
    for (const grapheme of this.graphemes) {
      DrawGrapheme(grapheme, graphics, left, y, this.size);
      left += GetGraphemeWidth(grapheme) * this.size + this.spacing + gap;
    }
  }

  /** Draws the letters below each other, the last one on the given line. */
  drawColumn(graphics: CGraphicsBase, x: number, y: number, height: number): void {
    for (const [index, grapheme] of this.graphemes.entries())
      DrawGrapheme(grapheme, graphics, x, y - (this.count - 1 - index) * height, this.size);
  }
}
