/*
 * Pins down the colour model by what it shows: hex colours and modifiers go in, and the computed
 * RGBA is compared as hex. Small helpers turn text into channels and modifiers, compute a colour
 * and turn it back into text, so that a case fits on one line. Further tests take theme references
 * through colour maps and placeholders, convert modifiers between text documents and drawings, and
 * send colours through XML and binary streams. RGBA is a stored result: a colour has to be
 * computed by `Calculate` or `check`, or read with its value, before the tests look at it.
 */
import { describe, expect, test } from 'vitest';
import { CMemory } from '../../base/memory/CMemory.ts';
import { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { StaxParser } from '../../xml/StaxParser.ts';
import { GenerateDefaultTheme } from '../theme/defaultTheme.ts';
import { CColorModifiers } from './CColorModifiers.ts';
import { ClrMap, GetDefaultColorMap } from './ClrMap.ts';
import { CompareUniColor, CreateSchemeUnicolorWithMods, CreateUniColorRGB, CUniColor } from './CUniColor.ts';
import { CPrstColor, CRGBColor } from './colorKinds.ts';
import { GetDefaultMods } from './paletteMods.ts';

/**
 * Takes six digits without a leading sign. The result is a tuple, so that it can be spread into
 * the three channel parameters of `CreateUniColorRGB` and `GetDefaultMods`.
 */
const channels = (hex: string): [number, number, number] => [
  Number.parseInt(hex.slice(0, 2), 16),
  Number.parseInt(hex.slice(2, 4), 16),
  Number.parseInt(hex.slice(4), 16),
];

/**
 * Expects whole channels, since `toString(16)` would write a fraction out behind a point. The
 * padding keeps a channel of 0 as two digits.
 */
const hexOf = ({ R, G, B }: { R: number; G: number; B: number }): string =>
  [R, G, B]
    .map((channel) => channel.toString(16).padStart(2, '0'))
    .join('')
    .toUpperCase();

/** Modifiers as text: `lumMod 75000 gamma`. */
function modifiers(text: string): CColorModifiers {
  const result = new CColorModifiers();
  // The number is optional: `gamma shade 46275 invGamma` gives three modifiers, of which only
  // `shade` has a value. Their order in the text is the order in the list.
  for (const [, name, value] of text.matchAll(/([a-zA-Z]+)(?: (-?\d+))?/g)) {
    result.addMod(name!, value === undefined ? undefined : Number(value));
  }
  return result;
}

/**
 * The modifiers have to be in place before `Calculate`, which takes them into RGBA. No theme is
 * passed, as an RGB colour needs none.
 */
function colorWith(hex: string, mods: string): CUniColor {
  const color = CreateUniColorRGB(...channels(hex));
  color.Mods = modifiers(mods);
  color.Calculate();
  return color;
}

// What office programs show. The gradients and outlines are those of their standard themes.
test.each([
  ['4F81BD', 'lumMod 75000', '376092'],
  ['4F81BD', 'lumMod 40000 lumOff 60000', 'B9CDE5'],
  ['5B9BD5', 'lumMod 75000', '2E75B6'],
  ['4472C4', 'lumMod 75000', '2F5597'],
  ['4F81BD', 'shade 50000', '385D8A'],
  ['5B9BD5', 'shade 50000', '41719C'],
  ['4472C4', 'shade 50000', '2F528F'],
  ['000000', 'tint 75000', '898989'],
  ['4F81BD', 'shade 95000 satMod 105000', '4A7EBB'],
  ['4F81BD', 'tint 37000 satMod 300000', 'BFD5FF'],
  ['4F81BD', 'shade 51000 satMod 130000', '2C5D98'],
  ['4F81BD', 'shade 93000 satMod 130000', '3C7BC7'],
  ['4F81BD', 'shade 94000 satMod 135000', '3A7CCB'],
  ['5B9BD5', 'lumMod 110000 satMod 105000 tint 67000', 'B1CBE9'],
  ['5B9BD5', 'satMod 103000 lumMod 102000 tint 94000', '71A6DB'],
  ['5B9BD5', 'lumMod 99000 satMod 120000 shade 78000', '438AC9'],
  // The last colour of a diagram that runs from the fifth accent to the sixth.
  ['4BACC6', 'hueOff -9933876 satOff 39811 lumOff 8628', 'F79646'],
  // A darker colour of the old presentation format: each channel times 118 / 255.
  ['C86432', 'gamma shade 46275 invGamma', '5D2E17'],
  ['FF0000', 'hueOff 7200000', '00FF00'],
  ['FF0000', 'hueOff -7200000', '0000FF'],
  ['FF0000', 'comp', '00FFFF'],
  ['FF0000', 'inv', '00FFFF'],
  ['0000FF', 'hue 0 lum 25000 sat 100000', '800000'],
  ['00FF00', 'green 0 red 100000', 'FF0000'],
  ['1F497D', 'wordShade 191', '17365D'],
  ['4F81BD', 'wordTint 102', 'B8CCE4'],
  ['C0504D', 'wordTint 51', 'F2DBDB'],
  ['000000', 'wordTint 102', '999999'],
  ['123456', 'unknown 5 lumMod', '123456'],
])('%s with %s shows as %s', (base, mods, shown) => {
  // For `hue 0 lum 25000 sat 100000` the lightness is 0.25, so the highest channel is 0.25 * (1 +
  // 1) = 0.5 and the lowest 0. Red becomes 127.5, which rounds to 128, or 80 in hex. The last row
  // shows that an unknown modifier and one without a value leave the colour as it is.
  expect(hexOf(colorWith(base, mods).RGBA)).toBe(shown);
});

test('opacity follows its own modifiers', () => {
  const alpha = (mods: string) => colorWith('123456', mods).RGBA.A;
  // 40 per cent of 255 is 102, and half of that 51. An offset with no `alpha` before it starts
  // from full opacity: 255 * 0.75 = 191.25, shown as 191.
  expect([alpha('alpha 40000'), alpha('alpha 40000 alphaMod 50000'), alpha('alphaOff -25000')]).toEqual([102, 51, 191]);
});

test('colours change between channels and hue, saturation and lightness', () => {
  const mods = new CColorModifiers();
  const hsl = { H: 0, S: 0, L: 0 };
  mods.RGB2HSL(0, 255, 0, hsl);
  // Green lies a third of a turn from red, 255 / 3 = 85, compared loosely because a third is not
  // exact in binary. Its lightness is (255 + 0) / 510, one half, which stays 127.5 unrounded.
  expect([hsl.H, hsl.S, hsl.L]).toEqual([expect.closeTo(85), 255, 127.5]);
  // The same object is filled again, so the hue and saturation that green left behind must be
  // overwritten with 0.
  mods.RGB2HSL(128, 128, 128, hsl);
  expect(hsl).toEqual({ H: 0, S: 0, L: 128 });
  const rgb = { R: 0, G: 0, B: 0 };
  mods.HSL2RGB({ H: 0, S: 0, L: 254.5 }, rgb);
  expect(rgb.R).toBe(254.5);
  // Without saturation the lightness goes straight to the channels. The third argument asks for
  // whole numbers, which turns 254.5 into 255.
  mods.HSL2RGB({ H: 0, S: 0, L: 254.5 }, rgb, true);
  expect(rgb.R).toBe(255);
});

describe('a reference to the theme', () => {
  const theme = GenerateDefaultTheme();
  const darkSlide = new ClrMap();
  // Slot 15 now points to slot 12, which is white in this theme. The tests below share this map
  // and only read it.
  darkSlide.setClr(15, 12);

  // Makes a fresh colour for each call, so that no result of an earlier context can linger.
  function shown(id: number, ...context: Parameters<CUniColor['Calculate']>): string {
    const color = CreateSchemeUnicolorWithMods(id);
    color.Calculate(...context);
    return hexOf(color.RGBA);
  }

  test('goes through the first colour map there is', () => {
    expect(shown(15, theme)).toBe('000000');
    expect(shown(15, theme, null, { clrMap: darkSlide })).toBe('FFFFFF');
    // A map given as the last argument wins over the one in the fourth, which would have made the
    // colour white.
    expect(shown(15, theme, null, null, { clrMap: darkSlide }, null, GetDefaultColorMap())).toBe('000000');
    // The map was given nothing for slot 0, which therefore keeps its own theme colour.
    expect(shown(0, theme, { clrMap: darkSlide })).toBe('4F81BD');
  });

  test('takes the given colour where it is the placeholder', () => {
    expect(shown(14, theme, { clrMap: darkSlide }, null, null, { R: 1, G: 2, B: 3, A: 255 })).toBe('010203');
    const style = CreateSchemeUnicolorWithMods(14, modifiers('satMod 300000'));
    // The placeholder gives way to slot 0 along with its tint, and the style's own `satMod` comes
    // after it. The result equals the row `tint 37000 satMod 300000` of the table above.
    style.checkPhColor(CreateSchemeUnicolorWithMods(0, modifiers('tint 37000')));
    style.check(theme);
    expect(hexOf(style.RGBA)).toBe('BFD5FF');
  });

  test('tells whether it changed', () => {
    const color = CreateSchemeUnicolorWithMods(15);
    // The three calls run from left to right on one colour, each judged against what the one
    // before left: first computed, then unchanged, then seen through another map.
    expect([color.check(theme), color.check(theme), color.check(theme, darkSlide)]).toEqual([true, false, true]);
    color.Mods = modifiers('lumMod 50000');
    expect(color.check(theme, darkSlide)).toBe(true);
  });

  test('becomes a colour of its own', () => {
    const color = CreateSchemeUnicolorWithMods(0, modifiers('lumMod 75000 alpha 50000'));
    color.check(theme);
    const own = color.saveSourceFormatting();
    // No theme is passed here, so the copy must carry its base colour itself. Its modifiers give
    // the same 376092 as in the table, and half of 255 rounds up to an opacity of 128.
    own.Calculate();
    expect(own.color).toBeInstanceOf(CRGBColor);
    expect([hexOf(own.RGBA), own.RGBA.A]).toEqual(['376092', 128]);
  });
});

test('a preset colour has its value as soon as it is computed', () => {
  const base = new CPrstColor();
  base.setId('medSeaGreen');
  const color = new CUniColor();
  color.setColor(base);
  expect([color.check(), color.check(), hexOf(color.RGBA)]).toEqual([true, false, '3CB371']);
});

test('tints and shades of text documents turn into modifiers of drawings and back', () => {
  // The conversion changes the colour's modifiers in place, so they are read back from the same
  // colour.
  const converted = (mods: string) => {
    const color = colorWith('000000', mods);
    color.convertToPPTXMods();
    return color.Mods!.Mods.map(({ name, val }) => `${name} ${val}`).join(' ');
  };
  // A Word value is a share of 255: 51 / 255 is 20 per cent. A tint also adds the rest as an
  // offset, so 204 gives 80 and 20 per cent. Modifiers of other names stay as they are.
  expect(converted('wordShade 51')).toBe('lumMod 20000');
  expect(converted('wordTint 204')).toBe('lumMod 80000 lumOff 20000');
  expect(converted('wordShade 128')).toBe('lumMod 50196');
  expect(converted('tint 5')).toBe('tint 5');
  const color = colorWith('000000', 'lumMod 80000 lumOff 20000');
  color.convertToWordMods();
  expect(color.Mods!.Mods).toMatchObject([{ name: 'wordTint', val: 204 }]);
  // The way back needs `lumMod` and `lumOff` to add up to 100000. These make 90000, which no tint
  // can express.
  expect(colorWith('000000', 'lumMod 80000 lumOff 10000').canConvertPPTXModsToWord()).toBe(false);
});

test('modifiers are read from XML', () => {
  const color = new CRGBColor();
  // With a percent sign the number counts whole per cents, so 33.5% becomes 33500; a bare 75000 is
  // already in thousandths. Text that is no number still adds a modifier, but one without a value.
  const values = ['33.5%', '-25%', '-2.5', 'x', '75000'];
  for (const value of values) {
    const reader = new StaxParser(`<a:tint a:val="${value}"/>`);
    reader.Read();
    expect(color.readModifier('tint', reader)).toBe(false);
  }
  // A name that is no modifier adds nothing: the list below has just the five from the loop.
  color.readModifier('nothing', new StaxParser('<a/>'));
  expect(color.Mods!.Mods.map(({ val }) => val)).toEqual([33500, -24999, -2, undefined, 75000]);
});

test('the shades of the palette depend on how light a colour is', () => {
  const shades = (hex: string, pos: number, editor: number) =>
    GetDefaultMods(...channels(hex), pos, editor).map(({ name, val }) => `${name} ${val}`);
  // White has lightness 1 and falls into band 0. 4F81BD has (189 + 79) / 510, about 0.53, which is
  // band 2, and black is band 4.
  expect(shades('FFFFFF', 1, 0)).toEqual(['lumMod 95000']);
  expect(shades('4F81BD', 1, 0)).toEqual(['lumMod 20000', 'lumOff 80000']);
  expect(shades('000000', 5, 0)).toEqual(['lumMod 95000', 'lumOff 5000']);
  expect(shades('4F81BD', 4, 1)).toEqual(['wordShade 191']);
  // Position 0 looks up index -1 and position 6 index 5, both outside the five shades, and 7 is
  // neither editor. All three yield an empty list.
  expect([shades('FFFFFF', 0, 0), shades('FFFFFF', 6, 1), shades('FFFFFF', 1, 7)]).toEqual([[], [], []]);
});

test('an empty list of modifiers is as good as none, but not the same', () => {
  const plain = CreateUniColorRGB(1, 2, 3);
  const withList = CreateUniColorRGB(1, 2, 3);
  withList.Mods = new CColorModifiers();
  expect(plain.IsIdentical(withList)).toBe(true);
  // `CompareUniColor` is the stricter of the two: it tells a missing list from an empty one.
  expect(CompareUniColor(plain, withList)).toBe(false);
  expect(CompareUniColor(null, undefined)).toBe(true);
});

test('a colour travels with its computed value where both sides ask for it', () => {
  const theme = GenerateDefaultTheme();
  const color = CreateSchemeUnicolorWithMods(0);
  color.check(theme);
  // The colour has to be checked before this, as its computed value is what the flag adds to the
  // stream.
  const memory = Object.assign(new CMemory(), { bWriteCompiledColors: true });
  color.Write_ToBinary(memory);
  const read = new CUniColor();
  read.Read_FromBinary(Object.assign(new FT_Stream2(memory.GetData()), { bReadCompiledColors: true }));
  // The read colour was given no theme, so the blue must have come with the stream.
  expect(hexOf(read.RGBA)).toBe('4F81BD');
});

test('slots have names, others in text documents', () => {
  const map = new ClrMap();
  // An unknown name is 0 for one lookup and null for the other, so callers cannot treat them
  // alike.
  expect([map.SchemeClr_GetBYTECode('tx2'), map.SchemeClr_GetBYTECode('?'), map.getColorIdx('?')]).toEqual([
    16,
    0,
    null,
  ]);
  // The two lookups number the slots differently: 17 is `accent1` to the first and nothing to the
  // second.
  expect([map.SchemeClr_GetStringCode(17), map.getColorName(17), map.getColorName(14)]).toEqual([
    'accent1',
    null,
    'phClr',
  ]);
  expect([
    map.getColorIdxWord('dark2'),
    map.getColorIdxWord('dk2'),
    map.getColorNameWord(9),
    map.getColorNameWord(6),
  ]).toEqual([9, null, 'dark2', '']);
  expect(GetDefaultColorMap().color_map[7]).toBe(13);
});
