/** One inch. */
const usualWidth = 25.4;

/** The widths of new shapes that are not one inch wide, in millimetres. */
export const SHAPE_EXT: Readonly<Record<string, number | undefined>> = {
  textRect: 50.8,
  leftRightArrow: 33.9,
  leftRightArrowCallout: 33.9,
  leftRightUpArrow: 33.9,
  leftRightRibbon: 33.9,
  bracePair: 16.9,
  bracketPair: 16.9,
  leftBrace: 4.2,
  rightBrace: 4.2,
  leftBracket: 2,
  rightBracket: 2,
  can: 16.9,
  upDownArrow: 13.5,
  upArrow: 13.5,
  downArrow: 13.5,
  moon: 12.7,
  ribbon: 33.9,
  ribbon2: 33.9,
  ellipseRibbon: 33.9,
  ellipseRibbon2: 33.9,
  wedgeRectCallout: 33.9,
  wedgeRoundRectCallout: 33.9,
  wedgeEllipseCallout: 33.9,
  cloudCallout: 33.9,
};

/** How many times wider than high new shapes are. */
export const SHAPE_ASPECTS: Readonly<Record<string, number | undefined>> = {
  textRect: 4,
  can: 0.75,
  moon: 0.5,
  leftBracket: 0.08,
  rightBracket: 0.08,
  leftBrace: 0.17,
  rightBrace: 0.17,
  rightArrow: 2,
  leftArrow: 2,
  leftRightArrow: 2.6,
  upArrow: 0.5,
  downArrow: 0.5,
  upDownArrow: 0.4,
  parallelogram: 1.5,
  trapezoid: 1.5,
  homePlate: 2,
  chevron: 1.5,
  triangle: 1.16,
  hexagon: 1.16,
  flowChartProcess: 1.5,
  flowChartAlternateProcess: 1.5,
  flowChartPredefinedProcess: 1.5,
  flowChartInternalStorage: 1.5,
  flowChartDocument: 1.5,
  flowChartMultidocument: 1.5,
  flowChartTerminator: 3,
  flowChartPreparation: 1.5,
  flowChartInputOutput: 1.5,
  flowChartManualInput: 1.5,
  ribbon: 2.7,
  ribbon2: 2.7,
  ellipseRibbon: 2.7,
  ellipseRibbon2: 2.7,
  wave: 1.5,
  doubleWave: 1.5,
  wedgeRectCallout: 1.6,
  wedgeRoundRectCallout: 1.6,
  wedgeEllipseCallout: 1.6,
  cloudCallout: 1.6,
};

/** How large a new shape is when nobody says. */
export function fGetDefaultShapeExtents(preset: string): { x: number; y: number } {
  // Only the table's own keys count: a name such as "constructor" would otherwise find what every
  // object inherits, and the division below would give NaN. Names must match exactly, so
  // "textRectVertical" doesn't get the width of "textRect" but the usual 25.4.
  const width = (Object.hasOwn(SHAPE_EXT, preset) && SHAPE_EXT[preset]) || usualWidth;
  // A name without an entry gets 1, a square; as a zero would become 1 too, the division is never
  // by zero.
  const aspect = (Object.hasOwn(SHAPE_ASPECTS, preset) && SHAPE_ASPECTS[preset]) || 1;
  // The tables are looked up independently, so a name may stand in one alone. "textRect" is in
  // both: 50.8 / 4 gives a height of 12.7. "rightArrow" has only an aspect: 25.4 / 2 is 12.7, too.
  // "leftRightUpArrow" has only a width and becomes 33.9 by 33.9.
  return { x: width, y: width / aspect };
}
