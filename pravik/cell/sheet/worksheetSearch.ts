import { methodsOf } from '../../common/base/methods.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import { CellBase } from '../base/CellBase.ts';
import { c_oKweFindLookIn, type kwe_CFindOptions, numberMatcher, textMatcher } from '../workbook/findOptions.ts';
import type { Cell } from './cells/Cell.ts';
import type { Worksheet } from './Worksheet.ts';

/** Takes every cell that a search finds. */
export interface SearchEngine {
  Add(ws: Worksheet, row: number, col: number, text: string): void;
}

export const worksheetSearch = methodsOf<Worksheet>()({
  /** All cells that a search finds, row by row. Hidden ones are left out. */
  _findAllCells(options: kwe_CFindOptions): { row: number; col: number; text: string }[] {
    if (options.findWhat === '') return [];
    const found: { row: number; col: number; text: string }[] = [];
    const isMatch = textMatcher(options);
    const isFormula = options.lookIn === c_oKweFindLookIn.Formulas;
    const isNumberMatch = isFormula ? null : numberMatcher(options);
    // Most cells of large sheets are numbers as they are: making their texts takes longer than all else.
    const isNoNumber = /[^\P{L}eE]/u.test(options.findWhat);
    const isPlainNumber = (cell: Cell): boolean =>
      cell.getNumberValue() !== null &&
      cell.type === CellValueType.Number &&
      (!isFormula || !cell.formulaParsed) &&
      cell.getNumFormatStr() === 'General';
    this.getWholeRange()._foreachNoEmpty(
      (cell, row, col) => {
        if (cell.isNullText() && !cell.formulaParsed) return;
        if (isNoNumber && isPlainNumber(cell)) return;
        const isSeen = this.isUserProtectedRangesCanView(cell.nRow, cell.nCol);
        const text = isFormula ? cell.getValueForEdit() : isSeen ? cell.getValue() : '';
        const isFound = isMatch(text) || (isNumberMatch && cell.getNumberValue() !== null && isNumberMatch(text));
        if (isFound && !this.getColHidden(col)) found.push({ row, col, text });
      },
      null,
      true,
    );
    return found;
  },

  /** The next cell that a search finds, from the active one on and around; an engine gets all of them. */
  findCellText(options: kwe_CFindOptions, searchEngine: SearchEngine | null = null): CellBase | null {
    const found = this._findAllCells(options);
    if (searchEngine) {
      for (const { row, col, text } of found) searchEngine.Add(this, row, col, text);
      return null;
    }
    if (found.length === 0) return null;
    const { scanByRows, scanForward } = options;
    const compare = (first: { row: number; col: number }, second: { row: number; col: number }): number =>
      scanByRows ? first.row - second.row || first.col - second.col : first.col - second.col || first.row - second.row;
    found.sort(compare);
    const start = options.activeCell ?? this.selectionRange.activeCell;
    const next = scanForward
      ? (found.find((cell) => compare(cell, start) > 0) ?? found[0]!)
      : (found.findLast((cell) => compare(cell, start) < 0) ?? found[found.length - 1]!);
    return new CellBase(next.row, next.col);
  },
});
