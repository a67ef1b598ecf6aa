/*
 * Turns requests for a font into opened faces, and requests for text into positioned glyphs.
 * `LoadFont` asks the cache for a face; the cache creates the manager's engine on first need, and
 * the engine opens the face from a stream that is already loaded. The manager then makes that face
 * current and passes its own settings on to it. Text calls fill the one shared `m_oGlyphString`,
 * let the current face position and rasterise it, and leave the result there for `GetNextChar2`
 * and `MeasureString`. So each load replaces the glyphs of the one before, and a face must be
 * loaded first.
 */
import {
  type FontLibrary,
  type FontStream,
  FT_CreateLibrary,
  FT_Done_Library,
  FT_Open_Face,
  FT_Set_TrueType_HintProp,
  LOAD_MODE_DEFAULT,
  LOAD_MODE_HINTING,
  TT_INTERPRETER_VERSION_35,
  TT_INTERPRETER_VERSION_40,
} from '#fontengine/index.ts';
import { CFontFile } from './CFontFile.ts';
import { type CGlyph, CGlyphRect, CGlyphString } from './CGlyphString.ts';
import type { PathReceiver } from './CGlyphVectorPainter.ts';
import { g_fonts_streams } from './fontStreams.ts';
import { getLineMetrics } from './lineMetrics.ts';
import type { FontFileRecord, FontPicker } from './types.ts';

export const TextMeasureMode = { Presentation: 0, Word: 1, Spreadsheet: 2 } as const;

/** Opens faces for one manager. */
export class CFontManagerEngine {
  library: FontLibrary | null = FT_CreateLibrary();
  manager: CFontManager;

  constructor(manager: CFontManager) {
    this.manager = manager;
  }

  openFont(stream: FontStream, faceIndex: number): CFontFile | null {
    const face = this.library && FT_Open_Face(this.library, stream, faceIndex);
    if (!face) return null;
    const font = new CFontFile();
    // The flags are copied when the face is opened, so a later change of hinting does not alter
    // `loadFlags` on faces that are already in the cache.
    font.loadFlags = this.manager.LOAD_MODE;
    font.SetFace(face);
    // A face that opened but is marked as damaged counts as a failure too.
    return font.IsSuccess() ? font : null;
  }

  setHintsProps(isHinting: boolean, isSubpixel: boolean): void {
    this.manager.LOAD_MODE = isHinting ? LOAD_MODE_HINTING : LOAD_MODE_DEFAULT;
    // Subpixel hinting counts only together with hinting: with `isHinting` false and `isSubpixel`
    // true the version is still 35.
    const version = isHinting && isSubpixel ? TT_INTERPRETER_VERSION_40 : TT_INTERPRETER_VERSION_35;
    if (this.library) FT_Set_TrueType_HintProp(this.library, version);
  }

  destroy(): void {
    if (this.library) FT_Done_Library(this.library);
    // With the library gone, `openFont` returns null and a second `destroy` does nothing.
    this.library = null;
  }
}

/** The faces that a manager has opened, each file, size and style once. */
export class CFontFilesCache {
  m_lMaxSize = 1000;
  m_lCurrentSize = 0;
  Fonts: Record<string, CFontFile | null> = {};

  LoadFontFile(streamIndex: number, _name: string, faceIndex: number, manager: CFontManager): CFontFile | null {
    if (!manager._engine) {
      manager._engine = new CFontManagerEngine(manager);
      // A manager may have been given its hint settings before it had an engine; they take effect
      // here, before the first face copies `LOAD_MODE`.
      manager._engine.setHintsProps(manager.bIsHinting, manager.bIsSubpixHinting);
    }
    const stream = g_fonts_streams[streamIndex];
    return stream ? manager._engine.openFont(stream, faceIndex) : null;
  }

  /** A face that is open already, or opened now. One that failed is tried again. */
  LockFont(
    streamIndex: number,
    fileId: string,
    faceIndex: number,
    size: number,
    suffix: string,
    manager: CFontManager,
  ): CFontFile | null {
    // File "F", face 0, size 12 and suffix "nbold" give the key "F012nbold". The size serves only
    // as part of the key here; the face itself gets it through `SetSizeAndDpi`.
    const key = `${fileId}${faceIndex}${size}${suffix}`;
    this.Fonts[key] ??= this.LoadFontFile(streamIndex, fileId, faceIndex, manager);
    return this.Fonts[key];
  }
}

export interface FontManagerParams {
  mode?: number;
  cache?: CFontFilesCache;
}

/** Through it a renderer or the text measurer uses fonts: a current face, and the glyphs loaded last. */
export class CFontManager {
  _engine: CFontManagerEngine | null = null;
  m_pFont: CFontFile | null = null;
  m_oGlyphString = new CGlyphString();
  error = 0;
  fontName: string | undefined = undefined;
  m_fCharSpacing = 0;
  m_bStringGID = false;
  m_oFontsCache: CFontFilesCache;
  m_lUnits_Per_Em = 0;
  m_lAscender = 0;
  m_lDescender = 0;
  m_lLineHeight = 0;
  RasterMemory: object | null = null;
  Mode: number;
  IsAdvanceNeedBoldFonts = false;
  IsUseWinOS2Params = true;
  bIsHinting = false;
  bIsSubpixHinting = false;
  LOAD_MODE: number = LOAD_MODE_DEFAULT;
  /** Whose font and matrix are in force. */
  setUpBy: object | null = null;
  /** Finds faces for characters that the current one lacks. */
  Picker: FontPicker | null = null;

  constructor({ mode = TextMeasureMode.Word, cache = new CFontFilesCache() }: FontManagerParams = {}) {
    this.Mode = mode;
    this.m_oFontsCache = cache;
  }

  SetHintsProps(isHinting: boolean, isSubpixel: boolean): void {
    this.bIsHinting = isHinting;
    this.bIsSubpixHinting = isSubpixel;
    this._engine?.setHintsProps(isHinting, isSubpixel);
  }

  LoadFont(
    file: FontFileRecord,
    faceIndex: number,
    size: number,
    _isBold: boolean,
    _isItalic: boolean,
    needBold: boolean,
    needItalic: boolean,
    isNoSetupToManager = false,
    stretch = 1,
  ): CFontFile | null {
    // Bold with a stretch of 0.9 gives "nboldw0.9". Each style needs a `CFontFile` of its own,
    // because changing the style of one makes it drop its cached glyphs at the next use.
    const suffix = (needBold ? 'nbold' : '') + (needItalic ? 'nitalic' : '') + (stretch === 1 ? '' : `w${stretch}`);
    const font = this.m_oFontsCache.LockFont(file.stream_index, file.Id, faceIndex, size, suffix, this);
    if (!font) return null;
    // A face from the cache still has the settings of its last use, so all of them are given again
    // on every load. The text matrix is not among them: callers set it after loading.
    font.Picker = this.Picker;
    font.SetNeedBold(needBold);
    font.SetNeedItalic(needItalic);
    font.SetStretch(stretch);
    font.SetStringGID(this.m_bStringGID);
    font.SetCharSpacing(this.m_fCharSpacing);
    // With `isNoSetupToManager` the caller gets the face, while the manager's current face, matrix
    // and line metrics stay as they were.
    if (!isNoSetupToManager) {
      this.m_pFont = font;
      this.m_oGlyphString.ResetCTM();
      this.AfterLoad();
    }
    return font;
  }

  /** Takes the current face's line metrics. */
  AfterLoad(): void {
    if (!this.m_pFont) return;
    const metrics = getLineMetrics(this.m_pFont.m_pFaceInfo, this.IsUseWinOS2Params);
    this.m_lUnits_Per_Em = metrics.unitsPerEm;
    this.m_lAscender = metrics.ascender;
    this.m_lDescender = metrics.descender;
    this.m_lLineHeight = metrics.height;
    this.fontName = this.m_pFont.GetFamilyName();
  }

  /** The size to give a face. */
  UpdateSize(size: number, _dpiX: number, _dpiY: number): number {
    // Zero, negative and NaN sizes become 1. `CFontFile` divides by its stored size to notice a
    // change, so a stored zero would spoil that test.
    return size > 0 ? size : 1;
  }

  SetTextMatrix(sx: number, shy: number, shx: number, sy: number, tx: number, ty: number): void {
    // The string takes all six numbers to place glyphs; the face takes only the linear four, since
    // moving a glyph does not change its raster.
    this.m_oGlyphString.m_arrCTM = [sx, shy, shx, sy, tx, ty];
    this.m_pFont?.SetTextMatrix(sx, shy, shx, sy);
  }

  SetTextMatrix2(sx: number, shy: number, shx: number, sy: number, tx: number, ty: number): void {
    this.SetTextMatrix(sx, shy, shx, sy, tx, ty);
  }

  SetStringGID(isGid: boolean): void {
    this.m_bStringGID = isGid;
    this.m_pFont?.SetStringGID(isGid);
  }

  SetCharSpacing(spacing: number): void {
    this.m_fCharSpacing = spacing;
    this.m_pFont?.SetCharSpacing(spacing);
  }

  private loadChar(code: number, x: number, y: number): number | false {
    if (!this.m_pFont) return false;
    this.m_oGlyphString.SetChar(code, x, y);
    // For a missing glyph the face returns without setting the end, so the result is whatever
    // `SetChar` left in `m_fEndX`.
    this.m_pFont.GetString2C(this.m_oGlyphString);
    return this.m_oGlyphString.m_fEndX;
  }

  /** Loads one character; gives where it ends, or false without a face. */
  LoadString4C(codePoint: number, x: number, y: number): number | false {
    return this.loadChar(codePoint, x, y);
  }

  /** Loads the first UTF-16 unit of a text. */
  LoadString2C(text: string, x: number, y: number): number | false {
    // The text must not be empty, and a character beyond U+FFFF would give only half of its
    // surrogate pair; `LoadString4C` takes whole code points.
    return this.loadChar(text.charCodeAt(0), x, y);
  }

  /** Loads one glyph by its id, with the code points behind it. */
  LoadString3C(gid: number, x: number, y: number, codePoints: readonly number[] | null = null): boolean {
    const font = this.m_pFont;
    if (!font) return false;
    this.SetStringGID(true);
    // `CacheGlyph` looks at the first of these to decide on bitmap strikes, as a glyph id alone
    // does not tell the character. They are cleared after the load so that they don't affect the
    // next glyph.
    font.codePointsForGid = codePoints;
    this.loadChar(gid, x, y);
    font.codePointsForGid = null;
    this.SetStringGID(false);
    return true;
  }

  /** Loads a whole text; `GetNextChar2` then gives its glyphs one by one. */
  LoadString2(text: string, x: number, y: number): void {
    if (!this.m_pFont) return;
    this.m_oGlyphString.SetString(
      Array.from(text, (letter) => letter.codePointAt(0)!),
      x,
      y,
    );
    this.m_pFont.GetString2(this.m_oGlyphString);
  }

  GetNextChar2(): CGlyph | null {
    return this.m_oGlyphString.GetNext();
  }

  /** Draws one glyph as a filled path. */
  LoadStringPathCode(code: number, isGid: boolean, x: number, y: number, receiver: PathReceiver): boolean {
    const font = this.m_pFont;
    if (!font) return false;
    this.SetStringGID(isGid);
    this.m_oGlyphString.SetChar(code, x, y);
    const glyph = this.m_oGlyphString.GetFirstGlyph();
    // `GetStringPath` adds these pixel offsets, converted to millimetres, to the origin. At zero
    // the glyph starts exactly at `x`, `y`, which are millimetres here.
    glyph.fX = 0;
    glyph.fY = 0;
    font.GetStringPath(this.m_oGlyphString, receiver);
    this.SetStringGID(false);
    return true;
  }

  /** The box of the glyphs loaded last. */
  MeasureString(): CGlyphRect {
    const rect = new CGlyphRect();
    const count = this.m_oGlyphString.GetLength();
    if (count === 0) return rect;
    // The limits start inverted so that the first glyph replaces them. Boxes from 1 to 7 and from
    // 5 to 12 give a left of 1, a right of 12 and a width of 11.
    let [left, top, right, bottom] = [65_535, 65_535, -65_535, -65_535];
    for (let index = 0; index < count; index++) {
      const { fLeft, fTop, fRight, fBottom } = this.m_oGlyphString.GetBBox(index);
      left = Math.min(left, fLeft);
      top = Math.min(top, fTop);
      right = Math.max(right, fRight);
      bottom = Math.max(bottom, fBottom);
    }
    rect.fX = left;
    rect.fY = top;
    rect.fWidth = Math.abs(right - left);
    rect.fHeight = Math.abs(bottom - top);
    return rect;
  }

  destroy(): void {
    this._engine?.destroy();
    // Without an engine, the next face to be opened gets a new one with the stored hint settings.
    this._engine = null;
  }
}
