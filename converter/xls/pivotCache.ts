import { noDay, noValue, type PivotValue, pivotItem, sharedItems } from '../xlsx/newPivots.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Cursor } from './Cursor.ts';
import { errorName } from './formulas.ts';
import { RecordStream } from './RecordStream.ts';

// The records that a pivot table sums up lie in a stream of their own: first the fields with the values that they choose
// from, then the records, each as a list of places among these and the values that nobody listed.

const Kind = {
  number: 0xc9,
  truth: 0xca,
  error: 0xcb,
  integer: 0xcc,
  text: 0xcd,
  date: 0xce,
  nothing: 0xcf,
  about: 0xc6,
  field: 0xc7,
  places: 0xc8,
  range: 0xd8,
  groups: 0xd9,
} as const;
const Flag = { isListed: 1, hasParent: 8, isRange: 0x10, hasLongPlaces: 0x200, isCalculated: 0x8000 } as const;
const Saving = { hasRecords: 1, refreshes: 4 } as const;
/** A range has its ends and its step. */
const rangeSize = 3;
/** The values of larger caches are read from their cells again when somebody changes the table. */
const mostValues = 500_000;
const rangeKinds = ['range', 'seconds', 'minutes', 'hours', 'days', 'months', 'quarters', 'years'];

const two = (number: number): string => String(number).padStart(2, '0');

function readValue(kind: number, body: Cursor): PivotValue | undefined {
  switch (kind) {
    case Kind.number:
      return { kind: 'n', text: String(body.double()) };
    case Kind.integer:
      return { kind: 'n', text: String(body.signedShort()) };
    case Kind.truth:
      return { kind: 'b', text: body.short() ? '1' : '0' };
    case Kind.error:
      return { kind: 'e', text: errorName(body.short()) };
    case Kind.text:
      return { kind: 's', text: body.text() };
    case Kind.date: {
      const [year, month] = [body.short(), body.short()];
      const [day, hour, minute, second] = [body.byte(), body.byte(), body.byte(), body.byte()];
      // Times without a day belong to the one before the first.
      const date = day > 0 ? `${String(year).padStart(4, '0')}-${two(month)}-${two(day)}` : noDay;
      return { kind: 'd', text: `${date}T${two(hour)}:${two(minute)}:${two(second)}` };
    }
    case Kind.nothing:
      return { kind: 'm', text: '' };
    default:
      return undefined;
  }
}

class CacheField {
  readonly name: string;
  readonly flags: number;
  readonly parent: number;
  readonly base: number;
  /** What the field chooses from, or the groups of it where it has some. */
  readonly items: PivotValue[] = [];
  readonly range: PivotValue[] = [];
  rangeFlags: number | undefined;
  /** What a field of groups was before. */
  readonly ungrouped: PivotValue[] = [];
  /** The group of each value of the field that this one groups. */
  groups: number[] | undefined;
  /** The values of the records, where nothing lists them. */
  readonly own: PivotValue[] = [];

  /** @param isOfSource whether the records have a value for it; other fields group those */
  constructor(
    body: Cursor,
    readonly index: number,
    readonly isOfSource: boolean,
  ) {
    this.flags = body.short();
    this.parent = body.short();
    this.base = body.short();
    body.skip(8);
    this.name = body.left > 2 ? body.text() : '';
  }

  has(flag: number): boolean {
    return (this.flags & flag) !== 0;
  }

  /** Takes a value that belongs to the field itself; false for one of the first record. */
  add(value: PivotValue): boolean {
    if (this.rangeFlags === undefined) {
      if (this.isOfSource && !this.has(Flag.isListed) && !this.has(Flag.isRange)) return false;
      this.items.push(value);
    } else if (this.range.length < rangeSize) this.range.push(value);
    else if (this.has(Flag.isListed)) this.ungrouped.push(value);
    else return false;
    return true;
  }

  /** What its records choose from. */
  get listed(): readonly PivotValue[] {
    return this.rangeFlags === undefined ? this.items : this.ungrouped;
  }

  private group(): XmlElement | undefined {
    const { rangeFlags, groups, parent } = this;
    const base = this.isOfSource ? this.index : this.base;
    const par = this.has(Flag.hasParent) ? parent : undefined;
    const groupItems = xml('groupItems', { count: this.items.length }, this.items.map(pivotItem));
    if (rangeFlags !== undefined) {
      const groupBy = rangeKinds[(rangeFlags >> 2) & 15] ?? 'range';
      const [start, end, step] = this.range;
      const isDate = start?.kind === 'd';
      const range = xml('rangePr', {
        autoStart: rangeFlags & 1 ? undefined : 0,
        autoEnd: rangeFlags & 2 ? undefined : 0,
        groupBy: groupBy === 'range' ? undefined : groupBy,
        [isDate ? 'startDate' : 'startNum']: start?.text,
        [isDate ? 'endDate' : 'endNum']: end?.text,
        groupInterval: step && step.text !== '1' ? step.text : undefined,
      });
      return xml('fieldGroup', { par, base }, range, groupItems);
    }
    if (!groups) return par === undefined ? undefined : xml('fieldGroup', { par });
    const discrete = groups.map((v) => xml('x', { v }));
    return xml('fieldGroup', { par, base }, xml('discretePr', { count: groups.length }, discrete), groupItems);
  }

  toXml(): XmlElement {
    const { listed, own, isOfSource } = this;
    return xml(
      'cacheField',
      { name: this.name, numFmtId: 0, databaseField: isOfSource ? undefined : 0 },
      isOfSource ? sharedItems(listed.length > 0 ? listed : own, listed) : undefined,
      this.group(),
    );
  }
}

/** Reads the stream of a cache; a `RangeError` for a damaged one. */
export class PivotCache {
  readonly fields: CacheField[] = [];
  /** The values of each record, by the places of their fields. */
  private readonly records: XmlElement[][] = [];
  private flags = 0;
  private sourceCount = 0;
  private user = '';
  /** Times have no parts of a second here, by which races are won: their cells have them, if the book has these. */
  private hasTimes = false;

  constructor(bytes: Uint8Array) {
    const stream = new RecordStream(bytes);
    let isInFields = true;
    let source: readonly CacheField[] = [];
    /** The fields whose values stand behind the places of the others, and those of them that wait for theirs. */
    let own: readonly CacheField[] = [];
    let free: Iterator<CacheField, undefined> | undefined;
    const leaveFields = (): void => {
      if (!isInFields) return;
      isInFields = false;
      source = this.fields.slice(0, this.sourceCount);
      own = source.filter((one) => !one.has(Flag.isListed));
    };
    for (let record = stream.next(); record; record = stream.next()) {
      const { kind, body } = record;
      if (this.records.length * this.sourceCount > mostValues) {
        this.records.length = 0;
        return;
      }
      const field = this.fields.at(-1);
      if (kind === Kind.about) {
        body.skip(6);
        this.flags = body.short();
        body.skip(2);
        this.sourceCount = body.short();
        body.skip(6);
        const length = body.short();
        this.user = length > 0 && body.left > 0 ? body.letters(length).text : '';
      } else if (kind === Kind.field)
        this.fields.push(new CacheField(body, this.fields.length, this.fields.length < this.sourceCount));
      else if (kind === Kind.range && field) field.rangeFlags = body.short();
      else if (kind === Kind.groups && field) {
        field.groups = [];
        while (body.left >= 2) field.groups.push(body.short());
      } else if (kind === Kind.places) {
        leaveFields();
        const row: XmlElement[] = [];
        for (const [index, one] of source.entries())
          if (one.has(Flag.isListed))
            row[index] = xml('x', { v: one.has(Flag.hasLongPlaces) ? body.short() : body.byte() });
        this.records.push(row);
        free = own.values();
      } else {
        const value = readValue(kind, body);
        if (value?.text.startsWith(noDay)) this.hasTimes = true;
        if (!value || (isInFields && field?.add(value))) continue;
        leaveFields();
        let next = free?.next().value;
        // Where nothing is listed, one record follows the other without a mark.
        if (!next && own.length === source.length) {
          this.records.push([]);
          free = own.values();
          next = free.next().value;
        }
        if (!next) continue;
        next.own.push(value);
        this.records.at(-1)![next.index] = pivotItem(value);
      }
    }
  }

  /** Whether the cache is there, and all of it is known. */
  get isWhole(): boolean {
    const { sourceCount, fields } = this;
    return sourceCount > 0 && sourceCount <= fields.length && !fields.some((field) => field.has(Flag.isCalculated));
  }

  toXml(source: XmlElement, hasCells: boolean): { definition: XmlElement; records: XmlElement | undefined } {
    const { fields, records } = this;
    const isExact = !(this.hasTimes && hasCells);
    const isSaved = records.length > 0 && (this.flags & Saving.hasRecords) !== 0 && isExact;
    const about = {
      saveData: isSaved ? undefined : 0,
      refreshOnLoad: this.flags & Saving.refreshes ? 1 : undefined,
      refreshedBy: this.user || undefined,
      ...{ createdVersion: 3, refreshedVersion: 3, recordCount: isSaved ? records.length : undefined },
    };
    const cacheFields = fields.map((field) => field.toXml());
    return {
      definition: xml('pivotCacheDefinition', about, source, xml('cacheFields', { count: fields.length }, cacheFields)),
      records: isSaved
        ? xml(
            'pivotCacheRecords',
            { count: records.length },
            records.map((row) =>
              xml(
                'r',
                {},
                Array.from({ length: this.sourceCount }, (_, index) => row[index] ?? pivotItem(noValue)),
              ),
            ),
          )
        : undefined,
    };
  }
}
