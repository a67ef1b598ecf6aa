import { g_oFormatParser } from '../../common/numbers/FormatParser.ts';
import { getFormatByStandardId } from '../../common/numbers/standardFormats.ts';
import { Range } from '../base/Range.ts';
import { ownerOfNames } from '../external/linkTexts.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import {
  areAlike,
  asDuration,
  betweenDates,
  isConverted,
  isDate,
  isDay,
  isRate,
  ofOneOf,
  ofProduct,
  ofQuotient,
  ofSum,
} from './formatKinds.ts';
import { chainOf, type Node, type Pair, parseOnce } from './parse.ts';
import { sheetSpan } from './sheetSpan.ts';
import { tableCells } from './tableRange.ts';

// A result without a format of its own looks like what it was made from: twice an amount is an amount, today is a date.

const percentCode = '0%';
const [time, rate] = ['h:mm', '0.00%'];
/** Formats that the person's culture writes, by their numbers. */
const [date, dateTime] = [14, 22];
const standards: Readonly<Record<string, number | string>> = {
  ...Object.fromEntries(['TODAY', 'DATE', 'DATEVALUE'].map((name) => [name, date])),
  TIME: time,
  TIMEVALUE: time,
  NOW: dateTime,
  ...Object.fromEntries(['RATE', 'IRR', 'XIRR', 'MIRR', 'RRI'].map((name) => [name, rate])),
};
/** Functions that give a day so many days or months from another one. */
const movingDays = new Set(['EDATE', 'EOMONTH', 'WORKDAY']);
/** Functions that round to a multiple of their second argument. */
const stepping = ['MROUND', 'CEILING', 'FLOOR'];
/** Functions whose result is of the kind of one argument, by its place. */
const alike: Readonly<Record<string, number>> = {
  ...Object.fromEntries(['ABS', 'ROUND', 'ROUNDUP', 'ROUNDDOWN'].map((name) => [name, 0])),
  ...Object.fromEntries(stepping.map((name) => [name, 0])),
  ...Object.fromEntries(['SUMIFS', 'AVERAGEIFS', 'MINIFS', 'MAXIFS', 'LARGE', 'SMALL'].map((name) => [name, 0])),
  ...Object.fromEntries(['SUBTOTAL', 'NPV', 'XNPV'].map((name) => [name, 1])),
  ...Object.fromEntries(['SUMIF', 'AVERAGEIF', 'PMT', 'FV', 'PV'].map((name) => [name, 2])),
  ...Object.fromEntries(['IPMT', 'PPMT'].map((name) => [name, 3])),
};
/** Functions whose result is one of their arguments or made of all of them, by the place where these begin. */
const several: Readonly<Record<string, number>> = {
  ...Object.fromEntries(['SUM', 'AVERAGE', 'MIN', 'MAX', 'MEDIAN', 'IFERROR', 'IFNA'].map((name) => [name, 0])),
  ...Object.fromEntries(['IF', 'CHOOSE'].map((name) => [name, 1])),
};

const isNumber = (node: Node | null | undefined, value: number): boolean =>
  node?.kind === 'value' && node.value === value;

/** Functions that add up, and the numbers of SUBTOTAL that count or add. */
const adding = new Set(['SUM', 'SUMIF', 'SUMIFS']);
const [countingNumbers, addingNumbers] = [
  [2, 3, 102, 103],
  [9, 109],
];
/** How many hours, minutes or seconds a day has: who multiplies a time by one of them wants their number. */
const partsOfDay = [24, 1440, 86400];

const isHalfDay = (code: string): boolean => /AM?\/P/i.test(code);
/** Whether a sum or difference of two times is no time of a clock: from 7:05 AM until 9:00 AM it isn't "1:55 AM". */
function isLength(first: string, { sign, second }: Pair, code: string): boolean {
  // Who adds hours and minutes that a formula spells out moves the hands of a clock.
  if (second.kind === 'value' || (second.kind === 'call' && second.name === 'TIME')) return false;
  return sign === '+' || (sign === '-' && isHalfDay(first) === isHalfDay(code));
}

/** A format that hides its numbers would hide the result, too. */
const codeOf = (code: string | null | undefined): string | null =>
  !code || code === 'General' || code === '@' || code.startsWith(';') ? null : code;

/** So many cells tell how the numbers of a long list look. */
const enoughCells = 200;
/** How the numbers of a range look, if there are any. Texts say nothing of that. Null where some don't look like the first. */
function lookOf(
  { ws, range: { r1, c1, r2, c2 } }: Cells,
  isLike: (first: string, other: string) => boolean,
): string | null | undefined {
  let first: string | undefined;
  let left = enoughCells;
  const isMixed = ws?.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell) => {
    if (left-- === 0) return false;
    if (cell.number === null) return undefined;
    const code = cell.getNumFormatStr();
    first ??= code;
    return isLike(first, code) ? undefined : true;
  });
  return isMixed === true ? null : first;
}

/** How the result looks for which cells are taken together. Those that have a format may wait for their numbers. */
function formatOf(cells: Cells): string | null {
  const { ws, range } = cells;
  const look = lookOf(cells, areAlike);
  if (look !== undefined || !ws) return codeOf(look);
  const { r1, c1 } = range;
  const isText = ws.getRange3(r1, c1, r1, c1).ofFirstCell((cell) => cell.text !== null && !cell.isFormula());
  return isText ? null : codeOf(ws.getCellFormat(r1, c1)?.num?.getFormat());
}

interface Cells {
  readonly ws: Worksheet | null | undefined;
  readonly range: Range;
}
/** The cells that a reference names; null for anything else. */
export function cellsOf(node: Node | null | undefined, ws: Worksheet): Cells | null {
  if (node?.kind === 'range')
    return { ws: node.sheet === null ? ws : ws.workbook.getWorksheetByName(node.sheet), range: node.range };
  if (node?.kind !== 'table' && node?.kind !== 'name') return null;
  const table = ws.workbook.getTableByName(node.name);
  if (!table) {
    const stored =
      node.kind === 'name' && ws.workbook.dependencyFormulas.nameOf(node.name, ownerOfNames(node.sheet, ws));
    const named = stored ? parseOnce(stored) : null;
    return named?.kind === 'range' ? cellsOf(named, ws) : null;
  }
  // Rows of a table look alike.
  const row = table.getRangeWithoutHeaderFooter()?.r1 ?? 0;
  return tableCells(ws.workbook, node.name, node.kind === 'table' ? node.parts : '', row);
}

/** How a number looks that somebody looks up in a range. Rows and columns are counted from 1; those that are spelled out count. */
function lookupHint(table: Node | null | undefined, row: Part, column: Part, ws: Worksheet): string | null {
  const cells = cellsOf(table, ws);
  if (!cells) return null;
  const { r1, c1, r2, c2 } = cells.range;
  const placeOf = (part: Part, first: number, last: number): [first: number, last: number] => {
    const number = part?.kind === 'value' ? Number(part.value) : 0;
    return number > 0 ? [first + number - 1, first + number - 1] : [first, last];
  };
  // The only number for a single row is that of the column.
  const [rows, columns] = r1 === r2 && !column ? [null, row] : [row, column];
  const [top, bottom] = placeOf(rows, r1, r2);
  const [left, right] = placeOf(columns, c1, c2);
  return bottom <= r2 && right <= c2
    ? codeOf(lookOf({ ws: cells.ws, range: new Range(left, top, right, bottom) }, Object.is))
    : null;
}
type Part = Node | null | undefined;

/** What a part of a calculation is. Dates and times may be spelled out there as texts. */
function partHint(node: Node, ws: Worksheet): string | null {
  if (node.kind !== 'value' || typeof node.value !== 'string') return hintOf(node, ws);
  const read = g_oFormatParser.parse(node.value);
  return read?.bDateTime ? read.format : null;
}

function hintOf(node: Node | null | undefined, ws: Worksheet): string | null {
  switch (node?.kind) {
    case 'range':
    case 'name':
    case 'table': {
      if (node.kind === 'range') {
        const { sheet, range } = node;
        const span = sheetSpan(ws.workbook, sheet);
        if (span) return ofOneOf(span.map((one) => formatOf({ ws: one, range })));
      }
      const cells = cellsOf(node, ws);
      return cells && formatOf(cells);
    }
    case 'call': {
      const standard = standards[node.name];
      if (standard !== undefined) return typeof standard === 'string' ? standard : getFormatByStandardId(standard);
      const [first, second, third] = node.args;
      if (node.name === 'VLOOKUP') return lookupHint(second, null, third, ws);
      if (node.name === 'HLOOKUP') return lookupHint(second, third, null, ws);
      if (node.name === 'INDEX') return lookupHint(first, second, third, ws);
      if (node.name === 'XLOOKUP') return lookupHint(third, null, null, ws);
      if (movingDays.has(node.name)) {
        const hint = hintOf(first, ws);
        return isDate(hint) && isDay(hint) && !/h/i.test(hint) ? hint : getFormatByStandardId(date);
      }
      if (node.name === 'SUMPRODUCT') {
        const hints = node.args.map((arg) => hintOf(arg, ws));
        return hints.includes(null) && hints.some(isRate) ? null : asDuration(hints.reduce(ofProduct, null));
      }
      // What is left of whole days is a time.
      if (node.name === 'MOD' && isNumber(node.args[1], 1)) {
        const hint = hintOf(node.args[0], ws);
        return isDate(hint) ? (isDay(hint) ? time : hint) : null;
      }
      const begin = several[node.name];
      if (begin !== undefined) {
        // A text or a number that is spelled out stands for any format.
        const others = node.args.slice(begin).filter((arg) => arg !== null && arg.kind !== 'value');
        const hint = ofOneOf(others.map((arg) => resultHint(arg, ws)));
        return adding.has(node.name) ? asDuration(hint) : hint;
      }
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
      const numberOf = (part: Node): number =>
        part.kind === 'value' && typeof part.value === 'number' ? part.value : 0;
      const times = [numberOf(start), ...links.map(({ sign, second }) => (sign === '*' ? numberOf(second) : 0))];
      const parts = links.map(({ sign, second }) => (sign === '/' ? numberOf(second) : 0));
      const hint = links.reduce(
        (first, link, index) => {
          if (!['+', '-', '*', '/'].includes(link.sign)) return null;
          const second = partHint(link.second, ws);
          if (isDate(first) && isDate(second)) {
            const code = betweenDates(first, link.sign, second);
            return isLength(first, link, second) ? asDuration(code) : code;
          }
          // What a day is taken from is one, too, even if it is written as a text.
          if (link.sign === '-' && first === null && isDate(second) && isDay(second)) return null;
          if (link.sign === '+' || link.sign === '-') return ofSum(first, second);
          // Cells without a format may be the square metres of a price. Numbers that are spelled out are none.
          const isUnknown =
            (first === null && (index > 0 || start.kind !== 'value')) ||
            (second === null && link.second.kind !== 'value');
          if (link.sign === '*' && isUnknown && isRate(first ?? second)) return null;
          return link.sign === '*' ? asDuration(ofProduct(first, second)) : ofQuotient(first, second);
        },
        partHint(start, ws),
      );
      const isCounting = isDate(hint) && times.some((factor) => partsOfDay.includes(factor));
      return isCounting || isConverted(hint, [...times, ...parts]) ? null : hint;
    }
    default:
      return null;
  }
}

/** Who rounds a time to whole numbers wants days, unless he goes on with them. */
function resultHint(node: Node | null | undefined, ws: Worksheet): string | null {
  const hint = hintOf(node, ws);
  const isWhole =
    node?.kind === 'call' &&
    ((node.name.startsWith('ROUND') && isNumber(node.args[1], 0)) ||
      (stepping.includes(node.name) && isNumber(node.args[1], 1)));
  return isWhole && isDate(hint) && !isDay(hint) ? null : hint;
}

/** The code of the number format that suits a formula's result; null for the usual one. */
export const formatHint = (formula: string, ws: Worksheet): string | null => resultHint(parseOnce(formula), ws);

/** Functions that tell numbers of dates and times. */
const telling = new Set(
  'YEAR MONTH DAY HOUR MINUTE SECOND WEEKDAY WEEKNUM ISOWEEKNUM DAYS DAYS360 DATEDIF NETWORKDAYS YEARFRAC COUNT COUNTA'.split(
    ' ',
  ),
);
function isNumberOfDates(node: Node | null | undefined, ws: Worksheet): boolean {
  if (node?.kind === 'call')
    return telling.has(node.name) || (node.name.startsWith('ROUND') && isNumberOfDates(node.args[0], ws));
  if (node?.kind !== 'pair' || hintOf(node, ws) !== null) return false;
  const { start, links } = chainOf(node);
  return [start, ...links.map(({ second }) => second)].some(
    (part) => isDate(partHint(part, ws)) || isNumberOfDates(part, ws),
  );
}

/** Whether a formula makes a number of dates or times that no date shows: days between two, hours of a time, a year. */
export const countsTime = (formula: string, ws: Worksheet): boolean => isNumberOfDates(parseOnce(formula), ws);
