/** The characters of a font as one row: from a place to its character and back. */
export class CharacterTable {
  /** The place at which each range begins. */
  private readonly starts: number[] = [];
  readonly count: number;

  /** Takes rising pairs of first and last code point. */
  constructor(private readonly ranges: ArrayLike<number>) {
    let count = 0;
    for (let at = 0; at < ranges.length; at += 2) {
      this.starts.push(count);
      count += ranges[at + 1]! - ranges[at]! + 1;
    }
    this.count = count;
  }

  /** The last range whose value does not lie behind the given one, or -1. */
  private find(value: number, of: (range: number) => number): number {
    let low = 0;
    let high = this.starts.length - 1;
    while (low <= high) {
      const middle = (low + high) >> 1;
      if (of(middle) > value) high = middle - 1;
      else low = middle + 1;
    }
    return high;
  }

  /** The code point at a place, or -1 behind the end. */
  getCodeByLinearIndex(index: number): number {
    if (index < 0 || index >= this.count) return -1;
    const range = this.find(index, (at) => this.starts[at]!);
    return this.ranges[2 * range]! + index - this.starts[range]!;
  }

  /** The place of a code point, or -1 for one that the font lacks. */
  getLinearIndexByCode(code: number): number {
    const range = this.find(code, (at) => this.ranges[2 * at]!);
    if (range < 0 || code > this.ranges[2 * range + 1]!) return -1;
    return this.starts[range]! + code - this.ranges[2 * range]!;
  }

  /** The first character of the font from one code point to another, or -1. */
  firstWithin(from: number, to: number): number {
    const range = this.find(from, (at) => this.ranges[2 * at]!);
    if (range >= 0 && from <= this.ranges[2 * range + 1]!) return from;
    const next = this.ranges[2 * (range + 1)] ?? -1;
    return next <= to ? next : -1;
  }
}
