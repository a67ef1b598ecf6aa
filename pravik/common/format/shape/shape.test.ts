/*
 * These tests check shape properties, frames, connector ends, default styles, locks and angles
 * against their recorded changes, binary form and notices. Most of the recording tests call
 * `edit()`, which opens a document and starts one history point; setters called after that add
 * their changes to `Points[0].Items`, which the tests count, send through the co-editing
 * converter, refresh or undo. History and editor are shared globals, so they are cleared after
 * each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import '../../index.ts';
import { g_oTableId, setEditor, setHistory } from '../../base/globals.ts';
import { CMemory } from '../../base/memory/CMemory.ts';
import { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import type { EditorApi } from '../../base/services.ts';
import type { CHistory } from '../../history/CHistory.ts';
import { CCollaborativeChanges } from '../../history/coediting/CCollaborativeChanges.ts';
import { openDocument } from '../../history/testing/boxes.ts';
import { CreateGeometry } from '../../shapes/geometry/presets.ts';
import { CT_Hyperlink } from '../CT_Hyperlink.ts';
import type { CSchemeColor } from '../colors/colorKinds.ts';
import { CEffectLst } from '../effects/CEffectLst.ts';
import { CEffectProperties } from '../effects/CEffectProperties.ts';
import { CGlow, COuterShdw } from '../effects/effects.ts';
import { CUniFill } from '../fills/CUniFill.ts';
import { CreateSolidFillRGB, CreateUnifillSolidFillSchemeColorByIndex } from '../fills/createFill.ts';
import { CLn } from '../lines/CLn.ts';
import { CNvUniSpPr } from './CNvUniSpPr.ts';
import { CSpPr } from './CSpPr.ts';
import { CXfrm } from './CXfrm.ts';
import { CreateDefaultShapeStyle, CreateDefaultTextRectStyle } from './defaultStyles.ts';
import { fUpdateLocksValue, LOCKS_MASKS } from './locks.ts';
import { Ph, UniMedia, UniNvPr } from './nonVisual.ts';
import { checkNormalRotate, normalizeRotate } from './rotation.ts';

// An editor left over from the diagram test would change where a later diagram is placed, and a
// leftover history would go on recording.
afterEach(() => {
  setHistory(null);
  setEditor(null);
});

/**
 * Call this after building whatever should not be counted: changes made before it are not among
 * the items of this point.
 */
function edit(): CHistory {
  const { history } = openDocument();
  history.Create_NewPoint(0);
  return history;
}

const changeCount = (history: CHistory): number => history.Points[0]!.Items.length;

/**
 * Values go in through the setters, `offX` by way of `setOffX`, so with a history open each one is
 * recorded. A key without such a setter makes the call throw.
 */
function frame(values: Partial<CXfrm>): CXfrm {
  const result = new CXfrm();
  for (const [name, value] of Object.entries(values)) {
    Reflect.get(result, `set${name[0]!.toUpperCase()}${name.slice(1)}`).call(result, value);
  }
  return result;
}

function shadow(dist: number): COuterShdw {
  const result = new COuterShdw();
  result.setDist(dist);
  return result;
}

// `made` holds each object followed by its copy, so `made[1]` is the copy of `spPr`. The changes
// are encoded before the second `openDocument()`, and the objects are then looked up by id in the
// document to which those changes were applied.
test('shape properties reach co-authors whole, and their copies are independent', () => {
  const history = edit();
  const spPr = new CSpPr();
  spPr.setXfrm(frame({ offX: 1, extX: 30, flipH: false, rot: Math.PI }));
  spPr.setGeometry(CreateGeometry('rect'));
  spPr.setFill(CreateUnifillSolidFillSchemeColorByIndex(4));
  spPr.setLn(new CLn());
  spPr.setEffectPr(new CEffectProperties());
  const style = CreateDefaultShapeStyle();
  const nonVisual = new UniNvPr();
  nonVisual.cNvPr!.setName('Title');
  nonVisual.cNvPr!.setHlinkClick(new CT_Hyperlink());
  nonVisual.nvPr!.setPh(new Ph());
  nonVisual.nvPr!.ph!.setIdx('7');
  nonVisual.nvPr!.setUniMedia(new UniMedia());
  nonVisual.setUniSpPr(new CNvUniSpPr());
  const made = [spPr, style, nonVisual].flatMap((object) => [object, object.createDuplicate()]);
  const converter = new CCollaborativeChanges();
  const sent = history.Points[0]!.Items.map(({ Binary }) => converter.ToBase64(Binary.Pos, Binary.Len));
  openDocument();
  for (const change of sent) expect(converter.Apply_Data(change)).not.toBeNull();
  for (const object of made) expect(g_oTableId.Get_ById(object.Get_Id())).toEqual(object);
  // The copied frame belongs to the copied properties, while the copy itself has no parent yet.
  // `offY` was not set and stays null, apart from `flipH`, which was set to false.
  expect(made[1]).toMatchObject({ xfrm: { offX: 1, offY: null, flipH: false, parent: made[1] }, parent: null });
  expect((made[1] as CSpPr).xfrm).not.toBe(spPr.xfrm);
});

// The listener is a plain object with one handler for each notice. One coordinate is enough for a
// notice: `setOffY` alone is heard as Position, `setChExtX` as ChildExtents.
test('every change of a frame or of its shape properties is heard by the drawing, undone ones too', () => {
  const history = edit();
  const heard: string[] = [];
  const names = ['Position', 'Extents', 'ChildOffset', 'ChildExtents', 'Flip', 'Rot', 'Geometry', 'Fill', 'Ln'];
  const drawing = Object.fromEntries(names.map((name) => [`handleUpdate${name}`, () => void heard.push(name)]));
  const spPr = new CSpPr();
  spPr.setParent(drawing);
  spPr.setXfrm(new CXfrm());
  const { xfrm } = spPr;
  xfrm!.setOffY(1);
  xfrm!.setChExtX(1);
  xfrm!.setRot(1);
  spPr.setEffectPr(null);
  spPr.setBwMode(1);
  spPr.setLn(null);
  const once = ['Extents', 'Position', 'ChildExtents', 'Rot', 'Geometry', 'Ln'];
  expect(heard.splice(0)).toEqual(once);
  // Changes are refreshed from last to first, as an undo meets them, so the notices come in
  // reverse. `splice(0)` has emptied the list by then, and what is heard here comes from the
  // refresh alone.
  for (const { Data } of [...history.Points[0]!.Items].reverse()) Data!.RefreshRecalcData();
  expect(heard).toEqual(once.reverse());
});

// What counts is whether a field is set, not whether it is truthy: 0 replaces 5 and false replaces
// true, while the empty frame changes nothing in the target.
test('merging a frame lays only its set fields over another', () => {
  const target = frame({ offX: 5, flipH: true });
  const history = edit();
  target.merge(new CXfrm());
  expect(changeCount(history)).toBe(1); // the frame that was made here
  target.merge(frame({ offX: 0, flipH: false }));
  expect(target).toMatchObject({ offX: 0, offY: null, flipH: false });
  // `isNull` and `isNotNull` are not opposites. This target has `offX` but no `offY` or extents,
  // so both are false; a frame with offset and extents passes `isNotNull` even when the offsets
  // are 0.
  expect([target.isNull(), target.isNotNull(), frame({ offX: 0, offY: 0, extX: 1, extY: 1 }).isNotNull()]).toEqual([
    false,
    false,
    true,
  ]);
});

// The child extents equal the frame's own, so the diagram's shapes are not scaled. In a
// presentation 56.4444 + 225.7778 + 56.4444 gives 338.6666 and 19.9907 + 150.5185 + 19.9907 gives
// 190.4999: the offsets leave equal margins in an area of about 338.67 by 190.5.
test('a new diagram stands in the corner of a text, and away from it elsewhere', () => {
  const place = () => {
    const xfrm = new CXfrm();
    xfrm.fillStandardSmartArtXfrm();
    expect([xfrm.chOffX, xfrm.chExtX, xfrm.chExtY]).toEqual([0, xfrm.extX, xfrm.extY]);
    return [xfrm.offX, xfrm.offY, xfrm.extX, xfrm.extY].map((value) => Number(value!.toFixed(4)));
  };
  expect(place()).toEqual([0, 0, 225.7778, 150.5185]);
  setEditor({ isPresentationEditor: true } as EditorApi);
  expect(place()).toEqual([56.4444, 19.9907, 225.7778, 150.5185]);
});

// The merged line keeps its width 7 and gains cap 1, yet `line` itself has no cap: the merge works
// on another object. The other side's fill is empty, and the target still has its colour
// afterwards.
test('full merge mixes frames, lines and effects, and replaces fills', () => {
  const target = new CSpPr();
  const line = new CLn();
  line.w = 7;
  target.setLn(line);
  target.setFill(CreateSolidFillRGB(1, 1, 1));
  const other = new CSpPr();
  other.setXfrm(frame({ extX: 4 }));
  other.setFill(new CUniFill());
  other.setLn(new CLn());
  other.ln!.cap = 1;
  other.changeShadow(shadow(3));
  target.fullMerge(other);
  expect(target).toMatchObject({ xfrm: { extX: 4 }, ln: { w: 7, cap: 1 }, Fill: { fill: { color: {} } } });
  expect(target.getOuterShdw()?.dist).toBe(3);
  expect(line.cap).toBeUndefined();
});

// The effects are set before `edit()`, so counting starts at zero. Each new shadow costs one
// change, and setting the distance of a shadow costs none.
test('a shadow is replaced without touching the other effects, and nothing is recorded for nothing', () => {
  const spPr = new CSpPr();
  const effects = new CEffectProperties();
  effects.EffectLst = new CEffectLst();
  effects.EffectLst.glow = new CGlow();
  spPr.setEffectPr(effects);
  const history = edit();
  spPr.changeShadow(null);
  expect(changeCount(history)).toBe(0);
  spPr.changeShadow(shadow(1));
  spPr.changeShadow(shadow(2));
  expect([spPr.getOuterShdw()?.dist, spPr.effectProps?.EffectLst?.glow, changeCount(history)]).toEqual([
    2,
    expect.any(CGlow),
    2,
  ]);
  // Undo brings back the very object that was set first, and it never received a shadow.
  // `changeShadow` must therefore put changed effects in a new object, or the old state would be
  // lost.
  history.Undo();
  expect(spPr.effectProps).toBe(effects);
  expect(effects.EffectLst.outerShdw).toBeUndefined();
});

// An end is kept or dropped whole: the start comes back with neither field, although its index was
// set. Locks of 0 come back as 0, not as unset.
test('an end of a connector needs a shape and a site', () => {
  const ends = Object.assign(new CNvUniSpPr(), { locks: 0, stCnxIdx: 0, stCnxId: '', endCnxIdx: 2, endCnxId: 'b' });
  const memory = new CMemory();
  ends.Write_ToBinary(memory);
  const read = new CNvUniSpPr();
  read.Read_FromBinary(new FT_Stream2(memory.GetData()));
  expect(read).toMatchObject({ locks: 0, stCnxIdx: undefined, stCnxId: undefined, endCnxIdx: 2, endCnxId: 'b' });
});

// One shape may serve both ends. A number that is found is cleared, while 9 matches nothing, so it
// stays for a later call and the earlier `id3` is left alone.
test('both ends of a connector find their shapes by number, an unknown one waits', () => {
  const shape = (number: number) => ({ Get_Id: () => `id${number}`, getFormatId: vi.fn(() => number) });
  const ends = Object.assign(new CNvUniSpPr(), { stCnxIdFormat: 3, endCnxIdFormat: 3 });
  ends.assignConnectors([shape(2), shape(3), shape(3)]);
  expect(ends).toMatchObject({ stCnxId: 'id3', endCnxId: 'id3', stCnxIdFormat: undefined });
  ends.endCnxIdFormat = 9;
  ends.assignConnectors([shape(2)]);
  expect(ends).toMatchObject({ endCnxId: 'id3', endCnxIdFormat: 9 });
});

test.each([
  ['a shape', CreateDefaultShapeStyle('rect'), [2, 1, 0, 12]],
  ['an unnamed shape', CreateDefaultShapeStyle(), [2, 1, 0, 12]],
  ['a line', CreateDefaultShapeStyle('line'), [1, 0, 0, 15]],
  ['a text box', CreateDefaultTextRectStyle(), [0, 0, 0, 8]],
])('the default style of %s', (_name, { lnRef, fillRef, effectRef, fontRef }, expected) => {
  expect([lnRef?.idx, fillRef?.idx, effectRef?.idx, (fontRef?.Color?.color as CSchemeColor | undefined)?.id]).toEqual(
    expected,
  );
  expect([lnRef?.Color?.getModValue('shade'), fillRef?.Color?.Mods]).toEqual([50_000, undefined]);
});

// `noMove` is the sixth name, so its mask is 1 << 10 = 1024 and its value bit 2048. Giving it as
// true makes 3072, and as false 1024, which still differs from 0, a lock not given.
test('a lock says that it is given apart from its value', () => {
  const { noMove } = LOCKS_MASKS;
  expect(fUpdateLocksValue(0, noMove, true)).toBe(noMove | (noMove << 1));
  expect(fUpdateLocksValue(noMove | (noMove << 1), noMove, false)).toBe(noMove);
});

// Adding a full turn to -1e-20 rounds to exactly 2π, which must become 0. The degrees lie one to
// each side of 45, 135, 225 and 315, where the answer flips; -10 counts as 350.
test('angles come into one turn, and tell whether a drawing lies or stands', () => {
  expect([-Math.PI / 2, 2 * Math.PI, -1e-20, 7].map(normalizeRotate)).toEqual([1.5 * Math.PI, 0, 0, 7 - 2 * Math.PI]);
  expect(
    [0, 44, 46, 134, 136, 224, 226, 314, 316, -10].map((angle) => checkNormalRotate((angle * Math.PI) / 180)),
  ).toEqual([true, true, false, false, true, true, false, false, true, true]);
});
