import { Range } from '../../base/Range.ts';
import type { Reading } from '../../dependencies/nodes.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import type { AxisItem, CT_pivotTableDefinition } from '../CT_pivotTableDefinition.ts';
import { c_oKweItemType } from '../cache/itemTypes.ts';
import type { PivotChange } from '../changePivots.ts';
import { labelPaths } from '../layout/findPivotCell.ts';
import { labelColumns } from '../layout/layoutPivot.ts';
import { pivotAt, pivotsOf } from '../pivotsOf.ts';

// A report that is refreshed may get more lines or fewer. Formulas that name its cells then read others.

/** One side of a report: what each line is about, up to the last one. Those above the values, or beside them, come first. */
interface Side {
  readonly heads: number;
  readonly lines: readonly string[];
  readonly lastItem: number;
}

const { Data, Grand } = c_oKweItemType;

function sideOf(heads: number, items: readonly AxisItem[], labelAt: (line: number, level: number) => string): Side {
  const paths = labelPaths(items, labelAt);
  const subjects = items.map(({ t, r, i, x }, line) => {
    const labels = t === Data ? paths[line]! : t === Grand ? [] : paths[line]!.slice(0, r + x.length);
    return JSON.stringify([t, i, labels]);
  });
  const lastItem = heads + items.findLastIndex(({ t }) => t === Data);
  return { heads, lines: [...Array<string>(heads).fill(''), ...subjects], lastItem };
}

function sidesOf(ws: Worksheet, table: CT_pivotTableDefinition): [rows: Side, cols: Side] {
  const { r1, c1 } = table.range!;
  const { firstHeaderRow, firstDataRow, firstDataCol } = table.location;
  const read = (row: number, col: number): string =>
    ws.getCell3(r1 + row, c1 + col).ofFirstCell((cell) => cell.getValue());
  const columns = labelColumns(table);
  return [
    sideOf(firstDataRow, table.rowItems, (line, level) => read(firstDataRow + line, columns[level]!)),
    sideOf(firstDataCol, table.colItems, (line, level) => read(firstHeaderRow + level, firstDataCol + line)),
  ];
}

/** Tells whether something else stands in some of the lines than before. */
function findChanges(before: Side, now: Side): (from: number, to: number) => boolean {
  const counts = [0];
  for (let line = 0; line < Math.max(before.lines.length, now.lines.length); line++)
    counts.push(counts[line]! + Number(before.lines[line] !== now.lines[line]));
  const countUpTo = (line: number): number => counts[Math.min(Math.max(line, 0), counts.length - 1)]!;
  return (from, to) => {
    const sides = [before, now];
    if (sides.every(({ heads, lines }) => from <= heads && to >= lines.length - 1)) return false;
    // A sum of all items misses one that comes behind them.
    const [hadAll, hasAll] = sides.map(({ heads, lastItem }) => from < to && from <= heads && to >= lastItem);
    return hadAll !== hasAll || countUpTo(to + 1) > countUpTo(from);
  };
}

/** Notes what formulas read of reports that are about to change. The function that it answers finds those that read something else then. */
export function noteReaders(changes: readonly PivotChange[]): () => Reading[] {
  const noted = changes.flatMap(({ ws, old }) => {
    const range = old?.table.range;
    if (!range) return [];
    const readers = ws.workbook.dependencyFormulas.readersOf([{ ws, range }]);
    const read = readers.flatMap((node) =>
      node.isWandering || pivotAt(node.ws, node.row, node.col)
        ? []
        : node.readings.flatMap((one) =>
            one.ws === ws && one.range.isIntersect(range) ? { node, cells: one.range } : [],
          ),
    );
    return read.length ? { ws, range, name: old.table.name, sides: sidesOf(ws, old.table), read } : [];
  });
  return () => {
    const moved = noted.flatMap(({ ws, range: { r1, c1 }, name, sides, read }) => {
      const table = pivotsOf(ws).find((pivot) => pivot.table.name === name)?.table;
      // One that had to move has left all that was read.
      const isInPlace = table?.range?.r1 === r1 && table.range.c1 === c1;
      const [rows, cols] = isInPlace ? sidesOf(ws, table).map((side, at) => findChanges(sides[at]!, side)) : [];
      const isOther = ({ r1: top, r2: bottom, c1: left, c2: right }: Range): boolean =>
        !rows || !cols || rows(top - r1, bottom - r1) || cols(left - c1, right - c1);
      return read.flatMap(({ node, cells }) => (isOther(cells) ? node : []));
    });
    return Array.from(new Set(moved), ({ ws, row, col }) => ({ ws, range: new Range(col, row, col, row) }));
  };
}
