/*
 * Checks declared records through a sample class that mixes plain, nested, nullable, list,
 * self-typed and local fields. Seeded records go through the binary form and back, while small
 * handmade ones show merging, comparing, kept items and filling from plain objects.
 */
import { expect, test } from 'vitest';
import { CMemory } from '../memory/CMemory.ts';
import { FT_Stream2 } from '../memory/FT_Stream2.ts';
import { keepItem } from './keptItems.ts';
import { bool, double, given, list, local, long, nested, nullable, ownKind, text } from './kinds.ts';
import { type WordRecord, wordRecord } from './wordRecord.ts';

class CFonts extends wordRecord({ Ascii: text, Hint: long }) {}

class CRunPr extends wordRecord({
  Bold: bool,
  Size: double,
  Fonts: given(
    nested<CFonts>(() => CFonts),
    () => new CFonts(),
  ),
  Highlight: nullable(nested<CFonts>(() => CFonts)),
  Tabs: list(double),
  Change: ownKind<WordRecord>(),
  Shown: local(text),
}) {
  /**
   * Only narrows the type: a real field here could overwrite what the base constructor has set.
   */
  declare Change: CRunPr | undefined;
}

const fonts = (Ascii: string): CFonts => Object.assign(new CFonts(), { Ascii });

function random(seed: number): CRunPr {
  let state = seed;
  const next = (count: number): number => {
    // Repeatable for a seed, and exact, since the product stays below 2^53. Seed 1 gives 48271,
    // which is odd, so Bold gets set; the next state, 182605794, is even and makes it false.
    state = (state * 48_271) % 2_147_483_647;
    return state % count;
  };
  const record = new CRunPr();
  if (next(2)) record.Bold = next(2) === 1;
  if (next(2)) record.Size = next(100) / 3;
  if (next(2)) record.Fonts.Ascii = `font ${next(5)}`;
  record.Highlight = [undefined, null, fonts('x')][next(3)];
  if (next(2)) record.Tabs = [1, next(9)];
  // Nests a record in about a quarter of the cases. Shown stays unset throughout, as a local field
  // is not written and would be missing after reading.
  if (next(4) === 0) record.Change = random(state);
  return record;
}

test('every record survives copy and history form, and differs from every other', () => {
  // Seeds start at 1, because a state of 0 would stay 0.
  const records = Array.from({ length: 200 }, (_, i) => random(i + 1));
  for (const record of records) {
    const memory = new CMemory();
    record.Write_ToBinary(memory);
    const read = new CRunPr();
    read.Read_FromBinary(new FT_Stream2(memory.GetData()));
    expect(read).toEqual(record);
    expect(read.Is_Equal(record)).toBe(true);
    expect(record.Copy()).toEqual(record);
    expect(record.Copy().Fonts).not.toBe(record.Fonts);
    for (const other of records.slice(0, 20)) {
      // JSON is the independent measure: it leaves out undefined but keeps null, so an unset
      // Highlight and a null one count as different.
      expect(record.Is_Equal(other)).toBe(JSON.stringify(record) === JSON.stringify(other));
    }
  }
});

test('merging sets what the other sets, comparing keeps what is common', () => {
  const target = new CRunPr();
  target.Bold = true;
  target.Size = 10;
  target.Highlight = fonts('yellow');
  const other = new CRunPr();
  other.Size = 12;
  other.Highlight = null;
  target.Merge(other);
  expect([target.Bold, target.Size, target.Highlight]).toEqual([true, 12, null]);
  target.Compare(other);
  expect([target.Bold, target.Size, target.Highlight]).toEqual([undefined, 12, null]);
  expect(other.Is_Empty()).toBe(false);
  // Fonts holds a fresh CFonts even here, so a nested record without values counts as empty.
  expect(new CRunPr().Is_Empty()).toBe(true);
});

test('what a record does not know is copied, merged number by number, compared and cleared with it', () => {
  const known = (...items: readonly (readonly [item: number, byte: number])[]): CRunPr => {
    const record = new CRunPr();
    for (const [item, byte] of items) keepItem(record, item, Uint8Array.of(byte));
    return record;
  };
  // Number 2 is there twice, as keepItem appends without looking for the number.
  const record = known([1, 1], [2, 1], [2, 2]);
  const copy = record.Copy();
  expect([copy.Is_Equal(record), copy.Is_Equal(known([1, 1])), copy.Is_Empty()]).toEqual([true, false, false]);
  // The newer 2 replaces both older ones, 1 stays in front and 4 is added.
  copy.Merge(known([2, 3], [4, 4]));
  expect(copy).toEqual(known([1, 1], [2, 3], [4, 4]));
  copy.Merge(new CRunPr());
  expect(copy).toEqual(known([1, 1], [2, 3], [4, 4]));
  expect(record).toEqual(known([1, 1], [2, 1], [2, 2]));
  copy.Compare(record);
  // Item 1 is the same in both, yet nothing remains: kept lists that differ are dropped whole.
  expect(copy.Is_Empty()).toBe(true);
});

test('a plain object of the same shape fills a record, nested records included', () => {
  const record = new CRunPr();
  record.Set_FromObject({ Bold: false, Fonts: { Ascii: 'Arial' }, Tabs: [3] });
  expect(record.Bold).toBe(false);
  expect(record.Fonts).toBeInstanceOf(CFonts);
  expect(record.Fonts.Ascii).toBe('Arial');
});
