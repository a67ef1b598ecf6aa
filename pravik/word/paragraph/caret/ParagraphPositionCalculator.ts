import { fontslot_ASCII } from '../../../common/base/codes/fontSlots.ts';
import { vertalign_SubScript, vertalign_SuperScript } from '../../../common/base/codes/textFormatting.ts';
import { g_oTextMeasurer, History } from '../../../common/base/globals.ts';
import { vaKSub, vaKSuper } from '../../../common/base/scriptText.ts';
import { g_dKoef_pt_to_mm } from '../../../common/base/units.ts';
import { BLACK_COLOR, type CDocumentColor } from '../../../common/formatting/CDocumentColor.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import { computeFillColor } from '../../../common/formatting/themeColors.ts';
import { BidiFlow } from '../../../common/text/BidiFlow.ts';
import { DIRECTION, FLAG } from '../../../common/text/KweBidi.ts';
import { ParagraphComplexFieldStack } from '../../fields/ParagraphComplexFieldStack.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { Paragraph } from '../Paragraph.ts';
import { type EquationItem, equationOf } from './equationItems.ts';

export interface CaretPiece {
  element: CRunElementBase;
  run: ParaRun;
  isCurrent: boolean;
}

/** The caret: its place, from the top of the text down, and the ascent of that text. */
export interface CaretPlace {
  x: number;
  y: number;
  h: number;
  ascent: number;
}

/**
 * Finds where the caret stands. The runs hand over the elements of a range in the order of the text; they come back in
 * the order in which they stand, and the caret is at the logical start of the element behind it.
 */
export class ParagraphPositionCalculator {
  readonly paragraph: Paragraph;
  page = 0;
  line = 0;
  range = 0;
  x = 0;
  y = 0;
  startX = 0;
  /** The caret belongs to the element that comes next, and to this run. */
  isNextCurrent = false;
  nextRun: ParaRun | null = null;
  /** The caret follows a character that was just typed. */
  stop = false;
  /** Something in the line runs from right to left. */
  isMixed = false;
  posInfo: { x: number; y: number; run: ParaRun | null; mathY: number } = { x: 0, y: 0, run: null, mathY: -1 };
  /** The element just before the caret, in the order of the text. */
  prev = {
    x: 0,
    y: 0,
    run: null as ParaRun | null,
    element: null as CRunElementBase | null,
    inRunPos: 0,
    find: false,
    usePos: false,
    direction: DIRECTION.L as number,
  };
  private readonly complexFields = new ParagraphComplexFieldStack();
  protected readonly bidi = new BidiFlow<CaretPiece>(this);

  constructor(paragraph: Paragraph) {
    this.paragraph = paragraph;
  }

  reset(page: number, line: number, range: number): void {
    const { paragraph } = this;
    this.page = page;
    this.line = line;
    this.range = range;
    Object.assign(this.prev, { element: null, find: false });
    this.isNextCurrent = false;
    this.nextRun = null;
    this.stop = false;
    const record = paragraph.Lines[line]!;
    this.x = record.Ranges[range]!.XVisible;
    this.y = paragraph.Pages[page]!.Y + record.Y;
    this.startX = this.x;
    const isRtl = paragraph.isRtlDirection();
    this.isMixed = isRtl;
    const { Numbering } = paragraph;
    if (!isRtl && Numbering.checkRange(range, line)) this.x += Numbering.WidthVisible;
    paragraph.beginBidiFlow(this.bidi, line, range);
    this.complexFields.resetRange(paragraph, line, range);
  }

  handleRunElement(element: CRunElementBase, run: ParaRun, isGivenCurrent: boolean, inRunPos: number): void {
    const isSeen = this.complexFields.checkRunElement(element) && (!element.IsDrawing() || element.IsInline());
    if (!isSeen) {
      if (isGivenCurrent) this.setNextCurrent(run);
      return;
    }
    let owner = run;
    let isCurrent = isGivenCurrent;
    if (this.isNextCurrent) {
      isCurrent = true;
      owner = this.nextRun ?? run;
      this.isNextCurrent = false;
      this.nextRun = null;
    }
    const { prev } = this;
    if (isCurrent) prev.find = true;
    if (!prev.find) {
      const direction = element.getBidiType() & FLAG.RTL ? DIRECTION.R : DIRECTION.L;
      Object.assign(prev, { element, run, inRunPos, usePos: false, direction });
    }
    this.bidi.add({ element, run: owner, isCurrent }, element.getBidiType(), element.GetCodePoint());
  }

  /** The caret belongs to what comes next. In a form of cells it stands in the empty cell behind the last character. */
  setNextCurrent(run: ParaRun, last: CRunElementBase | null = null): void {
    this.isNextCurrent = true;
    this.nextRun = run;
    if (!last?.RGap) return;
    this.bidi.end();
    this.bidi.begin(this.paragraph.isRtlDirection());
    const { LGap = 0, RGap, RGapCount = 0, RGapShift = 0, RGapCharWidth = 0 } = last;
    const isRtl = (last.getBidiType() & FLAG.RTL) !== 0;
    const gap = RGapCount ? RGapCount * RGapShift - (RGapShift - RGapCharWidth) / 2 : isRtl ? LGap : RGap;
    // From right to left, what comes last stands before the others.
    const { prev } = this;
    const left = prev.element === last && prev.usePos ? prev.x : this.x - last.GetWidthVisible();
    this.place(run, isRtl ? left + gap : this.x - gap, this.y);
    this.isNextCurrent = false;
    this.nextRun = null;
  }

  private place(run: ParaRun | null, x: number, y: number, mathY = -1): void {
    this.posInfo = { x, y, run, mathY };
  }

  handleBidiFlow({ element, run, isCurrent }: CaretPiece, direction: number): void {
    const { prev, x, y } = this;
    if (element === prev.element) Object.assign(prev, { x, y, usePos: true, direction });
    const width = element.GetWidthVisible();
    if (direction === DIRECTION.R) this.isMixed = true;
    if (this.isBehindTyped()) {
      const shift = prev.direction === DIRECTION.L ? prev.element!.GetWidthVisible() : 0;
      this.place(prev.run, prev.x + shift + (element.LGap ?? 0), prev.y);
      this.stop = true;
    } else if (isCurrent && !this.stop) {
      const logicalStart = direction === DIRECTION.R ? width : 0;
      this.place(run, x + logicalStart + (element.LGap ?? 0), y);
    }
    this.x += width;
  }

  /** Where texts of two directions meet, the caret stays at the character that was just typed. */
  private isBehindTyped(): boolean {
    const { element, run, inRunPos, find, usePos } = this.prev;
    if (!element?.IsText() || !run || !find || !usePos) return false;
    return History.checkAsYouTypeEnterText?.(run, inRunPos + 1, element.GetCodePoint()) ?? false;
  }

  handleParaMath(equation: EquationItem, isCurrent: boolean): void {
    const waiting = this.isNextCurrent ? { run: this.nextRun } : null;
    if (waiting) this.prev.find = true;
    this.isNextCurrent = false;
    this.nextRun = null;
    this.bidi.addWhole((direction) => {
      const start = this.x;
      const width = equation.Root.GetWidth(this.line, this.range);
      // What was passed on to the equation stands before it.
      if (waiting && !this.stop) this.place(waiting.run, direction === DIRECTION.R ? start + width : start, this.y);
      if (isCurrent) equation.Root.recalculateCursorPosition(this, true);
      this.x = start + width;
    });
  }

  handleMathRun(run: ParaRun, isCurrent: boolean, position: number): void {
    this.endFlow();
    const content = equationOf(run);
    if (!isCurrent || !content) return;
    const { line, range } = this;
    const { x, y } = content.GetLinePosition(line, range);
    // Where the equation goes on in the next line, the letter behind the caret stands there.
    const [start, end] = run.getRangePos(line, range);
    const isBehind = position >= end && end > start;
    const at = isBehind ? end - 1 : position;
    const letter = content.GetLocationOfLetter(run, at);
    const bounds = start === end && run.Content.length > 0 ? content.Get_LineBound(line, range) : null;
    // A letter of a word from the right begins at its right.
    const isFromRight = ((run.Content[at]?.getBidiType() ?? 0) & FLAG.RTL) !== 0;
    const isAtRight = isBehind !== isFromRight;
    const left = bounds ? bounds.X + bounds.W : x + letter.x + (isAtRight ? run.Content[at]!.GetWidthVisible() : 0);
    this.place(run, left, y + letter.y, y);
  }

  /** What waits for its place in the line gets it, and a caret that was passed on stands behind it. */
  private endFlow(): void {
    this.bidi.end();
    this.bidi.begin(this.paragraph.isRtlDirection());
    if (!this.isNextCurrent) return;
    // A line that runs to the left ends there.
    if (!this.stop) this.place(this.nextRun, this.paragraph.isRtlDirection() ? this.startX : this.x, this.y);
    this.isNextCurrent = false;
    this.nextRun = null;
  }

  getTargetXY(): CaretPlace {
    this.endFlow();
    const { run, x, mathY } = this.posInfo;
    if (!run) return { x, y: this.posInfo.y, h: 0, ascent: 0 };
    const textPr = run.Get_CompiledPr(false);
    const isNearNote = run.IsCurPosNearFootEndnoteReference();
    g_oTextMeasurer.SetTextPr(textPr, this.paragraph.Get_Theme());
    g_oTextMeasurer.SetFontSlot(fontslot_ASCII, isNearNote ? 1 : textPr.getFontCoef());
    const height = g_oTextMeasurer.GetHeight();
    const ascent = height - Math.abs(g_oTextMeasurer.GetDescender());
    let y = this.posInfo.y - ascent - (run.holdsFormFrame() ? 0 : run.getYOffset());
    if (!isNearNote) {
      const size = textPr.FontSize! * g_dKoef_pt_to_mm;
      if (textPr.VertAlign === vertalign_SubScript) y -= size * vaKSub;
      else if (textPr.VertAlign === vertalign_SuperScript) y -= size * vaKSuper;
    }
    const span = equationOf(run)?.getCaretSpan();
    if (!span) return { x, y, h: height, ascent };
    const top = Math.max(y, mathY + span.top - 0.2 * span.height);
    const bottom = Math.min(y + height, mathY + span.top + 1.4 * span.height);
    return { x, y: top, h: bottom - top, ascent };
  }

  getTargetColor(): CDocumentColor {
    this.endFlow();
    const { run } = this.posInfo;
    if (!run) return BLACK_COLOR;
    const { TextFill, Unifill, Color } = run.Get_CompiledPr(false);
    const fill = TextFill ?? Unifill;
    const { paragraph } = this;
    if (fill) return computeFillColor(fill, paragraph.Get_Theme(), paragraph.Get_ColorMap());
    return !Color || Color.Auto ? run.getAutoColor() : Color;
  }
}
