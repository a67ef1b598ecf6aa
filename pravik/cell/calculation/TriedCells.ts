import { CellValueType } from '../../common/numbers/constants.ts';
import { gc_nMaxCol } from '../base/limits.ts';
import type { Range } from '../base/Range.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import type { CellFormula } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { putScalar } from './cellScalars.ts';
import type { Scalar } from './values.ts';

type Content = Pick<Cell, 'type' | 'number' | 'text' | 'multiText' | 'textIndex' | 'formulaParsed'>;

const contentOf = ({ type, number, text, multiText, textIndex, formulaParsed }: Cell): Content => ({
  ...{ type, number, text, multiText, textIndex, formulaParsed },
});
const nothing: Content = {
  ...{ type: CellValueType.Number, number: null, text: null, multiText: null, textIndex: 0, formulaParsed: null },
};

/** Cells with values for a while, which get back exactly what they had. Nobody is told, and no history knows. */
export class TriedCells {
  /** What cells have when the others are shown; null where there is no cell then. */
  private readonly others = new Map<Worksheet, Map<number, Content | null>>();
  private readonly blocks = new Map<CellFormula, Range | null>();
  private isAway = true;

  begin(): void {
    sheetHistory().TurnOff();
    this.isAway = false;
  }

  private keep(ws: Worksheet, row: number, col: number): void {
    let kept = this.others.get(ws);
    if (!kept) {
      kept = new Map();
      this.others.set(ws, kept);
    }
    const place = row * gc_nMaxCol + col;
    if (!kept.has(place)) kept.set(place, this.read(ws, row, col));
  }

  private read(ws: Worksheet, row: number, col: number): Content | null {
    let content: Content | null = null;
    ws._getCellNoEmpty(row, col, (cell) => {
      if (cell) content = contentOf(cell);
    });
    return content;
  }

  /** Gives a cell the result of its formula. */
  put(ws: Worksheet, row: number, col: number, value: Scalar): void {
    this.keep(ws, row, col);
    ws._getCell(row, col, (cell) => {
      putScalar(cell, value);
      cell.saveContent(true);
    });
  }

  /** Gives a cell a value, or none, in place of all that it holds. */
  replace(ws: Worksheet, row: number, col: number, value: Scalar): void {
    this.keep(ws, row, col);
    this.set(ws, row, col, nothing);
    if (value !== null) this.put(ws, row, col, value);
  }

  /** Lets a formula fill other cells. */
  resize(formula: CellFormula, range: Range): void {
    if (!this.blocks.has(formula)) this.blocks.set(formula, formula.getArrayFormulaRef());
    formula.setArrayFormulaRef(range);
  }

  private set(ws: Worksheet, row: number, col: number, content: Content): void {
    ws._getCell(row, col, (cell) => {
      Object.assign(cell, content);
      cell.setChanged(true);
      cell.saveContent(true);
    });
  }

  /** Others look at the sheets, or have done so: the cells get what they had, or the values again. */
  exchange(): void {
    if (this.isAway) this.begin();
    else this.isAway = true;
    for (const [ws, kept] of this.others)
      for (const [place, content] of kept) {
        const [row, col] = [Math.floor(place / gc_nMaxCol), place % gc_nMaxCol];
        kept.set(place, this.read(ws, row, col));
        this.set(ws, row, col, content ?? nothing);
        if (!content) ws.getColDataNoEmpty(col)?.clear(row, row + 1);
      }
    for (const [formula, range] of this.blocks) {
      this.blocks.set(formula, formula.getArrayFormulaRef());
      formula.setArrayFormulaRef(range);
    }
    if (this.isAway) sheetHistory().TurnOn();
  }

  putBack(): void {
    if (!this.isAway) this.exchange();
    this.others.clear();
    this.blocks.clear();
  }
}
