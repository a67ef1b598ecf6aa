/*
 * Asks for a filter condition on a column and hands it to the engine. The present condition fills
 * the fields, with defaults for the kinds that it does not have; the chosen kind decides which
 * fields are shown. On confirmation, requestOf reduces the flat values of the form to a request of
 * that one kind. The texts and the engine's codes are joined by name, so the names of operators
 * and periods must agree on both sides.
 */
import type { FilterRequest } from '#pravik/cell/tables/filterRequest.ts';
import type { ColumnContent } from '#pravik/cell/tables/filterRows.ts';
import {
  c_oKweCustomAutoFilter as Op,
  DynamicFilterType as Period,
} from '#pravik/common/base/codes/binary/spreadsheetFilters.ts';
import { withoutOfferedSpace } from '#pravik/common/view/input/keyboardElements.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { FormDialog } from '../../../../common/main/lib/view/FormDialog.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.ConditionDialog', {
  textTitle: 'Filter by a condition',
  textKind: 'Show cells',
  textCompare: 'That compare to values',
  textTop: 'With the highest or lowest values',
  textPeriod: 'Of a period',
  textAverage: 'Above or below the average',
  textFirst: 'The cell',
  textValue: 'Value',
  textJoin: 'And then',
  textOnly: 'Nothing else',
  textAnd: 'Another condition holds too',
  textOr: 'Or another condition holds',
  equals: 'Equals',
  doesNotEqual: 'Does not equal',
  isGreaterThan: 'Is greater than',
  isGreaterThanOrEqualTo: 'Is greater than or equals',
  isLessThan: 'Is less than',
  isLessThanOrEqualTo: 'Is less than or equals',
  beginsWith: 'Begins with',
  doesNotBeginWith: 'Does not begin with',
  endsWith: 'Ends with',
  doesNotEndWith: 'Does not end with',
  contains: 'Contains',
  doesNotContain: 'Does not contain',
  textHighest: 'The highest, not the lowest',
  textCount: 'How many',
  textPercent: 'Percent of the values',
  errorCount: 'Type a whole number from 1 to 500',
  errorText: 'Type a text',
  aboveAverage: 'Above the average',
  belowAverage: 'Below the average',
  today: 'Today',
  yesterday: 'Yesterday',
  tomorrow: 'Tomorrow',
  thisWeek: 'This week',
  lastWeek: 'Last week',
  nextWeek: 'Next week',
  thisMonth: 'This month',
  lastMonth: 'Last month',
  nextMonth: 'Next month',
  thisQuarter: 'This quarter',
  lastQuarter: 'Last quarter',
  nextQuarter: 'Next quarter',
  thisYear: 'This year',
  lastYear: 'Last year',
  nextYear: 'Next year',
  yearToDate: 'This year until today',
  textQuarter: 'Quarter',
});

/**
 * One flat record for the four kinds of condition. The counts and texts are strings as typed;
 * operators, periods and averages are codes of the engine.
 */
interface Values {
  readonly kind: 'compare' | 'top' | 'period' | 'average';
  readonly firstOperator: number;
  readonly firstValue: string;
  readonly join: 'only' | 'and' | 'or';
  readonly secondOperator: number;
  readonly secondValue: string;
  readonly end: boolean;
  readonly count: string;
  readonly isPercent: boolean;
  readonly period: number;
  readonly average: number;
}

/**
 * Each name is a key both of Period and of the texts; the order here is the order in the list.
 */
const namedPeriods = [
  ...(['today', 'yesterday', 'tomorrow', 'thisWeek', 'lastWeek', 'nextWeek', 'thisMonth', 'lastMonth'] as const),
  ...(['nextMonth', 'thisQuarter', 'lastQuarter', 'nextQuarter', 'thisYear', 'lastYear', 'nextYear'] as const),
  'yearToDate',
] as const;
const mostValues = 500;

/**
 * Reads just the fields that belong to the chosen kind, so what was left in those of another kind
 * does not reach the engine.
 */
function requestOf(values: Values): FilterRequest {
  const { kind, period, average, isPercent, end: isHighest } = values;
  if (kind === 'top') return { kind, isHighest, isPercent, count: Number(values.count) };
  // Periods and averages have the same shape, a type code, and differ in the field it comes from.
  if (kind !== 'compare') return { kind, type: kind === 'period' ? period : average };
  const comparisons = [{ operator: values.firstOperator, text: withoutOfferedSpace(values.firstValue) }];
  // The second comparison is left out when nothing is joined, whatever its fields contain. The
  // request then has one comparison, and isAnd is false.
  if (values.join !== 'only')
    comparisons.push({ operator: values.secondOperator, text: withoutOfferedSpace(values.secondValue) });
  return { kind, comparisons, isAnd: values.join === 'and' };
}

/** Asks for a condition that the cells of a column must meet. */
export function showConditionDialog(api: Api, row: number, col: number, content: ColumnContent['kind']): void {
  const present = api.kwe_getFilterCondition(row, col, content);
  // Takes the operators from the engine's table, so one that is added there needs a text under the
  // same name here.
  const operators = Object.entries(Op).map(([name, value]) => [value, t[name as keyof typeof Op]] as const);
  const comparisons = present.kind === 'compare' ? present.comparisons : [];
  // Stands in for a comparison that is not set: columns of text start with "contains", others with
  // "equals".
  const open = { operator: content === 'text' ? Op.contains : Op.equals, text: '' };
  // With one comparison present, first is that one and second is the default; with none, both are
  // the default.
  const [first = open, second = open] = comparisons;
  // Null for the other kinds, so that the fields for highest and lowest values fall back to their
  // own defaults: the highest 10, not in percent.
  const top = present.kind === 'top' ? present : null;
  const isCompared = (values: Values): boolean => values.kind === 'compare';
  const hasSecond = (values: Values): boolean => isCompared(values) && values.join !== 'only';
  const isTop = (values: Values): boolean => values.kind === 'top';
  // Cut to twelve, because each index is added to Period.M1 below, and a further name would get a
  // code beyond the months.
  const months = api.kwe_getMonthNames().slice(0, 12);
  // Quarters and months are counted from the first code of their run, which requires consecutive
  // codes: quarter 3 is Period.Q1 + 2, and the fourth month, at index 3, is Period.M1 + 3.
  const periods = [
    ...namedPeriods.map((name) => [Period[name], t[name]] as const),
    ...[1, 2, 3, 4].map((number) => [Period.Q1 + number - 1, `${t.textQuarter} ${number}`] as const),
    ...months.map((name, month) => [Period.M1 + month, name] as const),
  ];
  // Every text contains nothing; equal to it are empty cells.
  const isWhole = (operator: number): boolean => operator <= Op.isLessThanOrEqualTo;
  // Makes the check for one value from the name of its operator field. The operator is read when
  // the check runs, so a changed operator counts at once. An empty value passes for operators up
  // to isLessThanOrEqualTo, which relies on the order of their codes; "begins with" and the like
  // need a text.
  const check =
    (name: 'firstOperator' | 'secondOperator') =>
    (text: string): true | string =>
      text !== '' || isWhole(dialog.values[name]) || t.errorText;
  // No condition is set yet. Then confirming applies the proposed values even if nobody changed
  // them; a condition that is already there is sent again only after a change.
  const isNew = present.kind === 'compare' && comparisons.length === 0;
  // The type is written out because the checks above refer to dialog, whose own creation takes
  // them as arguments.
  const dialog: FormDialog<Values> = new FormDialog<Values>(
    t.textTitle,
    {
      kind: {
        label: t.textKind,
        value: present.kind,
        options: [
          ['compare', t.textCompare],
          ['top', t.textTop],
          ['average', t.textAverage],
          ['period', t.textPeriod],
        ],
      },
      firstOperator: { label: t.textFirst, value: first.operator, options: operators, isShown: isCompared },
      firstValue: { label: t.textValue, value: first.text, check: check('firstOperator'), isShown: isCompared },
      join: {
        label: t.textJoin,
        value: comparisons.length < 2 ? 'only' : present.kind === 'compare' && present.isAnd ? 'and' : 'or',
        options: [
          ['only', t.textOnly],
          ['and', t.textAnd],
          ['or', t.textOr],
        ],
        isShown: isCompared,
      },
      secondOperator: { label: t.textFirst, value: second.operator, options: operators, isShown: hasSecond },
      secondValue: { label: t.textValue, value: second.text, check: check('secondOperator'), isShown: hasSecond },
      end: { label: t.textHighest, value: top?.isHighest ?? true, isShown: isTop },
      count: {
        label: t.textCount,
        value: String(top?.count ?? 10),
        inputMode: 'decimal',
        // Digits alone are taken, so "2.5", "-3" and "1e2" fail before the range is tested; 0 and
        // 501 fail by the range, 500 passes.
        check: (text) => (/^\d+$/.test(text) && Number(text) > 0 && Number(text) <= mostValues) || t.errorCount,
        isShown: isTop,
      },
      isPercent: { label: t.textPercent, value: top?.isPercent ?? false, isShown: isTop },
      average: {
        label: t.textAverage,
        value: present.kind === 'average' ? present.type : Period.aboveAverage,
        options: [
          [Period.aboveAverage, t.aboveAverage],
          [Period.belowAverage, t.belowAverage],
        ],
        isShown: (values) => values.kind === 'average',
      },
      period: {
        label: t.textPeriod,
        value: present.kind === 'period' ? present.type : Period.thisMonth,
        options: periods,
        isShown: (values) => values.kind === 'period',
      },
    },
    (values, isChanged) => (isNew || isChanged) && api.kwe_filterByCondition(row, col, requestOf(values), content),
  );
  dialog.show();
}
