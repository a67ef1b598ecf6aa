import {
  EDataValidationOperator as Op,
  EDataValidationType as Type,
} from '../../common/base/codes/binary/spreadsheetRules.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import { g_oDefaultCultureInfo } from '../../common/numbers/culture.ts';
import { g_oFormatParser } from '../../common/numbers/FormatParser.ts';
import { withLatinDigits } from '../../common/numbers/latinDigits.ts';
import { amountOrCode } from '../../common/textImport/guessSeparators.ts';
import { codeOfGoods, importedValue, mayBeOfGoods } from '../../common/textImport/importedValue.ts';
import { readEntry } from '../../common/textImport/readEntry.ts';
import { gc_nMaxRow0 } from '../base/limits.ts';
import { cornerOf } from '../base/Range.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { formulaEngine } from '../sheet/cells/formulaServices.ts';
import type { WorksheetRange } from '../sheet/ranges/WorksheetRange.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { type CDataValidation, validationAt } from './DataValidation.ts';
import { entryLikeOthers } from './entryLikeOthers.ts';

/** A formula as it applies to a cell. */
function formulaFor({ ranges }: CDataValidation, formula: string, row: number, col: number): string {
  const corner = cornerOf(ranges);
  return shiftReferences(formula, row - corner.row, col - corner.col, true);
}

const literal = /^"((?:[^"]|"")*)"$/s;

interface ListValue {
  readonly text: string;
  /** It is a text, whatever it looks like. */
  readonly isText: boolean;
}

function valuesFor(ws: Worksheet, row: number, col: number, validation: CDataValidation): ListValue[] {
  const { type, formula1 } = validation;
  if (type !== Type.List || !formula1) return [];
  const text = literal.exec(formula1)?.[1];
  if (text !== undefined)
    return text
      .replaceAll('""', '"')
      .split(',')
      .map((one) => ({ text: one.trim(), isText: false }));
  const values: ListValue[] = [];
  cellsOfList(ws, row, col, formula1, validation)?._foreachNoEmpty((cell) => {
    if (!cell.isNullTextString())
      values.push({ text: cell.getValue(), isText: cell.getType() === CellValueType.String });
  });
  return values;
}

/** The values that a list offers a cell. */
export const listFor = (ws: Worksheet, row: number, col: number, validation: CDataValidation): string[] =>
  valuesFor(ws, row, col, validation).map(({ text }) => text);

function cellsOfList(
  ws: Worksheet,
  row: number,
  col: number,
  formula: string,
  validation: CDataValidation,
): WorksheetRange | null {
  const [place] = formulaEngine.findCells?.(formulaFor(validation, formula, row, col), ws, row, col) ?? [];
  if (!place) return null;
  const { r1, c1, r2, c2 } = place.range;
  return place.ws.getRange3(r1, c1, r2, c2);
}

/** What stands in a cell, and above it, in Latin digits: up to two values, the nearest one first. Null for what is no text. */
function valuesBefore(ws: Worksheet, row: number, col: number, mostFreeRows = 0): (string | null)[] {
  const found: (string | null)[] = [];
  for (let [place, free] = [row, -1]; place >= 0 && free <= mostFreeRows && found.length < 2; place--) {
    const text = textAt(ws, place, col);
    free = text === '' ? free + 1 : 0;
    if (text !== '') found.push(text);
  }
  return found;
}
const textAt = (ws: Worksheet, row: number, col: number): string | null =>
  ws.getCell3(row, col).ofFirstCell((cell) => {
    if (!cell.hasContent()) return '';
    return cell.getType() === CellValueType.String ? withLatinDigits(cell.getValue()) : null;
  });

/** Digits as people write telephone numbers. Versions have the same signs between them, but fewer digits. */
const spacedDigits = /^\+?\d[\d ()/.-]*$/;
const isLong = (text: string): boolean => text.replace(/\D/g, '').length >= 7;
/** What would lose its beginning as a number. */
const isCode = (text: string): boolean => /^(?:0|\+)\d/.test(text);

/** Whether a text is of the same kind as an entry of digits: "+5" is a number below anything but other texts with a plus. */
function isAlike(text: string, value: string): boolean {
  if (value.startsWith('+') && !isLong(value)) return text.startsWith('+') && spacedDigits.test(text);
  return /^\d+$/.test(text) || (spacedDigits.test(text) && (isCode(text) || isLong(text)));
}

/** Somebody may have no phone, and the next one has. */
const mostFreeRows = 4;

/** Of long lists, so many rows tell enough. */
const mostRowsOfGoods = 100;

/** What may be codes of goods in a cell, and right above or below it. */
function goodsFrom(ws: Worksheet, row: number, col: number, step: 1 | -1): string[] {
  const codes: string[] = [];
  for (let far = 0; far <= mostRowsOfGoods; far++) {
    const place = row + step * far;
    const text = place >= 0 && place <= gc_nMaxRow0 ? textAt(ws, place, col) : null;
    if (text && mayBeOfGoods.test(text)) codes.push(text);
    else if (far > 0) break;
  }
  return codes;
}

/**
 * Whether a code of goods, which would lose a zero, takes the place of another, or belongs to a list of them. Beside one alone, it may
 * be a price.
 */
function isNextOfGoods(ws: Worksheet, row: number, col: number, value: string): boolean {
  if (!amountOrCode.test(value) || ws.getCell3(row, col).getNumFormatStr() !== 'General') return false;
  const isSure = (text: string | null): boolean => text !== null && codeOfGoods.test(text);
  if (isSure(textAt(ws, row, col))) return true;
  const lists = [goodsFrom(ws, row, col, -1), goodsFrom(ws, row, col, 1)];
  return lists.some((codes) => (isSure(value) ? codes.length > 0 : codes.length > 1 && codes.some(isSure)));
}

/**
 * Whether digits go on with codes, such as phone numbers, that are texts: as a number, they would lose the zero or the sign that they
 * begin with. Others are sorted with the two above them, if these are as long and one begins so: one alone may be a heading.
 */
function isNextCode(ws: Worksheet, row: number, col: number, value: string): boolean {
  if (!/^\+?\d+$/.test(value)) return false;
  if (!isCode(value)) {
    const codes = valuesBefore(ws, row, col).filter((text) => text?.length === value.length && /^\d+$/.test(text));
    return codes.length === 2 && codes.some((text) => isCode(text!));
  }
  const [last] = valuesBefore(ws, row, col, mostFreeRows);
  // The first entry goes on with the one below it.
  const next = textAt(ws, Math.min(row + 1, gc_nMaxRow0), col);
  return [last, next].some((text) => text && isAlike(text, value));
}

/**
 * What tells of results, sizes and numbers in a catalogue that they could be read as a time, a day or a large number: the sign in 3:1,
 * 2-1, 3/4 and 3E5, or that MARCH1 begins with a name.
 */
function signOfScore(text: string): string | undefined {
  const sign = /^\d+([-:/E])\d+$/i.exec(text)?.[1];
  return sign?.toUpperCase() ?? (/^\p{L}+\d+$/u.test(text) ? 'name' : undefined);
}

/** Texts such as 12:30 may be results, or times that another program has written as texts. */
const mayBeTime = (text: string): boolean => /:\d\d$/.test(text);

/** Whether a result takes the place of one that is a text, or goes on below it: as a time, it would be told and sorted apart. */
function isNextScore(ws: Worksheet, row: number, col: number, value: string): boolean {
  const sign = signOfScore(value);
  if (sign === undefined || ws.getCell3(row, col).getNumFormatStr() !== 'General') return false;
  // A day that there is not, such as 31/2, is a text by mistake.
  const isScore = (text: string | null = null): text is string =>
    text !== null && signOfScore(text) === sign && g_oFormatParser.parse(text) !== null;
  const before = valuesBefore(ws, row, col);
  return isScore(before[0]) && [value, ...before.filter(isScore)].some((text) => !mayBeTime(text));
}

/** Whether a list offers a text such as 3-4 or 007, which only looks like a day or a number. */
function isOfferedText(ws: Worksheet, row: number, col: number, value: string, validation: CDataValidation): boolean {
  if (ws.getCell3(row, col).getNumFormatStr() !== 'General' || importedValue(value, g_oDefaultCultureInfo) !== null)
    return false;
  return listFor(ws, row, col, validation).includes(value);
}

/** An entry as the list of its cell, or the column above it, has it: "007" or a name such as "=Plus" that is text there stays text. */
export function entryFor(ws: Worksheet, row: number, col: number, value: string): string {
  const isAsTyped = ws
    .getCell3(row, col)
    .ofFirstCell((cell) => cell.isTextFormat() || !(/^[=']/.test(value) || cell.readTyped(value)));
  const validation = validationAt(ws, row, col);
  if (isAsTyped) {
    if (!validation) return entryLikeOthers(ws, row, col, value);
    const text = value.trim();
    return text !== value && listFor(ws, row, col, validation).includes(text) ? text : value;
  }
  const formula = validation?.formula1;
  if (formula && !literal.test(formula)) {
    const isText = cellsOfList(ws, row, col, formula, validation)?._foreachNoEmpty(
      (cell) => (cell.getType() === CellValueType.String && cell.getValue() === value) || undefined,
    );
    return isText ? `'${value}` : value;
  }
  if (validation && isOfferedText(ws, row, col, value, validation)) return `'${value}`;
  // Input methods type "０６００００１" for 0600001.
  const text = withLatinDigits(value);
  if (!(isNextCode(ws, row, col, text) || isNextOfGoods(ws, row, col, text) || isNextScore(ws, row, col, text)))
    return value;
  const above = ws.getCell3(Math.max(row - 1, 0), col).getValue();
  return `'${above === withLatinDigits(above) ? text : value}`;
}

/** Asks something of a sheet while a cell has another value. */
function withEntry<Answer>(ws: Worksheet, row: number, col: number, entry: number | string, ask: () => Answer): Answer {
  const history = sheetHistory();
  const before = ws.getRange3(row, col, row, col).ofFirstCell((cell) => cell.getValueData());
  history.TurnOff();
  try {
    ws._getCell(row, col, (cell) => cell.putValue(entry));
    return ask();
  } finally {
    ws._getCell(row, col, (cell) => cell.setValueData(before));
    history.TurnOn();
  }
}

function isBetween(validation: CDataValidation, value: number, limitOf: (formula: string | null) => number): boolean {
  const { operator, formula1, formula2 } = validation;
  const first = limitOf(formula1);
  // What can't be worked out forbids nothing.
  if (Number.isNaN(first)) return true;
  if (operator === Op.Between || operator === Op.NotBetween) {
    const second = limitOf(formula2);
    if (Number.isNaN(second)) return true;
    const isWithin = value >= Math.min(first, second) && value <= Math.max(first, second);
    return isWithin === (operator === Op.Between);
  }
  const answers: Readonly<Record<number, boolean>> = {
    [Op.Equal]: value === first,
    [Op.NotEqual]: value !== first,
    [Op.LessThan]: value < first,
    [Op.LessThanOrEqual]: value <= first,
    [Op.GreaterThan]: value > first,
    [Op.GreaterThanOrEqual]: value >= first,
  };
  return answers[operator] ?? true;
}

function isAllowed(ws: Worksheet, row: number, col: number, validation: CDataValidation, typed: string): boolean {
  const { type, formula1 } = validation;
  const work = (formula: string): number | string | boolean | null =>
    formulaEngine.evaluate?.(formulaFor(validation, formula, row, col), ws, row, col) ?? null;
  const formula = formulaEngine.read?.(typed.slice(1));
  const isFormula = typed.startsWith('=') && typeof formula === 'string';
  const entered = isFormula ? formulaEngine.evaluate?.(formula, ws, row, col) : undefined;
  // What stands behind an apostrophe is text, whatever it looks like.
  const isText = typed.startsWith("'");
  const text = isFormula ? String(entered ?? '') : typed.slice(Number(isText));
  const read = isText ? undefined : ws.getCell3(row, col).ofFirstCell((cell) => cell.readTyped(text.trim()))?.value;
  if (type === Type.None || !formula1) return true;
  if (type === Type.Custom) {
    const answer = withEntry(ws, row, col, read ?? text, () => work(formula1));
    return answer !== false && answer !== 0;
  }
  const number = typeof entered === 'number' ? entered : read;
  if (type === Type.List) {
    const isExact = literal.test(formula1);
    // The code "00430" is not the number 430: nothing would find it.
    const same = (one: ListValue): boolean =>
      one.text === text.trim() ||
      (!isExact && one.text.toLowerCase() === text.trim().toLowerCase()) ||
      (number !== undefined && !one.isText && readEntry(one.text)?.value === number);
    const values = valuesFor(ws, row, col, validation);
    return values.length === 0 || values.some(same);
  }
  const limitOf = (limit: string | null): number => {
    const value = limit ? work(limit) : null;
    return typeof value === 'number' ? value : Number.NaN;
  };
  if (type === Type.TextLength) return isBetween(validation, text.length, limitOf);
  if (number === undefined || (type === Type.Whole && !Number.isInteger(number))) return false;
  return isBetween(validation, number, limitOf);
}

/** The validation that speaks against an entry; null where it is right. */
export function refusingValidation(ws: Worksheet, row: number, col: number, typed: string): CDataValidation | null {
  const validation = validationAt(ws, row, col);
  if (!validation?.showErrorMessage) return null;
  const isRight = typed.trim() ? isAllowed(ws, row, col, validation, typed) : validation.allowBlank !== false;
  return isRight ? null : validation;
}
