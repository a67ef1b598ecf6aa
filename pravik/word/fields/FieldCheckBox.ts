/*
 * Measures the check box of a form field in the font of its text and draws it as four frame lines,
 * with a cross when it is checked. measure has to run before draw, since draw takes its edges from
 * the width, ascent and descent that measure stores, and these start at 0.
 */
import { fontslot_ASCII } from '../../common/base/codes/fontSlots.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import type { CTextMeasurer } from '../../common/fonts/CTextMeasurer.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { c_oKweLineDrawingRule as rule } from '../../common/graphics/constants.ts';
import type { FFData } from './FFData.ts';

const frame = 0.75 * g_dKoef_pt_to_mm;
const crossPen = 0.5 * g_dKoef_pt_to_mm;

/** The box that a form field of an older document draws: a square as high as a line of its text. */
export class FieldCheckBox {
  ascent = 0;
  descent = 0;
  width = 0;

  measure(measurer: CTextMeasurer, textPr: CTextPr, data: FFData | null): void {
    const own = textPr.Copy();
    // A fixed size of 24 half points comes back as 12 points. Without data, or with automatic
    // size, the size of the text times its font coefficient counts.
    own.FontSize =
      data && !data.isCheckBoxAutoSize() ? data.getCheckBoxSize() : textPr.FontSize! * textPr.getFontCoef();
    measurer.SetTextPr(own as Parameters<CTextMeasurer['SetTextPr']>[0]);
    measurer.SetFontSlot(fontslot_ASCII, 1);
    this.width = measurer.GetHeight();
    this.ascent = measurer.GetAscender();
    // The sign is turned so that draw can add the descent to the baseline y to reach the lower
    // edge.
    this.descent = -measurer.GetDescender();
  }

  draw(x: number, y: number, graphics: CGraphicsBase, isChecked: boolean): void {
    const [left, right] = [x + frame, x + this.width - frame];
    const [top, bottom] = [y - this.ascent + frame, y + this.descent - frame];
    graphics.drawHorLineExt(rule.Top, top, left, right, frame, 0, 0);
    graphics.drawHorLineExt(rule.Bottom, bottom, left, right, frame, 0, 0);
    graphics.drawVerLine(rule.Left, left, top, bottom, frame);
    graphics.drawVerLine(rule.Right, right, top, bottom, frame);
    if (!isChecked) return;
    const pen = frame / 2;
    graphics.p_width(crossPen * 1000);
    for (const [from, to] of [
      [top + pen, bottom - pen],
      [bottom - pen, top + pen],
    ] as const) {
      graphics._s();
      graphics._m(left + pen, from);
      graphics._l(right - pen, to);
      graphics.ds();
    }
  }
}
