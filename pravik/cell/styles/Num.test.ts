/*
 * Checks number formats from the styles of a file through to the text of a cell and back into the
 * saved file. Each test opens a small workbook whose date cells hold 45001, which is 16 March
 * 2023, a Thursday. Some tests replace things that the whole program shares, such as the culture,
 * the history or the font picker, and put them back in a finally block so that the tests after
 * them aren't affected.
 */
import { expect, it, vi } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { setHistory } from '../../common/base/globals.ts';
import { KweFonts } from '../../common/base/namespaces.ts';
import { setCurrentCultureInfo } from '../../common/numbers/culture.ts';
import type { MsoStylesParser } from '../../exchange/clipboard/html/msoStyles.ts';
import { formatOf } from '../clipboard/saidValues.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import { openXlsx, savedPart } from '../testing/files.ts';
import { usualNum } from './Num.ts';
import { g_StyleCache } from './StyleCache.ts';

it('has fonts loaded for the letters that the formats of a file write', () => {
  // Fonts are asked for only when a format is new to the cache, so one left from an earlier test
  // could keep the picker from being called.
  g_StyleCache.Clear();
  const picker = KweFonts.FontPickerByCharacter;
  const getFontsByString = vi.fn();
  Object.assign(KweFonts, { FontPickerByCharacter: { getFontsByString } });
  try {
    openXlsx({
      sheet: '<row r="1"><c r="A1" s="1"><v>45001</v></c></row>',
      styles:
        '<numFmts><numFmt numFmtId="170" formatCode="[$-411]dddd"/></numFmts><fonts><font/></fonts><fills><fill/></fills><borders><border/></borders><cellXfs><xf/><xf numFmtId="170" applyNumberFormat="1"/></cellXfs>',
    });
  } finally {
    Object.assign(KweFonts, { FontPickerByCharacter: picker });
  }
  // The calls are a list of argument lists, so they are flattened first. The word is Thursday in
  // Japanese, the language that the code names with 411.
  expect(getFontsByString.mock.calls.flat()).toContain('木曜日');
});

it('knows the dates of other languages by their numbers alone, and saves them so', () => {
  const workbook = openXlsx({
    sheet: '<row r="1"><c r="A1" s="1"><v>45001</v></c></row>',
    styles:
      '<fonts><font/></fonts><fills><fill/></fills><borders><border/></borders><cellXfs><xf/><xf numFmtId="72" applyNumberFormat="1"/></cellXfs>',
  });
  // The file gives no code for format 72, so the text can only come from the number.
  expect(workbook.getWorksheet(0)!.getRange2('A1')!.getValue()).toBe('16-Mar-23');
  expect(savedPart(workbook, 'xl/styles.xml')).toContain('numFmtId="72"');
});

it('keeps a code that looks like the usual date of one culture: all others would read it differently', () => {
  const codes = ['m/d/yyyy', '#,##0_);(#,##0)'];
  // The numbers follow the place in the list, 170 and 171, and the cell formats below refer to
  // them.
  const formats = codes.map((code, place) => `<numFmt numFmtId="${170 + place}" formatCode="${code}"/>`);
  const workbook = openXlsx({
    sheet: '<row r="1"><c r="A1" s="1"><v>45001</v></c><c r="B1" s="2"><v>-1</v></c></row>',
    styles: `<numFmts>${formats.join('')}</numFmts><cellXfs><xf/><xf numFmtId="170"/><xf numFmtId="171"/></cellXfs>`,
  });
  const saved = savedPart(workbook, 'xl/styles.xml');
  // Filtering for the codes that are absent makes a failure name the ones that were lost.
  expect(codes.filter((code) => !saved.includes(`formatCode="${code}"`))).toEqual([]);
});

it('has usual dates follow the culture of each reader, also from a page, a code or a style', () => {
  const ws = openXlsx({
    sheet: '<row r="1"><c r="A1"><v>45001</v></c></row>',
    styles:
      '<cellStyleXfs><xf/><xf numFmtId="14"/></cellStyleXfs><cellXfs><xf/></cellXfs><cellStyles><cellStyle name="Normal" xfId="0" builtinId="0"/><cellStyle name="Day" xfId="1"/></cellStyles>',
  }).getWorksheet(0)!;
  setHistory(new SpreadsheetHistory(ws.workbook));
  const cell = ws.getRange2('A1')!;
  // Has just the two members of an element that reading the format needs here.
  const told = { getAttribute: () => "mso-number-format:'Short Date'", classList: [] } as unknown as Element;
  // The culture changes after the file was opened, so the dates below can't have been fixed while
  // reading.
  setCurrentCultureInfo(1031);
  try {
    const ofPage = formatOf(told, {} as MsoStylesParser);
    // Under culture 1031 the page's short date is the usual date and gets number 14. The American
    // code isn't usual there, so it stays a plain code without a number.
    expect([ofPage, usualNum(ofPage!).id, usualNum('m/d/yyyy').id]).toEqual(['dd/mm/yyyy', 14, null]);
    cell.setCellStyle('Day');
    expect(cell.getValue()).toBe('16.03.2023');
  } finally {
    setCurrentCultureInfo(1033);
    setHistory(null);
  }
  // The same cell, untouched since, now follows culture 1033.
  expect(cell.getValue()).toBe('3/16/2023');
});

it('has the usual format where a file writes no code for it', () => {
  const ws = openXlsx({
    sheet: '<row r="1"><c r="A1" s="0"><v>3.5</v></c></row>',
    styles:
      '<numFmts><numFmt numFmtId="0" formatCode=""/></numFmts><fonts><font/></fonts><fills><fill/></fills><borders><border/></borders><cellXfs><xf numFmtId="0"/></cellXfs>',
  }).getWorksheet(0)!;
  expect(ws.getRange2('A1')!.getNumFormatStr()).toBe('General');
});
