import { methodsOf } from '../../common/base/methods.ts';
import type { Cell } from './Cell.ts';
import type { CellFormula } from './formulaServices.ts';
import type { Worksheet } from './Worksheet.ts';

export const worksheetFormulas = methodsOf<Worksheet>()({
  _forEachCell(action: (cell: Cell) => void): void {
    this.getWholeRange()._foreachNoEmpty((cell) => action(cell));
  },

  /** The cells with a formula; of an array formula, the first one. */
  forEachFormula(action: (formula: CellFormula, cell: Cell) => void): void {
    this._forEachCell((cell) => {
      const formula = cell.formulaParsed;
      if (formula && (!formula.getArrayFormulaRef() || formula.checkFirstCellArray(cell))) action(formula, cell);
    });
  },

  getAllFormulas(formulas: CellFormula[]): void {
    this.forEachFormula((formula) => void formulas.push(formula));
  },
});
