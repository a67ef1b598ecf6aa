/*
 * Translates between a rule as people choose it and the rule object that sheets store.
 * ruleOfRequest builds the stored rule and requestOfRule reads one back, giving null where the
 * choices on offer can't express it. Typed values go through ruleValue on the way in and
 * typedValue on the way out, which shows a text bare only if typing it again would give the same
 * formula. Both directions take a function that rewords formulas, and a kind of number, so that
 * days are read and shown as days. Ranges and priority are not set here but left to the caller.
 */
import {
  ECfvoType,
  EIconSetType,
  ECfOperator as Op,
  ST_TimePeriod as Period,
  ECfType as Type,
} from '../../common/base/codes/binary/spreadsheetRules.ts';
import { type NumberKind, readEntry } from '../../common/textImport/readEntry.ts';
import { hasAddresses } from '../external/linkTexts.ts';
import { cBoolLocal } from '../sheet/cells/errorTexts.ts';
import { formulaEngine } from '../sheet/cells/formulaServices.ts';
import { CellXfs } from '../styles/CellXfs.ts';
import { RgbColor } from '../styles/colors.ts';
import { Fill } from '../styles/Fill.ts';
import { Font } from '../styles/Font.ts';
import { g_StyleCache } from '../styles/StyleCache.ts';
import { writtenAs } from '../tables/columnFilters.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import {
  CColorScale,
  CConditionalFormattingRule,
  CConditionalFormatValueObject,
  CDataBar,
  CIconSet,
} from './CConditionalFormattingRule.ts';

/** A rule as people choose it. Colors are numbers: 0xrrggbb. */
export type RuleRequest = RuleCondition & {
  /**
   * Null means that the rule sets no such color. Bars, scales and icons have no format, so both
   * colors are ignored for them.
   */
  readonly fill: number | null;
  readonly font: number | null;
};
/**
 * The kind decides which other fields there are. The number of values isn't checked by the type:
 * 'between' and 'notBetween' need two, the other comparisons one.
 */
type RuleCondition =
  | { readonly kind: 'compare'; readonly operator: keyof typeof comparisons; readonly values: readonly string[] }
  | { readonly kind: 'text'; readonly match: keyof typeof matches; readonly text: string }
  | { readonly kind: 'period'; readonly period: keyof typeof Period }
  | { readonly kind: 'duplicates'; readonly isUnique: boolean }
  | { readonly kind: 'top'; readonly isBottom: boolean; readonly isPercent: boolean; readonly count: number }
  | { readonly kind: 'average'; readonly isBelow: boolean }
  | { readonly kind: 'formula'; readonly formula: string }
  | { readonly kind: 'bar'; readonly color: number }
  /** Two colors or three, from the lowest value to the highest. */
  | { readonly kind: 'scale'; readonly colors: readonly number[] }
  | { readonly kind: 'icons'; readonly set: keyof typeof EIconSetType; readonly count: number };

/**
 * Read in both directions: by name when a rule is built, by code through nameIn when one is shown.
 * So no two names may share a code.
 */
const comparisons = {
  between: Op.Operator_between,
  notBetween: Op.Operator_notBetween,
  equal: Op.Operator_equal,
  notEqual: Op.Operator_notEqual,
  greaterThan: Op.Operator_greaterThan,
  greaterThanOrEqual: Op.Operator_greaterThanOrEqual,
  lessThan: Op.Operator_lessThan,
  lessThanOrEqual: Op.Operator_lessThanOrEqual,
} as const;

/** What texts are searched for. Programs that don't know the kind go by the formula, which speaks of the first cell. */
const matches = {
  contains: [
    Type.containsText,
    Op.Operator_containsText,
    (text: string, cell: string) => `NOT(ISERROR(SEARCH(${text},${cell})))`,
  ],
  notContains: [
    Type.notContainsText,
    Op.Operator_notContains,
    (text: string, cell: string) => `ISERROR(SEARCH(${text},${cell}))`,
  ],
  beginsWith: [
    Type.beginsWith,
    Op.Operator_beginsWith,
    (text: string, cell: string) => `LEFT(${cell},LEN(${text}))=${text}`,
  ],
  endsWith: [
    Type.endsWith,
    Op.Operator_endsWith,
    (text: string, cell: string) => `RIGHT(${cell},LEN(${text}))=${text}`,
  ],
} as const;

/**
 * The year is compared too, or a date of the same month in another year would match. EDATE carries
 * over years: in January, -1 leads to December of the year before. It also shortens days that a
 * month lacks, so 31 March still leads to February.
 */
const sameMonth = (months: number) => (cell: string) =>
  `AND(MONTH(${cell})=MONTH(EDATE(TODAY(),${months})),YEAR(${cell})=YEAR(EDATE(TODAY(),${months})))`;
/**
 * FLOOR takes the time of day off: 46086.75 counts as day 46086.
 */
const sameDay = (days: string) => (cell: string) => `FLOOR(${cell},1)=TODAY()${days}`;
/**
 * A day minus its weekday number is the same for all days from Sunday to Saturday. Thursday 46086
 * gives 46086-5=46081, and the Sunday before it 46082-1=46081. Weeks before or after differ by 7.
 */
const sameWeek = (days: string) => (cell: string) =>
  `ROUNDDOWN(${cell},0)-WEEKDAY(ROUNDDOWN(${cell},0))=TODAY()-WEEKDAY(TODAY())${days}`;
const periods: Readonly<Record<keyof typeof Period, (cell: string) => string>> = {
  yesterday: sameDay('-1'),
  today: sameDay(''),
  tomorrow: sameDay('+1'),
  // Today and the six days before it. The second condition keeps future days out, for which the
  // difference is negative and so also at most 6.
  last7Days: (cell) => `AND(TODAY()-FLOOR(${cell},1)<=6,FLOOR(${cell},1)<=TODAY())`,
  lastWeek: sameWeek('-7'),
  thisWeek: sameWeek(''),
  nextWeek: sameWeek('+7'),
  lastMonth: sameMonth(-1),
  thisMonth: sameMonth(0),
  nextMonth: sameMonth(1),
};

/** Puts a typed formula into the words of the rule's first cell. */
type Keep = (formula: string) => string;
const asTyped: Keep = (formula) => formula;

/** A typed value as formulas have it; null for what can't be read. */
export function ruleValue(typed: string, keep = asTyped, kind: NumberKind = 'number'): string | null {
  // Spaces around the entry are dropped, also for texts: ' late ' is compared as 'late'.
  const text = typed.trim();
  if (text.startsWith('=')) {
    const kept = keep(text.slice(1));
    // Where the engine gives nothing, the formula stays as it was worded. A result that is no
    // string, or a formula with addresses in it, makes the whole value unreadable.
    const formula = formulaEngine.read?.(kept) ?? kept;
    return typeof formula === 'string' && !hasAddresses(formula) ? formula : null;
  }
  if (!text) return null;
  // Logical values are tried before numbers and texts, in the words of the user's language but
  // written as TRUE and FALSE. Quoted, they would only equal texts.
  const upper = text.toUpperCase();
  if (upper === cBoolLocal.t.toUpperCase()) return 'TRUE';
  if (upper === cBoolLocal.f.toUpperCase()) return 'FALSE';
  // The kind settles entries that could be either: with German settings, '5.3' is a day among
  // dates and an amount among numbers.
  const number = readEntry(text, kind)?.value;
  return number === undefined ? quotedText(text) : String(number);
}
/**
 * Quotes within a text are doubled, as formulas want them: a"b becomes "a""b".
 */
const quotedText = (text: string): string => `"${text.replaceAll('"', '""')}"`;

/**
 * The lowest and the highest value are found in the cells, so such limits need no value of their
 * own.
 */
const limit = (type: number, value: string | null = null): CConditionalFormatValueObject =>
  Object.assign(new CConditionalFormatValueObject(), { Type: type, Val: value });

/** A formula of a rule as somebody would type it. */
function typedValue(formula: string, show: Keep, kind: NumberKind): string {
  // Matches only a formula that is one single text. "a"&"b" doesn't match, since a quote inside
  // has to be doubled.
  const text = /^"((?:[^"]|"")*)"$/s.exec(formula)?.[1]?.replaceAll('""', '"');
  // The text "5" must not be shown as 5, which would be read as a number. The round trip notices
  // this, and it is shown as ="5" instead.
  if (text !== undefined && ruleValue(text, asTyped, kind) === formula) return text;
  // Number turns a blank string into 0, so a blank formula is kept from showing up as one.
  const number = formula.trim() ? Number(formula) : Number.NaN;
  return Number.isFinite(number) ? writtenAs(kind, number) : `=${show(formula)}`;
}

const nameIn = <Names extends Readonly<Record<string, unknown>>>(names: Names, wanted: unknown): keyof Names | null =>
  Object.keys(names).find((name) => names[name] === wanted) ?? null;

/** What people choose for such a rule, for cells with numbers of a kind; null where there is more to it. */
export function requestOfRule(
  rule: CConditionalFormattingRule,
  show = asTyped,
  kind: NumberKind = 'number',
): RuleRequest | null {
  // A condition of null makes the whole request null, whatever the colors are.
  const condition = conditionOf(rule, show, kind);
  const [fill, font] = [rule.dxf?.fill?.bg()?.rgb ?? null, rule.dxf?.font?.c?.rgb ?? null];
  return condition && { ...condition, fill, font };
}
function conditionOf(rule: CConditionalFormattingRule, show: Keep, kind: NumberKind): RuleCondition | null {
  const { type, formulas, text } = rule;
  const operator = nameIn(comparisons, rule.operator);
  // The first entry of each match is the type of rule, which is enough to tell the four apart.
  const match = Object.keys(matches).find((name) => matches[name as keyof typeof matches][0] === type);
  const period = nameIn(Period, rule.timePeriod);
  if (type === Type.cellIs && operator)
    return { kind: 'compare', operator, values: formulas.map((formula) => typedValue(formula, show, kind)) };
  // Without a stored text there is nothing to show as a search, and the rule falls through to its
  // formula at the end.
  if (match && text !== null) return { kind: 'text', match: match as keyof typeof matches, text };
  if (type === Type.timePeriod && period) return { kind: 'period', period };
  if (type === Type.duplicateValues || type === Type.uniqueValues)
    return { kind: 'duplicates', isUnique: type === Type.uniqueValues };
  // A flag that is missing counts as not set, and a missing rank as 10.
  if (type === Type.top10)
    return { kind: 'top', isBottom: rule.bottom === true, isPercent: rule.percent === true, count: rule.rank ?? 10 };
  // Rules that count standard deviations, or include the average itself, have no counterpart among
  // the choices. Null says so, rather than showing them as something simpler.
  if (type === Type.aboveAverage)
    return rule.stdDev || rule.equalAverage ? null : { kind: 'average', isBelow: rule.aboveAverage === false };
  if (rule.dataBar?.Color) return { kind: 'bar', color: rule.dataBar.Color.rgb };
  if (rule.colorScale) return { kind: 'scale', colors: rule.colorScale.aColors.map(({ rgb }) => rgb) };
  const set = nameIn(EIconSetType, rule.iconSet?.IconSet);
  // An icon set without a known name gives null here and doesn't go on to the formula.
  if (rule.iconSet) return set && { kind: 'icons', set, count: rule.iconSet.aCFVOs.length };
  // All others say with a formula what they look for.
  return formulas[0] ? { kind: 'formula', formula: `=${show(formulas[0])}` } : null;
}

/** The format of a rule with other colors; all else that it says stays. */
function formatWith(known: CellXfs | null, fill: number | null, font: number | null): CellXfs {
  const dxf = known?.withSameParts() ?? new CellXfs();
  // The fill is replaced only if its color differs, so that a fill with more to it than a color
  // survives a change of something else.
  if ((dxf.fill?.bg()?.rgb ?? null) !== fill) {
    dxf.fill = fill === null ? null : new Fill();
    if (fill !== null) dxf.fill?.fromColor(new RgbColor(fill));
  }
  if ((dxf.font?.c?.rgb ?? null) !== font) {
    // The font is cloned before it is colored, so the known format keeps its own, and bold or
    // italic carry over. A color of null removes just the color, not the font.
    dxf.font = dxf.font?.clone() ?? new Font();
    dxf.font.setColor(font === null ? null : new RgbColor(font));
  }
  return g_StyleCache.addXf(dxf);
}

/**
 * The rule that somebody chose, for cells of which the first one has this name. Of one that it changes, it keeps what people
 * don't choose, such as the value at which a bar is full.
 */
export function ruleOfRequest(
  workbook: Workbook,
  request: RuleRequest,
  cell: string,
  keep = asTyped,
  known: CConditionalFormattingRule | null = null,
  kind: NumberKind = 'number',
): CConditionalFormattingRule {
  const rule = new CConditionalFormattingRule();
  const { fill, font } = request;
  // Bars, scales and icons return early: they get no format, and so no place among those of the
  // workbook.
  if (request.kind === 'bar') {
    rule.type = Type.dataBar;
    const usual = { aCFVOs: [limit(ECfvoType.Minimum), limit(ECfvoType.Maximum)] };
    const before = known?.dataBar;
    const Color = new RgbColor(request.color);
    // Later sources win: the settings of the known bar, or else the usual limits, and over them
    // the chosen color.
    rule.dataBar = Object.assign(new CDataBar(), before ?? usual, { Color });
    // A frame in the color of the bar stays so.
    if (before?.BorderColor && before.BorderColor.rgb === before.Color?.rgb) rule.dataBar.BorderColor = Color;
    return rule;
  }
  if (request.kind === 'scale') {
    rule.type = Type.colorScale;
    rule.colorScale = new CColorScale();
    rule.colorScale.aColors = request.colors.map((color) => new RgbColor(color));
    // Three colors need a limit between the ends, here the median.
    const middle = request.colors.length > 2 ? [limit(ECfvoType.Percentile, '50')] : [];
    const limits = known?.colorScale?.aCFVOs;
    // Known limits are kept only if there are as many as colors. Going from two colors to three
    // starts again with the usual ones.
    rule.colorScale.aCFVOs =
      limits?.length === request.colors.length
        ? limits
        : [limit(ECfvoType.Minimum), ...middle, limit(ECfvoType.Maximum)];
    return rule;
  }
  if (request.kind === 'icons') {
    rule.type = Type.iconSet;
    const { count } = request;
    // Equal steps from 0, each the lower bound of its icon: five icons give 0, 20, 40, 60 and 80,
    // three give 0, 33 and 67.
    const steps = Array.from({ length: count }, (_, place) => Math.round((place * 100) / count));
    const usual = { aCFVOs: steps.map((step) => limit(ECfvoType.Percent, String(step))) };
    // Thresholds of the known rule stay if the number of icons does, so another set with as many
    // icons changes only the pictures. The list of single icons is emptied in any case.
    const like = known?.iconSet?.aCFVOs.length === count ? known.iconSet : usual;
    rule.iconSet = Object.assign(new CIconSet(), like, { IconSet: EIconSetType[request.set], aIconSets: [] });
    return rule;
  }
  rule.dxf = formatWith(known?.dxf ?? null, fill, font);
  // The rule refers to its format by its place in the workbook, so the format has to be final
  // before it is asked for.
  rule.dxfId = workbook.placeOfDxf(rule.dxf);
  if (request.kind === 'compare') {
    rule.type = Type.cellIs;
    rule.operator = comparisons[request.operator];
    // A value that can't be read becomes an empty text, so that the number of formulas still fits
    // the operator.
    rule.formulas = request.values.map((value) => ruleValue(value, keep, kind) ?? '""');
  } else if (request.kind === 'text') {
    const [type, operator, formula] = matches[request.match];
    Object.assign(rule, { type, operator, text: request.text });
    // The rule holds the text as typed, while the formula has it quoted: 'AP' from A1 on gives
    // NOT(ISERROR(SEARCH("AP",A1))).
    rule.formulas = [formula(quotedText(request.text), cell)];
  } else if (request.kind === 'period') {
    rule.type = Type.timePeriod;
    rule.timePeriod = Period[request.period];
    rule.formulas = [periods[request.period](cell)];
  } else if (request.kind === 'duplicates') rule.type = request.isUnique ? Type.uniqueValues : Type.duplicateValues;
  else if (request.kind === 'top') {
    rule.type = Type.top10;
    rule.rank = request.count;
    // These flags are set only when they apply. Reading a rule back takes a missing one as false,
    // so both directions agree.
    if (request.isBottom) rule.bottom = true;
    if (request.isPercent) rule.percent = true;
  } else if (request.kind === 'average') {
    rule.type = Type.aboveAverage;
    if (request.isBelow) rule.aboveAverage = false;
  } else {
    rule.type = Type.expression;
    // The formula has to begin with an equals sign: A1>0 without one would be taken for a text and
    // quoted. One that can't be read leaves an empty formula.
    rule.formulas = [ruleValue(request.formula, keep) ?? ''];
  }
  return rule;
}
