/*
 * Checks how fills show, compare, merge, copy, crop and pass through binary memory. The helpers at
 * the top build a `CUniFill` of one kind from few arguments, so that a test names just the parts
 * it is about. Operations such as `checkTransparent` and `merge` change the fill they are called
 * on, so their results are read from that fill afterwards. The test with co-authors' pictures sets
 * a global service and has to take it back.
 */
import { expect, test } from 'vitest';
import { c_oKweFill } from '../../base/codes/drawing.ts';
import { setCollaborativeEditing } from '../../base/globals.ts';
import { CMemory } from '../../base/memory/CMemory.ts';
import { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import type { CoEditing } from '../../base/services.ts';
import { CColorMod, CColorModifiers } from '../colors/CColorModifiers.ts';
import { CreateUniColorRGB, type CUniColor } from '../colors/CUniColor.ts';
import { CAlphaModFix } from '../effects/effects.ts';
import { GenerateDefaultTheme } from '../theme/defaultTheme.ts';
import { CBlipFill, CBlipFillStretch } from './CBlipFill.ts';
import { CSrcRect } from './CSrcRect.ts';
import { CompareUniFill, CUniFill } from './CUniFill.ts';
import {
  CreateBlipFillUniFillFromUrl,
  CreateNoFillUniFill,
  CreateSolidFillRGB,
  CreateUnifillSolidFillSchemeColorByIndex,
} from './createFill.ts';
import { CGradFill, CGs, CPattFill, type FillKind, GradLin } from './fillKinds.ts';

function fillOf(fill?: FillKind, transparent?: number): CUniFill {
  const result = new CUniFill();
  result.fill = fill;
  result.transparent = transparent;
  return result;
}

function gradient(...colors: CUniColor[]): CUniFill {
  const fill = new CGradFill();
  fill.colors = colors.map((color, i) => {
    const stop = new CGs();
    stop.color = color;
    // Places follow the index (0, 1000, 2000), so stops with the same index differ in colour alone
    // when two gradients are compared.
    stop.pos = i * 1000;
    return stop;
  });
  return fillOf(fill);
}

function pattern(foreground?: CUniColor, background?: CUniColor, ftype = 0): CUniFill {
  const fill = new CPattFill();
  fill.fgClr = foreground;
  fill.bgClr = background;
  fill.ftype = ftype;
  return fillOf(fill);
}

const red = CreateUniColorRGB(255, 0, 0);
const blue = CreateUniColorRGB(0, 0, 255);

function withAlpha(alpha: number): CUniColor {
  const color = CreateUniColorRGB(1, 2, 3);
  color.Mods = new CColorModifiers();
  // Alpha counts to 100000, the opacity of a fill to 255: 20000 becomes 0.2 * 255 = 51.
  color.Mods.addMod('alpha', alpha);
  return color;
}

function picture(id = '', ...opacities: number[]): CUniFill {
  const fill = CreateBlipFillUniFillFromUrl(id);
  (fill.fill as CBlipFill).Effects = opacities.map((amt) => Object.assign(new CAlphaModFix(), { amt }));
  return fill;
}

test('one colour stands for a fill, another starts an animation', () => {
  const shown = [
    CreateSolidFillRGB(1, 2, 3),
    gradient(red, blue),
    gradient(),
    pattern(red, blue),
    CreateNoFillUniFill(),
    new CUniFill(),
  ].map((fill) => [fill.getRGBAColor(), fill.getStartAnimRGBA()].map(({ R, G, B }) => `${R} ${G} ${B}`));
  // Red and blue average to 127.5 in two channels, shown as 127, while the animation starts from
  // the first stop. A pattern answers with its foreground both times. Without any colour the look
  // is black, but the animation starts from white.
  expect(shown).toEqual([
    ['1 2 3', '1 2 3'],
    ['127 0 127', '255 0 0'],
    ['0 0 0', '255 255 255'],
    ['255 0 0', '255 0 0'],
    ['0 0 0', '255 255 255'],
    ['0 0 0', '255 255 255'],
  ]);
});

test('opacity moves from colours and picture effects to the fill', () => {
  const opacity = (fill: CUniFill) => {
    fill.checkTransparent();
    return fill.transparent;
  };
  const solid = CreateSolidFillRGB(0, 0, 0);
  solid.addColorMod(new CColorMod('alpha', 50_000));
  expect(opacity(solid)).toBe(127.5);
  // The alpha is moved, not copied: the colour now equals one without it.
  expect(solid.IsIdentical(Object.assign(CreateSolidFillRGB(0, 0, 0), { transparent: 127.5 }))).toBe(true);
  // 204 is 80% of 255. The 40% of the first effect is not multiplied in, which would give 81.6.
  expect(opacity(picture('', 40_000, 80_000))).toBe(204);
  expect(opacity(pattern(withAlpha(20_000), withAlpha(20_000)))).toBe(51);
  // Colours with unlike alpha have no single opacity to hand over, so that of the fill stays
  // unset.
  expect(opacity(pattern(withAlpha(20_000), withAlpha(30_000)))).toBeUndefined();
  expect(opacity(gradient(withAlpha(20_000), withAlpha(20_000)))).toBe(51);
  expect(opacity(gradient(withAlpha(20_000), red))).toBeUndefined();
});

test('a merged pattern has both its colours', () => {
  const fill = CreateSolidFillRGB(9, 9, 9);
  fill.transparent = 7;
  // This pattern has neither colours nor opacity: black and white fill the gaps, and the 7
  // survives because nothing replaces it.
  fill.merge(pattern());
  const { fgClr, bgClr } = fill.fill as CPattFill;
  expect([fgClr?.RGBA.R, bgClr?.RGBA.R, fill.transparent]).toEqual([0, 255, 7]);
});

test('the common part of two fills keeps what both kinds agree on', () => {
  const solid = fillOf(CreateSolidFillRGB(1, 1, 1).fill, 100);
  const mixed = CompareUniFill(solid, fillOf(gradient(red).fill, 100));
  expect([mixed?.transparent, mixed?.fill]).toEqual([100, undefined]);
  // An opacity of 100 against one that is not set counts as a difference.
  expect(CompareUniFill(solid, CreateSolidFillRGB(1, 1, 1))?.transparent).toBeUndefined();
  expect(CompareUniFill(solid, null)).toBeNull();

  const common = (first: CUniFill, second: CUniFill) => CompareUniFill(first, second)?.fill;
  expect(common(CreateSolidFillRGB(1, 1, 1), CreateSolidFillRGB(2, 2, 2))).toMatchObject({ color: undefined });
  // With unlike numbers of stops the comparison skips them and keeps an empty list. With equal
  // numbers, as in the next case, one differing stop leaves no common gradient at all.
  expect((common(gradient(red), gradient(red, blue)) as CGradFill).colors).toEqual([]);
  expect(common(gradient(red), gradient(blue))).toBeUndefined();
  // The shared red foreground is enough to keep a common pattern. In the next case the foregrounds
  // differ and neither has a background, so nothing is left.
  expect(common(pattern(red, blue, 3), pattern(red, red, 4))).toMatchObject({ bgClr: undefined, ftype: undefined });
  expect(common(pattern(red), pattern(blue))).toBeUndefined();
  const cropped = picture('a');
  (cropped.fill as CBlipFill).srcRect = new CSrcRect(1, 2, 3, 4);
  expect(common(cropped, picture('b'))).toMatchObject({
    RasterImageId: undefined,
    srcRect: undefined,
    stretch: expect.any(CBlipFillStretch),
  });
  const first = new GradLin();
  const second = new GradLin();
  // The angles 1 and unset differ, so `GradLin.compare` falls back to 5400000, which is 90
  // degrees; the scale, set in neither, becomes true.
  first.setAngle(1);
  expect(first.compare(second)).toMatchObject({ angle: 5_400_000, scale: true });
});

test('a copy that keeps its look no longer follows the theme', () => {
  const theme = GenerateDefaultTheme();
  const fill = CreateUnifillSolidFillSchemeColorByIndex(4);
  // The first check computes the colour and reports a change; the second finds the same theme and
  // reports none.
  expect([fill.check(theme), fill.check(theme)]).toEqual([true, false]);
  const copy = fill.saveSourceFormatting();
  // Checking without a theme would lose a colour that still pointed into it.
  copy.check(null);
  expect([copy.isSolidFillRGB(), copy.getRGBAColor()]).toMatchObject([true, { R: 0x4b, G: 0xac, B: 0xc6 }]);
});

// The numbers are edges in per cent of the picture, not insets. A picture of 100 by 200 covers the
// square at full width and shows half its height, from 25 to 75.
test.each([
  [100, 200, [0, 25, 100, 75]],
  [200, 100, [25, 0, 75, 100]],
  [50, 50, [0, 0, 100, 100]],
])('a picture of %i by %i fills a square', (width, height, [l, t, r, b]) => {
  const rect = new CSrcRect();
  rect.setValueForFitBlipFill(100, 100, width, height);
  expect(rect.isEqual(new CSrcRect(l, t, r, b))).toBe(true);
  expect(rect.isFullRect()).toBe(width === height);
});

test("a co-author's picture is found under its address here", () => {
  setCollaborativeEditing({ getImageFromChanges: (id: string) => (id === 'a' ? 'blob:a' : null) } as CoEditing);
  const read = ['a', 'b'].map((id) => {
    const memory = new CMemory();
    picture(id, 5).Write_ToBinary(memory);
    const fill = new CUniFill();
    fill.Read_FromBinary(new FT_Stream2(memory.GetData()));
    return fill.checkRasterImageId();
  });
  // The service is global, so it must not outlast this test.
  setCollaborativeEditing(null);
  expect(read).toEqual(['blob:a', 'b']);
});

test('the history form of a picture ends at an effect that nobody knows', () => {
  const memory = new CMemory();
  // No rotation flag; a crop flag that says no; no tile, stretch and picture; two effects, the second one unknown.
  for (const flag of [false, true, false, false, false, false]) memory.WriteBool(flag);
  memory.WriteLong(2);
  new CAlphaModFix().Write_ToBinary(memory);
  // Nothing follows this number, so the reader has to stop here and keep the one effect it already
  // has.
  memory.WriteLong(9999);
  const fill = new CBlipFill();
  fill.Read_FromBinary(new FT_Stream2(memory.GetData()));
  expect([fill.srcRect, fill.Effects.length, fill.type]).toEqual([undefined, 1, c_oKweFill.FILL_TYPE_BLIP]);
});
