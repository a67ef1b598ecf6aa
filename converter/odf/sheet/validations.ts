/*
 * Turns an ODF validation rule into a dataValidation element for the given ranges. The condition
 * is parsed from text into a type, an operator and formulas, which are then moved from the rule's
 * base cell to the corner of the ranges. Messages for input and errors are added from the rule's
 * children.
 */
import { named } from '#pravik/common/base/named.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import { operators, placeOf, splitArguments } from './conditions.ts';
import { formulaToA1 } from './formulas.ts';
import { type CellRange, cornerOf, rangesName } from './ranges.ts';

// What people may enter into cells

const kinds: Readonly<Record<string, string>> = named({
  'whole-number': 'whole',
  'decimal-number': 'decimal',
  date: 'date',
  time: 'time',
});

/**
 * The operator is absent for lists and custom formulas, which have one formula; "between" and its
 * opposite take up to two.
 */
interface Condition {
  type: string;
  operator?: string | undefined;
  formulas: readonly string[];
}

function readCondition(written: string): Condition | undefined {
  // Drops a namespace prefix such as "of:", but leaves a double colon alone.
  const text = written.replace(/^\w+:(?!:)/, '').trim();
  const call = /^([a-z-]+)\(([\s\S]*)\)$/.exec(text);
  const inner = call?.[2] ?? '';
  if (call?.[1] === 'is-true-formula') return { type: 'custom', formulas: [inner] };
  if (call?.[1] === 'cell-content-is-in-list') {
    const entries = splitArguments(inner);
    // Quoted texts merge into a single quoted list, so "a" and "b" become "a,b". If even one entry
    // is not quoted, the arguments stay whole as a formula.
    const isOfTexts = entries.every((entry) => /^\s*"[\s\S]*"\s*$/.test(entry));
    return {
      type: 'list',
      formulas: [isOfTexts ? `"${entries.map((one) => one.trim().slice(1, -1)).join()}"` : inner],
    };
  }
  // From "cell-content-is-whole-number() and cell-content()>=5" the kind is "whole-number" and the
  // limits are "cell-content()>=5". Without such a start the limits are the whole text, which is
  // how conditions on text length get through.
  const [, kind = '', limits = text] = /^cell-content-is-([a-z-]+)\(\)(?:\s+and\s+([\s\S]*))?$/.exec(text) ?? [];
  const type = limits.startsWith('cell-content-text-length') ? 'textLength' : kinds[kind];
  if (!type) return undefined;
  const between = /^cell-content(?:-text-length)?-is-(not-)?between\(([\s\S]*)\)$/.exec(limits);
  if (between)
    return { type, operator: between[1] ? 'notBetween' : 'between', formulas: splitArguments(between[2]!).slice(0, 2) };
  // Longer signs come first, or "<=5" would be read as "<" with "=5".
  const compared = /^cell-content(?:-text-length)?\(\)\s*(!=|<=|>=|=|<|>)([\s\S]*)$/.exec(limits);
  return compared ? { type, operator: operators[compared[1]!], formulas: [compared[2]!] } : undefined;
}

const words = (message: OdfElement | undefined): string | undefined =>
  message
    ?.all('text:p')
    .map(({ text }) => text)
    .join('\n') || undefined;
/**
 * A message counts as shown unless its display is "false", so a missing attribute shows it.
 */
const isShown = (message: OdfElement | undefined): 1 | undefined =>
  message && message.get('table:display') !== 'false' ? 1 : undefined;

/** The rule of some cells; nothing for one that cannot be told. */
export function validationElement(rule: OdfElement, ranges: readonly CellRange[]): XmlElement | undefined {
  const { type, operator, formulas = [] } = readCondition(rule.get('table:condition') ?? '') ?? {};
  const help = rule.child('table:help-message');
  const warning = rule.child('table:error-message');
  // A rule whose condition cannot be read is still kept for its help message, then without type or
  // formulas.
  if (ranges.length === 0 || (!type && !help)) return undefined;
  const corner = cornerOf(ranges.map(({ from }) => from));
  const base = placeOf(rule.get('table:base-cell-address')) ?? corner;
  // With base B2 and corner B5 the shift is 3 rows and 0 columns. Without a base cell it is zero.
  const shift = { rows: corner.row - base.row, columns: corner.column - base.column };
  // Only "warning" and "information" are written below; any other style is left out, which the
  // format takes as "stop".
  const style = warning?.get('table:message-type');
  return xml(
    'dataValidation',
    {
      type,
      errorStyle: style === 'warning' || style === 'information' ? style : undefined,
      operator,
      allowBlank: rule.get('table:allow-empty-cell') === 'false' ? undefined : 1,
      showDropDown: rule.get('table:display-list') === 'none' ? 1 : undefined,
      showInputMessage: isShown(help),
      showErrorMessage: isShown(warning),
      errorTitle: warning?.get('table:title'),
      error: words(warning),
      promptTitle: help?.get('table:title'),
      prompt: words(help),
      sqref: rangesName(ranges),
    },
    formulas.map((text, index) => xml(`formula${index + 1}`, {}, formulaToA1(text.trim(), shift))),
  );
}
