/*
 * Checks effects where their stored form or their merging is easy to break. Records are written to
 * memory and read back, to pin the leading word of flags and the sizes that follow it. The other
 * tests merge effect lists and drive the shadow property as the interface does, with presets,
 * angles and sizes.
 */
import { expect, test } from 'vitest';
import { CMemory } from '../../base/memory/CMemory.ts';
import { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { CT_Hyperlink } from '../CT_Hyperlink.ts';
import { CEffectLst } from './CEffectLst.ts';
import { CEffectProperties } from './CEffectProperties.ts';
import { CBlur, COuterShdw, CSoftEdge } from './effects.ts';
import { kwe_CShadowProperty } from './kwe_CShadowProperty.ts';

test('an effect list starts with a word of the effects that it has', () => {
  const effects = new CEffectLst();
  effects.softEdge = new CSoftEdge();
  effects.softEdge.rad = 5;
  const memory = new CMemory();
  effects.Write_ToBinary(memory);
  const reader = new FT_Stream2(memory.GetData());
  // `softEdge` is the last of the eight fields in the list, so its flag is 1 << 7. Moving a field
  // would change the stored format.
  expect(reader.GetLong()).toBe(128);
  // The look at the flags moved the reader on, and the list has to be read from its start.
  reader.Seek2(0);
  const read = new CEffectLst();
  read.Read_FromBinary(reader);
  expect([read.softEdge?.rad, read.blur]).toEqual([5, undefined]);
});

test('so does a hyperlink', () => {
  const written = (fields: Partial<CT_Hyperlink>) => {
    const memory = new CMemory();
    Object.assign(new CT_Hyperlink(), fields).Write_ToBinary(memory);
    return [new FT_Stream2(memory.GetData()).GetLong(), memory.GetCurPosition()];
  };
  // The flags alone take 4 bytes. `history: false` counts as present: it sets its flag and adds
  // one byte.
  expect([written({}), written({ tooltip: 'ab' }), written({ history: false })]).toEqual([
    [0, 4],
    [32, 12],
    [64, 5],
  ]);
});

test('merged effect properties keep the effects that the other list lacks', () => {
  const properties = (effects: Partial<CEffectLst>) =>
    Object.assign(new CEffectProperties(), { EffectLst: Object.assign(new CEffectLst(), effects) });
  const target = properties({ blur: new CBlur() });
  // Both sides have an `EffectLst`. They are merged effect by effect, where a plain overwrite
  // would lose the blur.
  target.merge(properties({ softEdge: new CSoftEdge() }));
  expect([target.EffectLst?.blur, target.EffectLst?.softEdge]).toEqual([expect.any(CBlur), expect.any(CSoftEdge)]);
});

test('preset shadows fall from nine sides', () => {
  const preset = (name: string) => {
    const shadow = new kwe_CShadowProperty();
    shadow.putPreset(name);
    return [shadow.algn, shadow.dir, shadow.dist, shadow.sx];
  };
  // Angles are in 60000ths of a degree: 270 * 60000 = 16200000 for `b`, and 45 * 60000 = 2700000
  // for `tl`. Only `ctr` is enlarged, and it has no distance.
  expect([preset('ctr'), preset('b'), preset('tl')]).toEqual([
    [3, undefined, undefined, 102_000],
    [undefined, 16_200_000, 38_100, undefined],
    [7, 2_700_000, 38_100, undefined],
  ]);
  expect(new COuterShdw().IsIdentical(new kwe_CShadowProperty())).toBe(true);
});

test('a shadow of another angle keeps its height and width', () => {
  const shadow = new kwe_CShadowProperty();
  shadow.setSy(50_000);
  // 405 degrees wrap around to 45, stored as 2700000.
  shadow.putAngle(360 + 45);
  // A missing `sx` reads as 100, the very size that is put back, so `putSize` returns before it
  // can overwrite `sy`.
  shadow.putSize(shadow.getSize());
  expect([shadow.dir, shadow.sx, shadow.sy]).toEqual([2_700_000, undefined, 50_000]);
});
