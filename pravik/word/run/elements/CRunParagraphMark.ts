import { fontslot_ASCII } from '../../../common/base/codes/fontSlots.ts';
import { para_End } from '../../../common/base/codes/paraItems.ts';
import type { CTextMeasurer } from '../../../common/fonts/CTextMeasurer.ts';
import { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { TYPE } from '../../../common/text/KweBidi.ts';
import type { ParagraphContentDrawState } from '../../paragraph/drawing/ParagraphContentDrawState.ts';

export const pilcrow = 0xb6;
/** Ends the text of a table cell. */
const cellMark = 0xa4;

/** The end of a paragraph: the last element of its last run. */
export class CRunParagraphMark extends CRunElementBase {
  private width = 0;

  get Type(): number {
    return para_End;
  }

  override IsParaEnd(): boolean {
    return true;
  }

  override getBidiType(): number {
    return TYPE.B;
  }

  override GetFontSlot(): number {
    return fontslot_ASCII;
  }

  override GetWidthVisible(): number {
    return this.width;
  }

  override SetWidthVisible(): void {}

  /** Measures the sign in the formatting of the mark. */
  measureMark(measurer: CTextMeasurer, textPr: CTextPr, isCellEnd: boolean): void {
    measurer.SetFontSlot(fontslot_ASCII, textPr.getFontCoef());
    this.width = measurer.MeasureCode(isCellEnd ? cellMark : pilcrow).Width;
  }

  /** The text properties are in force on the renderer already. Another paragraph may have become the last one since the layout. */
  override Draw(
    x: number,
    y: number,
    graphics: CGraphicsBase,
    { Paragraph: paragraph }: ParagraphContentDrawState,
  ): void {
    graphics.SetFontSlot(fontslot_ASCII, 1);
    graphics.FillTextCode(x, y, paragraph.IsLastParagraphInCell() ? cellMark : pilcrow);
  }

  override Copy(): CRunParagraphMark {
    return new CRunParagraphMark();
  }
}
