/**
 * Where the rows or the columns of a sheet stand: on whole pixels, however many of them share what is left of one. Beyond
 * the known ones, all are of the usual size.
 */
export class AxisMap {
  /** Before they are brought to whole pixels. */
  private readonly ends: Float64Array;
  readonly usual: number;
  readonly count: number;

  constructor(known: number, count: number, usual: number, sizeOf: (index: number) => number) {
    this.ends = new Float64Array(known);
    this.usual = usual;
    this.count = count;
    let end = 0;
    for (let index = 0; index < known; index++) {
      end += sizeOf(index);
      this.ends[index] = end;
    }
  }

  private exactStartOf(index: number): number {
    const { ends, usual } = this;
    if (index <= 0) return 0;
    if (index <= ends.length) return ends[index - 1]!;
    return (ends.length ? ends[ends.length - 1]! : 0) + (index - ends.length) * usual;
  }

  /** The edge before a row or column; that of the one behind the last is the end of everything. */
  startOf(index: number): number {
    return Math.round(this.exactStartOf(index));
  }

  sizeOf(index: number): number {
    return this.startOf(index + 1) - this.startOf(index);
  }

  /** The next row or column that is seen, from one on; where there is none, the last one before. */
  seenFrom(index: number): number {
    if (this.sizeOf(index) > 0) return index;
    const start = this.startOf(index);
    const next = this.indexAt(start);
    return this.sizeOf(next) > 0 ? next : this.indexAt(start - 1);
  }

  /** The last one that is seen, up to one; where there is none, the next. */
  seenUpTo(index: number): number {
    const end = this.startOf(index + 1);
    return end > 0 ? this.indexAt(end - 1) : this.seenFrom(index);
  }

  /** The next one that is seen among some of them; behind the last, the first. */
  seenWithin(first: number, last: number, index: number): number {
    const next = this.seenFrom(index);
    return next >= first && next <= last ? next : this.seenFrom(first);
  }

  /** How large some rows or columns are meant to be: the same for all that have one size, which differ by a pixel on the screen. */
  exactSizeOf(first: number, last = first): number {
    return this.exactStartOf(last + 1) - this.exactStartOf(first);
  }

  /** The row or column at a distance from the first; hidden ones have no room to be met in. */
  indexAt(position: number): number {
    const { ends, usual, count } = this;
    const known = this.startOf(ends.length);
    if (position >= known) {
      const beyond = usual > 0 ? Math.floor((position - known) / usual) : 0;
      return Math.min(count - 1, ends.length + beyond);
    }
    let [first, last] = [0, ends.length - 1];
    while (first < last) {
      const middle = (first + last) >> 1;
      if (Math.round(ends[middle]!) > position) last = middle;
      else first = middle + 1;
    }
    return first;
  }
}
