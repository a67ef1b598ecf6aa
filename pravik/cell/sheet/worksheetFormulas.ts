import { methodsOf } from '../../common/base/methods.ts';
import type { Range } from '../base/Range.ts';
import type { Cell } from './cells/Cell.ts';
import type { CellFormula } from './cells/formulaServices.ts';
import type { Worksheet } from './Worksheet.ts';

export const worksheetFormulas = methodsOf<Worksheet>()({
  _forEachCell(action: (cell: Cell) => void): void {
    this.getWholeRange()._foreachNoEmpty((cell) => action(cell));
  },

  /** The cells with a formula, of the whole sheet or of a range; of an array formula, the first one. */
  forEachFormula(action: (formula: CellFormula, cell: Cell) => void, range: Range | null = null): void {
    this.forFormulasIn(range ?? this.getWholeRange().bbox, (formula, cell) => {
      if (!formula.getArrayFormulaRef() || formula.checkFirstCellArray(cell)) action(formula, cell);
    });
  },

  getAllFormulas(formulas: CellFormula[]): void {
    this.forEachFormula((formula) => void formulas.push(formula));
  },
});
