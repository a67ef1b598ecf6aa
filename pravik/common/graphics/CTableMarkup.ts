/** The grid of one page of a table, for the ruler and the table tracks. Lengths are millimetres. */
export class CTableMarkup {
  Table: object | null;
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

  constructor(table: object | null = null) {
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
    return copy;
  }
}
