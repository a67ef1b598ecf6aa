import { Range } from '../base/Range.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { Failure, fail, Reference } from './values.ts';

const part = /\[((?:'.|[^\]'])*)\]|@\[?((?:'.|[^\]'])*)\]?/g;
const plain = (name: string): string => name.replace(/'(.)/g, '$1').toLowerCase();

/** What brackets name: kinds of rows, with their sign before them, and columns, all in small letters. */
interface Named {
  readonly rows: readonly string[];
  readonly columns: readonly string[];
}
const thisRow = '#this row';

function readParts(parts: string): Named {
  const rows: string[] = [];
  const columns: string[] = [];
  const add = (text: string): void => {
    if (text.trim().startsWith('#')) rows.push(text.trim().toLowerCase());
    else if (text) columns.push(plain(text));
  };
  if (!/^\s*[[@]/.test(parts)) add(parts.trim());
  else
    for (const [, inner, own] of parts.matchAll(part)) {
      if (own !== undefined) rows.push(thisRow);
      add(inner ?? own ?? '');
    }
  return { rows, columns };
}
/** Columns of formulas name the same few parts. */
const readings = new Map<string, Named>();
const mostReadings = 1000;

/** The cells of a table that brackets behind its name stand for; null for a name that no table has. */
export function tableRange(workbook: Workbook, name: string, parts: string, row: number): Reference | null {
  const table = workbook.getTableByName(name);
  const ws = workbook.aWorksheets.find((sheet) => table && sheet.TableParts.includes(table));
  const all = table?.Ref;
  if (!table || !ws || !all) return null;
  const data = table.getRangeWithoutHeaderFooter() ?? all;
  let named = readings.get(parts);
  if (!named) {
    if (readings.size >= mostReadings) readings.clear();
    readings.set(parts, (named = readParts(parts)));
  }
  // Headers, data and totals can be named together.
  let rows: Range | null = null;
  const add = (r1: number, r2: number): void => {
    const next = new Range(all.c1, r1, all.c2, r2);
    rows = rows?.union(next) ?? next;
  };
  for (const kind of named.rows)
    if (kind === thisRow) data.containsRow(row) ? add(row, row) : fail('value');
    else if (kind === '#all') add(all.r1, all.r2);
    else if (kind === '#data') add(data.r1, data.r2);
    else if (kind === '#headers') table.isHeaderRow() ? add(all.r1, all.r1) : fail('ref');
    else if (kind === '#totals') table.isTotalsRow() ? add(all.r2, all.r2) : fail('ref');
  let [c1, c2] = named.columns.length ? [all.c2, all.c1] : [all.c1, all.c2];
  for (const name of named.columns) {
    const index = table.TableColumns.findIndex((column) => column._lowerCaseName === name);
    if (index < 0) return fail('ref');
    c1 = Math.min(c1, all.c1 + index);
    c2 = Math.max(c2, all.c1 + index);
  }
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
