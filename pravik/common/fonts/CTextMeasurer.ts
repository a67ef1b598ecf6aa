/*
 * Loads the font that text asks for and reads character and line measures from it in millimetres.
 * SetFontInternal, which the other font setters and the two grapheme methods go through, leaves
 * the serving face in the manager, and the measuring methods read whatever face is there, so a
 * font has to be set first. A character passes through the font's replacement table, if it has
 * one, and then to a face that has its glyph. The grapheme methods switch to MEASURE_FONTSIZE and
 * do not switch back, so whoever measures next has to set a font again.
 */
import { g_font_loader, g_fontApplication } from '../base/globals.ts';
import { mmPerPoint } from '../base/units.ts';
import { CFontSetup } from '../graphics/CFontSetup.ts';
import { CGrRFonts } from '../graphics/CGrRFonts.ts';
import { getSlotFont, styleOf } from '../graphics/slotFont.ts';
import type { RendererFont, RendererTextPr, RendererTheme } from '../graphics/types.ts';
import type { CFontFile } from './CFontFile.ts';
import { CFontManager } from './CFontManager.ts';
import type { CachedGlyph } from './CGlyphString.ts';
import {
  AddGlyphToGrapheme,
  type CodePointSource,
  FontNameMap,
  GetGrapheme,
  InitGrapheme,
  MEASURE_FONTSIZE,
  NO_GRAPHEME,
} from './graphemes.ts';
import { shapingGeneration } from './shapedWords.ts';
import type { FontOriginInfo } from './types.ts';

/** Fonts are loaded at 72 dots an inch: a pixel of the font engine is a point. */
const dpi = 72;
/**
 * The letter a, tried to see whether a font has letters.
 */
const someLetter = 0x61;

/**
 * Width is the advance; the other two come from the glyph's box. A box from -2 to 8 gives a Height
 * of 10 and an Ascent of 8, before conversion.
 */
export interface MeasuredChar {
  Width: number;
  Height: number;
  Ascent: number;
}

export interface MeasuredInk extends MeasuredChar {
  /**
   * Width of the box, without the space that the advance leaves around it.
   */
  WidthG: number;
  rasterOffsetX: number;
  rasterOffsetY: number;
}

/**
 * One object serves all calls, so its code point holds just until the next one is set.
 */
const singleCodePoint = {
  code: 0,
  set(code: number): void {
    this.code = code;
  },
  get(): number {
    return this.code;
  },
  getCount: (): number => 1,
};

/** Measures text for layout. All lengths are millimetres. */
export class CTextMeasurer {
  m_oManager: CFontManager;
  /**
   * SetFontInternal does not touch this, so after SetFontSlot it can differ from the font in use.
   */
  m_oFont: RendererFont | null = null;
  m_oLastFont = new CFontSetup();
  LastFontOriginInfo: FontOriginInfo = { Name: '', Replace: null };
  /** The font that serves: the one that was asked for last or, until that has come, the one before it. */
  served = { name: '', style: 0 };
  /**
   * False while another font stands in for the one asked for.
   */
  private isFontThere = true;
  /**
   * The shapingGeneration of the last load.
   */
  private triedAt = -1;
  private textPr: RendererTextPr | null = null;
  private readonly slotFonts = new CGrRFonts();

  constructor(manager: CFontManager = new CFontManager()) {
    this.m_oManager = manager;
  }

  SetFont(font: RendererFont): void {
    this.m_oFont = font;
    const style = styleOf(font.Bold === true, font.Italic === true);
    this.SetFontInternal(font.FontFamily.Name, font.FontSize, style);
  }

  SetFontInternal(name: string, size: number, style: number, resolution = dpi): void {
    const { m_oLastFont: last, m_oManager: manager } = this;
    const isSetUp = last.isSetUp(name, size, style) && last.SetUpDpi === resolution;
    // A missing font is tried again when shapingGeneration has changed, not at each call; one that
    // came is kept until the request differs.
    if (isSetUp && (this.isFontThere || this.triedAt === shapingGeneration)) return;
    // Notes the font asked for even if it does not come; the line measures take their size from
    // here.
    last.noteSetUp(name, size, style);
    last.SetUpDpi = resolution;
    const { m_pFont: before } = manager;
    // Emptied so that a face found after the load shows that the font came.
    manager.m_pFont = null;
    // Size and resolution stay those of the request, so a font that stands in is loaded to the
    // same measure.
    const load = (family: string, look: number): void =>
      g_fontApplication.LoadFont(
        family,
        g_font_loader,
        manager,
        size,
        look,
        resolution,
        resolution,
        undefined,
        this.LastFontOriginInfo,
      );
    load(name, style);
    this.isFontThere = manager.m_pFont !== null;
    if (this.isFontThere) this.served = { name, style };
    // The one that serves instead was set up in another size.
    else if (before) load(this.served.name, this.served.style);
    else this.serveByAny(load);
    this.triedAt = shapingGeneration;
    manager.m_pFont ??= before;
  }

  /** The first text of a document may be the one whose font does not come: it is shown in any that has letters. */
  private serveByAny(load: (family: string, style: number) => void): void {
    const { m_oManager: manager } = this;
    for (const info of g_font_loader?.fontInfos ?? []) {
      // Considers just the fonts whose file is there already, so nothing has to be waited for.
      if (!info.GetFontID(g_font_loader!, 0).file.CheckLoaded()) continue;
      load(info.Name, 0);
      this.served = { name: info.Name, style: 0 };
      // Glyph 0 means that the font lacks the character. A font without letters is passed over,
      // but if no font has them, the last one tried stays.
      if (manager.m_pFont?.GetGIDByUnicode(someLetter)) return;
    }
  }

  SetTextPr(textPr: RendererTextPr, theme?: RendererTheme | null): void {
    this.textPr = textPr;
    if (theme) this.slotFonts.checkFromTheme(theme.themeElements.fontScheme, textPr.RFonts);
    else this.slotFonts.fromRFonts(textPr.RFonts);
  }

  GetTextPr(): RendererTextPr | null {
    return this.textPr;
  }

  SetFontSlot(slot: number, sizeFactor?: number): void {
    const { name, size, bold, italic } = getSlotFont(slot, this.slotFonts, this.textPr, sizeFactor);
    this.SetFontInternal(name, size, styleOf(bold, italic));
  }

  private replaced(codePoint: number): number {
    const { Replace } = this.LastFontOriginInfo;
    return Replace ? g_fontApplication.GetReplaceGlyph(codePoint, Replace) : codePoint;
  }

  /** The face to use for a character, and the character that stands for it there. */
  GetFontBySymbol(
    codePoint: number,
    preferred?: CFontFile | null,
    isForced = false,
  ): { Font: CFontFile | null; CodePoint: number } {
    const current = this.m_oManager.m_pFont;
    // Forced, the preferred face goes first; otherwise the current one does, and the preferred one
    // is second.
    const face = preferred && isForced ? preferred : current;
    if (!face) return { Font: null, CodePoint: codePoint };
    const CodePoint = this.replaced(codePoint);
    if (face.GetGIDByUnicode(CodePoint)) return { Font: face, CodePoint };
    if (preferred?.GetGIDByUnicode(CodePoint)) return { Font: preferred, CodePoint };
    // With no better face found, this returns one that lacks the character, so callers that need a
    // real glyph check for glyph 0 themselves.
    return { Font: current?.Picker?.GetFontBySymbolWithSize(face, CodePoint) ?? face, CodePoint };
  }

  getSingleCodePointCalculator(codePoint: number): CodePointSource {
    singleCodePoint.set(codePoint);
    return singleCodePoint;
  }

  private graphemeOf(name: string, style: number, gid: number, glyph: CachedGlyph | null, codePoint: number): number {
    if (!glyph) return NO_GRAPHEME;
    // Starting, adding and getting work on one grapheme in hand, so these three calls stay
    // together and in this order.
    InitGrapheme(FontNameMap.GetId(name), style);
    // Graphemes take lengths in 1/64 point: an advance of 5.5 becomes 352.
    AddGlyphToGrapheme(gid, glyph.fAdvanceX * 64, 0, 0, 0);
    return GetGrapheme(this.getSingleCodePointCalculator(codePoint));
  }

  /** The grapheme of one character, in the named font or in one that has it. */
  GetGraphemeByUnicode(codePoint: number, name: string, style: number): number {
    this.SetFontInternal(name, MEASURE_FONTSIZE, style);
    const shown = this.replaced(codePoint);
    let face = this.m_oManager.m_pFont;
    let { served } = this;
    let gid = face?.GetGIDByUnicode(shown) ?? 0;
    if (gid === 0) {
      // Takes the original code point, because GetFontBySymbol does the replacing itself; passing
      // the replaced one would replace it twice.
      face = this.GetFontBySymbol(codePoint).Font;
      gid = face?.GetGIDByUnicode(shown) ?? 0;
      if (!face || gid === 0) return NO_GRAPHEME;
      served = { name: face.GetFamilyName(), style };
    }
    return this.graphemeOf(served.name, served.style, gid, face!.GetChar(shown), shown);
  }

  /** The grapheme of a glyph of the named font. */
  GetGraphemeByGid(gid: number, name: string, style: number, codePoint: number): number {
    this.SetFontInternal(name, MEASURE_FONTSIZE, style);
    const face = this.m_oManager.m_pFont;
    if (!face || !this.isFontThere) return NO_GRAPHEME;
    const { m_bStringGID } = face;
    // Makes GetChar take a glyph number instead of a character. The face is shared, so its earlier
    // mode is put back right after.
    face.SetStringGID(true);
    const glyph = face.GetChar(gid);
    face.SetStringGID(m_bStringGID);
    return this.graphemeOf(name, style, gid, glyph, codePoint);
  }

  /** A character as it is shown: in another font where the current one lacks it. */
  private shownGlyph(codePoint: number, needsRaster = false): CachedGlyph | null {
    const { Font, CodePoint } = this.GetFontBySymbol(codePoint);
    return Font?.GetChar(CodePoint, needsRaster) ?? null;
  }

  /**
   * With addsBearing, the horizontal offset counts from the glyph's origin instead of the box's
   * left edge: dist_l 1 and fMinX 2 give 3 pixels, otherwise 1.
   */
  private measureInk(codePoint: number, addsBearing: boolean): MeasuredInk {
    const glyph = this.shownGlyph(codePoint, true);
    if (!glyph) return { Width: 0, Height: 0, Ascent: 0, WidthG: 0, rasterOffsetX: 0, rasterOffsetY: 0 };
    const { fMinX, fMaxX, fMinY, fMaxY, rasterDistances } = glyph.oBBox;
    return {
      Width: glyph.fAdvanceX * mmPerPoint,
      Ascent: fMaxY * mmPerPoint,
      Height: (fMaxY - fMinY) * mmPerPoint,
      WidthG: (fMaxX - fMinX) * mmPerPoint,
      rasterOffsetX: rasterDistances ? (rasterDistances.dist_l + (addsBearing ? fMinX : 0)) * mmPerPoint : 0,
      rasterOffsetY: rasterDistances ? rasterDistances.dist_t * mmPerPoint : 0,
    };
  }

  MeasureCode(codePoint: number): MeasuredChar {
    const glyph = this.shownGlyph(codePoint);
    if (!glyph) return { Width: 0, Height: 0, Ascent: 0 };
    const { fMinY, fMaxY } = glyph.oBBox;
    return {
      Width: glyph.fAdvanceX * mmPerPoint,
      Height: (fMaxY - fMinY) * mmPerPoint,
      Ascent: fMaxY * mmPerPoint,
    };
  }

  Measure2Code(codePoint: number): MeasuredInk {
    return this.measureInk(codePoint, true);
  }

  /** Measures the first character of a text. */
  Measure2(text: string): MeasuredInk {
    return this.measureInk(text.charCodeAt(0), false);
  }

  /** Measures the first character of a text. */
  Measure(text: string): MeasuredChar {
    // Reads a surrogate pair as one character; an empty text is measured as code point 0.
    return this.MeasureCode(text.codePointAt(0) ?? 0);
  }

  /**
   * Scales by the size asked for: 1024 units of 2048 per em at 12 points are 6 points, about 2.12
   * mm. Without a known em the result is 0.
   */
  private inMillimetres(fontUnits: number): number {
    const { m_lUnits_Per_Em } = this.m_oManager;
    return m_lUnits_Per_Em ? ((fontUnits * this.m_oLastFont.SetUpSize) / m_lUnits_Per_Em) * mmPerPoint : 0;
  }

  /** The height of a line, its gap included. */
  GetHeight(): number {
    return this.inMillimetres(this.m_oManager.m_lLineHeight);
  }

  GetAscender(): number {
    return this.inMillimetres(this.m_oManager.m_lAscender);
  }

  /** 0 or negative. */
  GetDescender(): number {
    return this.inMillimetres(this.m_oManager.m_lDescender);
  }
}
