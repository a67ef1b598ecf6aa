import { columnName } from '../../common/base/columnNames.ts';
import { resetIds, setHistory } from '../../common/base/globals.ts';
import type { Range } from '../base/Range.ts';
import { BinaryFileReader } from '../binary/BinaryFileReader.ts';
import { BinaryFileWriter } from '../binary/BinaryFileWriter.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import { resetDefaultFormat } from '../styles/defaultFormat.ts';
import { g_StyleCache } from '../styles/StyleCache.ts';
import { Workbook } from '../workbook/Workbook.ts';

// For tests: workbooks from short texts, and what is in them as text again.

/** A workbook with a history and one sheet, whose cells are set as if typed. */
export function makeWorkbook(cells: Readonly<Record<string, string>> = {}): {
  workbook: Workbook;
  ws: Worksheet;
  history: SpreadsheetHistory;
} {
  setHistory(null);
  resetIds();
  g_StyleCache.Clear();
  resetDefaultFormat(null);
  const workbook = new Workbook();
  const ws = workbook.createWorksheet();
  for (const [name, text] of Object.entries(cells)) ws.getRange2(name)!._foreach((cell) => cell.setValue(text));
  const history = new SpreadsheetHistory(workbook);
  setHistory(history);
  return { workbook, ws, history };
}

/** A sheet with rows of entries, as if typed: "Name,Age;Ann,30". */
export function makeList(rows: string): Worksheet {
  const cells = rows
    .split(';')
    .flatMap((row, at) =>
      row.split(',').flatMap((text, col) => (text ? [[columnName(col) + (at + 1), text] as const] : [])),
    );
  return makeWorkbook(Object.fromEntries(cells)).ws;
}

/** What a format looks like. */
function looksOf(xfs: CellXfs | null): string[] {
  const { font, fill, border, num } = xfs ?? {};
  const looks = [
    font?.b && 'bold',
    font?.i && 'italic',
    fill?.bg() && `on ${fill.bg()!.rgb.toString(16)}`,
    border?.notEmpty() && `t${border.t?.s}r${border.r?.s}b${border.b?.s}l${border.l?.s}`,
    num && num.getFormat() !== 'General' && num.getFormat(),
  ];
  return looks.filter((look) => typeof look === 'string');
}

/** Cells of a block that have none of their own, but a look from their row or column. */
export function dumpInherited(ws: Worksheet, block: Range): string[] {
  const lines: string[] = [];
  ws.forEachInherited(block, (row, col, xfs) => {
    lines.push([ws.getCell3(row, col).getName(), '', ...looksOf(xfs)].join(' '));
  });
  return lines;
}

/** A sheet's cells, formats, rows, columns and merged ranges, one to a line. */
export function dumpSheet(ws: Worksheet): string[] {
  const lines: string[] = [];
  for (const [index, col] of ws.aCols.entries())
    if (col && (col.width !== null || col.getHidden()))
      lines.push(`col ${index}: ${col.width ?? ''}${col.getHidden() ? ' hidden' : ''}`);
  ws.getWholeRange()._foreachNoEmpty(null, (row) => {
    const { h, index } = row;
    if (h !== null || row.getHidden()) lines.push(`row ${index}: ${h ?? ''}${row.getHidden() ? ' hidden' : ''}`);
  });
  ws._forEachCell((cell) => {
    const link = ws.hyperlinkManager.getByCell(cell.nRow, cell.nCol)?.data;
    const marks = [
      link && `-> ${link.Hyperlink}`,
      cell.formulaParsed && `=${cell.getFormula()}`,
      ...looksOf(cell.xfs),
      cell.multiText?.map(({ text, format }) => `[${text}${format?.b ? '*' : ''}]`).join(''),
    ];
    lines.push([cell.getName(), cell.getValue(), ...marks.filter(Boolean)].join(' '));
  });
  for (const { bbox } of ws.mergeManager.getAll()) lines.push(`merged ${bbox.getName()}`);
  return lines;
}

/** The workbook after it was written and read again. */
export function reopen(workbook: Workbook): Workbook {
  const copy = new Workbook();
  if (!new BinaryFileReader().Read(new BinaryFileWriter(workbook).Write(), copy)) throw new Error('no binary');
  return copy;
}
