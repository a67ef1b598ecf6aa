/*
 * Records the calls that paint a text as a tree of contents, paragraphs, lines and pieces.
 * Start_Command and End_Command keep stacks of what is open, and keep files a painted path under
 * the innermost open line. Letters and bands share the path calls: glyph has a measurer trace an
 * outline into this drawer, while bands come from rectangles. Formatting, font, colours and run
 * element are state that later calls read, so they have to be set before the letters they apply
 * to. The result stands in m_oDocContentStructure once the outermost content has ended.
 */
import { c_oKweFill } from '../../base/codes/drawing.ts';
import { emuPerMM } from '../../base/units.ts';
import { CTextMeasurer } from '../../fonts/CTextMeasurer.ts';
import type { ClrMap } from '../../format/colors/ClrMap.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import { CreateSolidFillRGB } from '../../format/fills/createFill.ts';
import { CLn } from '../../format/lines/CLn.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { CGrRFonts } from '../../graphics/CGrRFonts.ts';
import { CMatrix } from '../../graphics/CMatrix.ts';
import {
  DRAW_COMMAND_CONTENT,
  DRAW_COMMAND_LINE,
  DRAW_COMMAND_PARAGRAPH,
  DRAW_COMMAND_TABLE_ROW,
  type LineDrawingRule,
  RendererType,
} from '../../graphics/constants.ts';
import { getSlotFont, styleOf } from '../../graphics/slotFont.ts';
import type { RendererFont, RendererFontSlots, RendererTextPr, RendererTheme } from '../../graphics/types.ts';
import { CPathMemory, type Path2 } from '../geometry/Path2.ts';
import { ObjectToDraw, RecordedGeometry } from './ObjectToDraw.ts';
import {
  CDocContentStructure,
  CLineStructure,
  CompareBrushes,
  ComparePens,
  CParagraphStructure,
} from './textStructures.ts';

/** The text formatting that letters take their fill and line from. */
interface LetterLook extends RendererTextPr {
  TextOutline?: CLn;
  TextFill?: CUniFill;
  Unifill?: CUniFill;
}

const unitsPerMillimetre = 1e9;
/** Outlines are taken from large letters: small ones are fitted to pixels. */
const outlineDpi = 2400;
/**
 * Made at the first letter and shared by all drawers, so no drawer can rely on the font that is
 * set in it.
 */
let outlines: CTextMeasurer | null = null;

/** The fill of letters that is more than one colour. */
export function richFillOf({ TextFill, Unifill }: LetterLook): CUniFill | null {
  // TextFill wins over Unifill. Any kind but a solid one counts, that of no fill too, so such
  // letters are not painted in the plain brush colour.
  const fill = TextFill ?? Unifill;
  const type = fill?.fill?.type;
  return type === undefined || type === c_oKweFill.FILL_TYPE_SOLID ? null : fill!;
}

/** The line around letters, where there is one. */
export function outlineOf({ TextOutline }: LetterLook): CLn | null {
  const type = TextOutline?.Fill?.fill?.type;
  // Only a width of exactly 0 rules a line out: one without a stated width still counts.
  return type === undefined || type === c_oKweFill.FILL_TYPE_NOFILL || TextOutline?.w === 0 ? null : TextOutline!;
}

/**
 * A renderer that paints nothing and keeps what would be painted as geometry: letters as their outlines, lines and
 * grounds as bands, in the order of paragraphs and lines. What comes of it can be bent, and painted as often as needed.
 */
export class CTextDrawer extends CGraphicsBase {
  readonly m_bIsTextDrawer = true;
  readonly pathMemory = new CPathMemory();
  m_oDocContentStructure: CDocContentStructure | null = null;
  m_aDrawings: CDocContentStructure['m_aDrawingsStruct'] = [];
  private m_oTextPr: LetterLook | null = null;
  private readonly m_oGrFonts = new CGrRFonts();

  // What is open, innermost last.
  private readonly m_aCommands: number[] = [];
  private readonly contents: CDocContentStructure[] = [];
  private readonly paragraphs: CParagraphStructure[] = [];
  private readonly lines: CLineStructure[] = [];

  // The lines as a reader counts them: the cells of a row begin on the same one.
  private m_aByLines: CLineStructure[][] = [];
  /**
   * Index of the line opened last; -1 before the first, as openLine counts up before it stores.
   */
  private m_nCurLineIndex = -1;
  /**
   * For each open content, the line index at which it began.
   */
  private readonly m_aStackLineIndex: number[] = [];
  /**
   * For each open table row, the highest line index that its cells have reached so far.
   */
  private readonly m_aStackCurRowMaxIndex: number[] = [];

  /**
   * The fill worked out for the current letters; null means that letterFill has to find it again.
   */
  private brush: CUniFill | null = null;
  private readonly penColor: [number, number, number, number] = [0, 0, 0, 255];
  private readonly brushColor: [number, number, number, number] = [0, 0, 0, 255];
  private penWidth = 0;
  private element: object | null = null;
  private path: Path2 | null = null;
  private readonly font = { name: '', size: 10, style: 0 };

  constructor(
    readonly Width: number,
    readonly Height: number,
    private readonly m_oTheme: CTheme | null,
    private readonly colorMap: ClrMap | null = null,
    /** Each letter is a piece of its own. */
    private readonly m_bDivGlyphs = false,
  ) {
    super(RendererType.TextDrawer, true);
    // Marks that only an editor shows are no part of the text.
    this.isPrintMode = true;
    // A font may have come since.
    outlines?.m_oLastFont.Clear();
  }

  // Structure

  override Start_Command(type: number, object?: unknown, _index?: unknown, drawType?: unknown): void {
    // Other types are pushed as well, so that each End_Command takes off its own start.
    this.m_aCommands.push(type);
    if (type === DRAW_COMMAND_CONTENT) {
      this.m_aStackLineIndex.push(this.m_nCurLineIndex);
      this.contents.push(new CDocContentStructure());
    } else if (type === DRAW_COMMAND_PARAGRAPH) {
      const paragraph = new CParagraphStructure(object as object);
      this.paragraphs.push(paragraph);
      this.contents.at(-1)?.m_aContent.push(paragraph);
    } else if (type === DRAW_COMMAND_LINE) {
      const line = this.openLine(object as object);
      line.m_nDrawType = drawType as number;
      // Letters drawn before CheckAddNewPath names an element belong to none, and keep takes them
      // for a label. An element left from the line before would hide that.
      this.element = null;
      this.lines.push(line);
    } else if (type === DRAW_COMMAND_TABLE_ROW) this.m_aStackCurRowMaxIndex.push(this.m_nCurLineIndex);
  }

  /** A line is drawn in several goes: grounds, letters, and what lies over them. */
  private openLine(object: object): CLineStructure {
    const paragraph = this.paragraphs.at(-1);
    // A line that comes again gets its first structure back, and the line index does not move.
    // Otherwise its letters and grounds would count as separate lines.
    const known = paragraph?.lineOf(object);
    if (known) return known;
    const line = new CLineStructure(object);
    paragraph?.m_aContent.push(line);
    // The entry may exist already: a later cell of a row runs through the same indexes as the
    // first and adds its lines to theirs.
    this.m_aByLines[++this.m_nCurLineIndex] ??= [];
    this.m_aByLines[this.m_nCurLineIndex]!.push(line);
    return line;
  }

  override End_Command(): void {
    switch (this.m_aCommands.pop()) {
      case DRAW_COMMAND_CONTENT:
        // Taken off the stack first, so that endContent finds the surrounding content on top.
        this.endContent(this.contents.pop()!);
        break;
      case DRAW_COMMAND_PARAGRAPH:
        this.paragraphs.pop()?.checkWord();
        break;
      case DRAW_COMMAND_LINE:
        this.lines.pop();
        break;
      case DRAW_COMMAND_TABLE_ROW:
        // Text after the row goes on below its longest cell. If a row starts at index 3 and its
        // cells have two lines and one, they reach 5 and 4, and the next line gets 6.
        this.m_nCurLineIndex = this.m_aStackCurRowMaxIndex.pop()!;
        break;
    }
  }

  private endContent(content: CDocContentStructure): void {
    const rows = this.m_aStackCurRowMaxIndex;
    // The maximum has to be noted before the next statement sets the index back to where the
    // content began, which lets the next cell start on the same line as this one.
    if (rows.length) rows[rows.length - 1] = Math.max(rows.at(-1)!, this.m_nCurLineIndex);
    this.m_nCurLineIndex = this.m_aStackLineIndex.pop()!;
    const outer = this.contents.at(-1);
    if (outer) {
      // Paragraphs of an inner content, such as a cell, join the outer one directly, so the
      // finished structure is flat.
      outer.m_aContent.push(...content.m_aContent);
      return;
    }
    content.m_aByLines = this.m_aByLines;
    content.m_aDrawingsStruct = this.m_aDrawings;
    this.m_oDocContentStructure = content;
    // New arrays, not emptied ones: the finished structure now owns the old ones.
    this.m_aByLines = [];
    this.m_aDrawings = [];
  }

  // Pen and brush

  override p_color(...color: [number, number, number, number]): void {
    this.penColor.splice(0, 4, ...color);
  }

  /** Letters whose formatting has a fill of several colours keep it. */
  override b_color1(...color: [number, number, number, number]): void {
    this.brushColor.splice(0, 4, ...color);
    // The remembered fill may have been made from the former colour.
    this.brush = null;
  }

  private static solid([r, g, b, a]: readonly [number, number, number, number]): CUniFill {
    const fill = CreateSolidFillRGB(r, g, b);
    fill.check(null, null);
    if (a !== 255) fill.transparent = a;
    return fill;
  }

  /** A letter is being outlined: it takes fill and line of its formatting. */
  private isLetter = false;

  private letterFill(): CUniFill {
    if (this.brush) return this.brush;
    const rich = this.m_oTextPr && richFillOf(this.m_oTextPr);
    rich?.check(this.m_oTheme, this.colorMap);
    // The plain brush colour serves only where the formatting has no rich fill. The result is kept
    // until the formatting or the colour changes, so letters in between share one fill object.
    this.brush = rich ?? CTextDrawer.solid(this.brushColor);
    return this.brush;
  }

  private letterPen(): CLn | null {
    const pen = this.m_oTextPr && outlineOf(this.m_oTextPr);
    pen?.Fill?.check(this.m_oTheme, this.colorMap);
    return pen;
  }

  // Text

  override SetTextPr(textPr: RendererTextPr, theme?: RendererTheme | null): void {
    this.m_oTextPr = textPr as LetterLook;
    this.brush = null;
    // Slots may name fonts of the theme, which only its font scheme can resolve. SetFontSlot reads
    // what is stored here, so it has to come after this call.
    if (theme) this.m_oGrFonts.checkFromTheme(theme.themeElements.fontScheme, textPr.RFonts);
    else this.m_oGrFonts.fromRFonts(textPr.RFonts);
  }

  override GetRFonts(): RendererFontSlots {
    return this.m_oGrFonts;
  }

  override SetFontSlot(slot: number, sizeFactor?: number): void {
    const { name, size, bold, italic } = getSlotFont(slot, this.m_oGrFonts, this.m_oTextPr, sizeFactor);
    this.SetFontInternal(name, size, styleOf(bold, italic));
  }

  override GetTextPr(): RendererTextPr | null {
    return this.m_oTextPr;
  }

  override SetFont({ FontFamily, FontSize, Bold, Italic }: RendererFont): void {
    this.SetFontInternal(FontFamily.Name, FontSize, styleOf(Bold === true, Italic === true));
  }

  override SetFontInternal(name: string, size: number, style: number): void {
    Object.assign(this.font, { name, size, style });
  }

  override CheckAddNewPath(_x: number, _y: number, element: object): void {
    this.element = element;
  }

  override CheckSpaceDraw(space: object): void {
    this.paragraphs.at(-1)?.checkWord(space);
  }

  private glyph(code: number, isGid: boolean, x: number, y: number): void {
    const { name, size, style } = this.font;
    outlines ??= new CTextMeasurer();
    // Set for every letter, since another drawer may have used the measurer in between. A negative
    // style becomes 0.
    outlines.SetFontInternal(name, size, Math.max(0, style), outlineDpi);
    // Tells df and keep, while the outline is traced, that the path is a letter and not a band.
    this.isLetter = true;
    outlines.m_oManager.LoadStringPathCode(code, isGid, x, y, this);
    this.isLetter = false;
  }

  override FillTextCode(x: number, y: number, code: number): void {
    this.glyph(code, false, x, y);
  }

  override FillText(x: number, y: number, text: string): void {
    // Takes the first code point only, with a surrogate pair as one; an empty string draws
    // nothing.
    const code = text.codePointAt(0);
    if (code !== undefined) this.FillTextCode(x, y, code);
  }

  override tg(glyph: number, x: number, y: number): void {
    this.glyph(glyph, true, x, y);
  }

  // Paths

  override _s(): void {
    this.path = this.pathMemory.AllocPath();
  }

  override _e(): void {
    this.path = null;
  }

  /** Single letters may be turned or widened in their line. */
  private placed(...points: number[]): number[] {
    // Points come as x, y, x, y: an even index is an x with its y after it, an odd one a y with
    // its x before it. Both are needed, as a turned transform mixes them.
    const { m_oTransform: transform } = this;
    return points.map(
      (value, index) =>
        unitsPerMillimetre *
        (index % 2 === 0
          ? transform.TransformPointX(value, points[index + 1]!)
          : transform.TransformPointY(points[index - 1]!, value)),
    );
  }

  override _m(x: number, y: number): void {
    const [toX, toY] = this.placed(x, y) as [number, number];
    this.path?.moveTo(toX, toY);
  }

  override _l(x: number, y: number): void {
    const [toX, toY] = this.placed(x, y) as [number, number];
    this.path?.lnTo(toX, toY);
  }

  override _c(...points: [number, number, number, number, number, number]): void {
    this.path?.cubicBezTo(...(this.placed(...points) as typeof points));
  }

  override _c2(...points: [number, number, number, number]): void {
    this.path?.quadBezTo(...(this.placed(...points) as typeof points));
  }

  override _z(): void {
    this.path?.close();
  }

  override df(): void {
    // Bands take the plain brush colour even when the letters around them have a gradient or an
    // outline.
    if (this.isLetter) this.keep(this.letterFill(), this.letterPen());
    else this.keep(CTextDrawer.solid(this.brushColor), null);
  }

  override p_width(width: number): void {
    // Widths come in thousandths: 500 is stored as 0.5, which ds turns into 18000 EMU.
    this.penWidth = width / 1000;
  }

  override ds(): void {
    const pen = new CLn();
    pen.Fill = CTextDrawer.solid(this.penColor);
    pen.w = Math.round(this.penWidth * emuPerMM);
    this.keep(null, pen);
  }

  /** Puts the path just drawn into the piece before it when both paint alike, or belong to one letter. */
  private keep(brush: CUniFill | null, pen: CLn | null): void {
    const { path } = this;
    const list = this.lines.at(-1)?.getContentByDrawingType();
    // Nothing is recorded outside an open line.
    if (!path || path.isEmpty() || !list) return;
    const last = list.at(-1);
    // When letters are divided, only paths of one and the same element may join; bands and labels
    // then always start a new piece. Otherwise equal paint is enough.
    const isSameLetter = !this.m_bDivGlyphs || (this.isLetter && last?.TextElement === this.element && this.element);
    // Only the last piece is compared, since joining an earlier one would change the order of
    // painting.
    if (last && isSameLetter && CompareBrushes(last.brush, brush) && ComparePens(last.pen, pen)) {
      last.geometry.pathLst.push(path);
      return;
    }
    const geometry = new RecordedGeometry([path]);
    // The label of a list stands for no letter of the text.
    const isLabel = this.isLetter && !this.element;
    const { Width, Height, element } = this;
    const piece = new ObjectToDraw(brush, pen, Width, Height, geometry, new CMatrix(), element, isLabel);
    list.push(piece);
    // Reached only by new pieces: a path that joined the piece before it is not reported to the
    // paragraph again.
    if (this.isLetter) this.paragraphs.at(-1)?.addLetter(piece);
  }

  // Lines and rectangles: all of them bands, which can be bent.

  override TableRect(x: number, y: number, w: number, h: number): void {
    this.rect(x, y, w, h);
    this.df();
  }

  private fillBand(x: number, y: number, w: number, h: number): void {
    this.rect(x, y, w, h);
    // A line is a filled rectangle here, so the pen colour becomes its fill, unlike in TableRect,
    // which uses the brush.
    this.keep(CTextDrawer.solid(this.penColor), null);
    this._e();
  }

  override drawHorLine(_align: LineDrawingRule, y: number, x: number, r: number, penW: number): void {
    this.fillBand(x, y, r - x, penW);
  }

  override drawHorLine2(align: LineDrawingRule, y: number, x: number, r: number, penW: number): void {
    // The two bands leave a gap of one pen width. With y 10, penW 1 and align 1 the middle is 10,
    // and they cover 9 to 10 and 11 to 12.
    const middle = y + ((1 - align) * penW) / 2;
    this.fillBand(x, middle - penW, r - x, penW);
    this.fillBand(x, middle + penW, r - x, penW);
  }

  override drawVerLine(align: LineDrawingRule, x: number, y: number, b: number, penW: number): void {
    // An align of 0 starts the band at x, 1 centres it there and 2 ends it there.
    this.fillBand(x - (align * penW) / 2, y, penW, b - y);
  }
}
