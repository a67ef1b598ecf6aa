import type { BlockContainer } from '../../document/documentServices.ts';
import type { CTable } from '../../table/CTable.ts';
import type { CTableCell } from '../../table/cell/CTableCell.ts';

export type Side = 'ABOVE' | 'BELOW' | 'LEFT' | 'RIGHT';

const steps: Readonly<Record<Side, readonly [row: number, cell: number]>> = {
  ABOVE: [-1, 0],
  BELOW: [1, 0],
  LEFT: [0, -1],
  RIGHT: [0, 1],
};

/** What some countries write between thousands. */
const gaps = /\u00a0|(?<=\d)[\u2009\u202f'’](?=\d{3})/g;
/** Blanks are typed there only where fractions begin with a comma. */
const typedGaps = /(?<=\d) (?=\d{3}(?!\d))/g;

/**
 * The sign before the fraction in a number, or in the picture of one ("#.##0,00"). Many can be read in one way only; `decimal`
 * says what "1.234" means.
 */
export function fractionSign(text: string, decimal: string): string {
  const [number = ''] = /[\d#](?:[.,]?[\d#])*/.exec(text) ?? [];
  const [first, ...others] = number.match(/[.,]/g) ?? [];
  if (!first) return decimal;
  if (others.length) return others.find((sign) => sign !== first) ?? decimal;
  if (/^#+[.,][#0]{3}$/.test(number)) return first === ',' ? '.' : ',';
  return /^([1-9]\d{0,2}[.,]\d{3}|0[.,]000)$/.test(number) ? decimal : first;
}

/** The number that a text begins with or holds; null for a text without one. An amount in brackets is below zero. */
export function numberIn(text: string, usualDecimal: string): number | null {
  const ungapped = text.replace(gaps, '').replace(usualDecimal === ',' ? typedGaps : '', '');
  const decimal = fractionSign(ungapped, usualDecimal);
  const group = decimal === ',' ? '.' : ',';
  const plain = ungapped.replaceAll(group, '').replace(decimal, '.');
  const found = /\d+(?:\.\d*)?|\.\d+/.exec(plain);
  if (!found) return null;
  const isNegative = /[-\u2212(]\s*\D?\s*$/.test(plain.slice(0, found.index));
  return isNegative ? -Number(found[0]) : Number(found[0]);
}

/** The numbers in the table around a formula. */
export class TableNumbers {
  private readonly cell: CTableCell | null;
  private readonly decimal: string;

  constructor(content: BlockContainer | null, decimal: string) {
    const owner = content?.IsTableCellContent() ? (content.GetParent?.() as CTableCell | null) : null;
    this.cell = owner ?? null;
    this.decimal = decimal;
  }

  get table(): CTable | null {
    return this.cell?.GetTable() ?? null;
  }

  private valueOf(cell: CTableCell | undefined): number | null {
    return cell
      ? numberIn(cell.Content.GetText({ ParaSeparator: '\n', TableCellSeparator: '\n' }), this.decimal)
      : null;
  }

  /** From the formula to the first cell without a number. */
  besides(side: Side): number[] {
    const { table, cell } = this;
    const [down, right] = steps[side];
    const numbers: number[] = [];
    if (!table || !cell) return numbers;
    let row = cell.GetRowIndex() + down;
    let index = cell.Index + right;
    for (;;) {
      const value = this.valueOf(table.Content[row]?.Content[index]);
      if (value === null) return numbers;
      numbers.push(value);
      row += down;
      index += right;
    }
  }

  /** Cells from one to another, both counted from 0; a missing end stands for all of a row or column. */
  between(from: CellName, to: CellName): number[] {
    const rows = this.table?.Content ?? [];
    const [firstRow, lastRow] = [from.row ?? 0, to.row ?? rows.length - 1].sort((one, other) => one - other);
    return rows.slice(firstRow, lastRow! + 1).flatMap(({ Content: cells }) => {
      const [first, last] = [from.column ?? 0, to.column ?? cells.length - 1].sort((one, other) => one - other);
      return cells.slice(first, last! + 1).flatMap((cell) => this.valueOf(cell) ?? []);
    });
  }
}

export interface CellName {
  row: number | null;
  column: number | null;
}

/** Reads a name such as B3, or B for a column and 3 for a row. */
export function cellName(text: string): CellName | null {
  const parts = /^([A-Z]{0,2})(\d*)$/.exec(text);
  if (!parts || !text) return null;
  const [, letters = '', digits = ''] = parts;
  const column = [...letters].reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0) - 1;
  return { row: digits ? Number(digits) - 1 : null, column: letters ? column : null };
}
