/*
 * Checks how a font name and a text lead to a face of the font pack, from the cost of a single
 * candidate up to the signs drawn for a list. Small made-up faces pin down the penalties, while
 * the later tests ask the loaded pack through the font application, the text measurer and the
 * shaper. Sizes go in as points and measures come back in millimetres, hence the factor 72 / 25.4
 * throughout. The pack must be loaded before a test body runs, and the measurer is shared, so
 * tests set the font that they measure.
 */
import { beforeAll, describe, expect, test } from 'vitest';
import { ofDebian, useFontPack } from '../../../../tests/fontPack.ts';
import { fontslot_ASCII, fontslot_CS, fontslot_EastAsia, fontslot_HAnsi } from '../../base/codes/fontSlots.ts';
import { g_fontApplication, g_oTextMeasurer } from '../../base/globals.ts';
import { KweWord } from '../../base/namespaces.ts';
import { CTextPr } from '../../formatting/text/CTextPr.ts';
import { drawLabel, measureLabel } from '../../formatting/text/labelText.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { CTextFontInfo } from '../CTextFontInfo.ts';
import { GetGraphemeCodePoints, GetGraphemeFont } from '../graphemes.ts';
import { StringShaper } from '../StringShaper.ts';
import type { FontOriginInfo } from '../types.ts';
import type { CFontApplication } from './CFontApplication.ts';
import { CFontSelect, FD_UNKNOWN_CHARSET } from './CFontSelect.ts';
import { CFontSelectFormat } from './CFontSelectFormat.ts';
import { LanguagesFontSelectTypes as Language } from './languages.ts';
import { GetUTF16_fromUTF8 } from './utf8.ts';

/**
 * Filled in only by `beforeAll`, after the tables of `test.each` have been built, so only test
 * bodies may read it.
 */
let fonts: CFontApplication;

beforeAll(async () => {
  await useFontPack();
  fonts = g_fontApplication as CFontApplication;
});

/**
 * A face with the constructor's values except for the given fields, so that a penalty can be tied
 * to one field.
 */
const face = (fields: Partial<CFontSelect>): CFontSelect => Object.assign(new CFontSelect(), fields);

describe('penalties', () => {
  // The order of the two names matters: an empty request costs nothing, but a candidate without a
  // name costs as much as a wholly different one.
  test.each([
    ['Arial', 'Arial', 0],
    ['Times New Roman', 'TimesNewRoman', 100],
    ['Arial', 'Arial CE', 700],
    ['Arial', 'Arial Black', 1000],
    ['Helvetica', 'Arial', 999],
    ['ARIAL BLACK', 'Arial', 2050],
    ['Arial', 'Georgia', 10_000],
    ['', 'Arial', 0],
    ['Arial', '', 10_000],
  ])('the name %s against %s costs %i', (requested, name, penalty) => {
    expect(face({}).GetFaceNamePenalty_private(requested, name)).toBe(penalty);
  });

  // The first byte costs 1000 a step and the fourth 100: 3 against 2 gives 1000, and 2 against 4
  // gives 200. Zeros in the request are skipped, whatever the face has there.
  test('PANOSE bytes count by their distance, the first ten times as much, and 0 asks for nothing', () => {
    const one = face({ m_aPanose: Int8Array.of(2, 11, 6, 4, 2, 2, 2, 2, 2, 4) });
    expect(one.GetPanosePenalty(new Uint8Array(10))).toBe(0);
    expect(one.GetPanosePenalty([3, 0, 0, 0, 0, 0, 0, 0, 0, 0])).toBe(1000);
    expect(one.GetPanosePenalty([2, 11, 6, 2, 2, 2, 2, 2, 2, 4])).toBe(200);
  });

  test.each([
    ['swiss', 10, 50],
    ['swiss', 8, 0],
    ['script', 8, 50],
    ['script', 10, 0],
    ['roman', 0, 50],
    ['any', 0, 0],
  ])('the class "%s" against the class id %i costs %i', (requested, id, penalty) => {
    // The class id stands in the high byte of the field, so id 8 is stored as 0x800.
    expect(face({ m_sFamilyClass: id << 8 }).GetFamilyUnlikelyPenalty(requested)).toBe(penalty);
  });

  // Bits 2 and 31 are set, and charsets 204 and 2 find theirs. Charset 161 finds no bit and costs
  // 65,000, while an unknown charset asks for nothing.
  test('a charset is looked up among the code pages', () => {
    const cyrillicAndSymbol = face({ m_ulCodePageRange1: 0x8000_0004 });
    const penalties = [204, 2, 161, FD_UNKNOWN_CHARSET].map((charset) => cyrillicAndSymbol.GetCharsetPenalty(charset));
    expect(penalties).toEqual([0, 0, 65_000, 0]);
  });

  // The third argument changes the kind of the result: without it an index comes back, with it the
  // face itself. An empty list therefore gives 0 in the first case and null in the second.
  test('the earliest of the best candidates is taken, unless the default is as good', () => {
    const dictionary = fonts.g_fontDictionary;
    const faces = ['Foo', 'Bar', 'Bar'].map((m_wsFontName) => face({ m_wsFontName }));
    const request = () => new CFontSelectFormat({ wsName: 'Bar' });
    expect(dictionary.GetFontIndex(request(), faces)).toBe(1);
    expect(dictionary.GetFontIndex(request(), faces, 2)).toBe(faces[2]);
    expect(dictionary.GetFontIndex(request(), [])).toBe(0);
    expect(dictionary.GetFontIndex(request(), [], 0)).toBeNull();
    const bold = new CFontSelectFormat({ wsName: 'Bar', usWeight: 900 });
    const light = face({ m_wsFontName: 'Bar', m_usWeigth: 100 });
    const like = face({ m_wsFontName: 'bar', m_usWeigth: 900 });
    // The faces differ in the case of the name and in weight. Normally the matching weight 900
    // wins despite "bar"; with the fourth argument true, the exact name wins despite a weight of
    // 100.
    expect(dictionary.GetFontIndex(bold, [like, light])).toBe(0);
    expect(dictionary.GetFontIndex(bold, [like, light], undefined, true)).toBe(1);
  });
});

// The line height belongs to the requested name and not to the family that serves it: Arimo stands
// in for Helvetica, Tahoma and Segoe UI with 1.15, 1.207 and 1.33. Names that nobody knows still
// get a family, Tinos if they speak of a serif.
test.each([
  ['Helvetica', 'Arimo', 1.15],
  ['times new roman', 'Tinos', 1.15],
  ['Courier', 'Cousine', 1.133],
  ['Calibri Light', 'Carlito', 1.221],
  ['Cambria', 'Caladea', 1.172],
  ['Georgia', 'Gelasio', 1.136],
  ['Verdana', 'DejaVu Sans', 1.215],
  ['Tahoma', 'Arimo', 1.207],
  ['Segoe UI', 'Arimo', 1.33],
  ['Consolas', 'Cousine', 1.171],
  ['Garamond', 'Tinos', 1.125],
  ['Aptos', 'Arimo', 1.221],
  ['Book Antiqua', 'Tinos', 1.243],
  ['Traditional Arabic', 'Noto Naskh Arabic', 1.57],
  ['Unheard-of Serif', 'Tinos', 1.15],
  ['Unheard-of', 'Arimo', 1.15],
  ['Unheard-of Unicode', 'Arimo', 1.15],
  ['Symbol', 'Tinos', 1.225],
  ...ofDebian(
    ['宋体', 'Droid Sans Fallback', 1.3],
    ['휴먼매직체', 'Droid Sans Fallback', 1.309],
    ['Open Sans', 'Noto Sans', 1.362],
  ),
])('%s is served by %s in lines of %f em', (name, family, height) => {
  expect(fonts.GetFontInfoName(name)).toBe(family);
  g_oTextMeasurer.SetFontInternal(name, 100, 0);
  // At 100 points a line of 1.15 em is 115 points or about 40.57 mm; the factors turn that back
  // into ems.
  expect((g_oTextMeasurer.GetHeight() * 72) / 25.4 / 100).toBeCloseTo(height, 3);
});

test('a black font is served by bold letters', () => {
  // The ratio of two widths cancels any scaling that both letters share, so it tells the design of
  // the letters. By the widths in the table below, Arial has 222 / 556, about 0.4, and its bold
  // 278 / 556, which is 0.5.
  const slimness = (name: string, style: number): number => {
    g_oTextMeasurer.SetFontInternal(name, 100, style);
    return g_oTextMeasurer.Measure('i').Width / g_oTextMeasurer.Measure('a').Width;
  };
  expect(slimness('Arial Black', 0)).toBeCloseTo(slimness('Arial', 1));
  expect(slimness('Arial Black', 0)).not.toBeCloseTo(slimness('Arial', 0));
});

// The widths that the makers of the office fonts publish, in thousandths of the em.
test.each([
  ['Arial', 0, { a: 556, e: 556, i: 222, W: 944, '1': 556, ' ': 278 }],
  ['Arial', 1, { a: 556, e: 556, i: 278, W: 944, '1': 556, ' ': 278 }],
  ['Times New Roman', 0, { a: 444, e: 444, i: 278, W: 944, '1': 500, ' ': 250 }],
  ['Courier New', 0, { a: 600, i: 600, W: 600 }],
  ['Calibri', 0, { a: 479, e: 498, i: 229, W: 890, '1': 507, ' ': 226 }],
  ['Cambria', 0, { a: 488, é: 488, i: 278, n: 558, '1': 554, ' ': 220 }],
  ['Georgia', 0, { a: 504, e: 484, i: 293, W: 977, '1': 429, ' ': 241 }],
  ...ofDebian(['Arial Narrow', 0, { a: 456, e: 456, i: 182, W: 774, ' ': 228 }]),
])('%s (style %i) has the widths of the original', (name, style, widths: Record<string, number>) => {
  // At a size of 1000 points, a width in points is already a width in thousandths of the em.
  g_oTextMeasurer.SetFontInternal(name, 1000, style);
  for (const [letter, width] of Object.entries(widths)) {
    const measured = (g_oTextMeasurer.Measure(letter).Width * 72) / 25.4;
    expect(Math.abs(measured - width), letter).toBeLessThan(2);
  }
});

// Codes may come as plain bytes or at U+F000 and above, and both forms are mixed here. In Monotype
// Sorts "4" is 0x34, eight past the start of the run at 0x2c, so it shows 0x270c + 8 = 0x2714, the
// tick. The font ending in H also turns plain letters into capitals.
test.each([
  ['Wingdings', '\uf0d8J', '⮚☺'],
  ['Symbol', 'ab\uf0b7', 'αβ•'],
  ['Monotype Sorts', '4l', '✔●'],
  ['.VnTime', 'TiÕng ViÖt \uf0ad', 'Tiếng Việt ư'],
  ['.VnArialH', 'c«ng', 'CÔNG'],
])('text in %s shows what the font would show', (name, text, shown) => {
  const shaper = new StringShaper();
  const codes = Array.from(text, (letter) => letter.codePointAt(0)!);
  shaper.Shape(codes, { GetFontInfo: () => new CTextFontInfo(name, 0, 10) });
  // The characters are read back from the graphemes, so the check sees what was shaped and not the
  // codes that went in.
  const covered = shaper.GetGraphemes().flatMap((grapheme) => GetGraphemeCodePoints(grapheme));
  expect(String.fromCodePoint(...covered)).toBe(shown);
});

// Widths in ems.
test.each([
  ['Wingdings', 'l', '●', 0.763],
  ['Wingdings', '\uf076', '❖', 0.915],
  ['Wingdings', '§', '▪', 0.462],
  ['Wingdings', 'J', '☺', 0.89],
  ['Symbol', '\uf0b7', '•', 0.46],
])('the list sign of %s at %s is %s and %f wide', (name, sign, shown, width) => {
  const textPr = new CTextPr();
  textPr.RFonts.SetAll(name);
  textPr.FontSize = 28;
  const drawn: { text: string; size: number }[] = [];
  let size = 0;
  // Records drawing instead of doing it. The size is remembered from the latest `SetFontInternal`,
  // so each text is stored with the size in force when `tg` is called.
  const graphics = {
    SetTextPr() {},
    SetFontInternal: (_name: string, points: number) => (size = points),
    tg: (_gid: number, _x: number, _y: number, codes: number[]) =>
      drawn.push({ text: String.fromCodePoint(...codes), size }),
  } as unknown as CGraphicsBase;
  // Slides take signs for numbers, texts don't.
  for (const isNumber of [true, false]) {
    const parts = [{ text: sign, isNumber }];
    const { Width } = measureLabel(g_oTextMeasurer, parts, textPr);
    expect((Width * 72) / 25.4 / 28).toBeCloseTo(width, 3);
    drawLabel(graphics, 0, 0, parts, textPr);
  }
  expect(drawn.map(({ text }) => text)).toEqual([shown, shown]);
  // The sign is drawn in another size than the text's 28 points, to be as large as in the original
  // font. With 0 digits, `toBeCloseTo` accepts less than half a point, so the sizes must differ by
  // at least that.
  expect(drawn[0]!.size).not.toBeCloseTo(28, 0);
});

// The choice is made for the single letter: Caladea serves Cambria as a whole, yet ж comes from
// Tinos.
test.each([
  ['Cambria', 'ж', 'Tinos'],
  ['Calibri', 'א', 'Arimo'],
  ['Times New Roman', 'ب', 'Noto Naskh Arabic'],
  ['Arial', 'क', 'Noto Sans Devanagari'],
  ['Arial', '😀', 'Noto Emoji'],
  ['Arial', 'བ', 'Noto Serif Tibetan'],
  ['Times New Roman', 'ޅ', 'Noto Sans Thaana'],
  ...ofDebian(['Arial', '漢', 'Droid Sans Fallback'], ['Arial', '한', 'Droid Sans Fallback'], ['SimSun', 'a', 'Tinos']),
  ...ofDebian(['MS Mincho', '𠮷', 'HanaMinA'], ['SimSun', '䶮', 'HanaMinA']),
])('%s gets the letter %s from %s', (name, letter, family) => {
  // `codePointAt` is needed for letters such as 😀 and 𠮷, which take two UTF-16 units; `charCodeAt`
  // would give half of one.
  const grapheme = g_oTextMeasurer.GetGraphemeByUnicode(letter.codePointAt(0)!, name, 0);
  expect(GetGraphemeFont(grapheme)?.name).toBe(family);
});

test('letters in the codes of a font are looked for as the signs that it shows', () => {
  // 0x61 and 0xf061 both mean alpha, which is listed once. A font without codes of its own gives
  // an empty list.
  expect(fonts.signsOf('Symbol', [0x61, 0xf061, 0xf0c4])).toEqual([0x3b1, 0x2297]);
  expect(fonts.signsOf('Arial', [0xf061])).toEqual([]);
});

test('families are listed under the names of the office fonts', () => {
  // `GetFontInfo` writes the family that it found into this object, so the object is checked after
  // the call.
  const origin: FontOriginInfo = { Name: '', Replace: null };
  expect(fonts.GetFontInfo('Arial', 0, origin).Name).toBe('Arimo');
  expect(origin).toEqual({ Name: 'Arimo', Replace: null });
  expect([fonts.GetOfficeName('Arimo'), fonts.GetOfficeName('Noto Sans Thai')]).toEqual(['Arial', 'Noto Sans Thai']);
});

describe('the list of fonts', () => {
  // A language counts only if it accepts the letters of the text. Four entries take ideographs,
  // and the last, simplified Chinese, wins; か (0x304b) leaves only Japanese. The Latin letters in
  // "漢ab" fit none of them, while spaces and "!" do no harm.
  test.each([
    ['', Language.Unknown],
    ['12 + 34 = 46 €', Language.Unknown],
    ['English', Language.Unknown],
    ['Привет!', Language.Cyrillic],
    ['漢字', Language.ChineseSimplified],
    ['漢字かな', Language.Japanese],
    ['한국 漢字', Language.Korean],
    ['漢ab', Language.Unknown],
    ['سلام', Language.Arabic],
  ])('tells the language of "%s"', (text, type) => {
    expect(fonts.g_fontSelections.checkText(text)).toBe(type);
  });

  test('finds the fonts that claim all blocks of a text', () => {
    const find = (text: string) => fonts.g_fontSelections.checkText2(text);
    expect(find('ж')).toContain('Arimo-Regular.ttf');
    // Arimo claims the block of ж but not that of क, and one unclaimed block is enough to drop a
    // file.
    expect(find('жक')).not.toContain('Arimo-Regular.ttf');
    // One Arabic letter asks for the presentation forms too.
    expect(find('ب')).toContain('NotoNaskhArabic-Regular.ttf');
    expect(find('\uf041')).toEqual([]);
  });

  test('finds a font for a language', () => {
    const { g_fontSelections } = fonts;
    const choose = (type: number) =>
      g_fontSelections.selectNeedFont(g_fontSelections.Languages.find(({ Type }) => Type === type)!, 0);
    const korean = ofDebian([Language.Korean, 'Droid Sans Fallback']);
    const families = [[Language.Arabic, 'Noto Naskh Arabic'], [Language.Thai, 'Noto Sans Thai'], ...korean] as [
      number,
      string,
    ][];
    // The expected families are those that the language table names as `DefaultFont`.
    for (const [language, family] of families) expect(choose(language)).toBe(family);
  });
});

test('a chosen font fills the one slot that it was chosen for', () => {
  // `getSetupRFonts` needs this class; an empty one adds no slots of its own to the result.
  Object.assign(KweWord, { CRFonts: class {} });
  const fill = (fontSlot: number) => fonts.g_fontSelections.getSetupRFonts({ fontSlot, name: 'Arial' });
  const font = { Name: 'Arial', Index: -1 };
  expect([fontslot_EastAsia, fontslot_CS, fontslot_HAnsi, fontslot_ASCII, 0].map(fill)).toEqual([
    { EastAsia: font },
    { CS: font },
    { HAnsi: font },
    { Ascii: font },
    { Ascii: font },
  ]);
});

test('a face is serialised by its fields', () => {
  const { List, ListMap } = fonts.g_fontSelections;
  // `ListMap` leads from a file name to the index of its face in `List`.
  const record = List[ListMap['Arimo-Bold.ttf']!]!.Serialize();
  expect(record).toMatchObject({
    m_wsFontName: 'Arimo',
    m_bBold: true,
    m_aPanose: [2, 11, 6, 4, 2, 2, 2, 2, 2, 4],
    m_usWeigth: 700,
  });
});

test('UTF-8 is read in sequences of up to six bytes', () => {
  const text = 'aé漢😀b';
  expect(GetUTF16_fromUTF8(new TextEncoder().encode(text))).toBe(text);
  // The lead byte 0xf8 opens a sequence of five bytes, whose last two carry 1 and 1: 1 * 64 + 1 =
  // 65, the letter A. Reading starts at index 1, past 0x78, and takes in six bytes, so the 0x79
  // after the sequence gives "y".
  expect(GetUTF16_fromUTF8([0x78, 0xf8, 0x80, 0x80, 0x81, 0x81, 0x79], 1, 6)).toBe('Ay');
  expect(GetUTF16_fromUTF8([0xfc, 0x80, 0x80, 0x80, 0x81, 0x81])).toBe('A');
});
