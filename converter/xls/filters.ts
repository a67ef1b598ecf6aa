/*
 * Gathers one filterColumn element for each filtered column, keyed by the column's number. An
 * element comes either whole from one record through read, or from a list that beginList announces
 * and addToList fills record by record. The counts set by beginList decide whether the next record
 * is a value or a group of dates, values first. When both reach zero, the finished list takes the
 * place of whatever the column had before.
 */
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Cursor } from './Cursor.ts';

/**
 * The byte in the file is the index: 1 is lessThan, 2 equal. Zero and numbers past the end give
 * undefined.
 */
const operators = [undefined, 'lessThan', 'equal', 'lessThanOrEqual', 'greaterThan', 'notEqual', 'greaterThanOrEqual'];

interface Criterion {
  operator: string | undefined;
  value: string | number;
  /** How long the text is that stands behind both criteria. */
  length?: number;
}

const Kind = { packed: 2, number: 4, text: 6, truth: 8, blanks: 12, others: 14 } as const;

/**
 * A criterion takes ten bytes whatever its kind: kind, operator and eight bytes of value, which a
 * second cursor reads while body moves on. For a text only its length is known here; the caller
 * must fetch the letters. Unknown kinds give null.
 */
function readCriterion(body: Cursor, unpack: (packed: number) => number): Criterion | null {
  const value = body.at(body.pos + 2);
  const [kind, operator] = [body.byte(), operators[body.byte()]];
  body.skip(8);
  if (kind === Kind.packed) return { operator, value: unpack(value.long()) };
  if (kind === Kind.number) return { operator, value: value.double() };
  if (kind === Kind.truth) return { operator, value: value.byte() ? 'TRUE' : 'FALSE' };
  // For the two kinds about blanks the stored operator is ignored, as the kind alone decides the
  // comparison.
  if (kind === Kind.blanks) return { operator: 'equal', value: '' };
  if (kind === Kind.others) return { operator: 'notEqual', value: ' ' };
  if (kind !== Kind.text) return null;
  value.skip(4);
  return { operator, value: '', length: value.byte() };
}

/** What one column of a filter lets through. */
function readFilter(body: Cursor, unpack: (packed: number) => number): XmlElement {
  const [colId, flags] = [body.short(), body.short()];
  const filter = (...children: XmlElement[]): XmlElement => xml('filterColumn', { colId }, children);
  // With flags of 0x530, bit 0x10 marks a ranking, 0x20 counts from the top, and the bits from 7
  // on give 10 as the number of entries.
  if (flags & 0x10)
    return filter(
      xml('top10', { top: flags & 0x20 ? undefined : 0, percent: flags & 0x40 ? 1 : undefined, val: flags >>> 7 }),
    );
  // Both criteria have to be read before any text, since the texts stand behind the second one.
  // Those that are null drop out.
  const criteria = [0, 1].flatMap(() => readCriterion(body, unpack) ?? []);
  for (const one of criteria)
    if (one.length !== undefined)
      one.value = body.form.isOld
        ? body.letters(one.length).text
        : body.characters(one.length, (body.byte() & 1) !== 0);
  const [first] = criteria;
  // A lone comparison with an empty value is written as a filter for blanks and not as a custom
  // one.
  if (criteria.length === 1 && first?.operator === 'equal' && first.value === '')
    return filter(xml('filters', { blank: 1 }));
  const list = criteria.map(({ operator, value }) =>
    xml('customFilter', { operator: operator === 'equal' ? undefined : operator, val: value }),
  );
  // Both conditions must hold only if there are two of them and the lowest two bits of the flags
  // are zero.
  return filter(xml('customFilters', { and: criteria.length > 1 && !(flags & 3) ? 1 : undefined }, list));
}

/** What a date is given to, from years on. */
const precisions = ['year', 'month', 'day', 'hour', 'minute', 'second'] as const;

/** Dates that a filter lets through together, like those of one month; nothing for what are none. */
function readDates(body: Cursor): XmlElement | undefined {
  const [year, month, day] = [body.short(), body.short(), body.long()];
  const [hour, minute, second] = [body.short(), body.short(), body.short()];
  body.skip(6);
  const precision = body.long();
  const values = { year, month, day, hour, minute, second };
  // The precision is an index: 1 keeps year and month and groups by month, 5 keeps everything down
  // to the second. A number above 5 finds no name, and the whole group is refused below.
  const given = precisions.slice(0, precision + 1);
  const isDate = month < 13 && day < 32 && hour < 24 && minute < 60 && second < 60;
  const dateTimeGrouping = precisions[precision];
  if (!isDate || !dateTimeGrouping) return undefined;
  return xml('dateGroupItem', { ...Object.fromEntries(given.map((name) => [name, values[name]])), dateTimeGrouping });
}

/** The filters of a sheet's columns. Later programs list more than two values in records of their own. */
export class Filters {
  private readonly byColumn = new Map<number, XmlElement>();
  private column = 0;
  /** How many values and groups of dates are still to come. */
  private left = { values: 0, dates: 0 };
  private shown: XmlElement[] = [];
  private showsBlanks = false;

  /**
   * Sorted by number, because the map keeps the order in which columns were first set.
   */
  get elements(): XmlElement[] {
    return [...this.byColumn].sort(([one], [other]) => one - other).map(([, element]) => element);
  }

  read(body: Cursor, unpack: (packed: number) => number): void {
    // The number is looked up with a separate cursor, as readFilter reads the same two bytes
    // again.
    this.byColumn.set(body.at(body.pos).short(), readFilter(body, unpack));
  }

  beginList(body: Cursor): void {
    body.skip(12);
    this.column = body.short();
    body.skip(4);
    const [kind, custom, values, dates] = [body.long(), body.long(), body.long(), body.long()];
    // A list of another kind gets counts of zero, so addToList ignores the records that follow and
    // the column keeps what read gave it.
    this.left = kind === 0 && custom === 0 ? { values, dates } : { values: 0, dates: 0 };
    this.shown = [];
    this.showsBlanks = false;
  }

  addToList(body: Cursor, unpack: (packed: number) => number): void {
    // This is the same object whose counts addValue and addDates lower, so the check after the
    // call sees the new numbers.
    const { left } = this;
    if (left.values + left.dates === 0) return;
    body.skip(12);
    const isRead = left.values > 0 ? this.addValue(body, unpack) : this.addDates(body);
    // Whatever is no list of values stays with its hidden rows.
    if (!isRead) this.left = { values: 0, dates: 0 };
    else if (left.values + left.dates === 0) this.endList();
  }

  /**
   * Only values compared with equal can stand in a list; anything else makes the caller give up
   * the rest. An empty value does not become an entry but sets the mark for blanks.
   */
  private addValue(body: Cursor, unpack: (packed: number) => number): boolean {
    this.left.values--;
    const criterion = readCriterion(body, unpack);
    if (criterion?.operator !== 'equal') return false;
    const { length, value } = criterion;
    // The byte of flags is an argument and so is read before the letters behind it.
    const val = length ? body.characters(length, (body.byte() & 1) !== 0) : String(value);
    if (val === '') this.showsBlanks = true;
    else this.shown.push(xml('filter', { val }));
    return true;
  }

  private addDates(body: Cursor): boolean {
    this.left.dates--;
    const dates = readDates(body);
    if (dates) this.shown.push(dates);
    return dates !== undefined;
  }

  private endList(): void {
    const list = xml('filters', { blank: this.showsBlanks ? 1 : undefined }, this.shown);
    this.byColumn.set(this.column, xml('filterColumn', { colId: this.column }, list));
  }
}
