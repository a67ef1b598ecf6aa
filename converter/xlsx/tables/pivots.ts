/*
 * Carries pivot tables and pivot caches between package parts and binary items that hold the XML
 * of those parts as text. pivotTables serves a sheet and pivotCaches the workbook; the number in
 * cacheId joins a table to its cache. On decoding, the caches go to the spreadsheet decoder, which
 * is then asked for the cache part that a table has to point to. Records of a cache are passed on
 * as text or bytes where possible, as parsing them would be costly.
 */
import { c_oSer_PivotTypes as Pivot } from '#pravik/common/base/codes/binary/spreadsheetPivots.ts';
import { c_oSerWorksheetsTypes as T } from '#pravik/common/base/codes/binary/spreadsheetSheet.ts';
import { c_oSerWorkbookTypes as W } from '#pravik/common/base/codes/binary/spreadsheetWorkbook.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { Field } from '../../binary/List.ts';
import type { Decoder, Encoder, SourceLinks, TargetLinks } from '../../binary/state.ts';
import { encodeSource, readSource } from '../../package/source.ts';
import { declarePrefixes } from '../../xml/declarePrefixes.ts';
import { declareNamespaces, spreadsheetNamespace } from '../../xml/namespaces.ts';
import { elementToText, XmlElement, xmlDeclaration } from '../../xml/XmlElement.ts';
import type { SpreadsheetDecoder } from '../state.ts';

// Pivot tables and their caches travel as the XML of their parts.

const utf8 = new TextDecoder();

/**
 * The item holds the bare text without a length of its own: readers take the size of the item as
 * the length of the text. Nothing else may be written between opening and closing.
 */
function writeXml({ memory }: Encoder, item: number, text: string): void {
  const mark = items.open(memory, item);
  memory.WriteXmlString(text);
  closeItem(memory, mark);
}

/** The pivot tables of a sheet: its relationships lead to them, and theirs to their caches. */
export const pivotTables: Field = {
  items: [T.PivotTables],
  encode(out) {
    const ids = out.part.idsOf(Types.pivotTable.relationType);
    if (ids.length === 0) return;
    const list = items.open(out.memory, T.PivotTables);
    for (const id of ids) {
      const part = out.part.open(id);
      const table = part?.readRoot();
      // Skips before the item is opened, so a part that is missing or has another root leaves no
      // half-written table.
      if (!part || table?.name !== 'pivotTableDefinition') continue;
      const mark = items.open(out.memory, T.PivotTable);
      items.long(out.memory, Pivot.cacheId, Number(table.get('cacheId')) || 0);
      writeXml(out, Pivot.table, encodeSource(part.links, table));
      closeItem(out.memory, mark);
    }
    closeItem(out.memory, list);
  },
  // Number and text are collected first and used once the table has been read, so their order in
  // the binary does not matter. The starting values, -1 and empty text, stand for items that were
  // not there.
  decode(input, _item, length) {
    items.read(input.stream, length, (_table, size) => {
      let cache = -1;
      let text = '';
      items.read(input.stream, size, (part, partSize) => {
        if (part === Pivot.cacheId) cache = input.stream.GetLong();
        else if (part === Pivot.table) text = utf8.decode(input.stream.GetBuffer(partSize));
      });
      const cachePart = (input as SpreadsheetDecoder).pivotCachePart(cache);
      // A table without its cache would keep programs from opening the file.
      if (!cachePart || !text) return;
      input.part.add(Types.pivotTable, (links) => {
        // Gives the table its relationship to the cache, the same way that encoding relies on to
        // find caches.
        links.kept(cachePart);
        const table = readSource(links, text) ?? new XmlElement('pivotTableDefinition');
        // The number from the item overrules the one in the text, so table and workbook name the
        // cache alike.
        table.set('cacheId', cache);
        return table;
      });
    });
  },
};

/**
 * A placeholder that says only that there are records. pivotCacheRoot replaces it with the id of
 * the real part.
 */
const recordsId = 'rId1';

/** Writes a cache: what it is made from, and the records that it holds. */
function writePivotCache(out: Encoder, number: number, links: SourceLinks, definition: XmlElement): void {
  const { memory } = out;
  const records = links.open(definition.get('r:id') ?? '');
  const plain = new XmlElement(definition.name);
  const { attributes } = definition;
  // Attributes lie flat as name, value, name, value, hence steps of two. The old r:id is left out
  // because the placeholder is put in by hand below and an element may not have the same attribute
  // twice.
  for (let i = 0; i < attributes.length; i += 2) {
    if (attributes[i] !== 'r:id') plain.set(attributes[i]!, attributes[i + 1]!);
  }
  plain.children = definition.children;
  const root = `<${definition.name}`;
  const text = encodeSource(links, plain);
  const recordsText = records && recordsOf(records.readBytes(), () => records.readRoot());
  // The placeholder needs the r prefix. If the text declares it nowhere, the declaration is put in
  // along with the id: a root with refreshOnLoad="1" then reads r:id, xmlns:r, refreshOnLoad. This
  // relies on the text starting with the root's tag.
  const declaration = text.includes('xmlns:r=') ? '' : ` xmlns:r="${declareNamespaces('r')['xmlns:r']}"`;
  items.long(memory, Pivot.id, number);
  writeXml(
    out,
    Pivot.cache,
    recordsText ? `${root} r:id="${recordsId}"${declaration}${text.slice(root.length)}` : text,
  );
  if (recordsText) writeXml(out, Pivot.record, recordsText);
}

/** Records can be many: they go as they are, unless their names have a prefix. */
function recordsOf(bytes: Uint8Array | undefined, read: () => XmlElement | undefined): string | undefined {
  // Text before the root, such as the XML declaration, is cut off. Only if the plain tag is not
  // found, as with x:pivotCacheRecords, is the part parsed and written anew; read is a function so
  // that this cost arises only then.
  if (!bytes) return undefined;
  const text = utf8.decode(bytes);
  const start = text.indexOf('<pivotCacheRecords');
  if (start >= 0) return declarePrefixes(text.slice(start));
  const root = read();
  return root && elementToText(root);
}

export interface PivotCache {
  /** The number by which pivot tables name the cache. */
  number: number;
  /**
   * XML text from the root's tag on; empty if the binary had none.
   */
  definition: string;
  records: Uint8Array | undefined;
}

/**
 * Items may come in any order, and missing ones keep their defaults: number 0, no definition, no
 * records.
 */
function readPivotCache({ stream }: Decoder, length: number): PivotCache {
  const cache: PivotCache = { number: 0, definition: '', records: undefined };
  items.read(stream, length, (item, size) => {
    if (item === Pivot.id) cache.number = stream.GetLong();
    else if (item === Pivot.cache) cache.definition = utf8.decode(stream.GetBuffer(size));
    else if (item === Pivot.record) cache.records = stream.GetBuffer(size);
  });
  return cache;
}

export const pivotCaches: Field = {
  items: [W.PivotCaches],
  elements: ['pivotCaches'],
  // Caches whose part or root does not fit are skipped, but the list item is written even if none
  // is left.
  encode(out, framing, from) {
    const list = framing.open(out.memory, W.PivotCaches);
    for (const cache of from.children) {
      const part = out.part.open(cache.get('r:id') ?? '');
      const definition = part?.readRoot();
      if (!part || definition?.name !== 'pivotCacheDefinition') continue;
      const mark = items.open(out.memory, W.PivotCache);
      writePivotCache(out, Number(cache.get('cacheId')) || 0, part.links, definition);
      closeItem(out.memory, mark);
    }
    closeItem(out.memory, list);
  },
  decode(input, _item, length, into) {
    items.read(input.stream, length, (_cache, size) => {
      const cache = readPivotCache(input, size);
      // Without an id there is no entry in the workbook. The pivotCaches element is asked for only
      // after that check, so a binary with no usable cache does not bring one about.
      const id = (input as SpreadsheetDecoder).addPivotCache(cache);
      if (id) into.obtain('pivotCaches').add(new XmlElement('pivotCache', { cacheId: cache.number, 'r:id': id }));
    });
  },
};

/** The number by which slicers and timelines name a pivot cache. It stands behind the values of all fields. */
export const slicerIdOf = ({ definition }: PivotCache): string | null =>
  /\bpivotCacheId="(\d+)"/.exec(definition.slice(-4000))?.[1] ?? null;

/** Makes the root of a cache's part, with its records in a part of their own. */
export function pivotCacheRoot(links: TargetLinks, { definition, records }: PivotCache): XmlElement | undefined {
  // The id that stands there for the records leads nowhere in a file.
  const root = readSource(links, definition);
  // Without records the root is left as it was read; writePivotCache gives it an r:id only when
  // there are records.
  if (root && records)
    root.set(
      'r:id',
      links.add(Types.pivotTableCacheRecords, () => recordsPart(records)),
    );
  return root;
}

/**
 * Expects text that begins with the plain root tag, as recordsOf writes it, and cuts off exactly
 * that many letters. The test looks for a default namespace within the root tag alone: xmlns:r
 * does not count, so a root with only that gets the spreadsheet namespace added.
 */
function recordsPart(bytes: Uint8Array): Uint8Array {
  const text = utf8.decode(bytes);
  const isDeclared = /^<pivotCacheRecords[^>]* xmlns=/.test(text);
  const namespace = isDeclared ? '' : ` xmlns="${spreadsheetNamespace}"`;
  const root = '<pivotCacheRecords';
  return new TextEncoder().encode(`${xmlDeclaration}${root}${namespace}${text.slice(root.length)}`);
}
