import type { CGlyphBitmap } from './CGlyphBitmap.ts';

export const EGlyphState = {
  glyphstateNormal: 0,
  /** The face has no such glyph. */
  glyphstateMiss: 1,
} as const;

/** Blank columns and rows around the ink of a raster. */
export interface RasterDistances {
  dist_l: number;
  dist_t: number;
  dist_r: number;
  dist_b: number;
}

/** The box of a glyph in pixels, y upwards. */
export interface GlyphBox {
  fMinX: number;
  fMaxX: number;
  fMinY: number;
  fMaxY: number;
  rasterDistances: RasterDistances | null;
}

/** One glyph of a face at its size, as the face keeps it. */
export interface CachedGlyph {
  eState: number;
  fAdvanceX: number;
  oMetrics: { fWidth: number; fHeight: number } | null;
  bBitmap: boolean;
  oBitmap: CGlyphBitmap | null;
  oBBox: GlyphBox;
}

/** One glyph of a string: where it stands and what it looks like. */
export class CGlyph {
  lUnicode = 0;
  eState: number = EGlyphState.glyphstateNormal;
  fX = 0;
  fY = 0;
  fLeft = 0;
  fTop = 0;
  fRight = 0;
  fBottom = 0;
  oMetrics: CachedGlyph['oMetrics'] = null;
  bBitmap = false;
  oBitmap: CGlyphBitmap | null = null;

  Clear(): void {
    this.eState = EGlyphState.glyphstateNormal;
    this.bBitmap = false;
    this.oBitmap = null;
    this.oMetrics = null;
  }
}

export class CGlyphRect {
  fX = 0;
  fY = 0;
  fWidth = 0;
  fHeight = 0;
}

/** The glyphs that a font manager loaded last, with the matrix that places them. It is used again for every text. */
export class CGlyphString {
  m_pGlyphsBuffer: CGlyph[] = [new CGlyph()];
  m_nGlyphsCount = 0;
  m_nGlyphIndex = 0;
  m_fX = 0;
  m_fY = 0;
  m_fTransX = 0;
  m_fTransY = 0;
  /** A point (x, y) goes to (a·x + c·y + e, b·x + d·y + f). */
  m_arrCTM: [a: number, b: number, c: number, d: number, e: number, f: number] = [1, 0, 0, 1, 0, 0];
  m_fEndX = 0;
  m_fEndY = 0;

  ResetCTM(): void {
    this.m_arrCTM = [1, 0, 0, 1, 0, 0];
  }

  SetTrans(x: number, y: number): void {
    this.m_fTransX = x;
    this.m_fTransY = y;
  }

  GetLength(): number {
    return this.m_nGlyphsCount;
  }

  GetAt(index: number): CGlyph | null {
    return index >= 0 && index < this.m_nGlyphsCount ? this.m_pGlyphsBuffer[index]! : null;
  }

  GetFirstGlyph(): CGlyph {
    return this.m_pGlyphsBuffer[0]!;
  }

  /** The next glyph to draw; null behind the last. */
  GetNext(): CGlyph | null {
    return this.GetAt(this.m_nGlyphIndex++);
  }

  /** Starts a string of that many glyphs at a position. */
  SetString(codes: readonly number[], x: number, y: number): void {
    this.m_fX = x + this.m_fTransX;
    this.m_fY = y + this.m_fTransY;
    this.m_nGlyphIndex = 0;
    this.m_nGlyphsCount = codes.length;
    while (this.m_pGlyphsBuffer.length < codes.length) this.m_pGlyphsBuffer.push(new CGlyph());
    codes.forEach((code, index) => {
      const glyph = this.m_pGlyphsBuffer[index]!;
      glyph.Clear();
      glyph.lUnicode = code;
    });
  }

  /** Starts a string of one glyph. */
  SetChar(code: number, x: number, y: number): void {
    this.m_fX = x + this.m_fTransX;
    this.m_fY = y + this.m_fTransY;
    this.m_nGlyphIndex = 0;
    this.m_nGlyphsCount = 1;
    const glyph = this.m_pGlyphsBuffer[0]!;
    glyph.Clear();
    glyph.lUnicode = code;
  }

  /** The box of a glyph where it stands, y downwards. */
  GetBBox(index: number): { fLeft: number; fTop: number; fRight: number; fBottom: number } {
    const { fX, fY, fLeft, fTop, fRight, fBottom } = this.m_pGlyphsBuffer[index]!;
    const x = this.m_fX + fX;
    const y = this.m_fY + fY;
    return { fLeft: x + fLeft, fTop: y + fTop, fRight: x + fRight, fBottom: y + fBottom };
  }
}
