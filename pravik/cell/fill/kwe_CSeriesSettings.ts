import {
  c_oKweDateUnitType,
  c_oKweSeriesInType,
  c_oKweSeriesType,
  type DateUnit,
  type SeriesIn,
  type SeriesType,
} from '../../common/base/codes/cellFilling.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { readEntry } from '../../common/textImport/readEntry.ts';

/** How a series goes on. */
export class kwe_CSeriesSettings {
  seriesIn: SeriesIn = c_oKweSeriesInType.columns;
  type: SeriesType = c_oKweSeriesType.linear;
  dateUnit: DateUnit = c_oKweDateUnitType.day;
  /** The values follow the line or curve that fits the present ones best, and take their place too. */
  trend = false;
  stepValue = 1;
  /** The series ends before it passes this value. */
  stopValue: number | null = null;

  clone(): kwe_CSeriesSettings {
    return Object.assign(new kwe_CSeriesSettings(), this);
  }

  /** What somebody typed as the step or the end: an error, and the number where there is one. */
  checkValidValue(val: string): [error: number, value: number | null] {
    if (!val.trim()) return [c_oKweError.ID.No, null];
    const value = readEntry(val, 'number')?.value ?? null;
    return value === null ? [c_oKweError.ID.MustIntegerOrDecimalNumber, null] : [c_oKweError.ID.No, value];
  }
}
