/*
 * Checks that colours, fills, outlines and drawing properties survive the way to the interface and
 * back. The `CreateKwe…` functions turn a drawing's records into what the interface shows, and the
 * `Correct…` functions turn a choice back into records on the basis of the current ones. Null in a
 * choice means that nothing was chosen, so many tests pass a choice with few fields and look at
 * what stays from the current record.
 */
import { expect, test } from 'vitest';
import { c_oKweColor, c_oKweFill, c_oKweFillGradType, LineEndSize, LineEndType } from '../../base/codes/drawing.ts';
import { CColorMod, CColorModifiers } from '../colors/CColorModifiers.ts';
import { CreateSchemeUnicolorWithMods, CreateUniColorRGB, type CUniColor } from '../colors/CUniColor.ts';
import { GetDefaultMods } from '../colors/paletteMods.ts';
import type { CBlipFill } from '../fills/CBlipFill.ts';
import type { CUniFill } from '../fills/CUniFill.ts';
import {
  CreateBlipFillUniFillFromUrl,
  CreateNoFillUniFill,
  CreateSolidFillRGB,
  CreateUniFillByUniColor,
} from '../fills/createFill.ts';
import { type CGradFill, CPattFill } from '../fills/fillKinds.ts';
import { CLn } from '../lines/CLn.ts';
import { EndArrow } from '../lines/lineParts.ts';
import {
  CorrectUniFill,
  CreateKweFill,
  CreateKweGradFillByIndex,
  type kwe_CFillGrad,
  kwe_CShapeFill,
} from './fills.ts';
import {
  CorrectUniColor,
  CreateKweColor,
  CreateKweColorByIndex,
  CreateKweColorCustom,
  type kwe_CColor,
} from './kwe_CColor.ts';
import { CompareTextArtProperties, CreateKweShapeProp, CreateKweTextArtProps } from './shapeProperties.ts';
import { CorrectUniStroke, CreateKweStroke, kwe_CStroke } from './strokes.ts';

function schemeColor(slot: number, ...mods: [name: string, value: number][]): CUniColor {
  const color = CreateSchemeUnicolorWithMods(slot);
  // Modifiers are made only on demand, so that a colour without any equals a plain one. `check`
  // comes last because it computes the colour from them.
  if (mods.length > 0) color.Mods = new CColorModifiers();
  for (const mod of mods) color.Mods!.addMod(...mod);
  color.check();
  return color;
}

test('a colour that the interface gives back unchanged is the same colour', () => {
  // Without a theme every colour is black, whose shades are the lightest ones.
  const [firstMod] = GetDefaultMods(0, 0, 0, 3, 0);
  const colors = [
    schemeColor(0),
    schemeColor(15, ['lumMod', firstMod!.val!], ['lumOff', 100_000 - firstMod!.val!]),
    schemeColor(11),
    schemeColor(0, ['satMod', 5]),
    CreateUniColorRGB(1, 2, 3),
  ];
  // The first two colours have a place in the palette, 24 and 9. The others have none and give
  // null, yet the next line expects them back unchanged too.
  expect(colors.map((color) => CreateKweColor(color).value)).toEqual([24, 9, null, null, null]);
  for (const color of colors) expect(CorrectUniColor(CreateKweColor(color), null)?.IsIdentical(color)).toBe(true);
});

test('a chosen colour replaces the current one; without a choice that stays', () => {
  const current = CreateUniColorRGB(1, 1, 1);
  expect(CorrectUniColor(null, current)).toBe(current);
  expect(CorrectUniColor(CreateKweColorCustom(9, 8, 7), current)?.RGBA).toMatchObject({ R: 9, G: 8, B: 7 });
  const shown = CreateKweColor(schemeColor(0, ['satMod', 5]));
  // The type has to change along with the channel: the colour came from the theme, and only as a
  // plain one does its own red of 200 count.
  shown.put_type(c_oKweColor.COLOR_TYPE_SRGB);
  shown.kwe_putR(200);
  expect(CorrectUniColor(shown, null)?.RGBA.R).toBe(200);
  // The third argument is the editor's number; with 1 the shade is held by a `wordTint` modifier.
  expect(CorrectUniColor(CreateKweColorByIndex(7), null, 1)?.Mods?.Mods[0]?.name).toBe('wordTint');
});

function gradient(): CUniFill {
  const fill = CorrectUniFill(CreateKweGradFillByIndex(0, 24, 5_400_000), null)!;
  // Set after the conversion, since the palette gradient chooses no opacity of its own.
  fill.transparent = 100;
  return fill;
}

test('fills that the interface gives back unchanged are the same fills', () => {
  const pattern = CreateNoFillUniFill();
  // The background is left out on purpose: it goes out as null and has to come back as undefined.
  pattern.fill = Object.assign(new CPattFill(), { ftype: 3, fgClr: schemeColor(4) });
  const fills = [
    CreateSolidFillRGB(1, 2, 3),
    CreateNoFillUniFill(),
    gradient(),
    pattern,
    CreateBlipFillUniFillFromUrl('a'),
  ];
  for (const fill of fills) {
    expect(CorrectUniFill(CreateKweFill(fill), null)?.IsIdentical(fill)).toBe(true);
    // An empty choice has no type, so `CorrectUniFill` enters none of its branches and returns a
    // copy of the current fill.
    expect(CorrectUniFill(new kwe_CShapeFill(), fill)?.IsIdentical(fill)).toBe(true);
  }
  expect((gradient().fill as CGradFill).colors.map(({ pos }) => pos)).toEqual([0, 100_000]);
  expect(CreateKweFill(gradient())).toMatchObject({
    type: c_oKweFill.FILL_TYPE_GRAD,
    transparent: 100,
    fill: { GradType: c_oKweFillGradType.GRAD_LINEAR, LinearAngle: 5_400_000 },
  });
});

test('another colour of a gradient lets as much through as the one before; one that is moved takes its own along', () => {
  const current = CorrectUniFill(CreateKweGradFillByIndex(0, 24, 5_400_000), null)!;
  const { colors } = current.fill as CGradFill;
  // An alpha of 0 is fully clear and still a value: code that tested it for truth would drop it.
  colors[0]!.color!.addColorMod(new CColorMod('alpha', 0));
  const shown = CreateKweFill(current);
  const look = shown.fill as kwe_CFillGrad;
  const [clear, full] = look.Colors!;
  const alphasOf = (Colors: kwe_CColor[], Positions: number[], chosen = shown): unknown[] => {
    // `look` is the very object inside `shown`, so this changes the default choice. A null
    // `GradType` says that only the stops were edited, which is the condition for taking over
    // former alphas.
    Object.assign(look, { Colors, Positions, GradType: null });
    return (CorrectUniFill(chosen, current)!.fill as CGradFill).colors.map(({ color }) => color?.getModValue('alpha'));
  };
  // The places match the current 0 and 100000, so the new first colour inherits the alpha 0 of the
  // stop it replaces.
  expect(alphasOf([CreateKweColorCustom(9, 8, 7), full!], [0, 100_000])).toEqual([0, undefined]);
  // The first place moved, so nothing is inherited by index; otherwise the full colour would turn
  // clear. The clear one brings its alpha in the colour itself.
  expect(alphasOf([full!, clear!], [50_000, 100_000])).toEqual([undefined, 0]);
  // Another gradient is as clear as it says.
  expect(alphasOf([], [], CreateKweGradFillByIndex(6, 30, 0))).toEqual([undefined, undefined]);
});

test('another picture keeps the way the old one filled the shape, but not its crop', () => {
  const current = CreateBlipFillUniFillFromUrl('old');
  const choice = new kwe_CShapeFill();
  // The 2 is `c_oKweFillBlipType.TILE`: the tile is created and the stretch of the old picture is
  // cleared.
  choice.fillBlipFill('new', 2);
  const { RasterImageId, tile, stretch } = CorrectUniFill(choice, current)!.fill as CBlipFill;
  expect([RasterImageId, tile !== undefined, stretch]).toEqual(['new', true, undefined]);
  // The choice is applied to a duplicate, so the current fill still has its picture.
  expect(current.checkRasterImageId()).toBe('old');
});

test('outlines go to the interface and back', () => {
  const line = new CLn();
  line.Fill = CreateUniFillByUniColor(schemeColor(4));
  // Lines are measured in EMU, 36000 to a millimetre, and the interface counts millimetres: this
  // is a width of 1, and the 2 further down becomes 72000.
  line.w = 36_000;
  line.prstDash = 3;
  line.tailEnd = Object.assign(new EndArrow(), {
    type: LineEndType.Oval,
    w: LineEndSize.Small,
    len: LineEndSize.Large,
  });
  const stroke = CreateKweStroke(line, true);
  expect(stroke).toMatchObject({ width: 1, prstDash: 3, LineEndStyle: LineEndType.Oval, canChangeArrows: true });
  const back = CorrectUniStroke(stroke, null)!;
  expect([back.Fill?.IsIdentical(line.Fill), back.w, back.tailEnd?.IsIdentical(line.tailEnd)]).toEqual([
    true,
    36_000,
    true,
  ]);
  // Only the width is chosen, so the dash has to come from the current line.
  const wider = new kwe_CStroke();
  wider.kwe_putWidth(2);
  expect(CorrectUniStroke(wider, line)).toMatchObject({ w: 72_000, prstDash: 3 });
  expect(CreateKweStroke(CorrectUniStroke(Object.assign(new kwe_CStroke(), { type: 0 }), line)).type).toBe(0);
});

test('the interface is told what a drawing looks like and what texts have in common', () => {
  expect(CreateKweShapeProp()).toMatchObject({ fill: null, lockAspect: null });
  const drawing = { brush: CreateSolidFillRGB(1, 2, 3), pen: null, getNoChangeAspect: () => true };
  expect(CreateKweShapeProp(drawing)).toMatchObject({ fill: { fill: { color: { r: 1 } } }, lockAspect: true });
  const red = CreateSolidFillRGB(255, 0, 0);
  // A fill that only one text has is not common. `toEqual` treats an undefined field like an
  // absent one.
  expect(CompareTextArtProperties({ Form: 'a' }, { Form: 'a', Fill: red })).toEqual({ Form: 'a' });
  expect(CompareTextArtProperties({ Form: 'a', Fill: red }, { Form: 'b', Fill: red })?.Fill?.IsIdentical(red)).toBe(
    true,
  );
  expect(CompareTextArtProperties(null, {})).toBeNull();
  expect([CreateKweTextArtProps(), CreateKweTextArtProps({ Fill: red })]).toMatchObject([
    undefined,
    { Fill: { type: c_oKweFill.FILL_TYPE_SOLID }, Line: null, Form: undefined },
  ]);
});
