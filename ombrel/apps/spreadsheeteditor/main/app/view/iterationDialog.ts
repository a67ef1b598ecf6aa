/*
 * Edits the workbook's settings for formulas that use their own results: whether they may, for how
 * many steps, and at what change to stop. The settings object is read once, changed in place when
 * the form is confirmed and handed back to the engine.
 */
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { FormDialog } from '../../../../common/main/lib/view/FormDialog.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.IterationDialog', {
  textTitle: 'Iteration',
  textIterate: 'Let formulas use their own results',
  textSteps: 'Most steps',
  textChange: 'Stop when nothing changes by more than',
  errorSteps: 'Type a whole number from 1 to 32767',
  errorChange: 'Type a number from 0 on, such as 0.001',
});

const mostSteps = 32_767;

interface Values {
  readonly iterate: boolean;
  readonly steps: string;
  readonly change: string;
}

/** Asks how often formulas are worked out that need their own results. */
export function showIterationDialog(api: Api): void {
  const settings = api.kwe_GetCalcSettings();
  if (!settings) return;
  // Text that isn't a number becomes NaN, which fails both checks below, as NaN >= 0 is false.
  const number = (text: string): number => api.kwe_readNumber(text) ?? Number.NaN;
  // Both ends count: 1 and 32767 pass, while 0, 2.5 and 32768 don't.
  const isSteps = (value: number): boolean => Number.isInteger(value) && value >= 1 && value <= mostSteps;
  const isShown = ({ iterate }: Values): boolean => iterate;
  new FormDialog<Values>(
    t.textTitle,
    {
      iterate: { label: t.textIterate, value: settings.kwe_getIterativeCalc() },
      steps: {
        label: t.textSteps,
        value: String(settings.kwe_getMaxIterations()),
        inputMode: 'decimal',
        isShown,
        check: (text) => isSteps(number(text)) || t.errorSteps,
      },
      change: {
        label: t.textChange,
        value: api.kwe_writeNumber(settings.kwe_getMaxChange()),
        inputMode: 'decimal',
        isShown,
        check: (text) => number(text) >= 0 || t.errorChange,
      },
    },
    ({ iterate, steps, change }, isChanged) => {
      if (!isChanged) return;
      settings.kwe_setIterativeCalc(iterate);
      // With iteration off the two fields are hidden, so the settings keep their former steps and
      // change.
      if (iterate) {
        settings.kwe_setMaxIterations(number(steps));
        settings.kwe_setMaxChange(number(change));
      }
      api.kwe_setCalcSettings(settings);
    },
  ).show();
}
