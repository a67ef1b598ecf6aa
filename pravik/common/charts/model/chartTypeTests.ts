/*
 * Sorts chart kinds into families by fixed sets of codes, one yes-or-no function for each
 * question. The families overlap: a kind can be a line chart, show markers and hold percentages at
 * once. A kind that isn't listed gives false.
 */
import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';

// Questions about the kinds of charts that the interface knows.

const test = (...kinds: readonly number[]): ((kind: number) => boolean) => {
  // The set is built once, when the module loads, and then serves every call.
  const known = new Set(kinds);
  return (kind) => known.has(kind);
};

const linesWithMarkers = [Kind.lineNormalMarker, Kind.lineStackedMarker, Kind.lineStackedPerMarker];
/**
 * The 3D line counts as a line but not among those with markers.
 */
const lines = [Kind.lineNormal, Kind.lineStacked, Kind.lineStackedPer, ...linesWithMarkers, Kind.line3d];

export const isLineChartType = test(...lines);
export const isScatterChartType = test(
  Kind.scatter,
  Kind.scatterLine,
  Kind.scatterLineMarker,
  Kind.scatterMarker,
  Kind.scatterNone,
  Kind.scatterSmooth,
  Kind.scatterSmoothMarker,
);
/** Whether markers are shown. */
export const getIsMarkerByType = test(
  Kind.scatter,
  Kind.scatterLineMarker,
  Kind.scatterMarker,
  Kind.scatterSmoothMarker,
  ...linesWithMarkers,
  Kind.radarMarker,
);
/** Whether lines are drawn. */
export const getIsLineByType = test(
  Kind.scatterSmoothMarker,
  Kind.scatterSmooth,
  Kind.scatterLineMarker,
  Kind.scatterLine,
  ...lines,
  Kind.radar,
  Kind.radarMarker,
);
/**
 * Upright bars only: the kinds of `isHBarType` are kept apart, and no kind is in both.
 */
export const isBarType = test(
  Kind.barNormal,
  Kind.barStacked,
  Kind.barStackedPer,
  Kind.barNormal3d,
  Kind.barStacked3d,
  Kind.barStackedPer3d,
  Kind.barNormal3dPerspective,
);
export const isHBarType = test(
  Kind.hBarNormal,
  Kind.hBarStacked,
  Kind.hBarStackedPer,
  Kind.hBarNormal3d,
  Kind.hBarStacked3d,
  Kind.hBarStackedPer3d,
);
/** Whether the values are drawn as shares of a whole. */
export const isPercentType = test(
  Kind.barStackedPer,
  Kind.barStackedPer3d,
  Kind.hBarStackedPer,
  Kind.hBarStackedPer3d,
  Kind.lineStackedPer,
  Kind.lineStackedPerMarker,
  Kind.areaStackedPer,
);
