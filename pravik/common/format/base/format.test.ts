/*
 * Exercises value records made by `formatRecord`, the walk of `fromPPTY` through a presentation
 * record, and the one-sided `IsEqualObjects`. The record tests share two small classes, one nested
 * in the other, so that rules show on a plain field and inside a child. The stream tests write
 * bytes to memory and read them back from there.
 */
import { expect, test } from 'vitest';
import { CMemory } from '../../base/memory/CMemory.ts';
import { FileStream, FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { bool, double, nested } from '../../base/records/kinds.ts';
import { IsEqualObjects } from './comparison.ts';
import { formatRecord } from './formatRecord.ts';
import { fromPPTY, g_nodeAttributeEnd, g_nodeAttributeStart, type PptyReader } from './ppty.ts';

class CEdge extends formatRecord({ width: double, isDashed: bool }) {}
class CFrame extends formatRecord({ top: nested<CEdge>(() => CEdge), left: nested<CEdge>(() => CEdge), gap: double }) {}

function frame(width: number | undefined, gap?: number): CFrame {
  const result = new CFrame();
  result.top = new CEdge();
  result.top.width = width;
  result.gap = gap;
  return result;
}

test('a value record is laid over another, compared and reduced to the common part', () => {
  const target = frame(1, 5);
  const other = frame(2);
  target.merge(other);
  expect(target.top?.width).toBe(2);
  // The nested edge is copied, not shared: a later change to one frame must not reach the other.
  expect(target.top).not.toBe(other.top);
  // `other` has no gap, and an absent field overwrites nothing, so 5 stays.
  expect(target.gap).toBe(5);
  expect(target.IsIdentical(frame(2, 5))).toBe(true);
  expect(target.IsIdentical(frame(2))).toBe(false);
  expect(target.IsIdentical(null)).toBe(false);
  const common = frame(2, 5).compare(frame(2, 6));
  expect(common?.gap).toBeUndefined();
  expect(common?.top?.width).toBe(2);
});

test('absent fields stay absent in the history form', () => {
  const memory = new CMemory();
  // The edge is present though its width is not, and a gap of 0 must not be taken for absent.
  frame(undefined, 0).Write_ToBinary(memory);
  const read = new CFrame();
  read.Read_FromBinary(new FT_Stream2(memory.GetData()));
  expect(read.top?.width).toBeUndefined();
  expect(read.left).toBeUndefined();
  expect(read.gap).toBe(0);
});

test('a presentation record is read to its end, whatever nobody reads in it', () => {
  const memory = new CMemory();
  memory.WriteWithLen(null, () => {
    memory.WriteByte(g_nodeAttributeStart);
    memory.WriteByte(1);
    memory.WriteLong(42);
    memory.WriteByte(g_nodeAttributeEnd);
    for (const [type, value] of [
      [7, 1],
      [8, 2],
    ] as const) {
      memory.WriteByte(type);
      memory.WriteWithLen(null, () => memory.WriteLong(value));
    }
  });
  // A mark behind the record: reading 99 next proves that the stream stopped exactly at its end.
  memory.WriteByte(99);
  const reader: PptyReader = { stream: new FileStream(memory.GetData()) };
  const seen: number[] = [];
  fromPPTY(
    {
      readAttribute: (_, { stream }) => seen.push(stream.GetLong()),
      readChild(type, { stream }) {
        // Steps over the four bytes of the child's length, which are still ahead here.
        stream.Skip2(4);
        if (type === 8) seen.push(stream.GetLong());
        // Child 7 is refused with its value unread, so `fromPPTY` has to move past it to reach
        // child 8.
        return type === 8;
      },
    },
    reader,
  );
  expect(seen).toEqual([42, 2]);
  expect(reader.stream.GetUChar()).toBe(99);

  reader.stream.Seek2(0);
  // With no `readAttribute` at all, the 42 stays unread and the end must still be found.
  fromPPTY({ readChild: () => false }, reader);
  expect(reader.stream.GetUChar()).toBe(99);
});

test('plain objects are compared one-sidedly and within a tolerance', () => {
  expect(IsEqualObjects({ a: 1, b: 2 }, { a: 1 })).toBe(false);
  expect(IsEqualObjects({ a: 1 }, { a: 1 + 1e-6, b: 2 })).toBe(true);
  expect(IsEqualObjects({ a: { b: 'x' } }, { a: { b: 'y' } })).toBe(false);
});
