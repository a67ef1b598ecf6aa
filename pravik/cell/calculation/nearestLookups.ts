import type { Range } from '../base/Range.ts';
import type { Reading } from '../dependencies/nodes.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { readCell } from './cellScalars.ts';
import { cellsOf } from './formatHint.ts';
import { type Node, parseOnce, partsOf } from './parse.ts';
import { compareValues, type Scalar } from './values.ts';

// Formulas that look for the nearest value, such as the next size of a table. They find it only where the values are in order.

/** The argument that asks for the same value, where one can. The cells stand before it, behind what is looked for. */
const asking: Readonly<Record<string, number | null>> = { VLOOKUP: 3, LOOKUP: null, MATCH: 2 };
/** It takes longer to read a formula. */
const mayLookUp = /\b(?:V?LOOKUP|MATCH)\(/i;

/** Values that a formula needs in order. */
interface OrderedCells {
  readonly ws: Worksheet;
  readonly range: Range;
  readonly isDescending: boolean;
}

/** 1 where the values have to rise, −1 where they have to fall, and 0 where a formula looks for the same value or doesn't tell. */
function orderAsked(name: string, args: readonly (Node | null)[]): number {
  const place = asking[name];
  if (place === undefined) return 0;
  if (place === null || args.length <= place) return 1;
  const asked = args[place];
  if (asked?.kind === 'value') return Number(asked.value) > 0 ? 1 : 0;
  return name === 'MATCH' && asked?.kind === 'sign' && asked.sign === '-' ? -1 : 0;
}

function orderedCells(formula: string, own: Worksheet): OrderedCells[] {
  const found: OrderedCells[] = [];
  const collect = (node: Node | null): void => {
    if (!node) return;
    const order = node.kind === 'call' ? orderAsked(node.name, node.args) : 0;
    // Who looks for a number beyond all others wants the last one, in whatever order.
    if (order && node.kind === 'call' && node.args[0]?.kind !== 'value') {
      const cells = cellsOf(node.args[1], own);
      if (cells?.ws) found.push({ ws: cells.ws, range: cells.range, isDescending: order < 0 });
    }
    for (const part of partsOf(node)) collect(part);
  };
  collect(parseOnce(formula));
  return found;
}

/** Whether the first column is in order. Numbers and texts, such as the name of the column, are no matter to each other. */
function isInOrder({ ws, range: { r1, c1, r2 }, isDescending }: OrderedCells): boolean {
  const last = new Map<string, Scalar>();
  let isSorted = true;
  ws.getRange3(r1, c1, r2, c1)._foreachNoEmpty(({ nRow, nCol }) => {
    const value = readCell(ws, nRow, nCol);
    if (typeof value !== 'number' && typeof value !== 'string') return undefined;
    const order = compareValues(last.get(typeof value) ?? value, value);
    last.set(typeof value, value);
    isSorted = isDescending ? order >= 0 : order <= 0;
    return !isSorted || undefined;
  });
  return isSorted;
}

const keyOf = ({ ws, range, isDescending }: OrderedCells): string => `${ws.getId()} ${range.getName()} ${isDescending}`;

/** Changes the order of some cells. Answers the formulas that have found the nearest value there, and no longer can. */
export function formulasDisordered(sheet: Worksheet, sorted: Range, change: () => void): Reading[] {
  const forSearched = (action: (cells: OrderedCells, formula: Reading) => void): void => {
    for (const ws of sheet.workbook.aWorksheets)
      ws.forEachFormula(({ Formula }, cell) => {
        if (!mayLookUp.test(Formula)) return;
        const formula = { ws, range: cell.getRange() };
        for (const cells of orderedCells(cell.getFormula(), ws)) action(cells, formula);
      });
  };
  /** Whether what formulas search is in order, by its key. */
  const before = new Map<string, boolean>();
  forSearched((cells) => {
    const key = keyOf(cells);
    if (cells.ws === sheet && cells.range.isIntersect(sorted) && !before.has(key)) before.set(key, isInOrder(cells));
  });
  change();
  const found = new Set<Reading>();
  // Thousands of formulas may search the same cells.
  const after = new Map<string, boolean>();
  if ([...before.values()].includes(true))
    forSearched((cells, formula) => {
      const key = keyOf(cells);
      if (!before.get(key)) return;
      if (!after.has(key)) after.set(key, isInOrder(cells));
      if (!after.get(key)) found.add(formula);
    });
  return [...found];
}
