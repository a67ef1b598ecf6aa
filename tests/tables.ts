import { tblwidth_Mm, vmerge_Continue } from '#pravik/common/base/codes/textFormatting.ts';
import { CTableMeasurement } from '#pravik/common/formatting/table/CTableMeasurement.ts';
import type { BlockContainer } from '#pravik/word/document/documentServices.ts';
import { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import { CTable } from '#pravik/word/table/CTable.ts';
import { CTableRow } from '#pravik/word/table/CTableRow.ts';
import type { CTableCell } from '#pravik/word/table/cell/CTableCell.ts';

// Tables, built by short functions: `table([40, 40], [['name', 'amount'], ['apples', '^']])`.

/** The text of a cell, with a paragraph for each line; `^` goes on the cell above. */
export type CellText = string | readonly [text: string, change: (cell: CTableCell) => void];

/** A cell over several columns. */
export const wide = (text: string, span: number): CellText => [text, (cell) => cell.SetGridSpan(span)];

function fill(cell: CTableCell, given: CellText): void {
  const [text, change] = typeof given === 'string' ? [given] : given;
  if (text === '^') cell.SetVMerge(vmerge_Continue);
  else {
    cell.Content.Internal_Content_RemoveAll();
    for (const [index, line] of text.split('\n').entries()) {
      const paragraph = new Paragraph(cell.Content, cell.Content.bPresentation);
      if (line) {
        const run = paragraph.createRun();
        run.AddText(line);
        paragraph.AddToContent(0, run);
      }
      cell.Content.Internal_Content_Add(index, paragraph, false);
    }
  }
  change?.(cell);
}

/** A table on columns of these widths; each cell prefers the width of the columns that it covers. */
export const table =
  (widths: readonly number[], rows: readonly (readonly CellText[])[], change?: (table: CTable) => void) =>
  (parent: BlockContainer): CTable => {
    const made = new CTable(null, parent, true, 0, 0, widths);
    for (const [index, cells] of rows.entries()) {
      const row = made.private_AddRow(index, 0, true, new CTableRow(made, cells.length));
      let column = 0;
      for (const [at, text] of cells.entries()) {
        const cell = row.Content[at]!;
        fill(cell, text);
        const end = column + cell.GetGridSpan();
        const width = widths.slice(column, end).reduce((sum, one) => sum + one, 0);
        if (width > 0) cell.SetW(new CTableMeasurement(tblwidth_Mm, width));
        column = end;
      }
    }
    change?.(made);
    return made;
  };

/** What stands on each page of a table: its rows with their heights, `+` where the last one goes on. */
export function rowsOf(table: CTable): string[] {
  return table.Pages.map((page, index) => {
    if (table.IsEmptyPage(index)) return '-';
    const header = table.HeaderInfo.Pages[index];
    const repeated = header?.Draw ? `${header.Rows.length} repeated, ` : '';
    const heights = table.RowsInfo.slice(page.FirstRow, page.LastRow + 1).map(({ H }) => (H[index] ?? 0).toFixed(1));
    return `${repeated}${page.FirstRow}: ${heights.join(' ')}${page.LastRowSplit ? '+' : ''}`;
  });
}

/** The rows of a table with their texts: `|` parts cells, `^` goes on the cell above, `*2` is a cell over two columns. */
export function textsOf(table: CTable): string[] {
  return table.Content.map((row) => {
    const cells = row.Content.map((cell) => {
      const text = cell.IsMergedCell()
        ? '^'
        : cell.Content.GetText({ ParaSeparator: '/' })
            .replaceAll(/\s+$|\/$/g, '')
            .trim();
      const span = cell.GetGridSpan();
      return span > 1 ? `${text}*${span}` : text;
    });
    return `${'.'.repeat(row.columnsBefore)}${cells.join('|')}${'.'.repeat(row.columnsAfter)}`;
  });
}
