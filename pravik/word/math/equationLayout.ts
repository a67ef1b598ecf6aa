import { align_Center, align_Left, align_Right, BREAK_AFTER } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import type { ContentWidths, LineTextMetrics, SavedItemLayout } from '../paragraph/items/CParagraphContentBase.ts';
import type { CParagraphRecalculateStateAlign } from '../paragraph/layout/CParagraphRecalculateStateAlign.ts';
import type {
  CounterState,
  CParagraphRecalculateStateWrap,
} from '../paragraph/layout/CParagraphRecalculateStateWrap.ts';
import { near } from '../paragraph/layout/lineLayout.ts';
import type { CParaLineRange } from '../paragraph/layout/lineRecords.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CMathContent } from './content/CMathContent.ts';
import { getMathConstant } from './layout/mathFont.ts';
import { CMathBoundsMeasures, CMathPosition } from './layout/records.ts';
import { getMathSettings } from './mathSettings.ts';
import type { EquationLine, ParaMath } from './ParaMath.ts';

const usualFontSize = 11;
/** A tall part of an equation does not touch the lines around it; in millimetres. */
const lineRoom = 0.18;

const keyOf = (line: number, range: number): string => `${line} ${range}`;

/** How an equation takes part in the layout of its paragraph. */
export const equationLayout = methodsOf<ParaMath>()({
  // What elements ask

  GetFirstRun(): ParaRun | null {
    let first: ParaRun | null = null;
    this.Root.CheckRunContent((run) => {
      first = run;
      return true;
    });
    return first;
  },

  GetFirstRPrp(): CTextPr | null {
    return this.GetFirstRun()?.Get_CompiledPr(false) ?? null;
  },

  GetFirstFontSize(): number {
    return this.GetFirstRPrp()?.FontSize ?? usualFontSize;
  },

  /** A line that ends at an operator has it at its end, or begins the next one with it. */
  Is_BrkBinBefore(): boolean {
    return getMathSettings(this.Paragraph).brkBin !== BREAK_AFTER;
  },

  /** How high the axis lies above the baseline: fraction bars and the middle of brackets lie on it. */
  GetShiftCenter(fontSize: number): number {
    return getMathConstant('axisHeight', fontSize);
  },

  /** The height that scripts take the placeholder for: small letters reach 0.64 of it. */
  GetPlh(fontSize: number): number {
    return getMathConstant('accentBaseHeight', fontSize) / 0.64;
  },

  // Lines

  Recalculate_Reset(startRange: number, startLine: number): void {
    this.StartRange = startRange;
    this.StartLine = startLine;
    this.Lines = [0];
    this.lines = [];
    this.starts.clear();
    this.DispositionOpers = [];
    this.Root.Recalculate_Reset(startRange, startLine);
  },

  Recalculate_Range(state: CParagraphRecalculateStateWrap, paraPr: CParaPr, depth: number): void {
    const { Root, ParaMathRPI } = this;
    if (this.Paragraph !== state.Paragraph) this.SetParagraph(state.Paragraph);
    const isFirst = state.Line === this.StartLine && state.Range === this.StartRange;
    if (isFirst) {
      this.lineWidth = 0;
      Root.bOneLine = false;
      Root.PreRecalc(null, this, null, ParaMathRPI);
    }
    if (ParaMathRPI.bInline) {
      if (isFirst) state.MathFirstItem = true;
    } else if (this.isWidestRange(state)) this.enterLine(state);
    // The other parts of the line have no room for it.
    else state.XEnd = state.X - 1;
    Root.Recalculate_Range(state, paraPr, depth);
  },

  /** Beside what floats, an equation that stands alone has the widest free stretch of the line to itself. */
  isWidestRange({ Line, Range, Paragraph: paragraph }: CParagraphRecalculateStateWrap): boolean {
    const widths = paragraph.Lines[Line]!.Ranges.map(({ X, XEnd }) => XEnd - X);
    return Range === widths.indexOf(Math.max(...widths));
  },

  /** A line of an equation that stands alone keeps to the margins of the document's equations. */
  enterLine(state: CParagraphRecalculateStateWrap): void {
    state.MathNotInline = this;
    const isFirst = !this.lines.some(({ line }) => line < state.Line);
    const { lMargin, rMargin, wrapIndent, wrapRight } = getMathSettings(this.Paragraph);
    const room = state.XEnd - state.X - lMargin - rMargin;
    const alignAt = isFirst ? null : this.Root.Get_AlignBrk(state.Line, this.Is_BrkBinBefore());
    const isAtRight = wrapRight && !isFirst && alignAt === null;
    let indent = 0;
    if (!isFirst && !isAtRight) indent = alignAt === null ? wrapIndent : this.getOperatorPlace(alignAt);
    // Where there is no room for it, a line goes without the indent.
    if (indent > room / 2) indent = 0;
    if (room <= 0) return;
    this.lineWidth = room;
    state.X += lMargin + indent;
    state.XEnd -= rMargin;
    const record = { line: state.Line, range: state.Range, width: 0, indent, isAtRight };
    this.lines = [...this.lines.filter(({ line }) => line < state.Line), record];
  },

  /** Where an operator of the first line stands, counted from 1; 0 stands for the start. */
  getOperatorPlace(number: number): number {
    if (number <= 0 || this.Get_Align() === align_Right || this.Get_Align() === align_Center) return 0;
    return (
      this.DispositionOpers[number - 1] ?? this.DispositionOpers.at(-1) ?? getMathSettings(this.Paragraph).wrapIndent
    );
  },

  Recalculate_Range_Width(state: CounterState, line: number, range: number): void {
    const isBefore = this.Is_BrkBinBefore();
    this.Root.UpdateOperators(line, range, isBefore, !isBefore);
    const width = this.Root.measureRange(line, range, new CMathBoundsMeasures());
    if (width === 0) return;
    const target = state.Range!;
    target.W += state.SpaceLen + width;
    target.Spaces += state.SpacesCount;
    state.SpaceLen = 0;
    state.SpacesCount = 0;
    if (!state.Word) state.Words++;
    state.Word = true;
  },

  Recalculate_LineMetrics(
    state: CParagraphRecalculateStateWrap,
    paraPr: CParaPr,
    line: number,
    range: number,
    _metrics: LineTextMetrics,
  ): void {
    const metrics = new CMathBoundsMeasures();
    this.Root.measureRange(line, range, metrics);
    const runs = this.Root.mathItemsInRange(line, range).filter((item) => item.IsRun());
    // A line within a bracket is as high as one outside.
    for (const run of runs.length ? runs : [this.GetFirstRun()]) run?.Math_UpdateLineMetrics(state, paraPr);
    state.LineAscent = Math.max(state.LineAscent, metrics.ascent + lineRoom);
    state.LineDescent = Math.max(state.LineDescent, metrics.descent + lineRoom);
  },

  Recalculate_Range_Spaces(state: CParagraphRecalculateStateAlign, line: number, range: number): void {
    this.placeInRange(line, range, state.X);
    state.equations.push(this);
    const isFirst = line === this.StartLine;
    if (isFirst) this.DispositionOpers = [];
    const position = new CMathPosition();
    this.Root.setPosition(position, {
      CurLine: line,
      CurRange: range,
      DispositionOpers: isFirst ? this.DispositionOpers : null,
    });
    state.X += position.x;
    state.LastW = position.x;
  },

  /** Its part in a range of a line begins at a place of the page. */
  placeInRange(line: number, range: number, x: number): void {
    this.starts.set(keyOf(line, range), x - this.Paragraph!.Lines[line]!.Ranges[range]!.XVisible);
  },

  /**
   * Where a line of an equation that stands alone begins. A group is centred by its widest line, which may come last: the
   * lines before it move along.
   */
  alignLine(line: number, range: CParaLineRange): number {
    const { lMargin, rMargin } = getMathSettings(this.Paragraph);
    const own = this.lines.find((one) => one.line === line);
    const left = range.X + lMargin;
    const free = range.XEnd - range.X - lMargin - rMargin;
    if (own && this.Paragraph!.Lines[line]!.Ranges[own.range] !== range) return range.X;
    if (!own || free <= 0) return range.X + Math.max(0, range.XEnd - range.X - range.W) / 2;
    own.width = range.W;
    if (own.isAtRight) return left + Math.max(0, free - own.width);
    switch (this.Get_Align()) {
      case align_Left:
        return left + own.indent;
      case align_Right:
        return left + Math.max(0, free - own.width);
      case align_Center:
        return left + Math.max(0, free - own.width) / 2;
      default: {
        const group = this.lines.filter((one) => one === own || this.haveSameRoom(one, own));
        const widest = Math.max(...group.map(({ indent, width }) => indent + width));
        const start = left + Math.max(0, free - widest) / 2;
        for (const one of group)
          if (one !== own && !one.isAtRight) this.moveLine(one.line, one.range, start + one.indent);
        return start + own.indent;
      }
    }
  },

  /** Two lines have nothing beside them, or the same. */
  haveSameRoom(one: EquationLine, other: EquationLine): boolean {
    const { Lines } = this.Paragraph!;
    const [ranges, others] = [Lines[one.line]!.Ranges, Lines[other.line]!.Ranges];
    if (ranges.length === 1 && others.length === 1) return true;
    const [room, otherRoom] = [ranges[one.range]!, others[other.range]!];
    return Math.abs(room.X - otherRoom.X) < near && Math.abs(room.XEnd - otherRoom.XEnd) < near;
  },

  moveLine(line: number, range: number, x: number): void {
    const record = this.Paragraph?.Lines[line]?.Ranges[range];
    if (!record) return;
    record.XEndVisible += x - record.XVisible;
    record.XVisible = x;
  },

  /** Where the equation begins on a line of the page: its baseline, and the left edge of what it shows there. */
  GetLinePosition(line: number, range: number): { x: number; y: number } {
    const paragraph = this.Paragraph;
    const record = paragraph?.Lines[line];
    const page = paragraph?.Pages[paragraph.getPageByLine(line)];
    if (!record || !page) return { x: 0, y: 0 };
    const start = this.starts.get(keyOf(line, range)) ?? 0;
    return { x: (record.Ranges[range]?.XVisible ?? 0) + start, y: page.Y + record.Y };
  },

  Get_Range_VisibleWidth(widths: { W: number }, line: number, range: number): void {
    widths.W += this.Root.GetWidth(line, range);
  },

  GetContentWidthInRange(): number {
    return this.Root.size.width;
  },

  /** What it is in one line. An equation that has several keeps them: a copy is measured. */
  rootInOneLine(): CMathContent {
    if (this.Root.protected_GetLinesCount() > 1) {
      const copy = this.Copy(false, { CopyReviewPr: true });
      Object.assign(copy, { Parent: this.Parent, ParaMathRPI: this.ParaMathRPI });
      copy.SetParagraph(this.Paragraph);
      return copy.rootInOneLine();
    }
    this.lineWidth = 0;
    this.Root.PreRecalc(null, this, null, this.ParaMathRPI);
    this.Root.recalculateAllSize();
    return this.Root;
  },

  RecalculateMinMaxContentWidth(widths: ContentWidths): void {
    const root = ExecuteNoHistory(this.rootInOneLine, this, []);
    const { width, height } = root.size;
    const isBefore = this.Is_BrkBinBefore();
    const whole = widths.WordLen + widths.Apart + width;
    for (const [index, part] of root.lineParts().entries()) {
      if (part.isOperator && isBefore && index > 0) widths.WordLen = 0;
      widths.WordLen += part.width;
      widths.nMinWidth = Math.max(widths.nMinWidth, widths.WordLen);
      if (part.isOperator && !isBefore) widths.WordLen = 0;
    }
    widths.Apart = whole - widths.WordLen;
    widths.Line += widths.SpaceLen + width;
    widths.SpaceLen = 0;
    widths.nMaxWidth = Math.max(widths.nMaxWidth, widths.Line);
    widths.nMaxHeight = Math.max(widths.nMaxHeight, height);
  },

  SaveRecalculateObject(): SavedItemLayout {
    return {
      ...this.Root.SaveRecalculateObject(),
      StartLine: this.StartLine,
      StartRange: this.StartRange,
      starts: new Map(this.starts),
    } as SavedItemLayout;
  },

  LoadRecalculateObject(saved: SavedItemLayout): void {
    this.StartLine = saved.StartLine;
    this.StartRange = saved.StartRange;
    this.starts = new Map((saved as SavedItemLayout & { starts: Map<string, number> }).starts);
    this.Root.LoadRecalculateObject(saved);
  },
});
