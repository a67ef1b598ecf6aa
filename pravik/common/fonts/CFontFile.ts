import {
  type FaceInfo,
  type FontFace,
  type FontFeatures,
  FT_Done_Face,
  FT_Set_Char_Size,
  GlyphPart,
  HB_SCRIPT,
  HB_Shape,
  hb_get_script_by_unicode,
  LoadFlag,
  type ShapedGlyph,
} from '#fontengine/index.ts';
import { isUseBitmapStrikes } from './bitmapStrikes.ts';
import { CGlyphBitmap } from './CGlyphBitmap.ts';
import { type CachedGlyph, type CGlyphString, EGlyphState } from './CGlyphString.ts';
import { CGlyphVectorPainter, type PathReceiver } from './CGlyphVectorPainter.ts';
import { get_raster_bounds, raster_memory } from './rasterBounds.ts';
import { type FontPicker, heightOf } from './types.ts';

/** The slant of a synthesised italic: 12 degrees. */
const slant = Math.tan((12 * Math.PI) / 180);

/** A part of a text that one font serves. */
export interface ShapedSegment {
  font: string;
  text: string;
  glyphs: ShapedGlyph[];
}

const missing = (): CachedGlyph => ({
  eState: EGlyphState.glyphstateMiss,
  fAdvanceX: 0,
  oMetrics: null,
  bBitmap: true,
  oBitmap: null,
  oBBox: { fMinX: 0, fMaxX: 0, fMinY: 0, fMaxY: 0, rasterDistances: null },
});

/** One face of a font file at one size, with the glyphs that were asked of it. */
export class CFontFile {
  m_pFace: FontFace | null = null;
  m_pFaceInfo!: FaceInfo;
  m_fSize = 1;
  m_unHorDpi = 0;
  m_unVerDpi = 0;
  /** The em in pixels. */
  m_dUnitsKoef = 1;
  m_nError = 0;
  /** The text matrix has changed since the last glyph. */
  m_bIsTransform = false;
  /** Codes are glyph ids rather than code points. */
  m_bStringGID = false;
  m_arrCacheSizes = new Map<number, CachedGlyph>();
  m_arrCacheSizesGid = new Map<number, CachedGlyph>();
  m_fCharSpacing = 0;
  codePointsForGid: readonly number[] | null = null;
  Picker: FontPicker | null = null;
  /** Glyph load flags, as the manager has them. */
  loadFlags = 0;

  private needBold = false;
  private needItalic = false;
  private stretch = 1;
  private matrix: readonly [number, number, number, number] = [1, 0, 0, 1];
  private readonly painter = new CGlyphVectorPainter();

  SetFace(face: FontFace | null): void {
    this.m_pFace = face;
    if (face) this.m_pFaceInfo = { ...face.info };
  }

  IsSuccess(): boolean {
    return this.m_pFace !== null && !this.m_pFace.isDamaged;
  }

  GetFamilyName(): string {
    return this.m_pFaceInfo.family_name;
  }

  SetNeedBold(needed: boolean): void {
    if (needed === this.needBold) return;
    this.needBold = needed;
    this.m_bIsTransform = true;
  }

  SetNeedItalic(needed: boolean): void {
    if (needed === this.needItalic) return;
    this.needItalic = needed;
    this.m_bIsTransform = true;
  }

  /** Makes glyphs wider or narrower than the font has them. */
  SetStretch(stretch: number): void {
    if (stretch === this.stretch) return;
    this.stretch = stretch;
    this.m_bIsTransform = true;
  }

  SetStringGID(isGid: boolean): void {
    this.m_bStringGID = isGid;
  }

  SetCharSpacing(spacing: number): void {
    this.m_fCharSpacing = spacing;
  }

  /** The linear part of the text matrix: glyphs are rasterised under it. */
  SetTextMatrix(a: number, b: number, c: number, d: number): void {
    const [oldA, oldB, oldC, oldD] = this.matrix;
    if (oldA === a && oldB === b && oldC === c && oldD === d) return;
    this.matrix = [a, b, c, d];
    this.m_bIsTransform = true;
  }

  /** Gives the face the text matrix and the slant, and forgets glyphs that were made without them. */
  UpdateMatrix(): void {
    this.m_bIsTransform = false;
    const [a, b, c, d] = this.matrix;
    // The page's y axis points down, the font's up.
    const k = this.needItalic ? slant : 0;
    const w = this.stretch;
    const h = heightOf(w);
    this.m_pFace?.setStyle(this.needBold, a * w, (a * k - c) * h, -b * w, (d - b * k) * h);
    this.ClearCache();
  }

  ClearCache(): void {
    for (const cache of [this.m_arrCacheSizes, this.m_arrCacheSizesGid]) {
      for (const { oBitmap } of cache.values()) oBitmap?.oGlyphData.destroy();
      cache.clear();
    }
  }

  Destroy(): void {
    this.ClearCache();
    if (this.m_pFace) FT_Done_Face(this.m_pFace);
    this.m_pFace = null;
  }

  SetSizeAndDpi(size: number, dpiX: number, dpiY: number): void {
    const horizontal = Math.trunc(dpiX + 0.5);
    const vertical = Math.trunc(dpiY + 0.5);
    const ratio = size / this.m_fSize;
    const isNewSize = ratio > 1.001 || ratio < 0.999;
    if (!isNewSize && horizontal === this.m_unHorDpi && vertical === this.m_unVerDpi) return;
    this.m_unHorDpi = horizontal;
    this.m_unVerDpi = vertical;
    if (isNewSize) {
      this.m_fSize = size;
      this.UpdateMatrix();
    }
    this.m_dUnitsKoef = (horizontal / 72) * this.m_fSize;
    if (this.m_pFace) {
      // Below a pixel, a face would go on with the size before; without a resolution, with its own.
      const dots = Math.max(1, Math.min(horizontal, vertical));
      const height = Math.max(Math.trunc(size * 64), Math.ceil((64 * 72) / dots));
      const [across, down] = [Math.max(1, horizontal), Math.max(1, vertical)];
      this.m_nError = FT_Set_Char_Size(this.m_pFace, 0, height, across, down);
    }
    this.ClearCache();
  }

  GetGIDByUnicode(codePoint: number): number {
    return this.m_pFace?.getGlyph(codePoint) ?? 0;
  }

  private get cache(): Map<number, CachedGlyph> {
    return this.m_bStringGID ? this.m_arrCacheSizesGid : this.m_arrCacheSizes;
  }

  /** Loads a glyph at the current size and matrix. */
  CacheGlyph(code: number, needsBitmap: boolean, needsRaster = false): CachedGlyph {
    const gid = this.m_bStringGID ? code : this.GetGIDByUnicode(code);
    if (!this.m_bStringGID && gid === 0) return missing();
    const flags = isUseBitmapStrikes(this.codePointsForGid?.[0] ?? (this.m_bStringGID ? 0 : code))
      ? this.loadFlags & ~LoadFlag.NoBitmap
      : this.loadFlags;
    const glyph = this.m_pFace?.loadGlyph(gid, flags, needsBitmap || needsRaster ? GlyphPart.Grey : 0);
    if (!glyph) return missing();
    const oBBox: CachedGlyph['oBBox'] = {
      fMinX: glyph.xMin / 64,
      fMaxX: glyph.xMax / 64,
      fMinY: glyph.yMin / 64,
      fMaxY: glyph.yMax / 64,
      rasterDistances: null,
    };
    const cached: CachedGlyph = {
      eState: EGlyphState.glyphstateNormal,
      fAdvanceX: (this.stretch * glyph.linearAdvance * this.m_dUnitsKoef) / (this.m_pFaceInfo.units_per_EM || 1000),
      oMetrics: { fWidth: oBBox.fMaxX - oBBox.fMinX, fHeight: oBBox.fMaxY - oBBox.fMinY },
      bBitmap: needsBitmap,
      oBitmap: null,
      oBBox,
    };
    const { width, rows, pixels, left, top } = glyph;
    if (needsRaster) {
      const scratch = raster_memory.CheckSize(width, rows);
      const stride = 4 * raster_memory.width;
      for (let row = 0; row < rows; row++) {
        for (let column = 0; column < width; column++)
          scratch[row * stride + 4 * column + 3] = pixels[row * width + column]!;
      }
      oBBox.rasterDistances = get_raster_bounds(scratch, width, rows, stride);
    }
    if (needsBitmap && width > 0 && rows > 0 && typeof ImageData !== 'undefined') {
      cached.oBitmap = new CGlyphBitmap(left, top, width, rows, pixels.slice(0, width * rows));
    }
    return cached;
  }

  /** Positions the one glyph of a string and gives it its bitmap. */
  GetString2C(string: CGlyphString): void {
    if (this.m_bIsTransform) this.UpdateMatrix();
    const glyph = string.GetFirstGlyph();
    const cached = this.glyphWithBitmap(glyph.lUnicode);
    this.place(string, 0, cached);
    if (cached.eState === EGlyphState.glyphstateMiss) return;
    string.m_fEndX = string.m_fX + cached.fAdvanceX + this.m_fCharSpacing;
    string.m_fEndY = string.m_fY;
  }

  private glyphWithBitmap(code: number): CachedGlyph {
    let cached = this.cache.get(code);
    if (!cached?.bBitmap) {
      cached = this.CacheGlyph(code, true);
      this.cache.set(code, cached);
    }
    return cached;
  }

  /** Puts a cached glyph into a string, `advance` pixels from its origin. */
  private place(string: CGlyphString, index: number, cached: CachedGlyph, advance = 0): void {
    const glyph = string.m_pGlyphsBuffer[index]!;
    glyph.eState = cached.eState;
    if (cached.eState === EGlyphState.glyphstateMiss) {
      glyph.fX = 0;
      glyph.fY = 0;
      glyph.fLeft = 0;
      glyph.fTop = 0;
      glyph.fRight = 0;
      glyph.fBottom = 0;
      return;
    }
    const { m_fX: x, m_fY: y } = string;
    const [a, b, c, d, e, f] = string.m_arrCTM;
    const along = x + advance;
    glyph.fX = e + a * along + c * y - x;
    glyph.fY = f + b * along + d * y - y;
    glyph.fLeft = cached.oBBox.fMinX;
    glyph.fTop = -cached.oBBox.fMaxY;
    glyph.fRight = cached.oBBox.fMaxX;
    glyph.fBottom = -cached.oBBox.fMinY;
    glyph.oMetrics = cached.oMetrics;
    glyph.bBitmap = cached.bBitmap;
    glyph.oBitmap = cached.oBitmap;
  }

  /** Positions a whole string, one glyph behind the other. */
  GetString2(string: CGlyphString): void {
    if (this.m_bIsTransform) this.UpdateMatrix();
    let advance = 0;
    for (let index = 0; index < string.m_nGlyphsCount; index++) {
      const cached = this.glyphWithBitmap(string.m_pGlyphsBuffer[index]!.lUnicode);
      this.place(string, index, cached, advance);
      advance += cached.fAdvanceX + this.m_fCharSpacing;
    }
    string.m_fEndX = string.m_fX + advance;
    string.m_fEndY = string.m_fY;
  }

  /** The metrics of a glyph. One that was cached without raster distances stays without them. */
  GetChar(code: number, needsRaster = false): CachedGlyph {
    if (this.m_bIsTransform) this.UpdateMatrix();
    let cached = this.cache.get(code);
    if (!cached) {
      cached = this.CacheGlyph(code, false, needsRaster);
      this.cache.set(code, cached);
    }
    return cached;
  }

  /** Draws a glyph's outline with its origin at a point in millimetres. */
  GetCharPath(code: number, receiver: PathReceiver, x: number, y: number): void {
    if (this.m_bIsTransform) this.UpdateMatrix();
    const gid = this.m_bStringGID ? code : this.GetGIDByUnicode(code);
    const glyph = this.m_pFace?.loadGlyph(gid, this.loadFlags | LoadFlag.NoBitmap, GlyphPart.Outline);
    if (!glyph) return;
    this.painter.X = x;
    this.painter.Y = y;
    this.painter.KoefX = 25.4 / this.m_unHorDpi;
    this.painter.KoefY = 25.4 / this.m_unVerDpi;
    this.painter.draw(glyph, receiver);
  }

  /** Draws every glyph of a string as a filled path. */
  GetStringPath(string: CGlyphString, receiver: PathReceiver): boolean {
    for (let index = 0; index < string.m_nGlyphsCount; index++) {
      const { lUnicode, fX, fY } = string.m_pGlyphsBuffer[index]!;
      const x = string.m_fX + (25.4 * fX) / this.m_unHorDpi;
      const y = string.m_fY + (25.4 * fY) / this.m_unVerDpi;
      receiver._s();
      this.GetCharPath(lUnicode, receiver, x, y);
      receiver.df();
      receiver._e();
    }
    return true;
  }

  /** The face that serves each code point: this one where it has a glyph, else what the picker finds. */
  private faceFor(codePoint: number): CFontFile {
    if (this.GetGIDByUnicode(codePoint) > 0) return this;
    return this.Picker?.GetFontBySymbolWithSize(this, codePoint) ?? this;
  }

  /** Shapes a text in pieces that one font each serves. A combining mark stays in the font of what it stands on. */
  ShapeCodePointsArray(
    codePoints: readonly number[],
    features: FontFeatures | null,
    script: number,
    direction: number,
    language: string,
  ): ShapedSegment[] {
    const pieces: { face: CFontFile; text: string }[] = [];
    let face: CFontFile = this;
    for (const codePoint of codePoints) {
      if (hb_get_script_by_unicode(codePoint) !== HB_SCRIPT.HB_SCRIPT_INHERITED) face = this.faceFor(codePoint);
      const last = pieces.at(-1);
      if (last?.face === face) last.text += String.fromCodePoint(codePoint);
      else pieces.push({ face, text: String.fromCodePoint(codePoint) });
    }
    return pieces.map(({ face: file, text }) => ({
      text,
      glyphs: HB_Shape(file, text, features, script, direction, language),
      font: file.GetFamilyName(),
    }));
  }
}
