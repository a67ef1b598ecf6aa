import type { CTable } from '../../word/table/CTable.ts';

/** The grid of one page of a table, for the ruler and the table tracks. Lengths are millimetres. */
export class CTableMarkup {
  Table: CTable | null;
  Internal = { RowIndex: 0, CellIndex: 0, PageNum: 0 };
  /** The left edge of the grid. */
  X = 0;
  Cols: number[] = [];
  Margins: { Left: number; Right: number }[] = [];
  Rows: { Y: number; H: number }[] = [];
  CurCol = 0;
  CurRow = 0;
  TransformX = 0;
  TransformY = 0;

  constructor(table: CTable | null = null) {
    this.Table = table;
  }

  CreateDublicate(): CTableMarkup {
    const copy = new CTableMarkup(this.Table);
    copy.Internal = { ...this.Internal };
    copy.X = this.X;
    copy.Cols = [...this.Cols];
    copy.Margins = this.Margins.map((margin) => ({ ...margin }));
    copy.Rows = this.Rows.map((row) => ({ ...row }));
    copy.CurCol = this.CurCol;
    copy.CurRow = this.CurRow;
    copy.TransformX = this.TransformX;
    copy.TransformY = this.TransformY;
    return copy;
  }

  /** Places of the page become those of the table, which a drawing may have moved. */
  CorrectTo(): void {
    this.shift(-this.TransformX, -this.TransformY);
  }
  /** The other way. */
  CorrectFrom(): void {
    this.shift(this.TransformX, this.TransformY);
  }
  private shift(x: number, y: number): void {
    this.X += x;
    for (const row of this.Rows) row.Y += y;
  }
}
