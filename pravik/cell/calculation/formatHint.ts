import { g_oFormatParser } from '../../common/numbers/FormatParser.ts';
import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import { getFormatByStandardId } from '../../common/numbers/standardFormats.ts';
import type { Range } from '../base/Range.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { chainOf, type Node, type Pair, parseOnce } from './parse.ts';
import { tableCells } from './tableRange.ts';

// A result without a format of its own looks like what it was made from: twice an amount is an amount, today is a date.

const percentCode = '0%';
const [time, rate] = ['h:mm', '0.00%'];
/** Formats that the person's culture writes, by their numbers. */
const [date, dateTime] = [14, 22];
const standards: Readonly<Record<string, number | string>> = {
  ...Object.fromEntries(['TODAY', 'DATE', 'DATEVALUE', 'EDATE', 'EOMONTH', 'WORKDAY'].map((name) => [name, date])),
  TIME: time,
  TIMEVALUE: time,
  NOW: dateTime,
  RATE: rate,
  IRR: rate,
};
/** Functions whose result is of the kind of one argument, by its place. */
const alike: Readonly<Record<string, number>> = {
  ...Object.fromEntries(
    ['SUM', 'AVERAGE', 'MIN', 'MAX', 'MEDIAN', 'ABS', 'ROUND', 'ROUNDUP', 'ROUNDDOWN', 'IFERROR', 'SUMPRODUCT'].map(
      (name) => [name, 0],
    ),
  ),
  ...Object.fromEntries(['SUMIFS', 'AVERAGEIFS', 'MINIFS', 'MAXIFS', 'LARGE', 'SMALL'].map((name) => [name, 0])),
  ...Object.fromEntries(['IF', 'SUBTOTAL', 'NPV'].map((name) => [name, 1])),
  ...Object.fromEntries(['SUMIF', 'AVERAGEIF', 'XLOOKUP', 'PMT', 'FV', 'PV'].map((name) => [name, 2])),
  ...Object.fromEntries(['IPMT', 'PPMT'].map((name) => [name, 3])),
};

const isText = (node: Node | null | undefined): boolean => node?.kind === 'value' && typeof node.value === 'string';
const isNumber = (node: Node | null | undefined, value: number): boolean =>
  node?.kind === 'value' && node.value === value;

const isDate = (code: string | null): boolean => code !== null && oNumFormatCache.get(code).isDateTimeFormat();

const isDay = (code: string): boolean => oNumFormatCache.get(code).isDateFormat();
/** Between two days lie days, between two times hours; a day with a time is a moment. */
function betweenDates(first: string, sign: string, second: string): string | null {
  if (sign === '*' || sign === '/' || (isDay(first) && isDay(second))) return null;
  return isDay(first) || isDay(second) ? getFormatByStandardId(dateTime) : first;
}

const isShare = (code: string | null): boolean => code?.endsWith('%') === true;

/** So many of an amount are an amount, and so is a share of it. */
function ofProduct(first: string | null, second: string | null): string | null {
  if (first !== null && !isShare(first)) return first;
  return isShare(first) || !isShare(second) ? second : null;
}

/** Functions that add up, and the numbers of SUBTOTAL that count or add. */
const adding = new Set(['SUM', 'SUMIF', 'SUMIFS', 'SUMPRODUCT']);
const [countingNumbers, addingNumbers] = [
  [2, 3, 102, 103],
  [9, 109],
];
/** How many hours, minutes or seconds a day has: who multiplies a time by one of them wants their number. */
const partsOfDay = [24, 1440, 86400];

/** Times that are added or multiplied go beyond a day: hours are counted on, as no clock does. */
function asDuration(code: string | null): string | null {
  if (!isDate(code) || isDay(code!) || code!.includes('[')) return code;
  return /s/i.test(code!) ? '[h]:mm:ss' : '[h]:mm';
}

const isHalfDay = (code: string): boolean => /AM?\/P/i.test(code);
/** Whether a sum or difference of two times is no time of a clock: from 7:05 AM until 9:00 AM it isn't "1:55 AM". */
function isLength(first: string, { sign, second }: Pair, code: string): boolean {
  // Who adds hours and minutes that a formula spells out moves the hands of a clock.
  if (second.kind === 'value' || (second.kind === 'call' && second.name === 'TIME')) return false;
  return sign === '+' || (sign === '-' && isHalfDay(first) === isHalfDay(code));
}

function formatAt(ws: Worksheet | null | undefined, { r1, c1 }: Pick<Range, 'r1' | 'c1'>): string | null {
  const code = ws?.getCellFormat(r1, c1)?.num?.getFormat() ?? 'General';
  return code === 'General' || code === '@' ? null : code;
}

/** Rows that headings may take. */
const headingRows = 20;
/** How the numbers of a range look. The headings above them, which whole columns have, say nothing of that. */
function formatOf(ws: Worksheet | null | undefined, { r1, c1, r2 }: Pick<Range, 'r1' | 'c1' | 'r2'>): string | null {
  const first = formatAt(ws, { r1, c1 });
  if (first !== null || !ws || r1 === r2) return first;
  const top = ws.getRange3(r1, c1, Math.min(r2, r1 + headingRows), c1);
  const number = top._foreachNoEmpty((cell, row) => (cell.number === null ? undefined : { r1: row, c1 }));
  return number ? formatAt(ws, number) : null;
}

interface Cells {
  readonly ws: Worksheet | null | undefined;
  readonly range: Range;
}
/** The cells that a reference names; null for anything else. */
function cellsOf(node: Node | null | undefined, ws: Worksheet): Cells | null {
  if (node?.kind === 'range')
    return { ws: node.sheet === null ? ws : ws.workbook.getWorksheetByName(node.sheet), range: node.range };
  if (node?.kind !== 'table' && node?.kind !== 'name') return null;
  const table = ws.workbook.getTableByName(node.name);
  // Rows of a table look alike.
  const row = table?.getRangeWithoutHeaderFooter()?.r1 ?? 0;
  return table ? tableCells(ws.workbook, node.name, node.kind === 'table' ? node.parts : '', row) : null;
}

/** How the numbers of a column look in which somebody looks something up; the column is counted from 1. */
function columnHint(table: Node | null | undefined, column: Node | null | undefined, ws: Worksheet): string | null {
  const cells = cellsOf(table, ws);
  if (!cells) return null;
  const { r1, c1, r2, c2 } = cells.range;
  const number = c1 === c2 ? 1 : column?.kind === 'value' ? Number(column.value) : 0;
  const at = c1 + number - 1;
  return at >= c1 && at <= c2 ? formatOf(cells.ws, { r1, c1: at, r2 }) : null;
}

/** What a part of a calculation is. Dates and times may be spelled out there as texts. */
function partHint(node: Node, ws: Worksheet): string | null {
  if (node.kind !== 'value' || typeof node.value !== 'string') return hintOf(node, ws);
  const read = g_oFormatParser.parse(node.value);
  return read?.bDateTime ? read.format : null;
}

function hintOf(node: Node | null | undefined, ws: Worksheet): string | null {
  switch (node?.kind) {
    case 'range':
    case 'table': {
      const cells = cellsOf(node, ws);
      return cells && formatOf(cells.ws, cells.range);
    }
    case 'call': {
      const standard = standards[node.name];
      if (standard !== undefined) return typeof standard === 'string' ? standard : getFormatByStandardId(standard);
      if (node.name === 'VLOOKUP') return columnHint(node.args[1], node.args[2], ws);
      if (node.name === 'INDEX') return columnHint(node.args[0], node.args[2], ws);
      // What is left of whole days is a time.
      if (node.name === 'MOD' && isNumber(node.args[1], 1)) {
        const hint = hintOf(node.args[0], ws);
        return isDate(hint) ? (isDay(hint!) ? time : hint) : null;
      }
      // Where nothing is to be shown, the other result counts.
      if (node.name === 'IF' && isText(node.args[1])) return hintOf(node.args[2], ws);
      const place = alike[node.name];
      if (place === undefined) return null;
      const hint = hintOf(node.args[place] ?? node.args[0], ws);
      const number = node.name === 'SUBTOTAL' && node.args[0]?.kind === 'value' ? Number(node.args[0].value) : 0;
      if (countingNumbers.includes(number)) return null;
      return adding.has(node.name) || addingNumbers.includes(number) ? asDuration(hint) : hint;
    }
    case 'sign':
      return node.sign === '%' ? percentCode : hintOf(node.value, ws);
    case 'pair': {
      const { start, links } = chainOf(node);
      const isFactor = (part: Node): boolean => part.kind === 'value' && partsOfDay.includes(Number(part.value));
      const isCounting = isFactor(start) || links.some(({ sign, second }) => sign === '*' && isFactor(second));
      const hint = links.reduce(
        (first, link) => {
          if (!['+', '-', '*', '/'].includes(link.sign)) return null;
          const second = partHint(link.second, ws);
          if (isDate(first) && isDate(second)) {
            const code = betweenDates(first!, link.sign, second!);
            return isLength(first!, link, second!) ? asDuration(code) : code;
          }
          if (link.sign === '*') return asDuration(ofProduct(first, second));
          // One amount in another is a number.
          if (link.sign === '/' && first === second) return null;
          return first ?? (link.sign === '+' || link.sign === '-' ? second : null);
        },
        partHint(start, ws),
      );
      return isCounting && isDate(hint) ? null : hint;
    }
    default:
      return null;
  }
}

/** The code of the number format that suits a formula's result; null for the usual one. */
export const formatHint = (formula: string, ws: Worksheet): string | null => hintOf(parseOnce(formula), ws);

/** Whether a formula is the difference of two days, or one time in another: numbers that no date shows. */
export function countsTime(formula: string, ws: Worksheet): boolean {
  const node = parseOnce(formula);
  if (node?.kind !== 'pair' || hintOf(node, ws) !== null) return false;
  const { start, links } = chainOf(node);
  return links.length === 1 && isDate(partHint(start, ws)) && isDate(partHint(links[0]!.second, ws));
}
