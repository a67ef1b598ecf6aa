/*
 * Paints the part of a paragraph that stands on one page. Draw decides whether there is anything
 * to paint, and drawPage runs the passes in a fixed order, in which later ones cover earlier ones.
 * The passes for highlights, text and lines share one pooled draw state: for each range of a line
 * they call beginRange, let the content items of the range add to the state or paint through it,
 * and call endRange. Rectangles and lines gathered that way are painted afterwards by the small
 * functions at the top. Borders are placed by boxEdges and boxOfLine and painted by drawBorder.
 */
import { UnderlineKind } from '../../../common/base/codes/binary/documentProperties.ts';
import { tab_Bar } from '../../../common/base/codes/textFormatting.ts';
import { editor } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { dashes } from '../../../common/formatting/borderStrokes.ts';
import type { CDocumentBorder } from '../../../common/formatting/CDocumentBorder.ts';
import type { CDocumentColor } from '../../../common/formatting/CDocumentColor.ts';
import type { CompiledPair } from '../../../common/formatting/CompiledPair.ts';
import type { CParaPr } from '../../../common/formatting/paragraph/CParaPr.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import {
  CLineStructure_DrawType_Borders,
  CLineStructure_DrawType_Content,
  CLineStructure_DrawType_DStrikeouts,
  CLineStructure_DrawType_DUnderlines,
  CLineStructure_DrawType_Highlights,
  CLineStructure_DrawType_ParagraphBackgrounds,
  CLineStructure_DrawType_Strikeouts,
  CLineStructure_DrawType_Underlines,
  c_oKweLineDrawingRule,
  DRAW_COMMAND_LINE,
  DRAW_COMMAND_PARAGRAPH,
  type LineDrawingRule,
} from '../../../common/graphics/constants.ts';
import { isInBand } from '../../../common/graphics/isInBand.ts';
import { addLink } from '../../../common/graphics/print/addLink.ts';
import type { LinkTarget } from '../../fields/LinkTarget.ts';
import type { CParaLine } from '../layout/lineRecords.ts';
import type { CParaPage } from '../layout/pageRecords.ts';
import type { Paragraph } from '../Paragraph.ts';
import { ParagraphStatePool } from '../ParagraphStatePool.ts';
import { drawBorder, drawShadow, drawWaves } from './drawBorder.ts';
import type { ParagraphContentDrawState } from './ParagraphContentDrawState.ts';
import type { ParagraphDrawState } from './ParagraphDrawState.ts';
import type { ParagraphHighlightDrawState } from './ParagraphHighlightDrawState.ts';
import type { FormCell, ParagraphLineDrawState } from './ParagraphLineDrawState.ts';
import type {
  CParaDrawingRangeHorizontalLines,
  CParaDrawingRangeLines,
  DrawnRectangle,
  LineColor,
} from './rangeLines.ts';

const keepMarker = '\u25aa';
const keepMarkerSize = 12;
/**
 * Distance from the mark to the text, taken off to the left in Internal_Draw_2.
 */
const keepMarkerGap = 2.5;
/**
 * Replaces the colour of the gathered rectangles in fillAll; their alpha stays as it was.
 */
const searchColor = { r: 250, g: 210, b: 0 };
const fieldColor = { r: 217, g: 217, b: 217 };
/** Lines of a double strikeout lie this far from its middle, in widths. */
const doubleGap = 1.2;

/** Three quarters of a point. */
const barWidth = 0.2646;

/**
 * How a kind of underline differs from the plain one. What is left out falls back in
 * drawUnderlines to one solid, straight line of single width.
 */
interface UnderlineLook {
  /** In widths of a single line. */
  width?: number;
  /**
   * Also counted in widths of a single line, not of this one: -1 and 1 put two lines two widths
   * apart from top to top, which leaves a gap of one width between them.
   */
  offsets?: readonly number[];
  /** In widths of this line. */
  dash?: readonly number[];
  isWave?: boolean;
}

const heavy = 2;
/** How far the shading of a line goes below that of the next one. */
const overlap = 1;
/** Of a text with more lines on a page, a part is drawn where only that is asked for. */
const manyLines = 10;

/**
 * The index goes along with the line because linesOfPage may leave lines out, so the place in this
 * list does not tell the place in the paragraph.
 */
type DrawnLine = readonly [index: number, line: CParaLine];
/**
 * Kinds that are not listed, the single line among them, are drawn plain.
 */
const underlineLooks: { readonly [kind: number]: UnderlineLook } = {
  [UnderlineKind.double]: { offsets: [-1, 1] },
  [UnderlineKind.thick]: { width: heavy },
  [UnderlineKind.dotted]: { dash: dashes.dotted },
  [UnderlineKind.dottedHeavy]: { width: heavy, dash: dashes.dotted },
  [UnderlineKind.dash]: { dash: dashes.dash },
  [UnderlineKind.dashedHeavy]: { width: heavy, dash: dashes.dash },
  [UnderlineKind.dashLong]: { dash: dashes.longDash },
  [UnderlineKind.dashLongHeavy]: { width: heavy, dash: dashes.longDash },
  [UnderlineKind.dotDash]: { dash: dashes.dotDash },
  [UnderlineKind.dashDotHeavy]: { width: heavy, dash: dashes.dotDash },
  [UnderlineKind.dotDotDash]: { dash: dashes.dotDotDash },
  [UnderlineKind.dashDotDotHeavy]: { width: heavy, dash: dashes.dotDotDash },
  [UnderlineKind.wave]: { isWave: true },
  [UnderlineKind.wavyHeavy]: { width: heavy, isWave: true },
  [UnderlineKind.wavyDouble]: { offsets: [-1.5, 1.5], isWave: true },
};

const isDrawn = (border: CDocumentBorder | undefined): border is CDocumentBorder => !!border && !border.IsNone();
/**
 * How far a border pushes the edge of the box outwards: its distance from the text and its own
 * width. With a Space of 1 and a width of 0.5 this is 1.5; a border that is not drawn takes no
 * room, even if it has a Space.
 */
const reach = (border: CDocumentBorder | undefined): number =>
  isDrawn(border) ? (border.Space ?? 0) + border.GetWidth() : 0;

function fillAll(graphics: CGraphicsBase, lines: CParaDrawingRangeLines, color?: LineColor): void {
  for (const rectangle of lines.joined()) fillRectangle(graphics, rectangle, color);
}

function fillRectangle(
  graphics: CGraphicsBase,
  { x0, x1, y0, y1, r, g, b, a }: DrawnRectangle,
  color?: LineColor,
): void {
  // Only the three channels can be replaced; the alpha comes from the rectangle.
  graphics.b_color1(color?.r ?? r, color?.g ?? g, color?.b ?? b, a);
  graphics.rect(x0, y0, x1 - x0, y1 - y0);
  graphics.df();
}

/**
 * Offsets are counted in widths of the line. A double strikeout of width 0.2 at y 10 gets its
 * lines at 9.76 and 10.24.
 */
function drawLines(graphics: CGraphicsBase, lines: CParaDrawingRangeHorizontalLines, offsets: readonly number[]): void {
  for (const { x0, x1, r, g, b, y, w } of lines.joined()) {
    graphics.p_color(r, g, b, 255);
    for (const offset of offsets) graphics.drawHorLine(c_oKweLineDrawingRule.Top, y + offset * w, x0, x1, w);
  }
}

function drawUnderlines(graphics: CGraphicsBase, lines: CParaDrawingRangeHorizontalLines): void {
  for (const { x0, x1, r, g, b, y, w, textPr } of lines.joined()) {
    graphics.p_color(r, g, b, 255);
    // A missing textPr or an unknown kind ends in an empty look, and so in a plain line.
    const { width = 1, offsets = [0], dash, isWave } = underlineLooks[textPr?.UnderlineKind ?? 0] ?? {};
    // A line thinner than the graphics can show is widened, and the dashes below grow with it, so
    // that their pattern keeps its proportions.
    const size = Math.max(width * w, graphics.leastLine());
    if (dash) graphics.p_dash(dash.map((length) => length * size));
    for (const offset of offsets) {
      // Uses the width of a single line, but widened like the line itself. With w 0.1 and a least
      // line of 0.25, double lines start 0.25 above and below y; with the bare 0.1 they would run
      // into each other.
      const top = y + offset * Math.max(w, graphics.leastLine());
      // drawWaves halves the width it is given, so 2 * size leaves a pen of the wanted size.
      if (isWave) drawWaves(graphics, false, x0, x1, top, 2 * size, 2 * size);
      else graphics.drawHorLine(c_oKweLineDrawingRule.Top, top, x0, x1, size);
    }
    // The dash stays set on the graphics, so without this the lines drawn next would be dashed
    // too.
    if (dash) graphics.p_dash(null);
  }
}

/** The lines around forms, and those between the cells of their text. */
function drawFormBorders(graphics: CGraphicsBase, segments: CParaDrawingRangeLines): void {
  const { Top, Center, Bottom } = c_oKweLineDrawingRule;
  // The ground of the next line begins where this one ends.
  const inset = graphics.leastLine();
  for (let segment = segments.getNext(); segment; segment = segments.getNext()) {
    const { x0, x1, w, r, g, b, a, Additional } = segment;
    // The height of the cell comes from what was stored with the segment, not from the y of the
    // segment.
    const { Y, H, BorderL, BorderR } = Additional as FormCell;
    graphics.p_color(r, g, b, a);
    graphics.drawHorLine(Top, Y + inset, x0, x1, w);
    graphics.drawHorLine(Bottom, Y + H - inset, x0, x1, w);
    // Each segment brings its own left and right line only where its cell asks for it.
    if (BorderL) graphics.drawVerLine(Center, x0, Y + inset, Y + H - inset, w);
    if (BorderR) graphics.drawVerLine(Center, x1, Y + inset, Y + H - inset, w);
  }
}

/** The red wave under a misspelled word, below its underline. */
function drawWave(graphics: CGraphicsBase, x0: number, x1: number, y: number, width: number): void {
  graphics.p_color(255, 0, 0, 255);
  // For a width of 0.5 the line is 0.3 thick and the wave fills a band of 0.6 that starts 0.3
  // below y. The lower limit keeps it visible on a coarse screen.
  const line = Math.max(0.6 * width, graphics.leastLine());
  drawWaves(graphics, false, x0, x1, y + line, 2 * line, 2 * line);
}

/** Backgrounds of all lines come first, then the text, then the lines under and through it. */
export const paragraphDrawing = methodsOf<Paragraph>()({
  Draw(page: number, graphics: CGraphicsBase): void {
    const record = this.Pages[page];
    // Lines that are out of date tell of text that may be gone.
    if (!record || record.EndLine < 0 || !this.IsRecalculated() || graphics.hiddenParts?.has(this)) return;
    // If a stage is set for this paragraph, it gets the painting as a callback and decides when
    // that runs; otherwise the page is painted at once.
    const stage = graphics.stagedParts?.get(this);
    if (stage) stage(() => this.drawPage(page, record, graphics));
    else this.drawPage(page, record, graphics);
  },

  // Runs the passes for a page whose record Draw has checked. Highlights have to come before the
  // text they lie behind, and the strikeouts after the text they cross.
  drawPage(page: number, record: CParaPage, graphics: CGraphicsBase): void {
    graphics.Start_Command(DRAW_COMMAND_PARAGRAPH, this);
    const pr = { ParaPr: this.getParaPrOfPage(page), TextPr: this.Get_CompiledPr2(false).TextPr };
    // Comes from a pool and is bound to this paragraph and graphics by init. It goes back after
    // the last pass, so nothing may hold on to it beyond this method.
    const state = ParagraphStatePool.getDrawState();
    state.init(this, graphics);
    const lines = this.linesOfPage(record, graphics);
    // The flag drops the whole box: shading and sides here, and the horizontal borders in
    // Internal_Draw_6 below.
    if (!this.isBehindText) this.Internal_Draw_1(page, lines, graphics, pr);
    this.Internal_Draw_2(page, graphics, pr);
    this.drawRunHighlight(page, lines, graphics, state);
    this.drawRunContentElements(page, lines, graphics, state);
    this.drawRunContentLines(page, lines, graphics, state);
    this.drawBars(record, graphics, pr.ParaPr);
    if (!this.isBehindText) this.Internal_Draw_6(page, graphics, pr);
    graphics.End_Command();
    ParagraphStatePool.release(state);
  },

  /** The lines of a page that are to be drawn: where only a part of it is asked for, those of a long text that reach into it. */
  linesOfPage({ Y, StartLine, EndLine }: CParaPage, { band }: CGraphicsBase): DrawnLine[] {
    const lines: DrawnLine[] = [];
    const part = band && EndLine - StartLine >= manyLines && this.isPlainText() ? band : null;
    for (let index = Math.max(0, StartLine); index <= EndLine; index++) {
      const line = this.Lines[index]!;
      // Top and Bottom of a line count from the top of the page record, so Y is added before they
      // are compared with the band.
      if (!part || isInBand(Y + line.Top, Y + line.Bottom, part)) lines.push([index, line]);
    }
    return lines;
  },

  /** Nothing in one line changes the look of the next: no field or comment, and no part that only some may edit, begins there. */
  isPlainText(): boolean {
    // A paragraph counts as plain only if all its items are runs without field characters; one
    // without items is plain as well.
    return this.Content.every((item) => item.IsRun() && !item.Content.some((element) => element.IsFieldChar()));
  },

  /** The colour behind the text: of the paragraph, or of what that stands on. */
  getGroundColor(): CDocumentColor | undefined {
    // Falls back to the parent if there is no shading of its own or it gives no colour; without a
    // parent the result is undefined.
    const { Shd } = this.Get_CompiledPr2(false).ParaPr;
    return Shd?.GetSimpleColor(this.Get_Theme(), this.Get_ColorMap()) ?? this.Parent?.Get_TextBackGroundColor();
  },

  /** The left and right edge of shading and borders: borders stand outside the indents. */
  boxEdges({ X, XLimit }: CParaPage, { Ind, Brd, Bidi }: CParaPr): { left: number; right: number } {
    // A hanging first line widens the box, an indented one does not narrow it: Left 20 with
    // FirstLine -5 starts at 15, with FirstLine 5 at 20. In right-to-left paragraphs this start
    // lies on the right, so the two indents change sides below.
    const start = (Ind.Left ?? 0) + Math.min(0, Ind.FirstLine ?? 0);
    const end = Ind.Right ?? 0;
    return {
      left: X + (Bidi ? end : start) - reach(Brd.Left),
      right: XLimit - (Bidi ? start : end) + reach(Brd.Right),
    };
  },

  /** Top and bottom of a line's share of the box: the spacing around the paragraph is left out of it. */
  boxOfLine(index: number, page: CParaPage, { Brd, Spacing }: CParaPr): { top: number; bottom: number } {
    // For a page at Y 50 and a first line with baseline 8, ascent 4 and a top border that reaches
    // 1.5, the box begins at 52.5. If the last line has Bottom 15 and Spacing.After is 3, it ends
    // at 62. Lines in between use their Top and Bottom, so that their shares of the box touch.
    const { Top, Bottom, Y, Metrics } = this.Lines[index]!;
    const isFirst = index === page.FirstLine;
    const isLast = index === this.Lines.length - 1 && this.ParaEnd.Line === index;
    const isTopOpen = isFirst && index === 0;
    const top = isTopOpen ? Y - Metrics.Ascent - (Brd.First === false ? 0 : reach(Brd.Top)) : Top;
    // Neighbours in one box have no gap between them.
    const after = isLast && Brd.Last !== false ? (Spacing.After ?? 0) : 0;
    // A paragraph that goes on in the box of the one before keeps its full Top, so that the
    // spacing before it is filled as well.
    return { top: page.Y + (Brd.First === false && isTopOpen ? Top : top), bottom: page.Y + Bottom - after };
  },

  /** The paragraph's shading, and the borders at its sides. */
  Internal_Draw_1(page: number, drawn: readonly DrawnLine[], graphics: CGraphicsBase, { ParaPr }: CompiledPair): void {
    const { Shd, Brd } = ParaPr;
    const record = this.Pages[page]!;
    const color = Shd?.GetSimpleColor(this.Get_Theme(), this.Get_ColorMap());
    // The bar is drawn only in documents with mirrored margins, where isOnLeftHand picks its side
    // of the page.
    const bar = isDrawn(Brd.Bar) && this.LogicDocument?.IsMirrorMargins?.() ? Brd.Bar : undefined;
    const isBarRight = this.isOnLeftHand(page);
    const hasSides = isDrawn(Brd.Left) || isDrawn(Brd.Right) || bar !== undefined;
    if (!color && !hasSides) return;
    const { left, right } = this.boxEdges(record, ParaPr);
    for (const [index, line] of drawn) {
      const { top, bottom } = this.boxOfLine(index, record, ParaPr);
      if (color) {
        graphics.Start_Command(DRAW_COMMAND_LINE, line, index, CLineStructure_DrawType_ParagraphBackgrounds);
        graphics.b_color1(color.r, color.g, color.b, 255);
        const lastRange = line.Ranges.length - 1;
        // Between two fills that only touch, a screen shows a line of the page.
        const isGoingOn = lastRange === 0 && index < record.EndLine && this.Lines[index + 1]?.Ranges.length === 1;
        // The extra strip is hidden by the next line's fill of the same colour. It is left out at
        // the end of the page and before a line with several ranges, where it could show between
        // them.
        const height = bottom - top + (isGoingOn ? overlap : 0);
        line.Ranges.forEach(({ X, XEnd }, range) => {
          // Empty ranges get no shading where a line is split, but a line with a single range is
          // filled even when empty, so that blank paragraphs keep their ground.
          if (lastRange > 0 && this.IsEmptyRange(index, range)) return;
          // Only the outer ranges reach to the edges of the box; those between end where their
          // text area ends.
          const x0 = range === 0 ? left : X;
          const x1 = range === lastRange ? right : XEnd;
          graphics.rect(x0, top, x1 - x0, height);
          graphics.df();
        });
        graphics.End_Command();
      }
      if (!hasSides) continue;
      graphics.Start_Command(DRAW_COMMAND_LINE, line, index, CLineStructure_DrawType_Borders);
      // A side meets a horizontal border only at the first and last line of the paragraph, and
      // only where the box is not shared with a neighbour. At closed ends drawBorder shortens the
      // inner strokes, so that they do not run through the corner.
      const closed = [
        index === 0 && Brd.First !== false && isDrawn(Brd.Top),
        index === this.ParaEnd.Line && Brd.Last !== false && isDrawn(Brd.Bottom),
      ] as const;
      this.drawSideBorder(graphics, Brd.Left, left, top, bottom, closed, false);
      this.drawSideBorder(graphics, Brd.Right, right, top, bottom, closed, true);
      // The bar stands outside the box by its own distance and width, and touches no horizontal
      // border, so both its ends stay open.
      const inner = isBarRight ? right + reach(bar) : left - reach(bar);
      this.drawSideBorder(graphics, bar, inner, top, bottom, [false, false], isBarRight);
      graphics.End_Command();
    }
  },

  drawSideBorder(
    graphics: CGraphicsBase,
    border: CDocumentBorder | undefined,
    x: number,
    top: number,
    bottom: number,
    closed: readonly [boolean, boolean],
    isFar: boolean,
  ): void {
    if (!isDrawn(border)) return;
    graphics.SetBorder(border);
    // The outer edge of the border stands at x on either side and its strokes grow inwards. As
    // boxEdges has moved x out by Space and width, just the Space is left between border and text.
    const rule = isFar ? c_oKweLineDrawingRule.Right : c_oKweLineDrawingRule.Left;
    const place = { isVertical: true, rule, at: x, from: top, to: bottom, closed, isFar };
    // Goes first, so that the border covers it where they meet.
    if (isFar) drawShadow(graphics, border, place);
    drawBorder(graphics, border, this, place);
  },

  /** A mark for paragraphs that keep with others or begin a page. */
  Internal_Draw_2(page: number, graphics: CGraphicsBase, { ParaPr }: CompiledPair): void {
    const isMarked = ParaPr.KeepNext || ParaPr.KeepLines || ParaPr.PageBreakBefore;
    // The mark appears once, on the first page of the paragraph, and only while paragraph marks
    // are shown.
    if (!isMarked || !this.bFromDocument || editor?.ShowParaMarks !== true || !this.Check_FirstPage(page)) return;
    // It is an aid for editing, so it is kept out of PDFs, prints and text drawn as shapes.
    if (graphics.isPdf() || graphics.isTextDrawer() || graphics.isPrintMode) return;
    const record = this.Pages[page]!;
    const line = this.Lines[record.FirstLine];
    if (!line?.Ranges[0]) return;
    graphics.SetFont({
      FontFamily: { Name: 'Arial', Index: -1 },
      FontSize: keepMarkerSize,
      Italic: false,
      Bold: false,
    });
    graphics.b_color1(0, 0, 0, 255);
    // Stands left of whatever begins further left, the visible text or the column: with XVisible
    // 25 and X 30 it is placed at 22.5. Its foot is on the baseline of the first line.
    graphics.FillText(Math.min(line.Ranges[0].XVisible, record.X) - keepMarkerGap, record.Y + line.Y, keepMarker);
  },

  drawRunHighlight(
    page: number,
    drawn: readonly DrawnLine[],
    graphics: CGraphicsBase,
    drawState: ParagraphDrawState,
  ): void {
    const record = this.Pages[page]!;
    const { highlightState: state } = drawState;
    // Happens once per page and not per line, because highlights such as comments may go on from
    // one line to the next.
    state.resetPage(page);
    for (const [index, line] of drawn) {
      state.Line = index;
      state.Y0 = record.Y + line.Y - line.Metrics.Ascent;
      state.Y1 = record.Y + line.Y + line.Metrics.Descent;
      // A negative gap means that the line is lower than its text. The highlight is cut by as
      // much, or it would reach into the next line: with Y 8, descent 2 and gap -1 it ends at 9.
      if (line.Metrics.LineGap < 0) state.Y1 += line.Metrics.LineGap;
      line.Ranges.forEach(({ XVisible, Spaces, StartPos, EndPos }, range) => {
        state.beginRange(range, XVisible, Spaces);
        for (let position = StartPos; position <= EndPos; position++) {
          state.CurPos.Update(position, 0);
          this.Content[position]!.Draw_HighLights(state);
        }
        // What the items have gathered is painted only after this call, when the range is
        // complete.
        state.endRange();
        graphics.Start_Command(DRAW_COMMAND_LINE, line, index, CLineStructure_DrawType_Highlights);
        // The order of this list decides what lies on top: character shading covers that of forms,
        // and a highlight covers both. Fields and search hits follow later and cover them all.
        for (const lines of [state.Perm, state.Forms, state.Shd, state.High, state.Coll]) fillAll(graphics, lines);
        this.drawCommented(page, graphics, state);
        for (const frame of state.Borders.joined()) this.drawTextFrame(graphics, frame);
        fillAll(graphics, state.CFields, fieldColor);
        fillAll(graphics, state.Find, searchColor);
        for (const { x0, x1, y0, y1, Additional } of state.HyperCF.joined()) {
          const { url, ToolTip: tooltip } = Additional as LinkTarget;
          // Links are added only on graphics that can hold them; elsewhere nothing is painted for
          // them here.
          if (!url || !graphics.AddHyperlink) continue;
          const frame = [x0, y0, x1 - x0, y1 - y0] as const;
          // Texts on slides do not know the presentation.
          addLink(graphics, { url, tooltip, frame, page: this.GetAbsolutePage(page) }, this.LogicDocument ?? undefined);
        }
        this.drawLimits(graphics, state);
        graphics.End_Command();
      });
    }
  },

  /** The border around a piece of text. */
  drawTextFrame(graphics: CGraphicsBase, { x0, x1, y0, y1, Additional }: DrawnRectangle): void {
    const border = Additional as CDocumentBorder;
    // All four sides are there, so each corner is closed.
    const closed = [true, true] as const;
    this.drawSideBorder(graphics, border, x0, y0, y1, closed, false);
    this.drawSideBorder(graphics, border, x1, y0, y1, closed, true);
    const { Top, Bottom } = c_oKweLineDrawingRule;
    drawBorder(graphics, border, this, { rule: Top, at: y0, from: x0, to: x1, closed });
    // Being the far side, the lower line may have a shadow, which is drawn before it; the upper
    // one has none.
    const below = { rule: Bottom, at: y1, from: x0, to: x1, closed, isFar: true };
    drawShadow(graphics, border, below);
    drawBorder(graphics, border, this, below);
  },

  /** Brackets around what some people may edit, bars beside commented text. */
  drawLimits(graphics: CGraphicsBase, state: ParagraphHighlightDrawState): void {
    // Y0 and Y1 are those of the line at hand, so this has to run before the state moves on to the
    // next line.
    const { Limits, Y0, Y1 } = state;
    for (const { kind, id, isStart, x } of Limits) {
      if (kind === 'comment') {
        const { r, g, b } = state.getCommentColor(id, true);
        graphics.p_color(r, g, b, 255);
        graphics.drawCommentMark(x, Y0, Y1 - Y0, isStart);
      } else graphics.drawPermissionMark(x, Y0, Y1 - Y0, isStart, state.isCurrentPermission(id));
    }
  },

  /** Commented text is found again by where it was drawn. */
  drawCommented(page: number, graphics: CGraphicsBase, { Comm }: ParagraphHighlightDrawState): void {
    for (const rectangle of Comm.joined()) {
      const { x0, x1, y0, y1, r, g, b, a, Additional } = rectangle;
      // The colour has to be set before drawCommentArea, which gets only the place.
      graphics.b_color1(r, g, b, a);
      graphics.drawCommentArea?.(x0, y0, x1 - x0, y1 - y0);
      // Registers the place with the comments of the document. Additional holds the ids in one
      // text parted by commas, so 5,8 names two comments on the same stretch; without a document
      // the area is only painted.
      this.LogicDocument?.GetCommentsManager?.()?.Add_DrawingRect?.(
        x0,
        y0,
        x1 - x0,
        y1 - y0,
        this.GetAbsolutePage(page),
        String(Additional).split(','),
        this.Get_ParentTextInvertTransform(),
      );
    }
  },

  drawRunContentElements(
    page: number,
    drawn: readonly DrawnLine[],
    graphics: CGraphicsBase,
    drawState: ParagraphDrawState,
  ): void {
    const record = this.Pages[page]!;
    const { runElementState: state } = drawState;
    state.resetPage(page);
    for (const [index, line] of drawn) {
      state.Line = index;
      const baseline = record.Y + line.Y;
      graphics.Start_Command(DRAW_COMMAND_LINE, line, index, CLineStructure_DrawType_Content);
      line.Ranges.forEach(({ XVisible, StartPos, EndPos }, range) => {
        state.beginRange(range, XVisible, baseline, record.Y + line.Top, record.Y + line.Bottom);
        const hasLabel = this.Numbering.checkRange(range, index);
        // Left to right, the label comes first, since it moves state.X to where the text begins.
        // Right to left, it follows the content, because its room is at the right end.
        if (hasLabel && !this.isRtlDirection()) this.drawNumbering(graphics, state);
        for (let position = StartPos; position <= EndPos; position++) {
          state.CurPos.Update(position, 0);
          this.Content[position]!.Draw_Elements(state);
        }
        state.endRange();
        if (hasLabel && this.isRtlDirection()) this.drawNumbering(graphics, state);
      });
      graphics.End_Command();
    }
  },

  /** Draws the label of a list, and takes its room. */
  drawNumbering(graphics: CGraphicsBase, state: ParagraphContentDrawState): void {
    const { Numbering } = this;
    const label = this.measureNumbering();
    const isRtl = this.isRtlDirection();
    if (label) {
      const theme = this.Get_Theme();
      // The room is WidthVisible wide, the label WidthNum. With 10 and 4 and no shift from jc, a
      // right-to-left label starts 6 into the room and ends at its right edge; otherwise it starts
      // at the left edge.
      const x = isRtl
        ? state.X + Numbering.WidthVisible - Numbering.WidthNum - label.jc(Numbering.WidthNum)
        : state.X + label.jc(Numbering.WidthNum);
      if (label.list) {
        state.updateGraphicsState(label.textPr, null, this.GetParaEndRun());
        const { numbering, replacedTextPr = null } = label.list;
        Numbering.DrawLabel(x, state.Y, graphics, numbering, label.textPr, theme, replacedTextPr, isRtl);
      } else {
        const { Bullet } = this.PresentationPr;
        Bullet?.Draw(x, state.Y, graphics, theme, this.Get_ColorMap(), isRtl);
      }
    }
    // Happens even without a label, so that the text starts where the layout has put it.
    state.X += Numbering.WidthVisible;
  },

  /** Strikes the label out that a tracked change has replaced. */
  drawReplacedLabelLine(state: ParagraphLineDrawState, x: number): void {
    // A width of 0 means that no label was replaced, and saves measuring.
    const width = this.Numbering.SourceWidth;
    const label = width ? this.measureNumbering() : null;
    const textPr = label?.list?.replacedTextPr;
    if (!textPr) return;
    state.updateStrikeoutUnderlinePos(null, textPr.FontSize ?? 0, undefined);
    const start = x + label.jc(this.Numbering.WidthNum);
    state.Strikeout.Add(start, start + width, textPr.Color!);
  },

  drawRunContentLines(
    page: number,
    drawn: readonly DrawnLine[],
    graphics: CGraphicsBase,
    drawState: ParagraphDrawState,
  ): void {
    const record = this.Pages[page]!;
    const { lineState: state } = drawState;
    // Marks for spelling belong to the screen while editing, not to prints, PDFs or thumbnails.
    const hasMarks = !graphics.isPdf() && !graphics.isPrintMode && !graphics.IsThumbnail;
    state.resetPage(page);
    for (const [index, line] of drawn) {
      const baseline = record.Y + line.Y;
      // The underline lies 0.4 of the descent below the baseline: 1 for a TextDescent of 2.5.
      const underline = line.Metrics.TextDescent * 0.4;
      state.resetLine(index, baseline, underline, record.Y + line.Top, record.Y + line.Bottom);
      line.Ranges.forEach(({ XVisible, StartPos, EndPos }, range) => {
        // Skips the same room that drawNumbering takes, or underlines would be shifted against
        // their text. Right to left, the label follows the text and nothing is skipped.
        const label =
          this.Numbering.checkRange(range, index) && !this.isRtlDirection() ? this.Numbering.WidthVisible : 0;
        state.beginRange(range, XVisible + label);
        if (label) this.drawReplacedLabelLine(state, XVisible);
        for (let position = StartPos; position <= EndPos; position++) {
          state.CurPos.Update(position, 0);
          this.Content[position]!.Draw_Lines(state);
        }
        state.endRange();
      });
      // Painted after all ranges of the line have added to the state, one command for each kind.
      const groups = [
        [CLineStructure_DrawType_Strikeouts, state.Strikeout, [0]],
        [CLineStructure_DrawType_DStrikeouts, state.DStrikeout, [-doubleGap, doubleGap]],
        [CLineStructure_DrawType_Underlines, state.Underline, [0]],
        [CLineStructure_DrawType_DUnderlines, state.DUnderline, [-doubleGap, doubleGap]],
      ] as const;
      for (const [kind, lines, offsets] of groups) {
        graphics.Start_Command(DRAW_COMMAND_LINE, line, index, kind);
        // Plain underlines take their offsets from their kind, so the ones in the group are not
        // used for them.
        if (lines === state.Underline) drawUnderlines(graphics, lines);
        else drawLines(graphics, lines, offsets);
        graphics.End_Command();
      }
      drawFormBorders(graphics, state.FormBorder);
      if (hasMarks) for (const { x0, x1, y, w } of state.Spelling.joined()) drawWave(graphics, x0, x1, y, w);
      state.drawCustomMarks(graphics, record.Y + line.Top, line.Bottom - line.Top, baseline);
    }
  },

  /** Some of the tab stops are lines through the text. */
  drawBars(record: CParaPage, graphics: CGraphicsBase, { Tabs, Bidi }: CParaPr): void {
    const first = this.Lines[record.StartLine];
    const last = this.Lines[record.EndLine];
    if (!first || !last) return;
    for (const { Value, Pos = 0 } of Tabs?.Tabs ?? []) {
      if (Value !== tab_Bar) continue;
      // Stops count from the side where reading starts: with XLimit 190 and Pos 20, a
      // right-to-left bar stands at 170.
      const x = Bidi ? record.XLimit - Pos : record.X + Pos;
      graphics.p_color(0, 0, 0, 255);
      graphics.drawVerLine(c_oKweLineDrawingRule.Center, x, record.Y + first.Top, record.Y + last.Bottom, barWidth);
    }
  },

  /** The borders above, below and between paragraphs. */
  Internal_Draw_6(page: number, graphics: CGraphicsBase, { ParaPr }: CompiledPair): void {
    const { Brd } = ParaPr;
    if (!isDrawn(Brd.Top) && !isDrawn(Brd.Bottom) && !isDrawn(Brd.Between)) return;
    const record = this.Pages[page]!;
    const { left, right } = this.boxEdges(record, ParaPr);
    const isEmpty = this.IsEmpty();
    const closed = [isDrawn(Brd.Left), isDrawn(Brd.Right)] as const;
    const draw = (index: number, border: CDocumentBorder | undefined, align: LineDrawingRule, isTop: boolean): void => {
      if (!isDrawn(border)) return;
      const { top, bottom } = this.boxOfLine(index, record, ParaPr);
      this.drawHorizontalBorder(graphics, index, border, align, isTop ? top : bottom, isEmpty, left, right, closed);
    };
    const { FirstLine, EndLine } = record;
    if (FirstLine > EndLine) return;
    // Where the box goes on from the paragraph above in the same column, the line between them is
    // drawn by the lower one. On a later page or in another column the box starts anew with its
    // top border.
    const upper = FirstLine === 0 && this.sharesBoxHere(false) ? Brd.Between : Brd.Top;
    draw(FirstLine, upper, c_oKweLineDrawingRule.Top, true);
    const isEnd = this.ParaEnd.Line === EndLine;
    // The bottom border is left out only where the next paragraph goes on with the box. For three
    // paragraphs in one box and column, the first draws Top, the second Between, and the third
    // Between and Bottom.
    if (!isEnd || !this.sharesBoxHere(true)) draw(EndLine, Brd.Bottom, c_oKweLineDrawingRule.Bottom, false);
  },

  /** Whether the neighbour in the same box stands in the same column: each page closes its part of a box. */
  sharesBoxHere(isNext: boolean): boolean {
    const { First, Last } = this.Get_CompiledPr2(false).ParaPr.Brd;
    // Only an explicit false means a shared box. The test comes first, so the neighbour is asked
    // for only where there should be one.
    if ((isNext ? Last : First) !== false) return false;
    const neighbour = this.getNeighbour(isNext) as Paragraph;
    const [above, below] = isNext ? [this, neighbour] : [neighbour, this];
    const end = above.Pages.length - 1;
    // A paragraph may begin with a page that holds none of its lines; the first page with lines
    // counts. If there is none, the result is -1 and the box is not shared.
    const start = below.Pages.findIndex(({ StartLine, EndLine }) => EndLine >= StartLine);
    return (
      start >= 0 &&
      above.GetAbsolutePage(end) === below.GetAbsolutePage(start) &&
      above.GetAbsoluteColumn(end) === below.GetAbsoluteColumn(start)
    );
  },

  drawHorizontalBorder(
    graphics: CGraphicsBase,
    index: number,
    border: CDocumentBorder,
    align: LineDrawingRule,
    y: number,
    isEmpty: boolean,
    left: number,
    right: number,
    isClosed: readonly [boolean, boolean],
  ): void {
    graphics.SetBorder(border);
    const line = this.Lines[index]!;
    graphics.Start_Command(DRAW_COMMAND_LINE, line, index, CLineStructure_DrawType_Borders);
    const count = line.Ranges.length;
    // In right-to-left paragraphs the first range stands at the right, so the outer ranges change
    // places.
    const [leftmost, rightmost] = this.isRtlDirection() ? [count - 1, 0] : [0, count - 1];
    line.Ranges.forEach(({ X, XEnd }, range) => {
      // Empty ranges are passed over, except the single range of an empty paragraph, whose box
      // would otherwise lack this border.
      if (this.IsEmptyRange(index, range) && !(isEmpty && count === 1)) return;
      const isLeft = range === leftmost;
      const isRight = range === rightmost;
      const isFar = align === c_oKweLineDrawingRule.Bottom;
      const closed = [isLeft && isClosed[0], isRight && isClosed[1]] as const;
      // Outer ranges reach to the edges of the box and close their corners there; inner ones end
      // with their own text area and stay open.
      const place = { rule: align, at: y, from: isLeft ? left : X, to: isRight ? right : XEnd, closed, isFar };
      if (isFar) drawShadow(graphics, border, place);
      drawBorder(graphics, border, this, place);
    });
    graphics.End_Command();
  },
});
