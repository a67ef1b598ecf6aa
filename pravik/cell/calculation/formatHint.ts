import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import { getFormatByStandardId } from '../../common/numbers/standardFormats.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { chainOf, type Node, parseFormula } from './parse.ts';

// A result without a format of its own looks like what it was made from: twice an amount is an amount, today is a date.

const percentCode = '0%';
const [date, time, dateTime] = [14, 18, 22];
const dated: Readonly<Record<string, number>> = {
  ...Object.fromEntries(['TODAY', 'DATE', 'DATEVALUE', 'EDATE', 'EOMONTH', 'WORKDAY'].map((name) => [name, date])),
  TIME: time,
  TIMEVALUE: time,
  NOW: dateTime,
};
/** Functions whose result is of the kind of one argument, by its place. */
const alike: Readonly<Record<string, number>> = {
  ...Object.fromEntries(
    ['SUM', 'AVERAGE', 'MIN', 'MAX', 'MEDIAN', 'ABS', 'ROUND', 'ROUNDUP', 'ROUNDDOWN', 'IFERROR', 'SUMPRODUCT'].map(
      (name) => [name, 0],
    ),
  ),
  IF: 1,
  SUBTOTAL: 1,
  SUMIF: 2,
};

const isDate = (code: string | null): boolean => code !== null && oNumFormatCache.get(code).isDateTimeFormat();

function hintOf(node: Node | null | undefined, ws: Worksheet): string | null {
  switch (node?.kind) {
    case 'range': {
      const sheet = node.sheet === null ? ws : ws.workbook.getWorksheetByName(node.sheet);
      const code = sheet?.getCellFormat(node.range.r1, node.range.c1)?.num?.getFormat() ?? 'General';
      return code === 'General' || code === '@' ? null : code;
    }
    case 'call': {
      const standard = dated[node.name];
      if (standard !== undefined) return getFormatByStandardId(standard);
      const place = alike[node.name];
      return place === undefined ? null : hintOf(node.args[place] ?? node.args[0], ws);
    }
    case 'sign':
      return node.sign === '%' ? percentCode : hintOf(node.value, ws);
    case 'pair': {
      const { start, links } = chainOf(node);
      return links.reduce(
        (first, link) => {
          if (!['+', '-', '*', '/'].includes(link.sign)) return null;
          const second = hintOf(link.second, ws);
          // Between two dates lie days.
          if (isDate(first) && isDate(second)) return null;
          return first ?? (link.sign === '+' || link.sign === '-' ? second : null);
        },
        hintOf(start, ws),
      );
    }
    default:
      return null;
  }
}

/** The code of the number format that suits a formula's result; null for the usual one. */
export const formatHint = (formula: string, ws: Worksheet): string | null => hintOf(parseFormula(formula), ws);
