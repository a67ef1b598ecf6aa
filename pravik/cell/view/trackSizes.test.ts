/*
 * Checks the sizes that rows and columns get from what they hold, and how texts and numbers are
 * laid out in the room of a cell. Tests open a small workbook from strings of XML, then run a
 * sizing function or lay out a cell directly, and compare heights, widths or the pieces of text.
 * Calls count rows and columns from 0, while names such as A1 in the XML count from 1.
 */
import { beforeAll, expect, test } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { Range } from '../base/Range.ts';
import { openXlsx } from '../testing/files.ts';
import { padding } from './painting/cellText.ts';
import { textOf } from './painting/drawSheet.ts';
import { SheetMetrics } from './SheetMetrics.ts';
import { fitUnsizedRows, sizeSelectedTracks, trackSizeOf, widenForNumbers } from './trackSizes.ts';

beforeAll(useFontPack);

/**
 * The `s` of a cell is an index into `cellXfs`: 0 is plain, 1 has letters of 26 points, 2 wraps, 3
 * is turned by 90 degrees.
 */
const styles =
  '<fonts count="2"><font><sz val="11"/><name val="Calibri"/></font><font><sz val="26"/><name val="Calibri"/></font></fonts>' +
  '<cellXfs count="4"><xf/><xf fontId="1" applyFont="1"/><xf applyAlignment="1"><alignment wrapText="1"/></xf>' +
  '<xf applyAlignment="1"><alignment textRotation="90"/></xf></cellXfs>';
/**
 * The value goes into the XML as it is, so callers have to escape it themselves.
 */
const text = (name: string, style: number, value: string): string =>
  `<c r="${name}" s="${style}" t="str"><v>${value}</v></c>`;
/**
 * Only the fourth row takes attributes from the test. Its text is large, so a height of 9 that is
 * kept shows that the row was passed over.
 */
const rows = (last: string): string =>
  `<sheetData><row r="1">${text('A1', 1, 'Heading')}</row><row r="2">${text('A2', 2, 'one two three four five')}</row>` +
  `<row r="3">${text('A3', 0, 'plain')}</row><row r="4" ${last}>${text('A4', 1, 'x')}</row>` +
  `<row r="5">${text('A5', 3, 'Working hours')}</row></sheetData>`;

// With `customHeight`, the 9 counts as chosen: that row stays and the others are measured. Without
// it, the 9 counts as fitted by a program, and `fitUnsizedRows` returns before it measures
// anything.
test.each([
  ['get room where only people have chosen heights', 'ht="9" customHeight="1"', [true, true, false, false, true]],
  ['stay as another program has fitted them', 'ht="9"', [false, false, false, false, false]],
])('rows of large, wrapped and turned texts %s', (_what, last, areHigher) => {
  const sheet = openXlsx({ styles, sheet: rows(last) }).aWorksheets[0]!;
  fitUnsizedRows(sheet);
  expect([0, 1, 2, 3, 4].map((row) => (sheet.getRowHeight(row) ?? 15) > 25)).toEqual(areHigher);
});

// A hidden column has a text width of 0 and is skipped. Cells merged within one row are measured
// unwrapped, in one line: 26-point letters with the row padding, rounded up, give 34, while the
// usual letters stay within 15.
test.each([
  [
    'texts in hidden columns make no row higher',
    2,
    '<cols><col min="1" max="1" hidden="1" width="14"/></cols>',
    '',
    15,
  ],
  ['a title in merged cells gets its height', 1, '', '<mergeCells><mergeCell ref="A1:C1"/></mergeCells>', 34],
  ['merged cells wrap in the height that they have', 2, '', '<mergeCells><mergeCell ref="A1:B1"/></mergeCells>', 15],
])('%s', (_what, style, columns, merged, height) => {
  // The order matters in a worksheet: `cols` come before `sheetData`, `mergeCells` after it.
  const cells = `${columns}<sheetData><row r="1">${text('A1', style, 'Estimate of the client')}</row></sheetData>${merged}`;
  const sheet = openXlsx({ styles, sheet: cells }).aWorksheets[0]!;
  fitUnsizedRows(sheet);
  expect(Math.round(sheet.getRowHeight(0) ?? 15)).toBe(height);
});

test('the selected columns get a width in digits, or that of what they hold', () => {
  const sheet = openXlsx({ styles, sheet: `<sheetData><row r="1">${text('B1', 0, 'Working hours')}</row></sheetData>` })
    .aWorksheets[0]!;
  // Columns B and C are selected. A is not, and shows that its width stays.
  sheet.selectionRange.assign2(new Range(1, 0, 2, 0));
  const widths = (size: number | null): number[] => {
    sizeSelectedTracks(new SheetMetrics(sheet), false, size);
    const metrics = new SheetMetrics(sheet);
    return [0, 1, 2].map((column) => Math.round(trackSizeOf(metrics, false, column)));
  };
  expect(widths(4)).toEqual([8, 4, 4]);
  // This builds on the call before: C is empty, so fitting passes it over and it keeps its 4
  // digits, while B grows to 13 for its text.
  expect(widths(null)).toEqual([8, 13, 4]);
});

test('columns get room for whole numbers, which would be powers of ten, but not for decimals', () => {
  const cells = [301_234_567, 10 / 3, 123_456_789_012].map((value) => `<c><v>${value}</v></c>`).join('');
  const sheet = openXlsx({ styles, sheet: `<sheetData><row r="1">${cells}</row></sheetData>` }).aWorksheets[0]!;
  widenForNumbers(new SheetMetrics(sheet), new Range(0, 0, 2, 0));
  // 301234567 is whole and below 1e11, so its column is fitted. 10 / 3 can lose decimals instead,
  // and 123456789012 is past that limit: both columns are left alone.
  expect([0, 1, 2].map((column) => sheet._getColNoEmpty(column)?.BestFit ?? false)).toEqual([true, false, false]);
});

test('the lines of a text stand in one where its cell does not wrap', () => {
  const lines = 'one&#10;two';
  const row = `<row r="1">${text('A1', 0, lines)}${text('B1', 2, lines)}</row>`;
  const sheet = openXlsx({ styles, sheet: `<sheetData>${row}</sheetData>` }).aWorksheets[0]!;
  const shown = [0, 1].map((column) => {
    let count = 0;
    sheet._getCell(0, column, (cell) => {
      // In 50 mm each word has plenty of room, so a second line can come only from the line break.
      count = textOf(cell, 50, cell.xfs)!.lines.length;
    });
    return count;
  });
  expect(shown).toEqual([1, 2]);
});

test.each([
  ['of a pivot table', true, '<xf/>', 254569.47],
  ['that get a format', false, '<xf numFmtId="164" applyNumberFormat="1"/>', 1200],
])('numbers %s do not touch those beside them', (_what, isForAll, format, value) => {
  const styles =
    '<numFmts count="1"><numFmt numFmtId="164" formatCode="&quot;£&quot;#,##0.00_ "/></numFmts>' +
    `<fonts count="1"><font><b/><sz val="11"/><name val="Calibri"/></font></fonts><cellXfs count="1">${format}</cellXfs>`;
  const sheet = openXlsx({ styles, sheet: `<sheetData><row r="1"><c><v>${value}</v></c></row></sheetData>` })
    .aWorksheets[0]!;
  widenForNumbers(new SheetMetrics(sheet), new Range(0, 0, 0, 0), isForAll);
  // Measured anew, because the column has just been given another width.
  const room = new SheetMetrics(sheet).textWidth({ c1: 0, c2: 0 });
  // `widenForNumbers` adds the padding of both sides and then two more pixels, so the number has
  // to stay strictly below the room.
  sheet._getCell(0, 0, (cell) => expect(textOf(cell, room, cell.xfs)!.width).toBeLessThan(room - 2 * padding));
});

test('columns of one width show the same of a number, though they differ by a pixel on the screen', () => {
  const cells = Array.from({ length: 12 }, () => '<c s="1"><v>1234567</v></c>').join('');
  const sheet = openXlsx({
    styles:
      '<fonts count="1"><font><sz val="11"/><name val="Calibri"/></font></fonts><cellXfs count="2"><xf/><xf numFmtId="4" applyNumberFormat="1"/></cellXfs>',
    sheet: `<sheetData><row r="1">${cells}</row></sheetData>`,
  }).aWorksheets[0]!;
  // Stretched digits make widths in pixels fractional, so columns of one width can differ by a
  // pixel once they are rounded.
  sheet.workbook.digitStretch = 1.06;
  for (let pixels = 60; pixels < 100; pixels++) {
    sheet.setColWidth(pixels / 7, 0, 11);
    const metrics = new SheetMetrics(sheet);
    const shown = new Set<boolean>();
    for (let column = 0; column < 12; column++)
      sheet._getCell(0, column, (cell) => {
        const text = textOf(cell, metrics.textWidth({ c1: column, c2: column }), cell.xfs)!;
        shown.add(text.lines[0]!.pieces[0]!.text.includes('#'));
      });
    // Either all twelve columns show "#" signs or none does; a mixture would put both true and
    // false into the set.
    expect(shown.size).toBe(1);
  }
});

test('fractions keep off the number beside them, in columns of any width', () => {
  const sheet = openXlsx({ styles, sheet: '<sheetData><row r="1"><c><v>27.771905744</v></c></row></sheetData>' })
    .aWorksheets[0]!;
  sheet._getCell(0, 0, (cell) => {
    // Steps of 0.1 mm try many places at which decimals are cut off. The 1e-6 allows for rounding
    // in the sums.
    for (let width = 10; width < 30; width += 0.1)
      expect(textOf(cell, width, cell.xfs)!.width).toBeLessThanOrEqual(width - 2 * padding + 1e-6);
  });
});

test('a turned number keeps its digits in a narrow column', () => {
  const sheet = openXlsx({ styles, sheet: '<sheetData><row r="1"><c s="3"><v>46391</v></c></row></sheetData>' })
    .aWorksheets[0]!;
  // 5 mm is too narrow for these digits side by side, but a turned number runs along the height.
  sheet._getCell(0, 0, (cell) => expect(textOf(cell, 5, cell.xfs)!.lines[0]!.pieces[0]!.text).toBe('46391'));
});

test.each([
  ['_-* #,##0.00 "€"_-', ''],
  ['* #,##0.00', ''],
  ['#,##0.00', '<alignment wrapText="1"/>'],
])('a number in the format %s shows signs where it has no room', (code, alignment) => {
  // The code stands in an attribute, where its own quotes would end the value.
  const numFmts = `<numFmts count="1"><numFmt numFmtId="170" formatCode="${code.replaceAll('"', '&quot;')}"/></numFmts>`;
  const xf = `<xf numFmtId="170" applyNumberFormat="1" applyAlignment="1">${alignment}</xf>`;
  const sheet = openXlsx({
    styles: `${numFmts}<cellXfs count="1">${xf}</cellXfs>`,
    sheet: '<sheetData><row r="1"><c><v>1234567.891</v></c></row></sheetData>',
  }).aWorksheets[0]!;
  sheet._getCell(0, 0, (cell) => {
    const pieces = textOf(cell, 8, cell.xfs)!.lines.flatMap((line) => line.pieces);
    // All lines are joined first, so this also fails if a currency sign, a filling or a second
    // line is left beside the signs.
    expect(pieces).toEqual([expect.objectContaining({ text: '###', use: undefined })]);
  });
});
