/*
 * Turns drawing calls into one stream of commands for a whole print job. Beginning a page creates
 * a `CMetafile` that writes into the shared memory, and most calls are handed to the latest page,
 * which leaves out what would change nothing. The renderer itself keeps what outlasts a page:
 * alphas, fonts in use, numbers of fields and pixel pictures, and open brackets. It also works out
 * what the page does not know, such as crops, line positions, the base transform and the place of
 * link targets. Fonts picker, path memory and the list of printed pages have to be set before the
 * pages that need them.
 */
import { bracket_VectorPath, type PrintField, type PrintGradientStop } from '../../base/codes/printCommands.ts';
import { CMemory } from '../../base/memory/CMemory.ts';
import { mmPerPoint } from '../../base/units.ts';
import { crc32 } from '../../base/zip/crc32.ts';
import { CGraphicsBase } from '../CGraphicsBase.ts';
import { CGrRFonts } from '../CGrRFonts.ts';
import { global_MatrixTransformer } from '../CMatrix.ts';
import type { CBrush, CPen } from '../CPen.ts';
import { type LineDrawingRule, RendererType } from '../constants.ts';
import { getFillRect } from '../getFillRect.ts';
import type {
  BrushGradient,
  CropRect,
  GradientPoints,
  Rect,
  RendererFont,
  RendererFontSlots,
  RendererTextPr,
  RendererTheme,
} from '../types.ts';
import { CMetafile } from './CMetafile.ts';
import { writeCommand } from './commandStream.ts';
import type { PackedPixels, PixelPicture } from './PackedPixels.ts';
import type { PrintFontPicker } from './services.ts';
import { UsedFonts } from './UsedFonts.ts';

/** So many pixels travel as they are: packing takes more time than painting them, but a stream of them more memory. */
const mostPlainPixels = 2 ** 24;

/** The document's properties, as the editor offers them. */
export interface PrintedProperties {
  kwe_getTitle(): string | null | undefined;
  kwe_getCreator(): string | null | undefined;
  kwe_getSubject(): string | null | undefined;
  kwe_getKeywords(): string | null | undefined;
}

/**
 * The renderer that records pages instead of painting them: a stream of commands from which the converter makes a PDF.
 * One renderer serves one print job. What is drawn before the first page is lost.
 */
export class CDocumentRenderer extends CGraphicsBase {
  /**
   * The pages in the order in which they were begun; the last one takes the drawing.
   */
  m_arrayPages: CMetafile[] = [];
  m_lPagesCount = 0;
  /**
   * All pages write here one after another, so a page is a stretch of this stream, beginning at
   * its `StartOffset`.
   */
  Memory = new CMemory();
  /** Takes the path commands of pages begun while it is there. */
  VectorMemoryForPrint: CMemory | null = null;
  /**
   * Handed to a page when it begins: setting it later leaves the current page without it.
   */
  FontPicker: PrintFontPicker | null = null;
  /**
   * One collection for all pages, so that it gathers the fonts and letters of the whole job.
   */
  readonly Fonts = new UsedFonts();
  /** Pictures drawn whole keep the address that they are given. */
  UseOriginImageUrl = false;

  /**
   * Pen and brush are the very objects of the current page, not copies, and are null before the
   * first page.
   */
  m_oPen: CPen | null = null;
  m_oBrush: CBrush | null = null;
  /** The pages that are recorded, where these are not all: links and headings lead to no others. */
  printedPages: readonly number[] | null = null;

  /**
   * The types of the brackets still open, innermost last. `End_Command` is not told a type and
   * finds it here, so starts and ends have to pair up.
   */
  private readonly openCommands: number[] = [];
  private fieldCount = 0;
  /** The pictures made of pixels that the stream holds, with their numbers. */
  private readonly writtenPixels = new Map<PixelPicture, number>();
  /**
   * Numbers by content, where `writtenPixels` has them by object: two objects with the same pixels
   * share a number.
   */
  private readonly pixelNumbers = new Map<string, number>();
  /**
   * How many pixels have been written unpacked so far in this job, counted against
   * `mostPlainPixels`.
   */
  private plainPixels = 0;
  /**
   * For each letter of a field, the function that brackets its drawing with the field's number.
   */
  private readonly fieldLetters = new Map<object, (draw: () => void) => void>();

  constructor() {
    super(RendererType.PDF, true);
  }

  /** Where a page of the document stands among those that are recorded; -1 for one that is not. */
  placeOfPage(page: number): number {
    // With pages 4 and 7 recorded, page 7 is at place 1 and page 5 gives -1. Without a list each
    // page keeps its own number.
    return this.printedPages?.indexOf(page) ?? page;
  }

  /**
   * Undefined before the first page, since the index is then -1; the optional calls below do
   * nothing in that case.
   */
  private get page(): CMetafile | undefined {
    return this.m_arrayPages[this.m_lPagesCount - 1];
  }

  // Document and pages

  BeginPage(width: number, height: number): void {
    const page = new CMetafile(width, height, this.Memory);
    this.m_arrayPages.push(page);
    this.m_lPagesCount = this.m_arrayPages.length;
    this.effectPixels = 0;
    // Taken before the first command of the page is written, so that the page's stretch includes
    // its own start and size.
    page.StartOffset = this.Memory.GetCurPosition();
    page.VectorMemoryForPrint = this.VectorMemoryForPrint;
    page.FontPicker = this.FontPicker;
    page.Fonts = this.Fonts;
    if (this.FontPicker) this.FontPicker.Metafile = page;
    writeCommand.ctPageStart(this.Memory);
    writeCommand.ctPageWidth(this.Memory, width);
    writeCommand.ctPageHeight(this.Memory, height);
    // The base class works with the page's own pen, brush and transform from here on. The page
    // changes them in place, so both sides see the same state without copying.
    this.m_oPen = page.m_oPen;
    this.m_oBrush = page.m_oBrush;
    this.m_oTransform = page.m_oTransform;
    // A new page assumes alphas of 1, while the job may be in the midst of something translucent:
    // the current values are passed on, and written if they differ from 1.
    page.put_GlobalAlpha(this.globalAlpha);
    page.setTextAlpha(this.textAlpha || 1);
  }

  DocInfo(properties: PrintedProperties | null | undefined): void {
    // Without properties nothing is written; a single missing one becomes an empty text.
    if (!properties) return;
    writeCommand.ctDocInfo(this.Memory, {
      title: properties.kwe_getTitle() ?? '',
      creator: properties.kwe_getCreator() ?? '',
      subject: properties.kwe_getSubject() ?? '',
      keywords: properties.kwe_getKeywords() ?? '',
    });
  }

  override AddHyperlink(x: number, y: number, w: number, h: number, url: string, tooltip = ''): void {
    this.page?.AddHyperlink(x, y, w, h, url, tooltip);
  }

  override AddPageLink(x: number, y: number, w: number, h: number, page: number, toX: number, toY: number): void {
    const target = this.placeOfPage(page);
    // A link to a page that is not recorded is left out, and others lead to the target's place
    // among the recorded pages.
    if (target >= 0) this.page?.AddPageLink(x, y, w, h, target, toX, toY);
  }

  override AddField(field: PrintField, { x, y, w, h }: Rect, letters: Iterable<object>): void {
    // `ctField` carries no number: fields are counted from 0 in the order written, and the content
    // refers to that count. Each field must therefore raise the count exactly once.
    const number = this.fieldCount++;
    writeCommand.ctField(this.Memory, field, x, y, w, h);
    const drawWithin = (draw: () => void): void => {
      writeCommand.ctFieldContent(this.Memory, number);
      draw();
      writeCommand.ctFieldContentEnd(this.Memory);
    };
    // The letters are drawn later, perhaps apart from each other, so each one gets the bracket for
    // itself. They are found by identity, and a letter listed again belongs to the later field.
    for (const letter of letters) this.fieldLetters.set(letter, drawWithin);
    this.stagedLetters = this.fieldLetters;
  }

  override StartDescription(words: string): void {
    writeCommand.ctDescription(this.Memory, words);
  }

  override EndDescription(): void {
    writeCommand.ctDescriptionEnd(this.Memory);
  }

  // Pen and brush

  GetPen(): CPen | null {
    return this.m_oPen;
  }

  GetBrush(): CBrush | null {
    return this.m_oBrush;
  }

  override p_color(r: number, g: number, b: number, a: number): void {
    this.page?.p_color(r, g, b, a);
  }

  override p_width(width: number): void {
    this.page?.p_width(width);
  }

  override p_dash(lengths: readonly number[] | null): void {
    this.page?.p_dash(lengths);
  }

  override p_join(join: number): void {
    this.page?.p_join(join);
  }

  override p_cap(cap: number): void {
    this.page?.p_cap(cap);
  }

  override b_color1(r: number, g: number, b: number, a: number): void {
    this.page?.b_color1(r, g, b, a);
  }

  override b_color2(r: number, g: number, b: number, a: number): void {
    this.page?.b_color2(r, g, b, a);
  }

  override put_brushTexture(source: string, mode: number): void {
    this.page?.put_brushTexture(source, mode);
  }

  override put_TextureTile(x: number, y: number, w: number, h: number): void {
    this.page?.put_TextureTile(x, y, w, h);
  }

  override put_BrushHatch(mask: Uint8Array): void {
    this.page?.put_BrushHatch(mask);
  }

  override put_BrushGradient(gradient: BrushGradient, points: GradientPoints, transparent?: number | null): void {
    // Positions come in 100,000ths, so 50,000 becomes 0.5, and those outside the range are moved
    // to its ends. A given transparency replaces the alpha of every stop, even when it is 0.
    const stops = gradient.colors.map(({ pos, color: { RGBA } }): PrintGradientStop => {
      const position = Math.min(1, Math.max(0, pos / 100_000));
      return { position, r: RGBA.R, g: RGBA.G, b: RGBA.B, a: transparent ?? RGBA.A };
    });
    this.page?.put_BrushGradient(stops, points);
  }

  override put_TextureBounds(x: number, y: number, w: number, h: number): void {
    this.page?.put_TextureBounds(x, y, w, h);
  }

  override put_TextureBoundsEnabled(isEnabled: boolean): void {
    // Enabling needs no command, as `put_TextureBounds` writes the bounds themselves; disabling
    // ends them.
    if (!isEnabled) this.page?.endTextureBounds();
  }

  override put_GlobalAlpha(isEnabled: boolean, alpha: number): void {
    // Kept here as well as on the page, because the next page has to start with it.
    this.globalAlpha = isEnabled ? alpha : 1;
    this.page?.put_GlobalAlpha(this.globalAlpha);
  }

  override setTextGlobalAlpha(alpha: number | undefined): void {
    super.setTextGlobalAlpha(alpha);
    // Both 0 and undefined count as opaque, just as in `BeginPage`.
    this.page?.setTextAlpha(alpha || 1);
  }

  // Transforms and clips

  override transform(sx: number, shy: number, shx: number, sy: number, tx: number, ty: number): void {
    const { page, m_oBaseTransform: base } = this;
    if (!page) return;
    if (!base) {
      page.transform(sx, shy, shx, sy, tx, ty);
      return;
    }
    // The copy merely provides a matrix to fill: its values are replaced at once. The base is then
    // appended, so a point goes through the requested transform first and through the base after
    // it. The base itself stays unchanged.
    const matrix = base.CreateDublicate();
    matrix.SetValues(sx, shy, shx, sy, tx, ty);
    global_MatrixTransformer.MultiplyAppend(matrix, base);
    page.transform(matrix.sx, matrix.shy, matrix.shx, matrix.sy, matrix.tx, matrix.ty);
  }

  override StartClipPath(): void {
    this.page?.StartClipPath();
  }

  override EndClipPath(): void {
    this.page?.EndClipPath();
  }

  override SetClip({ x, y, w, h }: Rect): void {
    this.StartClipPath();
    this.rect(x, y, w, h);
    this.EndClipPath();
  }

  override RemoveClip(): void {
    this.page?.RemoveClip();
  }

  /** Clips to the current path, between `save` and `restore`. */
  clip(): void {
    this.page?.clip();
  }

  save(): void {
    this.page?.save();
  }

  restore(): void {
    this.page?.restore();
  }

  /** What text and shapes mean is of no use to a picture of them: only the bracket of paths gathered apart is recorded. */
  override Start_Command(type: number): void {
    // Every type is remembered, even one that is not recorded, or the ends would be matched with
    // the wrong starts.
    this.openCommands.push(type);
    if (type === bracket_VectorPath) this.page?.beginCommand(type);
  }

  override End_Command(): void {
    const type = this.openCommands.pop();
    if (type === bracket_VectorPath) this.page?.endCommand(type);
  }

  // Paths

  override _s(): void {
    this.page?._s();
  }

  override _e(): void {
    this.page?._e();
  }

  override _m(x: number, y: number): void {
    this.page?._m(x, y);
  }

  override _l(x: number, y: number): void {
    this.page?._l(x, y);
  }

  override _c(x1: number, y1: number, x2: number, y2: number, x3: number, y3: number): void {
    this.page?._c(x1, y1, x2, y2, x3, y3);
  }

  override _c2(x1: number, y1: number, x2: number, y2: number): void {
    this.page?._c2(x1, y1, x2, y2);
  }

  override _z(): void {
    this.page?._z();
  }

  override ds(): void {
    this.page?.ds();
  }

  override df(): void {
    this.page?.df();
  }

  // Lines and rectangles

  private line(x1: number, y1: number, x2: number, y2: number, penW: number): void {
    // Widths are passed in thousandths, which the page divides away again.
    this.p_width(penW * 1000);
    this._s();
    this._m(x1, y1);
    this._l(x2, y2);
    this.ds();
    this._e();
  }

  override drawHorLine(align: LineDrawingRule, y: number, x: number, r: number, penW: number): void {
    // Shifts the middle of the line so that its edge or its centre lies on `y`. At `y` 10 and a
    // width of 2, an align of 0 gives 11, 1 gives 10 and 2 gives 9.
    const middle = y + ((1 - align) * penW) / 2;
    this.line(x, middle, r, middle, penW);
  }

  override drawHorLine2(_align: LineDrawingRule, y: number, x: number, r: number, penW: number): void {
    // Two lines with a gap of one pen width: the first covers the width just above `y`, the second
    // begins one width below it. The align has no influence.
    this.line(x, y - penW / 2, r, y - penW / 2, penW);
    this.line(x, y + 1.5 * penW, r, y + 1.5 * penW, penW);
  }

  override drawVerLine(align: LineDrawingRule, x: number, y: number, b: number, penW: number): void {
    const middle = x + ((1 - align) * penW) / 2;
    this.line(middle, y, middle, b, penW);
  }

  override TableRect(x: number, y: number, w: number, h: number): void {
    this.page?.TableRect(x, y, w, h);
  }

  // Images

  override drawImage(
    source: string,
    x: number,
    y: number,
    w: number,
    h: number,
    alpha?: number,
    crop?: CropRect | null,
  ): void {
    const { page } = this;
    if (!source || !page) return;
    if (!crop) {
      page.drawImage(source, x, y, w, h, this.UseOriginImageUrl, alpha);
      return;
    }
    const { l, t, r, b } = crop;
    // Only an edge inside the picture cuts something off. Edges of 0 and 100 or beyond leave the
    // picture whole, perhaps with margins, and need no clip.
    const isCut = (l ?? 0) > 0 || (t ?? 0) > 0 || (r ?? 100) < 100 || (b ?? 100) < 100;
    if (isCut) {
      this.SaveGrState();
      this.AddClipRect(x, y, w, h);
      // Applies to the next image, so it has to come directly before the drawing.
      page.cropImage(crop);
    }
    // The whole picture is placed so that its visible part fills the rectangle: with 25 to 75
    // visible across a width of 50, it is drawn 100 wide and the clip hides the rest.
    const whole = getFillRect(x, y, w, h, crop);
    page.drawImage(source, whole.x, whole.y, whole.w, whole.h, false, alpha);
    if (isCut) this.RestoreGrState();
  }

  override drawImage2(source: string, x: number, y: number, w: number, h: number): void {
    this.drawImage(source, x, y, w, h);
  }

  /** Writes a picture, but for one that looks like another before it. */
  private writePixels({ width, height, colors, alphas, isPlain }: PackedPixels): number {
    // A picture of one colour gives that colour as a number and no bytes; -1 says that the colours
    // are in the bytes.
    const [color, several] = typeof colors === 'number' ? [colors, new Uint8Array()] : [-1, colors];
    // Lengths and checksums stand in for the bytes, which keeps the key short. Pictures with the
    // same size, colour, lengths and checksums are taken for one.
    const sums = [several, alphas].flatMap((bytes) => [bytes.length, crc32(bytes)]);
    const key = [width, height, color, ...sums].join(' ');
    let number = this.pixelNumbers.get(key);
    if (number === undefined) {
      // The size before the entry is added, so numbers run 0, 1, 2. The command does not carry the
      // number: it must be written once for each new entry, in this order.
      number = this.pixelNumbers.size;
      this.pixelNumbers.set(key, number);
      if (isPlain) this.plainPixels += width * height;
      const write = isPlain ? writeCommand.ctPlainPixels : writeCommand.ctPixels;
      write(this.Memory, width, height, color, several, alphas);
    }
    return number;
  }

  override drawPixels(picture: PixelPicture, x: number, y: number, w: number, h: number): void {
    const { page } = this;
    if (!page) return;
    // A picture object seen before is not even packed again; a new one is packed first and then
    // compared by content.
    let number = this.writtenPixels.get(picture);
    if (number === undefined) {
      // The limit of 16,777,216 pixels is that of one picture of 4096 by 4096. One that would
      // exceed the rest is asked for packed, yet a smaller one after it may still go plain.
      number = this.writePixels(picture.pack(this.plainPixels + picture.pixels <= mostPlainPixels));
      this.writtenPixels.set(picture, number);
    }
    page.drawPixels(number, x, y, w, h);
  }

  // Fonts and text

  override SetFont(font: RendererFont): void {
    this.page?.SetFont(font);
  }

  override SetFontInternal(name: string, size: number, style: number): void {
    this.page?.SetFontInternal(name, size, style);
  }

  override SetFontSlot(slot: number, sizeFactor?: number): void {
    this.page?.SetFontSlot(slot, sizeFactor);
  }

  override SetTextPr(textPr: RendererTextPr, theme?: RendererTheme | null): void {
    const { page } = this;
    if (!page) return;
    // `SetFontSlot` reads the text properties and fonts left here, so this call has to come first.
    page.m_oTextPr = textPr;
    page.SetLetterSpacing(textPr.Spacing ?? 0);
    if (!theme) {
      page.m_oGrFonts = textPr.RFonts;
      return;
    }
    const { fontScheme } = theme.themeElements;
    textPr.ReplaceThemeFonts?.(fontScheme);
    // The theme's fonts are resolved into a fresh object; without a theme the text's own slots are
    // used directly.
    const fonts = new CGrRFonts();
    fonts.checkFromTheme(fontScheme, textPr.RFonts);
    page.m_oGrFonts = fonts;
  }

  override GetTextPr(): RendererTextPr | null {
    return this.page?.m_oTextPr ?? null;
  }

  override GetRFonts(): RendererFontSlots | null {
    return this.page?.m_oGrFonts ?? null;
  }

  override FillText(x: number, y: number, text: string): void {
    // Draws the first character alone, taken as a whole code point even if it needs two units. An
    // empty text draws nothing. Use `t` for a whole string.
    const code = text.codePointAt(0);
    if (code !== undefined) this.FillTextCode(x, y, code);
  }

  override FillTextCode(x: number, y: number, code: number): void {
    this.page?.FillTextCode(x, y, code);
  }

  override tg(glyph: number, x: number, y: number, codePoints?: readonly number[] | null): void {
    this.page?.tg(glyph, x, y, codePoints);
  }

  /** The text's box is known to those who measure it: the stream holds no font. */
  override t(text: string, x: number, y: number): null {
    if (text) this.page?.FillString(x, y, text);
    return null;
  }

  /** Draws with only a strip of the text left, which goes to its start. */
  private cropped(x: number, y: number, cropX: number, cropW: number, draw: (x: number) => void): void {
    const { page } = this;
    if (!page) return;
    // Relies on the font size set last on the page, so the font must be set before.
    const height = page.m_oFont.FontSize * mmPerPoint;
    this.SaveGrState();
    // The strip reaches two font heights above `y` and one below, enough for ascenders and
    // descenders; only the sides are meant to cut. With `x` 20 and `cropX` 4 the text starts at
    // 16, and its first 4 mm are hidden.
    this.AddClipRect(x, y - 2 * height, cropW, 3 * height);
    draw(x - cropX);
    this.RestoreGrState();
  }

  override FillText2(x: number, y: number, text: string, cropX: number, cropW: number): void {
    this.cropped(x, y, cropX, cropW, (start) => this.FillText(start, y, text));
  }

  override t2(text: string, x: number, y: number, cropX: number, cropW: number): void {
    this.cropped(x, y, cropX, cropW, (start) => this.t(text, start, y));
  }
}
