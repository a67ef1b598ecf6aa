import { methodsOf } from '../../common/base/methods.ts';
import type { ShownCells } from '../../common/shapes/objects/embeddedWorkbook.ts';
import { Range } from '../base/Range.ts';
import { readSource } from '../external/update/readSource.ts';
import { takeOthersCells } from '../external/update/takeOthersCells.ts';
import { inMillimetres } from '../view/SheetMetrics.ts';
import { OleSizeSelectionRange, oleSizeOf } from '../workbook/OleSizeSelectionRange.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** Dots for a pixel of the sheet: the picture is printed, too. */
const density = 3;
const largest = 4000;
/** Nobody reads more of a picture. */
const [mostColumns, mostRows] = [20, 50];
const lastSeen = (used: Range | null): [column: number, row: number] => [
  Math.min(used?.c2 ?? 0, mostColumns - 1),
  Math.min(used?.r2 ?? 0, mostRows - 1),
];

/** A workbook that stands in a document: which cells are shown there, and what others do with it meanwhile. */
export const oleSizeApi = methodsOf<kwe_spreadsheet_api>()({
  /**
   * Somebody else has changed the workbook, too: from `before`, as it was opened here, to `now`. Takes that over, and answers
   * which cells both have changed, and what the other has there: these stay as they are here.
   */
  kwe_takeOthersCells(before: Uint8Array, now: Uint8Array): string[] {
    const { workbook } = this;
    const [old, other] = [before, now].map((binary) => workbook && readSource(workbook, new Uint8Array(binary)));
    const kept: string[] = [];
    if (workbook && old && other) this.edit(() => void kept.push(...takeOthersCells(workbook, old, other)));
    return kept;
  },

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
  /** These cells as a picture, in the fonts that the sheet is shown in. */
  async kwe_drawOleRange(): Promise<ShownCells | null> {
    const { view, workbook } = this;
    const { sheet, metrics } = view;
    if (!workbook || !sheet || !metrics || sheet.isChart) return null;
    const used = sheet.getMinimalRange();
    const range = oleSizeOf(workbook) ?? new Range(0, 0, ...lastSeen(used));
    const box = metrics.boxOf(range);
    const scale = Math.min(density, largest / Math.max(box.w, box.h, 1));
    const canvas = document.createElement('canvas');
    canvas.width = Math.max(1, Math.round(box.w * scale));
    canvas.height = Math.max(1, Math.round(box.h * scale));
    view.drawCells(canvas, range, box, scale);
    const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve));
    if (!blob) return null;
    const { w: width, h: height } = inMillimetres(box);
    return { png: new Uint8Array(await blob.arrayBuffer()), width, height };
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
