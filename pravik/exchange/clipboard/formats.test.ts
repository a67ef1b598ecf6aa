/*
 * Checks the small converters between clipboard formats and the values of a document: payload
 * markers, CSS in both directions, office style sheets, list signs, image maps and date
 * attributes. Each test feeds literal input and compares the whole result, so an extra key or a
 * changed order fails as well, except in the last one, which matches just the listed fields.
 */
import { expect, test } from 'vitest';
import { c_oKweCalendarType } from '../../common/base/codes/binary/documentControls.ts';
import { border_Single } from '../../common/base/codes/borders.ts';
import { tblwidth_Mm } from '../../common/base/codes/textFormatting.ts';
import { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { CTableMargins } from '../../common/formatting/table/CTableMargins.ts';
import { CTableMeasurement } from '../../common/formatting/table/CTableMeasurement.ts';
import { g_oLcidNameToIdMap } from '../../common/numbers/cultureTable.ts';
import { _ParseColor, _parseCss, valueToMm } from './html/cssValues.ts';
import { _createDatePickerPr } from './html/htmlControls.ts';
import { MsoStyleParser, plainLevelText } from './html/msoStyles.ts';
import { _BorderToStyle, _MarginToStyle, RGBToCSS } from './html/styleText.ts';
import { _getClassBinaryFromHtml } from './internalData.ts';
import { signOfStyle, styleOfSign } from './listSigns.ts';
import { addThemeImagesToMap } from './pastePreparation.ts';

/**
 * Works for characters up to code 255, as each one becomes a single byte.
 */
const bytes = (text: string): Uint8Array => Uint8Array.from(text, (letter) => letter.charCodeAt(0));

// The payload runs on past a second semicolon, and a presentation wins when text data is there
// too. Bytes are told by their first letters; unknown or too short ones give nothing.
test.each([
  ['docData;a;b', { base64FromWord: 'a;b' }],
  ['docData;a pptData;b', { base64FromPresentation: 'b' }],
  ['xslData;c', { base64FromExcel: 'c' }],
  [bytes('DOCY;v1'), { base64FromWord: 'DOCY;v1' }],
  [bytes('%PDF'), {}],
  [bytes('PP'), {}],
])('own data %s', (data, expected) => {
  const found = Object.entries(_getClassBinaryFromHtml(null, data)).filter(([, payload]) => payload !== null);
  expect(Object.fromEntries(found)).toEqual(expected);
});

test('formatting as CSS', () => {
  const border = new CDocumentBorder();
  expect(_BorderToStyle(border, 'border-left')).toBe('border-left:none;');
  border.Value = border_Single;
  // A border without a size still has to be drawn, at 0.5pt.
  border.Size = undefined;
  expect(_BorderToStyle(border, 'border-left')).toBe('border-left:0.5pt solid #000000;');
  expect(RGBToCSS({ r: 10, g: 11, b: 12 })).toBe('#0a0b0c');
  const margins = new CTableMargins();
  // 25.4 mm are one inch, thus 72 points. The left margin comes last in the CSS order of top,
  // right, bottom, left; the other three show what unset sides turn into.
  margins.Left = new CTableMeasurement(tblwidth_Mm, 25.4);
  const values = _MarginToStyle(margins, 'padding')
    .match(/[\d.]+/g)!
    .map(Number);
  expect(values.map((value) => Math.round(value * 100) / 100)).toEqual([0, 5.39, 0, 72]);
});

test('values of style sheets', () => {
  // 72pt, 1in and 96px are the same length, 25.4 mm. Words and percentages have no length of their
  // own and give undefined.
  expect(['2cm', '72pt', '1in', '96px', '.5in', 'auto', '50%'].map((value) => valueToMm(value)?.toFixed(1))).toEqual([
    '20.0',
    '25.4',
    '25.4',
    '25.4',
    '12.7',
    undefined,
    undefined,
  ]);
  expect(_ParseColor('rgba(1, 2, 3, 0.5)')).toEqual({ r: 1, g: 2, b: 3 });
  // Full transparency means no colour, whereas partial transparency above is simply dropped.
  expect(_ParseColor('rgba(0, 0, 0, 0)')).toBeNull();
  const css = {};
  // Just the properties that begin with mso- are kept, with blanks trimmed; a piece without a
  // colon is ignored.
  _parseCss('color:red;mso-list: l0 level1 lfo1 ;mso-tab-count:2;broken', css);
  expect(css).toEqual({ 'mso-list': 'l0 level1 lfo1', 'mso-tab-count': '2' });
});

test('style sheets of office programs', () => {
  // Covers what trips a simple parser: braces inside a comment, a last value without a semicolon,
  // and a rule that is cut off at the end, which yields no class.
  const parser = new MsoStyleParser(
    '<!--\n /* Lists { not: this } */\n@list l0:level1\n\t{mso-level-text:"%1\\.";\n\tmargin-left:.5in}\np.A, p.B {color:red;}\n--> p {',
  );
  parser.parse();
  expect(parser.classes.map(({ selector, attributes }) => [selector.trim(), attributes])).toEqual([
    ['@list l0:level1', { 'mso-level-text': '"%1\\."', 'margin-left': '.5in' }],
    ['p.A, p.B', { color: 'red' }],
  ]);
  // Quotes and escaping backslashes go away, but a backslash before a hexadecimal code stands for
  // that one character.
  expect(['"%1\\."', '\\(%2\\)', '\\F0B7', '', 'a'].map(plainLevelText)).toEqual(['%1.', '(%2)', '\uf0b7', '', 'a']);
});

test('signs of lists are characters for programs without the font', () => {
  const styles = [
    ['·', 'Symbol'],
    ['o', 'Courier New'],
    ['§', 'Wingdings'],
    ['ü', 'Wingdings'],
    ['–', 'Arial'],
    ["'", 'Arial'],
  ].map(([sign, font]) => styleOfSign(sign!, font));
  // Known signs of symbol fonts become CSS keywords or a common character; others are quoted with
  // a blank behind, and an apostrophe has to be escaped.
  expect(styles).toEqual(['disc', 'circle', 'square', "'✓ '", "'– '", "'\\' '"]);
  expect(['disc', '"✔ "', "'\\' '"].map(signOfStyle)).toEqual([undefined, '✔', "'"]);
});

test('pictures that needed no upload come first', () => {
  const images = { 0: 'a.png', 1: 'b.png' };
  addThemeImagesToMap(images, ['x', 'y'], [{ Url: 'x' }, { Url: 'theme1/t.png' }, { Url: 'y' }]);
  // The theme picture isn't among the uploaded addresses, so it takes index 0 and the uploaded
  // ones move up by one.
  expect(images).toEqual({ 0: 'theme1/t.png', 1: 'a.png', 2: 'b.png' });
});

test('days as office programs write them', () => {
  // Language and calendar are written in another case than the tables use, so the lookup must not
  // depend on case. The bare day becomes midnight in UTC.
  const written: Record<string, string> = { date: '2024-02-03', lang: 'EN-GB', calendartype: 'Hijri' };
  const { pr } = _createDatePickerPr({ getAttribute: (name: string) => written[name] ?? null } as Element);
  expect(pr).toMatchObject({
    FullDate: '2024-02-03T00:00:00Z',
    LangId: g_oLcidNameToIdMap['en-GB'],
    Calendar: c_oKweCalendarType.hijri,
  });
});
