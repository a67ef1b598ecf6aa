/*
 * Draws arrows that stretch to a wanted length and the marks that lie over letters. Shapes are
 * tables of points that `this.u` scales, while the plain lines are computed from `this.b`.
 * calcCoord turns them into an Outline, and where an arrow grows, its heads keep their form while
 * the tail or the far head moves, through grownOutline or through endAt applied to its result. The
 * point numbers in those calls are positions in the tables, so a point put in or taken out shifts
 * them. drawPath receives the coordinates afterwards, and some classes cut them or draw them as
 * curves.
 */
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { TwoFigures } from './brackets.ts';
import { CGlyphOperator, drawSteps, grownOutline, type Outline, type Point } from './CGlyphOperator.ts';

/**
 * Both ends are included: span(7, 14) gives the eight numbers from 7 to 14.
 */
const span = (first: number, last: number): number[] => Array.from({ length: last - first + 1 }, (_, i) => first + i);

/** Ends some points of an outline where the sign ends. */
function endAt(outline: Outline, points: readonly number[], x: number, end: number): Outline {
  // XX is changed in place and W is read from it afterwards, so `end` has to be among `points` for
  // W to become `x`. The calls below keep to that.
  for (const point of points) outline.XX[point] = x;
  return { ...outline, W: outline.XX[end]! };
}

/** An arrow that points to its start. */
export class CSingleArrow extends CGlyphOperator {
  /**
   * The last point repeats the first to close the figure. Points 0, 9 and 10 are the tail; the
   * others are the head and the places where the shaft meets it.
   */
  private static readonly points: readonly Point[] = [
    [56138, 12300],
    [8363, 12300],
    [16313, 2212],
    [13950, 0],
    [0, 13650],
    [0, 16238],
    [13950, 29925],
    [16313, 27712],
    [8363, 17625],
    [56138, 17625],
    [56138, 12300],
  ];

  calcCoord(stretch: number): Outline {
    // Point 9 has the largest x, 56138, and point 6 the largest y, 29925. With no extra and no
    // points to move, the table is only scaled.
    const outline = grownOutline(CSingleArrow.points, this.u, [9, 6], 0, []);
    // Point 10 moves along with point 0, or the figure would stay open. For 80000 units the tail
    // goes there and the head stays as it is; for 50000 the arrow keeps its 56138.
    return stretch > outline.W ? endAt(outline, [0, 9, 10], stretch, 9) : outline;
  }
}

export class CLeftRightArrow extends CGlyphOperator {
  private static readonly points: readonly Point[] = [
    [16950, 28912],
    [14738, 30975],
    [0, 16687],
    [0, 14287],
    [14738, 0],
    [16950, 2062],
    [8363, 12975],
    [53738, 12975],
    [45150, 2062],
    [47363, 0],
    [62100, 14287],
    [62100, 16687],
    [47363, 30975],
    [45150, 28912],
    [53738, 17962],
    [8363, 17962],
    [16950, 28912],
  ];

  calcCoord(stretch: number): Outline {
    // Below its own width of 62100 units the arrow doesn't shrink: the extra stops at 0.
    const extra = Math.max(0, stretch - 62100 * this.u);
    // Points 7 to 14 are the right head together with its ends of the shaft. Moved as one, they
    // keep its form, and only the shaft gets longer.
    return grownOutline(CLeftRightArrow.points, this.u, [10, 1], extra, span(7, 14));
  }
}

export class CDoubleArrow extends CGlyphOperator {
  private static readonly points: readonly Point[] = [
    [14738, 29764],
    [20775, 37002],
    [18338, 39064],
    [0, 20731],
    [0, 18334],
    [18338, 0],
    [20775, 2063],
    [14775, 9225],
    [57600, 9225],
    [57600, 14213],
    [10950, 14213],
    [6638, 19532],
    [10875, 24777],
    [57600, 24777],
    [57600, 29764],
    [14738, 29764],
    // Marks the extent.
    [58950, 19495],
    [58950, 19495],
  ];

  calcCoord(stretch: number): Outline {
    const outline = grownOutline(CDoubleArrow.points, this.u, [16, 2], 0, []);
    // The arrow stays 10000 units shorter than what it is stretched to. As its extent is 58950 at
    // first, it grows only from a stretch of more than 68950.
    const length = stretch - 10000 * this.u;
    // Both strokes end at points 8, 9, 13 and 14, at 57600 in the table, while the extent lies at
    // 58950. Once the arrow grows, strokes and extent end at the same x.
    return length > outline.W ? endAt(outline, [8, 9, 13, 14, 16, 17], length, 16) : outline;
  }

  override drawPath(graphics: CGraphicsBase, XX: readonly number[], YY: readonly number[]): void {
    // Points 16 and 17 serve the width alone. Drawn with the rest, they would add a spike to the
    // figure, which is closed by point 15.
    super.drawPath(graphics, XX.slice(0, 16), YY.slice(0, 16));
  }
}

export class CLR_DoubleArrow extends TwoFigures {
  /**
   * Points 0 to 16 are the outer edge and 17 to 24 the space between the strokes, so the second
   * figure starts at 17.
   */
  protected readonly second = 17;
  private static readonly points: readonly Point[] = [
    [14775, 9225],
    [56063, 9225],
    [50100, 2063],
    [52538, 0],
    [70875, 18334],
    [70875, 20731],
    [52538, 39064],
    [50100, 37002],
    [56138, 29764],
    [14738, 29764],
    [20775, 37002],
    [18338, 39064],
    [0, 20731],
    [0, 18334],
    [18338, 0],
    [20775, 2063],
    [14775, 9225],
    [10950, 14213],
    [6638, 19532],
    [10875, 24777],
    [59963, 24777],
    [64238, 19532],
    [59925, 14213],
    [59925, 14213],
    [10950, 14213],
  ];

  override calcSize(): { width: number; height: number } {
    return { width: 70875 * this.u, height: 39064 * this.u };
  }

  calcCoord(stretch: number): Outline {
    const extra = stretch - (10000 + 70875) * this.u;
    // The right head is in both figures: 1 to 8 on the outer edge, 20 to 23 on the inner one.
    // Moving just one of the sets would change the thickness of the strokes there.
    return grownOutline(CLR_DoubleArrow.points, this.u, [4, 11], extra, [...span(1, 8), ...span(20, 23)]);
  }
}

export class CCombiningArrow extends CGlyphOperator {
  private static readonly points: readonly Point[] = [
    [0, 8137],
    [9413, 0],
    [11400, 2250],
    [5400, 7462],
    [28275, 7462],
    [28275, 10987],
    [5400, 10987],
    [11400, 16200],
    [9413, 18450],
    [0, 10312],
    [0, 8137],
  ];

  override calcSize(): { width: number; height: number } {
    return { width: 28275 * this.u, height: 18450 * this.u };
  }

  calcCoord(stretch: number): Outline {
    // Unlike CSingleArrow, this one takes the length as it comes, also below its 28275 units. The
    // table starts at the head, so the closing point stays where it is.
    return endAt(grownOutline(CCombiningArrow.points, this.u, [4, 8], 0, []), [4, 5], stretch, 4);
  }
}

/** An arrow with a head on one side of its shaft. */
export class CCombiningHalfArrow extends CGlyphOperator {
  private static readonly points: readonly Point[] = [
    [0, 8137],
    [9413, 0],
    [11400, 2250],
    [5400, 7462],
    [28275, 7462],
    [28275, 10987],
    [0, 10987],
    [0, 8137],
  ];

  override calcSize(): { width: number; height: number } {
    return { width: 28275 * this.u, height: 10987 * this.u };
  }

  calcCoord(stretch: number): Outline {
    // Point 5 is the lower edge of the shaft and has the largest y too, since there is no head
    // below it.
    return endAt(grownOutline(CCombiningHalfArrow.points, this.u, [4, 5], 0, []), [4, 5], stretch, 4);
  }
}

export class CCombining_LR_Arrow extends CGlyphOperator {
  private static readonly points: readonly Point[] = [
    [0, 8137],
    [9413, 0],
    [11400, 2250],
    [5400, 7462],
    [42225, 7462],
    [36225, 2250],
    [38213, 0],
    [47625, 8137],
    [47625, 10312],
    [38213, 18450],
    [36225, 16200],
    [42225, 10987],
    [5400, 10987],
    [11400, 16200],
    [9413, 18450],
    [0, 10312],
    [0, 8137],
  ];

  override calcSize(): { width: number; height: number } {
    return { width: 47625 * this.u, height: 18450 * this.u };
  }

  calcCoord(stretch: number): Outline {
    const extra = stretch - 47625 * this.u;
    // Points 4 to 11 are the right head, from the upper edge of the shaft round to the lower one.
    return grownOutline(CCombining_LR_Arrow.points, this.u, [7, 9], extra, span(4, 11));
  }
}

// Marks over letters

export class CAccentCircumflex extends CGlyphOperator {
  /**
   * The tip has the largest y and the feet lie at the top. In glyphKinds the caron takes the
   * figure as it is, and the circumflex has it flipped.
   */
  private static readonly points: readonly Point[] = [
    [0, 2373],
    [9331, 15494],
    [14913, 15494],
    [23869, 2373],
    [20953, 0],
    [12122, 10118],
    [11664, 10118],
    [2833, 0],
    [0, 2373],
  ];

  override calcSize(): { width: number; height: number } {
    return { width: 23869 * this.u, height: 15494 * this.u };
  }

  /** The tip keeps its width; the slopes stretch. */
  calcCoord(stretch: number): Outline {
    const points = CAccentCircumflex.points;
    // Back in the units of the table, so that the sums below can use its numbers; `u` comes in
    // again at the end.
    const width = stretch / this.u;
    const x = points.map(([at]) => at);
    const tip = x[2]! - x[1]!;
    const hole = x[5]! - x[6]!;
    // The share by which the outer slopes grow once the tip, 5582 units, is set aside. For a width
    // of 42156 it is (42156 - 5582) / 18287 = 2, so the tip runs from 18662 to 24244 and the right
    // foot ends at 42156.
    const outer = (width - tip) / (x[3]! - x[0]! - tip);
    // The inner edge has a share of its own, as the feet, 2833 units on either side, and the gap
    // of 458 at the tip keep their size as well.
    const inner = (width - 2 * x[7]! - hole) / (x[4]! - x[7]! - hole);
    const next = [...x];
    next[1] = outer * (x[1]! - x[0]!);
    next[2] = next[1] + tip;
    next[3] = next[2] + outer * (x[3]! - x[2]!);
    next[6] = x[7]! + inner * (x[6]! - x[7]!);
    next[5] = next[6] + hole;
    next[4] = next[5] + inner * (x[4]! - x[5]!);
    const XX = next.map((at) => at * this.u);
    const YY = points.map(([, y]) => y * this.u);
    return { XX, YY, W: XX[3]!, H: YY[1]! };
  }
}

export class CAccentTilde extends CGlyphOperator {
  private static readonly points: readonly Point[] = [
    [0, 3066],
    [2125, 7984],
    [5624, 11256],
    [9123, 14528],
    [13913, 14528],
    [18912, 14528],
    [25827, 10144],
    [32742, 5760],
    [36324, 5760],
    [39865, 5760],
    [42239, 7641],
    [44614, 9522],
    [47030, 13492],
    [50362, 11254],
    [48571, 7544],
    [44697, 3772],
    [40823, 0],
    [35283, 0],
    [29951, 0],
    [23098, 4384],
    [16246, 8768],
    [12622, 8768],
    [9581, 8768],
    [7290, 6845],
    [4999, 4922],
    [3249, 1243],
    [0, 3066],
  ];

  override calcSize(stretch: number): { width: number; height: number } {
    // The size has a least width of 0.4 times 50362 units, reached when the stretch is at most 0.8
    // of the table's width.
    return { width: Math.max(stretch, 0.8 * 50362 * this.u) / 2, height: 0.65 * 14528 * this.u };
  }

  /** Half as wide as what it stands over, and flat. */
  calcCoord(stretch: number): Outline {
    const points = CAccentTilde.points;
    const scale = (stretch / 50362) * 0.5;
    const XX = points.map(([x]) => x * scale);
    // Turns the figure over, so that y 0 of the table becomes the lowest edge, and flattens it to
    // 0.65 of its height.
    const YY = points.map(([, y]) => (14528 - y) * this.u * 0.65);
    return { XX, YY, W: XX[13]!, H: 0.65 * 14528 * this.u };
  }

  override drawPath(graphics: CGraphicsBase, XX: readonly number[], YY: readonly number[]): void {
    // Twelve curves of two points and two lines of one use up the 26 points behind the first. The
    // lines are the blunt ends of the stroke, to points 13 and 26.
    drawSteps(graphics, XX, YY, 'cccccclccccccl');
  }
}

export class CAccentBreve extends CGlyphOperator {
  private static readonly points: readonly Point[] = [
    [25161, 11372],
    [24077, 5749],
    [20932, 2875],
    [17787, 0],
    [12247, 0],
    [7082, 0],
    [4083, 2854],
    [1083, 5707],
    [0, 11372],
    [3208, 12371],
    [4249, 9623],
    [5561, 8083],
    [6873, 6542],
    [8456, 5959],
    [10039, 5376],
    [12414, 5376],
    [14746, 5376],
    [16454, 5980],
    [18162, 6583],
    [19558, 8124],
    [20953, 9665],
    [21953, 12371],
    [25161, 11372],
  ];

  /**
   * Takes no stretch: the mark has one size, from points 0 and 9, which hold the largest x and y.
   */
  calcCoord(): Outline {
    return grownOutline(CAccentBreve.points, this.u, [0, 9], 0, []);
  }

  override drawPath(graphics: CGraphicsBase, XX: readonly number[], YY: readonly number[]): void {
    // Four curves lead to point 8, a line to 9, six curves back to 21 and a line to the start: 22
    // points behind the first.
    drawSteps(graphics, XX, YY, 'cccclccccccl');
  }
}

const shortestLine = 4.938;
const lineWidth = 0.8;

/** A line over letters. */
export class CAccentLine extends CGlyphOperator {
  calcCoord(stretch: number): Outline {
    const W = Math.max(stretch, shortestLine * this.b);
    const H = lineWidth * this.b;
    return { XX: [0, 0, W, W], YY: [0, H, H, 0], W, H };
  }
}

/** Two lines over letters. */
export class CAccentDoubleLine extends TwoFigures {
  /**
   * Each line has five points, as the first corner is repeated to close it.
   */
  protected readonly second = 5;

  override calcSize(stretch: number): { width: number; height: number } {
    return { width: Math.max(stretch, shortestLine * this.b), height: 2.843 * this.b };
  }

  calcCoord(stretch: number): Outline {
    const width = Math.max(stretch, shortestLine * this.b);
    const stroke = lineWidth * this.b;
    // The second line starts at 2 and ends at 2.8 times `b`, which the height of 2.843 just takes
    // in.
    const lower = 2 * this.b;
    const figure = (top: number): Point[] => [
      [0, top],
      [0, top + stroke],
      [width, top + stroke],
      [width, top],
      [0, top],
    ];
    const points = [...figure(0), ...figure(lower)];
    return { XX: points.map(([x]) => x), YY: points.map(([, y]) => y), W: width, H: 2.843 * this.b };
  }
}
