import { methodsOf } from '../../common/base/methods.ts';
import { OleSizeSelectionRange, oleSizeOf } from '../workbook/OleSizeSelectionRange.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** Which cells a document shows in which the workbook stands. */
export const oleSizeApi = methodsOf<kwe_spreadsheet_api>()({
  /** Starts the choice of these cells: what is selected from now on has a frame. To end it takes over the last selection. */
  kwe_setOleSizeMode(isOn: boolean): void {
    const { view, workbook, oleSize: chosen } = this;
    const { sheet } = view;
    if (isOn === (chosen !== null) || !workbook || !sheet || !this.canEdit()) return;
    if (isOn) {
      const range = oleSizeOf(workbook) ?? sheet.getMinimalRange() ?? view.selectedRange;
      this.oleSize = new OleSizeSelectionRange(sheet, range);
      this.oleSize.addPointToLocalHistory(true);
      view.select(range.clone());
      view.reveal(range);
    } else {
      this.oleSize = null;
      const [before, after] = [chosen!.getFirstFromLocalHistory(), chosen!.getLastFromLocalHistory()];
      if (!oleSizeOf(workbook)?.isEqual(after!) || !before!.isEqual(after!)) {
        chosen!.addToGlobalHistory();
        this.onDocumentChanged();
        this.sendUndoState();
      }
    }
    this.followOleSize();
  },
  /** The cells that are selected while somebody chooses are those that will be shown. */
  followOleSize(): void {
    const { oleSize: chosen, view } = this;
    if (chosen && chosen.worksheet === view.sheet && !this.drawnTexts) {
      chosen.assign2(view.selectedRange);
      chosen.addPointToLocalHistory();
    }
    view.movedFrame.showSize(chosen && { sheet: chosen.worksheet!, range: chosen.getLast() });
  },
});
