import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { PartLinks, TargetPackage } from '../package/TargetPackage.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';

// Tables that sum up others, from files of other formats: the parts that such a table and its cache have.

/** A value as caches have it: a number, text, date, truth or error, or none. */
export interface PivotValue {
  readonly kind: 'n' | 's' | 'd' | 'b' | 'e' | 'm';
  readonly text: string;
}

/** The day of times that have none. */
export const noDay = '1899-12-30';
export const noValue: PivotValue = { kind: 'm', text: '' };
export const pivotItem = ({ kind, text }: PivotValue): XmlElement => xml(kind, kind === 'm' ? {} : { v: text });

/** The values that the records of a field choose from, and what kinds of values the field has at all. */
export function sharedItems(values: readonly PivotValue[], listed: readonly PivotValue[]): XmlElement {
  const kinds = new Set(values.map(({ kind }) => kind));
  const numbers = values.filter(({ kind }) => kind === 'n').map(({ text }) => Number(text));
  const hasText = kinds.has('s') || kinds.has('b') || kinds.has('e');
  const isMixed = hasText && (kinds.has('n') || kinds.has('d'));
  const attributes = {
    containsSemiMixedTypes: hasText || kinds.has('m') ? undefined : 0,
    containsNonDate: kinds.has('d') && kinds.size === 1 ? 0 : undefined,
    containsDate: kinds.has('d') ? 1 : undefined,
    containsString: hasText ? undefined : 0,
    containsBlank: kinds.has('m') ? 1 : undefined,
    containsMixedTypes: isMixed ? 1 : undefined,
    containsNumber: numbers.length > 0 ? 1 : undefined,
    containsInteger: numbers.length > 0 && numbers.every(Number.isInteger) ? 1 : undefined,
    minValue: numbers.length > 0 ? numbers.reduce((least, one) => Math.min(least, one)) : undefined,
    maxValue: numbers.length > 0 ? numbers.reduce((most, one) => Math.max(most, one)) : undefined,
    count: listed.length || undefined,
  };
  return xml('sharedItems', attributes, listed.map(pivotItem));
}

/** Adds a cache with its records if it has some, and gives the name of its part. */
export function addPivotCache(
  file: TargetPackage,
  define: (links: PartLinks) => { readonly definition: XmlElement; readonly records: XmlElement | undefined },
): string {
  const cache = file.reserve(Types.pivotTableCacheDefinition.filename);
  const { definition, records } = define(file.linksOf(cache));
  if (records)
    definition.set(
      'r:id',
      file.linksOf(cache).add(Types.pivotTableCacheRecords, () => records),
    );
  file.addXml(cache, Types.pivotTableCacheDefinition.contentType, definition);
  return cache;
}

/** Adds a table to its sheet. */
export function addPivotTable(file: TargetPackage, sheet: PartLinks, cache: string, table: XmlElement): void {
  const part = file.reserve(Types.pivotTable.filename);
  file.linksOf(part).relate(Types.pivotTableCacheDefinition.relationType, cache);
  file.addXml(part, Types.pivotTable.contentType, table);
  sheet.relate(Types.pivotTable.relationType, part);
}
