/*
 * Tells listeners when a key is pressed and describes what is selected at that moment. The key
 * events carry no description; `getSelectionState` works it out afresh on each call, from text in
 * a drawing, then selected drawings, then cells.
 */
import { EUnderline } from '../../common/base/codes/cellFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { drawingsStateOf, type SpokenSelectionState, say } from '../../common/view/speech/descriptions.ts';
import { letterFormatsOf, textStateOf } from '../../common/view/speech/textState.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** What screen readers are told. */
export const speechApi = methodsOf<kwe_spreadsheet_api>()({
  /** Tells when a key begins and has done its work. What the cells leave, the page answers behind them. */
  announceKeys(): void {
    // Capturing lets this run before the handlers that keys reach while bubbling, so the first
    // event still finds the old selection.
    this.view.grid.addEventListener(
      'keydown',
      (event) => {
        // What is being typed is read by the screen reader itself.
        if (this.view.editor.place) return;
        this.sendEvent('kwe_onBeforeKeyDown');
        // The timeout waits until the handlers of this key press have run, so a state read then
        // includes their synchronous changes.
        setTimeout(() => this.sendEvent('kwe_onKeyDown', event));
      },
      { capture: true },
    );
  },

  getSelectionState(): SpokenSelectionState | null {
    const { sheet } = this.view;
    if (!sheet || !this.workbook) return null;
    const texts = this.drawnTexts;
    // A cursor inside a drawing's text goes first, as the drawing around it would otherwise be
    // described instead.
    if (texts?.targetContent) {
      const paragraph = texts.GetCurrentParagraph(true);
      return paragraph && textStateOf(paragraph);
    }
    if (texts) return drawingsStateOf(texts.layer.controller.getSelectedArray());
    const { row, col } = sheet.selectionRange.activeCell;
    const cell = sheet.getCell3(row, col);
    const range = this.view.selectedRange;
    // Merged cells are one.
    const merged = sheet.mergeManager.getByCell(row, col)?.bbox;
    // With A1:B2 merged, selecting just that block counts as one cell: the range reads A1, with
    // the hint that it is merged through B2. Selecting A1:C3 gives that range and A1 as the active
    // cell.
    const isCell = merged?.isEqual(range) ?? range.isOneCell();
    const mergedHints = merged ? [say('merged through %1', sheet.getCell3(merged.r2, merged.c2).getName())] : [];
    const text = sheet.isUserProtectedRangesCanView(row, col) ? cell.getValue() : '';
    const font = cell.getFont();
    const edited = cell.getValueForEdit();
    return {
      kind: 'cells',
      sheet: sheet.getName(),
      range: isCell ? cell.getName() : range.getName(),
      ...(!isCell && { active: cell.getName() }),
      text,
      formula: edited.startsWith('=') && edited !== text ? edited : '',
      letterFormats: letterFormatsOf({
        Bold: font.getBold(),
        Italic: font.getItalic(),
        Underline: font.getUnderline() !== EUnderline.underlineNone,
        Strikeout: font.getStrikeout(),
      }),
      hints: [...mergedHints, ...this.view.filterButtons.hints, ...this.view.entryHelp.hints].join('. '),
    };
  },
});
