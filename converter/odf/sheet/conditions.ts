import { named } from '#pravik/common/base/named.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { hexColor } from '../base/measures.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import type { CellStyles } from './CellStyles.ts';
import { columnName, columnNumber, formulaToA1, type Shift } from './formulas.ts';

export const operators: Readonly<Record<string, string>> = named({
  '=': 'equal',
  '!=': 'notEqual',
  '<>': 'notEqual',
  '<': 'lessThan',
  '>': 'greaterThan',
  '<=': 'lessThanOrEqual',
  '>=': 'greaterThanOrEqual',
});

export interface CellPlace {
  row: number;
  column: number;
}

/** The row and the column of a reference to one cell, both from 1. */
export function placeOf(reference: string | undefined): CellPlace | undefined {
  const parts = /\$?([A-Za-z]{1,3})\$?(\d+)$/.exec(reference ?? '');
  return parts ? { column: columnNumber(parts[1]!), row: Number(parts[2]) } : undefined;
}

/** The arguments of a condition: semicolons or commas outside of brackets and texts divide them. */
export function splitArguments(text: string): string[] {
  const found = [''];
  let depth = 0;
  for (const [part] of text.matchAll(/"(?:[^"]|"")*"|\[[^\]]*\]|[\s\S]/g)) {
    if ('({'.includes(part)) depth++;
    else if (')}'.includes(part)) depth--;
    if ((part === ',' || part === ';') && depth === 0) found.push('');
    else found[found.length - 1] += part;
  }
  return found;
}

/** One condition of a style or of a range, as a rule. */
export function ruleElement(
  condition: string,
  first: CellPlace,
  base: CellPlace | undefined,
  styles: CellStyles,
  style: string,
  priority: number,
): XmlElement | undefined {
  const shift: Shift = base
    ? { rows: first.row - base.row, columns: first.column - base.column }
    : { rows: 0, columns: 0 };
  const formula = (text: string): XmlElement => xml('formula', {}, formulaToA1(text.trim(), shift));
  const text = condition.replace(/^\w+:(?!:)/, '').trim();
  const rule = (attributes: Record<string, string | number | undefined>, ...content: XmlElement[]): XmlElement =>
    xml('cfRule', { type: 'cellIs', dxfId: styles.difference(style), priority, ...attributes }, ...content);
  const call = /^([a-z-]+(?:\(\))?)\s*\(([\s\S]*)\)$/i.exec(text);
  const name = call?.[1] ?? text;
  const inner = call?.[2] ?? '';
  if (/^(is-true-formula|formula-is)$/.test(name)) return rule({ type: 'expression' }, formula(inner));
  const between = /(not-)?between$/.exec(name);
  if (between)
    return rule({ operator: between[1] ? 'notBetween' : 'between' }, ...splitArguments(inner).slice(0, 2).map(formula));
  const compared = /^(?:cell-content\(\)|value\(\))?\s*(!=|<>|<=|>=|=|<|>)([\s\S]*)$/.exec(text);
  if (compared) return rule({ operator: operators[compared[1]!] }, formula(compared[2]!));
  const cell = `${columnName(first.column)}${first.row}`;
  const letters = inner.replace(/^"|"$/g, '');
  switch (name) {
    case 'duplicate':
      return rule({ type: 'duplicateValues' });
    case 'unique':
      return rule({ type: 'uniqueValues' });
    case 'top-elements':
    case 'bottom-elements':
    case 'top-percent':
    case 'bottom-percent': {
      const isBottom = name.startsWith('bottom') ? 1 : undefined;
      return rule({
        type: 'top10',
        rank: Number.parseInt(inner, 10) || 10,
        bottom: isBottom,
        percent: name.endsWith('percent') ? 1 : undefined,
      });
    }
    case 'above-average':
    case 'below-average':
    case 'above-equal-average':
    case 'below-equal-average':
      return rule({
        type: 'aboveAverage',
        aboveAverage: name.startsWith('below') ? 0 : undefined,
        equalAverage: name.includes('equal') ? 1 : undefined,
      });
    case 'contains-text':
      return rule(
        { type: 'containsText', operator: 'containsText', text: letters },
        xml('formula', {}, `NOT(ISERROR(SEARCH("${letters}",${cell})))`),
      );
    case 'not-contains-text':
      return rule(
        { type: 'notContainsText', operator: 'notContains', text: letters },
        xml('formula', {}, `ISERROR(SEARCH("${letters}",${cell}))`),
      );
    case 'begins-with':
      return rule(
        { type: 'beginsWith', operator: 'beginsWith', text: letters },
        xml('formula', {}, `LEFT(${cell},${letters.length})="${letters}"`),
      );
    case 'ends-with':
      return rule(
        { type: 'endsWith', operator: 'endsWith', text: letters },
        xml('formula', {}, `RIGHT(${cell},${letters.length})="${letters}"`),
      );
    case 'is-error':
      return rule({ type: 'containsErrors' }, xml('formula', {}, `ISERROR(${cell})`));
    case 'is-no-error':
      return rule({ type: 'notContainsErrors' }, xml('formula', {}, `NOT(ISERROR(${cell}))`));
  }
  return undefined;
}

const valueTypes: Readonly<Record<string, string>> = named({
  minimum: 'min',
  maximum: 'max',
  'auto-minimum': 'min',
  'auto-maximum': 'max',
  number: 'num',
  percent: 'percent',
  percentile: 'percentile',
  formula: 'formula',
});

/** Bars know ends that are worked out with zero in mind. */
const automatic: Readonly<Record<string, string>> = named({ 'auto-minimum': 'autoMin', 'auto-maximum': 'autoMax' });

function valueElement(entry: OdfElement, isOfBar: boolean): XmlElement {
  const written = entry.get('calcext:type') ?? '';
  const type = (isOfBar ? automatic[written] : undefined) ?? valueTypes[written] ?? 'num';
  const val = entry.get('calcext:value');
  return xml('cfvo', {
    type,
    val: /m(in|ax)$/i.test(type) ? undefined : type === 'formula' ? formulaToA1(val ?? '0') : val,
  });
}

const periods: Readonly<Record<string, string>> = named({
  ...{ today: 'today', yesterday: 'yesterday', tomorrow: 'tomorrow', 'last-7-days': 'last7Days' },
  ...{ 'this-week': 'thisWeek', 'last-week': 'lastWeek', 'next-week': 'nextWeek' },
  ...{ 'this-month': 'thisMonth', 'last-month': 'lastMonth', 'next-month': 'nextMonth' },
});
/** Spans that only a formula tells there, by the years that they lie from now. */
const years: Readonly<Record<string, number>> = named({ 'this-year': 0, 'last-year': -1, 'next-year': 1 });

/** A rule for dates of some days, weeks or months around now. */
export function periodElement(
  node: OdfElement,
  first: CellPlace,
  styles: CellStyles,
  priority: number,
): XmlElement | undefined {
  const span = node.get('calcext:date') ?? '';
  const dxfId = styles.difference(node.get('calcext:style') ?? '');
  const cell = `${columnName(first.column)}${first.row}`;
  const year = years[span];
  if (year !== undefined)
    return xml(
      'cfRule',
      { type: 'expression', dxfId, priority },
      xml('formula', {}, `YEAR(${cell})=YEAR(TODAY())+${year}`),
    );
  const timePeriod = periods[span];
  if (!timePeriod) return undefined;
  const week = `TODAY()-WEEKDAY(TODAY())`;
  const month = (moved: number): string =>
    `AND(YEAR(${cell})=YEAR(EDATE(TODAY(),${moved})),MONTH(${cell})=MONTH(EDATE(TODAY(),${moved})))`;
  const days = (from: string, to: string): string => `AND(FLOOR(${cell},1)>=${from},FLOOR(${cell},1)<=${to})`;
  const formulas: Readonly<Record<string, string>> = {
    today: `FLOOR(${cell},1)=TODAY()`,
    yesterday: `FLOOR(${cell},1)=TODAY()-1`,
    tomorrow: `FLOOR(${cell},1)=TODAY()+1`,
    last7Days: days('TODAY()-6', 'TODAY()'),
    thisWeek: days(`${week}+1`, `${week}+7`),
    lastWeek: days(`${week}-6`, week),
    nextWeek: days(`${week}+8`, `${week}+14`),
    thisMonth: month(0),
    lastMonth: month(-1),
    nextMonth: month(1),
  };
  return xml('cfRule', { type: 'timePeriod', dxfId, priority, timePeriod }, xml('formula', {}, formulas[timePeriod]));
}

/** Sets of symbols that the older language of rules does not know. */
const laterIcons = new Set(['3Stars', '3Triangles', '5Boxes']);

/** Scales of colours, bars and symbols within cells. */
export function scaleElement(node: OdfElement, priority: number): XmlElement | undefined {
  const color = (value: string | undefined): XmlElement => xml('color', { rgb: `FF${hexColor(value) ?? '638EC6'}` });
  const entries = node.children;
  const isBar = node.name === 'calcext:data-bar';
  const values = entries.map((entry) => valueElement(entry, isBar));
  const get = (name: string): string | undefined => node.get(`calcext:${name}`);
  const isOff = (name: string): 0 | undefined => (get(name) === 'false' ? 0 : undefined);
  if (values.length < 2) return undefined;
  switch (node.name) {
    case 'calcext:color-scale':
      return xml(
        'cfRule',
        { type: 'colorScale', priority },
        xml('colorScale', {}, ...values, ...entries.map((entry) => color(entry.get('calcext:color')))),
      );
    case 'calcext:data-bar':
      return xml(
        'cfRule',
        { type: 'dataBar', priority },
        xml(
          'dataBar',
          {
            minLength: get('min-length') ?? 0,
            maxLength: get('max-length') ?? 100,
            showValue: isOff('show-value'),
            gradient: isOff('gradient'),
            axisPosition: named({ middle: 'middle', none: 'none' })[get('axis-position') ?? ''],
          },
          ...values.slice(0, 2),
          color(get('positive-color')),
          ...['negative-color', 'axis-color'].flatMap((name) => {
            const own = hexColor(get(name));
            return own ? xml(name === 'axis-color' ? 'axisColor' : 'negativeFillColor', { rgb: `FF${own}` }) : [];
          }),
        ),
      );
    case 'calcext:icon-set': {
      const name = get('icon-set-type') ?? '3TrafficLights1';
      const iconSet = /Smilies$/.test(name) ? '3Symbols2' : name;
      return xml(
        'cfRule',
        { type: 'iconSet', priority, isExt: laterIcons.has(iconSet) ? 1 : undefined },
        xml('iconSet', { iconSet, showValue: isOff('show-value') }, ...values),
      );
    }
  }
  return undefined;
}
