import type { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { CDocumentBounds } from '../document/layout/CDocumentBounds.ts';
import type { CTableRow } from './CTableRow.ts';

/** A length for each page of a table. */
export type ByPage = Record<number, number>;

/** What a table takes of one page. */
export class CTablePage {
  X_origin: number;
  /** The places of the cells count from here. */
  X: number;
  Y: number;
  XLimit: number;
  YLimit: number;
  Bounds: CDocumentBounds;
  /** The widest border above the first row. */
  MaxTopBorder: number;
  FirstRow: number;
  /** Below `FirstRow` on an empty page. */
  LastRow: number;
  Height = 0;
  /** The last row goes on on the next page. */
  LastRowSplit = false;
  FootnotesH = 0;
  MaxBotBorder = 0;
  BotBorders: CDocumentBorder[] = [];

  constructor(x: number, y: number, xLimit: number, yLimit: number, firstRow: number, maxTopBorder: number) {
    this.X_origin = x;
    this.X = x;
    this.Y = y;
    this.XLimit = xLimit;
    this.YLimit = yLimit;
    this.Bounds = new CDocumentBounds(x, y, xLimit, y);
    this.MaxTopBorder = maxTopBorder;
    this.FirstRow = firstRow;
    this.LastRow = firstRow;
  }

  Shift(dx: number, dy: number): void {
    this.X_origin += dx;
    this.X += dx;
    this.XLimit += dx;
    this.Y += dy;
    this.YLimit += dy;
    this.Bounds.Shift(dx, dy);
  }
}

/** Where a row stands. */
export class CTableRowsInfo {
  Y: ByPage = {};
  H: ByPage = {};
  /** From the top of the row to the margins of its cells: spacing and border. */
  TopDy: ByPage = {};
  X0 = 0;
  X1 = 0;
  StartPage = 0;
  /** False when the row has begun on `StartPage`, but nothing of it could stay there. */
  FirstPage = true;

  /** The row is laid out again from a page on. */
  ForgetFrom(page: number): void {
    for (const lengths of [this.Y, this.H, this.TopDy])
      for (const known of Object.keys(lengths)) if (Number(known) >= page) delete lengths[Number(known)];
  }
}

/** The copy of a header row on one page. */
export interface HeaderRowInfo {
  Y: number;
  H: number;
  TopDy: number;
  TableRowsBottom: number;
}

/** The header rows that are repeated on one page. */
export interface HeaderPage {
  Draw: boolean;
  Rows: CTableRow[];
  RowsInfo: HeaderRowInfo[];
}

export interface HeaderInfo {
  /** How many rows are repeated. */
  Count: number;
  H: number;
  /** The page of the header rows themselves; −1 when no page repeats them. */
  PageIndex: number;
  HeaderRecalculate: boolean;
  Pages: Record<number, HeaderPage>;
}

export const newHeaderInfo = (): HeaderInfo => ({
  Count: 0,
  H: 0,
  PageIndex: 0,
  HeaderRecalculate: false,
  Pages: {},
});

/** What a table must compute anew at its next layout. */
export class CTableRecalcInfo {
  TableGrid = true;
  TableBorders = true;

  RecalcBorders(): void {
    this.TableBorders = true;
  }

  Reset(isAll: boolean): void {
    this.TableGrid = isAll;
    this.TableBorders = isAll;
  }
}

/** The places of a cell in its row, in millimetres from the `X` of the table's page. */
export interface CellInfo {
  StartGridCol: number;
  X_grid_start: number;
  X_grid_end: number;
  X_cell_start: number;
  X_cell_end: number;
  X_content_start: number;
  X_content_end: number;
}

export const newCellInfo = (): CellInfo => ({
  StartGridCol: 0,
  X_grid_start: 0,
  X_grid_end: 0,
  X_cell_start: 0,
  X_cell_end: 0,
  X_content_start: 0,
  X_content_end: 0,
});

/** A place in a table: the index of a row, and of a cell in it. */
export interface CellPos {
  Row: number;
  Cell: number;
}

/** The place of a floating table: an alignment code, or an offset in millimetres. */
export interface TablePosition {
  RelativeFrom: number;
  Align: boolean;
  Value: number;
}

/** The borders that a cell shows, resolved against its neighbours: one for each column of the grid along an edge. */
export interface CellBorders {
  Top: CDocumentBorder[] | null;
  Left: CDocumentBorder[] | null;
  Right: CDocumentBorder[] | null;
  Bottom: CDocumentBorder[] | null;
  /** The top edge below repeated header rows. */
  TopHeader: CDocumentBorder[] | null;
  /** How many columns at either end of the bottom edge have no cell below them; −1 before the first layout. */
  Bottom_BeforeCount: number;
  Bottom_AfterCount: number;
  /** How far the borders at the sides reach into the cell. */
  MaxLeft: number;
  MaxRight: number;
}

export const newCellBorders = (): CellBorders => ({
  Top: null,
  Left: null,
  Right: null,
  Bottom: null,
  TopHeader: null,
  Bottom_BeforeCount: -1,
  Bottom_AfterCount: -1,
  MaxLeft: 0,
  MaxRight: 0,
});

/** More than any page is high: text that must not break. */
export const endless = 20_000;

/** The frames of a cell and of its text on the page that is laid out or drawn. */
export const newCellFrames = () => ({
  Y: 0,
  CurPage: 0,
  X_start: 0,
  Y_start: 0,
  X_end: 0,
  Y_end: 0,
  X_cell_start: 0,
  X_cell_end: 0,
  Y_cell_start: 0,
  Y_cell_end: 0,
  UseClip: false,
  ClipTop: 0,
  ClipBottom: 0,
  /** How far the vertical alignment has moved the text, by the pages of the cell. */
  Y_VAlign_offset: [] as number[],
});

export type CellFrames = ReturnType<typeof newCellFrames>;
