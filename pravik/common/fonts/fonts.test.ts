/*
 * Checks measuring and shaping with real fonts, which beforeAll loads first. The tests of widths
 * and glyph heights share g_oTextMeasurer, so they set their font before they measure. The others
 * shape with a new StringShaper each time and look at its graphemes and widths.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { LigaturesType } from '../base/codes/ligatures.ts';
import { g_oTextMeasurer } from '../base/globals.ts';
import { CTextFontInfo } from './CTextFontInfo.ts';
import { GetGraphemeCodePoints, GetGraphemeFont } from './graphemes.ts';
import { StringShaper } from './StringShaper.ts';

beforeAll(useFontPack);

/** Widths of single characters in thousandths of the font size, as the makers of the fonts publish them. */
test.each([
  ['Arial', { A: 667, a: 556, ' ': 278, W: 944, i: 222 }],
  ['Times New Roman', { A: 722, a: 444, ' ': 250, W: 944, i: 278 }],
  ['Courier New', { A: 600, a: 600, ' ': 600, W: 600, i: 600 }],
  ['Calibri', { A: 579, a: 479, ' ': 226, W: 890, i: 229 }],
  ['Cambria', { A: 623, a: 488, ' ': 220 }],
  // The font that stands for these has no digits: others show them.
  ['ＭＳ Ｐゴシック', { 0: 556, 9: 556, 漢: 1000 }],
])('text in %s is as wide as its author saw it', (name, widths) => {
  g_oTextMeasurer.SetFontInternal(name, 100, 0);
  // Width is in millimetres at 100 points. Dividing by 25.4 / 72 gives points, and ten times that
  // is thousandths of the size: 23.53 mm is 66.7 points, so 667.
  const measured = Object.keys(widths).map((letter) =>
    Math.round((g_oTextMeasurer.Measure(letter).Width / (25.4 / 72)) * 10),
  );
  expect(measured).toEqual(Object.values(widths));
});

/**
 * The same font at 10 points answers for every slot. Ligatures must be set before Shape, which
 * does all the work at once.
 */
function shape(text: string, name = 'Arial', style = 0, ligatures: number = LigaturesType.None): StringShaper {
  const shaper = new StringShaper();
  shaper.Ligatures = ligatures;
  shaper.Shape(
    Array.from(text, (letter) => letter.codePointAt(0)!),
    { GetFontInfo: () => new CTextFontInfo(name, style, 10) },
  );
  return shaper;
}

/** The text of each grapheme. */
const clusters = (shaper: StringShaper): string[] =>
  shaper.GetGraphemes().map((grapheme) => String.fromCodePoint(...GetGraphemeCodePoints(grapheme)));

test('letters smaller than a pixel are no larger than that, whatever size they had before', () => {
  const heightAt = (size: number, resolution: number): number => {
    g_oTextMeasurer.SetFontInternal('Arial', size, 0, resolution);
    const { fMinY, fMaxY } = g_oTextMeasurer.m_oManager.m_pFont!.CacheGlyph('A'.codePointAt(0)!, false).oBBox!;
    return Math.ceil(fMaxY - fMinY);
  };
  expect(heightAt(72, 100)).toBeGreaterThan(60);
  // The entries run in order, so the large size comes between the two tiny ones and would show if
  // it lingered. At 4 points and a resolution of 4 the em is 4 * 4 / 72, about 0.22 pixels, and
  // rounding up gives 1.
  expect([heightAt(4, 4), heightAt(72, 100) > 60, heightAt(10, 0.3)]).toEqual([1, true, 1]);
});

test('letters join where their script or their author asks for it', () => {
  expect(clusters(shape('office', 'Calibri'))).toEqual([...'office']);
  expect(clusters(shape('office', 'Calibri', 0, LigaturesType.Standard))).toEqual(['o', 'ffi', 'c', 'e']);
  expect(clusters(shape('e\u0301a'))).toEqual(['e\u0301', 'a']);
  expect(clusters(shape('क्षि', 'Mangal'))).toEqual(['क्षि']);
  // Without kerning "AV" is as wide as its letters.
  const [together, apart] = ['AV', 'VA'].map((text) =>
    shape(text)
      .GetWidths()
      .reduce((sum, width) => sum + width),
  );
  expect(together).toBeCloseTo(apart!, 6);
});

test('characters that a font lacks come from another, and equal letters share their grapheme', () => {
  const shaper = shape('a漢a', 'Times New Roman');
  const [latin, chinese, again] = shaper.GetGraphemes();
  // A grapheme's number stands for its font, glyphs and code points, so the second "a" finds the
  // number of the first.
  expect(again).toBe(latin);
  expect(GetGraphemeFont(latin!)?.name).toBe('Times New Roman');
  expect(GetGraphemeFont(chinese!)?.name).not.toBe('Times New Roman');
  // Widths are millimetres per point of font size, and this character is one em wide: 25.4 / 72,
  // about 0.353.
  expect(shaper.GetWidths()[1]! * 10).toBeCloseTo(10 * (25.4 / 72), 1);
});
