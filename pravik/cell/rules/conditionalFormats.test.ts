/*
 * Checks conditional formats from the XML of a file to the look of its cells. Small packages are
 * converted to binary and read into a workbook; then the tests compare the compiled styles, or the
 * bars and icons, that the rules give to the first column. The sheet has to go through
 * conditionalFormatsOf before its styles are read. Calculation is started once for the tests here,
 * since many rules hold formulas, and the formula engine is taken away at the end. The last test
 * looks at printed pages and needs no rules.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { xlsxToBinary } from '#converter/xlsx/index.ts';
import { c_oKweSortOptions } from '../../common/base/codes/sorting.ts';
import { Range } from '../base/Range.ts';
import { BinaryFileReader } from '../binary/BinaryFileReader.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import { orderLines } from '../sheet/ranges/sortCells.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { RgbColor } from '../styles/colors.ts';
import { pagesOf } from '../view/printing/printSheets.ts';
import { Workbook } from '../workbook/Workbook.ts';
import { conditionalFormatsOf } from './ConditionalFormats.ts';

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

/**
 * A rule names its format by its place in this list: dxfId 0 fills red, 1 fills green.
 */
const dxfs = ['FFFF0000', 'FF00FF00'].map(
  (rgb) => `<dxf><fill><patternFill><bgColor rgb="${rgb}"/></patternFill></fill></dxf>`,
);

/** A sheet with some values in its first column and what else its XML says. */
function open(values: readonly (string | number)[], rest: string, before = '', names = ''): Worksheet {
  const cells = values.map((value, index) => {
    // The type is asked for, not whether the value is truthy, so that 0 is written as a number
    // too. Texts stand in the cell itself, which spares the package a table of shared strings.
    const cell = typeof value === 'number' ? `<c r="A${index + 1}"><v>${value}</v></c>` : '';
    return `<row r="${index + 1}">${cell || `<c r="A${index + 1}" t="str"><v>${value}</v></c>`}</row>`;
  });
  // The key r1 has to be the r:id of the sheet above it. What has to stand ahead of the cells
  // comes in through "before", and defined names go into the workbook, not the sheet.
  const bytes = makePackage({
    'xl/workbook.xml': {
      text: `<workbook><sheets><sheet name="S" sheetId="1" r:id="r1"/></sheets>${names}</workbook>`,
      links: { r1: ['worksheet', 'xl/worksheets/sheet1.xml'], r2: ['styles', 'xl/styles.xml'] },
    },
    'xl/worksheets/sheet1.xml': {
      text: `<worksheet>${before}<sheetData>${cells.join('')}</sheetData>${rest}</worksheet>`,
    },
    'xl/styles.xml': { text: `<styleSheet><dxfs>${dxfs.join('')}</dxfs></styleSheet>` },
  });
  const workbook = new Workbook();
  new BinaryFileReader().Read(
    xlsxToBinary(bytes, { has: () => false, write: () => {} }, () => {}),
    workbook,
  );
  return workbook.aWorksheets[0]!;
}
const rules = (...texts: string[]): string =>
  `<conditionalFormatting sqref="A1:A6">${texts.join('')}</conditionalFormatting>`;
/**
 * Gives the fill of A1 to A6 as six hex digits, or an empty string where there is none. Padding
 * keeps blue as 0000ff, and black comes out as 000000, which differs from no fill.
 */
const fills = (sheet: Worksheet): string[] => {
  conditionalFormatsOf(sheet);
  return [0, 1, 2, 3, 4, 5].map((row) => {
    const color = sheet.getCompiledStyle(row, 0)?.fill?.bg();
    return color ? color.rgb.toString(16).padStart(6, '0') : '';
  });
};
const [red, green, none] = ['ff0000', '00ff00', ''];
const values = [1, 5, 'Tea', 5, 9, 'green tea'];

// The numbers are 1, 5, 5 and 9. "Between" takes its ends in either order, here 9 and the 5 of A2,
// and leaves texts out. Half of four numbers from the bottom are two, 1 and 5, but the other 5
// ties and is marked as well. The average is 20 / 4 = 5, so just the 1 is below it. Texts are
// compared without regard to case.
test.each([
  ['type="cellIs" operator="between"', '<formula>9</formula><formula>$A$2</formula>', [1, 3, 4]],
  ['type="cellIs" operator="equal"', '<formula>"TEA"</formula>', [2]],
  ['type="containsText" text="tea"', '<formula>NOT(ISERROR(SEARCH("tea",A1)))</formula>', [2, 5]],
  // The text to look for stands in a cell.
  ['type="containsText" operator="containsText"', '<formula>NOT(ISERROR(SEARCH($A$3,A1)))</formula>', [2, 5]],
  ['type="duplicateValues"', '', [1, 3]],
  ['type="top10" rank="1"', '', [4]],
  ['type="top10" rank="50" percent="1" bottom="1"', '', [0, 1, 3]],
  ['type="aboveAverage" aboveAverage="0"', '', [0]],
] as const)('a rule formats the cells that it holds for: %s', (attributes, formulas, expected) => {
  const sheet = open(values, rules(`<cfRule ${attributes} dxfId="0" priority="1">${formulas}</cfRule>`));
  expect(fills(sheet).flatMap((fill, index) => (fill === red ? index : []))).toEqual(expected);
});

test('a rule for a whole column is worked out anew when rows go', () => {
  const rule = rules('<cfRule type="duplicateValues" dxfId="0" priority="1"/>').replace('A1:A6', 'A1:A1048576');
  const sheet = open(values, rule);
  expect(fills(sheet)).toEqual([none, red, none, red, none, none]);
  // Rows count from 0 here, so this takes out A4 with the second 5. The 5 in A2 then has no double
  // left.
  sheet.removeRows(3, 3);
  expect(fills(sheet)).toEqual([none, none, none, none, none, none]);
});

// The cells are 1, "a", TRUE, #N/A, a blank and an empty text from a formula. Numbers come before
// texts and texts before TRUE, so even the empty text is greater than 0. A blank counts as 0
// beside a number and as "" beside a text, which is why it is less than 2 and also equals "". The
// error holds for no comparison, yet it counts as not containing "a". The wildcard "?" wants at
// least one character.
test.each([
  ['type="cellIs" operator="greaterThan"', '<formula>0</formula>', [0, 1, 2, 5]],
  ['type="cellIs" operator="greaterThan"', '<formula>$B$9</formula>', [0, 1, 2]],
  ['type="cellIs" operator="lessThan"', '<formula>2</formula>', [0, 4]],
  ['type="cellIs" operator="equal"', '<formula>""</formula>', [4, 5]],
  ['type="notContainsText" text="a"', '', [0, 2, 3, 4, 5]],
  ['type="containsText" text="?"', '', [0, 1, 2]],
  ['type="notContainsBlanks"', '', [0, 1, 2]],
] as const)('a rule sees cells as formulas do: %s %s', (attributes, formulas, expected) => {
  const sheet = open([1, 'a'], rules(`<cfRule ${attributes} dxfId="0" priority="1">${formulas}</cfRule>`));
  // These are set after loading because open writes plain numbers and texts only. A5 is skipped to
  // stay blank.
  for (const [place, text] of Object.entries({ A3: 'TRUE', A4: '=NA()', A6: '=""' }))
    sheet.getRange2(place)!.setValue(text);
  expect(fills(sheet).flatMap((fill, index) => (fill ? index : []))).toEqual(expected);
});

// In floating point 0.1 + 0.1 + 0.1 is 0.30000000000000004, and a third of that is slightly more
// than 0.1. A bare comparison would put all three cells below their average.
test('none of several equal numbers is below their average', () => {
  const below = '<cfRule type="aboveAverage" aboveAverage="0" dxfId="0" priority="1"/>';
  expect(fills(open([0.1, 0.1, 0.1], rules(below))).join('')).toBe('');
});

// The formula is written for A2, the topmost cell, though A4:A5 is named first. So each cell tests
// itself: A2 and A4 hold 5, A5 holds 9. Counted from A4, that cell would test A2 and A5 would test
// A3.
test('formulas count from the first row of all ranges, wherever that stands among them', () => {
  const rule = '<cfRule type="expression" priority="1" dxfId="0"><formula>A2=5</formula></cfRule>';
  const sheet = open(values, `<conditionalFormatting sqref="A4:A5 A2">${rule}</conditionalFormatting>`);
  expect(fills(sheet)).toEqual([none, red, none, red, none, none]);
});

test('the rule that comes first decides, and can stop the others; a change of a cell counts at once', () => {
  const over = (limit: number, format: number, rest: string): string =>
    `<cfRule type="cellIs" operator="greaterThan" dxfId="${format}" ${rest}><formula>${limit}</formula></cfRule>`;
  const scale =
    '<cfRule type="colorScale" priority="3"><colorScale><cfvo type="min"/><cfvo type="max"/><color rgb="FF000000"/><color rgb="FF0000FF"/></colorScale></cfRule>';
  // With equal numbers the lowest and the highest are the same, and the color of the upper end is
  // used.
  expect(fills(open([7, 7], rules(scale)))[0]).toBe('0000ff');
  // Priority decides, not the order in the XML, where the rule with priority 2 stands first. 5 and
  // 9 pass the limit of 4 and turn green; 3 passes only the limit of 2 and turns red. The 1 is
  // left to the scale, as its lowest value.
  const sheet = open([1, 5, 9, 3], rules(over(2, 0, 'priority="2"'), over(4, 1, 'priority="1" stopIfTrue="1"'), scale));
  expect(fills(sheet)).toEqual(['000000', green, green, red, none, none]);
  // The styles are read again after this without a new file or sheet, so a stale result for A4
  // would still show red.
  sheet.getRange2('A4')!._foreach((cell) => cell.setValue('8'));
  expect(fills(sheet)[3]).toBe(green);
});

test('bars and icons show how large a value is', () => {
  const bar =
    '<cfRule type="dataBar" priority="1"><dataBar minLength="0" maxLength="100" showValue="0"><cfvo type="num" val="0"/><cfvo type="max"/><color rgb="FF638EC6"/></dataBar></cfRule>';
  const icons =
    '<cfRule type="iconSet" priority="2"><iconSet iconSet="3Arrows" reverse="1"><cfvo type="percent" val="0"/><cfvo type="percent" val="33"/><cfvo type="percent" val="67"/></iconSet></cfRule>';
  const formats = conditionalFormatsOf(open([0, 5, 10], rules(bar, icons)));
  const marks = [0, 1, 2].map((row) => formats.marksAt(row, 0)!);
  // The bar runs from the fixed 0 to the highest value 10, so 5 reaches half. For 0 the test takes
  // a missing bar and one without length alike.
  expect(marks.map(({ bar: shown }) => shown?.end ?? 0)).toEqual([0, 0.5, 1]);
  // 0, 5 and 10 lie at 0, 50 and 100 percent, which gives icons 0, 1 and 2; "reverse" turns them
  // round.
  expect(marks.map(({ icon }) => icon?.index)).toEqual([2, 1, 0]);
  // Only the bar asks to hide the value, and that is enough although the icons share the cell.
  expect(marks[2]!.isTextHidden).toBe(true);
});

// The values are -2 and 6. By default zero lies at 2 / 8 = 0.25 of the width. With the axis in the
// middle, 6 fills its half and -2 takes a third of the other, from 0.33 to 0.5. Without an axis
// bars start at the lowest value, so -2 has no length. From right to left the default places are
// mirrored.
test.each([
  ['', '', ['0–0.25', '0.25–1'], undefined],
  ['axisPosition="middle"', '', ['0.33–0.5', '0.5–1'], undefined],
  ['axisPosition="none"', '', ['0–0', '0–1'], undefined],
  ['direction="rightToLeft"', '', ['0.75–1', '0–0.75'], undefined],
  ['border="1"', '<x14:borderColor rgb="FF112233"/>', ['0–0.25', '0.25–1'], 0x112233],
])('bars of newer files: %s', (look, child, places, border) => {
  // The same id stands in the plain rule and in the newer one, and ties the two together.
  const id = '{11111111-1111-1111-1111-111111111111}';
  const ends = '<x14:cfvo type="min"/><x14:cfvo type="max"/>';
  const bar = `<x14:dataBar minLength="0" maxLength="100" ${look}>${ends}${child}</x14:dataBar>`;
  const newer = `<extLst><ext uri="{78C0D931-6437-407d-A8EE-F0AAD7539E65}"><x14:conditionalFormattings><x14:conditionalFormatting><x14:cfRule type="dataBar" id="${id}">${bar}</x14:cfRule><xm:sqref>A1:A2</xm:sqref></x14:conditionalFormatting></x14:conditionalFormattings></ext></extLst>`;
  const rule = `<cfRule type="dataBar" priority="1"><dataBar><cfvo type="min"/><cfvo type="max"/><color rgb="FF638EC6"/></dataBar><extLst><ext uri="{B025F937-C7B1-47D3-B67F-A62EFF666E3E}"><x14:id>${id}</x14:id></ext></extLst></cfRule>`;
  const formats = conditionalFormatsOf(
    open([-2, 6], `<conditionalFormatting sqref="A1:A2">${rule}</conditionalFormatting>${newer}`),
  );
  const bars = [0, 1].map((row) => formats.marksAt(row, 0)?.bar);
  const round = (share = 0): number => Math.round(share * 100) / 100;
  expect(bars.map((one) => `${round(one?.start)}–${round(one?.end)}`)).toEqual(places);
  expect(bars[1]?.border?.rgb).toBe(border);
});

// With negative numbers alone the bars grow leftwards from the right edge, so each ends at 1.
// Between -10 and -2 the lowest fills the cell and the highest has no length. Two equal numbers
// leave no span to divide by, and both fill their cells.
test.each([
  [
    [-10, -2],
    [0, 1],
  ],
  [
    [-5, -5],
    [0, 0],
  ],
])('bars of the negative numbers %j stay within their cells', (numbers, starts) => {
  const rule =
    '<cfRule type="dataBar" priority="1"><dataBar><cfvo type="min"/><cfvo type="max"/><color rgb="FF638EC6"/></dataBar></cfRule>';
  const formats = conditionalFormatsOf(
    open(numbers, `<conditionalFormatting sqref="A1:A2">${rule}</conditionalFormatting>`),
  );
  const bars = numbers.map((_, row) => formats.marksAt(row, 0)?.bar);
  expect(bars.map((bar) => [bar?.start, bar?.end])).toEqual(starts.map((start) => [start, 1]));
});

test('lines are sorted by the colors that rules give their cells', () => {
  const rule = '<cfRule type="cellIs" operator="equal" dxfId="0" priority="1"><formula>5</formula></cfRule>';
  const sheet = open(values, rules(rule));
  conditionalFormatsOf(sheet);
  const level = { index: 0, type: c_oKweSortOptions.ByColorFill, color: new RgbColor(0xff0000) };
  // The lines with a red 5 come first; the others keep the order they had.
  expect(orderLines(sheet, [0, 1, 2, 3, 4, 5], [level], false)).toEqual([1, 3, 0, 2, 4, 5]);
});

// The rule covers A1:A2 only, while the sort spans A1:A4 and brings 4 and 3 in from outside. The
// top value is then in A1, and once that is emptied, the 3 in A2 takes its place. The formats are
// fetched once, so later readings depend on the rules noticing these changes.
test('what rules know of their cells follows those that come, go and are sorted', () => {
  const rule = '<cfRule type="top10" rank="1" dxfId="0" priority="1"/>';
  const sheet = open([1, 2, 3, 4], `<conditionalFormatting sqref="A1:A2">${rule}</conditionalFormatting>`);
  conditionalFormatsOf(sheet);
  const marked = (): number[] => [0, 1].filter((row) => sheet.getCompiledStyle(row, 0)?.fill?.notEmpty());
  expect(marked()).toEqual([1]);
  sheet.getRange2('A1:A4')!.sort(c_oKweSortOptions.Descending, 0);
  expect(marked()).toEqual([0]);
  sheet.emptyBlock(new Range(0, 0, 0, 0));
  expect(marked()).toEqual([1]);
});

test('a sheet is printed on the pages that it asks for', () => {
  const many = Array.from({ length: 60 }, (_, index) => index);
  const places = (sheet: Worksheet): string[] => pagesOf(sheet).map((page) => page.getName());
  const breaks = '<rowBreaks count="1" manualBreakCount="1"><brk id="10" max="16383" man="1"/></rowBreaks>';
  // The break with id 10 comes after the tenth row. The next page ends by itself after 48 rows, at
  // row 58.
  expect(places(open(many, breaks))).toEqual(['A1:A10', 'A11:A58', 'A59:A60']);
  expect(places(open(many, '<pageSetup orientation="landscape"/>'))).toHaveLength(2);
  // The switch for fitting stands in the sheet's properties, ahead of the cells, and the number of
  // pages in its page setup. Together they bring 120 rows onto one page.
  const fit = '<sheetPr><pageSetUpPr fitToPage="1"/></sheetPr>';
  expect(places(open([...many, ...many], '<pageSetup fitToHeight="1"/>', fit))).toEqual(['A1:A120']);
  const area =
    '<definedNames><definedName name="_xlnm.Print_Area" localSheetId="0">S!$A$3:$A$5</definedName></definedNames>';
  expect(places(open(many, '', '', area))).toEqual(['A3:A5']);
});
