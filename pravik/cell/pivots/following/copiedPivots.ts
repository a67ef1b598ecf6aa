import { Range } from '../../base/Range.ts';
import type { PivotRecord } from '../../binary/pivotItems.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import type { Workbook } from '../../workbook/Workbook.ts';
import { setPivots } from '../changePivots.ts';
import { cacheOf, pivotsOf } from '../pivotsOf.ts';

export type PastePivots = (target: Worksheet, rows: number, cols: number) => void;

const fieldsOf = (workbook: Workbook, pivot: PivotRecord): string =>
  JSON.stringify(cacheOf(workbook, pivot)?.fields.map(({ name }) => name) ?? null);

/**
 * The pivot tables that lie wholly in copied cells. They can be pasted into their own workbook, which has what they are made
 * from, as long as that has the same fields: the answer puts them as many rows and columns from where they were.
 */
export function copiedPivots(sheet: Worksheet, cells: Range): PastePivots | null {
  const { workbook } = sheet;
  const copied = pivotsOf(sheet).filter(({ ranges }) => ranges.every((range) => cells.containsRange(range)));
  if (copied.length === 0) return null;
  const fields = copied.map((pivot) => fieldsOf(workbook, pivot));
  return (target, rows, cols) => {
    if (target.workbook !== workbook) return;
    const all = [...pivotsOf(target)];
    for (const [at, pivot] of copied.entries()) {
      if (fieldsOf(workbook, pivot) !== fields[at]) continue;
      const table = pivot.copy();
      const { r1, c1, r2, c2 } = table.range!;
      table.location.ref = new Range(c1 + cols, r1 + rows, c2 + cols, r2 + rows).getName();
      const taken = new Set(all.map((one) => one.table.name.toLowerCase()));
      const { name } = table;
      for (let number = 2; taken.has(table.name.toLowerCase()); number++) table.options.name = `${name} ${number}`;
      all.push(pivot.with(table));
    }
    if (all.length > pivotsOf(target).length) setPivots(target, all);
  };
}
