import { heap, ListId, ListView, native, resultAt } from './engine.ts';
import type { FontFace } from './FontFace.ts';
import { HB_DIRECTION } from './scripts.ts';

/** The constants of the MATH table in their order there. */
const constants = [
  'scriptPercentScaleDown',
  'scriptScriptPercentScaleDown',
  'delimitedSubFormulaMinHeight',
  'displayOperatorMinHeight',
  'mathLeading',
  'axisHeight',
  'accentBaseHeight',
  'flattenedAccentBaseHeight',
  'subscriptShiftDown',
  'subscriptTopMax',
  'subscriptBaselineDropMin',
  'superscriptShiftUp',
  'superscriptShiftUpCramped',
  'superscriptBottomMin',
  'superscriptBaselineDropMax',
  'subSuperscriptGapMin',
  'superscriptBottomMaxWithSubscript',
  'spaceAfterScript',
  'upperLimitGapMin',
  'upperLimitBaselineRiseMin',
  'lowerLimitGapMin',
  'lowerLimitBaselineDropMin',
  'stackTopShiftUp',
  'stackTopDisplayStyleShiftUp',
  'stackBottomShiftDown',
  'stackBottomDisplayStyleShiftDown',
  'stackGapMin',
  'stackDisplayStyleGapMin',
  'stretchStackTopShiftUp',
  'stretchStackBottomShiftDown',
  'stretchStackGapAboveMin',
  'stretchStackGapBelowMin',
  'fractionNumeratorShiftUp',
  'fractionNumeratorDisplayStyleShiftUp',
  'fractionDenominatorShiftDown',
  'fractionDenominatorDisplayStyleShiftDown',
  'fractionNumeratorGapMin',
  'fractionNumDisplayStyleGapMin',
  'fractionRuleThickness',
  'fractionDenominatorGapMin',
  'fractionDenomDisplayStyleGapMin',
  'skewedFractionHorizontalGap',
  'skewedFractionVerticalGap',
  'overbarVerticalGap',
  'overbarRuleThickness',
  'overbarExtraAscender',
  'underbarVerticalGap',
  'underbarRuleThickness',
  'underbarExtraDescender',
  'radicalVerticalGap',
  'radicalDisplayStyleVerticalGap',
  'radicalRuleThickness',
  'radicalExtraAscender',
  'radicalKernBeforeDegree',
  'radicalKernAfterDegree',
  'radicalDegreeBottomRaisePercent',
] as const;

/** Lengths in units of the font; the names that end in "Percent" or hold "PercentScale" are percentages. */
export type MathConstants = { readonly [Name in (typeof constants)[number]]: number };

/** The corners of a glyph at which a script can sit closer. */
export const MathCorner = { TopRight: 0, TopLeft: 1, BottomRight: 2, BottomLeft: 3 } as const;

export interface MathGlyphInfo {
  italicsCorrection: number;
  /** Where an accent is centred above the glyph. */
  topAccent: number;
  isExtendedShape: boolean;
}

/** A larger form of a glyph and its length in the direction of growth. */
export interface MathVariant {
  glyph: number;
  size: number;
}

export interface MathPart {
  glyph: number;
  size: number;
  startConnector: number;
  endConnector: number;
  /** The part may be left out or repeated. */
  isExtender: boolean;
}

/** How a glyph of any size is put together, from the bottom up or from left to right. */
export interface MathAssembly {
  parts: MathPart[];
  italicsCorrection: number;
  /** By how much neighbouring parts overlap at least. */
  minOverlap: number;
}

const glyphs = new ListView(ListId.Glyphs, Uint32Array);
const flags = new ListView(ListId.Clusters, Uint32Array);
const sizes = new ListView(ListId.AdvancesX, Int32Array);
const starts = new ListView(ListId.OffsetsX, Int32Array);
const ends = new ListView(ListId.OffsetsY, Int32Array);

const growing = (isVertical: boolean) => (isVertical ? HB_DIRECTION.HB_DIRECTION_TTB : HB_DIRECTION.HB_DIRECTION_LTR);

/** What a mathematics font says about setting formulas. All lengths in units of the font. */
export class MathTable {
  readonly constants: MathConstants;

  private constructor(private readonly face: FontFace) {
    const place = face.use();
    this.constants = Object.fromEntries(
      constants.map((name, index) => [name, native.math_constant(place, index)]),
    ) as MathConstants;
  }

  /** The face's table, or null when it has none. */
  static of(face: FontFace): MathTable | null {
    const place = face.use();
    return place && native.math_has(place) ? new MathTable(face) : null;
  }

  getGlyphInfo(glyph: number): MathGlyphInfo {
    const place = this.face.use();
    if (!place) return { italicsCorrection: 0, topAccent: 0, isExtendedShape: false };
    native.math_glyph(place, glyph);
    const { ints } = heap;
    return {
      italicsCorrection: ints[resultAt]!,
      topAccent: ints[resultAt + 1]!,
      isExtendedShape: ints[resultAt + 2] !== 0,
    };
  }

  /** By how much a script at a height above the baseline moves at one of the glyph's corners. */
  getKerning(glyph: number, corner: number, height: number): number {
    const place = this.face.use();
    return place && native.math_kerning(place, glyph, corner, height);
  }

  /** The larger forms of a glyph, smallest first. */
  getVariants(glyph: number, isVertical: boolean): MathVariant[] {
    const place = this.face.use();
    const length = place && native.math_variants(place, glyph, growing(isVertical));
    return Array.from({ length }, (_, index) => ({ glyph: glyphs.get()[index]!, size: sizes.get()[index]! }));
  }

  /** The parts of a glyph that can grow to any size, or null. */
  getAssembly(glyph: number, isVertical: boolean): MathAssembly | null {
    const place = this.face.use();
    const length = place && native.math_assembly(place, glyph, growing(isVertical));
    if (!length) return null;
    return {
      parts: Array.from({ length }, (_, index) => ({
        glyph: glyphs.get()[index]!,
        size: sizes.get()[index]!,
        startConnector: starts.get()[index]!,
        endConnector: ends.get()[index]!,
        isExtender: flags.get()[index] !== 0,
      })),
      italicsCorrection: heap.ints[resultAt]!,
      minOverlap: heap.ints[resultAt + 1]!,
    };
  }
}
