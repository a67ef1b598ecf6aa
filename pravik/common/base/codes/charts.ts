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

/** On which side of an axis its marks stand. */
export const c_oKweTickMark = { TICK_MARK_CROSS: 0, TICK_MARK_IN: 1, TICK_MARK_NONE: 2, TICK_MARK_OUT: 3 } as const;

/** Whether the values of an axis fall or rise along it. */
export const ORIENTATION_MAX_MIN = 0;
export const ORIENTATION_MIN_MAX = 1;
