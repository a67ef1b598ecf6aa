import type { Workbook } from '../workbook/Workbook.ts';

/** Tables of a file that go back into it as they came, by their numbers. */
const tables = new WeakMap<Workbook, Map<number, Uint8Array>>();

export function keepTable(workbook: Workbook, table: number, bytes: Uint8Array): void {
  let kept = tables.get(workbook);
  if (!kept) {
    kept = new Map();
    tables.set(workbook, kept);
  }
  kept.set(table, bytes);
}

export const keptTablesOf = (workbook: Workbook): ReadonlyMap<number, Uint8Array> => tables.get(workbook) ?? new Map();
