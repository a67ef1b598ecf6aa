/*
 * Takes an element from its font size to the drawn page. PreRecalc hands down owner, font size and
 * gaps; Recalculate_Range then measures the element and distributes it over lines; measureRange
 * and setPosition record in Bounds what each range shows and where; drawing reads those results.
 * The flag bOneLine, settled while the lines are filled, decides in the later steps whether the
 * element is treated as one block or as a parted argument with an edge at either side. Lines and
 * ranges are counted from the element's own first one in Bounds, and from the paragraph's in the
 * calls.
 */
import { highlight_None } from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CParaPr } from '../../../common/formatting/paragraph/CParaPr.ts';
import type { ParagraphContentDrawState } from '../../paragraph/drawing/ParagraphContentDrawState.ts';
import type { ParagraphHighlightDrawState } from '../../paragraph/drawing/ParagraphHighlightDrawState.ts';
import type { ParagraphLineDrawState } from '../../paragraph/drawing/ParagraphLineDrawState.ts';
import type { CParagraphRecalculateStateWrap } from '../../paragraph/layout/CParagraphRecalculateStateWrap.ts';
import { addWordPart, commitWord, noteWordStart, tolerance } from '../../run/lineFilling.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CMathContent } from '../content/CMathContent.ts';
import type { LinePart } from '../content/mathContentLayout.ts';
import { type CMathArgSize, MatGetKoeffArgSize } from '../layout/CMathArgSize.ts';
import type { CMathGapsInfo } from '../layout/CMathGapsInfo.ts';
import {
  CMathBoundsMeasures,
  type CMathPosition,
  type CMathRecalculateInfo,
  type MathPositionInfo,
} from '../layout/records.ts';
import type { ParaMath } from '../ParaMath.ts';
import type { CMathBase } from './CMathBase.ts';
import { type MathPart, placeOnBaseline } from './parts.ts';

/**
 * How an element is laid out. It is measured as a whole first. Only one that is wider than a line, and has an argument that
 * can be parted, spreads over several: what stands before that argument goes to the first line, what stands behind it to
 * the last.
 */
export const mathBaseLayout = methodsOf<CMathBase>()({
  PreRecalc(
    parent: CMathContent,
    equation: ParaMath,
    argSize: CMathArgSize,
    info: CMathRecalculateInfo,
    gaps: CMathGapsInfo,
  ): void {
    // The links come first, because the steps below and the arguments' own preparation reach the
    // equation through them.
    this.Parent = parent;
    this.ParaMath = equation;
    this.Paragraph = equation.Paragraph;
    this.settleSize(info);
    const first = equation.GetFirstFontSize();
    // The size is reduced twice: for the place the element stands in, then for its own ArgSize,
    // with the second coefficient looked up for the size already reduced. If the coefficients were
    // 0.5 and 0.8, a first size of 20 would become 10 and then 8.
    const size = first * MatGetKoeffArgSize(first, argSize.value);
    this.fontSize = size * MatGetKoeffArgSize(size, this.ArgSize.value);
    // The cached formatting contains the font size, so it cannot outlive a new one.
    this.CompiledCtrPrp = null;
    this.ApplyProperties(info);
    gaps.setGaps(this, this.fontSize);
    this.prepareArguments(argSize, info);
  },

  prepareArgument(argument: CMathContent, argSize: CMathArgSize, info: CMathRecalculateInfo): void {
    argument.PreRecalc(this, this.ParaMath!, argSize, info);
  },

  /** The same for arguments that are set a step smaller. */
  prepareReduced(argument: CMathContent, argSize: CMathArgSize, info: CMathRecalculateInfo): void {
    // The size is copied because the same object is also used for the sibling arguments, which
    // must not shrink.
    const smaller = argSize.Copy();
    smaller.Decrease();
    info.reduced(() => this.prepareArgument(argument, smaller, info));
  },

  recalculateAllSize(): void {
    // Treats the element as if all of its arguments stood in one range. Recalculate_Range takes
    // this back if the result turns out too wide.
    this.bOneLine = true;
    this.protected_AddRange(0, 0);
    this.protected_FillRange(0, 0, 0, this.Content.length - 1);
    for (const argument of this.Content) {
      argument.Recalculate_Reset(this.StartRange, this.StartLine);
      argument.recalculateAllSize();
    }
    this.recalculateSize();
    // The gaps are added to a width that recalculateSize has just set anew: 10 with gaps of 1 and
    // 2 becomes 13. The bounds are filled afterwards so that they include them.
    this.size.width += this.GapLeft + this.GapRight;
    this.Bounds.Reset();
    this.Bounds.SetWidth(0, 0, this.size.width);
    this.Bounds.SetMetrics(0, 0, this.size);
  },

  // Lines

  /** An element that stands for an operator parts words as one does: the line may end before it, or behind it. */
  fillAsOperator(state: CParagraphRecalculateStateWrap, depth: number, isForced: boolean): void {
    const isBefore = this.ParaMath!.Is_BrkBinBefore();
    // An element that is first on its line is not parted from what stands before it. This also
    // keeps a forced break from being made again once the element has moved to the next line.
    if (isBefore && !state.MathFirstItem) {
      commitWord(state);
      const place = this.GetPosInParent();
      const before = this.Parent!.Content[place - 1] as ParaRun;
      // The line ends with the run that stands before each element.
      state.Update_CurPos(place - 1, depth - 1);
      // A forced break ends the line at the end of the preceding run, and the element is left for
      // the next line. Otherwise that place is only noted as one where the line may end if the
      // element does not fit.
      if (isForced) state.Set_LineBreakPos(before.Content.length);
      else noteWordStart(state, before.Content.length);
      // The position was moved to the preceding run to note the break there, and has to point at
      // this element again.
      state.Update_CurPos(place, depth - 1);
      state.NewRange = isForced;
      state.MoveToLBP = isForced;
      if (isForced) return;
    }
    if (!addWordPart(state, this.size.width)) return;
    state.MathFirstItem = false;
    if (isBefore) return;
    // With breaks behind operators the word is closed with the operator in it, so that the line
    // may end after it.
    commitWord(state);
    state.bForcedBreak = isForced;
  },

  Recalculate_Range(state: CParagraphRecalculateStateWrap, paraPr: CParaPr, depth: number): void {
    const line = this.ownLine(state.Line);
    const range = this.ownRange(state.Line, state.Range);
    const isFirst = line === 0 && range === 0;
    const index = this.getBreakArgument();
    if (isFirst) {
      this.recalculateAllSize();
      // Measured as a whole in the first range only. An element without an argument to part stays
      // in one piece however wide it is. With XRange 10 and XEnd 110, a width of 100 still fits,
      // and so does an excess within the tolerance.
      if (index < 0 || this.size.width <= state.XEnd - state.XRange + tolerance) {
        const operator = this.getOperatorBreak();
        if (operator) this.fillAsOperator(state, depth, operator === 'forced');
        else if (addWordPart(state, this.size.width)) state.MathFirstItem = false;
        state.LastItem = null;
        return;
      }
      this.bOneLine = false;
      // The bounds entered for the whole element are no longer valid; measureRange enters one for
      // each range instead.
      this.Bounds.Reset();
    }
    const argument = this.Content[index]!;
    this.protected_AddRange(line, range);
    if (isFirst) {
      addWordPart(state, this.GapLeft + (this.getEdge(false)?.size.width ?? 0));
      // The argument was measured as a single line a moment ago, so it is reset before it is
      // filled line by line.
      argument.Recalculate_Reset(state.Range, state.Line);
      argument.bOneLine = false;
      state.MathFirstItem = false;
    }
    state.Update_CurPos(index, depth);
    // Once NewRange is set this range is finished. What remains is taken up by the next call,
    // which skips the first part and goes on in the same argument.
    if (!state.NewRange) argument.Recalculate_Range(state, paraPr, depth + 1);
    if (!state.NewRange) {
      // What stands behind the argument belongs to this line now.
      this.Content.slice(index + 1).forEach((behind) => {
        behind.Recalculate_Reset(state.Range, state.Line);
        behind.recalculateAllSize();
      });
      addWordPart(state, (this.getEdge(true)?.size.width ?? 0) + this.GapRight);
    }
    // The parted argument belongs to each range it touches. With three arguments and the middle
    // one parted over two lines, the first range holds 0 to 1 and the second 1 to 2.
    this.protected_FillRange(line, range, isFirst ? 0 : index, state.NewRange ? index : this.Content.length - 1);
  },

  isFirstRange(line: number, range: number): boolean {
    return line === this.StartLine && range === this.StartRange;
  },

  /** Measures what a range of a line shows of the element; gives its width. */
  measureRange(line: number, range: number, metrics: CMathBoundsMeasures): number {
    if (this.bOneLine) {
      metrics.UpdateMetrics(this.size);
      return this.size.width;
    }
    const argument = this.Content[this.getBreakArgument()]!;
    const own = new CMathBoundsMeasures();
    let width = argument.measureRange(line, range, own);
    for (const edge of this.edgesInRange(line, range)) {
      // An edge without a part adds no height, but its gap still counts towards the width.
      own.UpdateMetrics(edge.part?.size ?? { ascent: 0, descent: 0 });
      width += (edge.part?.size.width ?? 0) + edge.gap;
    }
    const [ownLine, ownRange] = [this.ownLine(line), this.ownRange(line, range)];
    this.Bounds.SetWidth(ownLine, ownRange, width);
    this.Bounds.SetMetrics(ownLine, ownRange, own);
    metrics.UpdateMetrics(own);
    return width;
  },

  // Measuring, placing and drawing all ask here which edges a range has, so they agree on it. The
  // leading edge belongs to the first range, the other to the range in which the argument ends.
  edgesInRange(line: number, range: number): { part: MathPart | null; gap: number; isEnd: boolean }[] {
    const argument = this.Content[this.getBreakArgument()]!;
    const edges: { part: MathPart | null; gap: number; isEnd: boolean }[] = [];
    if (this.isFirstRange(line, range)) edges.push({ part: this.getEdge(false), gap: this.GapLeft, isEnd: false });
    if (argument.Math_Is_End(line, range)) edges.push({ part: this.getEdge(true), gap: this.GapRight, isEnd: true });
    return edges;
  },

  Math_Is_End(line: number, range: number): boolean {
    return this.bOneLine || this.Content[this.getBreakArgument()]!.Math_Is_End(line, range);
  },

  IsEmptyRange(): boolean {
    return false;
  },

  setPosition(position: CMathPosition, info: MathPositionInfo): void {
    const { x, y } = position;
    const { CurLine, CurRange } = info;
    this.Bounds.SetPos(this.ownLine(CurLine), this.ownRange(CurLine, CurRange), position);
    // The position is given on the baseline, while pos keeps the top: y 50 with an ascent of 8
    // gives 42.
    this.pos.Set({ x, y: y - this.size.ascent });
    if (this.bOneLine) {
      this.placeParts(x + this.GapLeft, this.pos.y, info);
      // The caller's position is moved on, so that the next item starts behind this one. The width
      // already contains both gaps.
      position.x = x + this.size.width;
      return;
    }
    const edges = this.edgesInRange(CurLine, CurRange);
    const place = ({ part, gap, isEnd }: (typeof edges)[number]): void => {
      // Gaps lie on the outside, before the leading part and behind the closing one.
      if (!isEnd) position.x += gap;
      if (part) placeOnBaseline(part, position, info);
      if (isEnd) position.x += gap;
    };
    // The order matters, since each step moves position.x: leading edge, argument, closing edge.
    const [first, last] = [edges.find(({ isEnd }) => !isEnd), edges.find(({ isEnd }) => isEnd)];
    if (first) place(first);
    this.Content[this.getBreakArgument()]!.setPosition(position, info);
    if (last) place(last);
  },

  // Drawing

  Draw_Elements(state: ParagraphContentDrawState): void {
    const { x, y } = this.ParaMath!.GetLinePosition(state.Line, state.Range);
    if (this.bOneLine) {
      this.setColor(state);
      this.drawSigns(state, x + this.pos.x + this.GapLeft, y + this.pos.y);
      this.drawArguments(state);
      return;
    }
    for (const { part } of this.edgesInRange(state.Line, state.Range)) {
      // Set again for each part, because drawing one may leave another colour behind.
      this.setColor(state);
      part?.Draw_Elements(state);
    }
    this.Content[this.getBreakArgument()]!.Draw_Elements(state);
  },

  /** Behind the element lie the marks of its arguments, then its own. */
  Draw_HighLights(state: ParagraphHighlightDrawState): void {
    const bound = this.Get_LineBound(state.Line, state.Range);
    if (!bound) return;
    // The height is read before the arguments draw, as they work on the same state and may change
    // it; enterArgument then sets it back for the element's own marks.
    const { Y0, Y1 } = state;
    for (const argument of this.Content) argument.Draw_HighLights(state);
    state.enterArgument(bound.X, Y0, Y1);
    const { Shd, HighLight } = this.Get_CompiledCtrPrp();
    const shade =
      Shd && !Shd.IsNil() ? Shd.GetSimpleColor(state.drawState.getTheme(), state.drawState.getColorMap()) : null;
    const end = bound.X + bound.W;
    if (shade) state.Shd.Add(Y0, Y1, bound.X, end, 0, shade.r, shade.g, shade.b);
    if (HighLight && HighLight !== highlight_None)
      state.High.Add(Y0, Y1, bound.X, end, 0, HighLight.r, HighLight.g, HighLight.b, undefined, HighLight);
  },

  Draw_Lines(state: ParagraphLineDrawState): void {
    for (const argument of this.Content) argument.Draw_Lines(state);
  },

  /** Signs have the colour of the element. */
  setColor(state: ParagraphContentDrawState): void {
    state.updateGraphicsState(this.Get_CompiledCtrPrp(), this.ParaMath?.GetFirstRun() ?? null, this);
  },

  lineParts(): LinePart[] {
    const index = this.getBreakArgument();
    // An element that cannot be parted is one piece, marked as an operator if a line may break at
    // it. Otherwise the pieces of the argument are listed between two edges, each with its gap
    // included.
    if (index < 0) return [{ width: this.size.width, isOperator: this.getOperatorBreak() !== null }];
    const edge = (isEnd: boolean, gap: number): LinePart => ({
      width: gap + (this.getEdge(isEnd)?.size.width ?? 0),
      isOperator: false,
    });
    return [edge(false, this.GapLeft), ...this.Content[index]!.lineParts(), edge(true, this.GapRight)];
  },

  Get_Range_VisibleWidth(widths: { W: number }): void {
    widths.W += this.size.width;
  },

  /** Where the element lies on the page, on a line. */
  Get_LineBound(line: number, range: number): { X: number; Y: number; W: number; H: number } | null {
    const bound = this.Bounds.find(this.ownLine(line), this.ownRange(line, range));
    const origin = this.ParaMath?.GetLinePosition(line, range);
    if (!bound || !origin) return null;
    // Bounds are relative to the line and hold a baseline, so the ascent is taken off: origin 100,
    // y 20 and ascent 8 give 112. The result is null for a range the element has no bounds in.
    return { X: origin.x + bound.x, Y: origin.y + bound.y - bound.ascent, W: bound.W, H: bound.H };
  },
});
