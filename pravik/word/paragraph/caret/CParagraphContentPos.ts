/**
 * A place inside a paragraph: the index of an item of the paragraph, then of an item inside that, and so on down to an
 * offset between the elements of a run.
 */
export class CParagraphContentPos {
  Data: number[] = [];
  /** How many levels are in use. */
  Depth = 0;

  Reset(): void {
    this.Depth = 0;
  }

  Add(entry: number): void {
    this.Data[this.Depth++] = entry;
  }

  Get(level: number): number {
    return this.Data[level]!;
  }

  /** Sets an entry and makes its level the last. */
  Update(entry: number, level: number): void {
    this.Data[level] = entry;
    this.Depth = level + 1;
  }

  /** Sets an entry above levels that have been written already. */
  Update2(entry: number, level: number): void {
    this.Data[level] = entry;
  }

  /** The index of the last level; -1 for an empty path. */
  GetDepth(): number {
    return this.Depth - 1;
  }

  SetDepth(level: number): void {
    this.Depth = Math.max(0, Math.min(level + 1, this.Data.length));
  }

  DecreaseDepth(count: number): void {
    this.Depth = Math.max(0, this.Depth - count);
  }

  Set(other: CParagraphContentPos): void {
    this.Depth = other.Depth;
    this.Data = other.Data.slice(0, other.Depth);
  }

  Copy(): CParagraphContentPos {
    const copy = new CParagraphContentPos();
    copy.Set(this);
    return copy;
  }

  /** -1 when this place comes first, 1 when the other does. A place inside an item comes after the item's own path. */
  Compare(other: CParagraphContentPos): number {
    const depth = Math.min(this.Depth, other.Depth);
    for (let level = 0; level < depth; level++) {
      const difference = this.Data[level]! - other.Data[level]!;
      if (difference) return Math.sign(difference);
    }
    return Math.sign(this.Depth - other.Depth);
  }

  IsEqual(other: CParagraphContentPos): boolean {
    return this.Compare(other) === 0;
  }

  /** Whether the item that this path leads to holds the other place. */
  IsPartOf(other: CParagraphContentPos): boolean {
    if (this.Depth > other.Depth) return false;
    for (let level = 0; level < this.Depth; level++) if (this.Data[level] !== other.Data[level]) return false;
    return true;
  }
}

/** Where a place lies on the layout: range, line and page of the paragraph. */
export class CParaPos {
  Range: number;
  Line: number;
  Page: number;
  Pos: number;

  constructor(range: number, line: number, page: number, pos: number) {
    this.Range = range;
    this.Line = line;
    this.Page = page;
    this.Pos = pos;
  }
}
