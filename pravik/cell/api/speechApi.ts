import { methodsOf } from '../../common/base/methods.ts';
import type { SpokenSelectionState } from '../../common/view/speech/descriptions.ts';
import { textStateOf } from '../../common/view/speech/textState.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** What screen readers are told. */
export const speechApi = methodsOf<kwe_spreadsheet_api>()({
  getSelectionState(): SpokenSelectionState | null {
    const { sheet } = this.view;
    if (!sheet || !this.workbook) return null;
    const texts = this.drawnTexts;
    if (texts?.targetContent) {
      const paragraph = texts.GetCurrentParagraph(true);
      return paragraph && textStateOf(paragraph);
    }
    if (texts) return [{ selection: texts.layer.controller.getSelectedArray().map((object) => ({ object })) }];
    const { row, col } = sheet.selectionRange.activeCell;
    const cell = sheet.getCell3(row, col);
    const range = this.view.selectedRange;
    // Merged cells are one.
    const isCell = sheet.mergeManager.getByCell(row, col)?.bbox.isEqual(range) ?? range.isOneCell();
    const text = sheet.isUserProtectedRangesCanView(row, col) ? cell.getValue() : '';
    const edited = cell.getValueForEdit();
    return {
      kind: 'cells',
      sheet: sheet.getName(),
      range: isCell ? cell.getName() : range.getName(),
      text,
      formula: edited.startsWith('=') && edited !== text ? edited : '',
      hints: [...this.view.filterButtons.hints, ...this.view.entryHelp.hints].join('. '),
    };
  },
});
