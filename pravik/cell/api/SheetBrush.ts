/*
 * Adds cells to the formatting brush of drawings and their texts. `setPainter` decides by what is
 * active: with a drawing the base class does the work, otherwise a copy of the selected cells is
 * kept in `cells`. `paintCells` later pastes only the formats of that copy.
 */
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { c_oKweFormatPainterState } from '../../common/base/codes/formatPainter.ts';
import { FormatBrush, type PickedFormatting } from '../../word/api/formatting/FormatBrush.ts';
import { type CopiedBlock, copyBlock } from '../clipboard/CopiedBlock.ts';
import { pastedParts } from '../clipboard/pasteBlock.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** Formatting on the pointer of a sheet: that of a drawing, of text in one, or of cells. */
export class SheetBrush extends FormatBrush {
  /**
   * Null while the brush carries no formats of cells.
   */
  private cells: CopiedBlock | null = null;
  private isForSeveral = false;

  constructor(private readonly sheetApi: kwe_spreadsheet_api) {
    super({
      logicDocument: sheetApi.view.objectRender.texts,
      sendEvent: (...event) => sheetApi.sendEvent(...event),
      kwe_registerCallback: (...callback) => sheetApi.kwe_registerCallback(...callback),
    });
  }

  protected override pick(): PickedFormatting | null {
    return this.sheetApi.view.objectRender.controller.getFormatPainterData() as PickedFormatting | null;
  }

  override setPainter(state: number): void {
    const { kOff, kMultiple } = c_oKweFormatPainterState;
    const { sheetApi } = this;
    const isForCells = state !== kOff && !sheetApi.view.objectRender.isActive;
    const area = isForCells ? sheetApi.getCopiedArea() : null;
    // The base is switched off when cells are picked up, so that only one of the two holds
    // formatting.
    super.setPainter(isForCells ? kOff : state);
    if (isForCells && !area) sheetApi.view.allows(c_oKweError.ID.SeveralRanges);
    // Without an area this becomes null, so switching off also drops the copy.
    this.cells = area && copyBlock(area.sheet, area.ranges, ...area.areWhole);
    this.isForSeveral = state === kMultiple;
    // The base was told `kOff`, so the real state is sent here, after it.
    if (this.cells) sheetApi.sendEvent('kwe_onPaintFormatChanged', state);
  }

  /** Gives the selected cells the formats that were picked up from others. Answers whether there are such. */
  paintCells(): boolean {
    const { cells, sheetApi } = this;
    if (!cells) return false;
    // This empties `this.cells`; the paste below works because `cells` was read before.
    if (!this.isForSeveral) this.setPainter(c_oKweFormatPainterState.kOff);
    sheetApi.pasteOfBlock(cells, pastedParts.formats)?.put();
    return true;
  }
}
