import type { SectPr } from '../../word/sections/SectPr.ts';

/** The columns of a section on one page, for the ruler. Lengths are millimetres. */
export class CColumnsMarkup {
  SectPr: SectPr | null = null;
  PageIndex = 0;
  /** The edges of the text. */
  X = 0;
  R = 0;
  EqualWidth = true;
  Num = 1;
  Space = 0;
  /** The columns that have widths of their own. */
  Cols: { W: number; Space: number }[] = [];
  CurCol = 0;

  UpdateFromSectPr(section: SectPr, page: number): void {
    const { Left, Right } = section.GetContentFrame(page);
    const { Columns } = section;
    this.SectPr = section;
    this.PageIndex = page;
    this.X = Left;
    this.R = Right;
    this.EqualWidth = Columns.EqualWidth;
    this.Num = section.GetColumnCount();
    this.Space = section.GetColumnSpace(0);
    this.Cols = Columns.EqualWidth ? [] : Columns.Cols.map(({ W, Space }) => ({ W, Space }));
  }

  SetCurCol(column: number): void {
    this.CurCol = Math.min(Math.max(0, column), this.Num - 1);
  }

  getColumns(): { from: number; to: number }[] {
    const { X, R, Num, Space, Cols } = this;
    if (this.EqualWidth) {
      const width = (R - X - Space * (Num - 1)) / Num;
      return Array.from({ length: Num }, (_, index) => {
        const from = X + (width + Space) * index;
        return { from, to: from + width };
      });
    }
    let from = X;
    return Cols.map(({ W, Space: gap }) => {
      const column = { from, to: from + W };
      from += W + gap;
      return column;
    });
  }

  /** Moves the edge of a column beside a gap: the lines are counted from the right edge of the first column on. */
  moveLine(line: number, asked: number, leastWidth: number): void {
    const columns = this.getColumns();
    const index = line >> 1;
    const [before, after] = [columns[index], columns[index + 1]];
    if (!before || !after) return;
    const isRightEdge = line % 2 === 0;
    const [least, most] = isRightEdge ? [before.from + leastWidth, after.from] : [before.to, after.to - leastWidth];
    const place = Math.max(least, Math.min(most, asked));
    const { X, R, Num, Cols } = this;
    if (this.EqualWidth) {
      // All gaps change alike; the edge comes to stand where it was put.
      const share = ((index + 1) * (R - X)) / Num;
      const space = isRightEdge
        ? ((share - (place - X)) * Num) / (Num - index - 1)
        : ((place - X - share) * Num) / (index + 1);
      const widest = (R - X - leastWidth * Num) / (Num - 1);
      this.Space = Math.max(0, Math.min(widest, space));
      return;
    }
    const shift = place - (isRightEdge ? before.to : after.from);
    Cols[index]!.Space += isRightEdge ? -shift : shift;
    if (isRightEdge) Cols[index]!.W += shift;
    else Cols[index + 1]!.W -= shift;
  }

  /** Moves the left edge of the text, or the right one. */
  moveEdge(isLeft: boolean, place: number): void {
    const column = isLeft ? this.Cols[0] : this.Cols.at(-1);
    const shift = isLeft ? this.X - place : place - this.R;
    if (isLeft) this.X = place;
    else this.R = place;
    if (column && !this.EqualWidth) column.W += shift;
  }
}
