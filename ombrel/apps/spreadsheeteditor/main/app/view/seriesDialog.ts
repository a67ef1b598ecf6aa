/*
 * Asks how a series goes on from the selected cells and has the api fill it. The settings are read
 * once on opening; they fill the form, judge the typed numbers, and are cloned on submit to carry
 * the answers. Which fields show depends on the chosen type and on whether the trend is followed.
 */
import type { kwe_CSeriesSettings } from '#pravik/cell/fill/kwe_CSeriesSettings.ts';
import {
  c_oKweDateUnitType as DateUnit,
  c_oKweSeriesInType as SeriesIn,
  c_oKweSeriesType as SeriesType,
} from '#pravik/common/base/codes/cellFilling.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { FormDialog } from '../../../../common/main/lib/view/FormDialog.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.SeriesDialog', {
  textTitle: 'Series',
  textIn: 'Series in',
  textRows: 'Rows',
  textColumns: 'Columns',
  textType: 'Type',
  textLinear: 'Linear',
  textGrowth: 'Growth',
  textDate: 'Date',
  textAuto: 'As the cells go on',
  textUnit: 'Step by',
  textDay: 'Days',
  textWeekday: 'Weekdays',
  textMonth: 'Months',
  textYear: 'Years',
  textTrend: 'Follow the trend of the cells',
  textStep: 'Step',
  textStop: 'Up to',
  errorNumber: 'Type a number',
});

const { linear, growth, date, autoFill } = SeriesType;

/**
 * Step and stop are texts here because they are typed; the other fields keep the names of the
 * settings, so they can be copied over as they are.
 */
interface Values extends Pick<kwe_CSeriesSettings, 'seriesIn' | 'type' | 'dateUnit' | 'trend'> {
  readonly step: string;
  readonly stop: string;
}

/** Asks how the selected cells go on. */
export function showSeriesDialog(api: Api): void {
  const settings = api.kwe_getSeriesSettings();
  const { seriesIn, type, dateUnit, trend, stepValue } = settings;
  // The same call serves twice: its first item is 0 for a valid text, and its second is the
  // number, or null if there is none.
  const numberOf = (text: string): number | null => settings.checkValidValue(text)[1];
  const check = (text: string): true | string => settings.checkValidValue(text)[0] === 0 || t.errorNumber;
  // Dates ask for a step even if trend is still ticked from before, as that tick is hidden for
  // them. Growth with trend ticked needs none, and autoFill never does.
  const hasStep = (values: Values): boolean => values.type === date || (values.type !== autoFill && !values.trend);
  new FormDialog<Values>(
    t.textTitle,
    {
      seriesIn: {
        label: t.textIn,
        value: seriesIn,
        options: [
          [SeriesIn.columns, t.textColumns],
          [SeriesIn.rows, t.textRows],
        ],
      },
      type: {
        label: t.textType,
        value: type,
        options: [
          [linear, t.textLinear],
          [growth, t.textGrowth],
          [date, t.textDate],
          [autoFill, t.textAuto],
        ],
      },
      dateUnit: {
        label: t.textUnit,
        value: dateUnit,
        options: [
          [DateUnit.day, t.textDay],
          [DateUnit.weekday, t.textWeekday],
          [DateUnit.month, t.textMonth],
          [DateUnit.year, t.textYear],
        ],
        isShown: (values) => values.type === date,
      },
      trend: {
        label: t.textTrend,
        value: trend,
        isShown: (values) => values.type === linear || values.type === growth,
      },
      step: { label: t.textStep, value: api.kwe_writeNumber(stepValue), inputMode: 'decimal', check, isShown: hasStep },
      stop: { label: t.textStop, value: '', inputMode: 'decimal', check, isShown: hasStep },
    },
    ({ step, stop, ...chosen }) => {
      // A step without a number counts as 1, whereas a stop without one is passed on as null.
      const stepValue = numberOf(step) ?? 1;
      // The answers go onto the clone, and stepValue and stopValue come last as numbers. Step and
      // stop were taken out of chosen, so their texts do not end up in the settings.
      api.kwe_fillSeries(Object.assign(settings.clone(), chosen, { stepValue, stopValue: numberOf(stop) }));
    },
  ).show();
}
