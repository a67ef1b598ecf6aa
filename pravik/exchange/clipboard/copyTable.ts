/*
 * Turns one table into a `table` element with a `tr` for each row, and hangs it into the element
 * given. A row is walked with a running grid column, from which come the widths of its cells and
 * the empty cells that fill it up on both sides. What stands in a cell is left to the `copyBlocks`
 * handed in, so that tables in cells come back here by way of the caller.
 */
import { vertalignjc_Bottom, vertalignjc_Center } from '../../common/base/codes/textFormatting.ts';
import { g_dKoef_mm_to_pt } from '../../common/base/units.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import type { BlockElement } from '../../word/document/documentServices.ts';
import type { CTable } from '../../word/table/CTable.ts';
import type { CTableCell } from '../../word/table/cell/CTableCell.ts';
import { CopyElement } from './CopyElement.ts';
import { _BordersToStyle, _MarginToStyle, RGBToCSS, type ThemeColors } from './html/styleText.ts';

const aligned: Readonly<Record<number, string | undefined>> = {
  [vertalignjc_Center]: 'middle',
  [vertalignjc_Bottom]: 'bottom',
};

/** Pages name the sides as they are seen, and tables from right to left as they are read. */
function sidesOf<Side>(sides: { Left?: Side; Right?: Side; Top?: Side; Bottom?: Side }, isMirrored: boolean) {
  // Only left and right change places; a side that is missing stays missing on the other side.
  return isMirrored ? { ...sides, Left: sides.Right, Right: sides.Left } : sides;
}

/**
 * Widths come in millimetres and go out in points with two decimals: 10 mm become 28.35pt.
 */
function cellStyle(cell: CTableCell, width: number, { theme, colorMap }: ThemeColors): string {
  const isMirrored = cell.GetTable()?.isMirrored() ?? false;
  const shade = cell.Get_Shd()?.GetSimpleColor(theme, colorMap);
  return [
    `box-sizing:border-box;width:${Math.round(width * g_dKoef_mm_to_pt * 100) / 100}pt;`,
    shade && !shade.Auto ? `background-color:${RGBToCSS(shade)};` : '',
    `vertical-align:${aligned[cell.Get_VAlign()] ?? 'top'};`,
    _BordersToStyle(sidesOf(cell.Get_Borders(), isMirrored)),
    _MarginToStyle(sidesOf(cell.GetMargins(), isMirrored), 'padding'),
  ].join('');
}

/** The table without the rows that tracked changes have removed. */
const withoutRemovedRows = (table: CTable): CTable =>
  table.rowsOfCopy().length < table.Content.length
    ? ExecuteNoHistory(() => table.Copy(table.Parent, { WithNumbers: true }), null, [])
    : table;

/** Writes a table as HTML; the text of its cells is written by `copyBlocks`. */
export function copyTable(
  given: CTable,
  into: CopyElement,
  colors: ThemeColors,
  copyBlocks: (blocks: readonly BlockElement[], into: CopyElement) => void,
): void {
  const table = withoutRemovedRows(given);
  const element = into.addChild(
    new CopyElement('table', {
      border: '0',
      cellspacing: '0',
      cellpadding: '0',
      dir: table.isMirrored() ? 'rtl' : undefined,
      style: 'border-collapse:collapse;border:none',
    }),
  );
  const grid = table.TableGridCalc.length ? table.TableGridCalc : table.TableGrid;
  // The widest row counts: one column before it and cells spanning 2 and 1 make 4. The 0 at the
  // end keeps a table without rows from giving -Infinity.
  const columns = Math.max(...table.Content.map((row) => row.GetBefore().Grid + spanOf(row.Content)), 0);
  for (const row of table.Content) {
    const line = element.addChild(new CopyElement('tr'));
    const gap = (count: number): void => {
      if (count > 0) line.addChild(new CopyElement('td', { colspan: String(count), style: 'border:none' }));
    };
    let column = row.GetBefore().Grid;
    gap(column);
    for (const cell of row.Content) {
      const span = cell.GetGridSpan();
      // A cell merged into the one above gets no `td`, since the `rowspan` up there covers its
      // place. Its columns are still counted below, or the cells behind it would take their widths
      // from the wrong part of the grid.
      if (!cell.IsMergedCell()) {
        const width = grid.slice(column, column + span).reduce((sum, one) => sum + one, 0);
        const rows = table.GetVMergeCount(cell.Index, row.Index);
        const one = line.addChild(
          new CopyElement('td', {
            colspan: span > 1 ? String(span) : undefined,
            rowspan: rows > 1 ? String(rows) : undefined,
            style: cellStyle(cell, width, colors),
          }),
        );
        copyBlocks(cell.Content.Content, one);
      }
      column += span;
    }
    // A row that ends at column 3 of 4 gets one cell without borders here.
    gap(columns - column);
  }
}

const spanOf = (cells: readonly CTableCell[]): number => cells.reduce((sum, cell) => sum + cell.GetGridSpan(), 0);
