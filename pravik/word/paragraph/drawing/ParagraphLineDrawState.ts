/*
 * Collects the line work that goes with one line of paragraph text: strikeouts, underlines,
 * tracked changes, spelling marks, form frames and plug-in ranges. Elements enter through
 * handleRunElement, wait in the bidi flow, and come back through handleBidiFlow in the order they
 * stand on the line, where X moves along and the lines are added. The look of the current run
 * (colours, heights, review state, form) is cached and worked out again when the run changes. The
 * order of calls is init, then resetLine for a line, then beginRange, the elements and endRange
 * for a range of it. The results stay in public fields; plug-in ranges are also drawn from here.
 */
import { UnderlineKind } from '../../../common/base/codes/binary/documentProperties.ts';
import {
  reviewtype_Add,
  reviewtype_Common,
  reviewtype_Remove,
  vertalign_SubScript,
  vertalign_SuperScript,
} from '../../../common/base/codes/textFormatting.ts';
import { vaKSize, vaKSub, vaKSuper } from '../../../common/base/scriptText.ts';
import { mmPerPoint } from '../../../common/base/units.ts';
import { BLACK_COLOR, CDocumentColor, WHITE_COLOR } from '../../../common/formatting/CDocumentColor.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { computeFillColor, drawnLinkColor, isDrawnLink } from '../../../common/formatting/themeColors.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { BidiFlow } from '../../../common/text/BidiFlow.ts';
import { FLAG } from '../../../common/text/KweBidi.ts';
import type { CInlineLevelSdt } from '../../controls/CInlineLevelSdt.ts';
import type { LogicDocument } from '../../document/documentServices.ts';
import { ParagraphComplexFieldStack } from '../../fields/ParagraphComplexFieldStack.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import { underlineColorOf } from '../../run/underlineColor.ts';
import { CParagraphContentPos } from '../caret/CParagraphContentPos.ts';
import type { Paragraph } from '../Paragraph.ts';
import type { ParagraphDrawState } from './ParagraphDrawState.ts';
import { CParaDrawingRangeHorizontalLines, CParaDrawingRangeLines } from './rangeLines.ts';

/**
 * Height of a strikeout above the baseline, as a share of the font size: 12 point text is struck
 * 3.24 points up.
 */
const strikeoutShift = 0.27;
/**
 * Widths below this add no line, and the test for trailing spaces allows the same amount for
 * rounding.
 */
const shortest = 0.001;

/** Hidden text that is seen all the same has dots below it. */
const lookOfHidden = Object.assign(new CTextPr(), { UnderlineKind: UnderlineKind.dotted });

/** Changes whose author is not known. */
export const REVIEW_COLOR = new CDocumentColor(255, 0, 0);

/** A mark that a plug-in has put on a piece of text. */
export interface AnnotationMark {
  getPos(): number;
  isStart(): boolean;
  getHandlerId(): string;
  getRangeId(): string;
}

/**
 * Holds what was true when the element was handed in. The flow may give it back later, when the
 * current marks have already moved on.
 */
interface Piece {
  element: CRunElementBase;
  run: ParaRun;
  position: number;
  isMisspelled: boolean;
  customMarks: readonly AnnotationMark[] | null;
}

/** A piece of the line around a form: above and below its text, and the walls beside it. */
export interface FormCell {
  readonly Form: CInlineLevelSdt;
  /** The number of cells, where the text stands in some. */
  readonly Comb: number;
  readonly Y: number;
  readonly H: number;
  /**
   * False where the neighbouring element shares the cell, so that no wall cuts through a sign made
   * of several letters.
   */
  readonly BorderL: boolean;
  readonly BorderR: boolean;
}

/** Gathers the lines of a line of text: under it, through it, and those of tracked changes. */
export class ParagraphLineDrawState {
  readonly drawState: ParagraphDrawState;
  Paragraph!: Paragraph;
  Graphics!: CGraphicsBase;
  private logicDocument: LogicDocument | null = null;
  private ulTrailSpace = false;
  Line = 0;
  Range = 0;
  /**
   * Left edge of the next element. It moves on by the visible width of each element the flow gives
   * back, even one that gets no lines.
   */
  X = 0;
  Baseline = 0;
  UnderlineOffset = 0;
  LineY0 = 0;
  LineY1 = 0;
  /**
   * The place in the paragraph from which misspellings are counted and already open plug-in marks
   * are looked up, so it has to be current before either is asked for.
   */
  CurPos = new CParagraphContentPos();
  CurDepth = 0;
  Strikeout = new CParaDrawingRangeHorizontalLines();
  DStrikeout = new CParaDrawingRangeHorizontalLines();
  Underline = new CParaDrawingRangeHorizontalLines();
  DUnderline = new CParaDrawingRangeHorizontalLines();
  Spelling = new CParaDrawingRangeHorizontalLines();
  FormBorder = new CParaDrawingRangeLines();
  CustomLines = new Map<string, Map<string, CParaDrawingRangeHorizontalLines>>();
  complexFields = new ParagraphComplexFieldStack();
  bidiFlow = new BidiFlow<Piece>(this);
  VisitedHyperlink = false;
  Hyperlink = false;
  BgColor: CDocumentColor | undefined = undefined;
  private yOffset = 0;
  private run: ParaRun | null = null;
  private textPr: CTextPr | null = null;
  private color: CDocumentColor = BLACK_COLOR;
  private underlineColor: CDocumentColor | null = null;
  /** The run is a link in a drawing, which is underlined always. */
  private isLink = false;
  /** The form around the run, as far as it has a line around it. */
  private form: CInlineLevelSdt | null = null;
  private formBorderWidth = 0;
  private formBorderColor: CDocumentColor | null = null;
  private combMax = 0;
  /** Where frames are drawn already. */
  private readonly framed = new Set<object>();
  private customMarkInRun: readonly AnnotationMark[] = [];
  /**
   * Index of the next mark of the run to be opened or closed. It moves forward only, until
   * initCustomMarks sets it anew.
   */
  private customMarkPos = 0;
  private currentCustomMarks: AnnotationMark[] = [];
  private reviewAdd = false;
  private reviewRem = false;
  /**
   * Set for removed text that was itself a tracked addition before: it shows both changes, each in
   * its own colour.
   */
  private reviewRemAdd = false;
  private reviewMove = false;
  private reviewColor: CDocumentColor = REVIEW_COLOR;
  private reviewRemAddColor: CDocumentColor = REVIEW_COLOR;

  constructor(drawState: ParagraphDrawState) {
    this.drawState = drawState;
  }

  /**
   * Has to run before any other method, since the paragraph and the graphics have no value until
   * then.
   */
  init(): void {
    this.Paragraph = this.drawState.getParagraph();
    this.Graphics = this.drawState.getGraphics();
    this.logicDocument = this.Paragraph.LogicDocument;
    this.ulTrailSpace = this.logicDocument?.IsUnderlineTrailSpace?.() ?? false;
    this.BgColor = this.drawState.getBgColor();
  }

  resetPage(page: number): void {
    this.complexFields.resetPage(this.Paragraph, page);
  }

  resetLine(line: number, baseline: number, underlineOffset: number, top: number, bottom: number): void {
    this.Line = line;
    this.Baseline = baseline;
    this.UnderlineOffset = underlineOffset;
    this.LineY0 = top;
    this.LineY1 = bottom;
    // The collections are emptied and used again, so lines of the previous line of text must have
    // been drawn by now.
    for (const lines of [this.Strikeout, this.DStrikeout, this.Underline, this.DUnderline, this.Spelling])
      lines.Clear();
    this.FormBorder.Clear();
    this.framed.clear();
    this.CustomLines = new Map();
  }

  beginRange(range: number, x: number): void {
    this.Range = range;
    this.X = x;
    // Forgetting the run makes the first element work out its heights again. Otherwise a run that
    // goes on from the line above would keep the heights of the old baseline.
    this.run = null;
    this.yOffset = 0;
    this.Paragraph.beginBidiFlow(this.bidiFlow, this.Line, range);
  }

  endRange(): void {
    // Pieces still waiting in the flow get their lines here; before this call the collections may
    // lack the end of the range.
    this.bidiFlow.end();
  }

  handleRunElement(element: CRunElementBase, run: ParaRun, position: number, isMisspelled: boolean): void {
    // The field stack is asked first, so it sees drawings that are not inline as well, before they
    // are passed over.
    if (!this.complexFields.checkRunElement(element) || (element.IsDrawing() && !element.IsInline())) return;
    this.checkCustomMarks(position);
    // A copy is needed because checkCustomMarks changes the current list in place while this piece
    // is still waiting.
    const customMarks = this.currentCustomMarks.length ? [...this.currentCustomMarks] : null;
    this.bidiFlow.add(
      { element, run, position, isMisspelled, customMarks },
      element.getBidiType(),
      element.GetCodePoint(),
    );
  }

  handleBidiFlow({ element, run, position, isMisspelled, customMarks }: Piece): void {
    this.handleRun(element.getLookRun(run));
    if (this.form) this.handleFormBorder(element, run, position);
    const start = this.X;
    // X moves before the return below, so that paragraph ends, breaks and hidden parts still take
    // their room and what follows stays in place.
    this.X += element.GetWidthVisible();
    if (element.IsParaEnd() || element.IsBreak() || this.Graphics.hiddenParts?.has(element)) return;
    // Spaces behind the last word are underlined only where the document asks for it. Wide ones stand for text to fill in.
    const isPlainSpace = element.IsSpace() && element.GetCodePoint() === 0x20;
    const isTrailing = isPlainSpace && !this.ulTrailSpace && this.isTrailingSpace(start);
    // A trailing space left out here loses strikeouts and the lines of tracked changes too, not
    // just its underline. Drawings are passed without a strikeout.
    if (!isTrailing) this.addLines(start, this.X, !element.IsDrawing(), undefined, element.IsSpace());
    // What stands in cells is no text to be spelled.
    if (isMisspelled && element.CellW === undefined) this.Spelling.Add(start, this.X, { r: 255, g: 0, b: 0 });
    if (customMarks) this.addCustomMarkLines(start, this.X, customMarks);
  }

  /** An argument of an equation has a baseline of its own. */
  enterArgument(x: number, baseline: number): void {
    // Waiting pieces must be placed first, while X and the baseline are still those of the
    // surroundings. The run is then forgotten so that heights follow the new baseline.
    this.bidiFlow.end();
    this.bidiFlow.begin(false);
    this.run = null;
    Object.assign(this, { X: x, Baseline: baseline });
  }

  /** One line goes below all that an equation has on a line, as its first run says. */
  underlineEquation(run: ParaRun, x: number, width: number, bottom: number): void {
    this.handleRun(run);
    const { Underline: isUnderlined, FontSize = 0 } = this.textPr!;
    if (!isUnderlined && !this.isLink) return;
    // Y grows downwards, so the larger value is the lower line: with a baseline of 50, an offset
    // of 1 and a bottom of 54, it goes to 54. This comes after handleRun, which would set the
    // height of plain text again.
    this.Underline.set(Math.max(this.Baseline + this.UnderlineOffset, bottom), (FontSize / 18) * mmPerPoint);
    this.Underline.Add(x, x + width, this.underlineColor ?? this.color, undefined, this.textPr!);
  }

  private isTrailingSpace(x: number): boolean {
    const range = this.Paragraph.Lines[this.Line]!.Ranges[this.Range]!;
    // With the range beginning at 20 and 100 wide, a space that starts at 120 is trailing and one
    // at 119 is not. Right to left paragraphs have no trailing spaces by this test.
    return x >= range.XVisible + range.W - shortest && !this.Paragraph.isRtlDirection();
  }

  private handleRun(run: ParaRun): void {
    // The look is kept for as long as the run stays the same. Whoever changes the baseline has to
    // set the run to null, or the old heights remain.
    if (run === this.run) return;
    this.run = run;
    const textPr = run.Get_CompiledPr(false);
    this.textPr = textPr;
    // Set before the heights below are worked out, as both the strikeout and the underline are
    // moved by it.
    this.yOffset = run.getYOffset();
    this.updateReviewState(run);
    this.updateStrikeoutUnderlinePos(run, textPr.FontSize ?? 0, textPr.VertAlign);
    this.updateColor(textPr);
    this.underlineColor = underlineColorOf(textPr, this.drawState.getTheme(), this.drawState.getColorMap());
    this.updateForm(run);
  }

  private updateForm(run: ParaRun): void {
    this.form = null;
    if (run.Parent === this.Paragraph) return;
    const form = run.GetParentForm() as CInlineLevelSdt | null;
    const isOnScreen = !this.Graphics.isPdf() && !this.Graphics.isPrintMode;
    // A form's own border goes before that of the main form around it. If neither has one, the run
    // is treated as standing in no form.
    const framed = form?.getFormBorder(isOnScreen) ? form : form?.GetMainForm();
    const border = framed?.getFormBorder(isOnScreen);
    if (!framed || !border) return;
    this.form = framed;
    this.formBorderWidth = border.GetWidth();
    this.formBorderColor = border.Get_Color(this.Paragraph);
    this.combMax = run.getComb()?.GetMaxCharacters() ?? 0;
  }

  /** Draws the frame of a form around the element: with cells, each letter has its own. */
  handleFormBorder(element: CRunElementBase, run: ParaRun, position: number): void {
    const { form, formBorderColor: color, formBorderWidth, combMax: Comb, X, Baseline } = this;
    const width = element.GetWidthVisible();
    const bounds = form?.GetRangeBounds(this.Line, this.Range);
    if (!form || !color || !bounds || width <= shortest) return;
    // A form of fixed size is framed by its own bounds; others by the bounds of their part in this
    // range.
    const { X: left, W, Y, H } = form.GetFixedFormBounds() ?? bounds;
    const add = (x0: number, x1: number, BorderL: boolean, BorderR: boolean): void => {
      const cell: FormCell = { Form: form, Comb, Y, H, BorderL, BorderR };
      this.FormBorder.addWithAlpha(Baseline, Baseline, x0, x1, formBorderWidth, color.r, color.g, color.b, 255, cell);
    };
    if (!Comb) {
      // The first element draws all of the frame.
      const isFirst = !this.framed.has(bounds);
      // Bounds are told apart as objects, not by their numbers, so each such object gets one frame
      // until resetLine empties the set.
      this.framed.add(bounds);
      if (isFirst) add(left, left + W, true, true);
      return;
    }
    // A sign of several letters stays in one cell: the first of them has the room beside it.
    const isEnd = run.Content[position + 1]?.LGap !== 0;
    // An element may carry empty cells behind it, counted in its width. With X 10, width 20 and
    // three gaps of 5, the letter's cell is 10 to 15 and the empty ones run from 15 to 30. Right
    // to left, the empty ones take 10 to 25 and the letter 25 to 30.
    const { RGapCount = 0, RGapShift = 0 } = element;
    const empty = RGapCount * RGapShift;
    const isRtl = (element.getBidiType() & FLAG.RTL) !== 0;
    const own = isRtl ? X + empty : X;
    add(own, own + width - empty, element.LGap !== 0, isEnd);
    const start = isRtl ? X : X + width - empty;
    for (let gap = 0; gap < RGapCount; gap++) add(start + gap * RGapShift, start + (gap + 1) * RGapShift, true, true);
  }

  updateStrikeoutUnderlinePos(run: ParaRun | null, fontSize: number, vertAlign: number | undefined): void {
    // Arguments of equations are smaller.
    const size = (run?.IsMathRun() ? run.Math_GetRealFontSize(fontSize) : fontSize) * mmPerPoint;
    let shift = strikeoutShift;
    if (vertAlign === vertalign_SubScript) shift = vaKSize * strikeoutShift + vaKSub;
    else if (vertAlign === vertalign_SuperScript) shift = vaKSize * strikeoutShift + vaKSuper;
    // For a baseline of 100, no offset, a size of 4 and the normal shift, the strikeout lies at
    // 98.92.
    const strikeoutY = this.Baseline - this.yOffset - size * shift;
    let underlineY = this.Baseline - this.yOffset + this.UnderlineOffset;
    // The same term is part of the strikeout's shift, so both lines follow subscript text. The
    // underline of superscript text is not moved.
    if (vertAlign === vertalign_SubScript) underlineY -= vaKSub * size;
    // Thickness grows with the font size: 18 points give a line of one point, 12 points two thirds
    // of that. It takes the nominal size, even in equations.
    const width = (fontSize / 18) * mmPerPoint;
    this.Strikeout.set(strikeoutY, width);
    this.DStrikeout.set(strikeoutY, width);
    for (const lines of [this.Underline, this.DUnderline, this.Spelling]) lines.set(underlineY, width);
  }

  updateColor(textPr: CTextPr): void {
    const theme = this.drawState.getTheme();
    const colorMap = this.drawState.getColorMap();
    const { Color, Unifill, FontRef, Shd } = textPr;
    // Colours are chosen in this order: that of a link, the fill, an explicit colour, and for
    // automatic text the font reference, then black or white by the background.
    const linkColor = this.run && drawnLinkColor(this.run, theme, colorMap);
    this.isLink = !!this.run && isDrawnLink(this.run);
    if (linkColor) this.color = linkColor;
    else if (Unifill) this.color = computeFillColor(Unifill, theme, colorMap);
    else if (!Color || Color.Auto) {
      if (FontRef?.Color) {
        // The colour has to be resolved against the theme before its RGBA is read.
        FontRef.Color.check(theme, colorMap);
        const { R, G, B } = FontRef.Color.RGBA;
        this.color = new CDocumentColor(R, G, B);
        return;
      }
      // Shading of the text itself counts before the background of the paragraph. With neither,
      // the text is black.
      const background = Shd?.GetSimpleColor(theme, colorMap) ?? this.BgColor;
      this.color = background && !background.isBlackAutoColor() ? WHITE_COLOR : BLACK_COLOR;
    } else this.color = Color;
  }

  updateReviewState(run: ParaRun): void {
    const type = run.GetReviewType();
    const info = run.ReviewInfo;
    this.reviewAdd = type === reviewtype_Add;
    this.reviewRem = type === reviewtype_Remove;
    // The review info is read only for added or removed text here; a run without changes need not
    // have any.
    this.reviewMove = this.reviewAdd ? info!.IsMovedTo() : this.reviewRem && info!.IsMovedFrom();
    this.reviewColor = type === reviewtype_Common ? REVIEW_COLOR : info!.GetColor();
    const added = this.reviewRem ? info!.GetPrevAdded() : null;
    this.reviewRemAdd = added !== null;
    this.reviewRemAddColor = added?.GetColor() ?? REVIEW_COLOR;
  }

  addLines(x0: number, x1: number, hasStrikeout: boolean, additional?: unknown, isSpace = false): void {
    if (x1 - x0 < shortest) return;
    const textPr = this.textPr!;
    if (hasStrikeout) {
      if (this.reviewRem) {
        // The line of a tracked removal takes the place of the text's own strikeout, and is double
        // where the text was moved away.
        (this.reviewMove ? this.DStrikeout : this.Strikeout).Add(x0, x1, this.reviewColor, additional);
        if (this.reviewRemAdd) this.Underline.Add(x0, x1, this.reviewRemAddColor, additional);
      } else if (textPr.DStrikeout) this.DStrikeout.Add(x0, x1, this.color, additional, textPr);
      else if (textPr.Strikeout) this.Strikeout.Add(x0, x1, this.color, additional, textPr);
    }
    // A tracked addition hides the text's own underline. It comes before the test for equations,
    // whose elements thus still show additions, while their ordinary underline is left to
    // underlineEquation.
    if (this.reviewAdd) (this.reviewMove ? this.DUnderline : this.Underline).Add(x0, x1, this.reviewColor, additional);
    else if (this.run?.IsMathRun()) return;
    else if ((textPr.Underline && !(isSpace && textPr.UnderlineKind === UnderlineKind.words)) || this.isLink)
      this.Underline.Add(x0, x1, this.underlineColor ?? this.color, additional, textPr);
    else if (textPr.Vanish) this.Underline.Add(x0, x1, this.color, additional, lookOfHidden);
  }

  /** How many misspelled words go on where a run's part of the range begins. */
  GetSpellingErrorsCounter(): number {
    return this.Paragraph.countMisspellingsAt(this.CurPos);
  }

  // Marks of plug-ins

  initCustomMarks(run: ParaRun, start: number): void {
    const marks = this.logicDocument?.GetCustomMarks?.();
    if (!marks) return;
    // Copied into a new array, since marks are later added to and taken from it.
    this.currentCustomMarks = [...marks.getStartedMarks(this.Paragraph, this.CurPos)];
    this.customMarkInRun = marks.flatRunMarks(run.Id);
    // Takes the marks to be in order of position. With marks at 2, 5 and 9 and a start of 5, it
    // begins with the second; the one at 2 has to be covered by the started marks. If none is
    // left, the index goes past the end.
    const first = this.customMarkInRun.findIndex((mark) => mark.getPos() >= start);
    this.customMarkPos = first < 0 ? this.customMarkInRun.length : first;
  }

  checkCustomMarks(position: number): void {
    for (; this.customMarkPos < this.customMarkInRun.length; this.customMarkPos++) {
      const mark = this.customMarkInRun[this.customMarkPos]!;
      // A mark counts from the element at its own position: one that starts at 3 and ends at 6
      // covers elements 3, 4 and 5. Marks at positions that were passed over are caught up with at
      // the next element.
      if (mark.getPos() > position) return;
      if (mark.isStart()) {
        this.currentCustomMarks.push(mark);
        continue;
      }
      const started = this.currentCustomMarks.findIndex(
        (one) => one.getHandlerId() === mark.getHandlerId() && one.getRangeId() === mark.getRangeId(),
      );
      // An end without a matching start is ignored.
      if (started >= 0) this.currentCustomMarks.splice(started, 1);
    }
  }

  addCustomMarkLines(x0: number, x1: number, marks: readonly AnnotationMark[]): void {
    for (const mark of marks) {
      const ranges = this.CustomLines.get(mark.getHandlerId()) ?? new Map<string, CParaDrawingRangeHorizontalLines>();
      const lines = ranges.get(mark.getRangeId()) ?? new CParaDrawingRangeHorizontalLines();
      // The colour has no effect on the drawing, which takes just the two ends of each joined
      // stretch.
      lines.Add(x0, x1, BLACK_COLOR);
      ranges.set(mark.getRangeId(), lines);
      this.CustomLines.set(mark.getHandlerId(), ranges);
    }
  }

  /**
   * Belongs after endRange and before the next resetLine, which replaces the map. Graphics without
   * drawCustomRange draw nothing here.
   */
  drawCustomMarks(graphics: CGraphicsBase, y: number, height: number, baseline: number): void {
    for (const [handlerId, ranges] of this.CustomLines) {
      for (const [rangeId, lines] of ranges)
        for (const { x0, x1 } of lines.joined())
          graphics.drawCustomRange?.(handlerId, rangeId, x0, y, x1 - x0, height, baseline);
    }
  }
}
