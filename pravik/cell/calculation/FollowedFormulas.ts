import { historyitem_Workbook_FollowedFormulas } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { g_oUndoRedoWorkbook } from '../history/undoRedoClasses.ts';
import { CCellWithFormula } from '../sheet/cells/CCellWithFormula.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import { type CellFormula, formulaEngine } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

/** Whether a formula is its text and nothing more. */
const isPlain = (formula: CellFormula): boolean =>
  !(formula.getShared() || formula.getArrayFormulaRef() || formula.dataTable || formula.aca || formula.bx) &&
  formula.getCm() === null &&
  formula.getVm() === null;

/**
 * Formulas of a sheet that name the same cells as before, which are elsewhere now. There may be hundreds of thousands: of each,
 * the history has no more than its place and which formulas the cell had before and has now.
 */
export class FollowedFormulas {
  private readonly cells: number[] = [];

  constructor(private readonly ws: Worksheet) {}

  /** Gives a cell the new text. Answers false where more has to be known of the change. */
  take(cell: Cell, text: string): boolean {
    const { ws } = this;
    const { formulaParsed: before, nRow, nCol } = cell;
    if (!before || !isPlain(before) || text.includes('#REF!')) return false;
    const now = formulaEngine.createFormula(text, new CCellWithFormula(ws, nRow, nCol), ws);
    now.ca = before.ca;
    now.isTelling = before.isTelling;
    const { workbookFormulas } = ws.workbook;
    const numbers = [before, now].map((formula) => workbookFormulas.add(formula).getIndexNumber()!);
    this.cells.push(nRow, nCol, ...numbers);
    cell.setFormulaInternal(now, true);
    return true;
  }

  record(): void {
    const item = historyitem_Workbook_FollowedFormulas;
    if (this.cells.length) sheetHistory().Add(g_oUndoRedoWorkbook, item, null, null, this, true);
  }

  put(isUndo: boolean): void {
    const { ws, cells } = this;
    const { dependencyFormulas: graph, workbookFormulas } = ws.workbook;
    for (let at = 0; at < cells.length; at += 4) {
      const formula = workbookFormulas.get(cells[at + (isUndo ? 2 : 3)]!)!;
      ws._getCell(cells[at]!, cells[at + 1]!, (cell) => {
        cell.setFormulaInternal(formula, true);
        if (graph.isFollowing) graph.addToBuildDependencyCell(cell);
      });
    }
  }
}

g_oUndoRedoWorkbook.register(
  historyitem_Workbook_FollowedFormulas,
  (_workbook, formulas: FollowedFormulas, isUndo: boolean) => formulas.put(isUndo),
);
