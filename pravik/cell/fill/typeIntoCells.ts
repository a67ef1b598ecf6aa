import type { Steps } from '../../common/base/steps.ts';
import type { Range } from '../base/Range.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import { UndoRedoData_CellValueData } from '../history/UndoRedoData.ts';
import { dynamicArrayNumber } from '../metadata/dynamicArrays.ts';
import { formulaEngine } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { cellsAStep } from '../sheet/worksheetMove.ts';

/**
 * Puts a text that was typed into one cell, or a function that was asked for, into others of its sheet, or of a draft for that.
 */
export function* typeIntoCells(
  into: Worksheet,
  to: Range,
  { r1, c1 }: Range,
  text: string,
  sheet: Worksheet,
  isAsked = false,
): Steps {
  // It is read where it was typed: a draft knows neither tables nor names.
  const read = sheet.getCell3(r1, c1).ofFirstCell((cell) => cell.readFormula(text, isAsked));
  const { workbook } = sheet;
  const formula = typeof read === 'string' ? workbook.takeLinks(read) : null;
  const cm = formula !== null && formulaEngine.isDynamic?.(formula, sheet) ? dynamicArrayNumber(workbook) : null;
  let count = 0;
  for (let row = to.r1; row <= to.r2; row++)
    for (let col = to.c1; col <= to.c2; col++) {
      if (++count % cellsAStep === 0) yield;
      const joined = sheet.mergeManager.getByCell(row, col)?.bbox;
      if (joined && (joined.r1 !== row || joined.c1 !== col)) continue;
      into._getCell(row, col, (cell) => {
        if (formula !== null && isAsked) cell.showResults();
        if (formula !== null && !cell.isTextFormat()) {
          const own = cm === null ? null : cell.getRange();
          const moved = shiftReferences(formula, row - r1, col - c1);
          cell.setValueData(new UndoRedoData_CellValueData(moved, null, own, null, cm));
          cell._adjustCellFormat();
        } else cell.setValue(text);
        if (text.includes('\n')) cell.setWrap(true);
      });
    }
}
