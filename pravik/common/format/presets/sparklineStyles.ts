/** A colour of a workbook's theme: 0 and 1 are its lightest and darkest, 4 to 9 its accents. */
export interface SparklineColor {
  readonly theme: number;
  readonly tint: number;
}

/** The colours of series, negative, markers, first, last, high and low points. */
type SparklineStyle = readonly SparklineColor[];

const darkest = 1;
const accents = [4, 5, 6, 7, 8, 9];
const color = (theme: number, tint = 0): SparklineColor => ({ theme, tint });
const nextAccent = (accent: number, step = 1): number => accents[(accents.indexOf(accent) + step) % accents.length]!;

/** A row of the gallery in one tone of each accent. The points stand out from the series by another tone. */
const row = (series: number, points: number, extremes: number): SparklineStyle[] =>
  accents.map((accent) => [
    color(accent, series),
    color(nextAccent(accent)),
    color(accent, series),
    color(accent, points),
    color(accent, points),
    color(accent, extremes),
    color(accent, extremes),
  ]);

/** The looks of sparklines that are offered: four tones of each accent, accents on dark lines, and several accents. */
export const aSparklinesStyles: readonly SparklineStyle[] = [
  ...row(-0.5, 0.4, 0),
  ...row(-0.25, 0.4, -0.5),
  ...row(0, -0.25, -0.5),
  ...row(0.4, -0.25, 0),
  ...accents.map((accent) => [color(darkest, 0.35), ...new Array<SparklineColor>(6).fill(color(accent))]),
  ...accents.map((accent) => [0, 1, 2, 3, 3, 4, 5].map((step) => color(nextAccent(accent, step)))),
];
