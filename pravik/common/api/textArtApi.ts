/*
 * Draws small SVG pictures of letter looks and of text warps and returns them as data addresses
 * that an image element can show. The colours of a look or the outline of a warp become SVG
 * markup, and pictureOf puts the same square frame round both kinds. The pictures are drawn again
 * at each call, in the order of the list they come from, so a place in the answer is also a place
 * in that list.
 */
import { methodsOf } from '../base/methods.ts';
import { kwe_CFillGrad, kwe_CFillSolid, type kwe_CShapeFill } from '../format/interface/fills.ts';
import { CorrectUniColor, type kwe_CColor } from '../format/interface/kwe_CColor.ts';
import { textArtStyles } from '../format/presets/textArtStyles.ts';
import { outlineOf } from '../shapes/geometry/outlineOf.ts';
import { CreatePrstTxWarpGeometry } from '../shapes/geometry/presets.ts';
import type { EditorApiBase } from './EditorApiBase.ts';

/** The picture of a text warp, and its name. */
export interface TextArtTransform {
  Image: string;
  Type: string;
}

const size = 50;
const margin = 8;
const sample = 'A';

/** Warps in the order in which they are offered: the plain text first, then lines that bend, then shapes. */
const warps = [
  'textNoShape',
  'textArchUp',
  'textArchDown',
  'textCircle',
  'textButton',
  'textArchUpPour',
  'textArchDownPour',
  'textCirclePour',
  'textButtonPour',
  'textPlain',
  'textStop',
  'textTriangle',
  'textTriangleInverted',
  'textChevron',
  'textChevronInverted',
  'textRingInside',
  'textRingOutside',
  'textCurveUp',
  'textCurveDown',
  'textCanUp',
  'textCanDown',
  'textWave1',
  'textWave2',
  'textDoubleWave1',
  'textWave4',
  'textInflate',
  'textDeflate',
  'textInflateBottom',
  'textDeflateBottom',
  'textInflateTop',
  'textDeflateTop',
  'textDeflateInflate',
  'textDeflateInflateDeflate',
  'textFadeRight',
  'textFadeLeft',
  'textFadeUp',
  'textFadeDown',
  'textSlantUp',
  'textSlantDown',
  'textCascadeUp',
  'textCascadeDown',
];

/**
 * The escaping is needed: a bare # as in url(#g) or in a hex colour would end the data address and
 * begin a fragment.
 */
const pictureOf = (content: string): string =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}" viewBox="0 0 ${size} ${size}">${content}</svg>`,
  )}`;

/**
 * A colour that is missing or resolves to no RGBA comes out black, rgb(0,0,0).
 */
function css(color: kwe_CColor | null | undefined): string {
  const { R = 0, G = 0, B = 0 } = CorrectUniColor(color, null)?.RGBA ?? {};
  return `rgb(${R},${G},${B})`;
}

/**
 * The definition has to stand in the same picture as the paint that refers to it. The id g can be
 * the same everywhere, since each picture is an SVG document of its own. A fill that is neither
 * solid nor a gradient gives none, which leaves the inside of the letter empty.
 */
function paintOf({ fill }: kwe_CShapeFill): [paint: string, definition: string] {
  if (fill instanceof kwe_CFillSolid) return [css(fill.color), ''];
  if (!(fill instanceof kwe_CFillGrad)) return ['none', ''];
  // The offset is the place in the list: two colours get 0 and 1, the top and the bottom of the
  // letter.
  const stops = fill.Colors?.map((color, at) => `<stop offset="${at}" stop-color="${css(color)}"/>`).join('');
  return ['url(#g)', `<linearGradient id="g" x2="0" y2="1">${stops}</linearGradient>`];
}

/** What panels and menus offer for letters. */
export const textArtApi = methodsOf<EditorApiBase>()({
  /** Pictures of the looks; the place of one is its number. */
  kwe_getTextArtPreviews(): string[] {
    return textArtStyles().map(({ Fill, Line }) => {
      const [paint, definition] = paintOf(Fill!);
      const line = Line?.color ? css(Line.color) : 'none';
      // With size 50 and margin 8 the letter is centred at x 25, stands on a baseline at y 40 and
      // is 42 high in font size.
      const place = `x="${size / 2}" y="${size - margin - 2}" text-anchor="middle" font-size="${size - margin}"`;
      return pictureOf(
        `${definition}<text ${place} font-family="sans-serif" font-weight="bold" fill="${paint}" stroke="${line}">${sample}</text>`,
      );
    });
  },

  /** The lines along which letters can run. */
  kwe_getPropertyEditorTextArts(): TextArtTransform[] {
    return warps.map((Type) => {
      const inner = size - 2 * margin;
      const outline = outlineOf(CreatePrstTxWarpGeometry(Type), inner, inner);
      // Two level lines at a third and two thirds of 34, about 11.3 and 22.7. They are drawn where
      // outlineOf gives an empty path, which would otherwise leave the picture blank.
      const plain = `M0 ${inner / 3}H${inner}M0 ${(2 * inner) / 3}H${inner}`;
      return {
        Image: pictureOf(
          `<path transform="translate(${margin} ${margin})" d="${outline || plain}" fill="none" stroke="#5b7089" stroke-width="2"/>`,
        ),
        Type,
      };
    });
  },
});
