import { type FontFace, type MathConstants, MathTable } from '#fontengine/index.ts';
import { g_oTextMeasurer } from '../../../common/base/globals.ts';
import { g_dKoef_pt_to_mm } from '../../../common/base/units.ts';
import { DrawGrapheme } from '../../../common/fonts/graphemes.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';

// The mathematics font: its constants, and its glyphs in the sizes that they can grow to. Lengths here are parts of the
// font size; those of a size in points are millimetres.

export const mathFontName = 'Cambria Math';

/** The size in points at which glyphs are measured. */
const measuringSize = 100;
/** Stands for the parts of a glyph behind the first: they are no characters of their own. */
const noCharacter = 0x200b;

/** For a face that says nothing of formulas. */
const usualConstants: Partial<MathConstants> = {
  axisHeight: 0.25,
  superscriptShiftUp: 0.36,
  superscriptBottomMin: 0.12,
  superscriptBaselineDropMax: 0.23,
  subscriptShiftDown: 0.21,
  subscriptTopMax: 0.37,
  subscriptBaselineDropMin: 0.16,
  subSuperscriptGapMin: 0.15,
  superscriptBottomMaxWithSubscript: 0.38,
  spaceAfterScript: 0.04,
  radicalVerticalGap: 0.085,
  radicalDisplayStyleVerticalGap: 0.17,
  radicalRuleThickness: 0.068,
  radicalExtraAscender: 0.078,
  radicalKernBeforeDegree: 0.065,
  radicalKernAfterDegree: -0.335,
  overbarVerticalGap: 0.175,
  overbarRuleThickness: 0.068,
  displayOperatorMinHeight: 1.3,
};

interface GlyphBox {
  advance: number;
  left: number;
  right: number;
  bottom: number;
  top: number;
}

/** A sign, put together from one glyph or several. */
export interface GrownGlyph extends GlyphBox {
  /** The glyphs, each at an offset to the right and upwards. */
  readonly parts: readonly { readonly glyph: number; readonly x: number; readonly y: number }[];
  readonly code: number;
}

class MathFont {
  private readonly table: MathTable | null;
  private readonly face: FontFace;
  private readonly boxes = new Map<number, GlyphBox>();

  constructor(face: FontFace) {
    this.face = face;
    this.table = MathTable.of(face);
  }

  constant(name: keyof MathConstants): number {
    return this.table ? this.table.constants[name] / this.unitsPerEm : (usualConstants[name] ?? 0);
  }

  private get unitsPerEm(): number {
    return this.face.info.units_per_EM || 1000;
  }

  box(glyph: number): GlyphBox {
    let box = this.boxes.get(glyph);
    if (!box) {
      const font = g_oTextMeasurer.m_oManager.m_pFont!;
      const { m_bStringGID } = font;
      font.SetStringGID(true);
      const { fAdvanceX, oBBox } = font.GetChar(glyph);
      font.SetStringGID(m_bStringGID);
      box = {
        advance: fAdvanceX / measuringSize,
        left: oBBox.fMinX / measuringSize,
        right: oBBox.fMaxX / measuringSize,
        bottom: oBBox.fMinY / measuringSize,
        top: oBBox.fMaxY / measuringSize,
      };
      this.boxes.set(glyph, box);
    }
    return box;
  }

  /** By how much a slanted letter leans over what follows it. */
  lean(code: number): number {
    return this.table ? this.table.getGlyphInfo(this.face.getGlyph(code)).italicsCorrection / this.unitsPerEm : 0;
  }

  /** The same for a sign that has grown. */
  leanOf({ parts: [first] }: GrownGlyph): number {
    return this.table && first ? this.table.getGlyphInfo(first.glyph).italicsCorrection / this.unitsPerEm : 0;
  }

  /** The smallest form of a character that is at least so long, or as long as the font can make it. */
  grow(code: number, isVertical: boolean, length: number): GrownGlyph {
    const first = this.face.getGlyph(code);
    const variants = this.table?.getVariants(first, isVertical) ?? [];
    const enough = variants.find(({ size }) => size / this.unitsPerEm >= length);
    if (enough || !this.table) return this.single(enough?.glyph ?? first, code);
    return this.assemble(first, code, isVertical, length) ?? this.single(variants.at(-1)?.glyph ?? first, code);
  }

  /** A character as the font writes it in a line of text. */
  plain(code: number): GrownGlyph {
    return this.single(this.face.getGlyph(code), code);
  }

  private single(glyph: number, code: number): GrownGlyph {
    return { ...this.box(glyph), code, parts: [{ glyph, x: 0, y: 0 }] };
  }

  /** Repeats the middle parts until they are long enough, then lets neighbours overlap by as much as is left. */
  private assemble(first: number, code: number, isVertical: boolean, length: number): GrownGlyph | null {
    const assembly = this.table!.getAssembly(first, isVertical);
    if (!assembly) return null;
    const em = this.unitsPerEm;
    const wanted = length * em;
    const fixed = assembly.parts.filter(({ isExtender }) => !isExtender);
    const growing = assembly.parts.filter(({ isExtender }) => isExtender);
    const sum = (parts: typeof fixed): number => parts.reduce((total, { size }) => total + size, 0);
    const gain = sum(growing) - growing.length * assembly.minOverlap;
    const least = sum(fixed) - (fixed.length - 1) * assembly.minOverlap;
    const repeats = gain > 0 ? Math.max(0, Math.min(Math.ceil((wanted - least) / gain), 1000)) : 0;
    const parts = assembly.parts.flatMap((part) =>
      part.isExtender ? Array.from({ length: repeats }, () => part) : part,
    );
    const joints = parts.length - 1;
    const surplus = joints > 0 ? Math.max(0, sum(parts) - joints * assembly.minOverlap - wanted) / joints : 0;
    let at = 0;
    const placed: { glyph: number; x: number; y: number }[] = [];
    const whole = { advance: 0, left: Infinity, right: -Infinity, bottom: Infinity, top: -Infinity };
    parts.forEach((part, index) => {
      const before = parts[index - 1];
      if (before) {
        const most = Math.max(assembly.minOverlap, Math.min(before.endConnector, part.startConnector));
        at += (before.size - Math.min(assembly.minOverlap + surplus, most)) / em;
      }
      const box = this.box(part.glyph);
      const [x, y] = isVertical ? [0, at - box.bottom] : [at - box.left, 0];
      placed.push({ glyph: part.glyph, x, y });
      whole.left = Math.min(whole.left, box.left + x);
      whole.right = Math.max(whole.right, box.right + x);
      whole.bottom = Math.min(whole.bottom, box.bottom + y);
      whole.top = Math.max(whole.top, box.top + y);
      whole.advance = Math.max(whole.advance, box.advance + x);
    });
    return { ...whole, code, parts: placed };
  }
}

const fonts = new WeakMap<FontFace, MathFont>();

/** The font as it is loaded now; it is the measurer's font from then on. */
export function getMathFont(): MathFont | null {
  g_oTextMeasurer.SetFontInternal(mathFontName, measuringSize, 0);
  const face = g_oTextMeasurer.m_oManager.m_pFont?.m_pFace;
  if (!face) return null;
  let font = fonts.get(face);
  if (!font) fonts.set(face, (font = new MathFont(face)));
  return font;
}

/** A length that the font gives for a size in points. */
export const getMathConstant = (name: keyof MathConstants, fontSize: number): number =>
  (getMathFont()?.constant(name) ?? 0) * fontSize * g_dKoef_pt_to_mm;

export const getLean = (code: number, fontSize: number): number =>
  (getMathFont()?.lean(code) ?? 0) * fontSize * g_dKoef_pt_to_mm;

/** The height of a line of the font. */
export function getMathLineHeight(fontSize: number): number {
  g_oTextMeasurer.SetFontInternal(mathFontName, fontSize, 0);
  return g_oTextMeasurer.GetHeight();
}

/** Draws a sign with its origin on the baseline. */
export function drawGrownGlyph(
  { parts, code }: GrownGlyph,
  graphics: CGraphicsBase,
  x: number,
  y: number,
  size: number,
): void {
  const scale = size * g_dKoef_pt_to_mm;
  parts.forEach((part, index) => {
    const character = index === 0 ? code : noCharacter;
    const grapheme = g_oTextMeasurer.GetGraphemeByGid(part.glyph, mathFontName, 0, character);
    DrawGrapheme(grapheme, graphics, x + part.x * scale, y - part.y * scale, size);
  });
}
