import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import type { CTable } from './CTable.ts';
import type { CTablePage } from './tableRecords.ts';

const near = 1e-4;
const isNear = (first: number, second: number): boolean => Math.abs(first - second) < near;

/** What can change in a table. The signs that end paragraphs have a parent in place of a position. */
interface Changed {
  GetDocumentPositionFromObject?(): DocumentPosition;
  readonly Parent?: Changed | null;
}

const pathOf = (changed: Changed | null | undefined): DocumentPosition =>
  changed?.GetDocumentPositionFromObject?.() ?? (changed?.Parent ? pathOf(changed.Parent) : []);

/**
 * A table over several pages as it was when a layout began. The layout ends at the first row that comes to stand where it
 * stood, with nothing behind it that could be otherwise.
 */
export class KeptTable {
  private readonly pages: readonly CTablePage[];
  private readonly rows: CTable['RowsInfo'];
  private readonly bottoms: CTable['TableRowsBottom'];
  private readonly edges: CTable['TableRowsBottom'][number];
  private readonly header: CTable['HeaderInfo'];
  private readonly grid: readonly number[];
  private readonly page: number;
  private readonly column: number;
  private lastChanged = -1;
  /** The last row that this layout has tried to place. */
  private lastReached = -1;

  constructor(
    private readonly table: CTable,
    changes: readonly CChangesBase[],
  ) {
    const { Pages, RowsInfo, TableRowsBottom, HeaderInfo, TableSumGrid, PageNum, ColumnNum } = table;
    this.pages = [...Pages];
    this.rows = [...RowsInfo];
    this.bottoms = [...TableRowsBottom];
    this.edges = { ...TableRowsBottom[-1] };
    this.header = { ...HeaderInfo, Pages: { ...HeaderInfo.Pages } };
    this.grid = [...TableSumGrid];
    this.page = PageNum;
    this.column = ColumnNum;
    for (const change of changes) {
      const [top, row] = pathOf(change.GetClass() as Changed);
      if (row?.Class === table) this.lastChanged = Math.max(this.lastChanged, row.Position);
      else if (!top || (change.GetClass() as unknown) === table) this.lastChanged = Infinity;
    }
  }

  /** A row is laid out here, perhaps only to find that it must go to the next page. */
  reach(row: number): void {
    this.lastReached = Math.max(this.lastReached, row);
  }

  /** Neighbours share the borders between them. */
  isAsBefore(page: number, row: number, y: number): boolean {
    const { table, header } = this;
    const { Pages, HeaderInfo, TableSumGrid, PageNum, ColumnNum } = table;
    const info = this.rows[row];
    const old = this.pages[page];
    if (
      row <= this.lastReached ||
      row <= this.lastChanged + 1 ||
      !info ||
      !old ||
      info.StartPage !== page ||
      !isNear(info.Y[page] ?? -1, y)
    )
      return false;
    const now = Pages[page]!;
    const isSameFrame =
      old.FirstRow < row &&
      isNear(old.X, now.X) &&
      isNear(old.Y, now.Y) &&
      isNear(old.YLimit, now.YLimit) &&
      old.FootnotesH === now.FootnotesH;
    return (
      isSameFrame &&
      PageNum === this.page &&
      ColumnNum === this.column &&
      HeaderInfo.Count === header.Count &&
      (HeaderInfo.Count === 0 || HeaderInfo.PageIndex === header.PageIndex) &&
      TableSumGrid.length === this.grid.length &&
      TableSumGrid.every((edge, index) => isNear(edge, this.grid[index]!))
    );
  }

  /** From a row on, the table is what it was. */
  putBack(page: number, row: number): void {
    const { table, pages } = this;
    const now = table.Pages[page]!;
    const { FirstRow, MaxTopBorder } = now;
    Object.assign(now, pages[page], { FirstRow, MaxTopBorder });
    table.Pages.push(...pages.slice(page + 1));
    table.RowsInfo.splice(row, Infinity, ...this.rows.slice(row));
    table.TableRowsBottom.splice(row, Infinity, ...this.bottoms.slice(row));
    for (let later = page + 1; later < pages.length; later++) {
      table.TableRowsBottom[-1]![later] = this.edges[later]!;
      table.HeaderInfo.Pages[later] = this.header.Pages[later]!;
    }
    table.HeaderInfo.PageIndex = this.header.PageIndex;
  }
}
