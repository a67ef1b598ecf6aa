// How the interface asks to go on with cells.

/** What filling does with cells: the choices of the menu that follows it. */
export const c_oKweFillType = {
  copyCells: 0,
  series: 1,
  formattingOnly: 2,
  withoutFormatting: 3,
  fillDays: 4,
  fillWeekdays: 5,
  fillMonths: 6,
  fillYears: 7,
  linearTrend: 8,
  growthTrend: 9,
} as const;
export type c_oKweFillType = (typeof c_oKweFillType)[keyof typeof c_oKweFillType];

export const c_oKweSeriesInType = { rows: 0, columns: 1 } as const;
export const c_oKweSeriesType = { linear: 0, growth: 1, date: 2, autoFill: 3 } as const;
export const c_oKweDateUnitType = { day: 0, weekday: 1, month: 2, year: 3 } as const;

export type SeriesIn = (typeof c_oKweSeriesInType)[keyof typeof c_oKweSeriesInType];
export type SeriesType = (typeof c_oKweSeriesType)[keyof typeof c_oKweSeriesType];
export type DateUnit = (typeof c_oKweDateUnitType)[keyof typeof c_oKweDateUnitType];
