/*
 * Writes print commands as bytes and reads them back: one byte for the code, then the operands,
 * with no length for the command as a whole. A table of forms pairs the writing and the reading of
 * each kind of operand, and the definitions in printCommands tell which forms a command takes.
 * From both, one writer and one reader are made for each command while the module loads. Commands
 * of numbers alone and glyphs go round the table, in one block each. Reading hands the operands to
 * the handler with the command's name and checks after each command that the end was not passed.
 */
import {
  type OperandForm,
  type OperandsOf,
  type OperandTypes,
  type PrintCommand,
  type PrintDocumentInfo,
  printCommands,
} from '../../base/codes/printCommands.ts';
import { CMemory } from '../../base/memory/CMemory.ts';
import { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { signOfLife } from '../../base/signOfLife.ts';

/** The bytes are no whole print stream. */
export class PrintStreamError extends Error {}

/**
 * `read` has to stop right behind what `write` put down, or the next operand byte is taken for the
 * code of a command.
 */
interface Form<T> {
  write(memory: CMemory, value: T): void;
  read(stream: FT_Stream2): T;
}

/** A count that the rest of the stream can hold, each item taking at least `size` bytes. */
function readCount(stream: FT_Stream2, size: number): number {
  // Checked before a list is made, so that a damaged count cannot ask for a huge one: with 40
  // bytes left and items of 12, a count of 3 passes (36) and 4 throws (48).
  const count = stream.GetLong();
  if (count < 0 || count * size > stream.size - stream.cur) throw new PrintStreamError('a list runs past the end');
  return count;
}

/**
 * `size` is the least that an item takes. Items with texts may be longer, so the check of the
 * count does not replace the one at the end of the command.
 */
const readList = <T>(stream: FT_Stream2, size: number, read: () => T): T[] =>
  Array.from({ length: readCount(stream, size) }, read);

const infoFields = ['title', 'creator', 'subject', 'keywords'] as const;

const string: Form<string> = {
  write: (memory, value) => memory.WriteString(value),
  read(stream) {
    const length = readCount(stream, 1);
    return stream.GetString2LE(length);
  },
};

/**
 * The type asks for an entry for each operand form, so a new form needs both directions here.
 * `string` and `string2` share one way of reading: what their two writers put down must have the
 * same layout.
 */
const forms: { [F in OperandForm]: Form<OperandTypes[F]> } = {
  byte: { write: (memory, value) => memory.WriteByte(value), read: (stream) => stream.GetUChar() },
  int32: { write: (memory, value) => memory.WriteLong(value), read: (stream) => stream.GetLong() },
  real: { write: (memory, value) => memory.WriteDouble(value), read: (stream) => stream.GetDouble() },
  string,
  string2: { ...string, write: (memory, value) => memory.WriteString2(value) },
  codePoint: {
    write: (memory, value) => memory.WriteStringBySymbol(value),
    // A character is held as the number of its UTF-16 units, followed by one or two of them.
    read(stream) {
      const units = stream.GetUShortLE();
      const first = stream.GetUShortLE();
      if (units === 1) return first;
      if (units !== 2) throw new PrintStreamError('a character of no length');
      // Joins a surrogate pair: 0xD83D and 0xDE00 leave 0x3D and 0x200, and 0xF400 + 0x200 +
      // 0x10000 gives 0x1F600.
      return ((first & 0x3ff) << 10) + (stream.GetUShortLE() & 0x3ff) + 0x10000;
    },
  },
  codePoints: {
    write(memory, codes) {
      // The count has a single byte. Codes past the 255th are dropped, so that the count still
      // agrees with what follows.
      const count = Math.min(codes.length, 255);
      memory.WriteByte(count);
      for (let i = 0; i < count; i++) memory.WriteLong(codes[i]!);
    },
    read(stream) {
      const count = stream.GetUChar();
      const codes: number[] = [];
      for (let i = 0; i < count; i++) codes.push(stream.GetLong());
      return codes;
    },
  },
  dash: {
    // Null is one zero byte and nothing else. An empty list is not null: it gets the mark and a
    // count of 0, and comes back as an empty list.
    write(memory, dash) {
      memory.WriteByte(dash ? 5 : 0);
      if (!dash) return;
      memory.WriteLong(dash.length);
      for (const length of dash) memory.WriteDouble(length);
    },
    read: (stream) => (stream.GetUChar() === 0 ? null : readList(stream, 8, () => stream.GetDouble())),
  },
  stops: {
    write(memory, stops) {
      memory.WriteLong(stops.length);
      for (const { position, r, g, b, a } of stops) {
        memory.WriteDouble(position);
        for (const channel of [r, g, b, a]) memory.WriteByte(channel);
      }
    },
    // A stop takes 12 bytes, 8 for the position and 1 for each channel. The properties are read in
    // the order in which they stand here, which has to be that of writing.
    read: (stream) =>
      readList(stream, 12, () => ({
        position: stream.GetDouble(),
        r: stream.GetUChar(),
        g: stream.GetUChar(),
        b: stream.GetUChar(),
        a: stream.GetUChar(),
      })),
  },
  bytes: {
    write(memory, bytes) {
      memory.WriteLong(bytes.length);
      memory.WriteBuffer(bytes);
    },
    read(stream) {
      const length = readCount(stream, 1);
      return stream.GetBuffer(length);
    },
  },
  documentInfo: {
    write(memory, info) {
      const flagsAt = memory.GetCurPosition();
      // Leaves room for the flags, which are known only when all fields have been looked at.
      memory.Skip(4);
      let flags = 0;
      infoFields.forEach((field, index) => {
        const text = info[field];
        // A missing or empty text sets no bit and takes no bytes. With title and keywords alone
        // the flags are 1 | 8 = 9, and reading leaves the other two undefined.
        if (!text) return;
        flags |= 1 << index;
        memory.WriteString(text);
      });
      const end = memory.GetCurPosition();
      memory.Seek(flagsAt);
      memory.WriteLong(flags);
      // Without this the next command would be written over the texts.
      memory.Seek(end);
    },
    read(stream) {
      const flags = stream.GetLong();
      const info: PrintDocumentInfo = {};
      infoFields.forEach((field, index) => {
        if (flags & (1 << index)) info[field] = string.read(stream);
      });
      return info;
    },
  },
  field: {
    // The field travels as JSON, so members that are undefined do not come back.
    write: (memory, field) => memory.WriteString2(JSON.stringify(field)),
    read: (stream) => JSON.parse(string.read(stream)),
  },
  headings: {
    write(memory, headings) {
      const start = memory.GetCurPosition();
      memory.Skip(4);
      memory.WriteLong(headings.length);
      for (const { lvl, page, x, y, desc } of headings) {
        memory.WriteLong(lvl);
        memory.WriteLong(page);
        memory.WriteDouble(x);
        memory.WriteDouble(y);
        memory.WriteString(desc);
      }
      const end = memory.GetCurPosition();
      memory.Seek(start);
      // The length counts its own four bytes as well: an empty list gives 8, for the length and
      // the count.
      memory.WriteLong(end - start);
      memory.Seek(end);
    },
    read(stream) {
      // The length is passed over, as the count is enough to read the list.
      stream.Skip(4);
      // 28 bytes are the least for a heading: two numbers of 4, two of 8 and 4 for the length of
      // its text.
      return readList(stream, 28, () => ({
        lvl: stream.GetLong(),
        page: stream.GetLong(),
        x: stream.GetDouble(),
        y: stream.GetDouble(),
        desc: string.read(stream),
      }));
    },
  },
};

/**
 * For places without an operand: it neither writes a byte nor moves the stream.
 */
const nothing: Form<undefined> = { write() {}, read: () => undefined };
/** The most operands that a command has. */
const places = [0, 1, 2, 3, 4, 5, 6] as const;

/** The forms of a command's operands, filled up to the full number of places: a call then needs no list of arguments. */
function formsOf(name: PrintCommand): Form<unknown>[] {
  const { operands } = printCommands[name];
  // Operands beyond the last place would be left out silently. A command with more than seven
  // needs a longer `places` and more calls in writerOf and readerOf.
  return places.map((place) => (forms[operands[place as never] as OperandForm] ?? nothing) as Form<unknown>);
}

type Writers = { readonly [Name in PrintCommand]: (memory: CMemory, ...operands: OperandsOf<Name>) => void };
/** What takes the commands of a stream, in their order. */
export type PrintHandlers = { readonly [Name in PrintCommand]: (...operands: OperandsOf<Name>) => void };

type Call = (...operands: unknown[]) => void;

const names = Object.keys(printCommands) as PrintCommand[];

/** How many numbers a command has where it has nothing else: nearly all that pages are made of goes in one block each. */
function countReals(name: PrintCommand): number | undefined {
  const operands: readonly OperandForm[] = printCommands[name].operands;
  // `every` is true of an empty list, so a command without operands gives 0. Callers must
  // therefore compare with undefined and not test for a falsy value.
  return operands.every((form) => form === 'real') ? operands.length : undefined;
}

/**
 * The operands are `never` because parameters are compared in reverse: functions that take
 * numbers, lists or texts all fit this one type.
 */
type Writer = (memory: CMemory, a: never, b: never, c: never, d: never, e: never, f: never, g: never) => void;

const writerOfReals =
  (code: number, count: number) =>
  (memory: CMemory, a: number, b: number, c: number, d: number, e: number, f: number): void => {
    // Offsets in the view count from the start of the memory, so the position is noted before the
    // block is taken. Two numbers take 17 bytes: the code at 0, then numbers at 1 and 9.
    const at = memory.pos;
    const block = memory.TakeBlock(1 + 8 * count);
    block.setUint8(at, code);
    if (count === 0) return;
    block.setFloat64(at + 1, a, true);
    if (count === 1) return;
    block.setFloat64(at + 9, b, true);
    // From here numbers go in pairs. The steps serve 0, 1, 2, 4 or 6 numbers; 3 or 5 would need
    // steps of their own, here and in readerOfReals.
    if (count === 2) return;
    block.setFloat64(at + 17, c, true);
    block.setFloat64(at + 25, d, true);
    if (count === 4) return;
    block.setFloat64(at + 33, e, true);
    block.setFloat64(at + 41, f, true);
  };

/** Most glyphs stand for one character. */
function writeGlyph(memory: CMemory, glyph: number, codes: readonly number[], x: number, y: number): void {
  const count = Math.min(codes.length, 255);
  let at = memory.pos;
  // 22 bytes surround the codes: 1 for the command, 4 for the glyph, 1 for the count and 16 for x
  // and y. A glyph for one character takes 26.
  const block = memory.TakeBlock(22 + 4 * count);
  block.setUint8(at, printCommands.ctDrawGlyph.code);
  block.setInt32(at + 1, glyph, true);
  block.setUint8(at + 5, count);
  at += 6;
  for (let i = 0; i < count; i++, at += 4) block.setInt32(at, codes[i]!, true);
  block.setFloat64(at, x, true);
  block.setFloat64(at + 8, y, true);
}

/**
 * The choice is made once for each command, so that writing one only runs the function that was
 * picked.
 */
function writerOf(name: PrintCommand): Writer {
  const { code } = printCommands[name];
  const reals = countReals(name);
  if (reals !== undefined) return writerOfReals(code, reals);
  if (name === 'ctDrawGlyph') return writeGlyph;
  const [f0, f1, f2, f3, f4, f5, f6] = formsOf(name).map((form) => form.write) as [
    Form<unknown>['write'],
    ...Form<unknown>['write'][],
  ];
  return (memory, a, b, c, d, e, f, g) => {
    memory.WriteByte(code);
    f0(memory, a);
    f1!(memory, b);
    f2!(memory, c);
    f3!(memory, d);
    f4!(memory, e);
    f5!(memory, f);
    f6!(memory, g);
  };
}

/** Writes each command with its operands. */
export const writeCommand = Object.fromEntries(names.map((name) => [name, writerOf(name)])) as unknown as Writers;

/** Reads the operands of a command and calls what takes them. `block` holds the bytes of the stream. */
type Reader = (stream: FT_Stream2, take: Call, handlers: PrintHandlers, block: DataView) => void;

const readerOfReals =
  (count: number): Reader =>
  (stream, take, handlers, block) => {
    const at = stream.cur;
    // The position moves on before anything is read. If it lies past the end, the handler is not
    // called, and readCommands sees the position and throws.
    stream.cur = at + 8 * count;
    if (stream.cur > stream.size) return;
    // The function was taken out of its object, so the handlers are passed as `this` for those
    // that keep state there.
    if (count === 0) take.call(handlers);
    else if (count === 1) take.call(handlers, block.getFloat64(at, true));
    else {
      const [a, b] = [block.getFloat64(at, true), block.getFloat64(at + 8, true)];
      if (count === 2) {
        take.call(handlers, a, b);
        return;
      }
      const [c, d] = [block.getFloat64(at + 16, true), block.getFloat64(at + 24, true)];
      if (count === 4) take.call(handlers, a, b, c, d);
      else take.call(handlers, a, b, c, d, block.getFloat64(at + 32, true), block.getFloat64(at + 40, true));
    }
  };

const readGlyph: Reader = (stream, take, handlers, block) => {
  const start = stream.cur;
  // The count can be read only if glyph and count, 5 bytes together, are there. Otherwise the
  // position is put past the end, for readCommands to throw its own error and not the view a
  // RangeError.
  if (start + 5 > stream.size) {
    stream.cur = start + 5;
    return;
  }
  const count = block.getUint8(start + 4);
  let at = start + 5;
  // Behind the count come 4 bytes for each code and 16 for x and y, so 20 for a glyph with one
  // code.
  stream.cur = at + 4 * count + 16;
  if (stream.cur > stream.size) return;
  const codes: number[] = [];
  for (let i = 0; i < count; i++, at += 4) codes.push(block.getInt32(at, true));
  take.call(handlers, block.getInt32(start, true), codes, block.getFloat64(at, true), block.getFloat64(at + 8, true));
};

function readerOf(name: PrintCommand): Reader {
  const reals = countReals(name);
  if (reals !== undefined) return readerOfReals(reals);
  if (name === 'ctDrawGlyph') return readGlyph;
  const [f0, f1, f2, f3, f4, f5, f6] = formsOf(name).map((form) => form.read);
  // Arguments are evaluated from left to right, which takes the operands off the stream in the
  // order of writing.
  return (stream, take, handlers) =>
    take.call(handlers, f0!(stream), f1!(stream), f2!(stream), f3!(stream), f4!(stream), f5!(stream), f6!(stream));
}

/**
 * Indexed by code. Numbers without a command stay undefined, which is how readCommands knows them.
 */
const readers: (Reader | undefined)[] = [];
for (const name of names) readers[printCommands[name].code] = readerOf(name);

/** Hands every command of a stream to its handler. A stream that is damaged or ends within a command throws. */
export function readCommands(bytes: Uint8Array, handlers: PrintHandlers): void {
  const stream = new FT_Stream2(bytes);
  // The bytes may be a part of a larger buffer. With their offset, positions of the stream fit the
  // view too.
  const block = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  const takers: Call[] = [];
  for (const name of names) takers[printCommands[name].code] = handlers[name] as Call;
  while (stream.cur < stream.size) {
    signOfLife();
    const start = stream.cur;
    const code = stream.GetUChar();
    const read = readers[code];
    if (!read) throw new PrintStreamError(`no command has the number ${code} (byte ${start})`);
    read(stream, takers[code]!, handlers, block);
    // Ending exactly at the last byte is fine; only a position beyond it means that operands were
    // cut off.
    if (stream.cur > stream.size) throw new PrintStreamError(`the stream ends within a command (byte ${start})`);
  }
}

/** A stream as a list of its commands, for tests: `['ctPenColor 255', 'ctStrokePath']`. */
export function listCommands(source: CMemory | Uint8Array): string[] {
  const lines: string[] = [];
  const list = (name: PrintCommand): Call => {
    const { length } = printCommands[name].operands;
    return (...operands) => {
      // Readers that use the table pass seven arguments, undefined where there is no operand. Only
      // the real ones are listed.
      const texts = operands.slice(0, length).map((operand) => {
        // Rounds to four decimals, and Number drops the zeros at the end: 100 becomes "100.0000"
        // and then "100".
        if (typeof operand === 'number') return String(Number(operand.toFixed(4)));
        return JSON.stringify(operand);
      });
      lines.push([name, ...texts].join(' '));
    };
  };
  const handlers = Object.fromEntries(names.map((name) => [name, list(name)])) as unknown as PrintHandlers;
  readCommands(source instanceof CMemory ? source.GetData() : source, handlers);
  return lines;
}
