import { g_oTableId } from '../../common/base/globals.ts';
import type { Range } from '../base/Range.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { CCellWithFormula } from './cells/CCellWithFormula.ts';
import type { Cell } from './cells/Cell.ts';
import type { CellFormula } from './cells/formulaServices.ts';
import { Worksheet } from './Worksheet.ts';

/**
 * Cells that are being made for a place of a sheet. They stand beside it, at the same place: nobody sees them, and nothing is
 * recorded, until all are done and the sheet takes them over at once.
 */
export class DraftSheet extends Worksheet {
  /** Formulas that put values into other cells, too. */
  readonly spilling: CellFormula[] = [];

  constructor(
    private readonly target: Worksheet,
    part: Workbook,
  ) {
    super(part, 0);
    // Nobody looks for it, and it need not outlast its use.
    g_oTableId.Delete(this.Id);
  }

  /** New cells look as they would on the sheet. */
  override getInheritedFormat(row: number, col: number): CellXfs | null {
    return this.target.getInheritedFormat(row, col);
  }

  override forEachInherited(block: Range, action: (row: number, col: number, xfs: CellXfs) => void): void {
    this.target.forEachInherited(block, (row, col, xfs) => {
      if (!this.hasCell(row, col)) action(row, col, xfs);
    });
  }

  /** Formulas belong to the sheet already. */
  override _getCell(row: number, col: number, action: (cell: Cell) => void): void {
    super._getCell(row, col, (cell) => {
      action(cell);
      const { formulaParsed: formula } = cell;
      if (formula?.ws !== this) return;
      formula.ws = this.target;
      formula.parent = new CCellWithFormula(this.target, row, col);
    });
  }
}
