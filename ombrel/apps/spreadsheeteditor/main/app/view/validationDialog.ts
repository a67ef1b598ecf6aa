/*
 * Shows the rule of the selected cells as a form and writes the answer back to the engine. Small
 * predicates over the form's present values decide which fields are shown, and `checkLimit` tests
 * what is typed as first and second value. On the way in, a missing error style becomes the number
 * `silent`; on the way out it becomes null again, and a second value that doesn't apply is
 * emptied.
 */
import type { ValidationSettings } from '#pravik/cell/api/validationApi.ts';
import {
  EDataValidationOperator as Op,
  EDataValidationErrorStyle as Style,
  EDataValidationType as Type,
} from '#pravik/common/base/codes/binary/spreadsheetRules.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { FormDialog } from '../../../../common/main/lib/view/FormDialog.ts';
import type { Api } from '../engine.ts';
import { checkNames } from './formulaCheck.ts';

const t = texts('SSE.Views.ValidationDialog', {
  textTitle: 'What cells allow',
  textType: 'Allow',
  None: 'Any value',
  Whole: 'Whole numbers',
  Decimal: 'Numbers',
  List: 'Values of a list',
  Date: 'Dates',
  Time: 'Times',
  TextLength: 'Texts of some length',
  Custom: 'What a formula accepts',
  textOperator: 'That are',
  Between: 'Between two values',
  NotBetween: 'Not between two values',
  Equal: 'Equal to',
  NotEqual: 'Not equal to',
  LessThan: 'Less than',
  LessThanOrEqual: 'Less than or equal to',
  GreaterThan: 'Greater than',
  GreaterThanOrEqual: 'Greater than or equal to',
  textLimit: 'Value',
  textSecond: 'And',
  textList: 'Values with commas between them, or cells: =$A$1:$A$9',
  textFormula: 'Formula, such as =B1>A1',
  textBlank: 'Allow empty cells',
  textButton: 'Show a button with the list',
  textPromptTitle: 'Title of the note on the cell',
  textPrompt: 'Note on the cell',
  textStyle: 'After a wrong entry',
  Stop: 'Refuse it',
  Warning: 'Ask whether to keep it',
  Information: 'Keep it, and say so',
  textSilent: 'Keep it, and say nothing',
  textErrorTitle: 'Title of the message',
  textError: 'Message',
  textAlike: 'Change all cells with the same settings',
  errorLimit: 'Type a value that fits, or a formula behind =',
  errorCommas: 'Values with commas can’t stand here. Write all values into cells, and name these: =$A$1:$A$9',
});

/**
 * The form's own values: the error style is a number here, never null, and `isForAllAlike` is no
 * setting of the rule but says how far the change reaches.
 */
interface Values extends ValidationSettings {
  readonly errorStyle: number;
  readonly isForAllAlike: boolean;
}

/**
 * Each name is a key twice, in `Type` and in the texts `t`, and the order is that of the options.
 */
const types = ['None', 'Whole', 'Decimal', 'List', 'Date', 'Time', 'TextLength', 'Custom'] as const;
/**
 * Every name in `Op` needs a text of the same name in `t`.
 */
const operators = Object.keys(Op) as (keyof typeof Op)[];
const styles = ['Stop', 'Warning', 'Information'] as const;
/**
 * Stands for null among the options, so it must differ from all numbers in `Style`.
 */
const silent = -1;

/** Asks what the selected cells allow, and what people hear of it. */
export function showValidationDialog(api: Api): void {
  if (!api.canEdit()) return;
  // `type` stays what the cells had when the dialog opened, and decides whether "all cells with
  // the same settings" is offered. The one chosen since is in `values.type`.
  const { type, operator, errorStyle, ...now } = api.kwe_getValidation();
  const isLimited = (values: Values): boolean => values.type !== Type.None;
  // A list or a formula is a single entry, with nothing to compare.
  const isCompared = (values: Values): boolean =>
    isLimited(values) && values.type !== Type.List && values.type !== Type.Custom;
  // Whole numbers with Between have a second value, with Equal they have none. A list has none
  // either, even if the hidden operator is still Between.
  const hasSecond = (values: Values): boolean =>
    isCompared(values) && (values.operator === Op.Between || values.operator === Op.NotBetween);
  // Reads `dialog`, which is declared below, so it can't run before the constructor has returned.
  const checkLimit = (text: string): true | string => {
    const { type: kind } = dialog.values;
    // Only a changed text is refused for its commas: a list that was there before may stay while
    // other fields are edited.
    if (kind === Type.List && text !== now.first && api.kwe_hasCommasInValues(text)) return t.errorCommas;
    // Names are looked at only once the text fits the type.
    return api.kwe_isValidationLimit(kind, text) ? checkNames(api, text, [now.first, now.second]) : t.errorLimit;
  };
  const dialog: FormDialog<Values> = new FormDialog<Values>(
    t.textTitle,
    {
      type: { label: t.textType, value: type, options: types.map((name) => [Type[name], t[name]] as const) },
      operator: {
        label: t.textOperator,
        value: operator,
        options: operators.map((name) => [Op[name], t[name]] as const),
        isShown: isCompared,
      },
      first: {
        label: t.textLimit,
        // One field serves three purposes, so its label follows the type: a list, a formula or a
        // limit.
        labelFor: (values) =>
          values.type === Type.List ? t.textList : values.type === Type.Custom ? t.textFormula : t.textLimit,
        value: now.first,
        cells: { api, isFormula: true },
        isShown: isLimited,
        check: checkLimit,
      },
      second: {
        label: t.textSecond,
        value: now.second,
        cells: { api, isFormula: true },
        isShown: hasSecond,
        check: checkLimit,
      },
      allowBlank: { label: t.textBlank, value: now.allowBlank, isShown: isLimited },
      hasListButton: {
        label: t.textButton,
        value: now.hasListButton,
        isShown: (values) => values.type === Type.List,
      },
      promptTitle: { label: t.textPromptTitle, value: now.promptTitle },
      prompt: { label: t.textPrompt, value: now.prompt, rows: 2 },
      errorStyle: {
        label: t.textStyle,
        value: errorStyle ?? silent,
        options: [...styles.map((name) => [Style[name], t[name]] as const), [silent, t.textSilent]],
        isShown: isLimited,
      },
      errorTitle: { label: t.textErrorTitle, value: now.errorTitle, isShown: isLimited },
      error: { label: t.textError, value: now.error, rows: 2, isShown: isLimited },
      isForAllAlike: { label: t.textAlike, value: false, isShown: () => type !== Type.None },
    },
    (values, isChanged) => {
      // Confirming an untouched form writes nothing.
      if (!isChanged) return;
      const { isForAllAlike, ...settings } = values;
      // The hidden field may still hold a text: after a change from Between 1 and 10 to Equal, the
      // 10 must not be stored.
      const second = hasSecond(values) ? settings.second : '';
      const style = settings.errorStyle === silent ? null : settings.errorStyle;
      api.kwe_setValidation({ ...settings, second, errorStyle: style }, isForAllAlike);
    },
  );
  dialog.show();
}
