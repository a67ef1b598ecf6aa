/*
 * Writes one page's drawing as commands and remembers the state that the stream is in. Setters for
 * pen, brush, transform, alpha and font compare a request with that state, then update it and
 * write the difference. Path commands go into a separate memory if there is one and join the
 * stream when their bracket ends; other commands go straight into the stream. Text depends on the
 * font set before it, since a substitute font may also replace characters. Values remembered here
 * must match what was written, or a needed command would be left out.
 */
import { bracket_VectorPath, MetaBrushType, type PrintGradientStop } from '../../base/codes/printCommands.ts';
import { editor, g_fontApplication, g_oDocumentBlobUrls, g_oDocumentUrls } from '../../base/globals.ts';
import { CMemory } from '../../base/memory/CMemory.ts';
import { type FontOriginInfo, heightOf } from '../../fonts/types.ts';
import { CGrRFonts } from '../CGrRFonts.ts';
import { CMatrix } from '../CMatrix.ts';
import { CBrush, CPen, type RendererColor, setColor } from '../CPen.ts';
import { getSlotFont, styleOf } from '../slotFont.ts';
import type { CropRect, GradientPoints, RendererFont, RendererFontSlots, RendererTextPr } from '../types.ts';
import { getCloudPrintingUrl, isCloudPrintingUrl } from './cloudPrinting.ts';
import { writeCommand } from './commandStream.ts';
import { fontsByName, type PrintFontPicker } from './services.ts';
import type { UsedFonts } from './UsedFonts.ts';

/**
 * Packs red into the lowest byte and blue into the highest: 1, 2, 3 gives 1 + 512 + 196,608 =
 * 197,121.
 */
const rgb = (r: number, g: number, b: number): number => r + g * 256 + b * 65536;

/** A colour that no request equals, so that the first one is written whole. */
function unset(color: RendererColor): void {
  color.R = -1;
}

interface LastFont {
  Name: string;
  FontSize: number;
  Style: number;
}

/** The address under which the converter finds a picture; a blob's is the picture itself. */
function printedAddress(source: string, keepsAddress = false): string {
  // A blob's address means nothing outside the browser, so its data is tried first. Next comes the
  // cloud printing address, if that is in use, then the local name of the picture. The source
  // itself remains when there is none, or when the address is to be kept.
  const data = source.startsWith('blob:') ? g_oDocumentBlobUrls.getImageBase64(source) : undefined;
  if (data) return data;
  if (isCloudPrintingUrl()) return getCloudPrintingUrl(source);
  return (!keepsAddress && g_oDocumentUrls.getLocal(source)) || source;
}

/**
 * Writes the commands of one page. It keeps what it wrote last and leaves out what would change nothing; a new page
 * starts from nothing and sets everything again.
 */
export class CMetafile {
  Memory: CMemory;
  StartOffset = 0;
  /** Takes the path commands where it is there; they go into the stream when their bracket ends. */
  VectorMemoryForPrint: CMemory | null = null;
  /**
   * While it is there, `SetFont` passes requests on to it and writes nothing; the font it settles
   * on has to come back with `isFromPicker` set.
   */
  FontPicker: PrintFontPicker | null = null;
  /** Gathers what is written in. */
  Fonts: UsedFonts | null = null;

  /**
   * Pen, brush and transform hold what was written last. The renderer uses these same objects, so
   * they are changed in place and not replaced.
   */
  m_oPen = new CPen();
  m_oBrush = new CBrush();
  BrushType: MetaBrushType = MetaBrushType.Solid;
  m_bIsPenDash = false;
  m_oTransform = new CMatrix();
  /**
   * No request is expected to equal -1, so the first join and cap are written. The alphas below
   * start at real values, and nothing is written until a request differs from them.
   */
  private lineJoin = -1;
  private lineCap = -1;
  private imageAlpha = 255;
  private globalAlpha = 1;
  private textAlpha = 1;

  /**
   * The font object applied last, compared by identity in `SetFontInternal`.
   */
  private lastFont: RendererFont | null = null;
  private stretch = 1;
  private letterSpacing = 0;
  /**
   * Starts with a size and a style that no real font has, so that the first font is written in
   * full.
   */
  m_oFont: LastFont = { Name: '', FontSize: -1, Style: -1 };
  m_oTextPr: RendererTextPr | null = null;
  m_oGrFonts: CGrRFonts | RendererFontSlots = new CGrRFonts();
  /**
   * One object used again for every font given by name, which spares creating one for each letter.
   */
  m_oFontTmp: RendererFont = { FontFamily: { Name: 'arial', Index: -1 }, FontSize: 10, Bold: false, Italic: false };
  /**
   * Filled by the font lookup in `SetFont`, and read again for each character drawn in that font.
   */
  LastFontOriginInfo: FontOriginInfo = { Name: '', Replace: null };

  /** Where the path stands, and where its figure began. */
  lastPoint: { x: number; y: number } | null = null;
  private figureStart = { x: 0, y: 0 };

  constructor(
    readonly Width: number,
    readonly Height: number,
    memory: CMemory = new CMemory(),
  ) {
    this.Memory = memory;
    unset(this.m_oPen.Color);
    unset(this.m_oBrush.Color1);
    unset(this.m_oBrush.Color2);
    this.m_oPen.LineWidth = -1;
  }

  /**
   * Shapes of paths, their strokes and fills, and the clips made from them all have to use this,
   * so that they keep their order among themselves.
   */
  private get paths(): CMemory {
    return this.VectorMemoryForPrint ?? this.Memory;
  }

  // Pen

  p_color(r: number, g: number, b: number, a: number): void {
    const { Color } = this.m_oPen;
    // Colour and alpha are compared apart: a change from opaque to translucent black writes the
    // alpha alone.
    if (Color.R !== r || Color.G !== g || Color.B !== b) writeCommand.ctPenColor(this.Memory, rgb(r, g, b));
    if (Color.A !== a) writeCommand.ctPenAlpha(this.Memory, a);
    setColor(Color, r, g, b, a);
  }

  p_width(width: number): void {
    const size = width / 1000;
    if (this.m_oPen.LineWidth === size) return;
    this.m_oPen.LineWidth = size;
    writeCommand.ctPenSize(this.Memory, size);
  }

  p_dash(lengths: readonly number[] | null): void {
    // Dashes are written each time, as the lengths are not remembered. A solid line is written
    // only after a dashed one.
    const isDash = lengths !== null && lengths !== undefined && lengths.length > 0;
    if (!isDash && !this.m_bIsPenDash) return;
    this.m_bIsPenDash = isDash;
    writeCommand.ctPenDashStyle(this.Memory, isDash ? lengths : null);
  }

  p_join(join: number): void {
    if (this.lineJoin === join) return;
    this.lineJoin = join;
    writeCommand.ctPenLineJoin(this.Memory, join);
  }

  p_cap(cap: number): void {
    if (this.lineCap === cap) return;
    this.lineCap = cap;
    writeCommand.ctPenLineCap(this.Memory, cap);
  }

  // Brush

  private setBrushType(type: MetaBrushType): void {
    if (this.BrushType === type) return;
    this.BrushType = type;
    writeCommand.ctBrushType(this.Memory, type);
  }

  b_color1(r: number, g: number, b: number, a: number): void {
    // Goes back to a solid brush after a texture, hatch or gradient. The second colour leaves the
    // type alone, as it also serves hatches.
    this.setBrushType(MetaBrushType.Solid);
    const { Color1 } = this.m_oBrush;
    if (Color1.R !== r || Color1.G !== g || Color1.B !== b) writeCommand.ctBrushColor1(this.Memory, rgb(r, g, b));
    if (Color1.A !== a) writeCommand.ctBrushAlpha1(this.Memory, a);
    setColor(Color1, r, g, b, a);
  }

  b_color2(r: number, g: number, b: number, a: number): void {
    const { Color2 } = this.m_oBrush;
    if (Color2.R !== r || Color2.G !== g || Color2.B !== b) writeCommand.ctBrushColor2(this.Memory, rgb(r, g, b));
    if (Color2.A !== a) writeCommand.ctBrushAlpha2(this.Memory, a);
    setColor(Color2, r, g, b, a);
  }

  put_brushTexture(source: string, mode: number): void {
    this.setBrushType(MetaBrushType.Texture);
    // Forgets the solid colour, so that the next `b_color1` writes colour and alpha again even if
    // they are those from before the texture.
    setColor(this.m_oBrush.Color1, -1, -1, -1, -1);
    writeCommand.ctBrushTexturePath(this.Memory, printedAddress(source));
    writeCommand.ctBrushTextureMode(this.Memory, mode);
  }

  /** The rectangle of one tile of the texture. */
  put_TextureTile(x: number, y: number, w: number, h: number): void {
    writeCommand.ctBrushTile(this.Memory, x, y, w, h);
  }

  put_TextureBounds(x: number, y: number, w: number, h: number): void {
    writeCommand.ctBrushBounds(this.Memory, x, y, w, h);
  }

  endTextureBounds(): void {
    writeCommand.ctBrushBoundsEnd(this.Memory);
  }

  put_BrushGradient(stops: readonly PrintGradientStop[], { x0, y0, x1, y1, r0, r1 }: GradientPoints): void {
    this.setBrushType(MetaBrushType.Gradient);
    // Both radii are needed for a radial gradient; if either is missing, it is a linear one
    // between the two points. A radius of 0 counts as given.
    if (r0 === undefined || r1 === undefined) writeCommand.ctBrushLinearGradient(this.Memory, stops, x0, y0, x1, y1);
    else writeCommand.ctBrushRadialGradient(this.Memory, stops, x0, y0, r0, x1, y1, r1);
  }

  /** A hatch in the two brush colours: a square mask, 0 for the first colour. */
  put_BrushHatch(mask: Uint8Array): void {
    this.setBrushType(MetaBrushType.Hatch);
    writeCommand.ctBrushHatch(this.Memory, mask);
  }

  // State

  transform(sx: number, shy: number, shx: number, sy: number, tx: number, ty: number): void {
    const matrix = this.m_oTransform;
    // Nothing is written unless at least one of the six values differs.
    if (
      matrix.sx === sx &&
      matrix.shy === shy &&
      matrix.shx === shx &&
      matrix.sy === sy &&
      matrix.tx === tx &&
      matrix.ty === ty
    )
      return;
    // Sets the values within the same matrix, because the renderer holds a reference to it.
    matrix.SetValues(sx, shy, shx, sy, tx, ty);
    writeCommand.ctSetTransform(this.Memory, sx, shy, shx, sy, tx, ty);
  }

  put_GlobalAlpha(alpha: number): void {
    if (this.globalAlpha === alpha) return;
    this.globalAlpha = alpha;
    writeCommand.ctGlobalAlpha(this.Memory, alpha);
  }

  setTextAlpha(alpha: number): void {
    if (this.textAlpha === alpha) return;
    this.textAlpha = alpha;
    writeCommand.ctTextAlpha(this.Memory, alpha);
  }

  StartClipPath(): void {
    writeCommand.ctClipStart(this.paths);
  }

  EndClipPath(): void {
    writeCommand.ctClipEnd(this.paths);
  }

  RemoveClip(): void {
    writeCommand.ctClipReset(this.Memory);
  }

  clip(): void {
    writeCommand.ctClipPath(this.paths);
  }

  save(): void {
    writeCommand.ctClipSave(this.Memory);
  }

  restore(): void {
    writeCommand.ctClipRestore(this.Memory);
  }

  beginCommand(type: number): void {
    writeCommand.ctBeginCommand(this.Memory, type);
  }

  endCommand(type: number): void {
    const paths = this.VectorMemoryForPrint;
    // What the bracket gathered is copied into the stream just before its end command. Rewinding
    // afterwards keeps the next bracket from repeating these paths. Without a separate memory the
    // paths are in the stream already.
    if (type === bracket_VectorPath && paths) {
      this.Memory.WriteBuffer(paths.GetData());
      paths.Seek(0);
    }
    writeCommand.ctEndCommand(this.Memory, type);
  }

  // Paths

  _s(): void {
    // A new path has no current point until the first move, so a curve cannot continue from the
    // path before.
    this.lastPoint = null;
    writeCommand.ctPathCommandStart(this.paths);
  }

  _e(): void {
    writeCommand.ctPathCommandEnd(this.paths);
  }

  _m(x: number, y: number): void {
    this.lastPoint = { x, y };
    // Both fields may share this object, since points are replaced and not changed.
    this.figureStart = this.lastPoint;
    writeCommand.ctPathCommandMoveTo(this.paths, x, y);
  }

  _l(x: number, y: number): void {
    this.lastPoint = { x, y };
    writeCommand.ctPathCommandLineTo(this.paths, x, y);
  }

  _c(x1: number, y1: number, x2: number, y2: number, x3: number, y3: number): void {
    this.lastPoint = { x: x3, y: y3 };
    writeCommand.ctPathCommandCurveTo(this.paths, x1, y1, x2, y2, x3, y3);
  }

  /** A quadratic curve, as the cubic one of the same course. */
  _c2(x1: number, y1: number, x2: number, y2: number): void {
    // Without a current point there is no start to calculate from, so the control point is used
    // for both controls of the cubic curve.
    const from = this.lastPoint;
    if (!from) {
      this._c(x1, y1, x1, y1, x2, y2);
      return;
    }
    // The cubic controls lie two thirds of the way from each end to the quadratic one. From 0 over
    // 3 to 6 they are 0 + 2/3 · 3 = 2 and 6 − 2/3 · 3 = 4.
    const third = (start: number, control: number): number => start + (2 / 3) * (control - start);
    this._c(third(from.x, x1), third(from.y, y1), third(x2, x1), third(y2, y1), x2, y2);
  }

  _z(): void {
    // Closing leads back to where the figure began. With no current point, the start kept is that
    // of an earlier path and must not be used.
    if (this.lastPoint) this.lastPoint = this.figureStart;
    writeCommand.ctPathCommandClose(this.paths);
  }

  ds(): void {
    writeCommand.ctStrokePath(this.paths);
  }

  df(): void {
    writeCommand.ctFillPath(this.paths);
  }

  TableRect(x: number, y: number, w: number, h: number): void {
    // One command fills the rectangle without a path, so the current point stays as it was.
    writeCommand.ctFillRect(this.Memory, x, y, w, h);
  }

  // Images

  drawImage(source: string, x: number, y: number, w: number, h: number, keepsAddress = false, alpha = 255): void {
    // The file that an editor has open has its pictures by name.
    const path = printedAddress(source, keepsAddress && !editor);
    // Must precede the drawing. An image without an alpha asks for 255, which undoes the alpha of
    // a translucent one before it.
    this.setImageAlpha(alpha);
    writeCommand.ctDrawImageFromFile(this.Memory, path, x, y, w, h);
  }

  /** Of the next image, the PDF holds no more than what is seen. */
  cropImage({ l, t, r, b }: CropRect): void {
    // Percentages become fractions, 25 turning into 0.25, and a missing edge is that of the whole
    // picture.
    const edges = [l ?? 0, t ?? 0, r ?? 100, b ?? 100].map((edge) => edge / 100) as [number, number, number, number];
    writeCommand.ctImagePart(this.Memory, ...edges);
  }

  private setImageAlpha(alpha: number): void {
    if (this.imageAlpha === alpha) return;
    this.imageAlpha = alpha;
    writeCommand.ctImageAlpha(this.Memory, alpha);
  }

  drawPixels(number: number, x: number, y: number, w: number, h: number): void {
    // Pixel pictures bring their own alphas, so one left from an earlier image must not dim them
    // as well.
    this.setImageAlpha(255);
    writeCommand.ctDrawPixels(this.Memory, number, x, y, w, h);
  }

  // Links

  AddHyperlink(x: number, y: number, w: number, h: number, url: string, tooltip: string): void {
    writeCommand.ctHyperlink(this.Memory, x, y, w, h, url, tooltip);
  }

  AddPageLink(x: number, y: number, w: number, h: number, page: number, toX: number, toY: number): void {
    writeCommand.ctPageLink(this.Memory, x, y, w, h, page, toX, toY);
  }

  // Fonts and text

  SetFont(font: RendererFont | null | undefined, isFromPicker = false): void {
    // A missing font changes nothing, with or without a picker.
    if (this.FontPicker && !isFromPicker) {
      if (font) this.FontPicker.SetFont(font);
      return;
    }
    if (!font) return;
    this.lastFont = font;
    const wanted = styleOf(font.Bold, font.Italic);
    const fonts = g_fontApplication ?? fontsByName;
    // The lookup gives the name of the font to use and notes in the last argument how it differs
    // from the wanted one. The next line reads those notes, so it has to stay after this call.
    const { Name } = fonts.GetFontInfo(font.FontFamily.Name, wanted, this.LastFontOriginInfo);
    // A font found may have a style of its own, which then replaces the wanted one; without a
    // stretch, 1 is taken.
    const { Stretch = 1, Style: style = wanted } = this.LastFontOriginInfo;
    const last = this.m_oFont;
    if (this.stretch !== Stretch) {
      this.stretch = Stretch;
      writeCommand.ctFontStretch(this.Memory, Stretch, heightOf(Stretch));
    }
    // Has to run before `last` is updated below, or a change of name or style would no longer be
    // seen.
    if (last.Name !== Name || last.Style !== style) this.Fonts?.add(Name, style);
    if (last.Name !== Name) {
      last.Name = Name;
      writeCommand.ctFontName(this.Memory, Name);
    }
    if (last.FontSize !== font.FontSize) {
      last.FontSize = font.FontSize;
      writeCommand.ctFontSize(this.Memory, font.FontSize);
    }
    if (last.Style !== style) {
      last.Style = style;
      writeCommand.ctFontStyle(this.Memory, style);
    }
  }

  SetFontInternal(name: string, size: number, style: number): void {
    const font = this.m_oFontTmp;
    // Bit 1 is bold and bit 2 italic, so a style of 3 is both.
    const [isBold, isItalic] = [(style & 1) !== 0, (style & 2) !== 0];
    // Every letter asks for its font, and has that of the one before.
    const isSame = font.FontSize === size && font.FontFamily.Name === name;
    // Equal values alone are not enough: another font may have been set through `SetFont` since,
    // and then this one must be applied again.
    if (this.lastFont === font && isSame && font.Bold === isBold && font.Italic === isItalic) return;
    font.FontFamily.Name = name;
    font.FontSize = size;
    font.Bold = isBold;
    font.Italic = isItalic;
    this.SetFont(font);
  }

  SetFontSlot(slot: number, sizeFactor?: number): void {
    // The slot is looked up in the fonts and properties that `SetTextPr` of the renderer left on
    // this page.
    const { name, size, bold, italic } = getSlotFont(slot, this.m_oGrFonts, this.m_oTextPr, sizeFactor);
    this.SetFontInternal(name, size, styleOf(bold, italic));
  }

  SetLetterSpacing(spacing: number): void {
    if (this.letterSpacing === spacing) return;
    this.letterSpacing = spacing;
    writeCommand.ctLetterSpacing(this.Memory, spacing);
  }

  /** The character that a substitute font has in place of another. */
  private replaced(code: number): number {
    // Depends on the font set last; without a replacement table the code stays as it is.
    const { Replace } = this.LastFontOriginInfo;
    return Replace ? g_fontApplication.GetReplaceGlyph(code, Replace) : code;
  }

  FillTextCode(x: number, y: number, code: number): void {
    // The replaced character, not the one asked for, goes to the gathered letters, the picker and
    // the stream alike, so that all three agree.
    const drawn = this.replaced(code);
    this.Fonts?.addLetters(this.m_oFont.Name, this.m_oFont.Style, String.fromCodePoint(drawn));
    // Comes before the letter is written, so that anything the picker writes to the page precedes
    // it.
    this.FontPicker?.FillTextCode(drawn);
    writeCommand.ctDrawText(this.Memory, drawn, x, y);
  }

  FillString(x: number, y: number, text: string): void {
    let drawn = text;
    if (this.LastFontOriginInfo.Replace) {
      // `Array.from` splits by code points, so a character of two units is replaced as one.
      // Without replacements the text is not split at all.
      drawn = Array.from(text, (letter) => String.fromCodePoint(this.replaced(letter.codePointAt(0)!))).join('');
    }
    this.Fonts?.addLetters(this.m_oFont.Name, this.m_oFont.Style, drawn);
    if (this.FontPicker) for (const letter of drawn) this.FontPicker.FillTextCode(letter.codePointAt(0)!);
    writeCommand.ctDrawString(this.Memory, drawn, x, y);
  }

  tg(glyph: number, x: number, y: number, codePoints: readonly number[] | null | undefined): void {
    // Glyph numbers belong to the font already, so no character is replaced here. The code points,
    // an empty list if there are none, go along with the glyph.
    writeCommand.ctDrawGlyph(this.Memory, glyph, codePoints ?? [], x, y);
  }
}
