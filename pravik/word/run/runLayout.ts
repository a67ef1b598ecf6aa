import {
  para_Drawing,
  para_End,
  para_EndnoteRef,
  para_EndnoteReference,
  para_FieldChar,
  para_FootnoteRef,
  para_FootnoteReference,
  para_InstrText,
  para_NewLine,
  para_PageCount,
  para_PageNum,
  para_Space,
  para_Tab,
  para_Text,
} from '../../common/base/codes/paraItems.ts';
import {
  document_compatibility_mode_Current,
  document_compatibility_mode_Word15,
  tab_Center,
  tab_Decimal,
  tab_Left,
  tab_Right,
} from '../../common/base/codes/textFormatting.ts';
import { g_oTextMeasurer } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { softHyphen } from '../../common/text/lineBreaks.ts';
import { canHang, isAiry, spareShare } from '../../common/text/scripts.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { ParaFieldChar, ParaInstrText } from '../fields/ParaFieldChar.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import type { CParagraphRecalculateStateWrap, PendingTab } from '../paragraph/layout/CParagraphRecalculateStateWrap.ts';
import type { CRunBreak } from './elements/CRunBreak.ts';
import type { CRunPageNum, CRunPagesCount } from './elements/CRunPageNum.ts';
import type { CRunSpace } from './elements/CRunSpace.ts';
import type { CRunTab } from './elements/CRunTab.ts';
import type { CRunText } from './elements/CRunText.ts';
import type { CRunFootnoteReference } from './elements/noteReferences.ts';
import { isLetterBlock } from './letterBlocks.ts';
import {
  canPart,
  commitWord,
  isAtEnd,
  isLetter,
  leavesCovered,
  noteDecimalPoint,
  noteWordStart,
  tolerance,
} from './lineFilling.ts';
import type { ParaRun } from './ParaRun.ts';

const plainSpace = 0x20;
const twip = 25.4 / 1440;

/** Fills lines with what a run holds. */
export const runLayout = methodsOf<ParaRun>()({
  /**
   * Lays elements out from where the last range ended, until the range is full or the run at its end. What is committed
   * stands before `X`; behind it come spaces, then the word in hand. A word that does not fit takes the line back to the
   * last place where it may end.
   */
  Recalculate_Range(state: CParagraphRecalculateStateWrap, paraPr: CParaPr, _depth: number): void {
    if (this.IsMathRun()) {
      this.fillMathRange(state);
      return;
    }
    const line = this.ownLine(state.Line);
    const range = this.ownRange(state.Line, state.Range);
    const start = this.protected_AddRange(line, range);
    this.protected_FillRange(line, range, start, start);
    this.Recalculate_MeasureContent();
    const textPr = this.Get_CompiledPr(false);
    const isVanished = this.isHidden();
    let position = start;
    while (position < this.Content.length && !state.NewRange) {
      const element = this.private_CheckInstrText(this.Content[position]!);
      if (element === state.Paragraph.glyphParts?.next) state.Paragraph.shapeNextPart();
      const isShown = state.ComplexFields.checkRunElement(element) && !isVanished;
      if (!isShown) {
        position++;
        continue;
      }
      position = this.layElement(element, position, state, paraPr, textPr);
    }
    this.protected_FillRange(line, range, start, position);
  },

  /** Lays out one element; gives where the run goes on, or where the range ends in it. */
  layElement(
    element: CRunElementBase,
    position: number,
    state: CParagraphRecalculateStateWrap,
    paraPr: CParaPr,
    textPr: CTextPr,
  ): number {
    switch (element.Type) {
      case para_Text:
        return this.layText(element, position, state, textPr);
      case para_Space: {
        const space = element as CRunSpace;
        commitWord(state);
        space.ResetCondensedWidth();
        if (space.Value === plainSpace && state.IsBalanceSingleByteDoubleByteWidth(this, position)) space.TakeEnWidth();
        state.SpaceLen += space.GetWidth();
        state.SpacesCount++;
        state.RangeSpaces.push(space);
        state.LastItem = element;
        return position + 1;
      }
      case para_Tab:
        return this.layTab(element as CRunTab, position, state, paraPr);
      case para_NewLine:
        return this.layBreak(element as CRunBreak, position, state);
      case para_End: {
        commitWord(state);
        if (leavesCovered(state, state.BreakRealPageLine)) return position;
        this.settleLastTab(state);
        state.End = true;
        state.NewRange = true;
        return position + 1;
      }
      case para_Drawing: {
        const drawing = element as ParaDrawing;
        if (!drawing.IsInline()) {
          state.Paragraph.noteAnchor(drawing, state);
          return position + 1;
        }
        return this.layBlock(element, position, state, textPr);
      }
      case para_PageNum:
        (element as CRunPageNum).SetValue(state.Paragraph.GetPageNumberText(state.Page), g_oTextMeasurer, textPr);
        return this.layBlock(element, position, state, textPr);
      case para_PageCount:
        (element as CRunPagesCount).UpdatePageCount(state.Paragraph.GetPageCountOfDocument(), g_oTextMeasurer, textPr);
        return this.layBlock(element, position, state, textPr);
      case para_FootnoteReference:
      case para_EndnoteReference:
      case para_FootnoteRef:
      case para_EndnoteRef:
        (element as CRunFootnoteReference).register(state, state.getCurPos(position));
        return this.layText(element, position, state, textPr);
      case para_FieldChar:
        return (element as ParaFieldChar).updateLiveValue(g_oTextMeasurer, textPr)
          ? this.layText(element, position, state, textPr)
          : position + 1;
      case para_InstrText: {
        const letter = element as ParaInstrText;
        letter.showCode(g_oTextMeasurer, textPr);
        // Long codes go on behind a space.
        return this[letter.Value === plainSpace ? 'layBlock' : 'layText'](element, position, state, textPr);
      }
      default:
        return element.GetWidth() > 0 ? this.layText(element, position, state, textPr) : position + 1;
    }
  },

  /** Adds a character to the word in hand, or begins a word with it. */
  layText(element: CRunElementBase, position: number, state: CParagraphRecalculateStateWrap, textPr: CTextPr): number {
    if (element.IsText()) (element as CRunText).SetTemporaryHyphenAfter(false);
    const width = element.GetWidth(textPr);
    const before = state.LastItem;
    state.StartWord = true;
    // Behind a soft hyphen, a word ends its line only with a hyphen, which needs room, too.
    const isParted =
      before !== null &&
      before.GetCodePoint() !== softHyphen &&
      isLetter(element) &&
      canPart(before, element, state.BreakRules);
    const isBreakable = !state.Word || isParted;
    if (isBreakable && !(state.Word && state.LastItemRun === this && isLetterBlock(textPr))) {
      commitWord(state);
      noteWordStart(state, position);
      state.lastAutoHyphen = null;
    }
    if (state.LastTab.Value === tab_Decimal) noteDecimalPoint(state, element, textPr.Lang.Val);
    state.Word = true;
    state.WordLen += width;
    state.LastItem = element;
    state.LastItemRun = this;
    state.TextOnLine = true;
    if (state.CompressPunctuation && isAiry(element.GetCodePoint())) state.Spare += width * spareShare;
    const end = state.X + state.SpaceLen + state.WordLen - state.Spare;
    if (end <= state.XEnd + tolerance) {
      if (element.isHyphenAfter() && end + state.getAutoHyphenWidth(element, this) <= state.XEnd + tolerance) {
        state.lastAutoHyphen = element;
        state.autoHyphenPos = state.getCurPos(position + 1);
      }
      return position + 1;
    }
    // A comma or full stop between ideographs may hang over the edge.
    const isHanging = before !== null && canHang(before.GetCodePoint(), element.GetCodePoint());
    if (isHanging && end - width <= state.XEnd + tolerance && state.OverflowPunct) return position + 1;
    if (
      !state.FirstItemOnLine &&
      state.tryCondenseSpaces(state.X + state.SpaceLen - state.Spare, state.XEnd, state.WordLen)
    ) {
      return position + 1;
    }
    return this.breakLine(position, state, textPr);
  },

  /** Ends the range before what does not fit. A word longer than the whole line is broken in the middle. */
  breakLine(position: number, state: CParagraphRecalculateStateWrap, _textPr: CTextPr): number {
    state.NewRange = true;
    state.MoveToLBP = true;
    if (state.divideWord()) return position;
    // Beside an object a word that does not fit goes on to the next gap, or below.
    if (!state.FirstItemOnLine || state.RangesCount > 0) return position;
    state.EmptyLine = false;
    // The spaces before the word fill the line.
    const width = state.XEnd - state.X;
    if (state.SpaceLen > 0 && state.SpaceLen >= width) return position;
    state.LongWord = true;
    state.LineBreakPos.Set(
      state.Paragraph.FindLineBreakInLongWord(
        width,
        state.Paragraph.Get_StartRangePos2(state.Line, state.Range),
        state.getCurPos(position + 1),
      ),
    );
    return position;
  },

  /** Lays out what is a word of its own: a picture in the text, a number that is found out. */
  layBlock(
    element: CRunElementBase,
    position: number,
    state: CParagraphRecalculateStateWrap,
    _textPr: CTextPr,
  ): number {
    commitWord(state);
    const width = element.GetInlineWidth();
    if (!state.FirstItemOnLine || state.SpaceLen > 0) state.Set_LineBreakPos(position);
    const isFitting = state.X + state.SpaceLen + width <= state.XEnd + tolerance;
    if (!isFitting && (!state.FirstItemOnLine || state.RangesCount > 0)) {
      if (state.LineBreakFirst) state.Set_LineBreakPos(position);
      state.NewRange = true;
      state.MoveToLBP = true;
      return position;
    }
    state.Word = true;
    state.WordLen = width;
    state.LastItem = element;
    commitWord(state);
    return position + 1;
  },

  layTab(tab: CRunTab, position: number, state: CParagraphRecalculateStateWrap, paraPr: CParaPr): number {
    commitWord(state);
    state.Spare = 0;
    state.X += state.SpaceLen;
    state.SpaceLen = 0;
    state.X = this.private_RecalculateLastTab(state.LastTab, state.X, state.XEnd, false, 0, 0);
    const stop = state.Paragraph.GetStopOfTab(tab, state, paraPr);
    tab.SetLeader(stop.Leader);
    const isBeyond = stop.Pos > state.XEnd + tolerance;
    if (stop.Value !== tab_Left) {
      Object.assign(state.LastTab, {
        Value: stop.Value,
        X: state.X,
        TabPos: stop.Pos,
        Item: tab,
        PageXLimit: state.XLimit,
      });
      tab.Width = 0;
      tab.WidthVisible = 0;
    } else if (isBeyond && !state.FirstItemOnLine && stop.isDefault) {
      // No stop is left on this line: the tab begins the next one.
      state.Set_LineBreakPos(position);
      state.NewRange = true;
      state.MoveToLBP = true;
      return position;
    } else {
      const width = Math.max(0, (isBeyond ? state.XEnd : stop.Pos) - state.X);
      tab.Width = width;
      tab.WidthVisible = width;
      state.X += width;
    }
    state.FirstItemOnLine = false;
    state.EmptyLine = false;
    state.LastItem = tab;
    state.Set_LineBreakPos(position + 1);
    return position + 1;
  },

  layBreak(element: CRunBreak, position: number, state: CParagraphRecalculateStateWrap): number {
    commitWord(state);
    // Cells, headers and notes have no pages to break: there it ends a line, if anything follows.
    const isDividingPages = state.Paragraph.isInDocumentFlow();
    if (!isDividingPages && !element.IsLineBreak() && isAtEnd(state, position + 1)) return position + 1;
    // With nothing but the paragraph mark behind the break, the next paragraph begins the new page.
    if (isDividingPages && element.IsPageBreak() && !state.Paragraph.CheckSplitPageOnPageBreak(element)) {
      element.Update_String(state.XEnd - state.X - state.SpaceLen);
      state.BreakRealPageLine = true;
      return position + 1;
    }
    if (isDividingPages && !element.IsLineBreak() && leavesCovered(state, true)) return position;
    this.settleLastTab(state);
    state.NewRange = true;
    if (element.IsLineBreak() || !isDividingPages) {
      state.BreakLine = true;
      if (element.IsLineBreak()) state.BreakClear = element.Clear;
      state.EmptyLine = false;
      return position + 1;
    }
    if (state.FirstItemOnLine) state.Paragraph.takeBackNumbering(state);
    element.Update_String(state.XEnd - state.X - state.SpaceLen);
    state.BreakPageLine = true;
    if (element.IsPageBreak()) state.BreakRealPageLine = true;
    return position + 1;
  },

  settleLastTab(state: CParagraphRecalculateStateWrap): void {
    state.X = this.private_RecalculateLastTab(
      state.LastTab,
      state.X,
      state.XEnd,
      state.Word,
      state.WordLen,
      state.SpaceLen,
    );
  },

  /** Gives a tab before a right, centred or decimal stop the width that its text leaves. */
  private_RecalculateLastTab(
    tab: PendingTab,
    x: number,
    xEnd: number,
    isWord: boolean,
    wordLength: number,
    spaceLength: number,
  ): number {
    if (tab.Value === -1) return x;
    if (tab.Value === tab_Left) {
      tab.Reset();
      return x;
    }
    const end = isWord || wordLength > 0 ? x + spaceLength + wordLength : x;
    const textWidth = end - tab.X;
    const mode = this.Paragraph?.LogicDocument?.GetCompatibilityMode() ?? document_compatibility_mode_Current;
    const isBeyond = Math.round(tab.TabPos / twip) > Math.round(xEnd / twip);
    const kind = isBeyond && mode >= document_compatibility_mode_Word15 ? tab_Right : tab.Value;
    const stop = kind === tab.Value ? tab.TabPos : xEnd;
    let width = 0;
    const point = tab.Point >= 0 ? tab.Point : tab.NumberEnd;
    if (kind === tab_Right) width = Math.max(0, stop - end);
    else if (kind === tab_Decimal) width = Math.max(0, stop - (point >= 0 ? point : end));
    else if (kind === tab_Center) width = Math.max(0, stop - (tab.X + textWidth / 2));
    if (x + width > tab.PageXLimit) width = tab.PageXLimit - x;
    tab.Item!.Width = width;
    tab.Item!.WidthVisible = width;
    tab.Reset();
    return x + width;
  },

  Recalculate_Set_RangeEndPos(state: CParagraphRecalculateStateWrap, end: CParagraphContentPos, depth: number): void {
    this.protected_FillRangeEndPos(this.ownLine(state.Line), this.ownRange(state.Line, state.Range), end.Get(depth));
  },

  Recalculate_SetRangeBounds(
    line: number,
    range: number,
    start: CParagraphContentPos | null,
    end: CParagraphContentPos | null,
    depth: number,
  ): void {
    const isStartHere = start !== null && depth <= start.GetDepth();
    const from = isStartHere ? start.Get(depth) : 0;
    const to = end !== null && depth <= end.GetDepth() ? end.Get(depth) : this.Content.length;
    const ownLine = this.ownLine(line);
    const ownRange = this.ownRange(line, range);
    if (isStartHere) this.protected_FillRangeEndPos(ownLine, ownRange, to);
    else {
      this.protected_AddRange(ownLine, ownRange);
      this.protected_FillRange(ownLine, ownRange, from, to);
    }
  },

  GetContentWidthInRange(start: CParagraphContentPos | null, end: CParagraphContentPos | null, depth: number): number {
    const from = start !== null && depth <= start.GetDepth() ? start.Get(depth) : 0;
    const to = end !== null && depth <= end.GetDepth() ? end.Get(depth) : this.Content.length;
    return this.Content.slice(from, to).reduce((sum, element) => sum + element.GetInlineWidth(), 0);
  },
});
