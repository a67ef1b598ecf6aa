import { isSameBytes } from '../../../common/base/memory/isSameBytes.ts';
import { type XmlNode, XmlTree } from '../../../common/customxml/XmlTree.ts';
import { FieldGroup } from '../fields/fieldGroup.ts';
import { CT_CalculatedItem } from '../itemRecords.ts';
import { childOf, childrenOf } from '../records.ts';
import { type CacheColumn, readRecords } from './cacheRecords.ts';
import { CacheDate, type CacheValue, isTime, orderOfValues, serialOf, valueIn } from './cacheValues.ts';

const utf8 = new TextDecoder();
const tagEnd = 0x3e;

const isSet = (flag: string | null | undefined): boolean => flag === '1' || flag === 'true';

/** A column of a cache's source, or groups of one. */
export class CacheField {
  readonly name: string;
  /** The values that records name by their places. */
  readonly shared: readonly CacheValue[];
  /** The places of those that formulas work out from others: no record has them. */
  readonly formulaItems: ReadonlySet<number>;
  readonly group: FieldGroup | null;
  readonly numFmtId: number;
  /** Whether the values are hours, as a roster has them, and no days. */
  readonly isOfTimes: boolean;
  /** False for fields that are worked out from others, and stand in no record. */
  readonly isInRecords: boolean;
  /** What works it out from others. */
  readonly formula: string | null;

  constructor(readonly node: XmlNode) {
    this.name = node.getAttribute('name') ?? '';
    const items = childOf(node, 'sharedItems');
    const values = [...(items?.elements() ?? [])];
    this.shared = values.map(valueIn);
    this.formulaItems = new Set(values.flatMap((value, at) => (isSet(value.getAttribute('f')) ? at : [])));
    const group = childOf(node, 'fieldGroup');
    this.group = group && new FieldGroup(group);
    this.numFmtId = Number(node.getAttribute('numFmtId')) || 0;
    const last = items?.getAttribute('maxDate');
    this.isOfTimes = isSet(items?.getAttribute('containsDate')) && !!last && isTime(new CacheDate(serialOf(last)));
    this.isInRecords = !['0', 'false'].includes(node.getAttribute('databaseField') ?? '1');
    this.formula = node.getAttribute('formula') ?? null;
  }

  get isCalculated(): boolean {
    return this.formula !== null;
  }

  /** What labels show: the values, or their groups. */
  get items(): readonly CacheValue[] {
    return this.group?.isGrouping ? this.group.items : this.shared;
  }
}

/** Where the records of a cache come from. */
export interface CacheSource {
  readonly type: string;
  readonly sheet: string | null;
  readonly ref: string | null;
  readonly name: string | null;
  /** The source is another file. */
  readonly isElsewhere: boolean;
}

/** What pivot tables are made from. It is never changed: who refreshes one makes another. */
export class CT_PivotCacheDefinition {
  private read: { count: number; columns: readonly CacheColumn[] } | null = null;
  private readonly groupPlaces = new Map<number, Int32Array>();
  private parsed: { root: XmlNode; fields: readonly CacheField[] } | null = null;

  constructor(
    /** The number by which pivot tables name the cache. */
    readonly id: number,
    /** The part of a file, but for its records. */
    readonly definition: Uint8Array,
    readonly records: Uint8Array | null,
    /** What the records hold, where somebody has just written them. */
    columns?: readonly CacheColumn[],
  ) {
    if (columns) this.read = { count: columns[0]?.count ?? 0, columns };
  }

  isSame({ id, definition, records }: CT_PivotCacheDefinition): boolean {
    const areRecordsSame =
      records === this.records || (records !== null && isSameBytes(records, this.records ?? undefined));
    return id === this.id && areRecordsSame && isSameBytes(definition, this.definition);
  }

  private get content(): { root: XmlNode; fields: readonly CacheField[] } {
    if (!this.parsed) {
      const root = (XmlTree.parse(utf8.decode(this.definition)) ?? XmlTree.parse('<pivotCacheDefinition/>')!).root;
      const fields = childrenOf(childOf(root, 'cacheFields'), 'cacheField').map((node) => new CacheField(node));
      this.parsed = { root, fields };
    }
    return this.parsed;
  }
  get root(): XmlNode {
    return this.content.root;
  }
  get fields(): readonly CacheField[] {
    return this.content.fields;
  }

  /** The elements of the values that a field lists. */
  sharedNodes(field: number): XmlNode[] {
    return [...(childOf(this.fields[field]?.node ?? null, 'sharedItems')?.elements() ?? [])];
  }

  get source(): CacheSource {
    const source = childOf(this.root, 'cacheSource');
    const cells = childOf(source, 'worksheetSource');
    return {
      type: source?.getAttribute('type') ?? 'worksheet',
      sheet: cells?.getAttribute('sheet') ?? null,
      ref: cells?.getAttribute('ref') ?? null,
      name: cells?.getAttribute('name') ?? null,
      isElsewhere: cells !== null && / r:id=/.test(cells.toString()),
    };
  }

  /** The first tag says it: all else may be long, and is read when somebody needs it. */
  get isRefreshedOnLoad(): boolean {
    const end = this.definition.indexOf(tagEnd);
    return /\srefreshOnLoad="(?:1|true)"/.test(utf8.decode(this.definition.subarray(0, end)));
  }

  private get held(): { count: number; columns: readonly CacheColumn[] } {
    if (!this.read) {
      const inRecords = this.fields.filter((field) => field.isInRecords).length;
      this.read = this.records ? readRecords(this.records, inRecords) : { count: 0, columns: [] };
    }
    return this.read;
  }
  get count(): number {
    return this.held.count;
  }
  /** The column of a field; undefined for one that isn't in the records. */
  columnOf(field: number): CacheColumn | undefined {
    if (!this.fields[field]?.isInRecords) return undefined;
    const place = this.fields.slice(0, field).filter(({ isInRecords }) => isInRecords).length;
    return this.held.columns[place];
  }

  /** For each record the place among the items of a field; -1 where there is none. */
  placesOf(field: number): Int32Array {
    const known = this.groupPlaces.get(field);
    if (known) return known;
    const places = new Int32Array(this.count).fill(-1);
    this.groupPlaces.set(field, places);
    const own = this.fields[field];
    if (!own) return places;
    const { group } = own;
    const base = group?.isGrouping ? (group.base ?? field) : field;
    const column = this.columnOf(base);
    const values = this.fields[base]?.shared ?? [];
    const isOfGroups = base !== field && group?.byHand && this.fields[base]?.group?.isGrouping;
    if (!column || isOfGroups) return base === field ? places : this.groupsOfGroups(base, group!, places);
    if (!group?.isGrouping) {
      if (column.items) places.set(column.items);
      return places;
    }
    const groups = values.map((value, at) => group.byHand?.[at] ?? group.groupOf(value));
    for (let record = 0; record < places.length; record++) {
      const item = column.items?.[record] ?? -1;
      places[record] = item >= 0 ? (groups[item] ?? -1) : group.groupOf(column.valueAt(record, values));
    }
    return places;
  }
  /** Groups that were put together from others. */
  private groupsOfGroups(base: number, { byHand }: FieldGroup, places: Int32Array): Int32Array {
    if (!byHand) return places;
    const from = this.placesOf(base);
    for (let record = 0; record < places.length; record++) places[record] = byHand[from[record]!] ?? -1;
    return places;
  }

  /** Items that formulas work out from others. */
  get calculatedItems(): CT_CalculatedItem[] {
    return childrenOf(childOf(this.root, 'calculatedItems'), 'calculatedItem').map(CT_CalculatedItem.of);
  }
  /** New reports have no use for it. */
  get isFixed(): boolean {
    const { type, isElsewhere } = this.source;
    return type !== 'worksheet' || isElsewhere || childOf(this.root, 'calculatedItems') !== null;
  }
}

/** The places of items from the least value to the greatest. */
export function sortedPlaces(items: readonly CacheValue[], places: readonly number[], isByCalendar: boolean): number[] {
  const compare = orderOfValues(items, isByCalendar);
  return places.toSorted((one, other) => compare(items[one] ?? null, items[other] ?? null) || one - other);
}
