import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { isRelativeName, namedFormula } from '../calculation/namedFormula.ts';
import type { Node } from '../calculation/parse.ts';
import { chainOf, parseFormula } from '../calculation/parse.ts';
import { sheetSpan } from '../calculation/sheetSpan.ts';
import { tableCells } from '../calculation/tableRange.ts';
import { FormulaError } from '../calculation/values.ts';
import { linkIn, sheetNamed } from '../external/linkTexts.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Reading } from './nodes.ts';

/** Functions whose results change without a change of any cell that they name. */
const restless = new Set([
  ...['NOW', 'TODAY', 'RAND', 'RANDARRAY', 'RANDBETWEEN', 'OFFSET', 'INDIRECT', 'CELL', 'INFO'],
  'GETPIVOTDATA',
]);
/** Functions that read cells which they don't name. */
const wandering = new Set(['OFFSET', 'INDIRECT', 'GETPIVOTDATA']);
/** Functions that ask where cells are, not what they hold. */
const placing = new Set(['ROW', 'COLUMN', 'ROWS', 'COLUMNS', 'SHEET', 'SHEETS', 'AREAS', 'ISREF']);
/** Functions that find sheets by their names or order. */
const leafing = new Set(['INDIRECT', 'SHEET', 'SHEETS', 'CELL']);
/** Functions that leave out hidden rows. */
const counting = new Set(['SUBTOTAL', 'AGGREGATE']);
/** Functions that add up as many cells as they look through, however few are named. */
const sizing = new Set(['SUMIF', 'AVERAGEIF']);
/** Functions that find cells among those of some arguments. */
const finding: Readonly<Record<string, readonly number[]>> = { INDEX: [0], TAKE: [0], DROP: [0], XLOOKUP: [2, 3] };
/** Where functions take all cells that they are given. Elsewhere, of several cells the one beside the formula may be meant. */
const listing: Readonly<Record<string, (place: number) => boolean>> = {
  ...Object.fromEntries(
    ['SUM', 'AVERAGE', 'COUNT', 'COUNTA', 'MIN', 'MAX', 'PRODUCT', 'SUMPRODUCT'].map((name) => [name, () => true]),
  ),
  ...{ SUMIF: (place) => place !== 1, AVERAGEIF: (place) => place !== 1, COUNTIF: (place) => place === 0 },
  ...{ SUMIFS: (place) => place === 0 || place % 2 === 1, COUNTIFS: (place) => place % 2 === 0 },
  ...{ VLOOKUP: (place) => place === 1, HLOOKUP: (place) => place === 1, MATCH: (place) => place === 1 },
};
const mostDepth = 8;

/** What a name stands for on a sheet, or without one in the workbook. */
export type NameSource = (name: string, ws: Worksheet | null) => string | undefined;

export interface Readings {
  readonly readings: readonly Reading[];
  readonly isRestless: boolean;
  readonly isWandering: boolean;
  readonly isOfShownRows: boolean;
  readonly isOfSheets: boolean;
  readonly isOfPlaces: boolean;
  readonly isBeside: boolean;
}

/** The cells that a formula names, itself or through names and tables. */
export function readingsOf(formula: Node, own: Worksheet, row: number, col: number, nameOf: NameSource): Readings {
  const { workbook } = own;
  const readings: Reading[] = [];
  const found = {
    ...{ readings, isRestless: false, isWandering: false },
    ...{ isOfShownRows: false, isOfSheets: false, isOfPlaces: false, isBeside: false },
  };

  const sheetsOf = (name: string | null): readonly Worksheet[] => {
    const span = sheetSpan(workbook, name);
    const ws = name === null ? own : sheetNamed(workbook, name);
    found.isOfSheets ||= span !== null || !ws;
    return span ?? (ws ? [ws] : []);
  };
  /** Formulas within formulas are looked through a second time for their ends, but not again for each level. */
  let known: Map<Node, readonly Reading[]> | null = null;
  const cellsOf = (node: Node | null, depth: number): readonly Reading[] => {
    if (!node) return [];
    known ??= new Map();
    let cells = known.get(node);
    if (!cells) {
      const before = readings.length;
      collect(node, depth, true);
      cells = readings.splice(before);
      known.set(node, cells);
    }
    return cells;
  };
  /** The cells between two that a formula finds are not named. */
  const addBetween = (ends: readonly Node[], depth: number): void => {
    const cells = ends
      .flatMap((end) => (end.kind === 'call' && finding[end.name]?.map((place) => end.args[place] ?? null)) || [end])
      .flatMap((end) => cellsOf(end, depth));
    const [first] = cells;
    if (first && cells.every(({ ws }) => ws === first.ws))
      readings.push({ ws: first.ws, range: cells.reduce((all, { range }) => all.union(range), first.range) });
  };
  /** Cells of other workbooks have to be fetched, whatever is asked of them. */
  const addLinked = (sheets: readonly Worksheet[], range: Range): void => {
    for (const ws of sheets) if (ws.workbook !== workbook) readings.push({ ws, range });
  };
  const addSized = ([looked = null, , added = null]: readonly (Node | null)[], depth: number): void => {
    const [[size], [start]] = [cellsOf(looked, depth), cellsOf(added, depth)];
    if (!size || !start) return;
    const { c1, r1 } = start.range;
    const [right, bottom] = [c1 + size.range.getWidth() - 1, r1 + size.range.getHeight() - 1];
    readings.push({
      ws: start.ws,
      range: new Range(c1, r1, Math.min(right, gc_nMaxCol0), Math.min(bottom, gc_nMaxRow0)),
    });
  };
  const collect = (node: Node | null, depth: number, isList = false): void => {
    switch (node?.kind) {
      case 'value':
        // It may stand for cells that are gone.
        found.isOfPlaces ||= node.value instanceof FormulaError;
        break;
      case 'range':
        for (const ws of sheetsOf(node.sheet)) readings.push({ ws, range: node.range });
        found.isBeside ||= !isList && !node.range.isOneCell();
        break;
      case 'table':
      case 'name': {
        const link = node.kind === 'name' && node.sheet ? linkIn(node.sheet) : null;
        if (link?.number) {
          const linked = workbook.getExternalLink(link.number)?.getName(node.name, link.sheet, workbook);
          const formula = linked && parseFormula(linked.formula);
          if (formula) readings.push(...readingsOf(formula, linked.ws, row, col, () => undefined).readings);
          found.isBeside = true;
          break;
        }
        const text =
          node.kind === 'name'
            ? nameOf(node.name, link?.sheet === '' ? null : (sheetsOf(node.sheet)[0] ?? own))
            : undefined;
        const named = text === undefined ? null : namedFormula(text, row, col);
        if (named) {
          found.isOfPlaces ||= isRelativeName(text!);
          if (depth < mostDepth) collect(named, depth + 1, isList);
          break;
        }
        const cells = tableCells(workbook, node.name, node.kind === 'table' ? node.parts : '', row);
        if (cells) readings.push(cells);
        found.isBeside ||= !isList;
        // Beside the table, its row is that of the formula.
        found.isOfPlaces ||= !cells || !workbook.getTableByName(node.name)!.Ref!.contains(col, row) || cells.ws !== own;
        break;
      }
      case 'call':
        found.isRestless ||= restless.has(node.name);
        found.isWandering ||= wandering.has(node.name);
        found.isOfShownRows ||= counting.has(node.name);
        found.isOfSheets ||= leafing.has(node.name);
        found.isOfPlaces ||= placing.has(node.name) || node.name === 'FORMULATEXT';
        found.isBeside ||= node.name === 'ANCHORARRAY';
        // From its first cells, OFFSET goes to others.
        for (const [place, arg] of node.args.entries())
          if (arg?.kind === 'range' && (placing.has(node.name) || (node.name === 'OFFSET' && place === 0)))
            addLinked(sheetsOf(arg.sheet), arg.range);
          else collect(arg, depth, listing[node.name]?.(place));
        if (sizing.has(node.name)) addSized(node.args, depth);
        break;
      case 'apply':
        collect(node.target, depth);
        for (const arg of node.args) collect(arg, depth);
        break;
      case 'union':
        for (const part of node.parts) collect(part, depth);
        break;
      case 'sign':
        collect(node.value, depth);
        break;
      case 'pair': {
        if (node.sign === ':') addBetween([node.first, node.second], depth);
        found.isBeside ||= node.sign === ':';
        const { start, links } = chainOf(node);
        collect(start, depth);
        for (const { second } of links) collect(second, depth);
      }
    }
  };
  collect(formula, 0);
  return found;
}
