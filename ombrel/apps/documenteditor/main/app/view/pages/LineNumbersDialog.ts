/*
 * Lets the user set up line numbering for a chosen range of sections. The fields start from the
 * numbering in force or from defaults, and their callbacks fill a separate record that begins
 * empty. On OK this record goes to the editor together with the range; any other result discards
 * both.
 */
import {
  c_oKweLineNumberRestartType,
  c_oKweSectionApplyType,
} from '#pravik/common/base/codes/binary/documentProperties.ts';
import type { LineNumbers } from '#pravik/word/api/pages/pageSetupApi.ts';
import { html } from '../../../../../common/main/lib/core/markup.ts';
import { type Choice, FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { choiceOfSections } from './choiceOfSections.ts';
import { pageTexts as t } from './texts.ts';

const { Continuous, NewPage, NewSection } = c_oKweLineNumberRestartType;
const restarts: readonly Choice<number>[] = [
  [Continuous, t.textContinuous],
  [NewPage, t.textEachPage],
  [NewSection, t.textEachSection],
];
const mostNumber = 32_767;
/**
 * Shared by both number fields: whole numbers without a unit, from 1 to the largest allowed.
 */
const whole = { defaultUnit: '', allowDecimal: false, minValue: 1, maxValue: mostNumber };
const usualDistance = 6.35;

/** How the lines are numbered, and in which sections. */
export class LineNumbersDialog extends FieldsDialog {
  constructor(api: TextEditorApi) {
    const now = api.kwe_GetLineNumbers();
    // Gets a value only from a field's callback, so a default that is merely displayed is not in
    // it. A start typed as 5 is recorded as 4.
    const record: LineNumbers = {};
    let place: number = c_oKweSectionApplyType.Current;
    super({
      title: t.textLineNumbers,
      contentWidth: 320,
      pages: [
        {
          id: 'id-dlg-line-numbers',
          caption: t.textLineNumbers,
          content: html`${fieldRow(t.textStartAt, 'start')}${fieldRow(t.textCountBy, 'count')}
            ${fieldRow(t.textDistance, 'distance')}${fieldRow(t.textNumbering, 'restart')}${fieldRow(t.textApplyTo, 'place')}`,
        },
      ],
      handler: (result) => {
        if (result === 'ok') api.kwe_SetLineNumbers(place, record);
      },
    });
    // The file says the number before the first one.
    this.numberField('start', (now?.Start ?? 0) + 1, (value) => (record.Start = value - 1), {
      ...whole,
      ariaLabel: t.textStartAt,
    });
    // A step of 0 is shown as 1, since the field takes nothing lower. The distance below likewise
    // shows 6.35 mm when it is 0 or not given.
    this.numberField('count', now?.CountBy || 1, (value) => (record.CountBy = value), {
      ...whole,
      ariaLabel: t.textCountBy,
    });
    this.lengthField('distance', t.textDistance, now?.Distance || usualDistance, (value) => (record.Distance = value));
    this.choiceField(
      'restart',
      t.textNumbering,
      restarts,
      now?.Restart ?? NewPage,
      (value) => (record.Restart = value),
    );
    this.choiceField('place', t.textApplyTo, choiceOfSections, place, (value) => (place = value));
  }
}
