import type { RuleRequest } from '#pravik/cell/rules/ruleRequest.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { FormDialog } from '../../../../common/main/lib/view/FormDialog.ts';
import { type Api, themeColorsOf } from '../engine.ts';

const t = texts('SSE.Views.RuleDialog', {
  textTitle: 'Format by content',
  textKind: 'Mark',
  compare: 'Values that are',
  text: 'Texts that',
  period: 'Dates of',
  duplicates: 'Values that are there twice',
  unique: 'Values that are there once',
  top: 'The highest values',
  bottom: 'The lowest values',
  above: 'Values above the average',
  below: 'Values below the average',
  formula: 'What a formula says',
  bar: 'All, with bars',
  scale: 'All, with a scale of colors',
  icons: 'All, with icons',
  textOperator: 'Comparison',
  between: 'Between two values',
  notBetween: 'Not between two values',
  equal: 'Equal to',
  notEqual: 'Not equal to',
  greaterThan: 'Greater than',
  greaterThanOrEqual: 'Greater than or equal to',
  lessThan: 'Less than',
  lessThanOrEqual: 'Less than or equal to',
  textValue: 'Value',
  textSecond: 'And',
  textMatch: 'Search',
  contains: 'Contain',
  notContains: 'Do not contain',
  beginsWith: 'Begin with',
  endsWith: 'End with',
  textPeriod: 'Time',
  today: 'Today',
  yesterday: 'Yesterday',
  tomorrow: 'Tomorrow',
  last7Days: 'The last 7 days',
  lastWeek: 'Last week',
  thisWeek: 'This week',
  nextWeek: 'Next week',
  lastMonth: 'Last month',
  thisMonth: 'This month',
  nextMonth: 'Next month',
  textCount: 'How many',
  textPercent: 'Percent of the values',
  textFormula: 'Formula for the first cell, such as =B1>A1',
  textFormat: 'Format',
  textRed: 'Light red with dark red text',
  textYellow: 'Yellow with brown text',
  textGreen: 'Green with dark green text',
  textRedFill: 'Light red',
  textRedText: 'Red text',
  textBlueFill: 'Light blue',
  textGrayText: 'Gray text',
  textOwn: 'Own colors',
  textFill: 'Background',
  textFont: 'Text',
  textColor: 'Color',
  colorBlue: 'Blue',
  colorGreen: 'Green',
  colorRed: 'Red',
  colorOrange: 'Orange',
  colorPurple: 'Purple',
  textScale: 'Colors',
  scaleUp: 'Red, yellow, green',
  scaleDown: 'Green, yellow, red',
  scaleBlue: 'Red, white, blue',
  scaleWhite: 'White, green',
  textIcons: 'Icons',
  Arrows3: '3 arrows',
  Traffic3Lights1: '3 traffic lights',
  Symbols3: '3 signs',
  Flags3: '3 flags',
  Arrows5: '5 arrows',
  Rating5: '5 bars',
  errorValue: 'Type a value, or a formula behind =',
  errorCount: 'Type a whole number from 1 to 1000',
});

const kinds = [
  ...(['compare', 'text', 'period', 'duplicates', 'unique', 'top', 'bottom', 'above', 'below', 'formula'] as const),
  ...(['bar', 'scale', 'icons'] as const),
];
const operators = [
  ...(['greaterThan', 'lessThan', 'between', 'equal', 'notEqual', 'greaterThanOrEqual', 'lessThanOrEqual'] as const),
  'notBetween',
] as const;
const matches = ['contains', 'notContains', 'beginsWith', 'endsWith'] as const;
const periods = [
  ...(['today', 'yesterday', 'tomorrow', 'last7Days', 'lastWeek', 'thisWeek', 'nextWeek', 'lastMonth'] as const),
  ...(['thisMonth', 'nextMonth'] as const),
];
const icons = ['Arrows3', 'Traffic3Lights1', 'Symbols3', 'Flags3', 'Arrows5', 'Rating5'] as const;
const mostValues = 1000;

/** The formats to choose from: fill and text. */
const formats = [
  ['textRed', 0xffc7ce, 0x9c0006],
  ['textYellow', 0xffeb9c, 0x9c5700],
  ['textGreen', 0xc6efce, 0x006100],
  ['textRedFill', 0xffc7ce, null],
  ['textRedText', null, 0xc00000],
  ['textBlueFill', 0xddebf7, null],
  ['textGrayText', null, 0x808080],
  ['textOwn', 0xffd966, null],
] as const;
const ownFormat = formats.length - 1;
const barColors = [
  ['colorBlue', 0x638ec6],
  ['colorGreen', 0x63c384],
  ['colorRed', 0xff555a],
  ['colorOrange', 0xffb628],
  ['colorPurple', 0xd6007b],
] as const;
const scales = [
  ['scaleUp', [0xf8696b, 0xffeb84, 0x63be7b]],
  ['scaleDown', [0x63be7b, 0xffeb84, 0xf8696b]],
  ['scaleBlue', [0xf8696b, 0xfcfcff, 0x5a8ac6]],
  ['scaleWhite', [0xfcfcff, 0x63be7b]],
] as const;

interface Values {
  readonly kind: (typeof kinds)[number];
  readonly operator: (typeof operators)[number];
  readonly first: string;
  readonly second: string;
  readonly match: (typeof matches)[number];
  readonly text: string;
  readonly period: (typeof periods)[number];
  readonly count: string;
  readonly isPercent: boolean;
  readonly formula: string;
  readonly format: number;
  readonly fill: number | null;
  readonly font: number | null;
  readonly color: number;
  readonly scale: number;
  readonly icons: (typeof icons)[number];
}

const hasSecond = ({ kind, operator }: Values): boolean =>
  kind === 'compare' && (operator === 'between' || operator === 'notBetween');

const hasFormat = ({ kind }: Values): boolean => kind !== 'bar' && kind !== 'scale' && kind !== 'icons';
const hasOwnFormat = (values: Values): boolean => hasFormat(values) && values.format === ownFormat;

function requestOf(values: Values): RuleRequest {
  const [, fill, font] = formats[values.format]!;
  const look = values.format === ownFormat ? { fill: values.fill, font: values.font } : { fill, font };
  const { kind } = values;
  if (kind === 'compare') {
    const limits = hasSecond(values) ? [values.first, values.second] : [values.first];
    return { ...look, kind, operator: values.operator, values: limits };
  }
  if (kind === 'text') return { ...look, kind, match: values.match, text: values.text };
  if (kind === 'period') return { ...look, kind, period: values.period };
  if (kind === 'duplicates' || kind === 'unique') return { ...look, kind: 'duplicates', isUnique: kind === 'unique' };
  if (kind === 'top' || kind === 'bottom') {
    const count = Number(values.count);
    return { ...look, kind: 'top', isBottom: kind === 'bottom', isPercent: values.isPercent, count };
  }
  if (kind === 'above' || kind === 'below') return { ...look, kind: 'average', isBelow: kind === 'below' };
  if (kind === 'formula') return { ...look, kind, formula: values.formula };
  if (kind === 'bar') return { ...look, kind, color: values.color };
  if (kind === 'scale') return { ...look, kind, colors: scales[values.scale]![1] };
  return { ...look, kind, set: values.icons, count: values.icons.includes('5') ? 5 : 3 };
}

/** Asks how the selected cells are marked. */
export function showRuleDialog(api: Api): void {
  if (!api.canEdit()) return;
  const named = <Name extends keyof typeof t>(names: readonly Name[]) => names.map((name) => [name, t[name]] as const);
  const isOf =
    (...wanted: Values['kind'][]) =>
    ({ kind }: Values): boolean =>
      wanted.includes(kind);
  const colors = themeColorsOf(api);
  const checkValue = (text: string): true | string => api.kwe_isRuleValue(text) || t.errorValue;
  new FormDialog<Values>(
    t.textTitle,
    {
      kind: { label: t.textKind, value: 'compare', options: named(kinds) },
      operator: { label: t.textOperator, value: 'greaterThan', options: named(operators), isShown: isOf('compare') },
      first: {
        label: t.textValue,
        value: '',
        cells: { api, isFormula: true },
        isShown: isOf('compare'),
        check: checkValue,
      },
      second: {
        label: t.textSecond,
        value: '',
        cells: { api, isFormula: true },
        isShown: hasSecond,
        check: checkValue,
      },
      match: { label: t.textMatch, value: 'contains', options: named(matches), isShown: isOf('text') },
      text: { label: t.textValue, value: '', isShown: isOf('text'), check: (text) => text !== '' || t.errorValue },
      period: { label: t.textPeriod, value: 'today', options: named(periods), isShown: isOf('period') },
      count: {
        label: t.textCount,
        value: '10',
        inputMode: 'decimal',
        isShown: isOf('top', 'bottom'),
        check: (text) => (/^\d+$/.test(text) && Number(text) > 0 && Number(text) <= mostValues) || t.errorCount,
      },
      isPercent: { label: t.textPercent, value: false, isShown: isOf('top', 'bottom') },
      formula: { label: t.textFormula, value: '=', isShown: isOf('formula'), check: checkValue },
      format: {
        label: t.textFormat,
        value: 0,
        options: formats.map(([name], place) => [place, t[name]] as const),
        isShown: hasFormat,
      },
      fill: { label: t.textFill, value: formats[ownFormat]![1], colors, isShown: hasOwnFormat },
      font: { label: t.textFont, value: formats[ownFormat]![2], colors, isShown: hasOwnFormat },
      color: {
        label: t.textColor,
        value: barColors[0][1],
        options: barColors.map(([name, color]) => [color, t[name]] as const),
        isShown: isOf('bar'),
      },
      scale: {
        label: t.textScale,
        value: 0,
        options: scales.map(([name], place) => [place, t[name]] as const),
        isShown: isOf('scale'),
      },
      icons: { label: t.textIcons, value: 'Arrows3', options: named(icons), isShown: isOf('icons') },
    },
    (values) => api.kwe_addRule(requestOf(values)),
  ).show();
}
