import { c_oKweError } from '#pravik/common/base/codes/editorNotices.ts';
import { texts } from './Locale.ts';

const t = texts('Common.Utils.ChartRefusals', {
  errorCombination: 'A chart of two kinds needs at least two series.',
  errorStock:
    'A stock chart needs four series in this order: the opening, the highest, the lowest and the closing prices.',
  errorManySeries: 'A chart can have 255 series at most. Select fewer cells.',
  errorManyPoints: 'A series can have 32,000 points at most. Select fewer cells.',
  errorCells: 'These are no cells. Write something like =A1:A5.',
  errorSheet: 'There is no sheet of that name.',
  errorLine: 'Choose cells of a single row or column.',
  errorNoValues: 'A series needs values.',
});
const { DataRangeError, ErrorInFormula, InvalidReference, NoSingleRowCol, NoValues } = c_oKweError.ID;
const { ComboSeriesError, MaxDataPointsError, MaxDataSeriesError, StockChartError } = c_oKweError.ID;

const refusals: Readonly<Record<number, keyof typeof t>> = {
  [ComboSeriesError]: 'errorCombination',
  [StockChartError]: 'errorStock',
  [MaxDataSeriesError]: 'errorManySeries',
  [MaxDataPointsError]: 'errorManyPoints',
  [InvalidReference]: 'errorSheet',
  [NoSingleRowCol]: 'errorLine',
  [NoValues]: 'errorNoValues',
};

/** Why a chart can't be made or changed, by the number of the error; nothing for errors of other things. */
export function chartRefusal(error: number): string | undefined {
  const key = refusals[error];
  return key && t[key];
}

/** What is wrong with a text for a part of a series. */
export const seriesTextRefusal = (error: number): string =>
  error === DataRangeError || error === ErrorInFormula ? t.errorCells : (chartRefusal(error) ?? t.errorCells);
