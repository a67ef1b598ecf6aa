import { c_oKweError } from '../../../common/base/codes/editorNotices.ts';
import type { Range } from '../../base/Range.ts';
import { CCellWithFormula } from '../../sheet/cells/CCellWithFormula.ts';
import { mostFilled } from '../../sheet/cells/cellFormulas.ts';
import { formulaEngine } from '../../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import type { WorkbookView } from '../WorkbookView.ts';

/** The cells that a formula for several cells fills: the selected ones or, within such a formula, all that it has. */
function filledCells(sheet: Worksheet, cell: Range, selected: Range): Range {
  const known = sheet.getArrayFormulas().find(({ ref }) => ref.containsRange(cell) && ref.containsRange(selected));
  return known?.ref.clone() ?? selected;
}

/** Puts one formula into all selected cells, each of which shows its part of the result. Answers whether it can go there. */
export function enterArray(view: WorkbookView, cell: Range, selected: Range, typed: string): boolean {
  const { sheet } = view;
  if (!sheet) return true;
  const ref = filledCells(sheet, cell, selected);
  const { r1, c1, r2, c2 } = ref;
  if (!view.allows(sheet.checkContents([ref]))) return false;
  const hasMerged = sheet.mergeManager.get(ref).all.length > 0;
  const isEndless = ref.getWidth() * ref.getHeight() > mostFilled;
  if (hasMerged && !view.allows(c_oKweError.ID.PastInMergeAreaError)) return false;
  // Rows of a table are added, removed and sorted one by one.
  const isInTable = !ref.isOneCell() && sheet.TableParts.some(({ Ref }) => Ref?.isIntersect(ref));
  if (isInTable && !view.allows(c_oKweError.ID.PartOfTable)) return false;
  if (isEndless && !view.allows(c_oKweError.ID.CannotFillRange)) return false;
  const text = sheet.getRange3(r1, c1, r1, c1).ofFirstCell((one) => one.readFormula(typed));
  if (typeof text !== 'string') return view.allows(text ?? c_oKweError.ID.ErrorInFormula);
  view.edit(() => {
    const formula = formulaEngine.createFormula(text, new CCellWithFormula(sheet, r1, c1), sheet);
    formula.setArrayFormulaRef(ref);
    sheet.getRange3(r1, c1, r2, c2)._foreach((one) => one.setFormulaParsed(formula));
    sheet.workbook.sortDependency();
    view.fitCells(ref);
  });
  return true;
}
