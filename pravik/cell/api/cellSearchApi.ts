import { methodsOf } from '../../common/base/methods.ts';
import type { CSearchSettings } from '../../common/search/CSearchSettings.ts';
import { Range } from '../base/Range.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { c_oKweFindLookIn, c_oKweSearchBy, kwe_CFindOptions, textReplacer } from '../workbook/findOptions.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

type SearchedText = Pick<CSearchSettings, 'Text'> & Partial<Pick<CSearchSettings, 'MatchCase' | 'WholeWords'>>;

interface FoundCell {
  readonly sheet: Worksheet;
  readonly row: number;
  readonly col: number;
}

function optionsOf({ Text, MatchCase = false, WholeWords = false }: SearchedText, lookIn: number): kwe_CFindOptions {
  return Object.assign(new kwe_CFindOptions(), {
    findWhat: Text,
    isMatchCase: MatchCase,
    isWholeWord: WholeWords,
    scanOnOnlySheet: c_oKweSearchBy.Workbook,
    lookIn,
  });
}

/** Finding and replacing in all sheets. */
export const cellSearchApi = methodsOf<kwe_spreadsheet_api>()({
  /** All cells that a search finds, in the order of the sheets. */
  findCells(options: kwe_CFindOptions): FoundCell[] {
    const found: FoundCell[] = [];
    if (options.findWhat)
      this.workbook?.findCellText(options, { Add: (sheet, row, col) => found.push({ sheet, row, col }) });
    return found.sort(
      (one, other) => one.sheet.getIndex() - other.sheet.getIndex() || one.row - other.row || one.col - other.col,
    );
  },

  /**
   * Selects the next cell with a text, over all sheets; answers whether there is one. With the flag, the active cell itself
   * counts. "kwe_onSetSearchCurrent" tells its place and how many there are.
   */
  kwe_findText(settings: SearchedText, isForward = true, isFromHere = false): boolean {
    const { sheet } = this.view;
    const found = this.findCells(optionsOf(settings, c_oKweFindLookIn.Value));
    if (!found.length || !sheet) {
      this.sendEvent('kwe_onSetSearchCurrent', 0, 0);
      return false;
    }
    const { row, col } = sheet.selectionRange.activeCell;
    const distance = (one: FoundCell): number =>
      one.sheet.getIndex() - sheet.getIndex() || one.row - row || one.col - col;
    const least = isFromHere ? 0 : 1;
    const place = isForward
      ? found.findIndex((one) => distance(one) >= least)
      : found.findLastIndex((one) => distance(one) < 0);
    const current = place >= 0 ? place : isForward ? 0 : found.length - 1;
    const next = found[current]!;
    if (next.sheet !== sheet) this.view.showSheet(next.sheet.getIndex());
    const range = new Range(next.col, next.row, next.col, next.row);
    this.view.select(range);
    this.view.reveal(range);
    this.sendEvent('kwe_onSetSearchCurrent', current, found.length);
    return true;
  },
  kwe_endFindText(): void {
    this.workbook?.cleanFindResults();
  },

  /** Replaces the text in the active cell, or in all cells. Answers how many have changed. */
  kwe_replaceText(settings: SearchedText, replacement: string, isAll: boolean): number {
    const { sheet } = this.view;
    if (!this.canEdit() || !sheet) return 0;
    const options = optionsOf(settings, c_oKweFindLookIn.Formulas);
    const { row, col } = sheet.selectionRange.activeCell;
    // Array formulas are changed as a whole only.
    const arrays = sheet.workbook.aWorksheets.flatMap((ws) => ws.getArrayFormulas());
    const isPart = (one: FoundCell): boolean =>
      arrays.some(({ formula, ref }) => formula.ws === one.sheet && ref.contains(one.col, one.row));
    const found = this.findCells(options).filter(
      (one) => (isAll || (one.sheet === sheet && one.row === row && one.col === col)) && !isPart(one),
    );
    if (!found.length) return 0;
    const replace = textReplacer(options, replacement);
    this.withFontsFor(replacement, () =>
      this.view.edit(() => {
        for (const one of found)
          one.sheet._getCell(one.row, one.col, (cell) => cell.setValue(replace(cell.getValueForEdit())));
      }),
    );
    return found.length;
  },
});
