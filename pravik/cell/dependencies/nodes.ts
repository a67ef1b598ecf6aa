import type { Range } from '../base/Range.ts';
import { type Node, parseOnce } from '../calculation/parse.ts';
import type { CellFormula } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { RangeNode } from './RangeIndex.ts';
import type { Readings } from './readingsOf.ts';

/** A formula, or a range that formulas read. */
export type GraphNode = FormulaNode | RangeNode;

/** What a formula reads: cells of a sheet. */
export interface Reading {
  readonly ws: Worksheet;
  readonly range: Range;
}

const noReadings: Readings = {
  readings: [],
  isRestless: false,
  isWandering: false,
  isOfShownRows: false,
  isOfSheets: false,
  isOfPlaces: false,
  isBeside: false,
};

/** A cell with a formula, as others wait for it. */
export class FormulaNode {
  readonly readings: readonly Reading[];
  readonly isRestless: boolean;
  readonly isWandering: boolean;
  readonly isOfShownRows: boolean;
  /** The order of sheets makes a difference to it, or which there are. */
  readonly isOfSheets: boolean;
  /** It makes a difference to it where cells are, not only what they hold. */
  readonly isOfPlaces: boolean;
  /** Of several cells, it may take the one beside it. */
  readonly isBeside: boolean;
  /** Its text may name cells that it doesn't read, or nobody can say which it reads. */
  readonly isUnsure: boolean;
  /** It found no room for its values: when all are put again, it leaves the cells to the others. */
  isCrowded = false;
  /** The cells that it has found last without naming them. */
  found: readonly Reading[] = [];
  pass = 0;
  waiting = 0;
  followers: GraphNode[] | null = null;

  constructor(
    readonly ws: Worksheet,
    readonly row: number,
    readonly col: number,
    readonly formula: CellFormula,
    /** Undefined: read again whenever it is needed. */
    private readonly parts: Node | null | undefined,
    known: Readings = noReadings,
  ) {
    const { readings, isRestless, isWandering, isOfShownRows, isOfSheets, isOfPlaces, isBeside } = known;
    this.readings = readings;
    this.isRestless = isRestless;
    this.isWandering = isWandering;
    this.isOfShownRows = isOfShownRows;
    this.isOfSheets = isOfSheets;
    this.isOfPlaces = isOfPlaces;
    this.isBeside = isBeside;
    this.isUnsure = known === noReadings || isOfPlaces || isWandering;
  }

  /** The parts of its text; null for a formula that nobody here can read. */
  get node(): Node | null {
    if (this.parts !== undefined) return this.parts;
    let text = '';
    this.ws._getCellNoEmpty(this.row, this.col, (cell) => {
      text = cell?.getFormula() ?? '';
    });
    return parseOnce(text);
  }
  /** The cells that an array formula fills. */
  get fills(): Range | null {
    return this.formula.getArrayFormulaRef();
  }
  /** The result takes as many cells as it needs. */
  get isDynamic(): boolean {
    return this.fills !== null && this.formula.getCm() !== null;
  }
}
