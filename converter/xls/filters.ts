import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Cursor } from './Cursor.ts';

const operators = [undefined, 'lessThan', 'equal', 'lessThanOrEqual', 'greaterThan', 'notEqual', 'greaterThanOrEqual'];

interface Criterion {
  operator: string | undefined;
  value: string | number;
  /** How long the text is that stands behind both criteria. */
  length?: number;
}

const Kind = { packed: 2, number: 4, text: 6, truth: 8, blanks: 12, others: 14 } as const;

function readCriterion(body: Cursor, unpack: (packed: number) => number): Criterion | null {
  const value = body.at(body.pos + 2);
  const [kind, operator] = [body.byte(), operators[body.byte()]];
  body.skip(8);
  if (kind === Kind.packed) return { operator, value: unpack(value.long()) };
  if (kind === Kind.number) return { operator, value: value.double() };
  if (kind === Kind.truth) return { operator, value: value.byte() ? 'TRUE' : 'FALSE' };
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
  if (flags & 0x10)
    return filter(
      xml('top10', { top: flags & 0x20 ? undefined : 0, percent: flags & 0x40 ? 1 : undefined, val: flags >>> 7 }),
    );
  const criteria = [0, 1].flatMap(() => readCriterion(body, unpack) ?? []);
  for (const one of criteria)
    if (one.length !== undefined)
      one.value = body.form.isOld
        ? body.letters(one.length).text
        : body.characters(one.length, (body.byte() & 1) !== 0);
  const [first] = criteria;
  if (criteria.length === 1 && first?.operator === 'equal' && first.value === '')
    return filter(xml('filters', { blank: 1 }));
  const list = criteria.map(({ operator, value }) =>
    xml('customFilter', { operator: operator === 'equal' ? undefined : operator, val: value }),
  );
  return filter(xml('customFilters', { and: criteria.length > 1 && !(flags & 3) ? 1 : undefined }, list));
}

/** The filters of a sheet's columns. Later programs list more than two values in records of their own. */
export class Filters {
  private readonly byColumn = new Map<number, XmlElement>();
  private column = 0;
  private left = 0;
  private values: string[] = [];

  get elements(): XmlElement[] {
    return [...this.byColumn].sort(([one], [other]) => one - other).map(([, element]) => element);
  }

  read(body: Cursor, unpack: (packed: number) => number): void {
    this.byColumn.set(body.at(body.pos).short(), readFilter(body, unpack));
  }

  beginList(body: Cursor): void {
    body.skip(12);
    this.column = body.short();
    body.skip(4);
    const [kind, custom, count, dates] = [body.long(), body.long(), body.long(), body.long()];
    this.left = kind === 0 && custom === 0 && dates === 0 ? count : 0;
    this.values = [];
  }

  addToList(body: Cursor, unpack: (packed: number) => number): void {
    if (this.left === 0) return;
    body.skip(12);
    const criterion = readCriterion(body, unpack);
    // Whatever is no list of values stays with its hidden rows.
    this.left = criterion?.operator === 'equal' ? this.left - 1 : 0;
    if (criterion?.operator !== 'equal') return;
    const { length, value } = criterion;
    this.values.push(length ? body.characters(length, (body.byte() & 1) !== 0) : String(value));
    if (this.left === 0) this.endList();
  }

  private endList(): void {
    const { column, values } = this;
    const shown = values.filter((val) => val !== '').map((val) => xml('filter', { val }));
    const list = xml('filters', { blank: shown.length < values.length ? 1 : undefined }, shown);
    this.byColumn.set(column, xml('filterColumn', { colId: column }, list));
  }
}
