/*
 * Turns a rule for marking cells into form fields and back. valuesOf lays a request over the usual
 * values to fill the form, and requestOf reduces the submitted values to a request of the chosen
 * kind. The two mirror each other, so a kind or field added to one needs its counterpart in the
 * other. Small predicates over the current values decide which fields show. showRuleDialog adds a
 * rule when it was given none, and otherwise changes the given one only if the form reports a
 * change.
 */
import type { ListedRule } from '#pravik/cell/api/rulesApi.ts';
import type { RuleRequest } from '#pravik/cell/rules/ruleRequest.ts';
import { withoutOfferedSpace } from '#pravik/common/view/input/keyboardElements.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { FormDialog } from '../../../../common/main/lib/view/FormDialog.ts';
import { type Api, themeColorsOf } from '../engine.ts';
import { checkNames } from './formulaCheck.ts';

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
  textLowest: 'The lowest value',
  textMiddle: 'Between them',
  textHighest: 'The highest value',
  scaleUp: 'Red, yellow, green',
  scaleDown: 'Green, yellow, red',
  scaleBlue: 'Red, white, blue',
  scaleWhite: 'White, green',
  textIcons: 'Icons',
  Arrows3: '3 arrows',
  Arrows3Gray: '3 gray arrows',
  Triangles3: '3 triangles',
  Traffic3Lights1: '3 traffic lights',
  Traffic3Lights2: '3 framed traffic lights',
  Signs3: '3 shapes',
  Symbols3: '3 signs',
  Symbols3_2: '3 signs without circles',
  Flags3: '3 flags',
  Stars3: '3 stars',
  Arrows4: '4 arrows',
  Arrows4Gray: '4 gray arrows',
  Traffic4Lights: '4 traffic lights',
  RedToBlack4: '4 circles from black to red',
  Rating4: '4 bars',
  Arrows5: '5 arrows',
  Arrows5Gray: '5 gray arrows',
  Rating5: '5 bars',
  Quarters5: '5 quarters',
  Boxes5: '5 boxes',
  errorValue: 'Type a value, or a formula behind =',
  errorCount: 'Type a whole number from 1 to 1000',
});

/**
 * These are the choices of the form, not the kinds of a request: duplicates and unique share one
 * request kind, as do top and bottom, and above and below.
 */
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
/**
 * The first digit in each name is the number of icons in the set, and requestOf reads it from
 * there. A name without a digit would make it throw.
 */
const icons = [
  ...(['Arrows3', 'Arrows3Gray', 'Triangles3', 'Traffic3Lights1', 'Traffic3Lights2', 'Signs3', 'Symbols3'] as const),
  ...(['Symbols3_2', 'Flags3', 'Stars3', 'Arrows4', 'Arrows4Gray', 'Traffic4Lights', 'RedToBlack4'] as const),
  ...(['Rating4', 'Arrows5', 'Arrows5Gray', 'Rating5', 'Quarters5', 'Boxes5'] as const),
] as const;
/**
 * The text of errorCount names this limit too, so the two change together.
 */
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
/**
 * The row for own colors has to stay last: its place, 7 with the eight rows above, marks that the
 * fill and font come from the color fields. The colors in that row are only what those fields
 * start with.
 */
const ownFormat = formats.length - 1;
const barColors = [
  ['colorBlue', 0x638ec6],
  ['colorGreen', 0x63c384],
  ['colorRed', 0xff555a],
  ['colorOrange', 0xffb628],
  ['colorPurple', 0xd6007b],
] as const;
/**
 * Colors run from the lowest value to the highest. A scale has two or three of them, and valuesOf
 * recognizes one only by the same colors in the same order.
 */
const scales = [
  ['scaleUp', [0xf8696b, 0xffeb84, 0x63be7b]],
  ['scaleDown', [0x63be7b, 0xffeb84, 0xf8696b]],
  ['scaleBlue', [0xf8696b, 0xfcfcff, 0x5a8ac6]],
  ['scaleWhite', [0xfcfcff, 0x63be7b]],
] as const;
/**
 * One place past the last scale, 4 with the four above, so looking it up in scales finds nothing
 * and requestOf falls back to the own colors.
 */
const ownScale = scales.length;
const white = 0xffffff;

interface Values {
  readonly kind: (typeof kinds)[number];
  readonly operator: (typeof operators)[number];
  readonly first: string;
  readonly second: string;
  readonly match: (typeof matches)[number];
  readonly text: string;
  readonly period: (typeof periods)[number];
  /**
   * Kept as the typed text so that the check can refuse it; requestOf makes the number.
   */
  readonly count: string;
  readonly isPercent: boolean;
  readonly formula: string;
  /**
   * A place in formats, where ownFormat means that fill and font below count instead of the row's
   * colors.
   */
  readonly format: number;
  readonly fill: number | null;
  readonly font: number | null;
  readonly color: number;
  /**
   * A place in scales, or ownScale when the lowest, middle and highest colors count.
   */
  readonly scale: number;
  readonly lowest: number | null;
  /** Scales may go from one color straight to the other. */
  readonly middle: number | null;
  readonly highest: number | null;
  readonly icons: (typeof icons)[number];
}

/**
 * The kind is tested too, because the operator keeps its value when another kind is chosen:
 * between with the kind top must not bring up a second value.
 */
const hasSecond = ({ kind, operator }: Values): boolean =>
  kind === 'compare' && (operator === 'between' || operator === 'notBetween');

/**
 * Bars, scales and icons bring their own look, so the format choice is hidden for them, and
 * through hasOwnFormat the two color fields as well.
 */
const hasFormat = ({ kind }: Values): boolean => kind !== 'bar' && kind !== 'scale' && kind !== 'icons';
const hasOwnFormat = (values: Values): boolean => hasFormat(values) && values.format === ownFormat;
const hasOwnScale = ({ kind, scale }: Values): boolean => kind === 'scale' && scale === ownScale;

/**
 * Fields of other kinds may still hold values from earlier choices; each branch picks only what
 * its own kind uses, so those never reach the request.
 */
function requestOf(values: Values): RuleRequest {
  const [, fill, font] = formats[values.format]!;
  // A ready format gives both colors from its row, null included: place 3 gives the light red fill
  // and a null font, whatever the color fields hold.
  const look = values.format === ownFormat ? { fill: values.fill, font: values.font } : { fill, font };
  const { kind } = values;
  if (kind === 'compare') {
    // The number of limits follows the operator: between sends both values, greaterThan only the
    // first, even if something is left in the second field.
    const limits = hasSecond(values) ? [values.first, values.second] : [values.first];
    return { ...look, kind, operator: values.operator, values: limits };
  }
  if (kind === 'text') return { ...look, kind, match: values.match, text: withoutOfferedSpace(values.text) };
  if (kind === 'period') return { ...look, kind, period: values.period };
  // Two choices become one request kind with a flag; valuesOf reads the flag to get the choice
  // back.
  if (kind === 'duplicates' || kind === 'unique') return { ...look, kind: 'duplicates', isUnique: kind === 'unique' };
  if (kind === 'top' || kind === 'bottom') {
    const count = Number(values.count);
    return { ...look, kind: 'top', isBottom: kind === 'bottom', isPercent: values.isPercent, count };
  }
  if (kind === 'above' || kind === 'below') return { ...look, kind: 'average', isBelow: kind === 'below' };
  if (kind === 'formula') return { ...look, kind, formula: values.formula };
  if (kind === 'bar') return { ...look, kind, color: values.color };
  if (kind === 'scale') {
    const { lowest, middle, highest } = values;
    // A missing end becomes white, while a missing middle is left out. With lowest and middle null
    // and highest 0x63be7b the result is the two colors 0xffffff and 0x63be7b.
    const own = [lowest ?? white, ...(middle === null ? [] : [middle]), highest ?? white];
    // The optional lookup yields undefined just for ownScale, and then the own colors are taken.
    return { ...look, kind, colors: scales[values.scale]?.[1] ?? own };
  }
  // Takes the first digit only: Arrows3Gray gives 3, and Symbols3_2 gives 3 and not 2.
  return { ...look, kind, set: values.icons, count: Number(/\d/.exec(values.icons)![0]) };
}

/**
 * Serves as the start of a new rule and as the base in valuesOf. Fields that a known rule says
 * nothing about keep these values, so they are filled in when the user switches to another kind.
 */
const usual: Values = {
  kind: 'compare',
  operator: 'greaterThan',
  first: '',
  second: '',
  match: 'contains',
  text: '',
  period: 'today',
  count: '10',
  isPercent: false,
  formula: '=',
  format: 0,
  fill: formats[ownFormat]![1],
  font: formats[ownFormat]![2],
  color: barColors[0][1],
  scale: 0,
  lowest: scales[0][1][0],
  middle: scales[0][1][1],
  highest: scales[0][1][2],
  icons: 'Arrows3',
};

/** What the dialog shows of a rule; null where it has no choice for it. */
function valuesOf(request: RuleRequest): Values | null {
  const { fill, font } = request;
  // Fill and font must both match: 0xffc7ce with a null font passes over the first row, whose font
  // differs, and finds place 3. The last row is skipped because it stands for own colors.
  const known = formats.findIndex((one, place) => place < ownFormat && one[1] === fill && one[2] === font);
  // Colors that match no row are kept as own colors. For a known row only its place is set, and
  // the color fields keep their usual start.
  const look = known < 0 ? { format: ownFormat, fill, font } : { format: known };
  const marked = { ...usual, ...look };
  switch (request.kind) {
    case 'compare':
      // The kind is not set here because the usual values already have compare; giving them
      // another kind would break this case. A rule with one limit leaves the second field empty.
      return {
        ...marked,
        operator: request.operator,
        first: request.values[0] ?? '',
        second: request.values[1] ?? '',
      };
    case 'text':
      return { ...marked, kind: 'text', match: request.match, text: request.text };
    case 'period':
      return { ...marked, kind: 'period', period: request.period };
    case 'duplicates':
      return { ...marked, kind: request.isUnique ? 'unique' : 'duplicates' };
    case 'top':
      return {
        ...marked,
        kind: request.isBottom ? 'bottom' : 'top',
        isPercent: request.isPercent,
        count: String(request.count),
      };
    case 'average':
      return { ...marked, kind: request.isBelow ? 'below' : 'above' };
    case 'formula':
      return { ...marked, kind: 'formula', formula: request.formula };
    case 'bar':
      // Starts from the usual values without the look, since the form offers no format for this
      // kind.
      return { ...usual, kind: 'bar', color: request.color };
    case 'scale': {
      const { colors } = request;
      // Joining makes the lists comparable as texts, so the number of colors and their order both
      // count: 0xfcfcff, 0x63be7b is place 3, and the reverse is an own scale.
      const scale = scales.findIndex(([, offered]) => offered.join() === colors.join());
      if (scale >= 0) return { ...usual, kind: 'scale', scale };
      // With two colors the second one lands in middle, although it is the highest. The length
      // test below therefore sets middle to null, and highest is read from the end of the list.
      const [lowest = null, middle = null] = colors;
      const highest = colors.at(-1) ?? null;
      return { ...usual, kind: 'scale', scale: ownScale, lowest, middle: colors.length > 2 ? middle : null, highest };
    }
    case 'icons': {
      // Looking the name up in the list also narrows its type. A set that is not offered gives
      // null, the one case in which valuesOf has no answer.
      const set = icons.find((one) => one === request.set);
      return set ? { ...usual, kind: 'icons', icons: set } : null;
    }
  }
}
/**
 * False for a missing request as well as for one that the form cannot show.
 */
export const canChoose = (request: RuleRequest | null): boolean => request !== null && valuesOf(request) !== null;

/** Asks how the selected cells are marked, or those of a rule that there is. */
export function showRuleDialog(api: Api, known: ListedRule | null = null, onDone?: () => void): void {
  if (!api.canEdit()) return;
  // A rule without a request, or with one that the form cannot show, opens with the usual values,
  // just like a new rule.
  const now = (known?.request && valuesOf(known.request)) ?? usual;
  // A bar color outside the five offered ones gets an extra option further down; otherwise the
  // field's value would match none of its options.
  const hasColor = barColors.some(([, color]) => color === now.color);
  // Pairs each name with its text under the same key, so today becomes the pair of today and
  // t.today. The type only lets through names that have a text.
  const named = <Name extends keyof typeof t>(names: readonly Name[]) => names.map((name) => [name, t[name]] as const);
  // Builds the test for a field from the kinds that need it: with top and bottom it shows the
  // count for those two and hides it for the rest.
  const isOf =
    (...wanted: Values['kind'][]) =>
    ({ kind }: Values): boolean =>
      wanted.includes(kind);
  const colors = themeColorsOf(api);
  // The names are checked only once the api accepts the text as a value. The three texts passed
  // along are those the form opened with, not what is typed now.
  const checkValue = (text: string): true | string =>
    api.kwe_isRuleValue(text) ? checkNames(api, text, [now.first, now.second, now.formula]) : t.errorValue;
  new FormDialog<Values>(
    t.textTitle,
    {
      kind: { label: t.textKind, value: now.kind, options: named(kinds) },
      operator: { label: t.textOperator, value: now.operator, options: named(operators), isShown: isOf('compare') },
      first: {
        label: t.textValue,
        value: now.first,
        cells: { api, isFormula: true },
        isShown: isOf('compare'),
        check: checkValue,
      },
      second: {
        label: t.textSecond,
        value: now.second,
        cells: { api, isFormula: true },
        isShown: hasSecond,
        check: checkValue,
      },
      match: { label: t.textMatch, value: now.match, options: named(matches), isShown: isOf('text') },
      text: {
        label: t.textValue,
        value: now.text,
        isShown: isOf('text'),
        // Nothing is trimmed here, so a search for a single space passes.
        check: (text) => text !== '' || t.errorValue,
      },
      period: { label: t.textPeriod, value: now.period, options: named(periods), isShown: isOf('period') },
      count: {
        label: t.textCount,
        value: now.count,
        inputMode: 'decimal',
        isShown: isOf('top', 'bottom'),
        // The pattern lets only digits through, so "2.5", "-3" and an empty field fail before the
        // range is tested. Then "0" and "1001" fail, while "1" and "1000" pass.
        check: (text) => (/^\d+$/.test(text) && Number(text) > 0 && Number(text) <= mostValues) || t.errorCount,
      },
      isPercent: { label: t.textPercent, value: now.isPercent, isShown: isOf('top', 'bottom') },
      formula: { label: t.textFormula, value: now.formula, isShown: isOf('formula'), check: checkValue },
      format: {
        label: t.textFormat,
        value: now.format,
        options: formats.map(([name], place) => [place, t[name]] as const),
        isShown: hasFormat,
      },
      fill: { label: t.textFill, value: now.fill, colors, isShown: hasOwnFormat },
      font: { label: t.textFont, value: now.font, colors, isShown: hasOwnFormat },
      color: {
        label: t.textColor,
        value: now.color,
        options: [
          ...barColors.map(([name, color]) => [color, t[name]] as const),
          ...(hasColor ? [] : [[now.color, t.textOwn] as const]),
        ],
        isShown: isOf('bar'),
      },
      scale: {
        label: t.textScale,
        value: now.scale,
        options: [...scales.map(([name], place) => [place, t[name]] as const), [ownScale, t.textOwn]],
        isShown: isOf('scale'),
      },
      lowest: { label: t.textLowest, value: now.lowest, colors, isShown: hasOwnScale },
      middle: { label: t.textMiddle, value: now.middle, colors, isShown: hasOwnScale },
      highest: { label: t.textHighest, value: now.highest, colors, isShown: hasOwnScale },
      icons: { label: t.textIcons, value: now.icons, options: named(icons), isShown: isOf('icons') },
    },
    (values, isChanged) => {
      // A new rule is added even if the form was left as it opened, since the usual values already
      // describe one. A known rule that was not altered is left alone.
      if (!known) api.kwe_addRule(requestOf(values));
      else if (isChanged) api.kwe_changeRule(known, requestOf(values));
      // Runs after submitting in either case, also when nothing was changed, and does not wait for
      // a result of the calls above.
      onDone?.();
    },
  ).show();
}
