import { Range } from '../base/Range.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { Failure, fail, Reference } from './values.ts';

const part = /\[((?:'.|[^\]'])*)\]|@\[?((?:'.|[^\]'])*)\]?/g;
const plain = (name: string): string => name.replace(/'(.)/g, '$1').trim().toLowerCase();

/** The cells of a table that brackets behind its name stand for; null for a name that no table has. */
export function tableRange(workbook: Workbook, name: string, parts: string, row: number): Reference | null {
  const table = workbook.getTableByName(name);
  const ws = workbook.aWorksheets.find((sheet) => table && sheet.TableParts.includes(table));
  const all = table?.Ref;
  if (!table || !ws || !all) return null;
  const data = table.getRangeWithoutHeaderFooter() ?? all;
  const names = /^[[@]/.test(parts.trim())
    ? [...parts.matchAll(part)].map(([text, inner, own]) => (own === undefined ? inner! : text))
    : parts
      ? [parts]
      : [];
  const columns: number[] = [];
  // Headers, data and totals can be named together.
  let rows: Range | null = null;
  const add = (r1: number, r2: number): void => {
    const named = new Range(all.c1, r1, all.c2, r2);
    rows = rows?.union(named) ?? named;
  };
  for (const text of names) {
    const key = plain(text.replace(/^@\[?/, '').replace(/\]$/, ''));
    if (text.startsWith('@') || key === '#this row') data.containsRow(row) ? add(row, row) : fail('value');
    if (key === '#all') add(all.r1, all.r2);
    else if (key === '#data') add(data.r1, data.r2);
    else if (key === '#headers') table.isHeaderRow() ? add(all.r1, all.r1) : fail('ref');
    else if (key === '#totals') table.isTotalsRow() ? add(all.r2, all.r2) : fail('ref');
    else if (key && !key.startsWith('#')) {
      const index = table.TableColumns.findIndex((column) => (column.Name ?? '').toLowerCase() === key);
      if (index < 0) return fail('ref');
      columns.push(all.c1 + index);
    }
  }
  const [c1, c2] = columns.length ? [Math.min(...columns), Math.max(...columns)] : [all.c1, all.c2];
  const { r1, r2 } = rows ?? data;
  return new Reference(ws, new Range(c1, r1, c2, r2));
}

/** The same, or null where the table has no such cells. */
export function tableCells(...what: Parameters<typeof tableRange>): Reference | null {
  try {
    return tableRange(...what);
  } catch (error) {
    if (error instanceof Failure) return null;
    throw error;
  }
}
