/*
 * Draws brackets and delimiter lines lying along what they stretch over, in the same way for signs
 * beside and above a formula. Fixed points are scaled by `this.u`, and calcCoord either moves the
 * points of the far end or, for parentheses and angle brackets, computes the figure anew from the
 * stretch. Thickness is kept where a sign grows, and some signs stop growing at a limit.
 * TwoFigures draws an outline in two parts for signs made of two closed figures; the arrows use it
 * too.
 */
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { CGlyphOperator, drawSteps, grownOutline, type Outline, type Point } from './CGlyphOperator.ts';

const span = (first: number, last: number): number[] => Array.from({ length: last - first + 1 }, (_, i) => first + i);

const besideLines = [2.2, 2.2] as const;

export class COperatorParenthesis extends CGlyphOperator {
  override readonly margins = [0, 0] as const;
  /**
   * The outer edge of one half, from the end at x 0 to the middle. The other half is its mirror
   * image.
   */
  private static readonly outer: readonly Point[] = [
    [0, 1000],
    [3206, 13217],
    [13802, 19722],
    [24398, 26227],
    [39470, 26227],
  ];
  /**
   * The y values of the inner edge, in the opposite order: entry 0 belongs to the last point of
   * `outer`.
   */
  private static readonly inner = [18995, 18995, 14309, 9623, 0];
  private static readonly stroke = 3206;

  override calcSize(stretch: number): { width: number; height: number } {
    const least = 5.27099609375 * this.b;
    if (this.isOfGroup) return { width: 6.99444444444 * this.b, height: least };
    const width = 11.99444444444 * this.b;
    const most = 9.63041992187 * this.b;
    // The height grows evenly with the length and is full at 5.3 times the width. At 3.15 times it
    // is halfway: 2.15 / 4.3 = 0.5.
    return { width, height: Math.min(least + ((most - least) * (stretch / width - 1)) / 4.3, most) };
  }

  calcCoord(stretch: number): Outline {
    const outer = COperatorParenthesis.outer;
    const inner = COperatorParenthesis.inner;
    const stroke = COperatorParenthesis.stroke;
    const { u } = this;
    // The stretch in widths of both halves, so at 1 the two halves just meet in the middle.
    const ratio = stretch / (39470 * u) / 2;
    const least = this.isOfGroup ? 0.5 : 1;
    // The curve grows along with the stretch up to 6.53, but across by only 0.19 of that: a ratio
    // of 3 gives 3 along and 1.38 across. The value 2.05 is what the slope reaches at 6.53, so
    // there is no visible jump.
    const [across, along] =
      ratio > 6.53 ? [2.05, 6.53] : ratio < least ? [least, least] : [1 + 0.19 * (ratio - 1), ratio];
    const factor = this.isOfGroup ? 1 : across;
    // Points 0 to 4 are the inner edge, from the middle to the end; 5 to 9 the outer one, back to the middle.
    const outerY = outer.map(([, y]) => y * factor);
    // Takes off the thickness from the unscaled tables, 26227 - 18995 = 7232 in the middle, so a
    // taller arch doesn't get a thicker stroke.
    const innerY = inner.map((y, index) => outerY[4 - index]! - (outer[4 - index]![1] - y));
    const outerX = outer.map(([x]) => x * along);
    const innerX = inner.map((_, index) => outerX[4 - index]! + stroke);
    const xs = [...innerX, ...outerX];
    const ys = [...innerY, ...outerY];
    const top = 1.1 * outerY[4]! * u;
    const XX: number[] = [];
    const YY: number[] = [];
    for (let k = 0; k < 10; k++) {
      // The half is written twice: from the right end at k and mirrored from the left at 19 - k.
      // Subtracting from `top` turns it over, with the middle at the top.
      YY[k] = YY[19 - k] = top - ys[k]! * u;
      XX[k] = stretch - xs[k]! * u;
      XX[19 - k] = xs[k]! * u;
    }
    XX[20] = XX[0]!;
    YY[20] = YY[0]!;
    // Point 5 is the right end, whose x is the stretch itself, as the outer edge starts at 0.
    return { XX, YY, W: XX[5]!, H: YY[4]! };
  }

  override drawPath(graphics: CGraphicsBase, XX: readonly number[], YY: readonly number[]): void {
    // Points 9 to 10 and 19 to 20 are joined by lines. They form the straight middle once the
    // stretch is longer than two halves.
    drawSteps(graphics, XX, YY, 'cclcclcclccl');
  }
}

export class COperatorAngleBracket extends CGlyphOperator {
  private static readonly points: readonly Point[] = [
    [38990, 7665],
    [1583, 21036],
    [0, 16621],
    [37449, 0],
    [40531, 0],
    [77938, 16621],
    [76439, 21036],
    [38990, 7665],
  ];

  calcCoord(stretch: number): Outline {
    const points = COperatorAngleBracket.points;
    const { u } = this;
    // Kept between 1 and 4.7 times the width, so beyond 4.7 the sign stays shorter than the
    // stretch.
    const growth = Math.max(1, Math.min(stretch / (77938 * u), 4.7));
    const ys = points.map(([, y]) => y);
    if (growth > 3.768) {
      const deep = 1.3 * 21036;
      ys[1] = ys[6] = deep;
      // Both edges go down by the same amount, which keeps the ends 4415 units thick.
      ys[2] = ys[5] = deep - (21036 - 16621);
    }
    // The right side is mirrored about the middle. At a growth of 2 the middle is 77938, so point
    // 5 gets 155876 and point 6, from 1583, gets 154293.
    const middle = (growth * 77938) / 2;
    const xs = points.map(([x]) => x);
    xs[0] = xs[7] = middle;
    xs[3] = middle - 15.41 * growth;
    xs[4] = 2 * middle - xs[3];
    xs[5] = 2 * middle - xs[2]!;
    xs[6] = 2 * middle - xs[1]!;
    return { XX: xs.map((x) => x * u), YY: ys.map((y) => y * u), W: xs[5]! * u, H: ys[1]! * u };
  }
}

export class CSquareBracket extends CGlyphOperator {
  private static readonly points: readonly Point[] = [
    [3200, 6912],
    [3200, 18592],
    [0, 18592],
    [0, 0],
    [79424, 0],
    [79424, 18592],
    [76224, 18592],
    [76224, 6912],
    [3200, 6912],
  ];

  calcCoord(stretch: number): Outline {
    // The 6400 are the two legs, 3200 each: the bracket grows only when the stretch exceeds its
    // width by more than that.
    const extra = Math.max(0, stretch - (79424 + 6400) * this.u);
    return grownOutline(CSquareBracket.points, this.u, [4, 1], extra, span(4, 7), -6912);
  }
}

export class CHalfSquareBracket extends CGlyphOperator {
  private static readonly points: readonly Point[] = [
    [0, 0],
    [0, 7000],
    [74106, 7000],
    [74106, 18578],
    [77522, 18578],
    [77522, 0],
    [0, 0],
  ];

  calcCoord(stretch: number): Outline {
    // With one leg, its thickness of 77522 - 74106 = 3416 is set aside once.
    const extra = Math.max(0, stretch - (77522 + 3416) * this.u);
    return grownOutline(CHalfSquareBracket.points, this.u, [4, 4], extra, span(2, 5), -7000);
  }
}

export class COperatorLine extends CGlyphOperator {
  override readonly margins = besideLines;
  private static readonly points: readonly Point[] = [
    [0, 0],
    [0, 5520],
    [77504, 5520],
    [77504, 0],
    [0, 0],
  ];

  calcCoord(stretch: number): Outline {
    const extra = Math.max(0, stretch - 77504 * this.u);
    return grownOutline(COperatorLine.points, this.u, [2, 1], extra, [2, 3]);
  }
}

/** A line of an outline that has two: the figures are drawn apart. */
export abstract class TwoFigures extends CGlyphOperator {
  /**
   * The position of the first point of the second figure, and so the number of points in the
   * first, its closing point included.
   */
  protected abstract readonly second: number;

  override drawPath(graphics: CGraphicsBase, XX: readonly number[], YY: readonly number[]): void {
    // Drawn as one path, the end of the first figure would be joined to the start of the second.
    super.drawPath(graphics, XX.slice(0, this.second), YY.slice(0, this.second));
    super.drawPath(graphics, XX.slice(this.second), YY.slice(this.second));
  }
}

export class COperatorDoubleLine extends TwoFigures {
  override readonly margins = besideLines;
  protected readonly second = 5;
  private static readonly points: readonly Point[] = [
    [0, 0],
    [0, 5900],
    [77504, 5900],
    [77504, 0],
    [0, 0],
    [0, 18112],
    [0, 24012],
    [77504, 24012],
    [77504, 18112],
    [0, 18112],
  ];

  override calcSize(): { width: number; height: number } {
    return { width: 77504 * this.u, height: 24012 * this.u };
  }

  calcCoord(stretch: number): Outline {
    const points = COperatorDoubleLine.points;
    // Points 2 and 3 end the upper line, 7 and 8 the lower one, so both get longer alike.
    return grownOutline(points, this.u, [7, 7], stretch - 77504 * this.u, [2, 3, 7, 8]);
  }
}

/** A bracket of two lines, with paper between them. */
export class CWhiteSquareBracket extends TwoFigures {
  protected readonly second = 9;
  private static readonly points: readonly Point[] = [
    [3225, 17055],
    [3225, 26219],
    [0, 26219],
    [0, 0],
    [77529, 0],
    [77529, 26219],
    [74304, 26219],
    [74304, 17055],
    [3225, 17055],
    // The paper runs the other way round, and so is a hole.
    [74304, 12700],
    [74304, 4600],
    [3225, 4600],
    [3225, 12700],
    [74304, 12700],
  ];

  override calcSize(): { width: number; height: number } {
    return { width: 77529 * this.u, height: 26219 * this.u };
  }

  calcCoord(stretch: number): Outline {
    const points = CWhiteSquareBracket.points;
    const extra = stretch - 77529 * this.u;
    // The right leg is 4 to 7, and the right edge of the hole is 9, 10 and its closing point 13.
    // They move together, so the leg stays as thick as it was.
    return grownOutline(points, this.u, [4, 1], extra, [...span(4, 7), 9, 10, 13], 17055 - 26219);
  }
}
