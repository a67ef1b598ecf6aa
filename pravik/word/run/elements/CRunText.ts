/*
 * Holds one character of text together with the glyph and widths that shaping and line layout give
 * it. SetMetrics has to come before SetWidth, which scales by the font size in the upper half of
 * Flags. A temporary glyph, type and width can lie over the lasting ones; a flag decides which of
 * them the getters and Draw use, and the next SetGrapheme drops them. Optional fields count only
 * while their flag is set, and the saved layout state follows the same flags. A copy takes the
 * code point alone.
 */
import { fontslot_ASCII } from '../../../common/base/codes/fontSlots.ts';
import { para_Text } from '../../../common/base/codes/paraItems.ts';
import { vertalign_Baseline } from '../../../common/base/codes/textFormatting.ts';
import { g_oTextMeasurer, IsCheckSymbols } from '../../../common/base/globals.ts';
import { IsPunctuation } from '../../../common/base/IsPunctuation.ts';
import type { CMemory } from '../../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../../common/base/memory/FT_Stream2.ts';
import { smallcaps_Koef, vaKSize } from '../../../common/base/scriptText.ts';
import { DrawGrapheme, GetGraphemeFont, GetGraphemeWidth, NO_GRAPHEME } from '../../../common/fonts/graphemes.ts';
import { FontPickerByCharacter } from '../../../common/fonts/selection/FontPickerByCharacter.ts';
import {
  CRunElementBase,
  gapFields,
  TEXTWIDTH_DIVIDER,
  toFixedWidth,
} from '../../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { withOwnDot } from '../../../common/text/dottedLetters.ts';
import { FLAG, getType } from '../../../common/text/KweBidi.ts';
import { isWordEnd, softHyphen } from '../../../common/text/lineBreaks.ts';
import type { ParagraphContentDrawState } from '../../paragraph/drawing/ParagraphContentDrawState.ts';
import * as autocorrect from './autocorrectFlags.ts';
import { DrawGapsBackground } from './combGaps.ts';
import { isCombiningMark } from './isCombiningMark.ts';

/** What a character is in the glyph that it became. */
export const CODEPOINT_TYPE = { BASE: 0, LIGATURE: 1, LIGATURE_CONTINUE: 2, COMBINING_MARK: 3 } as const;

/**
 * These flags share the lower 16 bits of a number whose upper 16 hold the font size. The bits
 * 0x0100, 0x0200 and 0x0400 look free but are taken: they are the three type flags moved up by
 * temporaryShift, 0x0010 << 4 = 0x0100 and so on.
 */
const FLAGS_FONTKOEF_SMALLCAPS = 0x0002;
const FLAGS_SPACE_AFTER = 0x0004;
const FLAGS_RTL = 0x0008;
const FLAGS_LIGATURE = 0x0010;
const FLAGS_LIGATURE_CONTINUE = 0x0020;
const FLAGS_COMBINING_MARK = 0x0040;
const FLAGS_TEMPORARY = 0x0080;
const FLAGS_TEMPORARY_HYPHEN_AFTER = 0x0800;
const FLAGS_VISIBLE_WIDTH = 0x1000;
const FLAGS_GAPS = 0x2000;
/** The word may be divided behind the character. */
const FLAGS_HYPHEN_AFTER = 0x4000;
const FLAGS_ALL = 0xffff;

/**
 * The index is a CODEPOINT_TYPE number, so the order here has to match the order there.
 */
const typeFlags = [0, FLAGS_LIGATURE, FLAGS_LIGATURE_CONTINUE, FLAGS_COMBINING_MARK] as const;
const allTypeFlags = FLAGS_LIGATURE | FLAGS_LIGATURE_CONTINUE | FLAGS_COMBINING_MARK;
/** The flags of a temporary result lie so many bits above the lasting ones. */
const temporaryShift = 4;

export const smallcaps_and_script_koef = vaKSize * smallcaps_Koef;

const hyphen = 0x2d;
export const noBreakHyphen = 0x2011;

/** Spaces that hold an amount together, or a word and its sign: the usual one, that of a digit's width and the narrow one. */
export const isNoBreakSpace = (codePoint: number): boolean =>
  codePoint === 0xa0 || codePoint === 0x2007 || codePoint === 0x202f;

/** Sizes from 1024 points on have no room: they are kept as the largest that has. */
const sizeBits = (size: number): number => Math.min(0xffff, (size * 64) | 0) << 16;

/** The character's capital, where it has one of its own. */
function hasCapital(codePoint: number): boolean {
  const letter = String.fromCodePoint(codePoint);
  // For "a" this compares 0x41 with 0x61 and is true; a digit or a letter that is a capital
  // already gives itself and is false.
  return letter.toUpperCase().codePointAt(0) !== codePoint;
}

export const drawnCapital = (codePoint: number, language?: number | null): number => {
  const capital = String.fromCodePoint(codePoint).toUpperCase();
  // The lengths compared below count UTF-16 units. A capital beyond 0xffff has length 2, and so
  // has its first code point, so it passes; "SS" has 2 against 1, and the small letter is kept.
  const first = capital.codePointAt(0)!;
  // Letters whose capital takes two, such as the German sharp s, stay.
  return capital.length > String.fromCodePoint(first).length ? codePoint : withOwnDot(codePoint, first, language);
};

/**
 * Wider than IsDigit: the class N also takes digits of other scripts, fractions such as ½ and
 * Roman numerals such as Ⅳ.
 */
const numeral = /^\p{N}$/u;
const sentenceEnds = new Set(Array.from('.!?…。！？؟۔।', (mark) => mark.codePointAt(0)!));

/**
 * The size must already include small capitals and script, as GetFontSize returns it. Draw looks
 * the sign up in the same way, so the width reserved here matches what is painted.
 */
export function hyphenWidth(textPr: CTextPr, size: number): number {
  const { Name, Style } = textPr.GetFontInfo(fontslot_ASCII);
  return GetGraphemeWidth(g_oTextMeasurer.GetGraphemeByUnicode(hyphen, Name, Style)) * size;
}

/**
 * A character of text. A document has millions of them: four numbers each, the truths and the font size packed into one.
 */
export class CRunText extends CRunElementBase {
  Value: number;
  Width = 0;
  Flags = 0;
  Grapheme = NO_GRAPHEME;
  /**
   * Only declared, so that a character has no such property until it needs one. Read each of them
   * only while its flag is set, since an old value may remain afterwards.
   */
  declare WidthVisible?: number;
  declare TempGrapheme?: number;
  declare TempWidth?: number;

  constructor(codePoint = 0) {
    super();
    this.Value = codePoint;
    this.SetSpaceAfter(isWordEnd(codePoint));
    if (getType(codePoint) & FLAG.RTL) this.Flags |= FLAGS_RTL;
    if (IsCheckSymbols) FontPickerByCharacter.noteCharacter(codePoint);
  }

  get Type(): number {
    return para_Text;
  }

  private has(flag: number): boolean {
    return (this.Flags & flag) !== 0;
  }

  private set(flag: number, isOn: boolean): void {
    if (isOn) this.Flags |= flag;
    else this.Flags &= ~flag;
  }

  override IsText(): boolean {
    return true;
  }
  override IsNBSP(): boolean {
    return isNoBreakSpace(this.Value);
  }
  override IsDigit(): boolean {
    return this.Value >= 0x30 && this.Value <= 0x39;
  }
  override IsNumber(): boolean {
    return numeral.test(String.fromCodePoint(this.Value));
  }
  override IsPunctuation(): boolean {
    return IsPunctuation(this.Value);
  }
  override IsSentenceEndMark(): boolean {
    return sentenceEnds.has(this.Value);
  }
  override IsCombiningMark(): boolean {
    return this.GetCodePointType() === CODEPOINT_TYPE.COMBINING_MARK || isCombiningMark(this.Value);
  }
  override IsLigature(): boolean {
    return this.GetCodePointType() === CODEPOINT_TYPE.LIGATURE;
  }
  override IsLigatureContinue(): boolean {
    return this.GetCodePointType() === CODEPOINT_TYPE.LIGATURE_CONTINUE;
  }
  override IsSpaceAfter(): boolean {
    return this.has(FLAGS_SPACE_AFTER);
  }
  SetSpaceAfter(isOn: boolean): void {
    this.set(FLAGS_SPACE_AFTER, isOn);
  }
  IsTemporary(): boolean {
    return this.has(FLAGS_TEMPORARY);
  }
  isRtl(): boolean {
    return this.has(FLAGS_RTL);
  }

  override GetCodePoint(): number {
    return this.Value;
  }

  override getBidiType(): number {
    return getType(this.Value);
  }

  // What shaping gives

  SetGrapheme(grapheme: number): void {
    // The word may have been broken here before, in another size or on another line.
    if (this.has(FLAGS_TEMPORARY)) this.ResetTemporaryGrapheme();
    this.Grapheme = grapheme;
  }

  GetGrapheme(): number {
    return this.Grapheme;
  }

  /** Keeps the size in which the character is drawn; with a slot, small capitals count as well. */
  SetMetrics(fontSize: number, slot: number | undefined, textPr: CTextPr): void {
    let size = fontSize;
    if (slot !== undefined) {
      const { Caps, SmallCaps, VertAlign } = textPr;
      // Full capitals win over small ones: with both set the character keeps its full size.
      const isSmall = SmallCaps === true && Caps !== true && hasCapital(this.Value);
      this.set(FLAGS_FONTKOEF_SMALLCAPS, isSmall);
      const isScript = VertAlign !== undefined && VertAlign !== vertalign_Baseline;
      const factor = isScript ? (isSmall ? smallcaps_and_script_koef : vaKSize) : isSmall ? smallcaps_Koef : 1;
      // A reduced size is rounded to half a point. With a factor of 0.8, for example, 11 gives
      // 8.8; doubled and with 0.5 added that is 18.1, cut to 18, so the size is 9. An unreduced
      // size is not rounded here.
      if (factor !== 1) size = ((fontSize * factor * 2 + 0.5) | 0) / 2;
    }
    // Replaces the size and keeps the flags. Widths that were set before are not scaled, so
    // SetWidth has to follow.
    this.Flags = (this.Flags & FLAGS_ALL) | sizeBits(size);
  }

  GetFontSize(): number {
    // The shift must be unsigned. From 512 points on the top bit is set: 600 * 64 = 38400 would
    // come back negative with a signed shift.
    return (this.Flags >>> 16) / 64;
  }

  /** Takes the advance per point of font size, and the letter spacing that widens it. */
  SetWidth(advance: number, spacing = 0): void {
    if (this.has(FLAGS_GAPS)) this.ResetGapBackground();
    // An advance of 0.5 at size 12 with spacing 1 gives 0.5 * 12 + 1 = 7. Spacing below zero can
    // bring the width down to 0 but not further.
    this.Width = toFixedWidth(Math.max(0, advance * this.GetFontSize() + spacing));
  }

  /** Leaves space behind the character. */
  Widen(space: number): void {
    this.Width += toFixedWidth(space);
  }

  /** The advance per point that was set last; letter spacing has its share in it. */
  GetMeasuredWidth(): number {
    // The width of 7 at size 12 gives 0.583 and not the advance of 0.5. A size of 0, as before
    // SetMetrics, counts as 1 to avoid dividing by zero.
    return this.Width / TEXTWIDTH_DIVIDER / (this.GetFontSize() || 1);
  }

  SetCodePointType(type: number): void {
    // The three flags exclude each other, so all are cleared before one is set. A type without an
    // entry counts as BASE.
    this.Flags = (this.Flags & ~allTypeFlags) | (typeFlags[type] ?? 0);
  }

  SetTemporaryCodePointType(type: number): void {
    this.Flags = (this.Flags & ~(allTypeFlags << temporaryShift)) | ((typeFlags[type] ?? 0) << temporaryShift);
  }

  GetCodePointType(): number {
    // Moves the temporary type down to where the lasting one lies, so the same masks test both:
    // 0x0100 >> 4 is FLAGS_LIGATURE.
    const flags = this.Flags >> (this.has(FLAGS_TEMPORARY) ? temporaryShift : 0);
    if (flags & FLAGS_LIGATURE) return CODEPOINT_TYPE.LIGATURE;
    if (flags & FLAGS_LIGATURE_CONTINUE) return CODEPOINT_TYPE.LIGATURE_CONTINUE;
    return flags & FLAGS_COMBINING_MARK ? CODEPOINT_TYPE.COMBINING_MARK : CODEPOINT_TYPE.BASE;
  }

  // A temporary result stands for the lasting one where a word is broken

  SetTemporaryGrapheme(grapheme: number): void {
    this.Flags |= FLAGS_TEMPORARY;
    this.TempGrapheme = grapheme;
    // Until SetTemporaryWidth is called the lasting width serves. A temporary width that exists
    // already survives another call.
    this.TempWidth ??= this.Width;
  }

  SetTemporaryWidth(advance: number, spacing = 0): void {
    this.TempWidth = toFixedWidth(Math.max(0, advance * this.GetFontSize() + spacing));
  }

  ResetTemporaryGrapheme(): void {
    // The temporary hyphen has a flag of its own outside this mask and stays until
    // SetTemporaryHyphenAfter takes it away. TempWidth is emptied so that the next temporary
    // grapheme starts from the lasting width again.
    this.Flags &= ~(FLAGS_TEMPORARY | (allTypeFlags << temporaryShift));
    this.TempWidth = undefined as unknown as number;
  }

  override isHyphenAfter(): boolean {
    // A soft hyphen allows the division by itself, whatever SetHyphenAfter was told.
    return this.Value === softHyphen || this.has(FLAGS_HYPHEN_AFTER);
  }

  SetHyphenAfter(isOn: boolean): void {
    this.set(FLAGS_HYPHEN_AFTER, isOn);
  }

  SetTemporaryHyphenAfter(isOn: boolean): void {
    this.set(FLAGS_TEMPORARY_HYPHEN_AFTER, isOn);
  }

  // Widths

  private get fixedWidth(): number {
    return this.has(FLAGS_TEMPORARY) ? (this.TempWidth ?? this.Width) : this.Width;
  }

  override GetWidth(textPr?: CTextPr): number {
    let width = this.fixedWidth / TEXTWIDTH_DIVIDER;
    // The hyphen counts only for callers that pass the text properties, because its width depends
    // on their font. Without them the result is that of the character alone, with its gaps.
    if (textPr && this.has(FLAGS_TEMPORARY_HYPHEN_AFTER)) width += hyphenWidth(textPr, this.GetFontSize());
    if (this.has(FLAGS_GAPS)) width += this.LGap! + this.RGap!;
    return Math.max(0, width);
  }

  override GetWidthVisible(): number {
    return this.has(FLAGS_VISIBLE_WIDTH) ? this.WidthVisible! / TEXTWIDTH_DIVIDER : this.GetWidth();
  }

  override SetWidthVisible(width: number, textPr?: CTextPr): void {
    const hyphenAfter = textPr && this.has(FLAGS_TEMPORARY_HYPHEN_AFTER) ? hyphenWidth(textPr, this.GetFontSize()) : 0;
    const visible = toFixedWidth(width + hyphenAfter);
    // A width of its own is stored only where it differs. The comparison is with the bare width,
    // so a character with gaps or a hyphen gets the flag even when nothing was narrowed; Draw
    // therefore tests for smaller as well.
    this.set(FLAGS_VISIBLE_WIDTH, visible !== this.fixedWidth);
    if (this.has(FLAGS_VISIBLE_WIDTH)) this.WidthVisible = visible;
  }

  /** Punctuation that a line has made narrower gives what is empty on both its sides: fonts have it left or centred. */
  private takenBefore(): number {
    const font = GetGraphemeFont(this.Grapheme);
    if (!font) return 0;
    // The measurer is shared and keeps this font afterwards, so whoever measures next has to set
    // its own.
    g_oTextMeasurer.SetFontInternal(font.name, this.GetFontSize(), font.style);
    const { Width, WidthG, rasterOffsetX } = g_oTextMeasurer.Measure2Code(this.Value);
    const empty = Width - WidthG;
    // The cut is split in proportion to the empty room before the ink. With a width of 10, ink of
    // 4 starting at 3 and a cut of 5, the glyph moves 5 * 3 / 6 = 2.5 to the left. Ink that starts
    // at 0 does not move, and a glyph without empty room gives 0 and no division by zero.
    return empty > 0 ? ((this.GetWidth() - this.GetWidthVisible()) * Math.max(0, rasterOffsetX)) / empty : 0;
  }

  SetGaps(left: number, right: number, cellWidth: number): void {
    this.Flags |= FLAGS_GAPS;
    this.LGap = left;
    this.RGap = right;
    this.CellW = cellWidth;
  }

  ResetGapBackground(): void {
    this.Flags &= ~FLAGS_GAPS;
    this.forgetGaps();
  }

  override Draw(
    x: number,
    y: number,
    graphics: CGraphicsBase,
    state: ParagraphContentDrawState,
    textPr: CTextPr,
    grapheme?: number,
  ): void {
    graphics.CheckAddNewPath?.(x, y, this);
    const isInCell = this.has(FLAGS_GAPS);
    const isNarrowed = this.has(FLAGS_VISIBLE_WIDTH) && this.WidthVisible! < this.fixedWidth;
    let left = isNarrowed ? x - this.takenBefore() : x;
    if (isInCell) {
      // The clip to the cell must end with RestoreGrState at the bottom, so nothing between may
      // return early.
      graphics.SaveGrState();
      graphics.AddClipRect(x, state.LineTop, this.CellW!, state.LineBottom - state.LineTop);
      DrawGapsBackground(this, x, y, graphics, state, textPr);
      left += this.LGap!;
    }
    const size = this.GetFontSize();
    if (this.IsNBSP()) {
      // The degree sign stands for the space that nobody sees.
      if (state.showsMarks()) DrawGrapheme(this.Grapheme, graphics, left, y, size);
    } else {
      // A temporary grapheme goes before the one handed in by the caller, and that one before the
      // character's own.
      const drawn = this.has(FLAGS_TEMPORARY) ? this.TempGrapheme! : (grapheme ?? this.Grapheme);
      if (drawn !== NO_GRAPHEME) DrawGrapheme(drawn, graphics, left, y, size);
    }
    if (this.has(FLAGS_TEMPORARY_HYPHEN_AFTER)) {
      const { Name, Style } = textPr.GetFontInfo(fontslot_ASCII);
      const sign = g_oTextMeasurer.GetGraphemeByUnicode(hyphen, Name, Style);
      // Stands right behind the character's bare width. The left gap is in the starting point
      // already, the right gap is not counted.
      DrawGrapheme(sign, graphics, left + this.fixedWidth / TEXTWIDTH_DIVIDER, y, size);
    }
    if (isInCell) graphics.RestoreGrState();
  }

  override GetAutoCorrectFlags(): number {
    // The two lists go before the general test, which would otherwise give those among them that
    // count as punctuation the narrower pair of flags. A digit such as 7 gets that pair.
    if ('!"\'-:;?'.includes(String.fromCodePoint(this.Value))) return autocorrect.AUTOCORRECT_FLAGS_ALL;
    if ('\\/@'.includes(String.fromCodePoint(this.Value))) return autocorrect.AUTOCORRECT_FLAGS_NONE;
    return this.IsPunctuation() || this.IsNumber()
      ? autocorrect.AUTOCORRECT_FLAGS_FIRST_LETTER_SENTENCE | autocorrect.AUTOCORRECT_FLAGS_HYPHEN_WITH_DASH
      : autocorrect.AUTOCORRECT_FLAGS_NONE;
  }

  override Copy(): CRunText {
    return new CRunText(this.Value);
  }

  override SaveRecalculateObject(): unknown[] {
    // The flags come first because they tell which optional values follow. LoadRecalculateObject
    // takes them in the same order, so a change here needs the same change there.
    const state: unknown[] = [this.Flags, this.Grapheme, this.Width];
    if (this.has(FLAGS_TEMPORARY)) state.push(this.TempGrapheme, this.TempWidth);
    if (this.has(FLAGS_VISIBLE_WIDTH)) state.push(this.WidthVisible);
    if (this.has(FLAGS_GAPS)) state.push(...gapFields.map((field) => this[field]));
    return state;
  }

  override LoadRecalculateObject(state?: unknown[] | null): void {
    // Without a full state the character keeps what it has.
    if (!state || state.length < 3) return;
    const [flags, grapheme, width, ...more] = state as [number, number, number, ...never[]];
    // Has to be restored before the tests below, which read from it how many values are left to
    // take.
    this.Flags = flags;
    this.Grapheme = grapheme;
    this.Width = width;
    const next = more.values();
    const take = <T>(): T => next.next().value as T;
    if (this.has(FLAGS_TEMPORARY)) {
      this.TempGrapheme = take();
      this.TempWidth = take();
    }
    if (this.has(FLAGS_VISIBLE_WIDTH)) this.WidthVisible = take();
    if (this.has(FLAGS_GAPS)) for (const field of gapFields) Object.assign(this, { [field]: take() });
  }

  override Write_ToBinary(writer: CMemory): void {
    super.Write_ToBinary(writer);
    writer.WriteLong(this.Value);
    writer.WriteBool(this.IsSpaceAfter());
  }

  override Read_FromBinary(reader: FT_Stream2): void {
    const letter = reader.GetLong();
    // A number such as -1 or 0x110000 would make String.fromCodePoint throw later, in IsNumber for
    // instance, so it is replaced while reading.
    this.Value = letter >= 0 && letter <= lastLetter ? letter : replacementLetter;
    this.SetSpaceAfter(reader.GetBool());
    // The direction is not in the file: it follows from the code point, which has just changed.
    // The flag for the space after is stored, since SetSpaceAfter may have set it otherwise than
    // the constructor did.
    this.set(FLAGS_RTL, (getType(this.Value) & FLAG.RTL) !== 0);
  }
}

/** What comes from outside may be no letter at all. */
const lastLetter = 0x10ffff;
/**
 * The replacement character of Unicode. It may stand below the class, as it is read only when
 * Read_FromBinary runs and not while the class is being defined.
 */
const replacementLetter = 0xfffd;

/** A hyphen that no line ends with. */
export const CreateNonBreakingHyphen = (): CRunText => new CRunText(noBreakHyphen);
