/*
 * These tests check how body properties and list styles are merged, copied, compared and written
 * to a binary stream and back. The bare imports run for their effects, and some classes are
 * reached through the `KweFormat` and `KweWord` namespaces. No history is set up here.
 */
import { expect, test } from 'vitest';
import '../../index.ts';
import '../../../word/index.ts';
import { CMemory } from '../../base/memory/CMemory.ts';
import { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { KweFormat, KweWord } from '../../base/namespaces.ts';
import { CBodyPr } from './CBodyPr.ts';
import { CTextFit } from './CTextFit.ts';
import { TextListStyle } from './TextListStyle.ts';

/**
 * The record is read into a fresh instance of its own class, so that class must be constructible
 * without arguments.
 */
function reread<T extends { Write_ToBinary(writer: CMemory): void; Read_FromBinary(reader: FT_Stream2): void }>(
  record: T,
): T {
  const memory = new CMemory();
  record.Write_ToBinary(memory);
  const read = new (record.constructor as new () => T)();
  read.Read_FromBinary(new FT_Stream2(memory.GetData()));
  return read;
}

// Unset means undefined: after a reset, `upright = false` alone already counts as saying
// something. `setDefault` leaves `rot` unset.
test('body properties say whether they say anything', () => {
  const bodyPr = new CBodyPr();
  const said = [bodyPr.isNotNull()];
  bodyPr.setDefault();
  said.push(bodyPr.isNotNull());
  expect(bodyPr).toMatchObject({ lIns: 2.54, tIns: 1.27, anchor: 4, numCol: 1, rot: undefined });
  bodyPr.reset();
  said.push(bodyPr.isNotNull());
  bodyPr.upright = false;
  said.push(bodyPr.isNotNull());
  expect(said).toEqual([false, true, false, true]);
});

// Warps are compared by preset and adjust values only, so the number of paths is checked
// separately. Changing `adj1` in the merged copy must leave 777 in the source.
test('a text warp travels with its adjust values, and copies are independent', () => {
  const bodyPr = new CBodyPr();
  bodyPr.textFit = new CTextFit(2);
  bodyPr.prstTxWarp = KweFormat.CreatePrstTxWarpGeometry('textWave1');
  bodyPr.prstTxWarp.setAdjustNumber('adj1', '777');
  const read = reread(bodyPr);
  expect(read.IsIdentical(bodyPr)).toBe(true);
  expect([read.prstTxWarp?.gdLst.adj1, read.prstTxWarp?.pathLst.length]).toEqual([777, 2]);
  const merged = new CBodyPr().merge(bodyPr);
  merged.prstTxWarp!.setAdjustNumber('adj1', '1');
  expect([merged.textFit, bodyPr.prstTxWarp.gdLst.adj1]).toEqual([bodyPr.textFit, 777]);
  expect(merged.textFit).not.toBe(bodyPr.textFit);
});

// `lIns` is 2.54 here but has no flag, so it stays behind; `wrap` is not among the diagram fields,
// while `anchor` goes along without a flag.
test('the text of a diagram takes along only the insets that somebody set', () => {
  const bodyPr = new CBodyPr();
  bodyPr.setDefault();
  bodyPr.wrap = 0;
  expect(bodyPr.createDuplicateForSmartArt({ tIns: true })).toMatchObject({
    tIns: 1.27,
    lIns: undefined,
    wrap: undefined,
    anchor: 4,
  });
});

// Level 0 exists on both sides: `Jc` 2 wins, `DefaultTab` 20 stays and `Lvl` 0 is added. Level 8
// exists only in the other style and must arrive as a copy, or later edits would reach both
// styles.
test('list styles are merged level by level', () => {
  const level = (values: object) => Object.assign(new KweWord.CParaPr(), values);
  const style = new TextListStyle();
  style.levels[0] = level({ Jc: 1, DefaultTab: 20 });
  style.levels[1] = level({ Jc: 1 });
  const other = new TextListStyle();
  other.levels[0] = level({ Jc: 2, Lvl: 0 });
  other.levels[8] = level({ Jc: 3 });
  style.merge(other);
  expect(style.levels.map((pr) => pr?.Jc)).toEqual(
    [2, 1, null, null, null, null, null, null, 3, null].map((jc) => jc ?? undefined),
  );
  expect(reread(style).levels[0]).toMatchObject({ Jc: 2, DefaultTab: 20, Lvl: 0 });
  expect(reread(style).IsIdentical(style)).toBe(true);
  expect(style.levels[8]).not.toBe(other.levels[8]);
});
