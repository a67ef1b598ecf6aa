import {
  ECfvoType,
  EIconSetType,
  ECfOperator as Op,
  ST_TimePeriod as Period,
  ECfType as Type,
} from '../../common/base/codes/binary/spreadsheetRules.ts';
import { g_oFormatParser } from '../../common/numbers/FormatParser.ts';
import { hasAddresses } from '../external/linkTexts.ts';
import { cBoolLocal } from '../sheet/errorTexts.ts';
import { formulaEngine } from '../sheet/formulaServices.ts';
import { CellXfs } from '../styles/CellXfs.ts';
import { RgbColor } from '../styles/colors.ts';
import { Fill } from '../styles/Fill.ts';
import { Font } from '../styles/Font.ts';
import { g_StyleCache } from '../styles/StyleCache.ts';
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
  readonly fill: number | null;
  readonly font: number | null;
};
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

const sameMonth = (months: number) => (cell: string) =>
  `AND(MONTH(${cell})=MONTH(EDATE(TODAY(),${months})),YEAR(${cell})=YEAR(EDATE(TODAY(),${months})))`;
const sameDay = (days: string) => (cell: string) => `FLOOR(${cell},1)=TODAY()${days}`;
const sameWeek = (days: string) => (cell: string) =>
  `ROUNDDOWN(${cell},0)-WEEKDAY(ROUNDDOWN(${cell},0))=TODAY()-WEEKDAY(TODAY())${days}`;
const periods: Readonly<Record<keyof typeof Period, (cell: string) => string>> = {
  yesterday: sameDay('-1'),
  today: sameDay(''),
  tomorrow: sameDay('+1'),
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
export function ruleValue(typed: string, keep = asTyped): string | null {
  const text = typed.trim();
  if (text.startsWith('=')) {
    const kept = keep(text.slice(1));
    const formula = formulaEngine.read?.(kept) ?? kept;
    return typeof formula === 'string' && !hasAddresses(formula) ? formula : null;
  }
  if (!text) return null;
  const upper = text.toUpperCase();
  if (upper === cBoolLocal.t.toUpperCase()) return 'TRUE';
  if (upper === cBoolLocal.f.toUpperCase()) return 'FALSE';
  const number = g_oFormatParser.parse(text)?.value;
  return number === undefined ? quotedText(text) : String(number);
}
const quotedText = (text: string): string => `"${text.replaceAll('"', '""')}"`;

const limit = (type: number, value: string | null = null): CConditionalFormatValueObject =>
  Object.assign(new CConditionalFormatValueObject(), { Type: type, Val: value });

/** The rule that somebody chose, for cells of which the first one has this name. */
export function ruleOfRequest(
  workbook: Workbook,
  request: RuleRequest,
  cell: string,
  keep = asTyped,
): CConditionalFormattingRule {
  const rule = new CConditionalFormattingRule();
  const { fill, font } = request;
  if (request.kind === 'bar') {
    rule.type = Type.dataBar;
    const bar = Object.assign(new CDataBar(), { Color: new RgbColor(request.color) });
    bar.aCFVOs = [limit(ECfvoType.Minimum), limit(ECfvoType.Maximum)];
    rule.dataBar = bar;
    return rule;
  }
  if (request.kind === 'scale') {
    rule.type = Type.colorScale;
    rule.colorScale = new CColorScale();
    rule.colorScale.aColors = request.colors.map((color) => new RgbColor(color));
    const middle = request.colors.length > 2 ? [limit(ECfvoType.Percentile, '50')] : [];
    rule.colorScale.aCFVOs = [limit(ECfvoType.Minimum), ...middle, limit(ECfvoType.Maximum)];
    return rule;
  }
  if (request.kind === 'icons') {
    rule.type = Type.iconSet;
    const { count } = request;
    rule.iconSet = Object.assign(new CIconSet(), { IconSet: EIconSetType[request.set] });
    const steps = Array.from({ length: count }, (_, place) => Math.round((place * 100) / count));
    rule.iconSet.aCFVOs = steps.map((step) => limit(ECfvoType.Percent, String(step)));
    return rule;
  }
  const dxf = new CellXfs();
  if (fill !== null) {
    dxf.fill = new Fill();
    dxf.fill.fromColor(new RgbColor(fill));
  }
  if (font !== null) {
    dxf.font = new Font();
    dxf.font.setColor(new RgbColor(font));
  }
  rule.dxf = g_StyleCache.addXf(dxf);
  rule.dxfId = workbook.placeOfDxf(rule.dxf);
  if (request.kind === 'compare') {
    rule.type = Type.cellIs;
    rule.operator = comparisons[request.operator];
    rule.formulas = request.values.map((value) => ruleValue(value, keep) ?? '""');
  } else if (request.kind === 'text') {
    const [type, operator, formula] = matches[request.match];
    Object.assign(rule, { type, operator, text: request.text });
    rule.formulas = [formula(quotedText(request.text), cell)];
  } else if (request.kind === 'period') {
    rule.type = Type.timePeriod;
    rule.timePeriod = Period[request.period];
    rule.formulas = [periods[request.period](cell)];
  } else if (request.kind === 'duplicates') rule.type = request.isUnique ? Type.uniqueValues : Type.duplicateValues;
  else if (request.kind === 'top') {
    rule.type = Type.top10;
    rule.rank = request.count;
    if (request.isBottom) rule.bottom = true;
    if (request.isPercent) rule.percent = true;
  } else if (request.kind === 'average') {
    rule.type = Type.aboveAverage;
    if (request.isBelow) rule.aboveAverage = false;
  } else {
    rule.type = Type.expression;
    rule.formulas = [ruleValue(request.formula, keep) ?? ''];
  }
  return rule;
}
