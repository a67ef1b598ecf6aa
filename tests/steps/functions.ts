/*
 * Compares the calculation engine with small reference programs, one for each function name.
 * `anyStep` draws a function, its arguments and the contents of 18 cells, and writes the formula.
 * `run` puts the cells and the formula into a sheet, reads the result, and hands the same
 * arguments, with areas read back from the sheet, to the reference program. The first result that
 * differs is returned as a text. Errors are compared only as errors, whatever their kind.
 */
import { startCalculation } from '#pravik/cell/calculation/Calculation.ts';
import { readCell } from '#pravik/cell/calculation/cellScalars.ts';
import { FormulaError, type Scalar } from '#pravik/cell/calculation/values.ts';
import { makeWorkbook } from '#pravik/cell/testing/workbooks.ts';
import '#pravik/common/index.ts';
import '#pravik/cell/index.ts';

// Functions give what the simplest program for each gives. Cells A1 to C6 hold anything.

type Random = (count: number) => number;
/**
 * Rows outside, columns inside; an empty cell is null.
 */
type Cells = readonly (readonly Scalar[])[];

/**
 * The arguments are kept beside the formula text, so the reference program needs no parser. Areas
 * stay positions until `run` has filled the sheet.
 */
interface Step {
  readonly cells: readonly (readonly (string | number | boolean)[])[];
  readonly formula: string;
  readonly name: string;
  readonly args: readonly (string | number | boolean | Area)[];
}
/** A block of cells: its first row and column, and its size. */
type Area = readonly [row: number, col: number, height: number, width: number];

/**
 * Knows both the engine's error objects and the mark that the reference programs use.
 */
const isError = (value: unknown): boolean => value instanceof FormulaError || value === '#';
/**
 * Reference programs throw this very value to answer with an error; `run` passes anything else
 * that is thrown on as a real failure.
 */
const error = '#';

/** What a simple program answers: "#" for any error. */
type Simple = (...args: never[]) => Scalar;

/**
 * A single argument is converted, so true counts as 1, while in a block only real numbers count:
 * 1, "5", true, null and 2 give [1, 2]. One error in a block makes the whole answer an error.
 */
const numbersOf = (...parts: (Cells | Scalar)[]): number[] =>
  parts.flatMap((part) => {
    if (!Array.isArray(part)) return [Number(part)];
    const all = (part as Cells).flat();
    if (all.some(isError)) throw error;
    return all.filter((value) => typeof value === 'number');
  });
const sum = (list: readonly number[]): number => list.reduce((all, one) => all + one, 0);
/**
 * An empty list gives NaN, so callers have to check the length.
 */
const mean = (list: readonly number[]): number => sum(list) / list.length;
const ordered = (list: readonly number[]): number[] => [...list].sort((one, other) => one - other);
/**
 * The sum of squared distances from the mean: 1, 2, 3, 4 have the mean 2.5 and give 5, from which
 * VAR makes 5/3 and STDEV.P the root of 5/4.
 */
const spread = (list: readonly number[]): number => sum(list.map((one) => (one - mean(list)) ** 2));
const flat = (cells: Cells): Scalar[] => cells.flat();
/**
 * Texts are equal regardless of case, but a text never equals a number: "2" is not 2.
 */
const same = (one: Scalar, other: Scalar): boolean =>
  typeof one === 'string' && typeof other === 'string' ? one.toLowerCase() === other.toLowerCase() : one === other;
/**
 * The value is worked out before the check, so it may be NaN or undefined when the check fails.
 * `need(0, ...)` serves as a bare condition. Null passes, as an empty cell is a valid find.
 */
const need = <T>(value: T | undefined, isThere: boolean = value !== undefined): T => {
  if (!isThere) throw error;
  return value as T;
};
/** Whether a cell meets a condition such as ">3", "pear" or "f*". */
function meets(cell: Scalar, condition: string | number): boolean {
  // The two-character signs stand first, or "<=3" would be split into "<" and "=3". Both parts may
  // be empty, so the pattern always matches.
  const [, sign = '', rest = ''] = /^(<=|>=|<>|<|>|=)?(.*)$/s.exec(String(condition))!;
  // An empty rest must not become a number: `Number('')` is 0, and "=" would then look for zeros.
  const number = rest === '' ? Number.NaN : Number(rest);
  // As the plain opposite of "=", "<>2" is also met by empty cells, texts and errors.
  if (sign === '<>') return !meets(cell, `=${rest}`);
  if (sign === '' || sign === '=') {
    // A text that reads as the number counts too: "=3" is met by 3 and by "3".
    if (!Number.isNaN(number))
      return cell === number || (typeof cell === 'string' && cell !== '' && Number(cell) === number);
    // "=" alone is met only by a cell with nothing in it; a condition without any sign or text
    // also takes empty text.
    if (rest === '') return cell === null || (sign === '' && cell === '');
    // Other special characters are escaped first, as the dots put in for wildcards afterwards must
    // keep their meaning. "p?ar" becomes `^p.ar$`, and "f*" finds "Fig" because case is ignored.
    const pattern = rest
      .replace(/[.+^${}()|[\]\\]/g, '\\$&')
      .replace(/\*/g, '.*')
      .replace(/\?/g, '.');
    return typeof cell === 'string' && new RegExp(`^${pattern}$`, 'is').test(cell);
  }
  // Takes a difference: below zero means that the cell comes before the condition's value.
  const compare = (one: number): boolean =>
    sign === '<' ? one < 0 : sign === '>' ? one > 0 : sign === '<=' ? one <= 0 : one >= 0;
  // Order against a number is only for number cells, so the text "5" does not meet ">2".
  if (!Number.isNaN(number)) return typeof cell === 'number' && compare(cell - number);
  return (
    typeof cell === 'string' &&
    compare(cell.toLowerCase() < rest.toLowerCase() ? -1 : cell.toLowerCase() === rest.toLowerCase() ? 0 : 1)
  );
}
/**
 * Day 0 is 30 December 1899, which agrees with spreadsheet dates from March 1900 on: 45,000 is 15
 * March 2023. A time of day is cut off.
 */
const dayOf = (serial: number): Date => new Date(Date.UTC(1899, 11, 30) + Math.floor(serial) * 86_400_000);
/**
 * Months count from 0. Months and days out of range roll over, which EDATE and EOMONTH rely on:
 * day 0 is the last day of the month before.
 */
const serialOf = (year: number, month: number, day: number): number =>
  Math.round((Date.UTC(year, month, day) - Date.UTC(1899, 11, 30)) / 86_400_000);
/**
 * Day 0 of the next month: for the year 2024 and month 1, which is February, it gives 29.
 */
const lastDay = (year: number, month: number): number => new Date(Date.UTC(year, month + 1, 0)).getUTCDate();
/**
 * Shifts the decimal point by writing an exponent, since multiplying would spoil ties: 1.005 * 100
 * falls just below 100.5, but "1.005e2" is exactly 100.5 and rounds to 1.01. Working on the size
 * and putting the sign back rounds -2.5 away from zero to -3. The final `|| 0` turns minus zero
 * into zero.
 */
const round = (value: number, digits: number, by: (value: number) => number): number => {
  const size = Math.abs(value);
  const scaled = Number(`${Number(size.toPrecision(15))}e${digits}`);
  return Math.sign(value) * Number(`${by(Number(scaled.toPrecision(15)))}e${-digits}`) || 0;
};
const isFree = (serial: number): boolean => [0, 6].includes(dayOf(serial).getUTCDay());

/**
 * Expects `random(count)` to give a whole number from 0 up to, but not including, `count`.
 */
const any = <T>(random: Random, ...list: T[]): T => list[random(list.length)]!;
const number = (random: Random): number =>
  any(random, 0, 1, 2, 3, -1, -2.5, 2.5, 7, 10, 0.1, 1.005, 12.345, -7, 100, 1234.5678);
/**
 * -1, 7 and 12 are there to reach beyond short texts and small areas, where many functions have to
 * answer with an error.
 */
const whole = (random: Random): number => any(random, 0, 1, 2, 3, 4, 5, -1, 7, 12);
const place = (random: Random): number => 1 + random(4);
const positive = (random: Random): number => any(random, 1, 2, 3, 5, 8, 0.5, 12.25);
const text = (random: Random): string =>
  any(random, '', 'a', 'pear', 'One two', 'aXaXa', ' x  y ', 'Fig', 'ß', '12', 'été');
/**
 * Dates from July 2009 to December 2025, far from the first serial numbers, where calendars
 * disagree.
 */
const day = (random: Random): number => 40_000 + random(6000);
/**
 * Stays within A1 to C6: the last row is at most 2 + 4 = 6, and the last column at most 1 + 2 = 3.
 */
const area = (random: Random): Area => [random(3), random(2), 1 + random(4), 1 + random(2)];
/**
 * Each has four cells in one column, so two of them can be matched cell by cell even when they
 * start in different rows.
 */
const column = (random: Random): Area => [random(2), random(3), 4, 1];
const condition = (random: Random): string | number =>
  any<string | number>(random, '>2', '<=3', 'pear', 'f*', '<>2', 2, 'p?ar', '=', '<>', '>f', 0, '=3');
const sought = (random: Random): string | number => any<string | number>(random, 1, 2, 'fig', 'pear', 0);
const logical = (random: Random): boolean => random(2) === 0;

/**
 * Never empty, because an empty text would be found at the start of any other.
 */
const mark = (random: Random): string => any(random, 'a', 'X', ' ', 'ar');

/** Without the errors, which some functions pass over. */
const wholeCells = (cells: Cells): Cells => cells.map((row) => row.filter((one) => !isError(one)));
/**
 * Cell contents as joined text: true becomes "TRUE" and an empty cell becomes an empty text.
 */
const written = (value: Scalar): string => {
  if (isError(value)) throw error;
  return typeof value === 'boolean' ? String(value).toUpperCase() : String(value ?? '');
};
/** The numbers that stand beside each other. */
function pairs(cells: Cells, others: Cells): [number, number][] {
  // Called only because it throws: an error in either block spoils the whole answer, even where
  // its neighbour is no number.
  numbersOf(cells, others);
  // A pair counts only if both cells are numbers: 1, "a", 3 beside 4, 5, 6 give [1, 4] and [3, 6].
  return flat(cells).flatMap((one, at) => {
    const other = flat(others)[at];
    return typeof one === 'number' && typeof other === 'number' ? [[one, other]] : [];
  });
}
/** The straight line that is nearest to points. */
function line(ys: Cells, xs: Cells): { slope: number; start: number } {
  // Least squares, with y first in each pair. For y = 1, 2, 4 at x = 1, 2, 3 the slope is 3 / 2
  // and the start 7/3 - 3 = -2/3. When all x are equal the width is 0 and no line exists, hence
  // the check.
  const points = pairs(ys, xs);
  const [y, x] = [mean(points.map(([one]) => one)), mean(points.map(([, one]) => one))];
  const width = sum(points.map(([, one]) => (one - x) ** 2));
  const slope = sum(points.map(([one, other]) => (one - y) * (other - x))) / width;
  return need({ slope, start: y - slope * x }, points.length > 0 && width > 0);
}
/** With months of 30 days, as in Europe. */
const days360 = (start: number, end: number): number => {
  // Day 31 counts as day 30. From 31 January to 28 February it is 58 - 30 = 28 days.
  const [from, to] = [dayOf(start), dayOf(end)].map(
    (date) => date.getUTCFullYear() * 360 + date.getUTCMonth() * 30 + Math.min(30, date.getUTCDate()),
  );
  return to! - from!;
};

type Kind = (random: Random) => Step['args'][number];

/** The kinds of arguments of each function, and a simple program for it. */
const functions: Readonly<Record<string, readonly [kinds: readonly Kind[], simple: Simple]>> = {
  SUM: [[area, number], (...all: (Cells | Scalar)[]) => sum(numbersOf(...all))],
  AVERAGE: [[area], (cells: Cells) => need(mean(numbersOf(cells)), numbersOf(cells).length > 0)],
  COUNT: [[area], (cells: Cells) => flat(cells).filter((one) => typeof one === 'number').length],
  COUNTA: [[area], (cells: Cells) => flat(cells).filter((one) => one !== null).length],
  COUNTBLANK: [[area], (cells: Cells) => flat(cells).filter((one) => one === null || one === '').length],
  MIN: [[area], (cells: Cells) => ordered(numbersOf(cells))[0] ?? 0],
  MAX: [[area], (cells: Cells) => ordered(numbersOf(cells)).at(-1) ?? 0],
  PRODUCT: [
    [area],
    (cells: Cells) => (numbersOf(cells).length ? numbersOf(cells).reduce((all, one) => all * one, 1) : 0),
  ],
  MEDIAN: [
    [area],
    (cells: Cells) => {
      // For an odd count both places are the same: five numbers use place 2 twice, four use places
      // 1 and 2.
      const list = ordered(numbersOf(cells));
      return need((list[(list.length - 1) >> 1]! + list[list.length >> 1]!) / 2, list.length > 0);
    },
  ],
  VAR: [
    [area],
    (cells: Cells) => need(spread(numbersOf(cells)) / (numbersOf(cells).length - 1), numbersOf(cells).length > 1),
  ],
  'STDEV.P': [
    [area],
    (cells: Cells) => need(Math.sqrt(spread(numbersOf(cells)) / numbersOf(cells).length), numbersOf(cells).length > 0),
  ],
  SUMSQ: [[area], (cells: Cells) => sum(numbersOf(cells).map((one) => one * one))],
  DEVSQ: [[area], (cells: Cells) => need(spread(numbersOf(cells)), numbersOf(cells).length > 0)],
  LARGE: [[area, whole], (cells: Cells, place: number) => need(ordered(numbersOf(cells)).reverse()[place - 1])],
  SMALL: [[area, whole], (cells: Cells, place: number) => need(ordered(numbersOf(cells))[place - 1])],
  RANK: [
    [number, area],
    (value: number, cells: Cells) =>
      need(1 + numbersOf(cells).filter((one) => one > value).length, numbersOf(cells).includes(value)),
  ],
  COUNTIF: [
    [area, condition],
    (cells: Cells, wanted: string) => flat(cells).filter((one) => meets(one, wanted)).length,
  ],
  SUMIF: [
    [column, condition, column],
    (cells: Cells, wanted: string, sums: Cells) =>
      sum(
        numbersOf(
          flat(sums)
            .filter((_, at) => meets(flat(cells)[at]!, wanted))
            .map((one) => [one]),
        ),
      ),
  ],
  AVERAGEIF: [
    [column, condition],
    (cells: Cells, wanted: string) => {
      // Each chosen cell is wrapped as a row of its own, so `numbersOf` treats it as part of a
      // block and skips texts and blanks instead of converting them. Errors count only in chosen
      // cells.
      const list = numbersOf(
        flat(cells)
          .filter((one) => meets(one, wanted))
          .map((one) => [one]),
      );
      return need(mean(list), list.length > 0);
    },
  ],
  COUNTIFS: [
    [column, condition, column, condition],
    (cells: Cells, wanted: string, others: Cells, second: string) =>
      flat(cells).filter((one, at) => meets(one, wanted) && meets(flat(others)[at]!, second)).length,
  ],
  MATCH: [
    [sought, column, () => 0],
    (value: Scalar, cells: Cells) =>
      need(
        flat(cells).findIndex((one) => same(one, value)) + 1,
        flat(cells).some((one) => same(one, value)),
      ),
  ],
  ROUND: [[number, whole], (value: number, digits: number) => round(value, digits, (one) => Math.floor(one + 0.5))],
  ROUNDUP: [[number, whole], (value: number, digits: number) => round(value, digits, Math.ceil)],
  ROUNDDOWN: [[number, whole], (value: number, digits: number) => round(value, digits, Math.floor)],
  TRUNC: [[number], (value: number) => Math.trunc(value)],
  INT: [[number], (value: number) => Math.floor(value)],
  MOD: [[number, number], (value: number, by: number) => need(value - by * Math.floor(value / by), by !== 0)],
  QUOTIENT: [[number, number], (value: number, by: number) => need(Math.trunc(value / by), by !== 0)],
  EVEN: [[number], (value: number) => Math.sign(value) * Math.ceil(Math.abs(value) / 2) * 2],
  ODD: [[number], (value: number) => (value < 0 ? -1 : 1) * (Math.ceil((Math.abs(value) + 1) / 2) * 2 - 1)],
  'CEILING.MATH': [
    [number, positive],
    (value: number, by: number) => Math.ceil(Number((value / by).toPrecision(15))) * by,
  ],
  'FLOOR.MATH': [
    [number, positive],
    (value: number, by: number) => Math.floor(Number((value / by).toPrecision(15))) * by,
  ],
  GCD: [
    [positive, positive],
    (one: number, other: number) => {
      // Euclid's method on the whole parts: 12.25 and 8 go from 12, 8 to 8, 4 to 4, 0 and give 4.
      // With 0.5 and 5 the first is 0 and the answer 5.
      let [a, b] = [Math.trunc(one), Math.trunc(other)];
      while (b) [a, b] = [b, a % b];
      return a;
    },
  ],
  COMBIN: [
    [whole, whole],
    (all: number, some: number) => {
      need(0, all >= 0 && some >= 0 && some <= all);
      let count = 1;
      // Multiplying before dividing keeps every intermediate count whole: 2 out of 5 goes 1 * 4 /
      // 1 = 4, then 4 * 5 / 2 = 10.
      for (let at = 1; at <= some; at++) count = (count * (all - some + at)) / at;
      return count;
    },
  ],
  FACT: [
    [whole],
    (value: number) =>
      need(
        Array.from({ length: Math.max(0, value) }, (_, at) => at + 1).reduce((all, one) => all * one, 1),
        value >= 0,
      ),
  ],
  LEN: [[text], (value: string) => value.length],
  LEFT: [[text, whole], (value: string, count: number) => need(value.slice(0, count), count >= 0)],
  RIGHT: [[text, whole], (value: string, count: number) => need(count ? value.slice(-count) : '', count >= 0)],
  MID: [
    [text, whole, whole],
    (value: string, start: number, count: number) =>
      need(value.slice(start - 1, start - 1 + count), start > 0 && count >= 0),
  ],
  UPPER: [[text], (value: string) => value.toUpperCase()],
  LOWER: [[text], (value: string) => value.toLowerCase()],
  PROPER: [[text], (value: string) => value.toLowerCase().replace(/(?<!\p{L})\p{L}/gu, (one) => one.toUpperCase())],
  TRIM: [[text], (value: string) => value.trim().replace(/ +/g, ' ')],
  REPT: [[text, whole], (value: string, count: number) => need(value.repeat(Math.max(0, count)), count >= 0)],
  FIND: [[text, text], (seek: string, value: string) => need(value.indexOf(seek) + 1, value.includes(seek))],
  SEARCH: [
    [text, text],
    (seek: string, value: string) =>
      need(value.toLowerCase().indexOf(seek.toLowerCase()) + 1, value.toLowerCase().includes(seek.toLowerCase())),
  ],
  SUBSTITUTE: [
    [text, text, text],
    (value: string, from: string, to: string) => (from ? value.replaceAll(from, () => to) : value),
  ],
  REPLACE: [
    [text, whole, whole, text],
    (value: string, start: number, count: number, to: string) =>
      need(value.slice(0, start - 1) + to + value.slice(start - 1 + count), start > 0 && count >= 0),
  ],
  EXACT: [[text, text], (one: string, other: string) => one === other],
  CONCATENATE: [[text, number], (one: string, other: number) => one + other],
  AND: [[logical, logical], (one: boolean, other: boolean) => one && other],
  XOR: [[logical, logical], (one: boolean, other: boolean) => one !== other],
  YEAR: [[day], (serial: number) => dayOf(serial).getUTCFullYear()],
  MONTH: [[day], (serial: number) => dayOf(serial).getUTCMonth() + 1],
  DAY: [[day], (serial: number) => dayOf(serial).getUTCDate()],
  WEEKDAY: [[day], (serial: number) => dayOf(serial).getUTCDay() + 1],
  DATE: [[() => 2024, whole, whole], (year: number, month: number, date: number) => serialOf(year, month - 1, date)],
  EDATE: [
    [day, whole],
    (serial: number, months: number) => {
      // The month may lie outside 0 to 11 here; the date helpers carry it into another year.
      const [year, month] = [dayOf(serial).getUTCFullYear(), dayOf(serial).getUTCMonth() + months];
      // The day is held within the target month: 31 January plus one month is the end of February,
      // not early March.
      return serialOf(year, month, Math.min(dayOf(serial).getUTCDate(), lastDay(year, month)));
    },
  ],
  EOMONTH: [
    [day, whole],
    (serial: number, months: number) =>
      serialOf(dayOf(serial).getUTCFullYear(), dayOf(serial).getUTCMonth() + months + 1, 0),
  ],
  NETWORKDAYS: [
    [day, day],
    (start: number, end: number) => {
      // Both ends count, and reversed dates give a negative number: Friday to Monday is 2, Monday
      // back to Friday is -2.
      const [first, last] = [Math.min(start, end), Math.max(start, end)];
      let count = 0;
      for (let at = first; at <= last; at++) if (!isFree(at)) count++;
      return start <= end ? count : -count;
    },
  ],
  WORKDAY: [
    [day, whole],
    (start: number, days: number) => {
      let [at, left] = [start, Math.abs(days)];
      // Moves first and tests afterwards, so the start itself never counts: Friday plus 1 passes
      // Saturday and Sunday and ends on Monday. With 0 days the start is returned, even at a
      // weekend.
      while (left > 0) if (!isFree((at += Math.sign(days)))) left--;
      return at;
    },
  ],
  ISOWEEKNUM: [
    [day],
    (serial: number) => {
      // A week belongs to the year of its Thursday, and the remainder makes Monday 0. Friday 1
      // January 2021 leads to Thursday 31 December 2020, 365 days after that year's first, so the
      // week is 52 + 1 = 53.
      const thursday = serial - ((dayOf(serial).getUTCDay() + 6) % 7) + 3;
      return Math.floor((thursday - serialOf(dayOf(thursday).getUTCFullYear(), 0, 1)) / 7) + 1;
    },
  ],
  DATEDIF: [
    [day, day, () => 'm'],
    (start: number, end: number) => {
      need(0, start <= end);
      const [from, to] = [dayOf(start), dayOf(end)];
      const months = (to.getUTCFullYear() - from.getUTCFullYear()) * 12 + to.getUTCMonth() - from.getUTCMonth();
      // A month that is not complete is taken off: 31 January to 28 February gives 1 - 1 = 0.
      return months - (to.getUTCDate() < from.getUTCDate() ? 1 : 0);
    },
  ],
  PMT: [
    [() => 0.01, positive, number],
    (rate: number, periods: number, value: number) => (-value * rate) / (1 - (1 + rate) ** -periods),
  ],
  FV: [
    [() => 0.05, whole, number],
    (rate: number, periods: number, paid: number) => (-paid * ((1 + rate) ** periods - 1)) / rate,
  ],
  NPV: [
    [() => 0.1, column],
    (rate: number, cells: Cells) => sum(numbersOf(cells).map((one, at) => one / (1 + rate) ** (at + 1))),
  ],
  SUMPRODUCT: [
    [column, column],
    (cells: Cells, others: Cells) => {
      // Only checks for errors; other cells that are no numbers count as 0 below.
      numbersOf(cells, others);
      const value = (one: Scalar): number => (typeof one === 'number' ? one : 0);
      return sum(flat(cells).map((one, at) => value(one) * value(flat(others)[at]!)));
    },
  ],
  INDEX: [[area, place, place], (cells: Cells, row: number, col: number) => need(cells[row - 1]?.[col - 1]) ?? 0],
  'PERCENTILE.INC': [
    [area, () => 0.3],
    (cells: Cells, share: number) => {
      const list = ordered(numbersOf(cells));
      // A place counted from 0, often between two numbers: for 1, 2, 3, 4 it is 0.3 * 3 = 0.9,
      // which gives 1.9. An empty list leads to NaN, which `need` then rejects.
      const at = share * (list.length - 1);
      const [low, high] = [list[Math.floor(at)], list[Math.ceil(at)]];
      return need(low! + (high! - low!) * (at % 1), list.length > 0);
    },
  ],
  SUBTOTAL: [[() => 9, area], (_kind: number, cells: Cells) => sum(numbersOf(cells))],
  AGGREGATE: [
    [() => 9, () => 6, area],
    (_kind: number, _option: number, cells: Cells) => sum(numbersOf(wholeCells(cells))),
  ],
  VLOOKUP: [
    [sought, () => [0, 0, 6, 3], whole, () => false],
    (value: Scalar, cells: Cells, column: number) => {
      // The first matching row wins. A column outside 1 to 3 is an error even if a row is found,
      // while an empty cell there reads as 0.
      const row = cells.find(([first]) => same(first!, value));
      return need(row?.[column - 1], row !== undefined && column > 0 && column < 4) ?? 0;
    },
  ],
  XLOOKUP: [
    [sought, column, column, () => 'none'],
    (value: Scalar, cells: Cells, others: Cells, none: string) => {
      // Not finding the value gives the fallback text, but finding it beside an empty cell gives
      // 0.
      const at = flat(cells).findIndex((one) => same(one, value));
      return at < 0 ? none : (flat(others)[at] ?? 0);
    },
  ],
  SUMIFS: [
    [column, column, condition, column, condition],
    (sums: Cells, cells: Cells, wanted: string, others: Cells, second: string) =>
      sum(numbersOf(sums.filter((_, at) => meets(flat(cells)[at]!, wanted) && meets(flat(others)[at]!, second)))),
  ],
  MAXIFS: [
    [column, column, condition],
    (sums: Cells, cells: Cells, wanted: string) =>
      ordered(numbersOf(sums.filter((_, at) => meets(flat(cells)[at]!, wanted)))).at(-1) ?? 0,
  ],
  TEXTJOIN: [
    [() => ';', logical, area],
    (delimiter: string, isShort: boolean, cells: Cells) =>
      flat(cells)
        .map(written)
        .filter((one) => !isShort || one !== '')
        .join(delimiter),
  ],
  TEXTBEFORE: [
    [text, mark],
    (value: string, end: string) => need(value.slice(0, value.indexOf(end)), value.includes(end)),
  ],
  TEXTAFTER: [
    [text, mark],
    (value: string, end: string) => need(value.slice(value.indexOf(end) + end.length), value.includes(end)),
  ],
  CHOOSE: [[whole, number, text], (at: number, ...list: Scalar[]) => need(list[at - 1])],
  'RANK.AVG': [
    [number, area],
    (value: number, cells: Cells) => {
      const list = numbersOf(cells);
      // Equal values share the mean of their places: among 7, 4, 4, 1 the value 4 has one above it
      // and gets 1 + 3 / 2 = 2.5.
      const equal = list.filter((one) => one === value).length;
      return need(list.filter((one) => one > value).length + (equal + 1) / 2, equal > 0);
    },
  ],
  MODE: [
    [area],
    (cells: Cells) => {
      const list = numbersOf(cells);
      const count = (value: number): number => list.filter((one) => one === value).length;
      // The 0 covers an empty list. A value must occur at least twice, and of equally frequent
      // ones the first in reading order is taken.
      const most = Math.max(0, ...list.map(count));
      return need(list.find((one) => count(one) === most)!, most > 1);
    },
  ],
  GEOMEAN: [
    [area],
    (cells: Cells) => {
      const list = numbersOf(cells);
      return need(
        list.reduce((all, one) => all * one, 1) ** (1 / list.length),
        list.length > 0 && list.every((one) => one > 0),
      );
    },
  ],
  AVEDEV: [
    [area],
    (cells: Cells) => {
      const list = numbersOf(cells);
      return need(mean(list.map((one) => Math.abs(one - mean(list)))), list.length > 0);
    },
  ],
  SLOPE: [[column, column], (ys: Cells, xs: Cells) => line(ys, xs).slope],
  INTERCEPT: [[column, column], (ys: Cells, xs: Cells) => line(ys, xs).start],
  SUMXMY2: [
    [column, column],
    (cells: Cells, others: Cells) => {
      const both = pairs(cells, others);
      return need(sum(both.map(([one, other]) => (one - other) ** 2)), both.length > 0);
    },
  ],
  'QUARTILE.EXC': [
    [area, place],
    (cells: Cells, quart: number) => {
      const list = ordered(numbersOf(cells));
      // A place from 0 that leaves room at both ends: seven numbers and quarter 1 give 2 - 1 = 1,
      // the second number. Two numbers give -0.25, which is an error, as is quarter 4 for any
      // list.
      const at = (quart / 4) * (list.length + 1) - 1;
      need(0, quart < 4 && at >= 0 && at <= list.length - 1);
      return list[Math.floor(at)]! + (list[Math.ceil(at)]! - list[Math.floor(at)]!) * (at % 1);
    },
  ],
  LCM: [
    [whole, whole],
    (one: number, other: number) => {
      need(0, one >= 0 && other >= 0);
      // Tries every number from the larger one upward and ends at the product at the latest; with
      // a zero among them it does not start, and the answer is 0.
      for (let at = Math.max(one, other); at > 0 && one * other > 0; at++)
        if (at % one === 0 && at % other === 0) return at;
      return 0;
    },
  ],
  MROUND: [
    [number, number],
    (value: number, by: number) => {
      // Opposite signs are an error, but a zero on either side passes.
      need(0, value * by >= 0);
      // For -7 in steps of -2.5 the quotient is 2.8, which rounds to 3 and gives -7.5. Cutting it
      // to 14 digits keeps ties from slipping below the half.
      return by === 0 ? 0 : Math.sign(value) * Math.floor(Number((value / by).toPrecision(14)) + 0.5) * Math.abs(by);
    },
  ],
  POWER: [[number, whole], (value: number, exponent: number) => need(value ** exponent, value !== 0 || exponent > 0)],
  LOG: [[number, () => 3], (value: number, base: number) => need(Math.log(value) / Math.log(base), value > 0)],
  DEC2BIN: [[whole], (value: number) => (value < 0 ? value + 1024 : value).toString(2)],
  BITXOR: [[whole, whole], (one: number, other: number) => need(one ^ other, one >= 0 && other >= 0)],
  ROMAN: [
    [whole],
    (value: number) => {
      need(0, value >= 0);
      // Long enough only because `whole` draws nothing above 12; a larger number there needs more
      // entries here.
      return ['', 'I', 'II', 'III', 'IV', 'V', 'VI', 'VII', 'VIII', 'IX', 'X', 'XI', 'XII'][value]!;
    },
  ],
  DAYS: [[day, day], (end: number, start: number) => end - start],
  DAYS360: [[day, day, () => true], (start: number, end: number) => days360(start, end)],
  YEARFRAC: [[day, day, () => 4], (start: number, end: number) => Math.abs(days360(start, end)) / 360],
  WEEKNUM: [
    [day, () => 2],
    (serial: number) => {
      const first = serialOf(dayOf(serial).getUTCFullYear(), 0, 1);
      // Week 1 holds 1 January and weeks begin on Monday. In 2021 that day was a Friday, 4 days
      // into its week, so Monday 4 January gives (3 + 4) / 7 = 1, plus 1 is week 2.
      return Math.floor((serial - first + ((dayOf(first).getUTCDay() + 6) % 7)) / 7) + 1;
    },
  ],
  TIME: [
    [whole, whole, whole],
    (hours: number, minutes: number, seconds: number) => {
      // Only the total must not be negative: 1 hour and -1 minute are 3540 seconds and are valid.
      const all = hours * 3600 + minutes * 60 + seconds;
      return need((all % 86_400) / 86_400, all >= 0);
    },
  ],
  SYD: [
    [positive, number, () => 9, place],
    (cost: number, left: number, life: number, year: number) =>
      ((cost - left) * (life - year + 1) * 2) / (life * (life + 1)),
  ],
  IPMT: [
    [() => 0.02, place, () => 8, number],
    (rate: number, period: number, periods: number, value: number) => {
      const paid = (value * rate) / (1 - (1 + rate) ** -periods);
      let left = value;
      // Each earlier period pays off what the even payment leaves after interest, so the interest
      // asked for falls on the remaining debt alone.
      for (let at = 1; at < period; at++) left -= paid - left * rate;
      return -left * rate;
    },
  ],
  NPER: [
    [() => 0.02, positive, positive],
    (rate: number, paid: number, value: number) => Math.log(paid / (paid + value * rate)) / Math.log(1 + rate),
  ],
  EFFECT: [[() => 0.1, place], (rate: number, periods: number) => (1 + rate / periods) ** periods - 1],
  VALUE: [[text], (value: string) => need(Number(value), value !== '' && !Number.isNaN(Number(value)))],
  PERMUT: [
    [whole, whole],
    (all: number, some: number) => {
      need(0, all > 0 && some >= 0 && some <= all);
      let count = 1;
      // Multiplies the topmost factors: 2 out of 5 is 4 * 5 = 20. Choosing none skips the loop and
      // gives 1.
      for (let at = all - some + 1; at <= all; at++) count *= at;
      return count;
    },
  ],
  ISEVEN: [[number], (value: number) => Math.trunc(value) % 2 === 0],
  BASE: [[positive, () => 2], (value: number, base: number) => Math.trunc(value).toString(base)],
};
const names = Object.keys(functions);

export function anyStep(random: Random): Step {
  const name = names[random(names.length)]!;
  // Blanks stand twice in the list to be more frequent, and an error takes two lucky draws, so
  // that most sheets have none and functions get to show a value.
  const value = (): string | number | boolean =>
    any<string | number | boolean>(
      random,
      1,
      2,
      3,
      0,
      -1,
      2.5,
      7,
      'pear',
      'fig',
      'Fig',
      true,
      '',
      '',
      '5',
      random(9) ? 4 : '#N/A',
    );
  const cells = Array.from({ length: 6 }, () => [value(), value(), value()]);
  const args = functions[name]![0].map((kind) => kind(random));
  const written = args.map((arg) => {
    // Quotes are not doubled, so the texts drawn above must not contain any.
    if (typeof arg === 'string') return `"${arg}"`;
    if (typeof arg !== 'object') return String(arg).toUpperCase();
    const [row, col, height, width] = arg;
    // Positions count from 0 and rows in formulas from 1: [1, 1, 3, 2] becomes B2:C4. The column
    // is held at C, just as `run` does when it reads the cells.
    return `${'ABC'[col]}${row + 1}:${'ABC'[Math.min(2, col + width - 1)]}${row + height}`;
  });
  return { name, args, formula: `=${name}(${written.join()})`, cells };
}

/**
 * The tolerance is relative for large numbers and 1e-9 for those below 1, since both sides may add
 * up in a different order. Texts must agree in case as well.
 */
const isAlike = (one: Scalar, other: Scalar): boolean =>
  typeof one === 'number' && typeof other === 'number'
    ? Math.abs(one - other) <= 1e-9 * Math.max(1, Math.abs(one))
    : isError(one)
      ? isError(other)
      : one === other;

export function run(steps: readonly Step[]): string | undefined {
  startCalculation();
  const { ws } = makeWorkbook();
  for (const { name, args, formula, cells } of steps) {
    // One sheet serves all steps, and blank cells are not written below, so contents of the step
    // before have to go first.
    ws.getRange2('A1:C6')!.cleanText();
    // Values are entered as if typed. The apostrophe keeps "5" a text, which functions treat
    // differently from the number 5.
    for (const [row, line] of cells.entries())
      for (const [col, one] of line.entries())
        if (one !== '')
          ws.getCell3(row, col).setValue(
            one === '5' ? "'5" : String(one).toUpperCase() === 'TRUE' ? 'TRUE' : String(one),
          );
    // E1 lies outside the cleaned and drawn cells, so the formula never refers to itself, and the
    // next step overwrites it.
    ws.getRange2('E1')!.setValue(formula);
    const found = readCell(ws, 0, 4);
    // Areas are read back from the sheet rather than taken from `cells`, so the reference program
    // sees what the engine sees: null for blanks and error values for "#N/A".
    const given = args.map((arg) => {
      if (typeof arg !== 'object') return arg;
      const [row, col, height, width] = arg;
      return Array.from({ length: height }, (_, r) =>
        Array.from({ length: Math.min(3 - col, width) }, (_, c) => readCell(ws, row + r, col + c)),
      );
    });
    let expected: Scalar;
    try {
      expected = functions[name]![1](...(given as never[]));
    } catch (thrown) {
      // Only the error mark is an answer; any other exception is a mistake in a reference program
      // and must not pass as an expected error.
      if (thrown !== error) throw thrown;
      expected = error;
    }
    if (!isAlike(expected, found))
      return `${name}: ${formula} is ${found instanceof FormulaError ? found.text : JSON.stringify(found)}, expected ${JSON.stringify(expected)} ${JSON.stringify(given)}`;
  }
  return undefined;
}
