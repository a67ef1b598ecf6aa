import { numbered } from './binary/numbered.ts';

// The numbers of cell formatting in files and change logs. A number once used keeps its meaning for good: append, never
// renumber.

/** Which theme font the name of a cell font follows. */
export const EFontScheme = { fontschemeNone: 0, fontschemeMinor: 1, fontschemeMajor: 2 } as const;

export const EUnderline = {
  underlineDouble: 0,
  underlineDoubleAccounting: 1,
  underlineNone: 2,
  underlineSingle: 3,
  underlineSingleAccounting: 4,
} as const;

export const c_oKwePatternType = numbered(
  'None',
  'Solid',
  'MediumGray',
  'DarkGray',
  'LightGray',
  'DarkHorizontal',
  'DarkVertical',
  'DarkDown',
  'DarkUp',
  'DarkGrid',
  'DarkTrellis',
  'LightHorizontal',
  'LightVertical',
  'LightDown',
  'LightUp',
  'LightGrid',
  'LightTrellis',
  'Gray125',
  'Gray0625',
);

export const c_oKweBorderStyles = numbered(
  'None',
  'Thin',
  'Medium',
  'Dashed',
  'Dotted',
  'Thick',
  'Double',
  'Hair',
  'MediumDashed',
  'DashDot',
  'MediumDashDot',
  'DashDotDot',
  'MediumDashDotDot',
  'SlantDashDot',
);

export const c_oKweVAlign = numbered('Bottom', 'Center', 'Dist', 'Just', 'Top');

/**
 * How the horizontal alignment of a cell is stored. A reader takes `CenterContinuous` for centred, like `Center`;
 * `AcrossSelection` is the one that is centred over the empty cells beside it.
 */
export const HorizontalAlignmentCode = numbered(
  'Center',
  'CenterContinuous',
  'Distributed',
  'Fill',
  'General',
  'Justify',
  'Left',
  'Right',
  'AcrossSelection',
);

/** The turn of a text whose letters stand below each other, where others have degrees. */
export const stackedLetters = 255;

/** The reading order of a cell whose text somebody has turned round. */
export const rightToLeftOrder = 2;
