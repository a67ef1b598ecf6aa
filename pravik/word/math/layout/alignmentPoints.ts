// The rows of an equation array are aligned at the ampersands in them. These part a row into segments; an odd one ends at
// an alignment point that the rows share, and an even one begins there.

interface SegmentPair {
  even: number;
  /** -1 when the pair has no second segment. */
  odd: number;
}

/** The segments of one row, gathered while it is measured. */
export class AmperWidths {
  private bEven = true;
  arrPoints: SegmentPair[] = [];

  SetDefault(): void {
    this.bEven = true;
    this.arrPoints = [];
  }

  /** Adds the width of what stands in the current segment. */
  UpdatePoint(width: number): void {
    const last = this.arrPoints.at(-1);
    if (!last) this.arrPoints.push({ even: width, odd: -1 });
    else if (this.bEven) last.even += width;
    else last.odd += width;
  }

  AddNewAlignRange(): void {
    if (this.arrPoints.length === 0) this.arrPoints.push({ even: 0, odd: -1 });
    if (this.bEven) this.arrPoints.at(-1)!.odd = 0;
    else this.arrPoints.push({ even: 0, odd: -1 });
    this.bEven = !this.bEven;
  }
}

export class CInfoPoints {
  /** The row's own segments. */
  readonly ContentPoints = new AmperWidths();
  /** Those of the array: the widths of pairs, the widest segments, and the widest pairs without a second one. */
  GWidths: number[] = [];
  GPoints: SegmentPair[] = [];
  GMaxDimWidths: number[] = [];
}

/** Walks over the segments of a row and tells how far each is moved so that the rows fit together. */
export class CMathPointInfo {
  private readonly InfoPoints: CInfoPoints;
  private CurrPoint = 0;
  private bEven = true;

  constructor(points: CInfoPoints) {
    this.InfoPoints = points;
  }

  NextAlignRange(): void {
    if (this.bEven) this.bEven = false;
    else {
      this.CurrPoint++;
      this.bEven = true;
    }
  }

  GetAlign(): number {
    if (!this.bEven) return 0;
    const i = this.CurrPoint;
    const own = this.InfoPoints.ContentPoints.arrPoints;
    const { GPoints, GWidths, GMaxDimWidths } = this.InfoPoints;
    const pair = own[i];
    const common = GPoints[i];
    if (!pair || !common) return 0;
    const isLastAlone = i === own.length - 1 && pair.odd === -1;
    const general = isLastAlone
      ? (GMaxDimWidths[i]! - pair.even) / 2
      : (GWidths[i]! - common.even - Math.max(0, common.odd)) / 2;
    const even = isLastAlone ? 0 : common.even - pair.even;
    let odd = 0;
    if (i > 0) {
      const before = GPoints[i - 1]!;
      const commonOdd = Math.max(0, before.odd);
      odd = (GWidths[i - 1]! - before.even - commonOdd) / 2 + commonOdd - Math.max(0, own[i - 1]!.odd);
    }
    return general + even + odd;
  }
}

/** What the rows of an array have in common. */
export function joinRows(rows: readonly AmperWidths[]): Pick<CInfoPoints, 'GWidths' | 'GPoints' | 'GMaxDimWidths'> {
  const GWidths: number[] = [];
  const GPoints: SegmentPair[] = [];
  const GMaxDimWidths: number[] = [];
  for (const { arrPoints } of rows) {
    arrPoints.forEach(({ even, odd }, i) => {
      const common = (GPoints[i] ??= { even: 0, odd: 0 });
      GWidths[i] ??= 0;
      GMaxDimWidths[i] ??= 0;
      const isLastAlone = i === arrPoints.length - 1 && odd === -1;
      if (isLastAlone) GMaxDimWidths[i] = Math.max(GMaxDimWidths[i]!, even);
      else {
        common.even = Math.max(common.even, even);
        common.odd = Math.max(common.odd, odd);
      }
    });
  }
  // A row without an alignment point is centred over those that have one.
  GPoints.forEach(({ even, odd }, i) => {
    GWidths[i] = Math.max(even + odd, GMaxDimWidths[i]!);
    GMaxDimWidths[i] = GWidths[i]!;
  });
  return { GWidths, GPoints, GMaxDimWidths };
}
