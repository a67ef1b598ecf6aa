import { FontAlignment } from '../../common/base/codes/binary/documentProperties.ts';
import { fontslot_ASCII, fontslot_CS, fontslot_None, fontslot_Unknown } from '../../common/base/codes/fontSlots.ts';
import { para_Space, para_Text } from '../../common/base/codes/paraItems.ts';
import { tab_Left } from '../../common/base/codes/textFormatting.ts';
import { g_oTextMeasurer } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CTextMetrics } from '../../common/formatting/text/CTextMetrics.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { softHyphen } from '../../common/text/lineBreaks.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { ContentWidths } from '../paragraph/items/CParagraphContentBase.ts';
import type { CRunParagraphMark } from './elements/CRunParagraphMark.ts';
import { type CRunText, hyphenWidth } from './elements/CRunText.ts';
import { isTextHidden } from './hiddenText.ts';
import { canPart, isLetter } from './lineFilling.ts';
import type { ParaRun } from './ParaRun.ts';

/** A word ends here, with the equations in it. */
function endWord(widths: ContentWidths): void {
  widths.Whole = Math.max(widths.Whole, widths.WordLen + widths.Apart);
  widths.WordLen = 0;
  widths.Apart = 0;
}

/** The sizes that a run needs, before any line is there. */
export const runMeasuring = methodsOf<ParaRun>()({
  /** The font slots of all elements, as a bit set. */
  getFontSlots(textPr: CTextPr): number {
    const { RecalcInfo } = this;
    if (RecalcInfo.Slots < 0 || RecalcInfo.Measure) {
      RecalcInfo.Slots = this.IsMathRun() ? fontslot_ASCII : fontslot_None;
      for (const element of this.Content) RecalcInfo.Slots |= element.GetFontSlot(textPr);
    }
    return RecalcInfo.Slots;
  },

  /** The same for some of the elements. Complex scripts have one font for all letters. */
  GetFontSlotInRange(start: number, end: number): number {
    const { Content } = this;
    if (start >= end || start >= Content.length || end <= 0 || this.IsMathRun()) return fontslot_None;
    const textPr = this.Get_CompiledPr(false);
    let slots: number = fontslot_None;
    if (start <= 0 && end >= Content.length) slots = this.getFontSlots(textPr);
    else for (const element of Content.slice(Math.max(0, start), end)) slots |= element.GetFontSlot(textPr);
    return slots !== fontslot_Unknown && (textPr.CS || textPr.RTL) ? fontslot_CS : slots;
  },

  /** That of the element before a place, or behind the start. */
  GetFontSlotByPosition(position: number): number {
    const { Content } = this;
    if (position < 0 || position > Content.length || !Content.length) return fontslot_None;
    const textPr = this.Get_CompiledPr(false);
    if (textPr.CS || textPr.RTL) return fontslot_CS;
    return Content[Math.max(0, position - 1)]!.GetFontSlot(textPr);
  },

  /** The line that the fonts of the run's elements need. */
  getTextMetrics(isForceEmpty = false): CTextMetrics {
    const textPr = this.Get_CompiledPr(false);
    let slots = this.getFontSlots(textPr);
    if (slots === fontslot_Unknown || (slots === fontslot_None && isForceEmpty))
      slots = textPr.CS || textPr.RTL ? fontslot_CS : fontslot_ASCII;
    return textPr.GetTextMetrics(slots, this.Paragraph?.Get_Theme());
  },

  /** How far the text is raised; negative when it is lowered. */
  getYOffset(): number {
    return this.Get_CompiledPr(false).Position ?? 0;
  },

  /**
   * The same for a drawing in the text: it stands on the line, unless its paragraph wants everything level with the top, the
   * middle or the foot of the letters.
   */
  getDrawingOffset(height: number): number {
    const alignment = this.Paragraph?.getTextAlignment();
    const isLevel = alignment === FontAlignment.top || alignment === FontAlignment.bottom;
    if (!isLevel && alignment !== FontAlignment.center) return this.getYOffset();
    const { Ascent, Descent } = this.getTextMetrics(true);
    if (alignment === FontAlignment.bottom) return -Descent;
    return alignment === FontAlignment.top ? Ascent - height : (Ascent - Descent - height) / 2;
  },

  private_MeasureElement(position: number, textPr: CTextPr): void {
    const element = this.Content[position]!;
    const paragraph = this.Paragraph;
    const theme = paragraph?.Get_Theme() ?? null;
    if (element.IsParaEnd()) {
      if (!paragraph) return;
      const markPr = paragraph.GetParaEndCompiledPr();
      g_oTextMeasurer.SetTextPr(markPr, theme);
      (element as CRunParagraphMark).measureMark(g_oTextMeasurer, markPr, paragraph.IsLastParagraphInCell());
      g_oTextMeasurer.SetTextPr(textPr, theme);
      return;
    }
    if (element.IsDrawing()) {
      (element as ParaDrawing).Set_Parent(paragraph);
      element.Measure(g_oTextMeasurer, textPr, theme, this);
      g_oTextMeasurer.SetTextPr(textPr, theme);
      g_oTextMeasurer.SetFontSlot(fontslot_ASCII);
      return;
    }
    element.Measure(g_oTextMeasurer, textPr, theme, this);
  },

  /** Measures what needs it. Characters and spaces have their sizes from the shaper. */
  Recalculate_MeasureContent(): void {
    const { RecalcInfo } = this;
    if (!RecalcInfo.Measure && RecalcInfo.MeasurePositions.length === 0) return;
    const textPr = this.Get_CompiledPr(false);
    g_oTextMeasurer.SetTextPr(textPr, this.Paragraph?.Get_Theme());
    const positions = RecalcInfo.Measure ? this.Content.keys() : RecalcInfo.MeasurePositions;
    for (const position of positions) {
      const element = this.Content[position];
      if (element && element.Type !== para_Text && element.Type !== para_Space)
        this.private_MeasureElement(position, textPr);
    }
    RecalcInfo.ResetMeasure();
  },

  private_CheckInstrText(element: CRunElementBase): CRunElementBase {
    return element;
  },

  /** The text is not to be seen at all. */
  isHidden(): boolean {
    return isTextHidden(this.Get_CompiledPr(false)) && !this.IsParaEndRun();
  },

  RecalculateMinMaxContentWidth(widths: ContentWidths): void {
    this.Recalculate_MeasureContent();
    const textPr = this.Get_CompiledPr(false);
    if (this.isHidden()) return;
    let before: CRunElementBase | null = null;
    const rules = this.Paragraph?.getBreakRules() ?? null;
    for (const element of this.Content) {
      // A field that shows the number of its page has the one of the last layout: its text in the file stands for it.
      if (element.IsFieldChar()) continue;
      const width = element.GetWidthForColumns(textPr);
      if (element.IsTab()) this.measureEndlessTab(widths);
      else if (element.IsSpace() || element.IsBreak() || element.IsParaEnd()) {
        widths.Word = false;
        endWord(widths);
        if (element.IsSpace()) widths.SpaceLen += width;
        else {
          widths.SpaceLen = 0;
          widths.Line = 0;
        }
      } else {
        const isBroken = element.IsDrawing() || (before && isLetter(before) && canPart(before, element, rules));
        widths.WordLen = isBroken ? width : widths.WordLen + width;
        widths.Line += widths.SpaceLen + width;
        widths.SpaceLen = 0;
        // A word that is divided there ends with a hyphen.
        const end =
          element.GetCodePoint() === softHyphen ? hyphenWidth(textPr, (element as CRunText).GetFontSize()) : 0;
        widths.nMinWidth = Math.max(widths.nMinWidth, widths.WordLen + end);
        widths.nMaxWidth = Math.max(widths.nMaxWidth, widths.Line);
      }
      before = element;
    }
    widths.nMaxHeight = Math.max(widths.nMaxHeight, this.getTextMetrics(true).Height);
  },

  /** What the tab takes up on the page now says nothing of the room that it wants. */
  measureEndlessTab(widths: ContentWidths): void {
    widths.Line += widths.SpaceLen;
    const stop = this.Paragraph!.findEndlessStop(widths.Start + widths.Line);
    const end = Math.max(widths.Line, stop.Pos - widths.Start);
    widths.nMaxWidth = Math.max(widths.nMaxWidth, end);
    // Before any other stop there is room for text.
    if (stop.Value === tab_Left) widths.Line = end;
    endWord(widths);
    widths.SpaceLen = 0;
  },
});
