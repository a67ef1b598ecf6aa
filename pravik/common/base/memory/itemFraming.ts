import { c_oSerPropLenType } from '../codes/binary/documentBinary.ts';
import { keptText } from '../records/keptItems.ts';
import type { CMemory } from './CMemory.ts';
import type { FT_Stream2 } from './FT_Stream2.ts';

// The two forms of lists in the binary of text documents. In one, every item has a 32-bit length; in the other, a byte
// says how long the value is.

const { Byte, Long, Double, Variable } = c_oSerPropLenType;

/** Takes the value of an item: the stream stands at its first byte. */
export type ItemHandler = (item: number, length: number) => void;

export interface Framing {
  byte(memory: CMemory, item: number, value: number): void;
  long(memory: CMemory, item: number, value: number): void;
  double(memory: CMemory, item: number, value: number): void;
  text(memory: CMemory, item: number, value: string): void;
  /** A value as it was read. */
  bytes(memory: CMemory, item: number, value: Uint8Array): void;
  /** Begins an item whose value follows; `closeItem` ends it. */
  open(memory: CMemory, item: number): number;
  /**
   * Reads a list of that many bytes. An item that would reach beyond it ends the list. What is kept of a file without being
   * a member of the list goes to a handler of its own.
   */
  read(stream: FT_Stream2, length: number, handle: ItemHandler, handleKept?: ItemHandler): void;
}

/** Fills in the length of the item that was opened at the mark. */
export function closeItem(memory: CMemory, mark: number): void {
  const end = memory.pos;
  memory.pos = mark - 4;
  memory.WriteLong(end - mark);
  memory.pos = end;
}

export const items: Framing = {
  byte(memory, item, value) {
    memory.WriteByte(item);
    memory.WriteLong(1);
    memory.WriteByte(value);
  },
  long(memory, item, value) {
    memory.WriteByte(item);
    memory.WriteLong(4);
    memory.WriteLong(value);
  },
  double(memory, item, value) {
    memory.WriteByte(item);
    memory.WriteLong(8);
    memory.WriteDouble2(value);
  },
  text(memory, item, value) {
    memory.WriteByte(item);
    memory.WriteString2(value);
  },
  bytes(memory, item, value) {
    memory.WriteByte(item);
    memory.WriteLong(value.length);
    memory.WriteBuffer(value);
  },
  open(memory, item) {
    memory.WriteByte(item);
    memory.WriteLong(0);
    return memory.pos;
  },
  read(stream, length, handle, handleKept) {
    const end = Math.min(stream.cur + length, stream.size);
    while (stream.cur + 5 <= end) {
      const item = stream.GetUChar();
      const size = stream.GetLong();
      const next = stream.cur + size;
      if (size < 0 || next > end) break;
      if (item !== keptText) handle(item, size);
      else handleKept?.(item, size);
      stream.Seek2(next);
    }
    stream.Seek2(end);
  },
};

export const properties: Framing = {
  byte(memory, item, value) {
    memory.WriteByte(item);
    memory.WriteByte(Byte);
    memory.WriteByte(value);
  },
  long(memory, item, value) {
    memory.WriteByte(item);
    memory.WriteByte(Long);
    memory.WriteLong(value);
  },
  double(memory, item, value) {
    memory.WriteByte(item);
    memory.WriteByte(Double);
    memory.WriteDouble2(value);
  },
  text(memory, item, value) {
    memory.WriteByte(item);
    memory.WriteByte(Variable);
    memory.WriteString2(value);
  },
  bytes(memory, item, value) {
    memory.WriteByte(item);
    // The length tells the kind: every value of another length is a variable one.
    const kind = value.length === 1 ? Byte : value.length === 4 ? Long : value.length === 8 ? Double : Variable;
    memory.WriteByte(kind);
    if (kind === Variable) memory.WriteLong(value.length);
    memory.WriteBuffer(value);
  },
  open(memory, item) {
    memory.WriteByte(item);
    memory.WriteByte(Variable);
    memory.WriteLong(0);
    return memory.pos;
  },
  read(stream, length, handle, handleKept) {
    const end = Math.min(stream.cur + length, stream.size);
    while (stream.cur + 2 <= end) {
      const item = stream.GetUChar();
      const kind = stream.GetUChar();
      const size =
        kind === Byte ? 1 : kind === Long ? 4 : kind === Double ? 8 : kind === Variable ? stream.GetLong() : -1;
      const next = stream.cur + size;
      if (size < 0 || next > end) break;
      if (item !== keptText) handle(item, size);
      else handleKept?.(item, size);
      stream.Seek2(next);
    }
    stream.Seek2(end);
  },
};

/** The items of a list, for whoever pauses between them: the stream stands at the value of each. */
export function* eachItem(stream: FT_Stream2, length: number): Generator<{ item: number; size: number }, void> {
  const end = Math.min(stream.cur + length, stream.size);
  while (stream.cur + 5 <= end) {
    const item = stream.GetUChar();
    const size = stream.GetLong();
    const next = stream.cur + size;
    if (size < 0 || next > end) break;
    yield { item, size };
    stream.Seek2(next);
  }
  stream.Seek2(end);
}
