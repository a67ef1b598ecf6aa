import { namedFormula } from '../calculation/namedFormula.ts';
import type { Node } from '../calculation/parse.ts';
import { chainOf, parseFormula } from '../calculation/parse.ts';
import { sheetSpan } from '../calculation/sheetSpan.ts';
import { tableRange } from '../calculation/tableRange.ts';
import { Failure, type Reference } from '../calculation/values.ts';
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
/** Functions that leave out hidden rows. */
const counting = new Set(['SUBTOTAL', 'AGGREGATE']);
const mostDepth = 8;

/** What a name stands for, by the sheet that asks. */
export type NameSource = (name: string, ws: Worksheet) => string | undefined;

export interface Readings {
  readonly readings: readonly Reading[];
  readonly isRestless: boolean;
  readonly isWandering: boolean;
  readonly isOfShownRows: boolean;
}

/** The cells that a formula names, itself or through names and tables. */
export function readingsOf(formula: Node, own: Worksheet, row: number, col: number, nameOf: NameSource): Readings {
  const { workbook } = own;
  const readings: Reading[] = [];
  const found = { readings, isRestless: false, isWandering: false, isOfShownRows: false };

  const tableCells = (name: string, parts: string): Reference | null => {
    try {
      return tableRange(workbook, name, parts, row);
    } catch (error) {
      if (error instanceof Failure) return null;
      throw error;
    }
  };
  const collect = (node: Node | null, depth: number): void => {
    switch (node?.kind) {
      case 'range': {
        const ws = node.sheet === null ? own : sheetNamed(workbook, node.sheet);
        for (const sheet of sheetSpan(workbook, node.sheet) ?? (ws ? [ws] : []))
          readings.push({ ws: sheet, range: node.range });
        break;
      }
      case 'table':
      case 'name': {
        const link = node.kind === 'name' && node.sheet ? linkIn(node.sheet) : null;
        if (link?.number) {
          const linked = workbook.getExternalLink(link.number)?.getName(node.name, link.sheet, workbook);
          const formula = linked && parseFormula(linked.formula);
          if (formula) readings.push(...readingsOf(formula, linked.ws, row, col, () => undefined).readings);
          break;
        }
        const text = node.kind === 'name' ? nameOf(node.name, own) : undefined;
        const named = text === undefined ? null : namedFormula(text, row, col);
        if (named) {
          if (depth < mostDepth) collect(named, depth + 1);
          break;
        }
        const cells = tableCells(node.name, node.kind === 'table' ? node.parts : '');
        if (cells) readings.push(cells);
        break;
      }
      case 'call':
        found.isRestless ||= restless.has(node.name);
        found.isWandering ||= wandering.has(node.name);
        found.isOfShownRows ||= counting.has(node.name);
        for (const arg of node.args) if (arg?.kind !== 'range' || !placing.has(node.name)) collect(arg, depth);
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
        const { start, links } = chainOf(node);
        collect(start, depth);
        for (const { second } of links) collect(second, depth);
      }
    }
  };
  collect(formula, 0);
  return found;
}
