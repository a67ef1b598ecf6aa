/*
 * Sets up fonts and paints text glyph by glyph. A font request goes through the setup record of
 * the renderer to a font manager, which is loaded again only when the record differs or another
 * renderer has used the manager. To draw, a point is mapped, the manager loads the glyphs there,
 * and their bitmaps are copied at whole pixels without the canvas transform. Two managers exist
 * side by side, and a flag picks the one for both font and drawing, so the flag has to be set
 * before the font.
 */
import { g_font_loader, g_fontApplication } from '../../base/globals.ts';
import { methodsOf } from '../../base/methods.ts';
import { CFontManager } from '../../fonts/CFontManager.ts';
import type { CGlyph } from '../../fonts/CGlyphString.ts';
import { CFontSetup } from '../CFontSetup.ts';
import type { CMatrix } from '../CMatrix.ts';
import { getSlotFont, styleOf } from '../slotFont.ts';
import type { Rect, RendererFont, RendererFontSlots, RendererTextPr, RendererTheme } from '../types.ts';
import type { CGraphics } from './CGraphics.ts';

/** The box of drawn text in pixels. */
export interface PixelBox {
  x: number;
  y: number;
  /**
   * The right and bottom edges are exclusive: a glyph at 10 that is 5 wide gives 15.
   */
  r: number;
  b: number;
}

/** Shared by all canvas renderers: text under a rotation has its glyphs made under that rotation. */
let g_fontManager2: CFontManager | null = null;

/** Text on a canvas: every glyph is rasterised by the font manager and copied in the brush's colour. */
export const canvasText = methodsOf<CGraphics>()({
  fontManager(): CFontManager | null {
    return this.IsUseFonts2 ? this.m_oFontManager2 : this.m_oFontManager;
  },

  fontSetup(): CFontSetup {
    return this.IsUseFonts2 && this.m_oLastFont2 ? this.m_oLastFont2 : this.m_oLastFont;
  },

  loadFont(name: string, size: number, style: number): void {
    const manager = this.fontManager();
    const setup = this.fontSetup();
    setup.noteSetUp(name, size, style);
    if (!manager) return;
    // Marks the manager as holding this renderer's font. SetFontInternal compares this mark to
    // notice that another renderer has taken it over.
    manager.setUpBy = setup;
    const { m_dDpiX: dpiX, m_dDpiY: dpiY, m_oTransform: transform, LastFontOriginInfo: origin } = this;
    g_fontApplication.LoadFont(name, g_font_loader, manager, size, style, dpiX, dpiY, transform, origin);
    // A font that isn't there leaves the one before it, in the place of the new text.
    this.placeText(manager);
  },

  SetFont(font: RendererFont): void {
    if (!font) return;
    // The font and its family are copied, so later changes to the caller's object don't reach the
    // current font.
    this.m_oCurFont = { ...font, FontFamily: { ...font.FontFamily } };
    this.loadFont(font.FontFamily.Name, font.FontSize, styleOf(font.Bold === true, font.Italic === true));
  },

  SetTextPr(textPr: RendererTextPr, theme?: RendererTheme | null): void {
    // The properties are kept by reference, and SetFontSlot reads them when it picks a font. The
    // slots are filled now, from the theme if there is one.
    this.m_oTextPr = textPr;
    if (theme) this.m_oGrFonts.checkFromTheme(theme.themeElements.fontScheme, textPr.RFonts);
    else this.m_oGrFonts.fromRFonts(textPr.RFonts);
  },

  GetTextPr(): RendererTextPr | null {
    return this.m_oTextPr;
  },

  GetRFonts(): RendererFontSlots | null {
    return this.m_oGrFonts;
  },

  SetFontSlot(slot: number, sizeFactor?: number): void {
    const { name, size, bold, italic } = getSlotFont(slot, this.GetRFonts(), this.m_oTextPr, sizeFactor);
    Object.assign(this.fontSetup(), { Name: name, Size: size, Bold: bold, Italic: italic });
    this.SetFontInternal(name, size, styleOf(bold, italic));
  },

  SetFontInternal(name: string, size: number, style: number): void {
    const setup = this.fontSetup();
    const manager = this.fontManager();
    // Renderers share managers: another one may have set up its own font and matrix since.
    if (!setup.isSetUp(name, size, style) || !manager?.m_pFont || manager.setUpBy !== setup) {
      // The full load also covers a manager without a font, for instance after an earlier load
      // failed.
      this.loadFont(name, size, style);
      return;
    }
    this.placeText(manager);
  },

  placeText(manager: CFontManager): void {
    const { sx, shy, shx, sy, tx, ty } = this.m_oTransform;
    // The matrix is compared first, so that setting the same font again costs no call to
    // SetTextMatrix.
    const now = manager.m_oGlyphString.m_arrCTM;
    const isSame = now[0] === sx && now[1] === shy && now[2] === shx && now[3] === sy && now[4] === tx && now[5] === ty;
    if (!isSame) manager.SetTextMatrix(sx, shy, shx, sy, tx, ty);
  },

  CheckUseFonts2(transform: CMatrix): void {
    // Such a transform leaves the choice of manager as it is. Otherwise the second manager is
    // chosen, and a font must be set after this, as it has its own setup record.
    if (transform.IsIdentity2()) return;
    g_fontManager2 ??= new CFontManager();
    this.m_oFontManager2 = g_fontManager2;
    this.m_oLastFont2 ??= new CFontSetup();
    this.IsUseFonts2 = true;
  },

  UncheckUseFonts2(): void {
    this.IsUseFonts2 = false;
  },

  /** The code that stands for a character in a substitute font. */
  replacedCode(code: number): number {
    const { Replace } = this.LastFontOriginInfo;
    return Replace ? g_fontApplication.GetReplaceGlyph(code, Replace) : code;
  },

  /** Loads glyphs at a point of the page and draws them in pixels. A font that fails draws nothing. */
  drawGlyphs(
    x: number,
    y: number,
    load: (manager: CFontManager, originX: number, originY: number) => void,
    draw: (manager: CFontManager) => void,
  ): void {
    // The mapping has the inverse of the renderer's transform appended, because the manager
    // applies that transform itself as its text matrix. Loading comes first: drawing reads the
    // glyphs from the manager's string.
    const manager = this.fontManager();
    if (this.m_bIsBreak || !manager?.m_pFont) return;
    const origin = this.m_oInvertFullTransform;
    load(manager, origin.TransformPointX(x, y), origin.TransformPointY(x, y));
    draw(manager);
  },

  /** Draws the one glyph that was loaded, its canvas alpha multiplied for its sake. */
  drawFirstGlyph(manager: CFontManager, alpha: number): void {
    const glyph = manager.m_oGlyphString.GetFirstGlyph();
    if (!glyph.oBitmap || alpha === 0) return;
    if (alpha === 1) {
      this.private_FillGlyph(glyph);
      return;
    }
    // The alpha is changed on the pixel context, which doesn't bring the transform back between
    // glyphs. A canvas alpha of 0.5 and an alpha of 0.5 give 0.25, and the old value returns
    // afterwards.
    const context = this.pixelContext();
    const { globalAlpha } = context;
    context.globalAlpha = globalAlpha * alpha;
    this.private_FillGlyph(glyph);
    context.globalAlpha = globalAlpha;
  },

  FillText(x: number, y: number, text: string): void {
    // Only the first UTF-16 unit of the text is drawn; t draws a whole string.
    this.FillTextCode(x, y, text.charCodeAt(0));
  },

  FillTextCode(x: number, y: number, code: number): void {
    this.drawGlyphs(
      x,
      y,
      (manager, originX, originY) => manager.LoadString4C(this.replacedCode(code), originX, originY),
      (manager) => this.drawFirstGlyph(manager, this.textAlpha ?? 1),
    );
  },

  /** Draws a glyph by its number. Pages are made of these calls: nothing is allocated for one. */
  tg(gid: number, x: number, y: number, codePoints?: readonly number[] | null): void {
    // The steps of drawGlyphs are repeated here because its two callbacks would be allocated for
    // every glyph.
    const manager = this.fontManager();
    if (this.m_bIsBreak || !manager?.m_pFont) return;
    const origin = this.m_oInvertFullTransform;
    manager.LoadString3C(gid, origin.TransformPointX(x, y), origin.TransformPointY(x, y), codePoints);
    // The glyph bitmap takes only R, G and B from the brush, so the brush's alpha enters here: A =
    // 51 with a text alpha of 0.5 gives 0.1.
    this.drawFirstGlyph(manager, (this.textAlpha ?? 1) * (this.m_oBrush.Color1.A / 255));
  },

  t(text: string, x: number, y: number, isBounds?: boolean): Rect | null {
    // The box starts inside out, so the first glyph sets all four edges. If nothing is drawn it
    // comes back that way, with r below x.
    const box: PixelBox | null = isBounds ? { x: 100_000, y: 100_000, r: -100_000, b: -100_000 } : null;
    this.drawGlyphs(
      x,
      y,
      (manager, originX, originY) => manager.LoadString2(text, originX, originY),
      (manager) => {
        for (let glyph = manager.GetNextChar2(); glyph; glyph = manager.GetNextChar2())
          this.private_FillGlyph(glyph, box);
      },
    );
    return box as unknown as Rect | null;
  },

  FillText2(x: number, y: number, text: string, cropX: number, cropW: number): void {
    this.drawGlyphs(
      x,
      y,
      (manager, originX, originY) => manager.LoadString4C(this.replacedCode(text.charCodeAt(0)), originX, originY),
      (manager) => this.private_FillGlyphC(manager.m_oGlyphString.GetFirstGlyph(), cropX, cropW),
    );
  },

  t2(text: string, x: number, y: number, cropX: number, cropW: number): void {
    this.drawGlyphs(
      x,
      y,
      (manager, originX, originY) => manager.LoadString2(text, originX, originY),
      (manager) => {
        for (let glyph = manager.GetNextChar2(); glyph; glyph = manager.GetNextChar2()) {
          // The crop is applied to each glyph by itself, not to the string as a whole.
          this.private_FillGlyphC(glyph, cropX, cropW);
        }
      },
    );
  },

  private_FillGlyph(glyph: CGlyph, bounds?: PixelBox | null): void {
    const bitmap = glyph.oBitmap;
    const string = this.fontManager()!.m_oGlyphString;
    if (!bitmap || bitmap.nWidth === 0 || bitmap.nHeight === 0) return;
    // The string's origin loses its fraction before the glyph's offset is added, so spacing within
    // a string doesn't depend on where it starts. With 10.7, 3.6 and 1 the result is 14, not 15.
    const x = Math.trunc(Math.trunc(string.m_fX) + glyph.fX + bitmap.nX);
    const y = Math.trunc(Math.trunc(string.m_fY) + glyph.fY - bitmap.nY);
    const { R, G, B } = this.m_oBrush.Color1;
    // The glyph data must have the brush's colour before it is copied.
    bitmap.oGlyphData.checkColor(R, G, B);
    if (this.TextClipRect) bitmap.drawCropInRect(this.pixelContext(), x, y, this.TextClipRect);
    else bitmap.draw(this.pixelContext(), x, y);
    if (!bounds) return;
    bounds.x = Math.min(bounds.x, x);
    bounds.y = Math.min(bounds.y, y);
    bounds.r = Math.max(bounds.r, x + bitmap.nWidth);
    bounds.b = Math.max(bounds.b, y + bitmap.nHeight);
  },

  /** Copies only some columns of a glyph; the crop is given in millimetres. */
  private_FillGlyphC(glyph: CGlyph, cropX: number, cropW: number): void {
    const bitmap = glyph.oBitmap;
    const string = this.fontManager()!.m_oGlyphString;
    if (!bitmap || bitmap.nWidth === 0 || bitmap.nHeight === 0) return;
    const x = Math.trunc(string.m_fX + glyph.fX + bitmap.nX);
    const y = Math.trunc(string.m_fY + glyph.fY - bitmap.nY);
    const scale = this.m_dDpiX / 25.4;
    // At 96 dpi a crop of 2 mm is 7.56 pixels, cut to 7. The start is held at 0 or more, and the
    // width between one column and the bitmap's width.
    const from = Math.max(Math.trunc(cropX * scale), 0);
    const width = Math.min(Math.trunc(cropW * scale), bitmap.nWidth);
    const { R, G, B } = this.m_oBrush.Color1;
    bitmap.oGlyphData.checkColor(R, G, B);
    bitmap.drawCrop(this.pixelContext(), x, y, Math.max(width, 1), bitmap.nHeight, from);
  },

  /** Blends a glyph into the pixels themselves, for contexts that composite colours wrongly. */
  private_FillGlyph2(glyph: CGlyph): void {
    const bitmap = glyph.oBitmap;
    const string = this.fontManager()!.m_oGlyphString;
    if (!bitmap || bitmap.nWidth === 0 || bitmap.nHeight === 0) return;
    const x = Math.trunc(string.m_fX + glyph.fX + bitmap.nX);
    const y = Math.trunc(string.m_fY + glyph.fY - bitmap.nY);
    const { coverage } = bitmap.oGlyphData;
    // Pixels are read and written in device coordinates, which the canvas transform doesn't
    // affect.
    const image = this.m_oContext.getImageData(x, y, bitmap.nWidth, bitmap.nHeight);
    const { data } = image;
    const { R, G, B } = this.m_oBrush.Color1;
    // Coverage counts in 256ths: black over 255 at coverage 128 gives 127. Full coverage is
    // handled apart, since 255 over 0 would otherwise end at 254.
    const blend = (value: number, color: number, c: number): number => ((color - value) * c + value * 256) >>> 8;
    for (let i = 0; i < coverage.length; i++) {
      const c = coverage[i]!;
      const at = 4 * i;
      const alpha = data[at + 3]!;
      data[at] = c === 255 ? R : blend(data[at]!, R, c);
      data[at + 1] = c === 255 ? G : blend(data[at + 1]!, G, c);
      data[at + 2] = c === 255 ? B : blend(data[at + 2]!, B, c);
      // The two coverages are joined: 128 over an alpha of 128 gives 191, and an opaque pixel
      // stays at 255.
      data[at + 3] = c === 255 ? 255 : c + alpha - ((c * alpha + 256) >>> 8);
    }
    this.m_oContext.putImageData(image, x, y);
  },
});
