import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import { columnName, columnNumber, referenceToA1 } from './formulas.ts';

// What a formula gives for other values of a cell, or of two, is a formula in each cell here, and one block of cells in a
// workbook: the values stand above the block and beside it, the formulas in the other line, or in the corner.

interface Place {
  readonly row: number;
  readonly column: number;
}
interface Block {
  readonly attributes: Record<string, string | number>;
  readonly cells: Place[];
  /** What stands just outside its first cell. */
  readonly corner: Place;
}

const name = (place: Place): string => `${columnName(place.column)}${place.row}`;

export const isInputTable = (formula: string): boolean => /^(\w+:)?=MULTIPLE\.OPERATIONS\(/i.test(formula);

/** The cells of "MULTIPLE.OPERATIONS(formula;input;value[;input;value])", all on the same sheet. */
function argumentsOf(formula: string): Place[] | null {
  const [, list] = /^(?:\w+:)?=MULTIPLE\.OPERATIONS\(([^()]*)\)$/i.exec(formula) ?? [];
  const places = list?.split(';').map((text): Place | null => {
    const [, reference = ''] = /^\[(\.[^\]:]+)\]$/.exec(text.trim()) ?? [];
    const [, letters, row] = /^\$?([A-Z]+)\$?(\d+)$/.exec(reference && referenceToA1(reference)) ?? [];
    return letters && row ? { row: Number(row), column: columnNumber(letters) } : null;
  });
  return places?.every((place) => place !== null) ? places : null;
}

function blockOf(cell: Place, places: readonly Place[]): Omit<Block, 'cells'> | null {
  const [formula, input, value, otherInput, otherValue] = places as [Place, Place, Place, Place?, Place?];
  if (places.length === 5) {
    const isFirstBeside = value.row === cell.row;
    const [beside, above] = isFirstBeside ? [value, otherValue!] : [otherValue!, value];
    const [down, across] = isFirstBeside ? [input, otherInput!] : [otherInput!, input];
    if (beside.row !== cell.row || above.column !== cell.column) return null;
    if (formula.row !== above.row || formula.column !== beside.column) return null;
    return { attributes: { dt2D: 1, dtr: 1, r1: name(across), r2: name(down) }, corner: formula };
  }
  if (places.length !== 3) return null;
  if (value.row === cell.row && formula.column === cell.column)
    return { attributes: { dt2D: 0, dtr: 0, r1: name(input) }, corner: { row: formula.row, column: value.column } };
  if (value.column === cell.column && formula.row === cell.row)
    return { attributes: { dt2D: 0, dtr: 1, r1: name(input) }, corner: { row: value.row, column: formula.column } };
  return null;
}

/** Finds the blocks of a sheet. The first cell of each has its formula, the others have none. */
export class InputTables {
  private readonly blocks = new Map<string, Block>();

  add(cell: OdfElement, place: Place): void {
    const formula = cell.get('table:formula');
    const places = formula === undefined ? null : argumentsOf(formula);
    const found = places && blockOf(place, places);
    if (!found) return;
    const key = JSON.stringify(found);
    const block = this.blocks.get(key);
    if (block) block.cells.push(place);
    else this.blocks.set(key, { ...found, cells: [place] });
  }

  formulas(): Map<string, XmlElement | undefined> {
    const formulas = new Map<string, XmlElement | undefined>();
    for (const { attributes, cells, corner } of this.blocks.values()) {
      const first = { row: corner.row + 1, column: corner.column + 1 };
      const last = cells.at(-1)!;
      const isWhole =
        name(cells[0]!) === name(first) &&
        cells.length === (last.row - first.row + 1) * (last.column - first.column + 1) &&
        cells.every(({ column }) => column <= last.column);
      if (!isWhole) continue;
      for (const cell of cells) formulas.set(name(cell), undefined);
      formulas.set(name(first), xml('f', { t: 'dataTable', ref: `${name(first)}:${name(last)}`, ...attributes }));
    }
    return formulas;
  }
}
