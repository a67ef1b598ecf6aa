/*
 * Gives a run its horizontal rules for notes. Measure has to run before Draw and GetWidth: it
 * takes the height of the font and the column of the run's paragraph, and leaves the offset and
 * width that the other two read. The concrete classes differ in their type code and in the
 * greatest length they allow, so the measuring and drawing stay in one place.
 */
import { fontslot_ASCII } from '../../../common/base/codes/fontSlots.ts';
import { para_ContinuationSeparator, para_Separator } from '../../../common/base/codes/paraItems.ts';
import type { CTextMeasurer } from '../../../common/fonts/CTextMeasurer.ts';
import type { CTheme } from '../../../common/format/theme/CTheme.ts';
import { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import type { ParagraphContentDrawState } from '../../paragraph/drawing/ParagraphContentDrawState.ts';
import type { ParaRun } from '../ParaRun.ts';

/** The length of the line above the notes of a page. */
const separatorLength = 50.8;
const lineWidth = 0.25;

abstract class NoteLine extends CRunElementBase {
  private width = 0;
  private lineY = 0;

  /** As long as the column allows, or at most so long. */
  protected abstract readonly length: number;

  override GetFontSlot(): number {
    return fontslot_ASCII;
  }

  override GetWidth(): number {
    return this.width;
  }

  override Measure(measurer: CTextMeasurer, textPr: CTextPr, _theme: CTheme | null, run: ParaRun): void {
    measurer.SetFontSlot(fontslot_ASCII, textPr.getFontCoef());
    // The rule is drawn a quarter of the font height off the baseline, so its place follows the
    // size of the run's text.
    this.lineY = measurer.GetHeight() * 0.25;
    const paragraph = run.Paragraph;
    const column = paragraph ? paragraph.XLimit - paragraph.X : 0;
    // In a column of 165 the separator gets min(50.8, 165) = 50.8 and the continuation line the
    // full 165. Without a paragraph, or where the column has no positive width, 50.8 bounds both,
    // so that Number.MAX_VALUE does not end up as a width.
    this.width = column > 0 ? Math.min(this.length, column) : Math.min(this.length, separatorLength);
  }

  override Draw(x: number, y: number, graphics: CGraphicsBase, _state: ParagraphContentDrawState): void {
    graphics.p_color(0, 0, 0, 255);
    graphics.drawHorLine(1, y - this.lineY, x, x + this.width, lineWidth);
  }
}

/** The line between the text and its notes. */
export class CRunSeparator extends NoteLine {
  protected readonly length = separatorLength;

  get Type(): number {
    return para_Separator;
  }

  override Copy(): CRunSeparator {
    return new CRunSeparator();
  }
}

/** The line above notes that go on from the page before. */
export class CRunContinuationSeparator extends NoteLine {
  protected readonly length = Number.MAX_VALUE;

  get Type(): number {
    return para_ContinuationSeparator;
  }

  override Copy(): CRunContinuationSeparator {
    return new CRunContinuationSeparator();
  }
}
