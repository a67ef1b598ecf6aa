/*
 * Works out the label in front of a paragraph, measures it and draws it. Measuring comes first: it
 * stores the label's string and its formatting, merged from the paragraph's first text and the
 * bullet's own settings, and drawing reads both from there. When the number, the text's formatting
 * or the bullet's settings change, it has to be measured again. Characters and numbers are drawn
 * as text, while a picture is scaled to the font size and has no string.
 */
import {
  numbering_presentationnumfrmt_Blip,
  numbering_presentationnumfrmt_Char,
  numbering_presentationnumfrmt_None,
} from '../../base/codes/bullets.ts';
import { g_image_loader } from '../../base/globals.ts';
import { KweCommon } from '../../base/namespaces.ts';
import { g_dKoef_pt_to_mm } from '../../base/units.ts';
import type { CTextMeasurer } from '../../fonts/CTextMeasurer.ts';
import type { ClrMap } from '../../format/colors/ClrMap.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import { CreateSolidFillRGB } from '../../format/fills/createFill.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { getSourceImageSize } from '../../images/getSourceImageSize.ts';
import { CRFonts } from '../text/CRFonts.ts';
import { CTextPr } from '../text/CTextPr.ts';
import { GetFontSlotByTextPr } from '../text/GetFontSlotByTextPr.ts';
import { drawLabel, type LabelMeasurer, type LabelPart, measureLabel } from '../text/labelText.ts';
import { getAdaptedNumberingFormat, getHighlightForNumbering, isAutoNumbering } from './autoNumbering.ts';

interface NumberFormats {
  IntToNumberFormat(value: number, format: number): string;
}

/** The height of a picture bullet in millimetres, for each point of the font size. */
const kHeightImageBullet = 0.8 * g_dKoef_pt_to_mm;

/** The bullet or number in front of a paragraph of a drawing or a slide. */
export class CPresentationBullet {
  /** A `numbering_presentationnumfrmt_` number. */
  m_nType: number = numbering_presentationnumfrmt_None;
  /**
   * Null counts as 1 when it is asked for.
   */
  m_nStartAt: number | null = null;
  m_sChar: string | null = null;
  m_oColor = { r: 0, g: 0, b: 0, a: 255 };
  /** Colour, font and size are those of the paragraph's first text. */
  m_bColorTx = true;
  m_bFontTx = true;
  /**
   * Goes before `m_bSizePct` when set. It is off by default, yet a share of 1 gives the text's
   * size just the same.
   */
  m_bSizeTx = false;
  /**
   * While the colour follows the text, each merge overwrites this with the text's fill, because
   * drawing takes the colour from here.
   */
  Unifill: CUniFill | null = null;
  m_sFont = 'Arial';
  /** A share of the text's size or, without `m_bSizePct`, a size in points. */
  m_dSize = 1;
  m_bSizePct = true;
  m_sSrc: string | null = null;
  // What was measured last.
  m_oTextPr: CTextPr | null = null;
  m_nNum: number | null = null;
  m_sString: string | null = null;

  Get_Type(): number {
    return this.m_nType;
  }

  Get_StartAt(): number {
    return this.m_nStartAt ?? 1;
  }

  IsNumbered(): boolean {
    return isAutoNumbering(this.m_nType);
  }

  IsNone(): boolean {
    return this.m_nType === numbering_presentationnumfrmt_None;
  }

  /**
   * What was measured last stays behind, so a copy draws nothing until it is measured itself. The
   * fill is duplicated, not shared.
   */
  Copy(): CPresentationBullet {
    const copy = new CPresentationBullet();
    const { r, g, b } = this.m_oColor;
    copy.m_nType = this.m_nType;
    copy.m_nStartAt = this.m_nStartAt;
    copy.m_sChar = this.m_sChar;
    copy.m_oColor = { r, g, b, a: 255 };
    copy.m_bColorTx = this.m_bColorTx;
    copy.m_bFontTx = this.m_bFontTx;
    copy.m_bSizeTx = this.m_bSizeTx;
    copy.Unifill = this.Unifill?.createDuplicate() ?? null;
    copy.m_sFont = this.m_sFont;
    copy.m_dSize = this.m_dSize;
    copy.m_bSizePct = this.m_bSizePct;
    copy.m_sSrc = this.m_sSrc;
    return copy;
  }

  /** The label of a number, which is the one argument or the last of three. */
  GetDrawingText(...values: unknown[]): string {
    if (this.m_nType === numbering_presentationnumfrmt_Char) return this.m_sChar ?? '';
    if (!this.IsNumbered()) return '';
    // With any other count of arguments, or a value that is not a number, such as null, the label
    // is that of 1.
    const given = values.length === 1 ? values[0] : values.length === 3 ? values[2] : undefined;
    const number = typeof given === 'number' ? given : 1;
    const { IntToNumberFormat } = KweCommon as unknown as NumberFormats;
    const text = IntToNumberFormat(number, getAdaptedNumberingFormat(this.m_nType));
    return getHighlightForNumbering(this.m_nType, text);
  }

  /**
   * For a text of 20 points and an `m_dSize` of 0.5, the result is 10 as a share and 0.5 points
   * otherwise. A share of an unknown size stays unknown, but a size in points needs no text.
   */
  private sizeFor(textSize: number | undefined): number | undefined {
    if (this.m_bSizeTx) return textSize;
    if (!this.m_bSizePct) return this.m_dSize;
    return textSize === undefined ? undefined : textSize * this.m_dSize;
  }

  /** Computes the formatting of the label from that of the paragraph's first text. */
  MergeTextPr(firstTextPr: CTextPr): void {
    // Works on a copy, since underline and vertical alignment are taken off for the label only and
    // the paragraph's text must keep them.
    const textPr = firstTextPr.Copy();
    textPr.Underline = false;
    textPr.VertAlign = undefined;
    // A bullet that should have its own colour but has no fill falls back to the text's, too. The
    // text's fill goes before its plain colour, and black stands in when it has neither.
    if (this.m_bColorTx || !this.Unifill) {
      const { r, g, b } = firstTextPr.Color ?? { r: 0, g: 0, b: 0 };
      this.Unifill = textPr.Unifill ?? CreateSolidFillRGB(r, g, b);
    }
    const own = new CTextPr();
    const ownFonts = new CRFonts();
    ownFonts.SetAll(this.m_sFont);
    own.RFonts = this.m_bFontTx ? firstTextPr.RFonts : ownFonts;
    own.Unifill = this.Unifill;
    own.FontSize = this.sizeFor(firstTextPr.FontSize);
    own.FontSizeCS = this.sizeFor(firstTextPr.FontSizeCS);
    const isNumbered = this.IsNumbered();
    // For a bullet this is false and not unset: an unset value would let the bold of the copied
    // text formatting through the merge.
    own.Bold = isNumbered && firstTextPr.Bold;
    own.Italic = isNumbered && firstTextPr.Italic;
    own.BoldCS = isNumbered && firstTextPr.BoldCS;
    own.ItalicCS = isNumbered && firstTextPr.ItalicCS;
    textPr.Merge(own);
    this.m_oTextPr = textPr;
  }

  /**
   * The height follows the font size and the width keeps the proportions of the image: at 20
   * points the height is 0.8 × 20 = 16 points, in millimetres, and an image of 100 by 50 becomes
   * twice as wide as that. A source height of 0 is divided by as 1. Needs the merged formatting;
   * without it both sizes are 0.
   */
  private get pictureSize(): { width: number; height: number } {
    const { width, height } = getSourceImageSize(this.m_sSrc ?? '');
    const lineHeight = (this.m_oTextPr?.FontSize ?? 0) * kHeightImageBullet;
    return { width: (width * lineHeight) / (height || 1), height: lineHeight };
  }

  /** All of a label is set in the slot of its first character. */
  private get label(): [LabelPart] {
    // Callers must have ruled out an empty string, which has no first code point, and must have
    // merged the formatting.
    const text = this.m_sString!;
    return [{ text, isNumber: true, slot: GetFontSlotByTextPr(text.codePointAt(0)!, this.m_oTextPr!) }];
  }

  Measure(
    context: LabelMeasurer & Pick<CTextMeasurer, 'GetTextPr'>,
    firstTextPr: CTextPr,
    number: number | null,
    theme?: CTheme | null,
  ): { Width: number } {
    this.m_nNum = number;
    this.m_sString = this.GetDrawingText(number);
    // Has to come before the picture's size is asked for, which depends on the merged font size.
    this.MergeTextPr(firstTextPr);
    if (this.m_nType === numbering_presentationnumfrmt_Blip) return { Width: this.pictureSize.width };
    if (!this.m_sString) return { Width: 0 };
    // The measurer is shared with the text around the label, so its formatting is remembered here
    // and put back below. Pictures and empty labels return earlier and never touch it.
    const before = context.GetTextPr();
    const { Width } = measureLabel(context, this.label, this.m_oTextPr!, theme);
    if (before) context.SetTextPr(before, theme);
    return { Width };
  }

  /** Draws what was measured last, from a point of the baseline to the right. */
  Draw(
    x: number,
    y: number,
    graphics: CGraphicsBase,
    theme?: CTheme | null,
    colorMap?: ClrMap | null,
    isRtl = false,
  ): void {
    if (!this.m_oTextPr) return;
    if (this.m_nType === numbering_presentationnumfrmt_Blip) {
      const { width, height } = this.pictureSize;
      const picture = this.m_sSrc && (g_image_loader?.getFullImageSrc2(this.m_sSrc) ?? this.m_sSrc);
      // `y` is the baseline, so the picture stands on it with its top one height above. Without a
      // source nothing is drawn.
      if (picture) graphics.drawImage(picture, x, y - height, width, height);
      return;
    }
    if (!this.m_sString) return;
    // Must come before the colour is read: only this call is given the theme and the colour map,
    // on which the colour may depend.
    this.Unifill?.check(theme, colorMap);
    const { R, G, B, A } = this.Unifill?.getRGBAColor() ?? { R: 0, G: 0, B: 0, A: 255 };
    graphics.b_color1(R, G, B, A);
    drawLabel(graphics, x, y, this.label, this.m_oTextPr, theme, isRtl);
  }
}
