/*
 * Fills the empty cells of a comb with a placeholder. SetGapBackground stores the count, sign,
 * font and measures in the RGap fields of the element, and DrawGapsBackground reads them back, so
 * it has to run later. RGap itself is not set here. Both may switch to a font for the placeholder
 * and then set the text's own properties again.
 */
import type { CTextMeasurer } from '../../../common/fonts/CTextMeasurer.ts';
import type { CTheme } from '../../../common/format/theme/CTheme.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { fontNamed } from '../../../common/formatting/text/FontReference.ts';
import { GetFontSlotByTextPr } from '../../../common/formatting/text/GetFontSlotByTextPr.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import type { ParagraphContentDrawState } from '../../paragraph/drawing/ParagraphContentDrawState.ts';

/**
 * Changes a copy, because the caller still needs the original properties to set them again
 * afterwards.
 */
function inFont(textPr: CTextPr, name: string): CTextPr {
  const copy = textPr.Copy();
  copy.RFonts.SetAll(name);
  copy.FontFamily = fontNamed(name);
  return copy;
}

/** Records the empty cells that follow an element, and measures what stands in each. */
export function SetGapBackground(
  element: CRunElementBase,
  count: number,
  charCode: number,
  cellWidth: number,
  measurer: CTextMeasurer,
  font: string | undefined,
  textPr: CTextPr,
  theme: CTheme | null,
  borderWidth: number,
): void {
  element.RGapCount = count;
  element.RGapCharCode = charCode;
  element.RGapFontSlot = GetFontSlotByTextPr(charCode, textPr);
  if (font) {
    element.RGapFont = font;
    measurer.SetTextPr(inFont(textPr, font), theme);
    measurer.SetFontSlot(element.RGapFontSlot, textPr.getFontCoef());
  }
  // Spacing and border count as part of the sign: a sign of 2 with spacing 0.5 and border 0.1 is
  // 2.6 wide. Negative spacing cannot take it below the border, and without a sign the border is
  // all that remains.
  element.RGapCharWidth = charCode
    ? Math.max(measurer.MeasureCode(charCode).Width + (textPr.Spacing ?? 0) + borderWidth, borderWidth)
    : borderWidth;
  element.RGapShift = Math.max(cellWidth, element.RGapCharWidth);
  if (font) measurer.SetTextPr(textPr, theme);
}

/** Draws the placeholder in each empty cell behind an element that begins at `x`. */
export function DrawGapsBackground(
  element: CRunElementBase,
  x: number,
  y: number,
  graphics: CGraphicsBase,
  state: ParagraphContentDrawState,
  textPr: CTextPr,
): void {
  const { RGap, RGapCount, RGapCharCode, RGapFont, RGapShift = 0, RGapCharWidth = 0 } = element;
  if (!RGapCharCode) return;
  if (RGapFont) {
    graphics.SetTextPr(inFont(textPr, RGapFont), state.Theme);
    graphics.SetFontSlot(element.RGapFontSlot!, textPr.getFontCoef());
  }
  if (RGap && RGapCount) {
    const shift = (RGapShift - RGapCharWidth) / 2;
    // The cells are filled from the right end of the element backwards. With a shift of 6 and a
    // sign of 2, each side gets 2: the pen goes back 4, draws, then goes back 2 more, which makes
    // 6 for each cell.
    let left = x + element.GetWidth();
    for (let cell = 0; cell < RGapCount; cell++) {
      left -= shift + RGapCharWidth;
      graphics.FillTextCode(left, y, RGapCharCode);
      left -= shift;
    }
  }
  if (RGapFont) graphics.SetTextPr(textPr, state.Theme);
}
