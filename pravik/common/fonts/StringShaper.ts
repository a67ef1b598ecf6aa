/*
 * Shapes a string into grapheme numbers and widths, kept in two parallel arrays. Shape starts with
 * fresh arrays, feeds the code points one by one to the inherited shaper and flushes the last
 * word, which would otherwise stay pending. Without text properties, the ASCII slot and the
 * default font info serve.
 */
import { HB_DIRECTION } from '#fontengine/index.ts';
import { fontslot_ASCII } from '../base/codes/fontSlots.ts';
import { KweWord } from '../base/namespaces.ts';
import { type CTextFontInfo, DEFAULT_TEXTFONTINFO } from './CTextFontInfo.ts';
import { CTextShaper } from './CTextShaper.ts';

/** Text properties, as far as shaping a string needs them. */
export interface StringTextPr {
  GetFontInfo(slot: number): CTextFontInfo;
}

interface SlotRule {
  GetFontSlotByTextPr?(codePoint: number, textPr: StringTextPr): number;
}

/** Turns code points with text properties into graphemes and their widths. */
export class StringShaper extends CTextShaper {
  textPr: StringTextPr | null = null;
  codePoints: number[] = [];
  graphemes: number[] = [];
  widths: number[] = [];

  Shape(codePoints: readonly number[], textPr: StringTextPr | null = null): void {
    this.textPr = textPr;
    this.codePoints = [...codePoints];
    this.graphemes = [];
    this.widths = [];
    for (const codePoint of this.codePoints) this.AppendToString(codePoint);
    this.FlushWord();
  }

  GetGraphemes(): number[] {
    return this.graphemes;
  }

  GetWidths(): number[] {
    return this.widths;
  }

  /**
   * A cluster without code points adds nothing, so both arrays stay equally long. BufferIndex
   * counts code points, not graphemes: "ffi" as one ligature adds one entry but moves it by 3,
   * backwards in right-to-left text.
   */
  FlushGrapheme(grapheme: number, width: number, codePointsCount: number): void {
    if (codePointsCount <= 0) return;
    this.graphemes.push(grapheme);
    this.widths.push(width);
    this.BufferIndex += this.IsRtlDirection() ? -codePointsCount : codePointsCount;
  }

  GetFontSlot(codePoint: number): number {
    if (!this.textPr) return fontslot_ASCII;
    return (KweWord as SlotRule).GetFontSlotByTextPr?.(codePoint, this.textPr) ?? fontslot_ASCII;
  }

  override GetDirection(): number {
    return HB_DIRECTION.HB_DIRECTION_LTR;
  }

  GetFontInfo(slot: number): CTextFontInfo {
    return this.textPr?.GetFontInfo(slot) ?? DEFAULT_TEXTFONTINFO;
  }
}
