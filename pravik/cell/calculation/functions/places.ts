/*
 * Answers worksheet functions that ask about cells, sheets, formulas, pivot tables and the
 * program, and counts working days with freely chosen weekends. The functions are registered in
 * one table at the end, and the helpers above it do the longer work. CELL goes through aboutCell,
 * which reads one cell's value and style and has the number format put into a short code. The
 * working day functions first turn weekend and holidays into common forms, then leave the counting
 * to another module. Questions that can't be answered here throw Unsupported instead of giving a
 * guess.
 */
import { KweBrowser } from '../../../common/base/browser.ts';
import { columnName } from '../../../common/base/columnNames.ts';
import { oNumFormatCache } from '../../../common/numbers/formatCache.ts';
import { Range } from '../../base/Range.ts';
import { findPivotCell } from '../../pivots/layout/findPivotCell.ts';
import { pivotAt } from '../../pivots/pivotsOf.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import type { Evaluator } from '../Evaluator.ts';
import { addFunctions, each, lazy, many, scalars, values } from '../functionTable.ts';
import { quoted } from '../rewriteFormula.ts';
import {
  errors,
  FormulaError,
  fail,
  isMatrix,
  Reference,
  type Scalar,
  toNumber,
  toText,
  Union,
  Unsupported,
  type Value,
} from '../values.ts';
import { daysOff, isDay, serial } from './dates.ts';
import { kind } from './information.ts';
import { refuseLost } from './shared.ts';
import { countWorkingDays, moveWorkingDays, type Week } from './workingDays.ts';

// What cells and sheets are, and days on which people work

const numberOfError: Readonly<Record<string, number>> = {
  '#NULL!': 1,
  '#DIV/0!': 2,
  '#VALUE!': 3,
  '#REF!': 4,
  '#NAME?': 5,
  '#NUM!': 6,
  '#N/A': 7,
  '#GETTING_DATA': 8,
  '#SPILL!': 9,
  '#CALC!': 14,
};

/**
 * Without a reference the question is about the cell of the formula itself. Of a larger range only
 * the top left cell counts.
 */
function aboutCell(evaluator: Evaluator, name: string, given: Value | undefined): Value {
  refuseLost(given);
  const { ws, range } =
    given instanceof Reference
      ? given
      : evaluator.reference(new Reference(evaluator.ws, rangeOfFormula(evaluator)), 0, 0, 1, 1);
  const [row, col] = [range.r1, range.c1];
  const xfs = ws.getCompiledStyle(row, col);
  const value = evaluator.scalar(new Reference(ws, ws.getCell3(row, col).bbox));
  switch (name) {
    case 'address':
      // Rows and columns are counted from 0 inside, so row 0 and column 0 give $A$1. The sheet's
      // name goes in front only if it isn't the sheet of the formula.
      return `${ws === evaluator.ws ? '' : `${quoted(ws.getName())}!`}$${columnName(col)}$${row + 1}`;
    case 'col':
      return col + 1;
    case 'row':
      return row + 1;
    case 'contents':
      return value ?? 0;
    case 'filename':
      return fileAndSheet(ws);
    case 'type':
      // Empty cells are 'b' and texts 'l'; numbers, logical values and errors all fall under 'v'.
      return value === null ? 'b' : typeof value === 'string' ? 'l' : 'v';
    case 'protect':
      // Only an explicit false unlocks: a cell without a style counts as protected.
      return xfs?.getLocked() === false ? 0 : 1;
    case 'width':
      return Math.round(ws.getColWidth(col) ?? 8);
    case 'prefix':
      return typeof value === 'string' && xfs?.QuotePrefix ? "'" : '';
    case 'color':
      return hasColorBelowZero(xfs?.num?.getFormat() ?? '') ? 1 : 0;
    case 'parentheses':
      return hasBrackets(xfs?.num?.getFormat() ?? '') ? 1 : 0;
    case 'format':
      return formatLetter(xfs?.num?.getFormat() ?? 'General');
    default:
      return errors.value;
  }
}

/** Formulas take the name of the sheet from behind that of the file: what stands between them depends on its kind. */
function fileAndSheet(ws: Worksheet): string {
  const { title } = ws.workbook;
  // Beside the page nobody knows it: what is shown stays.
  if (title === null) throw new Unsupported('CELL');
  return /\.f?ods$/i.test(title) ? `'file:///${title}'#$${ws.getName()}` : `[${title}]${ws.getName()}`;
}

const rangeOfFormula = (evaluator: Evaluator) => evaluator.ws.getCell3(evaluator.row, evaluator.col).bbox;

/** The parts of a number format, for numbers above zero and below it, without texts, blanks and signs that are shown as they are. */
const partsOfFormat = (code: string): string[] => code.replace(/"[^"]*"|[\\_*]./g, '').split(';');
/**
 * A format with a single part uses it for numbers below zero as well, so both 0;[Red]-0 and [Red]0
 * have a color here.
 */
const hasColorBelowZero = (code: string): boolean => {
  const [usual = '', below = usual] = partsOfFormat(code);
  return /\[(?:black|blue|cyan|green|magenta|red|white|yellow|color ?\d+)\]/i.test(below);
};
/**
 * Only the part for numbers above zero counts. In 0_);(0) the bracket behind the underscore is
 * already dropped as a mere blank, so the answer is no.
 */
const hasBrackets = (code: string): boolean => /\(.*[0#?].*\)/.test(partsOfFormat(code)[0]!);

/**
 * Expects lower case. The order matters only for D1: d-mmm-yy gives D1, but mmm d, yyyy gives D4.
 * Further, d-mmm gives D2, mmm-yy D3, m/d D5, h:mm am/pm D7 and h:mm:ss D8.
 */
function dateLetter(code: string): string {
  if (/[dy]/.test(code)) {
    if (/mmm/.test(code)) return /d.*mmm.*y/.test(code) ? 'D1' : /y/.test(code) ? (/d/.test(code) ? 'D4' : 'D3') : 'D2';
    return /y/.test(code) ? 'D4' : 'D5';
  }
  const isWithSeconds = /s/.test(code);
  if (/am\/pm|a\/p/.test(code)) return isWithSeconds ? 'D6' : 'D7';
  return isWithSeconds ? 'D8' : 'D9';
}

/**
 * Puts together a kind, the count of decimals and marks for negative numbers:
 * #,##0.00;[Red]-#,##0.00 becomes ,2- and 0.00% becomes P2.
 */
function formatLetter(code: string): string {
  const first = partsOfFormat(code)[0]!;
  if (code === 'General') return 'G';
  // Colors and other bracketed marks of three or more signs are cut out before the letters are
  // looked at, as the d of [red] would pass for a day. Short ones such as [h] or [mm] stay.
  if (oNumFormatCache.get(code).isDateTimeFormat())
    return dateLetter(first.toLowerCase().replace(/\[[^\]]{3,}\]/g, ''));
  // A fraction such as # ?/? has no code of its own. Dates with slashes have already been answered
  // above.
  if (first.includes('/')) return 'G';
  const digits = /\.([0#?]+)/.exec(first)?.[1]?.length ?? 0;
  // The tests go from the special to the general, and the first hit counts. A currency sign is
  // looked for in the whole code, because the parts have lost their quoted texts: "$"#,##0.00
  // still gives C2.
  const kind = first.includes('%')
    ? 'P'
    : /e[+-]/i.test(first)
      ? 'S'
      : /[$€£¥]/.test(code)
        ? 'C'
        : /#,#|0,0/.test(first)
          ? ','
          : 'F';
  return `${kind}${digits}${hasColorBelowZero(code) ? '-' : ''}${hasBrackets(code) ? '()' : ''}`;
}

/** Which days of the week are free, from Monday on. */
function freeDays(evaluator: Evaluator, given: Value | undefined): Week {
  // Left out, the weekend is code 1, Saturday and Sunday. A text has one sign for each day from
  // Monday on, so 0000011 means the same.
  const value = given === undefined ? 1 : evaluator.scalar(given);
  if (typeof value === 'string') {
    if (!/^[01]{7}$/.test(value)) return fail('value');
    return Array.from(value, (sign) => sign === '1');
  }
  const code = Math.trunc(toNumber(value));
  const free = new Array<boolean>(7).fill(false);
  // Index 0 is Monday. Code 1 frees 5 and 6, code 2 frees 6 and 0, and the remainder wraps around
  // the end of the week. Codes from 11 on free a single day: 11 gives 6, Sunday, and 12 gives 0,
  // Monday.
  if (code >= 1 && code <= 7) for (const day of [code + 4, code + 5]) free[day % 7] = true;
  else if (code >= 11 && code <= 17) free[(code - 5) % 7] = true;
  else return fail('num');
  return free;
}

addFunctions({
  'ERROR.TYPE': kind((value) => (value instanceof FormulaError && numberOfError[value.text]) || errors.na),
  TYPE: lazy(1, 1, (evaluator, [arg]) => {
    // The argument is run here so that its raw result can be seen: a matrix or a range of several
    // cells gives 64 before anything is reduced to one value.
    const found = arg ? evaluator.run(arg) : null;
    if (isMatrix(found) || (found instanceof Reference && !found.range.isOneCell())) return 64;
    const value = evaluator.scalar(found);
    if (value instanceof FormulaError) return 16;
    // An empty cell counts as a number, 1.
    return typeof value === 'string' ? 2 : typeof value === 'boolean' ? 4 : 1;
  }),
  SHEET: values(0, 1, (evaluator, value) => {
    if (value === undefined) return evaluator.ws.getIndex() + 1;
    if (value instanceof Reference) return value.ws.getIndex() + 1;
    const ws = evaluator.ws.workbook.getWorksheetByName(toText(evaluator.scalar(value)));
    return ws ? ws.getIndex() + 1 : errors.na;
  }),
  SHEETS: values(0, 1, (evaluator, value) => {
    if (value === undefined) return evaluator.ws.workbook.getWorksheetCount();
    refuseLost(value);
    // Several areas on one sheet count once, since the set keeps each sheet a single time.
    return value instanceof Union ? new Set(value.parts.map(({ ws }) => ws)).size : 1;
  }),
  FORMULATEXT: values(1, 1, (_evaluator, value) => {
    // Stays null if the top left cell holds no formula, which then gives #N/A.
    let text: string | null = null;
    if (value instanceof Reference)
      value.ws._getCellNoEmpty(value.range.r1, value.range.c1, (cell) => {
        if (cell?.isFormula()) text = cell.getValueForEdit(true);
      });
    return text ?? errors.na;
  }),
  GETPIVOTDATA: values(2, many, (evaluator, name, table, ...pairs) => {
    if (!(table instanceof Reference) || pairs.length % 2) return errors.ref;
    const texts = pairs.map((value) => (value === undefined ? null : evaluator.scalar(value)));
    const wanted = new Map<string, Scalar>();
    // Field names are compared in lower case. If one is given twice, the later value replaces the
    // earlier one.
    for (let at = 0; at < texts.length; at += 2) wanted.set(toText(texts[at]!).toLowerCase(), texts[at + 1]!);
    const { ws, range } = table;
    // Some programs keep the cells of a pivot table and lose the table.
    if (!pivotAt(ws, range.r1, range.c1) && evaluator.matrix(table)[0]?.[0] != null)
      throw new Unsupported('GETPIVOTDATA', errors.ref);
    const cell = findPivotCell(ws, range.r1, range.c1, toText(evaluator.scalar(name)), (field, label) => {
      const value = wanted.get(field.toLowerCase());
      if (value === undefined) return undefined;
      // A numeric label is compared as a number, so the text 2020 matches 2020. Blank text is kept
      // out of this, as Number('') is 0 and would match a label 0.
      return typeof label === 'number' && toText(value).trim() !== ''
        ? Number(value) === label
        : toText(value).toLowerCase() === String(label).toLowerCase();
    });
    // Wanted fields that the found cell doesn't account for make the counts differ and give #REF!.
    // An empty cell gives 0.
    return cell && cell.fields === wanted.size
      ? (evaluator.scalar(new Reference(ws, new Range(cell.col, cell.row, cell.col, cell.row))) ?? 0)
      : errors.ref;
  }),
  CELL: values(1, 2, (evaluator, name, cell) =>
    aboutCell(evaluator, toText(evaluator.scalar(name)).toLowerCase(), cell),
  ),
  INFO: scalars(1, 1, (name = null) => {
    switch (toText(name).toLowerCase()) {
      case 'numfile':
        return 1;
      case 'recalc':
        return 'Automatic';
      case 'origin':
        return '$A:$A$1';
      case 'system':
        return KweBrowser.isMacOs ? 'mac' : 'pcdos';
      case 'osversion':
        return KweBrowser.system;
      case 'release':
        // The version from which on programs know the newest functions of the file format.
        return '16.0';
      case 'directory':
        // A page knows no folder.
        throw new Unsupported('INFO', errors.na);
      case 'memavail':
      case 'memused':
      case 'totmem':
        return errors.na;
      default:
        return errors.value;
    }
  }),
  'NETWORKDAYS.INTL': each(
    isDay,
    values(2, 4, (evaluator, first, last, weekend, holidays) => {
      // Times of day are cut off, so that only whole days are compared.
      const [from, to] = [first, last].map((value) => Math.floor(serial(evaluator.scalar(value)))) as [number, number];
      const free = freeDays(evaluator, weekend);
      const off = daysOff(evaluator, holidays);
      const count = countWorkingDays(Math.min(from, to), Math.max(from, to), free, off);
      // The count is made from the earlier to the later day; if the first date is the later one,
      // it only gets a minus.
      return from <= to ? count : -count;
    }),
  ),
  'WORKDAY.INTL': each(
    isDay,
    values(2, 4, (evaluator, start, days, weekend, holidays) => {
      const free = freeDays(evaluator, weekend);
      const off = daysOff(evaluator, holidays);
      const day = Math.floor(serial(evaluator.scalar(start)));
      // Part days are cut towards zero: 2.9 moves by 2, and -2.9 by -2.
      return moveWorkingDays(day, Math.trunc(toNumber(evaluator.scalar(days))), free, off);
    }),
  ),
});
