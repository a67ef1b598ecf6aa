import { c_oSerPackagePart as Part, PartOwner } from '../base/codes/binary/documentBinary.ts';
import { CMemory } from '../base/memory/CMemory.ts';
import { FileStream } from '../base/memory/FT_Stream2.ts';
import { closeItem, items } from '../base/memory/itemFraming.ts';
import { XmlTree } from './XmlTree.ts';

// Parts of the file that the editor keeps stand in one table. Some of them are data that controls show.

const propertiesNamespace = 'http://schemas.openxmlformats.org/officeDocument/2006/customXml';

/** A part of data as the file has it. */
export interface StoredData {
  /** The name of its part. */
  readonly name: string;
  readonly itemId: string;
  readonly schemaRefs: readonly string[];
  readonly text: string;
}

export const isSameItem = (first: string, second: string): boolean => first.toUpperCase() === second.toUpperCase();

interface Entry {
  readonly start: number;
  readonly end: number;
  name: string;
  relation: string;
  owner: number;
  data: Uint8Array | null;
}

function entriesOf(table: Uint8Array): Entry[] {
  const entries: Entry[] = [];
  const stream = new FileStream(table, table.length);
  items.read(stream, table.length, (_type, length) => {
    const entry: Entry = {
      start: stream.cur,
      end: stream.cur + length,
      name: '',
      relation: '',
      owner: PartOwner.element,
      data: null,
    };
    entries.push(entry);
    items.read(stream, length, (item, size) => {
      if (item === Part.Name) entry.name = stream.GetString2LE(size);
      else if (item === Part.Relation) entry.relation = stream.GetString2LE(size);
      else if (item === Part.Owner) entry.owner = stream.GetUChar();
      else if (item === Part.Data) entry.data = table.subarray(stream.cur, stream.cur + size);
    });
  });
  return entries;
}

/** The content of the first part that a kind of relationship leads to. */
export const findStoredPart = (table: Uint8Array | undefined, kind: string): Uint8Array | null =>
  (table && entriesOf(table).find(({ relation, data }) => data && relation.endsWith(`/${kind}`))?.data) ?? null;

/** Data is written in UTF-8, unless it begins with the mark of UTF-16. */
function textOf(bytes: Uint8Array): string {
  const [first, second] = bytes;
  const encoding = first === 0xff && second === 0xfe ? 'utf-16le' : first === 0xfe && second === 0xff ? 'utf-16be' : '';
  return new TextDecoder(encoding || 'utf-8', { ignoreBOM: !encoding }).decode(bytes);
}

const bytesOf = (text: string): Uint8Array =>
  new TextEncoder().encode(text.replace(/^(\uFEFF?<\?xml[^>]*\sencoding=["'])utf-16(?=["'])/i, '$1UTF-8'));

const relationsOf = (name: string): string => name.replace(/[^/]*$/, '_rels/$&.rels');

/** The data among the parts: what describes itself by an id can be found by it. */
export function readStoredData(table: Uint8Array | undefined): StoredData[] {
  if (!table) return [];
  const entries = entriesOf(table);
  const byName = new Map(entries.flatMap((entry) => (entry.data ? [[entry.name, entry.data] as const] : [])));
  const treeOf = (name: string): XmlTree | null => {
    const data = byName.get(name);
    return data ? XmlTree.parse(textOf(data)) : null;
  };
  return entries.flatMap(({ name, relation, data }) => {
    if (!data || !relation.endsWith('/customXml')) return [];
    for (const link of treeOf(relationsOf(name))?.root.elements() ?? []) {
      if (!link.getAttribute('Type')?.endsWith('/customXmlProps')) continue;
      const target = new URL(link.getAttribute('Target') ?? '', `file://${name}`).pathname;
      const described = treeOf(decodeURI(target))?.root;
      const itemId = described?.getAttribute('itemID', propertiesNamespace);
      if (!described || !itemId) continue;
      const schemaRefs = [...described.elements()]
        .flatMap((list) => [...list.elements()])
        .flatMap((one) => one.getAttribute('uri', propertiesNamespace) ?? []);
      return [{ name, itemId, schemaRefs, text: textOf(data) }];
    }
    return [];
  });
}

/** The table with other texts in some of its parts, and without those that are gone. */
export function writeStoredData(
  table: Uint8Array,
  changed: ReadonlyMap<string, string>,
  removed: ReadonlySet<string>,
): Uint8Array {
  if (changed.size === 0 && removed.size === 0) return table;
  const memory = new CMemory();
  const head = 5;
  for (const { start, end, name } of entriesOf(table)) {
    if (removed.has(name)) continue;
    const text = changed.get(name);
    if (text === undefined) {
      memory.WriteBuffer(table, start - head, end - start + head);
      continue;
    }
    const part = items.open(memory, Part.Part);
    const stream = new FileStream(table, table.length);
    stream.Seek2(start);
    items.read(stream, end - start, (item, size) => {
      const bytes = item === Part.Data ? bytesOf(text) : table.subarray(stream.cur, stream.cur + size);
      items.bytes(memory, item, bytes);
    });
    closeItem(memory, part);
  }
  return memory.GetDataUint8();
}
