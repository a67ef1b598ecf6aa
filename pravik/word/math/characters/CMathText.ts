import {
  STY_BI,
  STY_BOLD,
  STY_ITALIC,
  TXT_ROMAN,
  TXT_SANS_SERIF,
  TXT_SCRIPT,
} from '../../../common/base/codes/equations.ts';
import { fontslot_ASCII } from '../../../common/base/codes/fontSlots.ts';
import {
  para_Math_Ampersand,
  para_Math_BreakOperator,
  para_Math_Placeholder,
  para_Math_Text,
} from '../../../common/base/codes/paraItems.ts';
import { g_oTextMeasurer } from '../../../common/base/globals.ts';
import type { CMemory } from '../../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../../common/base/memory/FT_Stream2.ts';
import { DrawGrapheme, GetGraphemeWidth, NO_GRAPHEME } from '../../../common/fonts/graphemes.ts';
import { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { GetFontSlotByTextPr } from '../../../common/formatting/text/GetFontSlotByTextPr.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { styleOf } from '../../../common/graphics/slotFont.ts';
import { TYPE } from '../../../common/text/KweBidi.ts';
import { registerRunElement } from '../../run/elements/readElement.ts';
import type { GapKind, ObjectWithGaps } from '../layout/CMathGapsInfo.ts';
import { getLean, mathFontName } from '../layout/mathFont.ts';
import { CMathPosition } from '../layout/records.ts';
import {
  getOperatorKind,
  isOpening,
  isOperator,
  isSeparator,
  isSpecialOperator,
  OperatorKind,
} from './operatorKinds.ts';
import { styledCodePoint } from './styledCodePoint.ts';

/** Shown in an argument with nothing in it. */
export const placeholderCode = 0x2b1a;

/** How the characters of a run are set. */
export interface MathRunLook {
  readonly textPr: CTextPr;
  readonly fontSize: number;
  readonly scr: number;
  readonly sty: number;
  /** Ordinary text: its letters come as they are, and its operators stand close. */
  readonly nor: boolean;
}

const isLetter = (code: number): boolean =>
  (code > 64 && code < 91) ||
  (code > 96 && code < 123) ||
  code === 0x131 ||
  code === 0x237 ||
  (code > 912 && code < 938) ||
  (code > 944 && code < 970);

/** Whether a letter leans in an alphabet and a style. */
export const isInclined = (code: number, scr: number, sty: number): boolean =>
  isLetter(code) &&
  (scr === TXT_SCRIPT || ((sty === STY_ITALIC || sty === STY_BI) && (scr === TXT_ROMAN || scr === TXT_SANS_SERIF)));

/** A character of an equation. */
export abstract class CMathBaseText extends CRunElementBase implements ObjectWithGaps {
  value: number | null = null;
  readonly pos = new CMathPosition();
  GapLeft = 0;
  GapRight = 0;
  /** At the edge of a line an operator needs no room on that side. */
  bEmptyGapLeft = false;
  bEmptyGapRight = false;
  /** Ordinary text, whose operators stand close. */
  isText = false;
  /** Stands in a row of an equation array. */
  isInArray = false;
  /** The ink of the character: its reach above and below the baseline, and its advance. */
  ascent = 0;
  descent = 0;
  glyphWidth = 0;
  /** By how much the letter leans over an upright one behind it; 0 before another that leans. */
  lean = 0;
  /** The room that it is, in place of a sign: the mark that parts an equation from its number. */
  spread: number | null = null;
  /** Belongs to words that run from right to left. */
  isFromRight = false;
  protected grapheme = NO_GRAPHEME;
  protected fontSize = 0;

  override IsMathText(): boolean {
    return true;
  }

  override GetCodePoint(): number {
    return this.value ?? 0;
  }

  override GetFontSlot(): number {
    return fontslot_ASCII;
  }

  /** Signs between two words from the right don't join these: the equation goes on from left to right. */
  override getBidiType(): number {
    return this.isFromRight ? TYPE.R : TYPE.L;
  }

  IsAlignPoint(): boolean {
    return false;
  }

  Update_StateGapLeft(isEmpty: boolean): void {
    this.bEmptyGapLeft = isEmpty;
  }

  Update_StateGapRight(isEmpty: boolean): void {
    this.bEmptyGapRight = isEmpty;
  }

  get leftGap(): number {
    return this.bEmptyGapLeft ? 0 : this.GapLeft;
  }

  override GetWidth(): number {
    if (this.spread !== null) return this.spread;
    return this.glyphWidth + this.lean + this.leftGap + (this.bEmptyGapRight ? 0 : this.GapRight);
  }

  abstract getGapKind(): GapKind;
  abstract measureIn(look: MathRunLook): void;

  protected setGlyph(code: number, look: MathRunLook): void {
    const { textPr, fontSize, nor, scr, sty } = look;
    this.isFromRight = false;
    const font = textPr.GetFontInfo(GetFontSlotByTextPr(code, textPr));
    // Text fonts lack many signs, and the placeholder is one of the mathematics font anyway.
    const isSpecial = code === placeholderCode || (!nor && isSpecialOperator(code));
    const isOfMathematics = isSpecial || font.Name === mathFontName;
    const name = isOfMathematics ? mathFontName : font.Name;
    let style = nor ? styleOf(textPr.Bold === true, textPr.Italic === true) : 0;
    if (!isOfMathematics && !nor) style = styleOf(sty === STY_BOLD || sty === STY_BI, isInclined(code, scr, sty));
    // The alphabets of mathematics are characters of their own.
    const shown = isOfMathematics && !nor ? styledCodePoint(code, scr, sty) : code;
    this.grapheme = g_oTextMeasurer.GetGraphemeByUnicode(shown, name, style);
    this.fontSize = fontSize;
    g_oTextMeasurer.SetFontInternal(name, fontSize, style);
    const { Ascent, Height } = g_oTextMeasurer.MeasureCode(shown);
    this.ascent = Ascent;
    this.descent = Height - Ascent;
    this.glyphWidth = GetGraphemeWidth(this.grapheme) * fontSize;
    this.lean = isOfMathematics && !nor && isInclined(code, scr, sty) ? getLean(shown, fontSize) : 0;
  }

  /** Takes the form that the letter has among those beside it, with its width for letters of one point. */
  setJoined(grapheme: number, width: number): void {
    this.isFromRight = true;
    this.grapheme = grapheme;
    this.glyphWidth = width * this.fontSize;
    this.lean = 0;
  }

  override Draw(x: number, y: number, graphics: CGraphicsBase): void {
    if (this.grapheme === NO_GRAPHEME || this.spread !== null) return;
    DrawGrapheme(this.grapheme, graphics, x + this.leftGap, y, this.fontSize);
  }

  override Write_ToBinary(writer: CMemory): void {
    super.Write_ToBinary(writer);
    writer.WriteLong(this.value ?? -1);
  }

  override Read_FromBinary(reader: FT_Stream2): void {
    const value = reader.GetLong();
    this.value = value < 0 ? null : value;
  }
}

/** A letter, a digit, an operator or another sign. */
export class CMathText extends CMathBaseText {
  private kind = para_Math_Text;
  isUnary = false;

  constructor(code?: number) {
    super();
    if (code !== undefined) this.add(code);
  }

  get Type(): number {
    return this.kind;
  }

  add(code: number): void {
    this.value = code;
    if (code === placeholderCode) this.kind = para_Math_Placeholder;
    else this.kind = isOperator(code) ? para_Math_BreakOperator : para_Math_Text;
  }

  override IsPlaceholder(): boolean {
    return this.kind === para_Math_Placeholder;
  }

  override IsMathText(): boolean {
    return !this.IsPlaceholder();
  }

  override IsDigit(): boolean {
    return this.value !== null && this.value >= 0x30 && this.value <= 0x39;
  }

  /** A line may end here. */
  IsBreakOperator(): boolean {
    return this.kind === para_Math_BreakOperator && !this.isText && !this.isUnary;
  }

  Is_InclineLetter(look: MathRunLook): boolean {
    return this.value !== null && !look.nor && isInclined(this.value, look.scr, look.sty);
  }

  getGapKind(): GapKind {
    const code = this.value ?? 0;
    if (this.isText) return { operator: OperatorKind.Default };
    const numeral = this.IsDigit() ? 'digit' : code === 0x2c ? 'comma' : null;
    return { operator: getOperatorKind(code), isOpening: isOpening(code), isApartRight: isSeparator(code), numeral };
  }

  measureIn(look: MathRunLook): void {
    this.setGlyph(this.value ?? 0x20, look);
  }

  Copy(): CMathText {
    return new CMathText(this.value ?? undefined);
  }

  override Read_FromBinary(reader: FT_Stream2): void {
    super.Read_FromBinary(reader);
    if (this.value !== null) this.add(this.value);
  }
}

/** An ampersand; in an equation array, a place at which the rows are aligned, and no character. */
export class CMathAmp extends CMathBaseText {
  override value = 0x26;

  get Type(): number {
    return para_Math_Ampersand;
  }

  override IsAlignPoint(): boolean {
    return this.isInArray && !this.isText;
  }

  /** An alignment point is as wide as its row needs it. */
  setAlignWidth(width: number): void {
    this.glyphWidth = width;
  }

  getGapKind(): GapKind {
    return { operator: OperatorKind.Default };
  }

  measureIn(look: MathRunLook): void {
    this.setGlyph(this.value, look);
    if (!this.IsAlignPoint()) return;
    this.ascent = 0;
    this.descent = 0;
    this.glyphWidth = 0;
  }

  override Draw(x: number, y: number, graphics: CGraphicsBase): void {
    if (!this.IsAlignPoint()) super.Draw(x, y, graphics);
  }

  Copy(): CMathAmp {
    return new CMathAmp();
  }
}

for (const make of [
  () => new CMathText(),
  () => new CMathText(placeholderCode),
  () => new CMathText(0x2b),
  () => new CMathAmp(),
])
  registerRunElement(make);

/** The element for a character of an equation's text. */
export const createMathElement = (code: number): CMathText | CMathAmp =>
  code === 0x26 ? new CMathAmp() : new CMathText(code);
