import { fieldtype_FORMULA } from '../../../common/base/codes/fieldTypes.ts';
import { lazy } from '../../../common/base/lazy.ts';
import { g_oDefaultCultureInfo } from '../../../common/numbers/culture.ts';
import { g_aCultureInfos } from '../../../common/numbers/cultureTable.ts';
import { g_oFormatParser } from '../../../common/numbers/FormatParser.ts';
import { withLatinFigures } from '../../../common/numbers/latinDigits.ts';
import { narrowLetters } from '../../../common/text/letterWidth.ts';
import type { BlockContainer } from '../../document/documentServices.ts';
import type { CTable } from '../../table/CTable.ts';
import type { CTableRow } from '../../table/CTableRow.ts';
import type { CTableCell } from '../../table/cell/CTableCell.ts';

export type Side = 'ABOVE' | 'BELOW' | 'LEFT' | 'RIGHT';

/** Japanese texts have wide figures: １２，５００. */
const asLatin = (text: string): string => withLatinFigures(narrowLetters(text));

/** A text with the digits and signs in which numbers are read here: "92.5" for "٩٢٫٥". */
const asRead = (text: string, decimal: string): string =>
  asLatin(text)
    .replaceAll('٪', '%')
    .replaceAll('٫', decimal)
    .replaceAll('٬', decimal === ',' ? '.' : ',');

/** What some countries write between thousands. */
const gaps = /\u00a0|(?<=\d)[\u2009\u202f'’](?=\d{3})/g;
/** Blanks are typed there where fractions begin with a comma. Elsewhere, they may part two numbers, unless nothing else is there. */
const typedGaps = /(?<=\d) (?=\d{3}(?!\d))/g;
const oneNumber = /^[^\p{L}\d]*[1-9]\d{0,2}(?: \d{3})+(?:[.,]\d+)?[^\p{L}\d]*$/u;

/**
 * The sign before the fraction in a number, or in the picture of one ("#.##0,00"). Many can be read in one way only; `decimal`
 * says what "1.234" means.
 */
export function fractionSign(text: string, decimal: string): string {
  const [number = ''] = /[\d#](?:[.,]?[\d#])*/.exec(text) ?? [];
  const [first, ...others] = number.match(/[.,]/g) ?? [];
  if (!first) return decimal;
  // A number has one fraction: "1.234.567" is more than a million everywhere.
  if (/^\d{1,3}([.,])\d{3}(?:\1\d{3})+$/.test(number)) return first === ',' ? '.' : ',';
  if (others.length) return others.find((sign) => sign !== first) ?? decimal;
  if (/^#+[.,][#0]{3}$/.test(number)) return first === ',' ? '.' : ',';
  return /^([1-9]\d{0,2}[.,]\d{3}|0[.,]000)$/.test(number) ? decimal : first;
}

/** How numbers are written: "1,250.00" has a sign between thousands and two digits behind the other one. */
export interface NumberLook {
  readonly decimal: string;
  /** Null where only numbers below a thousand are known: they don't tell. */
  readonly group: string | null;
  readonly isMoney?: boolean;
  readonly digits: number;
  /** Digits of a group beyond the thousands, where a number tells it: two in "12,34,567", three in "1,234,567". */
  readonly step?: number;
}

const groupSign = /\d([.,\u00a0\u2009\u202f'’ ])\d{3}(?!\d)/;
const nextGroup = /\d([.,\u00a0\u2009\u202f'’ ])(\d{2,3})\1\d{3}(?!\d)/;

/** A number in a text. That of 19% is 19. */
interface WrittenNumber {
  readonly value: number;
  readonly isPercent: boolean;
  readonly look: NumberLook;
}

/**
 * A number that may end with a fraction in one sign, such as "3½", or such a fraction alone. That of "Pipe ½" belongs to the words,
 * as the point of "Rs.500" and "S/.20" does.
 */
const numberWithFraction = /(\d+(?:\.\d*)?|(?<![\p{L}/])\.\d+)(?:\s?([¼-¾⅐-⅞]))?|(?<!\p{L}.*)[¼-¾⅐-⅞]/u;

/** 0.5 for "½". */
function valueOfFraction(sign: string): number {
  const [above, below] = sign.normalize('NFKD').split('\u2044').map(Number);
  return above! / below!;
}

function findNumber(written: string, usualDecimal: string): WrittenNumber | null {
  const text = asRead(written, usualDecimal);
  const hasTypedGaps = usualDecimal === ',' || oneNumber.test(text);
  const ungapped = text.replace(gaps, '').replace(hasTypedGaps ? typedGaps : '', '');
  const decimal = fractionSign(ungapped, usualDecimal);
  const otherSign = decimal === ',' ? '.' : ',';
  // The comma of a word, as in "Miete, 1,50", begins no fraction.
  const plain = ungapped.replaceAll(otherSign, '').replace(/,(?=\d)/, '.');
  const found = numberWithFraction.exec(plain);
  if (!found) return null;
  const [whole, number = '', fraction = number ? '' : whole] = found;
  const amount = Number(number) + (fraction ? valueOfFraction(fraction) : 0);
  // A dash within a text parts its words: "Rent – 500".
  const [sign, unit = ''] = /(?:[-\u2212(]|^\s*\u2013)\s*([^\d\s]*)\s*$/.exec(plain.slice(0, found.index)) ?? [];
  const isNegative = sign !== undefined && (unit.length < 2 || isMoney(unit.replace('.', '')));
  const value = isNegative ? -amount : amount;
  const [, gap = ''] = groupSign.exec(text) ?? [];
  const isGrouped = gap !== decimal && (gap !== ' ' || hasTypedGaps);
  const step = nextGroup.exec(text)?.[2]?.length;
  const digits = number.split('.')[1]?.length ?? 0;
  const group = (isGrouped && gap) || (amount < 1000 ? null : '');
  const look = { decimal, group, digits, isMoney: isMoney(unitIn(text)), ...(isGrouped && step && { step }) };
  return { value, isPercent: /^\s*%/.test(plain.slice(found.index + whole.length)), look };
}

/** The number that a text begins with or holds; null for a text without one. An amount in brackets is below zero. */
export const numberIn = (text: string, usualDecimal: string): number | null =>
  findNumber(text, usualDecimal)?.value ?? null;

/** What a formula calculates with: 0.19 where the text says 19%. */
export interface Amount {
  readonly value: number;
  /** It is written in percent. */
  readonly isShare: boolean;
  readonly look?: NumberLook;
}

/** The look of several numbers together: that of the first, with the most digits among them. */
export function commonLook(looks: readonly (NumberLook | undefined)[]): NumberLook | undefined {
  const known = looks.filter((look) => look !== undefined);
  const first = known.find(({ group }) => group) ?? known.find(({ digits }) => digits) ?? known[0];
  const step = known.find((look) => look.step)?.step;
  return (
    first && {
      ...first,
      group: first.group || (known.find(({ group }) => group !== null)?.group ?? null),
      digits: Math.max(...known.map(({ digits }) => digits)),
      isMoney: known.some(({ isMoney }) => isMoney),
      ...(step && { step }),
    }
  );
}

/** Writes a number like others. It keeps the digits that it has. */
export function writtenLike({ decimal, group, digits, step }: NumberLook, value: number): string {
  const [whole = '', fraction = ''] = String(value).split('.');
  const ending = fraction.padEnd(digits, '0');
  return (
    whole.replace(step === 2 ? /\B(?=(\d\d)*\d{3}$)/g : /\B(?=(\d{3})+$)/g, group ?? '') + (ending && decimal + ending)
  );
}

const writtenNumber = /\d(?:[.,\u00a0\u2009\u202f'’ ]?\d)*(?:\s?[¼-¾⅐-⅞])?|(?<!\p{L}.*)[¼-¾⅐-⅞]/u;

/** A text with another number in the place of its own: "€ 900.00" with "1,250" is "€ 1,250.00". */
export function withNumberOf(written: string, other: string, usualDecimal: string): string {
  const text = asRead(written, usualDecimal);
  const [own, next] = [findNumber(text, usualDecimal), findNumber(other, usualDecimal)];
  if (!own || !next || own.isPercent !== next.isPercent) return other;
  const { look, value } = own;
  const group = look.group ?? (look.decimal === next.look.decimal ? next.look.group : null);
  const step = look.step ?? next.look.step ?? 3;
  const isBelow = value < 0;
  const around = isBelow && next.value >= 0 ? text.replace(/[-\u2212\u2013()]/g, '') : text;
  return around.replace(
    writtenNumber,
    writtenLike({ ...look, group, step }, isBelow ? Math.abs(next.value) : next.value),
  );
}

export function amountIn(text: string, usualDecimal: string): Amount | null {
  const found = findNumber(text, usualDecimal);
  if (!found) return null;
  const { value, isPercent, look } = found;
  return { value: isPercent ? value / 100 : value, isShare: isPercent, look };
}

const textOf = ({ Content: content }: CTableCell): string =>
  asLatin(
    content.GetText({ Numbering: false, ParaSeparator: '\n', NewLineSeparator: '\n', TableCellSeparator: '\n' }).trim(),
  );

/** What a control asks for is no answer yet. */
const askedIn = ({ Content: content }: CTableCell): string[] =>
  content
    .GetAllContentControls()
    .flatMap((control) => (control.IsPlaceHolder() ? asLatin(control.GetInnerText().trim()) : []));
function answerIn(cell: CTableCell): string {
  let text = textOf(cell);
  if (text) for (const asked of askedIn(cell)) text = text.replace(asked, '');
  return text.trim();
}

/** A note may belong to it, as to an amount. */
const year = /^(?:19|20)\d\d\*?$/;
/** What people write beside signs and codes. "Euro 2024" and "Euro 6" are no money. */
const spokenCurrencies = ['Kr', 'NIS', 'RMB', 'Tk'];
const getCurrencies = lazy(() => {
  const signs = Object.values(g_aCultureInfos).map(({ CurrencySymbol }) => CurrencySymbol.replace('.', ''));
  return new Set([...signs, ...spokenCurrencies]);
});
const getCurrencyNames = lazy(() => new Intl.DisplayNames(['en'], { type: 'currency', fallback: 'none' }));
/** "EUR", but not the "VAT" of "VAT 20%". */
const isCurrencyCode = (word: string): boolean => /^[A-Z]{3}$/.test(word) && getCurrencyNames().of(word) !== undefined;
/** "€", "US$", "kr", "Rs" and "EUR". */
const isMoney = (unit: string): boolean =>
  /^\p{L}{0,3}\p{Sc}$/u.test(unit) || (unit.length > 1 && getCurrencies().has(unit)) || isCurrencyCode(unit);
/** "Q1" is money in Guatemala alone. */
const isCurrency = (word: string): boolean => isMoney(word) || word === g_oDefaultCultureInfo.CurrencySymbol;

/** "12.05.2026" and "1.2.3", but not "1.234.567,00". */
const partedTwice = /([.,])\d+\1(?!\d{3}(?!\d))/;

/** What stands beside the number of a text: "kr" for "(20 kr)". */
const unitIn = (text: string): string =>
  text.replace(writtenNumber, '').replace(/[-+\u2212\u2013()%.,'’\s\p{Cf}]/gu, '');

/**
 * Whether a text is nothing but a number, or an amount of money: "-3", "3.5%", "£1,200.50", "EUR 5" and "(20 kr)". Marks of
 * direction are unseen.
 */
export function isNumberAlone(written: string): boolean {
  const text = asRead(written, '.');
  const unit = unitIn(text);
  return writtenNumber.test(text) && !partedTwice.test(text) && (!unit || isMoney(unit));
}

/** A number or an amount as formulas write it: "1200.5" for "£1,200.50". Other texts stay. */
export function asInFormula(text: string, decimal: string): string {
  const found = isNumberAlone(text) ? findNumber(text, decimal) : null;
  return found ? `${String(found.value).replace('.', decimal)}${found.isPercent ? '%' : ''}` : text;
}

/** "1. Quartal", "2nd half", "3月", "2025/26", "2025 (EUR)", "31 décembre 2025" and "31.12.". */
const nameWithNumber =
  /^\d{1,2}(?:\.|st|nd|rd|th) \p{L}|^第?\d+(?:年|月|季|期|四半期)|^(?:19|20)\d\d(?: ?[/\u2013-] ?\d\d| \()|\p{L}\.? (?:19|20)\d\d$|^\d{1,2}([./])\d{1,2}\1(?:\d\d){0,2}$/u;
/** "½ page" names what a number beside it counts; beside "2 h", "½ h" is an amount. */
const partOfThing = /^[¼-¾⅐-⅞] ?\p{L}/u;
/** "5/1" and "5 May", but not "12.50", which some countries write for a month. */
const isDate = (text: string): boolean => !/^\d+[.,-]\d+$/.test(text) && g_oFormatParser.parse(text)?.bDate === true;

/** It begins with a word, such as "Q1" and "Plan 2025", or is a time. "ca 20", "EUR 20" and "US$ 20" are amounts. */
function isWorded(text: string): boolean {
  const [word] = /^[\p{Lu}\p{Lo}][\p{L}\p{Sc}/]*/u.exec(text) ?? [];
  return (word === undefined ? nameWithNumber.test(text) : !isCurrency(word)) || isDate(text);
}

/**
 * Whether the first cell of a row or column names it, such as "Q1" beside amounts, or a year next to another one. The names are
 * those of all rows or columns.
 */
function isName(
  rows: readonly CTableRow[],
  names: readonly CTableCell[],
  cell: CTableCell,
  beside: CTableCell | undefined,
): boolean {
  const index = names.indexOf(cell);
  if (index < 0 || !beside) return false;
  const text = textOf(cell);
  if (partOfThing.test(text)) return isNumberAlone(textOf(beside));
  if (!year.test(text)) return isWorded(text) ? !isWorded(textOf(beside)) : isNamingAmount(rows, names, cell, beside);
  const isNext = (other: CTableCell | undefined): boolean =>
    Math.abs(Number(other && /\b((?:19|20)\d\d)\*?$/.exec(textOf(other))?.[1]) - Number.parseInt(text, 10)) === 1;
  // Where amounts have labels at their side, nothing needs to stand over the labels.
  const { Row, Index } = beside;
  const label = Row === cell.Row ? rows[0]?.Content[Index] : Row?.Content[0];
  const isOverLabels = index > 0 && !textOf(names[0]!) && !!label && !!textOf(label);
  return isOverLabels || isNext(names[index - 1]) || isNext(names[index + 1]);
}

/**
 * Whether an amount such as "0.5 mol/l" names the plain numbers beside it. It does so if the first of the names is one of
 * numbers, too, such as "Time in s" over 30.
 */
function isNamingAmount(
  rows: readonly CTableRow[],
  [first]: readonly CTableCell[],
  cell: CTableCell,
  beside: CTableCell,
): boolean {
  const { Row: row } = first!;
  const next = cell.Row === row ? rows[rows.indexOf(row!) + 1]?.Content[0] : row!.Content[1];
  const number = next ? textOf(next) : '';
  const isOfNumbers = /^\p{L}\P{N}*$/u.test(textOf(first!)) && isNumberAlone(number) && !year.test(number);
  return isOfNumbers && !isNumberAlone(textOf(cell)) && isNumberAlone(textOf(beside));
}

const rangeOf = (numbers: readonly number[]): [least: number, greatest: number] => [
  numbers.reduce((one, other) => Math.min(one, other)),
  numbers.reduce((one, other) => Math.max(one, other)),
];

/** Cells of some rows, from one to another. */
interface Span {
  readonly top: number;
  bottom: number;
  from: number;
  to: number;
}

const lettersOfColumn = (column: number): string =>
  String.fromCharCode(
    ...[Math.floor(column / 26) - 1, column % 26].flatMap((letter) => (letter >= 0 ? 65 + letter : [])),
  );

/** The name of a cell, such as B3, or B for a column and 3 for a row. */
export const writtenName = ({ row, column }: CellName): string =>
  (column === null ? '' : lettersOfColumn(column)) + (row === null ? '' : row + 1);

/** Whether a cell counts those on the same side of it. */
const isTotalOf = ({ Content: content }: CTableCell, side: Side): boolean =>
  content
    .GetAllParagraphs({ All: true })
    .some((line) =>
      line
        .GetAllFields()
        .some((field) => field.CheckType(fieldtype_FORMULA) && field.GetInstructionLine().toUpperCase().includes(side)),
    );

/** What formulas name in place of cells that have gone. */
export const noCell = 'A0';

/** The numbers in the table around a formula. */
export class TableNumbers {
  /** Those whose texts were read. */
  readonly cells = new Set<CTableCell>();
  private readonly cell: CTableCell | null;
  private readonly decimal: string;

  constructor(content: BlockContainer | null, decimal: string) {
    const owner = content?.IsTableCellContent() ? (content.GetParent?.() as CTableCell | null) : null;
    this.cell = owner ?? null;
    this.decimal = decimal;
  }

  get table(): CTable | null {
    return this.cell?.GetTable() ?? null;
  }

  /** Those that tracked changes have removed are counted until they are gone: they may come back. */
  private get rows(): readonly CTableRow[] {
    return this.table?.Content ?? [];
  }

  /** Rows without those that tracked changes have removed: their amounts are none. */
  private withoutRemoved(rows: readonly CTableRow[]): CTableRow[] {
    return rows.filter((row) => row === this.cell!.Row || !row.isLeftOut());
  }

  /** Of several lines, each can have a number; a share beside amounts tells something of them. */
  private amountOf(cell: CTableCell): Amount | null {
    this.cells.add(cell);
    const lines = answerIn(cell)
      .split('\n')
      .flatMap((line) => amountIn(line, this.decimal) ?? []);
    if (!lines.length) return null;
    const amounts = lines.filter(({ isShare }) => !isShare);
    const isShare = amounts.length === 0;
    const counted = isShare ? lines : amounts;
    const look = commonLook(counted.map((one) => one.look));
    return { value: counted.reduce((sum, { value }) => sum + value, 0), isShare, ...(look && { look }) };
  }

  /** The cells of a direction, from the formula on. Rows may have more or less cells: what stands above is in the same column. */
  private *cellsBesides(side: Side): Generator<CTableCell, void> {
    const { table, cell } = this;
    if (!table || !cell) return;
    const rows = this.withoutRemoved(this.rows);
    const index = rows.indexOf(cell.Row!);
    if (side === 'LEFT') yield* cell.Row!.Content.slice(0, cell.Index).reverse();
    else if (side === 'RIGHT') yield* cell.Row!.Content.slice(cell.Index + 1);
    else {
      const column = table.startColumnOf(cell);
      // Merged cells are in several rows.
      const passed = new Set<CTableCell | undefined>([cell]);
      for (const row of side === 'ABOVE' ? rows.slice(0, index).reverse() : rows.slice(index + 1)) {
        // The year of a heading is no amount.
        if (row.IsHeader() && !cell.Row!.IsHeader()) return;
        const own = row.Content.findLast((one) => table.startColumnOf(one) <= column);
        const shown = own?.IsMergedCell() ? (table.GetStartMergedCell(own.Index, row.Index) ?? own) : own;
        if (!shown || table.startColumnOf(shown) + shown.GetGridSpan() <= column) return;
        if (!passed.has(shown)) yield shown;
        passed.add(shown);
      }
    }
  }

  /** What names the columns above, below the title of the table, or the rows on the left. */
  private namesOn(side: Side, rows: readonly CTableRow[]): readonly CTableCell[] {
    if (side === 'ABOVE') return (rows.find((row) => row.Content.length > 1) ?? rows[0])?.Content ?? [];
    return side === 'LEFT' ? rows.flatMap((row) => row.Content[0] ?? []) : [];
  }

  /**
   * From the formula to a cell with words alone, or to the names. Others without a number are still to be filled in, but for those
   * before the total of another group.
   */
  besides(side: Side): Amount[] {
    const amounts: Amount[] = [];
    const rows = this.cell ? this.withoutRemoved(this.rows) : [];
    const names = this.namesOn(side, rows);
    let last: CTableCell | undefined;
    let isBehindGap = false;
    for (const cell of this.cellsBesides(side)) {
      this.cells.add(cell);
      if (isBehindGap && isTotalOf(cell, side)) break;
      const amount = isName(rows, names, cell, last) ? null : this.amountOf(cell);
      isBehindGap = !amount;
      if (amount) {
        amounts.push(amount);
        last = cell;
      }
      // Above the names, there is but the title of the table.
      if ((!amount && /\p{L}/u.test(answerIn(cell))) || names.includes(cell)) break;
    }
    return amounts;
  }

  /** The cells that "B3", "B3:C5", "B:C" or "3:5" names; none where it goes on below the table, for all that is still to come. */
  blockNamed(names: string): CTableCell[] {
    const ends = endsNamed(names);
    const [top, bottom] = rangeOf(ends.map(({ row }, at) => row ?? (at ? this.rows.length - 1 : 0)));
    const [left, right] = rangeOf(ends.map(({ column }, at) => column ?? (at ? Number.POSITIVE_INFINITY : 0)));
    if (top < 0 || !this.rows[bottom]) return [];
    return this.rows.slice(top, bottom + 1).flatMap(({ Content }) => Content.slice(left, right + 1));
  }

  /** Whether the formula is, too: its row may have gone. */
  isInTable(): boolean {
    return this.cell !== null && this.has(this.cell);
  }

  has(cell: CTableCell): boolean {
    const { Row: row } = cell;
    return this.rows[row!.Index] === row && row!.Content[cell.Index] === cell;
  }

  /** Whether a block such as B2:B4 is one column that ends right above the formula. */
  isListAbove(block: readonly CTableCell[], names: string): boolean {
    const rows = new Set(block.map(({ Row: row }) => row));
    const isColumn = rows.size === block.length && /\d.*:.*\d/.test(names) && /[a-z]/i.test(names);
    const last = block.at(-1);
    return isColumn && last !== undefined && last.Row!.Index === this.cell!.Row!.Index - 1;
  }

  /** The cells by which such a list goes on in new rows before the formula. */
  nextInList(list: readonly CTableCell[], added: readonly CTableRow[]): CTableCell[] {
    const { table, cell } = this;
    const last = list.at(-1)!;
    if (!table || !this.has(last)) return [];
    const column = table.startColumnOf(last);
    return added
      .filter(({ Index: at }) => at > last.Row!.Index && at < cell!.Row!.Index)
      .flatMap(
        ({ Content }) => Content.find((one) => table.startColumnOf(one) === column && !one.IsMergedCell()) ?? [],
      );
  }

  /** From where to where a block goes in each row that has cells of it, or has lost them: `to` is below 0 there. */
  private spansOf(block: readonly CTableCell[]): Span[] {
    const { rows } = this;
    const spans: Span[] = [];
    // Those that have come back are the last.
    for (const cell of block.toSorted((one, other) => one.Row!.Index - other.Row!.Index)) {
      const { Row: row, Index: at } = cell;
      const top = row!.Index;
      if (rows[top] !== row) continue;
      const last = spans.at(-1);
      const isLeft = row!.Content[at] === cell;
      if (last?.top !== top)
        spans.push({ top, bottom: top, from: isLeft ? at : Number.POSITIVE_INFINITY, to: isLeft ? at : -1 });
      else if (isLeft) {
        last.from = Math.min(last.from, at);
        last.to = Math.max(last.to, at);
      }
    }
    return spans;
  }

  /**
   * How the cells that are left of a block are named now, in the way that they were. Row 0 tells that there are none. Where cells
   * were merged in or beside a block, others may have come to stand in the midst of it: each part has a name then.
   */
  nameOfBlock(block: readonly CTableCell[], before: string, separator: string): string {
    const isRange = before.includes(':');
    const spans = this.spansOf(block);
    const areas: Span[] = [];
    const left = spans.filter(({ to }) => to >= 0);
    if (!left.length) return isRange ? `${noCell}:${noCell}` : noCell;
    const whole = { top: left[0]!.top, bottom: left.at(-1)!.top, from: Number.POSITIVE_INFINITY, to: -1 };
    for (const { from, to } of left) {
      whole.from = Math.min(whole.from, from);
      whole.to = Math.max(whole.to, to);
    }
    const isEven = spans.every(({ top, from, to }) => {
      const last = this.rows[top]!.Content.length - 1;
      return to < 0 ? last < whole.from : from === whole.from && (to === whole.to || to === last);
    });
    if (isEven) areas.push(whole);
    else
      for (const [at, span] of spans.entries()) {
        const above = spans[at - 1];
        if (span.to >= 0 && above?.from === span.from && above.to === span.to) areas.at(-1)!.bottom = span.top;
        else if (span.to >= 0) areas.push({ ...span });
      }
    const [hasLetters, hasDigits] = [/[a-z]/i, /\d/].map((sign) => !isEven || sign.test(before));
    const nameOf = (row: number, column: number): string =>
      writtenName({ row: hasDigits ? row : null, column: hasLetters ? column : null });
    return areas
      .map(({ top, bottom, from, to }) => {
        const [first, last] = [nameOf(top, from), nameOf(bottom, to)];
        return isRange && (isEven || first !== last) ? `${first}:${last}` : first;
      })
      .join(separator);
  }

  private rowsBetween(from: CellName, to: CellName): readonly CTableRow[] {
    const [first, last] = rangeOf([from.row ?? 0, to.row ?? this.rows.length - 1]);
    return this.rows.slice(first, last + 1);
  }

  /** Whether tracked changes have removed all rows from one cell to another. */
  areRemoved(from: CellName, to: CellName): boolean {
    const rows = this.rowsBetween(from, to);
    return rows.length > 0 && !this.withoutRemoved(rows).length;
  }

  /** Cells from one to another, both counted from 0; a missing end stands for all of a row or column. */
  between(from: CellName, to: CellName): Amount[] {
    return this.withoutRemoved(this.rowsBetween(from, to)).flatMap(({ Content: cells }) => {
      const [first, last] = [from.column ?? 0, to.column ?? cells.length - 1].sort((one, other) => one - other);
      return cells.slice(first, last! + 1).flatMap((cell) => this.amountOf(cell) ?? []);
    });
  }
}

export interface CellName {
  row: number | null;
  column: number | null;
}

/** Reads a name such as B3, or B for a column and 3 for a row. */
export function cellName(text: string): CellName | null {
  const parts = /^([A-Z]{0,2})(\d*)$/.exec(text);
  if (!parts || !text) return null;
  const [, letters = '', digits = ''] = parts;
  const column = [...letters].reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0) - 1;
  return { row: digits ? Number(digits) - 1 : null, column: letters ? column : null };
}

/** The ends of a block such as "B3:C5"; one cell is both. */
export const endsNamed = (names: string): CellName[] =>
  names.split(':').map((name) => cellName(name.trim().toUpperCase())!);
