import { c_oSerPTab, PTabAlignment, PTabRelativeTo } from '../../../common/base/codes/binary/documentBinary.ts';
import { fontslot_ASCII } from '../../../common/base/codes/fontSlots.ts';
import { para_Math } from '../../../common/base/codes/paraItems.ts';
import { c_oKweTabLeader, tab_Center, tab_Left, tab_Right } from '../../../common/base/codes/textFormatting.ts';
import { g_oTextMeasurer } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { keptBytes } from '../../../common/base/records/keptItems.ts';
import { sameLength } from '../../../common/formatting/length.ts';
import type { CParaPr } from '../../../common/formatting/paragraph/CParaPr.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import type { ListLabel } from '../../document/documentServices.ts';
import { DrawingRoom } from '../../drawing/DrawingRoom.ts';
import type { ParaDrawing } from '../../drawing/ParaDrawing.ts';
import type { ParagraphComplexFieldStack } from '../../fields/ParagraphComplexFieldStack.ts';
import type { CRunTab } from '../../run/elements/CRunTab.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CParagraphContentPos } from '../caret/CParagraphContentPos.ts';
import { isLineFree } from '../items/itemWalks.ts';
import type { Paragraph } from '../Paragraph.ts';
import { CParagraphSearchPos } from '../search/CParagraphSearchPos.ts';
import { CParagraphCheckSplitPageOnPageBreak } from './CParagraphCheckSplitPageOnPageBreak.ts';
import type { CParagraphRecalculateStateAlign } from './CParagraphRecalculateStateAlign.ts';
import type { CParagraphRecalculateStateWrap } from './CParagraphRecalculateStateWrap.ts';
import { recalcresult_CurPage, recalcresult_CurPagePara, recalcresult_PrevPage } from './recalcResult.ts';

const defaultTab = 12.7;

export interface TabStop {
  Pos: number;
  Value: number;
  Leader: number;
  /** No stop of the paragraph's own: one of those that stand at equal distances. */
  isDefault: boolean;
}

/** What stops of tabs are counted from. */
type LineEnds = Pick<CParagraphRecalculateStateWrap, 'Line' | 'XStart' | 'XRange' | 'XEnd' | 'XLimit'>;

/** The first line of a paragraph that may be as wide as it likes. */
const endlessLine: LineEnds = { Line: 0, XStart: 0, XRange: 0, XEnd: 0, XLimit: 0 };

/** What the items of a paragraph ask it while they fill a line. */
export const paragraphLineBreaking = methodsOf<Paragraph>()({
  // Tabs

  /** Where stops are counted from. The places of text that runs right to left are counted as if it ran the other way. */
  tabOrigin({ XStart, XRange, XEnd, XLimit }: LineEnds, paraPr: CParaPr): number {
    return paraPr.Bidi ? XRange + XEnd - XLimit : XStart;
  },

  /** The next stop behind a place. */
  GetTabStop(x: number, state: LineEnds, paraPr: CParaPr): TabStop {
    const start = this.tabOrigin(state, paraPr);
    const left = paraPr.Ind.Left ?? 0;
    const own = paraPr.Tabs?.GetNext(x - start + sameLength);
    // The text of a hanging first line goes on at the indent.
    const isHanging = this.beginsText(state.Line) && (paraPr.Ind.FirstLine ?? 0) < 0 && start + left > x + sameLength;
    if (isHanging && (!own || own.Pos! > left))
      return { Pos: start + left, Value: tab_Left, Leader: c_oKweTabLeader.None, isDefault: false };
    if (own)
      return {
        Pos: start + own.Pos!,
        Value: own.Value!,
        Leader: own.Leader ?? c_oKweTabLeader.None,
        isDefault: false,
      };
    const step = paraPr.DefaultTab ?? this.LogicDocument?.GetDefaultTab?.() ?? defaultTab;
    const count = Math.floor((x - start + sameLength) / step) + 1;
    return { Pos: start + count * step, Value: tab_Left, Leader: c_oKweTabLeader.None, isDefault: true };
  },

  /** Where a tab leads: to the next stop, or to a place of the line that it names itself. */
  GetStopOfTab(tab: CRunTab, state: CParagraphRecalculateStateWrap, paraPr: CParaPr): TabStop {
    const alignment = keptBytes(tab, c_oSerPTab.Alignment)?.[0];
    if (alignment === undefined) return this.GetTabStop(state.X, state, paraPr);
    const isInIndents = keptBytes(tab, c_oSerPTab.RelativeTo)?.[0] === PTabRelativeTo.indent;
    const { Left = 0, Right = 0 } = isInIndents ? paraPr.Ind : {};
    const start = this.tabOrigin(state, paraPr) + Left;
    const width = state.XLimit - state.XStart - Left - Right;
    const Leader = keptBytes(tab, c_oSerPTab.Leader)?.[0] ?? c_oKweTabLeader.None;
    if (alignment === PTabAlignment.center)
      return { Pos: start + width / 2, Value: tab_Center, Leader, isDefault: false };
    if (alignment === PTabAlignment.right) return { Pos: start + width, Value: tab_Right, Leader, isDefault: false };
    return { Pos: start, Value: tab_Left, Leader, isDefault: false };
  },

  // Lists

  /** Measures the label of a list paragraph and puts it before the text. */
  placeNumbering(line: number, range: number, state: CParagraphRecalculateStateWrap, paraPr: CParaPr): void {
    const label = this.measureNumbering();
    if (!label) return;
    const { Numbering } = this;
    Numbering.Line = line;
    Numbering.Range = range;
    Numbering.Page = state.Page;
    const text = Numbering.WidthNum;
    const shift = label.jc(text);
    Numbering.WidthSuff = this.measureSuffix(label, state.X + shift + text, state, paraPr);
    Numbering.WidthVisible = shift + text + Numbering.WidthSuff;
    state.X += Numbering.WidthVisible;
    state.EmptyLine = false;
    if (this.bFromDocument && text > 0) state.LabelTextPr = label.textPr;
  },

  /** A page break before all text leaves the label to the line behind it. */
  takeBackNumbering(state: CParagraphRecalculateStateWrap): void {
    if (!this.Numbering.checkRange(state.Range, state.Line)) return;
    state.X -= this.Numbering.WidthVisible;
    state.EmptyLine = true;
    state.LabelTextPr = null;
    this.Numbering.ResetPlace();
  },

  /** The room between a label that ends at a place and the text. */
  measureSuffix({ suffix, textPr }: ListLabel, end: number, line: LineEnds, paraPr: CParaPr): number {
    if (suffix === 'indent') return Math.max(0, this.tabOrigin(line, paraPr) + (paraPr.Ind.Left ?? 0) - end);
    const room = suffix === 'tab' ? Math.max(0, this.GetTabStop(end, line, paraPr).Pos - end) : 0;
    // Lines made to fit a narrow window bring the text close to its label.
    const isApart = suffix === 'space' || (suffix === 'tab' && this.LogicDocument?.isReadMode?.());
    if (!isApart) return room;
    g_oTextMeasurer.SetTextPr(textPr, this.Get_Theme());
    g_oTextMeasurer.SetFontSlot(fontslot_ASCII);
    return Math.max(room, g_oTextMeasurer.Measure(' ').Width);
  },

  // Lines that may be as wide as they like

  /** Where the text begins: behind the label of a list. */
  findTextStart(paraPr: CParaPr): number {
    const start = (paraPr.Ind.Left ?? 0) + (paraPr.Ind.FirstLine ?? 0);
    const label = this.measureNumbering();
    if (!label) return start;
    const { WidthNum } = this.Numbering;
    const end = start + label.jc(WidthNum) + WidthNum;
    return end + this.measureSuffix(label, end, endlessLine, paraPr);
  },

  /** The stop of a tab that stands at a place. */
  findEndlessStop(x: number): TabStop {
    return this.GetTabStop(x, endlessLine, this.Get_CompiledPr2(false).ParaPr);
  },

  // Page breaks

  /** Whether a page break leaves text on both of its pages. The last paragraph of the document always follows it. */
  CheckSplitPageOnPageBreak(pageBreak: CRunElementBase): boolean {
    if (this.isInDocumentFlow() && this.LogicDocument?.GetLastParagraph?.() === this) return true;
    const isSplittingMark = this.getDocumentSettings()?.SplitPageBreakAndParaMark === true;
    const checker = new CParagraphCheckSplitPageOnPageBreak(pageBreak, isSplittingMark);
    return this.Content.some((item) => item.CheckSplitPageOnPageBreak(checker));
  },

  // Words longer than a line

  CollectRunItemsInRange(
    start: CParagraphContentPos,
    end: CParagraphContentPos,
  ): { Positions: CParagraphContentPos[]; Items: CRunElementBase[] } {
    const Positions: CParagraphContentPos[] = [];
    const Items: CRunElementBase[] = [];
    this.CheckRunContent(
      (run, from, to, current) => {
        for (let position = from; position < to; position++) {
          const place = current!.Copy();
          place.Add(position);
          Positions.push(place);
          Items.push(run.Content[position]!);
        }
        return false;
      },
      start,
      end,
      true,
    );
    return { Positions, Items };
  },

  /** Where to break a word whose last letter does not fit into a width any more. One letter always stays on the line. */
  FindLineBreakInLongWord(
    width: number,
    start: CParagraphContentPos,
    current: CParagraphContentPos,
  ): CParagraphContentPos {
    // An equation is no word: text that does not fit behind it begins the next line.
    if (this.CheckRunContent((run, from, to) => run.IsMathRun() && to > from, start, current)) {
      const letter = current.Copy();
      letter.Update(letter.Get(letter.GetDepth()) - 1, letter.GetDepth());
      return letter;
    }
    const { Positions, Items } = this.CollectRunItemsInRange(start, current);
    if (Items.length <= 1) return current.Copy();
    for (let index = Items.length - 1; ; ) {
      while (index > 0 && Items[index]!.IsCombiningMark()) index--;
      if (index === 0) break;
      this.ShapeTextInRange(start, Positions[index]!);
      let taken = 0;
      let fitting = 0;
      for (let count = 1; count <= index; count++) {
        taken += Items[count - 1]!.GetWidth();
        if (taken < width || taken === 0) fitting = count;
      }
      if (fitting === index) return Positions[index]!;
      // The last letter may be narrower where nothing follows it.
      index = Math.min(index - 1, fitting + 1);
    }
    let end = 1;
    while (Items[end]?.IsCombiningMark()) end++;
    const next = Positions[end] ?? current;
    this.ShapeTextInRange(start, next);
    return next;
  },

  GetLigatureEndPos(start: CParagraphContentPos): CParagraphContentPos {
    const next = this.GetNextRunElement(start);
    if (!next?.IsText() || !next.IsLigature()) return start;
    let place = start;
    for (;;) {
      const search = new CParagraphSearchPos();
      if (!this.Get_RightPos(search, place, false)) return place;
      place = search.Pos;
      if (!this.GetPrevRunElement(place)?.IsText() || !this.GetNextRunElement(place)?.IsLigatureContinue())
        return place;
    }
  },

  Recalculate_SetRangeBounds(
    line: number,
    range: number,
    start: CParagraphContentPos,
    end: CParagraphContentPos,
  ): void {
    const first = start.Get(0);
    const last = end.Get(0);
    for (let position = first; position <= last; position++) {
      const item = this.Content[position]!;
      if (position !== first) item.Recalculate_Reset(range, line);
      item.Recalculate_SetRangeBounds(
        line,
        range,
        position === first ? start : null,
        position === last ? end : null,
        1,
      );
    }
  },

  GetContentWidthInRange(start?: CParagraphContentPos | null, end?: CParagraphContentPos | null): number {
    const first = start && start.GetDepth() >= 0 ? start.Get(0) : 0;
    const last = end && end.GetDepth() >= 0 ? end.Get(0) : this.Content.length - 1;
    let width = 0;
    for (let position = first; position <= last; position++) {
      width += this.Content[position]!.GetContentWidthInRange(
        position === first ? (start ?? null) : null,
        position === last ? (end ?? null) : null,
        1,
      );
    }
    return width;
  },

  // Fields

  /** Passes the field characters of some ranges of a line. */
  feedComplexFields(stack: ParagraphComplexFieldStack, line: number, fromRange: number, toRange: number): void {
    const { Ranges } = this.Lines[line]!;
    for (let range = fromRange; range < toRange && range < Ranges.length; range++) {
      const start = this.Get_StartRangePos2(line, range);
      const end = this.Get_EndRangePos2(line, range);
      this.CheckRunContent(
        (run, from, to) => {
          for (const element of run.Content.slice(from, to)) if (element.IsFieldChar()) stack.checkRunElement(element);
          return false;
        },
        start,
        end,
      );
    }
  },

  // Drawings

  /** An anchored drawing was met: it gets its place once its line has one. */
  noteAnchor(drawing: ParaDrawing, state: CParagraphRecalculateStateWrap): void {
    const { Drawings } = this.Pages[state.Page]!;
    if (!Drawings.includes(drawing)) Drawings.push(drawing);
  },

  /** Gives a drawing its place; the result is set when text that is laid out already must make room for it. */
  placeDrawing(
    drawing: ParaDrawing,
    state: CParagraphRecalculateStateAlign,
    _run: ParaRun,
    line: number,
    page: number,
  ): number {
    const { X, Y, LastW } = state;
    const parent = this.Parent;
    const layer = parent?.getFloatLayer?.();
    if (!drawing.IsInline() && layer?.isAtRest?.(drawing, this.GetAbsolutePage(page))) return 0;
    drawing.Update_Position(this, { X, Y, LastW, Line: line, Page: page });
    const room = layer?.placeDrawing?.(drawing, parent, this.Pages[page]!.Y, line) ?? DrawingRoom.Settled;
    if (room === DrawingRoom.Settled) return 0;
    if (room === DrawingRoom.PageBefore) return recalcresult_PrevPage;
    return room === DrawingRoom.Page ? recalcresult_CurPage : recalcresult_CurPagePara;
  },

  /** An equation stands on its own line unless text stands beside it. */
  checkDisplayEquation(position: number): void {
    const item = this.Content[position]!;
    if (item.Type === para_Math && 'Set_Inline' in item)
      (item as unknown as { Set_Inline(isInline: boolean): void }).Set_Inline(!this.CheckNotInlineObject(position));
  },

  CheckNotInlineObject(position: number, direction?: number): boolean {
    return (
      (direction === 1 || (isLineFree(this.Content, position - 1, -1) ?? !this.HaveNumbering())) &&
      (direction === -1 || (isLineFree(this.Content, position + 1, 1) ?? true))
    );
  },
});
