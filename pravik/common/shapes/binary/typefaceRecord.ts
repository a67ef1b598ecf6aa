import { CMemory } from '../../base/memory/CMemory.ts';
import { FileStream } from '../../base/memory/FT_Stream2.ts';
import { keepItem, keptOf } from '../../base/records/keptItems.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '../../format/base/ppty.ts';
import type { CBinaryFileWriter } from './CBinaryFileWriter.ts';
import { type ChildField, DrawingRecord, kept, keptChild, recordEnd, text } from './DrawingRecord.ts';

const nameAttribute = 3;
/** A font by its name. What files say of its letters, the model does not know. */
const record = new DrawingRecord<{ name?: string }>(
  () => ({}),
  [kept('text', 0), kept('text', 1), kept('text', 2), text(nameAttribute, 'name')],
);

/** Names that stand for the fonts of the theme. */
const isReference = (name: string): boolean => name.startsWith('+mj') || name.startsWith('+mn');

export function noteFont(writer: CBinaryFileWriter, name: string): void {
  if (name && !isReference(name)) writer.font_map[name] = true;
}

const bytesOf = (from: object, type: number): Uint8Array | undefined =>
  keptOf(from).find(({ item }) => item === keptChild(type))?.bytes;

/** The name in the record of a font that is kept. */
export function keptFont(from: object, type: number): string | undefined {
  const bytes = bytesOf(from, type);
  const stored = record.create();
  if (bytes) record.readAttributes(new FileStream(bytes), bytes.length, stored);
  return stored.name;
}

export function keepFont(into: object, type: number, name: string): void {
  const memory = new CMemory();
  memory.WriteByte(g_nodeAttributeStart);
  memory.WriteByte(nameAttribute);
  memory.WriteString2(name);
  memory.WriteByte(g_nodeAttributeEnd);
  keepItem(into, keptChild(type), memory.GetDataUint8());
}

export const writeKeptFont = (writer: CBinaryFileWriter, from: object, type: number): void =>
  writer.WriteRecord2(type, bytesOf(from, type), (bytes) => writer.WriteBuffer(bytes));

/** The field with the name of a font. What a file says besides goes back while the font is the same. */
export const typeface = <T extends object>(
  type: number,
  take: (into: T, name: string) => void,
  give: (from: T) => string | null | undefined,
): ChildField<T> => ({
  types: [type],
  read(reader, into) {
    const { stream } = reader;
    const start = stream.cur;
    const body = start + 4;
    const end = recordEnd(stream);
    stream.Seek2(start);
    const stored = record.read(reader);
    take(into, stored.name ?? '');
    if (keptOf(stored).length) keepItem(into, keptChild(type), stream.data.slice(body, end));
  },
  write(writer, from) {
    const name = give(from);
    if (name === null || name === undefined) return;
    noteFont(writer, name);
    if (keptFont(from, type) === name) writeKeptFont(writer, from, type);
    else writer.WriteRecord1(type, name, () => record.write(writer, { name }));
  },
});
