/*
 * Holds the choices for the layout of a page: margins, sizes, orientations and numbers of columns.
 * Translated captions are wrapped in functions, so their texts are read when somebody asks and not
 * when the module loads; the names of paper sizes are plain strings.
 */
import { texts } from '../../../../../common/main/lib/util/Locale.ts';

const t = texts('DE.Views.PageLayout', {
  textMarginsNormal: 'Normal',
  textMarginsNarrow: 'Narrow',
  textMarginsModerate: 'Moderate',
  textMarginsWide: 'Wide',
  textPortrait: 'Portrait',
  textLandscape: 'Landscape',
  textColumnsOne: 'One',
  textColumnsTwo: 'Two',
  textColumnsThree: 'Three',
});

/**
 * The order matters, as the numbers carry no names in the data: Normal has 30 on the left and 15
 * on the right.
 */
type Sides = readonly [left: number, top: number, right: number, bottom: number];

/** Margins to choose from, in millimetres. */
export const pageMargins: readonly { caption(): string; sides: Sides }[] = [
  { caption: () => t.textMarginsNormal, sides: [30, 20, 15, 20] },
  { caption: () => t.textMarginsNarrow, sides: [12.7, 12.7, 12.7, 12.7] },
  { caption: () => t.textMarginsModerate, sides: [19.1, 25.4, 19.1, 25.4] },
  { caption: () => t.textMarginsWide, sides: [50.8, 25.4, 50.8, 25.4] },
];

/** Upright pages, in millimetres. */
export const pageSizes: readonly { caption: string; size: readonly [number, number] }[] = [
  { caption: 'A4', size: [210, 297] },
  { caption: 'A5', size: [148, 210] },
  { caption: 'A3', size: [297, 420] },
  { caption: 'B5', size: [176, 250] },
  { caption: 'US Letter', size: [215.9, 279.4] },
  { caption: 'US Legal', size: [215.9, 355.6] },
];

/**
 * Builds a new array at each call, so callers do not share one.
 */
export const orientations = (): string[] => [t.textPortrait, t.textLandscape];
export const columnCounts = (): string[] => [t.textColumnsOne, t.textColumnsTwo, t.textColumnsThree];
