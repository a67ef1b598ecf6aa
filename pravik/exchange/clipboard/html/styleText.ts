/*
 * Turns borders, margins and colours of the document model into CSS text. Border and margin
 * declarations end with a semicolon, so results can be joined as they are. Sizes come in
 * millimetres and leave in points. Nothing is kept between calls.
 */
import { tblwidth_Mm } from '../../../common/base/codes/textFormatting.ts';
import { g_dKoef_mm_to_pt } from '../../../common/base/units.ts';
import type { ClrMap } from '../../../common/format/colors/ClrMap.ts';
import type { CUniFill } from '../../../common/format/fills/CUniFill.ts';
import type { CTheme } from '../../../common/format/theme/CTheme.ts';
import type { CDocumentBorder } from '../../../common/formatting/CDocumentBorder.ts';
import type { CTableMeasurement } from '../../../common/formatting/table/CTableMeasurement.ts';

// The formatting of text as CSS.

type Color = { readonly r: number; readonly g: number; readonly b: number };

/** What colours of a theme come to. */
export interface ThemeColors {
  theme: CTheme | null;
  colorMap: ClrMap | null;
}

/**
 * Already in points, so it skips the conversion that a border's own size goes through.
 */
const usualBorderWidth = 0.5;
/**
 * In millimetres, unlike the width above: it is converted with the other margins, to about 5.39pt.
 */
const usualSideMargin = 1.9;

/**
 * Pads to keep the colour at six digits: 10 gives "0a", not "a". Expects whole numbers from 0 to
 * 255.
 */
const twoDigits = (value: number): string => value.toString(16).padStart(2, '0');

/** A colour, or else that of a fill. */
export function RGBToCSS(color: Color | null | undefined, fill?: CUniFill | null, owner?: ThemeColors): string {
  let { r, g, b } = color ?? { r: 0, g: 0, b: 0 };
  // A given colour wins over the fill; with neither, the result is black, #000000.
  if (!color && fill) {
    fill.check(owner?.theme, owner?.colorMap);
    ({ R: r, G: g, B: b } = fill.getRGBAColor());
  }
  return `#${twoDigits(r)}${twoDigits(g)}${twoDigits(b)}`;
}

export function _BorderToStyle(border: CDocumentBorder, name: string): string {
  if (border.IsNone()) return `${name}:none;`;
  // Only a missing size takes the usual width; a size of 0 stays 0pt.
  const width = border.Size === undefined || border.Size === null ? usualBorderWidth : border.Size * g_dKoef_mm_to_pt;
  return `${name}:${width}pt solid ${RGBToCSS(border.Color ?? { r: 0, g: 0, b: 0 })};`;
}

type Borders = Partial<
  Record<'Left' | 'Top' | 'Right' | 'Bottom' | 'InsideV' | 'InsideH' | 'Between', CDocumentBorder | null>
>;

export function _BordersToStyle(
  borders: Borders,
  isInner = false,
  isBetween = false,
  prefix = '',
  suffix = '',
): string {
  const sides = (['Left', 'Top', 'Right', 'Bottom'] as const).map(
    (side) => [borders[side], `${prefix}border-${side.toLowerCase()}${suffix}`] as const,
  );
  // Prefix and suffix apply to the four sides only; the inner names are fixed.
  const all = [
    ...sides,
    ...(isInner
      ? ([
          [borders.InsideV, 'mso-border-insidev'],
          [borders.InsideH, 'mso-border-insideh'],
        ] as const)
      : []),
    ...(isBetween ? ([[borders.Between, 'mso-border-between']] as const) : []),
  ];
  // A missing border writes nothing, while one that is none writes "none" explicitly.
  return all.map(([border, name]) => (border ? _BorderToStyle(border, name) : '')).join('');
}

type Margins = Partial<Record<'Left' | 'Top' | 'Right' | 'Bottom', CTableMeasurement | null>>;

export function _MarginToStyle(margins: Margins, name: string): string {
  const usual = { Top: 0, Right: usualSideMargin, Bottom: 0, Left: usualSideMargin };
  // The order is that of the CSS shorthand: top, right, bottom, left.
  const values = (['Top', 'Right', 'Bottom', 'Left'] as const).map((side) => {
    const margin = margins[side];
    // A margin in another unit counts as missing, since its number is no length in millimetres.
    return (margin?.Type === tblwidth_Mm ? margin.W : usual[side]) * g_dKoef_mm_to_pt;
  });
  return `${name}:${values.map((value) => `${value}pt`).join(' ')};`;
}
