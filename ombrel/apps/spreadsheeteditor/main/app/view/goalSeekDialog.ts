/*
 * Collects a formula cell, a value to reach and a cell to change, and starts the search in the
 * engine. When the search ends, its callback shows the result and asks whether to keep it. The
 * form's checks run on the typed texts, and the same texts are then handed to the engine.
 */
import { confirm } from '../../../../common/main/lib/component/messageBoxes.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { strings } from '../../../../common/main/lib/util/strings.ts';
import { FormDialog } from '../../../../common/main/lib/view/FormDialog.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.GoalSeekDialog', {
  textTitle: 'Goal seek',
  textFormula: 'Cell with a formula',
  textExpected: 'Value to reach',
  textChanging: 'Cell to change',
  errorFormula: 'Type one cell that has a formula, such as B4',
  errorNumber: 'Type a number',
  errorChanging: 'Type one cell without a formula, such as B1',
  textFound: 'With {0} in {1}, the formula gives {2}.\nDo you want to keep this value?',
  textNotFound:
    'No value was found. The nearest is {0} in {1}, with which the formula gives {2}.\nDo you want to keep it?',
});

interface Values {
  readonly formula: string;
  readonly expected: string;
  readonly changing: string;
}

/** Asks what a formula is to give, and by which cell. */
export function showGoalSeekDialog(api: Api): void {
  new FormDialog<Values>(
    t.textTitle,
    {
      formula: {
        label: t.textFormula,
        value: api.view.activeCell.getName(),
        cells: { api },
        // The flag tells the two cell fields apart: true here for a cell with a formula, false
        // below for one without.
        check: (text) => api.goalSeekCell(text, true) !== null || t.errorFormula,
      },
      expected: {
        label: t.textExpected,
        value: '',
        inputMode: 'decimal',
        // Compared with null because 0 is a value that can be reached.
        check: (text) => api.kwe_readNumber(text) !== null || t.errorNumber,
      },
      changing: {
        label: t.textChanging,
        value: '',
        cells: { api },
        check: (text) => api.goalSeekCell(text, false) !== null || t.errorChanging,
      },
    },
    ({ formula, expected, changing }) =>
      api.kwe_startGoalSeek(formula, api.kwe_readNumber(expected)!, changing, ({ value, reached, isFound }) => {
        // Nine significant digits hide the noise of binary fractions: 0.30000000000000004 is shown
        // as 0.3.
        const exact = (number: number): string => api.kwe_writeNumber(Number(number.toPrecision(9)));
        // Upper-cases what follows the last "!", so "Sheet1!b1" becomes "Sheet1!B1" and the sheet
        // name keeps its letters.
        const shown = [exact(value), changing.replace(/[^!]*$/, (cell) => cell.toUpperCase()), exact(reached)];
        confirm({
          msg: strings.format(isFound ? t.textFound : t.textNotFound, ...shown),
          buttons: ['yes', 'no'],
          primary: isFound ? 'yes' : 'no',
          callback: (result) => {
            // Keeps the value as it was found, not the rounded one in the message.
            if (result === 'yes') api.kwe_keepGoalSeek(changing, value);
            NotificationCenter.trigger('edit:complete');
          },
        });
      }),
  ).show();
}
