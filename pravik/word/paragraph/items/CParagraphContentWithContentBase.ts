import { CParagraphContentBase, type SavedItemLayout } from './CParagraphContentBase.ts';

interface PartWithLayout {
  SaveRecalculateObject(): unknown;
  LoadRecalculateObject(state: unknown): void;
}

/**
 * An item with content that layout spreads over lines, and over the ranges of lines that drawings divide.
 *
 * `Lines` records which part lies where, in one array of numbers, for a document has as many of them as it has runs:
 * first the number of lines, then for each line the place of its first range behind these offsets, then a start and an
 * end for every range. A run's ranges hold the elements from the start up to the end; those of other items hold the
 * items from the start to the end.
 */
export abstract class CParagraphContentWithContentBase extends CParagraphContentBase {
  Lines: number[] = [0];
  /** What the item holds: elements of a run, or items. */
  abstract readonly Content?: readonly PartWithLayout[];

  override hasContent(): boolean {
    return true;
  }

  protected_GetLinesCount(): number {
    return this.Lines[0]!;
  }

  protected_GetRangesCount(line: number): number {
    const { Lines } = this;
    const count = Lines[0]!;
    const end = line === count - 1 ? Lines.length - count - 1 : Lines[line + 2]!;
    return (end - Lines[line + 1]!) / 2;
  }

  /** The slot of a range's start. */
  protected_GetRangeOffset(line: number, range: number): number {
    return 1 + this.Lines[0]! + this.Lines[line + 1]! + range * 2;
  }

  protected_GetRangeStartPos(line: number, range: number): number {
    return this.Lines[this.protected_GetRangeOffset(line, range)]!;
  }

  protected_GetRangeEndPos(line: number, range: number): number {
    return this.Lines[this.protected_GetRangeOffset(line, range) + 1]!;
  }

  protected_FillRange(line: number, range: number, start: number, end: number): void {
    const offset = this.protected_GetRangeOffset(line, range);
    this.Lines[offset] = start;
    this.Lines[offset + 1] = end;
  }

  protected_FillRangeEndPos(line: number, range: number, end: number): void {
    this.Lines[this.protected_GetRangeOffset(line, range) + 1] = end;
  }

  /** Opens a range behind all others, drops what was laid out from there on, and gives where it starts. */
  protected_AddRange(line: number, range: number): number {
    // Most items stand on one line.
    if (line === 0 && range === 0) {
      this.Lines = [1, 0, 0, 0];
      return 0;
    }
    const { Lines } = this;
    const known = Lines[0]!;
    if (known > line) {
      if (range === 0) {
        const offset = this.protected_GetRangeOffset(line, 0);
        Lines.splice(offset);
        Lines.splice(line + 1, known - line);
        Lines[0] = line;
      } else {
        Lines.splice(this.protected_GetRangeOffset(line, range));
        Lines.splice(line + 2, known - line - 1);
        Lines[0] = line + 1;
      }
    }
    if (range === 0 && Lines[0] !== line + 1) {
      const slots = Lines.length - 1 - Lines[0]!;
      Lines.splice(line + 1, 0, slots);
      Lines[0] = line + 1;
    }
    const start = Lines.at(-1)!;
    const offset = this.protected_GetRangeOffset(line, range);
    Lines[offset] = 0;
    Lines[offset + 1] = 0;
    return start;
  }

  /** The item's own line of a line of the paragraph. */
  protected ownLine(line: number): number {
    return line - this.StartLine;
  }

  protected ownRange(line: number, range: number): number {
    return line === this.StartLine ? range - this.StartRange : range;
  }

  /** Start and end of a range of the paragraph; an empty part of it where the item has none. */
  getRangePos(line: number, range: number): [start: number, end: number] {
    const own = this.ownLine(line);
    const ownRange = this.ownRange(line, range);
    const isHere =
      this.StartLine >= 0 &&
      own >= 0 &&
      own < this.protected_GetLinesCount() &&
      ownRange >= 0 &&
      ownRange < this.protected_GetRangesCount(own);
    if (!isHere) return [0, this.emptyEnd];
    const offset = this.protected_GetRangeOffset(own, ownRange);
    return [this.Lines[offset]!, this.Lines[offset + 1]!];
  }

  /** The end of a range that starts at 0 and holds nothing. */
  protected abstract readonly emptyEnd: number;

  override Recalculate_Reset(startRange: number, startLine: number): void {
    super.Recalculate_Reset(startRange, startLine);
    this.Lines = [0];
  }

  override SaveRecalculateObject(): SavedItemLayout {
    const Content = this.Content?.map((part) => part.SaveRecalculateObject()) ?? [];
    return { ...super.SaveRecalculateObject(), Lines: [...this.Lines], Content };
  }

  override LoadRecalculateObject(saved: SavedItemLayout): void {
    super.LoadRecalculateObject(saved);
    if (saved.Lines) this.Lines = [...saved.Lines];
    // What was typed since has no layout there.
    this.Content?.forEach((part, index) => {
      const state = saved.Content?.[index];
      if (state) part.LoadRecalculateObject(state);
    });
  }
}
