import { fontslot_ASCII, fontslot_CS, fontslot_Unknown } from '../../common/base/codes/fontSlots.ts';
import { LigaturesType } from '../../common/base/codes/ligatures.ts';
import { g_oTextMeasurer } from '../../common/base/globals.ts';
import { mmPerPoint } from '../../common/base/units.ts';
import type { CTextFontInfo } from '../../common/fonts/CTextFontInfo.ts';
import { CTextShaper, isMark, type ShapedItem } from '../../common/fonts/CTextShaper.ts';
import { continuesSign } from '../../common/fonts/emoji.ts';
import { GetGraphemeWidth, MEASURE_FONTSIZE, NO_GRAPHEME } from '../../common/fonts/graphemes.ts';
import { shapingGeneration } from '../../common/fonts/shapedWords.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { GetFontSlotByTextPr } from '../../common/formatting/text/GetFontSlotByTextPr.ts';
import { isConjoined } from '../../common/text/conjuncts.ts';
import { getWrittenBracketGrapheme, isPairedBracket } from '../../common/text/KweBidi.ts';
import { needsDictionary } from '../../common/text/lineBreaks.ts';
import { isSquare } from '../../common/text/scripts.ts';
import type { ParagraphItemParent } from '../paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CRunSpace } from './elements/CRunSpace.ts';
import { CODEPOINT_TYPE, type CRunText, drawnCapital } from './elements/CRunText.ts';
import { isCombiningMark } from './elements/isCombiningMark.ts';
import { isKerned } from './kerning.ts';
import { letterScaleOf } from './letterScale.ts';
import type { ParaRun } from './ParaRun.ts';

const space = 0x20;
const noBreakSpace = 0xa0;
const degree = 0xb0;
/** From the digits of the keyboard to Arabic-Indic ones. */
const toHindiDigit = 0x660 - 0x30;
const near = 0.001;

const same = (one: number | undefined, two: number | undefined): boolean =>
  one === two || (one !== undefined && two !== undefined && Math.abs(one - two) < near);

/** By the name of a font, then by its style. */
const enWidths = new Map<string, number[]>();
const halfPoint = mmPerPoint / 2;

/** The width of an en space of a font for east-Asian text, in millimetres per point of font size. */
export function getEastAsiaEnWidth(name: string, style: number): number {
  let widths = enWidths.get(name);
  if (!widths) {
    widths = [];
    enWidths.set(name, widths);
  }
  widths[style] ??= probe(0xe400, 0x160000, name, style) || probe(0xac00, 0x280000, name, style) || halfPoint;
  return widths[style];
}

/** Half the width of a character, if the font has it itself and says that it serves one of these character sets. */
function probe(codePoint: number, charSets: number, name: string, style: number): number {
  g_oTextMeasurer.SetFontInternal(name, MEASURE_FONTSIZE, style);
  const main = g_oTextMeasurer.m_oManager.m_pFont;
  // No other font is asked: it would have to be loaded.
  if (!main?.GetGIDByUnicode(codePoint) || !(main.m_pFaceInfo.os2_ulCodePageRange1 & charSets)) return 0;
  const { Font, CodePoint } = g_oTextMeasurer.GetFontBySymbol(codePoint);
  if (Font !== main || CodePoint !== codePoint) return 0;
  return GetGraphemeWidth(g_oTextMeasurer.GetGraphemeByUnicode(codePoint, name, style)) / 2;
}

/**
 * Turns the text of a paragraph into glyphs. A word is shaped as one piece, also across runs that differ only in colour
 * and the like.
 */
export class CParagraphTextShaper extends CTextShaper {
  Paragraph: Paragraph | null = null;
  Parent: ParagraphItemParent | null = null;
  TextPr: CTextPr | null = null;
  Spacing = 0;
  /** How wide letters are drawn, 1 as their font has them. */
  private scale = 1;
  /** What the grid of the page puts between the squares of letters. */
  private squareSpace = 0;
  /** Stands for every character of a text that is not to be read. */
  MaskSymbol: number | null = null;
  /** Results stand beside the lasting ones: a word is broken in the middle. */
  Temporary = false;
  /** The word may end behind its last character. */
  private isAtEnd = false;

  HandleRun(run: ParaRun, start: number, end: number): void {
    this.private_CheckRun(run);
    for (let position = start; position < end; position++) {
      const element = run.Content[position]!;
      if (!element.IsText()) {
        this.FlushWord();
        if (element instanceof CRunSpace) this.private_HandleSpace(element);
        continue;
      }
      const text = element as CRunText;
      if (text.IsNBSP()) {
        this.FlushWord();
        this.private_HandleNBSP(text);
      } else if (text.IsDigit() && this.private_IsReplaceToHindiDigits()) {
        this.FlushWord();
        this.private_HandleHindiDigit(text);
      } else {
        if (this.isAtEnd && !continuesSign(this.CodePoints, text.Value)) this.FlushWord();
        this.AppendToString(text);
        // Where a dictionary has found an end, a mark may have been typed since: it is shaped with its letter.
        this.isAtEnd = text.IsSpaceAfter() && !needsDictionary(text.Value);
      }
    }
  }

  private private_CheckRun(run: ParaRun): void {
    const textPr = run.Get_CompiledPr(false);
    const kerned = isKerned(textPr);
    const scale = letterScaleOf(textPr);
    const isSameLook = kerned === this.IsKerned && scale === this.scale && this.IsEqualTextPr(textPr);
    if (run.Parent !== this.Parent || !isSameLook) this.FlushWord();
    this.IsKerned = kerned;
    this.scale = scale;
    if (this.Paragraph !== run.Paragraph) this.squareSpace = run.Paragraph?.getCharSpace() ?? 0;
    this.Paragraph = run.Paragraph;
    this.Parent = run.Parent;
    this.TextPr = textPr;
    const isInCells = run.getComb() !== null;
    this.Spacing = isInCells ? 0 : (textPr.Spacing ?? 0);
    const isApart = isInCells || Math.abs(this.Spacing) > near;
    this.Ligatures = isApart ? LigaturesType.None : (textPr.Ligatures ?? LigaturesType.None);
  }

  /** Whether text in these properties goes on in the same word. */
  IsEqualTextPr(textPr: CTextPr): boolean {
    const own = this.TextPr;
    if (!own) return false;
    if (own === textPr) return true;
    return (
      own.Bold === textPr.Bold &&
      own.BoldCS === textPr.BoldCS &&
      own.Italic === textPr.Italic &&
      own.ItalicCS === textPr.ItalicCS &&
      same(own.FontSize, textPr.FontSize) &&
      same(own.FontSizeCS, textPr.FontSizeCS) &&
      own.VertAlign === textPr.VertAlign &&
      same(own.Spacing, textPr.Spacing) &&
      own.SmallCaps === textPr.SmallCaps &&
      same(own.Position, textPr.Position) &&
      own.CS === textPr.CS &&
      own.RTL === textPr.RTL &&
      own.Vanish === textPr.Vanish &&
      own.Ligatures === textPr.Ligatures &&
      own.RFonts.IsEqualSlot(textPr.RFonts, this.FontSlot)
    );
  }

  /** Capitals are drawn for letters that are to look like capitals. */
  protected override shownCodePoint(item: ShapedItem): number {
    const codePoint = super.shownCodePoint(item);
    if (this.MaskSymbol !== null) return this.MaskSymbol;
    const { Caps, SmallCaps, Lang } = this.TextPr ?? {};
    return Caps || SmallCaps ? drawnCapital(codePoint, Lang?.Val) : codePoint;
  }

  GetFontSlot(codePoint: number): number {
    return isCombiningMark(codePoint) ? fontslot_Unknown : GetFontSlotByTextPr(codePoint, this.TextPr!);
  }

  GetFontInfo(slot: number): CTextFontInfo {
    return this.TextPr!.GetFontInfo(slot);
  }

  FlushGrapheme(grapheme: number, width: number, count: number, isLigature: boolean): void {
    if (count <= 0) return;
    if (count === 1) {
      const element = this.Buffer[this.BufferIndex] as unknown as CRunText;
      const { Size } = this.GetFontInfo(this.FontSlot);
      // Whether a bracket is turned round is known when the line is drawn: the text around it decides.
      const isTurned = this.IsRtlDirection() && isPairedBracket(element.Value);
      const written = isTurned ? getWrittenBracketGrapheme(grapheme) : grapheme;
      const type = this.typeAt(this.BufferIndex, CODEPOINT_TYPE.BASE);
      this.private_HandleItem(element, written, width, Size, this.FontSlot, type);
    } else this.private_HandleCluster(grapheme, width, count, isLigature);
    this.BufferIndex += this.IsRtlDirection() ? -count : count;
  }

  private private_HandleCluster(grapheme: number, width: number, count: number, isLigature: boolean): void {
    const first = this.IsRtlDirection() ? this.BufferIndex - count + 1 : this.BufferIndex;
    const { Size } = this.GetFontInfo(this.FontSlot);
    const elements = this.Buffer.slice(first, first + count) as unknown as CRunText[];
    // A ligature's letters share its width, so that the cursor can stand between them.
    const letters = elements.filter((one, index) => index === 0 || (isLigature && !isMark(one.Value)));
    // It is drawn from the left on: in text that runs to there, that is where its last letter stands.
    const drawn = this.IsRtlDirection() ? letters.at(-1) : letters[0];
    const spaced = this.IsRtlDirection() ? letters[0] : letters.at(-1);
    for (const [index, element] of elements.entries()) {
      const place = letters.indexOf(element);
      const ofLigature = place === 0 ? CODEPOINT_TYPE.LIGATURE : CODEPOINT_TYPE.LIGATURE_CONTINUE;
      const ofLetter = this.typeAt(first + index, isLigature ? ofLigature : CODEPOINT_TYPE.BASE);
      const type = place < 0 ? CODEPOINT_TYPE.COMBINING_MARK : ofLetter;
      const advance = place < 0 ? 0 : width / letters.length;
      const shown = element === drawn ? grapheme : NO_GRAPHEME;
      this.private_HandleItem(element, shown, advance, Size, this.FontSlot, type, element === spaced);
    }
  }

  /** The cursor passes consonants that are joined into one in a single step. */
  private typeAt(index: number, usual: number): number {
    return isConjoined(this.CodePoints, index) ? CODEPOINT_TYPE.COMBINING_MARK : usual;
  }

  private private_HandleItem(
    element: CRunText,
    grapheme: number,
    ownAdvance: number,
    fontSize: number,
    slot: number,
    type: number,
    /** Letters that are joined stand apart from the next ones, not from each other. */
    isSpaced = true,
  ): void {
    const advance = ownAdvance * this.scale;
    const own = this.squareSpace && isSquare(element.Value) ? this.Spacing + this.squareSpace : this.Spacing;
    const spacing = isSpaced ? own : 0;
    if (!this.Temporary) {
      element.SetGrapheme(grapheme);
      element.SetMetrics(fontSize, slot, this.TextPr!);
      element.SetCodePointType(type);
      element.SetWidth(advance, spacing);
      return;
    }
    element.ResetTemporaryGrapheme();
    const measured = element.GetMeasuredWidth() - spacing / (element.GetFontSize() || 1);
    const isSame =
      grapheme === element.GetGrapheme() && type === element.GetCodePointType() && Math.abs(advance - measured) <= near;
    if (isSame) return;
    element.SetTemporaryGrapheme(grapheme);
    element.SetTemporaryCodePointType(type);
    element.SetTemporaryWidth(advance, spacing);
  }

  /** The character that was measured last: nearly always the space. */
  private measured = { codePoint: -1, name: '', style: -1, generation: -1, grapheme: NO_GRAPHEME, advance: 0 };

  /** Where the fonts of spaces and of the signs that stand for others are found: in complex text, these have another size. */
  private get plainSlot(): number {
    return this.TextPr!.CS || this.TextPr!.RTL ? fontslot_CS : fontslot_ASCII;
  }

  private measure(codePoint: number): { grapheme: number; advance: number; font: CTextFontInfo } {
    const font = this.GetFontInfo(this.plainSlot);
    const { Name: name, Style: style } = font;
    let last = this.measured;
    const isSameFont = last.name === name && last.style === style && last.generation === shapingGeneration;
    if (last.codePoint !== codePoint || !isSameFont) {
      const grapheme = g_oTextMeasurer.GetGraphemeByUnicode(codePoint, name, style);
      const advance = GetGraphemeWidth(grapheme);
      last = { codePoint, name, style, generation: shapingGeneration, grapheme, advance };
      this.measured = last;
    }
    return { grapheme: last.grapheme, advance: last.advance, font };
  }

  /** As wide as a space; its sign is the degree. */
  private private_HandleNBSP(element: CRunText): void {
    const { grapheme, font } = this.measure(degree);
    // Fonts may lack the usual one.
    const { advance } = this.measure(element.Value === noBreakSpace ? space : element.Value);
    this.private_HandleItem(element, grapheme, advance, font.Size, this.plainSlot, CODEPOINT_TYPE.BASE);
  }

  private private_HandleSpace(element: CRunSpace): void {
    const { grapheme, advance, font } = this.measure(this.MaskSymbol ?? element.Value);
    element.SetGrapheme(this.MaskSymbol === null ? NO_GRAPHEME : grapheme);
    element.SetMetrics(font.Size, this.plainSlot, this.TextPr!);
    element.SetWidth(advance * this.scale, this.TextPr!, getEastAsiaEnWidth(font.Name, font.Style) * this.scale);
  }

  private private_IsReplaceToHindiDigits(): boolean {
    return this.MaskSymbol === null && this.Paragraph?.LogicDocument?.isHindiNumerals?.() === true;
  }

  private private_HandleHindiDigit(element: CRunText): void {
    const { grapheme, advance, font } = this.measure(element.Value + toHindiDigit);
    this.private_HandleItem(element, grapheme, advance, font.Size, this.plainSlot, CODEPOINT_TYPE.BASE);
  }

  /** Shapes one character alone. */
  ShapeRunTextItem(element: CRunText, textPr: CTextPr): void {
    this.TextPr = textPr;
    this.Spacing = textPr.Spacing ?? 0;
    this.scale = letterScaleOf(textPr);
    const slot = element.GetFontSlot(textPr);
    const { Name, Style, Size } = textPr.GetFontInfo(slot);
    const grapheme = g_oTextMeasurer.GetGraphemeByUnicode(element.Value, Name, Style);
    this.private_HandleItem(element, grapheme, GetGraphemeWidth(grapheme), Size, slot, CODEPOINT_TYPE.BASE);
  }

  /** Forgets the paragraph that was shaped. */
  Reset(isTemporary = false): void {
    this.ClearBuffer();
    this.Paragraph = null;
    this.Parent = null;
    this.TextPr = null;
    this.Temporary = isTemporary;
  }
}

export const paragraphTextShaper = new CParagraphTextShaper();
