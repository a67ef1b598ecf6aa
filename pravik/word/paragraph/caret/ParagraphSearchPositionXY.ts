/*
 * Turns a point into a place in the paragraph by walking one range of one line from left to right
 * and keeping the nearest edge met so far. searchByXY picks the line by height and hands over to
 * searchByLine, which feeds the range's items through the bidi flow; the handlers then measure
 * each piece against curX and move it on. Equations are searched by the same handlers, with curX
 * and the best distance set aside and restored around them. init must come first, and each search
 * needs a fresh instance, because distances and flags are not reset between searches.
 */
import { align_Center, align_Right } from '../../../common/base/codes/textFormatting.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import { BidiFlow } from '../../../common/text/BidiFlow.ts';
import { DIRECTION, TYPE } from '../../../common/text/KweBidi.ts';
import { ParagraphComplexFieldStack } from '../../fields/ParagraphComplexFieldStack.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CParaLineRange } from '../layout/lineRecords.ts';
import type { Paragraph } from '../Paragraph.ts';
import type { CParagraphContentPos } from './CParagraphContentPos.ts';
import {
  type EquationContent,
  type EquationItem,
  type EquationPart,
  equationOf,
  type LineBounds,
} from './equationItems.ts';
import { EPSILON } from './precision.ts';

/** Further than anything on a page. */
const MAX_DIFF = 1_000_000;

/** An element of the line, or a run without any there. */
interface Piece {
  element: CRunElementBase | null;
  run: ParaRun;
  pos: number;
}

interface PlaceInRun {
  run: ParaRun;
  pos: number;
}

/**
 * The square is enough, as distances are only compared with each other: from (30, 8), a centre at
 * (10, 5) gives 409 and one at (10, 15) gives 449, so the first wins.
 */
const distanceToCentre = ({ X, Y, W, H }: LineBounds, x: number, y: number): number =>
  (X + W / 2 - x) ** 2 + (Y + H / 2 - y) ** 2;

const holds = ({ X, Y, W, H }: LineBounds, x: number, y: number): boolean =>
  x >= X && x <= X + W && y >= Y && y <= Y + H;

/** Finds the place in a paragraph that is nearest to a point. */
export class ParagraphSearchPositionXY {
  paragraph!: Paragraph;
  line = 0;
  range = 0;
  page = 0;
  /** The nearest edge of a character counts; else the character under the point does. */
  centerMode = true;
  /** The place behind the paragraph mark may be found. */
  stepEnd = false;
  /**
   * Left edge of the piece that comes next, in the same coordinates as x. Every handler that
   * consumes width has to move it on, or all later distances are off.
   */
  curX = 0;
  curY = 0;
  private x = 0;
  private y: number | null = null;
  /**
   * Signed: positive when the point is right of the place held, negative when it is left of it.
   * MAX_DIFF means that nothing has been taken yet.
   */
  private diffX = MAX_DIFF;
  private diffAbs = MAX_DIFF;
  private numbering = false;
  private inText = false;
  private inTextX = false;
  /** Blanks at the end of a line stand behind what is seen of it. */
  private isOverSpace = false;
  private paraEnd = false;
  /**
   * Overrides posInfo when set. An equation without a place inside writes it directly, and a later
   * take clears it again.
   */
  private pos: CParagraphContentPos | null = null;
  private posInfo: PlaceInRun | null = null;
  private inTextPos: CParagraphContentPos | null = null;
  private inTextPosInfo: PlaceInRun | null = null;
  private readonly bidiFlow = new BidiFlow<Piece>(this);
  private readonly complexFields = new ParagraphComplexFieldStack();

  init(paragraph: Paragraph, isStepEnd: boolean, isCenterMode: boolean): void {
    this.paragraph = paragraph;
    this.stepEnd = isStepEnd;
    this.centerMode = isCenterMode;
  }

  searchByXY(x: number, y: number, page: number): void {
    const { Pages, Lines } = this.paragraph;
    const at = Math.max(0, Math.min(page, Pages.length - 1));
    const record = Pages[at];
    if (!record) return;
    let line = record.StartLine;
    // Bottom counts from the top of the page. With Y 50 and bottoms 10 and 22, a height of 65
    // passes 60 but not 72 and gives the second line. Below the last line the loop stops at
    // EndLine.
    while (line < record.EndLine && y > record.Y + Lines[line]!.Bottom) line++;
    this.searchByLine(x, line, at, y);
  }

  /** Without a height only the horizontal place counts. */
  searchByLine(x: number, line: number, page: number, y: number | null = null): void {
    const { paragraph } = this;
    this.line = Math.max(0, Math.min(line, paragraph.Lines.length - 1));
    // The page that really holds the line wins; the caller's number only serves when none is
    // found.
    const ownPage = paragraph.getPageByLine(this.line);
    this.page = ownPage >= 0 ? ownPage : Math.max(0, Math.min(page, paragraph.Pages.length - 1));
    this.range = this.calculateRangeNumber(x);
    // Without ranges nothing is searched, and getPos stays null. Callers have to expect that.
    if (this.range < 0) return;
    const range = paragraph.Lines[this.line]!.Ranges[this.range]!;
    this.complexFields.resetRange(paragraph, this.line, this.range);
    this.x = x;
    this.y = y;
    this.curX = range.XVisible;
    this.curY = 0;
    const isRtl = paragraph.isRtlDirection();
    const isLabelHere = paragraph.Numbering.checkRange(this.range, this.line);
    // The walk runs from left to right, so a label is measured before the text, or after it in a
    // right-to-left paragraph, when curX has passed the text.
    if (isLabelHere && !isRtl) this.checkNumbering(false);
    paragraph.beginBidiFlow(this.bidiFlow, this.line, this.range);
    for (const item of paragraph.Content.slice(range.StartPos, range.EndPos + 1)) item.getParagraphContentPosByXY(this);
    this.bidiFlow.end();
    if (isLabelHere && isRtl) this.checkNumbering(true);
    // Paths are built once here from run and offset, rather than for each candidate during the
    // walk.
    this.pos ??= this.toContentPos(this.posInfo);
    this.inTextPos ??= this.toContentPos(this.inTextPosInfo);
    // Must precede checkInText: a point outside the visible range clears inTextX, on which that
    // check depends.
    this.checkRangeBounds(x, range);
    this.checkInText();
    // Nothing was taken, so the start of the range stands in for both results.
    if (this.diffX > MAX_DIFF - 1 || !this.pos) {
      this.pos = paragraph.Get_StartRangePos2(this.line, this.range);
      this.inTextPos = this.pos.Copy();
    }
    // A mark mostly has no width of its own: the edge of its letter is where both end.
    const mark = paragraph.isInCombiningMark(this.pos);
    if (mark) this.pos = paragraph.private_GetClosestPosInCombiningMark(this.pos, mark.GetWidth() > 0 ? this.diffX : 0);
  }

  private toContentPos(place: PlaceInRun | null): CParagraphContentPos | null {
    const path = place && this.paragraph.Get_PosByElement(place.run);
    path?.Add(place!.pos);
    return path;
  }

  /** Text beside an object: the nearer side of the gap wins. Where no letter found room, nobody means to write. */
  private calculateRangeNumber(x: number): number {
    const ranges = this.paragraph.Lines[this.line]?.Ranges ?? [];
    const isRtl = this.paragraph.isRtlDirection();
    const filled = ranges.filter(({ W, WEnd, WBreak }) => W + WEnd + WBreak > 0.001);
    // If every range is empty, all of them compete, so an empty line still yields a range.
    const places = filled.length ? filled : ranges;
    // The border is the middle of the gap: with one range ending at 100 and the next starting at
    // 140, 115 gives the first and 125 the second. The last range takes whatever remains.
    const found = places.find(({ X, XEnd, WEnd }, index) => {
      const next = places[index + 1];
      return !next || WEnd > 0.001 || (isRtl ? x > (X + next.XEnd) / 2 : x < (XEnd + next.X) / 2);
    });
    // The index must refer to the full list, since empty ranges may have been filtered out before
    // it.
    return found ? ranges.indexOf(found) : -1;
  }

  private checkNumbering(isRtl: boolean): void {
    const { Numbering } = this.paragraph;
    const justification = this.paragraph.getNumberingJc();
    if (justification !== null) {
      const start = isRtl ? this.curX + Numbering.WidthVisible : this.curX;
      const width = Numbering.WidthNum;
      // How far the label reaches back from its anchor. At width 20 and centred, it covers 10 on
      // either side; aligned right, it covers 20 before the anchor and nothing behind.
      const back = justification === align_Right ? width : justification === align_Center ? width / 2 : 0;
      const [left, right] = isRtl ? [width - back, back] : [back, width - back];
      if (this.x >= start - left && this.x <= start + right) this.numbering = true;
    }
    this.curX += Numbering.WidthVisible;
  }

  // Elements

  handleRunElement(element: CRunElementBase, run: ParaRun, pos: number): void {
    if (this.complexFields.checkRunElement(element))
      this.bidiFlow.add({ element, run, pos }, element.getBidiType(), element.GetCodePoint());
  }

  /** A run that has nothing on the range takes the cursor too. */
  handleRun(run: ParaRun): void {
    // The placeholder has no width and leaves curX alone, so an empty run can win only by its
    // distance.
    if (run.Content.length === 0) this.bidiFlow.add({ element: null, run, pos: 0 }, TYPE.BN, 0);
  }

  handleBidiFlow({ element, run, pos }: Piece, direction: number): void {
    if (!element) {
      this.check(this.x - this.curX, run, 0, false);
      return;
    }
    // Floating drawings take no room in the line, so their two edges coincide at curX.
    const width = element.IsDrawing() && !element.IsInline() ? 0 : element.GetWidthVisible();
    // Letters of an equation are not simply side by side, so curX is taken from the equation's own
    // layout instead of the running sum.
    const equation = run.IsMathRun() ? equationOf(run) : null;
    if (equation)
      this.curX = equation.GetLinePosition(this.line, this.range).x + equation.GetLocationOfLetter(run, pos).x;
    const { RGap = 0 } = element;
    const left = this.x - this.curX;
    const right = left - width + RGap;
    const isOver = left >= -EPSILON && left <= width + EPSILON;
    if (isOver) {
      this.inTextX = true;
      this.isOverSpace = element.IsSpace();
      this.inTextPosInfo = { run, pos };
    }
    // In right-to-left text the place before a letter is at its right edge, and the place after it
    // at its left.
    const [start, end] = direction === DIRECTION.R ? [right, left] : [left, right];
    this.check(start, run, pos, isOver);
    // With width 10, a point 4 in keeps the place before the letter (4 against 6), and one 7 in
    // moves to pos + 1 (7 against 3). A break offers no place behind it.
    if (!element.IsBreak() && this.isNearer(end, isOver)) {
      if (element.IsParaEnd()) this.paraEnd = true;
      // At the paragraph mark paraEnd is set regardless, but the place behind it is taken only
      // with stepEnd; otherwise the one before it stays.
      if (!element.IsParaEnd() || this.stepEnd) this.take(end - RGap, run, pos + 1);
    }
    this.curX += width;
  }

  /** Of two places at one distance that count belongs to the character under the point. */
  private isNearer(distance: number, isOver: boolean): boolean {
    const absolute = Math.abs(distance);
    const isCloser = absolute < this.diffAbs - EPSILON || (isOver && absolute < this.diffAbs + EPSILON);
    if (this.centerMode) return isCloser;
    // Outside centre mode an edge at or left of the point beats one to its right, whatever the
    // distances. A point 7 into a letter of width 10 thus keeps the place before it.
    const isBehind = distance >= -EPSILON;
    return isBehind === this.diffX >= -EPSILON || this.diffAbs >= MAX_DIFF ? isCloser : isBehind;
  }

  private check(distance: number, run: ParaRun, pos: number, isOver: boolean): void {
    if (this.isNearer(distance, isOver)) this.take(distance, run, pos);
  }

  private take(distance: number, run: ParaRun, pos: number): void {
    this.setDiff(distance);
    this.posInfo = { run, pos };
    // Drops a path set by an equation earlier; otherwise it would hide the newer posInfo.
    this.pos = null;
  }

  private setDiff(distance: number): void {
    this.diffX = distance;
    this.diffAbs = Math.abs(distance);
  }

  // Equations

  handleParaMath(equation: EquationItem): void {
    this.bidiFlow.addWhole(() => this.searchEquation(equation));
  }

  private searchEquation(equation: EquationItem): void {
    const start = this.curX;
    const width = equation.Root.GetWidth(this.line, this.range);
    // It begins on the next line.
    if (width < EPSILON) return;
    // The equation is entered when the point is over it, or when nothing before it was taken, so
    // that a line starting with one still has a candidate.
    if ((start <= this.x && this.x < start + width + EPSILON) || this.diffX > MAX_DIFF - 1) {
      const before = this.diffX;
      // The best distance is set aside so that places inside compete only among themselves, even
      // if text before the equation was nearer.
      this.setDiff(MAX_DIFF);
      equation.Root.getParagraphContentPosByXY(this);
      // Ends the inner flow before diffX is read, so that the result covers what the equation has
      // added.
      this.restartFlow();
      const isFound = this.diffX < MAX_DIFF - 1;
      if (this.inTextX) this.setDiff(EPSILON);
      // A find inside replaces the earlier text, and distance 0 keeps later text from winning
      // unless it touches the point. Without a find the old distance returns.
      if (isFound && before < MAX_DIFF - 1) this.setDiff(0);
      else if (!isFound) this.setDiff(before);
      if (this.diffX > MAX_DIFF - 1) {
        this.pos = this.paragraph.Get_PosByElement(equation);
        if (this.pos) equation.Get_StartPos(this.pos, this.pos.GetDepth() + 1);
        this.setDiff(0);
      }
    }
    // Set from the saved start, because the search inside moves curX to the parts it visits.
    this.curX = start + width;
  }

  /** Of the parts of a fraction, a root and the like, the one under the point or the nearest is searched. */
  handleMathBase(part: EquationPart): void {
    this.restartFlow();
    const [first, last] = part.bOneLine ? [0, part.Content.length - 1] : part.getRangePos(this.line, this.range);
    const { x } = this;
    const y = this.y ?? 0;
    let best: { content: EquationContent; bounds: LineBounds; distance: number } | null = null;
    for (const content of part.Content.slice(first, last + 1)) {
      const bounds = content.Get_LineBound(this.line, this.range);
      if (!bounds || bounds.W < EPSILON || bounds.H < EPSILON) continue;
      // A part that holds the point gets -1, below any squared distance, and ends the loop. On
      // equal distances the earlier part stays.
      const distance = holds(bounds, x, y) ? -1 : distanceToCentre(bounds, x, y);
      if (!best || distance < best.distance) best = { content, bounds, distance };
      if (distance < 0) break;
    }
    if (!best) return;
    this.curX = best.bounds.X;
    this.curY = best.bounds.Y;
    best.content.getParagraphContentPosByXY(this);
    this.restartFlow();
  }

  /** Within equations all goes from left to right. */
  private restartFlow(): void {
    this.bidiFlow.end();
    this.bidiFlow.begin(false);
  }

  // The edges of the line

  private checkRangeBounds(x: number, { XVisible, XEndVisible }: CParaLineRange): void {
    if (this.stepEnd || this.isOverSpace || (x >= XVisible && x <= XEndVisible)) return;
    const { paragraph, line, range } = this;
    const isLeft = x < XVisible;
    this.setDiff((isLeft ? XVisible : XEndVisible) - x);
    // Left of the line is the logical start in left-to-right text but the logical end in
    // right-to-left text.
    const isLogicalStart = isLeft !== paragraph.isRtlDirection();
    const start = paragraph.Get_StartRangePos2(line, range);
    // Behind a line that a break ends, the place before the break.
    const end = isLogicalStart ? start : paragraph.Get_EndRangePos(start, line, range).Pos;
    this.pos = paragraph.GetCursorPlaceablePos(end);
    this.inTextPos = this.pos.Copy();
    this.inTextX = false;
  }

  private checkInText(): void {
    const { y, page, line } = this;
    // A search without a height never reports isInText, though isInTextByX may still be true.
    if (!this.inTextX || y === null) return;
    const { Y, Metrics } = this.paragraph.Lines[line]!;
    // With the baseline at 100, ascent 8, descent 2 and line gap 1, heights from 92 to 103 count
    // as in the text.
    const baseline = this.paragraph.Pages[page]!.Y + Y;
    this.inText =
      y >= baseline - Metrics.Ascent - EPSILON && y <= baseline + Metrics.Descent + Metrics.LineGap + EPSILON;
  }

  // Results

  getPos(): CParagraphContentPos | null {
    return this.pos;
  }
  getLine(): number {
    return this.line;
  }
  getRange(): number {
    return this.range;
  }
  /** The place of the element under the point. */
  getInTextPos(): CParagraphContentPos | null {
    return this.inTextPos;
  }
  isInText(): boolean {
    return this.inText;
  }
  isInTextByX(): boolean {
    return this.inTextX;
  }
  isNumbering(): boolean {
    return this.numbering;
  }
  /** The point lies behind the text of the paragraph. */
  isBeyondEnd(): boolean {
    return this.paraEnd;
  }
}
