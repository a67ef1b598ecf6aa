import { methodsOf } from '../../common/base/methods.ts';
import { type CellPlace, CGoalSeek, type GoalSeekResult } from '../goalSeek/CGoalSeek.ts';
import { findPlace } from '../sheet/links/linkPlace.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** Looking for the value with which a formula gives what somebody wants. */
export const goalSeekApi = methodsOf<kwe_spreadsheet_api>()({
  /** The one cell that a text names, if it has a formula or, as the flag says, none. */
  goalSeekCell(text: string, hasFormula: boolean): CellPlace | null {
    const { sheet } = this.view;
    const place = sheet && findPlace(sheet, text);
    if (!place) return null;
    const { r1: row, c1: col } = place.range;
    const isOne = place.sheet.mergeManager.getByCell(row, col)?.bbox.isEqual(place.range) ?? place.range.isOneCell();
    if (!isOne) return null;
    const isRight = place.sheet.getCell3(row, col).ofFirstCell((cell) => cell.isFormula()) === hasFormula;
    return isRight ? { ws: place.sheet, row, col } : null;
  },

  /** Looks for the value of a cell; the callback hears the best one. The cells stay as they are meanwhile. */
  kwe_startGoalSeek(
    formula: string,
    expected: number,
    changing: string,
    onDone: (result: GoalSeekResult) => void,
  ): void {
    const [from, to] = [this.goalSeekCell(formula, true), this.goalSeekCell(changing, false)];
    if (!from || !to || !this.canEdit()) return;
    const search = new CGoalSeek(from, expected, to);
    const { workbook } = this;
    const step = (): void => {
      if (workbook !== this.workbook) return;
      if (search.calculate()) onDone(search.result);
      else setTimeout(step);
    };
    step();
  },
  /** Puts the value that was found into its cell. */
  kwe_keepGoalSeek(changing: string, value: number): void {
    const place = this.goalSeekCell(changing, false);
    if (!place || !this.view.allows(place.ws.checkContents([place.ws.getCell3(place.row, place.col).bbox]))) return;
    this.view.edit(() => place.ws._getCell(place.row, place.col, (cell) => cell.putValue(value)));
  },
});
