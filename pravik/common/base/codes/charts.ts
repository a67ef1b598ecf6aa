// The settings of charts. The numbers travel in files and change logs: append, never renumber.

/** Where a chart's legend stands. */
export const c_oKweChartLegendShowSettings = {
  none: 0,
  left: 1,
  top: 2,
  right: 3,
  bottom: 4,
  leftOverlay: 5,
  rightOverlay: 6,
  layout: 7,
  topRight: 8,
} as const;

/** Where the labels of an axis stand. */
export const c_oKweTickLabelsPos = {
  TICK_LABEL_POSITION_HIGH: 0,
  TICK_LABEL_POSITION_LOW: 1,
  TICK_LABEL_POSITION_NEXT_TO: 2,
  TICK_LABEL_POSITION_NONE: 3,
} as const;

/** Which lines an axis has across the plot: at its marks, between them, or both. */
export const c_oKweGridLinesSettings = { none: 0, major: 1, minor: 2, majorMinor: 3 } as const;

/** On which side of an axis its marks stand. */
export const c_oKweTickMark = { TICK_MARK_CROSS: 0, TICK_MARK_IN: 1, TICK_MARK_NONE: 2, TICK_MARK_OUT: 3 } as const;

/** Whether the values of an axis fall or rise along it. */
export const ORIENTATION_MAX_MIN = 0;
export const ORIENTATION_MIN_MAX = 1;

/** Where a label stands beside its point. */
export const c_oKweChartDataLabelsPos = {
  bestFit: 0,
  b: 1,
  ctr: 2,
  inBase: 3,
  inEnd: 4,
  l: 5,
  outEnd: 6,
  r: 7,
  t: 8,
  none: 9,
} as const;

/** What the numbers along an axis are counted in. */
export const c_oKweValAxUnits = {
  HUNDREDS: 0,
  THOUSANDS: 1,
  TEN_THOUSANDS: 2,
  HUNDRED_THOUSANDS: 3,
  MILLIONS: 4,
  TEN_MILLIONS: 5,
  HUNDRED_MILLIONS: 6,
  BILLIONS: 7,
  TRILLIONS: 8,
  CUSTOM: 9,
  none: 10,
} as const;
