/*
 * Checks the byte buffer from two sides: a round trip through the reader, and exact bytes or text
 * for single writes. The round trip has to read in the order and with the widths of the writing,
 * since nothing in the bytes tells one value from the next. The other tests use a fresh buffer for
 * each case, through the two helpers below.
 */
import { expect, test } from 'vitest';
import { CMemory } from './CMemory.ts';
import { FT_Stream2 } from './FT_Stream2.ts';

const written = (write: (memory: CMemory) => void): number[] => {
  const memory = new CMemory();
  write(memory);
  return [...memory.GetData()];
};
const text = (write: (memory: CMemory) => void): string => new TextDecoder().decode(Uint8Array.from(written(write)));

test('everything written is read back, past every growth of the buffer', () => {
  const memory = new CMemory(true);
  // The flag and the 16-bit number fill these 3 bytes exactly; the next write has to grow the
  // buffer to 64.
  memory.Init(3);
  // 720 units make 1440 bytes, enough for the reader to try its decoder. The lone surrogate then
  // forces it back to reading unit by unit.
  const long = 'Ünïcode 😀 \ud83d lone '.repeat(40);
  memory.WriteBool(true);
  memory.WriteUShort(65_535);
  memory.WriteLong(-5);
  memory.WriteULong(4_000_000_000);
  memory.WriteDouble(1e9 + 0.125);
  memory.WriteDouble2(-0);
  memory.WriteString2(long);
  memory.WriteString3('abc');
  const length = memory.WriteWithLen({ value: 7 }, function (writer) {
    writer.WriteLong(this.value);
  });
  // 4 bytes of length field and 4 of body; the field itself holds 4, as read back below.
  expect(length).toBe(8);
  memory.XlsbStartRecord(300, 1);
  memory.WriteBuffer(new Uint8Array(200));
  memory.XlsbEndRecord();
  memory.WriteByte(9);

  const reader = new FT_Stream2(memory.GetData());
  expect(reader.GetBool()).toBe(true);
  expect(reader.GetUShortLE()).toBe(65_535);
  expect(reader.GetLong()).toBe(-5);
  expect(reader.GetULongLE()).toBe(4_000_000_000);
  expect(reader.GetDouble()).toBe(1e9 + 0.125);
  expect(reader.GetDoubleLE()).toBe(-0);
  expect(reader.GetString2()).toBe(long);
  // `WriteString3` stores no length, so the reader must be told: 3 units are 6 bytes.
  expect(reader.GetString2LE(6)).toBe('abc');
  expect(reader.GetULong()).toBe(4);
  expect(reader.GetLong()).toBe(7);
  expect(reader.XlsbReadRecordType()).toBe(300);
  reader.XlsbSkipRecord();
  expect(reader.GetUChar()).toBe(9);
  // The data ends here: reads give zero or empty text, yet `cur` moves on beyond `size`.
  expect(reader.GetLong()).toBe(0);
  expect(reader.GetString2()).toBe('');
  expect(reader.cur).toBeGreaterThan(reader.size);
});

test('doubles by arithmetic equal the stored ones', () => {
  const memory = new CMemory();
  // The smallest values have no normal exponent: 5e-324 becomes mantissa 1 under exponent 0. For
  // the largest, the logarithm can round up to 1024, which the encoder has to correct.
  for (const value of [0, 1, -1.5, 0.1, 1e300, -1e-310, 5e-324, Number.MAX_VALUE, Number.POSITIVE_INFINITY]) {
    expect(memory._doubleEncodeLE754(value), String(value)).toEqual(written((m) => m.WriteDouble2(value)));
  }
  expect(memory._doubleEncodeLE754(-0)).toEqual([0, 0, 0, 0, 0, 0, 0, 0]);
  expect(memory._doubleEncodeLE754(Number.NaN)).toEqual([1, 0, 0, 0, 0, 0, 0xf0, 0x7f]);
});

test('characters in UTF-16 and UTF-8', () => {
  expect(written((m) => m.WriteStringBySymbol(0xffff))).toEqual([1, 0, 0xff, 0xff]);
  // 0x1f600 less 0x10000 is 0xf600: its upper bits give 0xd83d, its lower ten 0xde00, each stored
  // low byte first.
  expect(written((m) => m.WriteStringBySymbol(0x1f600))).toEqual([2, 0, 0x3d, 0xd8, 0x00, 0xde]);
  expect(written((m) => m.WriteUtf8Char(0x20ac))).toEqual([0xe2, 0x82, 0xac]);
  expect(written((m) => m.WriteUtf8Char(0x10000))).toEqual([0xf0, 0x90, 0x80, 0x80]);
  // This code is beyond the last length range, so nothing is written.
  expect(written((m) => m.WriteUtf8Char(0x7fffffff))).toEqual([]);
});

test('XML text is escaped and always well formed', () => {
  const all = `a'b"c<d>&\t\u0001😀\ud83dx_x0041_\ufffe`;
  // Text that already looks like an escape gets its underscore escaped, or it would read back as a
  // letter.
  expect(text((m) => m.WriteXmlStringEncodeInDoubleQuote(all))).toBe(
    `a'b&quot;c&lt;d&gt;&amp;_x0009__x0001_😀_xD83D_x_x005F_x0041__xFFFE_`,
  );
  expect(text((m) => m.WriteXmlStringEncodeInSingleQuote(`'"`))).toBe(`&apos;"`);
  expect(text((m) => m.WriteXmlStringEncode(all))).toBe(`a&apos;b&quot;c&lt;d&gt;&amp;\t😀\ufffdx_x0041_\ufffd`);
});

test('a list of records is written as elements, an empty one not at all', () => {
  const item = (value: number) => ({
    toXml: (writer: CMemory, name: string, _: string | undefined, __: string | undefined, index = 0) => {
      writer.WriteXmlNodeStart(name);
      // Adding the index shows that each item is told its place: 2 at index 1 gives 3.
      writer.WriteXmlAttributeNumber('v', value + index);
      writer.WriteXmlAttributesEnd(true);
    },
  });
  expect(text((m) => m.WriteXmlArray([item(1), item(2)], 'i', 'list', true, 'x:'))).toBe(
    '<x:list count="2"><i v="1"/><i v="3"/></x:list>',
  );
  expect(written((m) => m.WriteXmlArray([], 'i', 'list'))).toEqual([]);
});
