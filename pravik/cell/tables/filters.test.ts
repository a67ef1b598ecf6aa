/*
 * Checks which rows of a sheet filters hide, from typed values or the XML of a file through to
 * what is saved again. A typical test builds a list with a filter over it, gives a column its
 * conditions through filterColumn, and reads the rows that are still visible. Some then reopen the
 * saved workbook, since a filter has to work the same once it was read from a file. Later tests
 * look at formatting, filling and growing lists while rows are hidden. Formula engine, culture,
 * translations and history are global, so what one test sets there reaches those that run after
 * it.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import {
  c_oKweCustomAutoFilter as Op,
  DynamicFilterType as Type,
} from '../../common/base/codes/binary/spreadsheetFilters.ts';
import { setHistory } from '../../common/base/globals.ts';
import { translateManager } from '../../common/base/translateManager.ts';
import { setCurrentCultureInfo } from '../../common/numbers/culture.ts';
import { Range } from '../base/Range.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import type { WorksheetRange } from '../sheet/ranges/WorksheetRange.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { openXlsx, savedPart } from '../testing/files.ts';
import { makeList, makeWorkbook, reopen } from '../testing/workbooks.ts';
import { AutoFilter, type ColumnFilter } from './AutoFilter.ts';
import { CustomFilter, CustomFilters, Filters, Top10 } from './columnFilters.ts';
import { DynamicFilter } from './DynamicFilter.ts';
import { filterOfRequest } from './filterRequest.ts';
import {
  contentOfColumn,
  filterAgain,
  filterColumn,
  filterOfValues,
  filtersOf,
  isFilteredIn,
  isFiltering,
  partsShown,
  setFilter,
  showAllRows,
  withNewRows,
} from './filterRows.ts';

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

/**
 * With And, a row has to meet both conditions: above 3 and at most 5 keeps 5, 5 and 4 of the
 * numbers below. Without it, one of them is enough.
 */
const conditions = (And: boolean, ...list: [number, string][]): ColumnFilter =>
  Object.assign(new CustomFilters(), { And, CustomFilters: list.map(([kind, text]) => CustomFilter.of(kind, text)) });

/** A sheet with a filter over one column, whose header is in the first row. */
function makeColumn(values: readonly string[]): Worksheet {
  const { ws } = makeWorkbook(Object.fromEntries(['Header', ...values].map((text, row) => [`A${row + 1}`, text])));
  // Range takes first column, first row, last column and last row, counted from 0. The header has
  // row 0, so the last value lies in row values.length: five values give A1:A6.
  setFilter(ws, null, Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 0, values.length) }));
  return ws;
}
/**
 * Goes through the rows below the header to the end of the sheet's used rows, not of the filter,
 * so entries under a filtered list are among the results too.
 */
const shownOf = (ws: Worksheet): string[] =>
  Array.from({ length: ws.nRowsCount - 1 }, (_, row) => row + 1)
    .filter((row) => !ws.getRowHidden(row))
    .map((row) => ws.getCell3(row, 0).getValue());

/**
 * The empty text and the number matter for negative conditions: what does not contain "p" includes
 * both.
 */
const fruits = ['Apple', 'apricot', 'Fig', '', '12'];
/**
 * The five numbers add up to 27, so their average is 5.4 and 10 alone lies above it. The two fives
 * tie for second place, which makes the top 2 three rows. Half of five numbers gives the two
 * lowest; the text doesn't count.
 */
const numbers = ['5', '5', '4', '3', '10', 'text'];

it.each<[string, readonly string[], ColumnFilter, string[]]>([
  ['beginning', fruits, conditions(false, [Op.beginsWith, 'ap']), ['Apple', 'apricot']],
  ['not containing', fruits, conditions(false, [Op.doesNotContain, 'p']), ['Fig', '', '12']],
  [
    'a part of a name',
    ['İSTANBUL', 'Iğdır', 'istanbul'],
    conditions(false, [Op.contains, 'istan']),
    ['İSTANBUL', 'istanbul'],
  ],
  ['a part of days', ['3/4/2024', '3/5/2025', '12'], conditions(false, [Op.contains, '2024']), ['3/4/2024']],
  ['no part of days', ['3/4/2024', '45355'], conditions(false, [Op.doesNotContain, '45']), ['3/4/2024']],
  [
    'a part of amounts',
    ['$1,250', '25%', '3'],
    conditions(false, [Op.endsWith, '25%'], [Op.contains, '125']),
    ['$1,250', '25%'],
  ],
  ['two texts', fruits, conditions(false, [Op.equals, 'fig'], [Op.endsWith, 'cot']), ['apricot', 'Fig']],
  [
    'a logical value that somebody chose in German',
    ['TRUE', 'FALSE', '1'],
    Object.assign(new Filters(), { Values: new Set(['WAHR']) }),
    ['TRUE'],
  ],
  ['any but a logical value', ['TRUE', 'FALSE', '1'], conditions(false, [Op.doesNotEqual, 'VRAI']), ['FALSE', '1']],
  ['not empty', fruits, conditions(false, [Op.doesNotEqual, '']), ['Apple', 'apricot', 'Fig', '12']],
  ['between', numbers, conditions(true, [Op.isGreaterThan, '3'], [Op.isLessThanOrEqualTo, '5']), ['5', '5', '4']],
  ['a sum as cells show it', ['0.30000000000000004', '1'], conditions(false, [Op.equals, '0.3']), ['0.3']],
  ['below average', ['0.1', '0.1', '0.1'], Object.assign(new DynamicFilter(), { Type: Type.belowAverage }), []],
  ['top 2', numbers, Object.assign(new Top10(), { Val: 2 }), ['5', '5', '10']],
  ['top 1 of things', ['2', 'figs', '3 apples'], Object.assign(new Top10(), { Val: 1 }), ['3 apples']],
  ['values of which there are none', numbers, new Filters(), []],
  [
    'amounts as other languages write them',
    ['1,250.50', '12.50', '1,000.00', '125050'],
    Object.assign(new Filters(), { Values: new Set(['1.250,50', '1\u202f000,00']) }),
    ['1,250.50', '1,000.00'],
  ],
  ['lowest half', numbers, Object.assign(new Top10(), { Val: 50, Percent: true, Top: false }), ['4', '3']],
  ['above average', numbers, Object.assign(new DynamicFilter(), { Type: Type.aboveAverage }), ['10']],
  [
    'a month',
    ['2/1/2023', '3/1/2023', '2/9/2024'],
    Object.assign(new DynamicFilter(), { Type: Type.M2 }),
    ['2/1/2023', '2/9/2024'],
  ],
])('filters by %s, and does so again after the file was opened', (_name, values, filter, shown) => {
  const ws = makeColumn(values);
  filterColumn(ws, filtersOf(ws)[0]!, 0, filter);
  expect(shownOf(ws)).toEqual(shown);
  const copy = reopen(ws.workbook).getWorksheet(0)!;
  // The file keeps rows hidden. Showing them first makes sure that the result below comes from
  // filtering again, not from what was saved.
  copy.setRowHidden(false, 1, values.length);
  filterAgain(copy, filtersOf(copy)[0]!);
  expect(shownOf(copy)).toEqual(shown);
});

it('knows the periods around a day, the last day of which belongs to them whole', () => {
  const periodOf = (name: keyof typeof Type, now: Date): unknown => {
    const filter = Object.assign(new DynamicFilter(), { Type: Type[name] });
    // The periods follow from the given day alone, so the list of values may be empty. The bounds
    // are left in the filter's own fields.
    filter.init([], now);
    return [filter.Val, filter.MaxVal];
  };
  // Months count from 0, so this is 31 January 2024, an hour before midnight. The bounds below are
  // whole day numbers: the time of day must not get into them.
  const now = new Date(2024, 0, 31, 23);
  // The second bound is the start of the day after the period. With 45322 for 31 January, an entry
  // at 23:00 that day still lies below 45323.
  expect(periodOf('today', now)).toEqual([45322, 45323]);
  // From 1 December 2023 to 1 January 2024: the month before January belongs to another year.
  expect(periodOf('lastMonth', now)).toEqual([45261, 45292]);
  expect(periodOf('nextQuarter', now)).toEqual([45383, 45474]);
  // 45319 is Sunday, 28 January, so weeks begin on Sundays here.
  expect(periodOf('thisWeek', now)).toEqual([45319, 45326]);
  expect(periodOf('lastYear', now)).toEqual([44927, 45292]);
});

it('keeps chosen logical values for readers of all languages', () => {
  // Has to come before the cells are typed: with these names, WAHR is read as a logical value and
  // not as text.
  translateManager.init({ TRUE: 'WAHR', FALSE: 'FALSCH' });
  const ws = makeColumn(['WAHR', 'FALSCH', 'WAHR']);
  const { values } = contentOfColumn(ws, filtersOf(ws)[0]!, 0);
  const filter = filterOfValues(
    values,
    values.filter(({ text }) => text === 'WAHR'),
  );
  // The filter was made under German names and has to match under the default ones. Resetting them
  // also keeps later tests from reading cells in German.
  translateManager.init({});
  filterColumn(ws, filtersOf(ws)[0]!, 0, filter);
  expect(shownOf(ws)).toEqual(['TRUE', 'TRUE']);
  expect(savedPart(ws.workbook)).toContain('<filter val="TRUE"/>');
});

it('keeps chosen days as years, months and days, and conditions as people wrote them', () => {
  const ws = makeColumn(['1/5/2023', '7/7/2023', '2/1/2024', '2/2/2024', '3/3/2024', '3/4/2024', '']);
  const { values, kind } = contentOfColumn(ws, filtersOf(ws)[0]!, 0);
  // Leaves out the empty cell and one of the two days in March. Both days of 2023 and both of
  // February 2024 stay chosen, so these shrink to a year and a month, while March has to name its
  // day.
  const shown = values.filter(({ text }) => text && text !== '3/4/2024');
  const filter = filterOfValues(values, shown);
  expect(kind).toBe('date');
  expect(filter).toMatchObject({
    Blank: null,
    Dates: [
      { Year: 2023, Month: null },
      { Year: 2024, Month: 2, Day: null },
      { Year: 2024, Month: 3, Day: 3 },
    ],
  });
  filterColumn(ws, filtersOf(ws)[0]!, 0, filter);
  expect(shownOf(ws)).toHaveLength(5);
  expect(CustomFilter.of(Op.contains, 'abc').forInterface('text')).toEqual({ operator: Op.contains, text: 'abc' });
  expect(CustomFilter.of(Op.isLessThan, '2/1/2024').forInterface('date')).toMatchObject({ text: '2/1/2024' });
});

// Beside the column's values stand texts that go beyond the usual range: 30:00:00 is longer than a
// day, and 75:00.25 longer than an hour. They must come back as typed, not wrapped around.
it.each([
  [['8:00', '12:30:15'], 'time', ['12:00', '12:30:15', '30:00:00']],
  [['1:23.45', '59:59.99'], 'race', ['1:05.00', '75:00.25']],
  [['2/1/2024', '2/2/2024 8:00'], 'date', ['2/1/2024', '2/1/2024 12:00']],
])('shows the values of conditions as people type them beside %s', (values, kind, typed) => {
  const ws = makeColumn(values);
  expect(contentOfColumn(ws, filtersOf(ws)[0]!, 0).kind).toBe(kind);
  for (const text of typed)
    expect(CustomFilter.of(Op.equals, text).forInterface(kind as 'date' | 'time')).toMatchObject({ text });
});

it('knows typed numbers again as people of the culture write them, and texts that only look like some', () => {
  setCurrentCultureInfo(1031);
  const { text } = CustomFilter.of(Op.equals, '12,5').forInterface('number');
  // Val has a decimal point whatever the culture, and the text has its comma. Reading that text
  // again must give the same condition, or a filter would change when somebody merely opens and
  // confirms it.
  expect([text, CustomFilter.of(Op.equals, text)]).toEqual(['12,5', { Operator: Op.equals, Val: '12.5' }]);
  // In German, 12.5 could also be the 12th of May. The kind of the column settles that it is a
  // number.
  expect(CustomFilter.of(Op.equals, '12.5', 'number').Val).toBe('12.5');
  // The culture is global: later tests type amounts and dates the American way.
  setCurrentCultureInfo(1033);
  // 46086 is 5 March 2026, so with points the day comes first even in a culture that writes the
  // month first.
  expect(CustomFilter.of(Op.isGreaterThan, '5.3.2026', 'date').Val).toBe('46086');
  // The apostrophe makes texts of these. A search for 007 must not find 7, and 12-5 must not turn
  // into a day.
  const ws = makeColumn(["'007", "'7", "'12-5"]);
  for (const code of ['007', '12-5']) {
    const filter = filterOfRequest(
      { kind: 'compare', comparisons: [{ operator: Op.equals, text: code }], isAnd: false },
      contentOfColumn(ws, filtersOf(ws)[0]!, 0).kind,
    );
    filterColumn(ws, filtersOf(ws)[0]!, 0, filter);
    expect(shownOf(ws)).toEqual([code]);
  }
});

it.each(['hiddenButton="1"', 'showButton="0"'])('shows all rows without a filter, though a column has %s', (button) => {
  setHistory(null);
  const row = (at: number, attribute = ''): string => `<row r="${at}"${attribute}><c r="A${at}"><v>${at}</v></c></row>`;
  // Row 3 is already hidden, as a program that applied the filter would have saved it. The second
  // column has an entry that concerns its button alone.
  const workbook = openXlsx({
    sheet: `<sheetData>${row(1)}${row(2)}${row(3, ' hidden="1"')}</sheetData><autoFilter ref="A1:B3"><filterColumn colId="0"><filters><filter val="2"/></filters></filterColumn><filterColumn colId="1" ${button}/></autoFilter>`,
  });
  const ws = workbook.getWorksheet(0)!;
  const [placed] = filtersOf(ws);
  expect([0, 1].map((column) => isFiltering(placed!.filter, column))).toEqual([true, false]);
  filterColumn(ws, placed!, 0, null);
  expect(shownOf(ws)).toEqual(['2', '3']);
  expect(savedPart(workbook)).toContain(`<filterColumn colId="1" ${button}/>`);
  showAllRows(ws, filtersOf(ws)[0]!);
  // Both ways of hiding the button end up as hiddenButton once the filters are cleared.
  expect(savedPart(workbook)).toContain('<filterColumn colId="1" hiddenButton="1"/>');
});

it.each([
  ['<iconFilter iconSet="3Arrows" iconId="2"/>', ['8', '9']],
  ['<iconFilter iconSet="3Arrows"/>', ['text']],
  [
    '<extLst><ext uri="{0605FD5F-26C8-4aeb-8148-2DB25E43C511}" xmlns:x14="http://schemas.microsoft.com/office/spreadsheetml/2009/9/main"><x14:iconFilter iconSet="3Arrows" iconId="0"/></ext></extLst>',
    ['1'],
  ],
])('a filter beside one by icons hides and shows its own rows: %s', (filter, shown) => {
  setHistory(null);
  const row = (at: number, value: string, isHidden: boolean): string =>
    `<row r="${at}"${isHidden ? ' hidden="1"' : ''}><c r="A${at}" t="${Number(value) ? 'n' : 'str'}"><v>${value}</v></c><c r="B${at}"><v>${at % 2}</v></c></row>`;
  const values = ['1', '8', 'text', '9'];
  // The second column holds 0 and 1, so its filter for 7 hides every row of the list. By the
  // limits 0, 3 and 5, the value 1 gets icon 0, 8 and 9 get icon 2, and the text gets none, which
  // is what a filter without iconId looks for.
  const workbook = openXlsx({
    sheet: `<sheetData>${row(1, 'Sum', false)}${values.map((value, at) => row(at + 2, value, true)).join('')}</sheetData><autoFilter ref="A1:B5"><filterColumn colId="0">${filter}</filterColumn><filterColumn colId="1"><filters><filter val="7"/></filters></filterColumn></autoFilter><conditionalFormatting sqref="A2:A5"><cfRule type="iconSet" priority="1"><iconSet iconSet="3Arrows"><cfvo type="num" val="0"/><cfvo type="num" val="3"/><cfvo type="num" val="5"/></iconSet></cfRule></conditionalFormatting>`,
  });
  const ws = workbook.getWorksheet(0)!;
  filterColumn(ws, filtersOf(ws)[0]!, 1, null);
  expect(shownOf(ws)).toEqual(shown);
  expect(savedPart(workbook)).toContain('iconFilter iconSet="3Arrows"');
});

it('lists numbers by their size, then texts, then what is empty', () => {
  const ws = makeColumn(['b', '', '$1,000', '-5', '9', '$200', 'a10', 'a9']);
  const { values } = contentOfColumn(ws, filtersOf(ws)[0]!, 0);
  // The empty value comes last, hence the space at the end. a9 stands before a10 because digits
  // within texts are compared as numbers.
  expect(values.map(({ text }) => text).join(' ')).toBe('-5 9 $200 $1,000 a9 a10 b ');
});

it('leaves the look of rows alone that a filter hides, where only those that are seen are meant', () => {
  const ws = makeColumn(['1', '2', '3', '1']);
  filterColumn(ws, filtersOf(ws)[0]!, 0, conditions(false, [Op.isGreaterThan, '1']));
  const format = (place: string, change: (range: WorksheetRange) => void): void => {
    const range = ws.getRange2(place)!;
    // The flag holds for one change and is taken back after it, since it belongs to the sheet and
    // would otherwise reach later commands.
    ws.bExcludeHiddenRows = isFilteredIn(ws, range.bbox);
    change(range);
    ws.bExcludeHiddenRows = false;
  };
  for (const place of ['A2:A5', 'B1:B1048576']) format(place, (range) => range.setBold(true));
  expect([2, 3, 4, 5].map((row) => ws.getCell3(row - 1, 0).ofFirstCell((cell) => cell.xfs?.font?.b ?? false))).toEqual([
    false,
    true,
    true,
    false,
  ]);
  // Empty cells look like their column, or like all columns.
  format('A1:XFD1048576', (range) => range.setItalic(true));
  const looks = (sheet: Worksheet): string[] =>
    ['B1', 'B2', 'B3', 'B5', 'B9', 'D2', 'D3', 'D9'].map((name) => {
      const { font } = sheet.getRange2(name)!.ofFirstCell((cell) => cell.xfs) ?? {};
      return `${name}${font?.b ? ' bold' : ''}${font?.i ? ' italic' : ''}`;
    });
  // Rows 2 and 5 are hidden and stay plain, even where whole columns or the whole sheet were
  // formatted. Row 9 lies below the list and takes part.
  const expected = ['B1 bold italic', 'B2', 'B3 bold italic', 'B5', 'B9 bold italic', 'D2', 'D3 italic', 'D9 italic'];
  expect(looks(ws)).toEqual(expected);
  expect(looks(reopen(ws.workbook).aWorksheets[0]!)).toEqual(expected);
  expect(isFilteredIn(ws, new Range(0, 20, 3, 30))).toBe(false);
});

it('fills only the rows that a filter shows, and names these as the parts of a range', () => {
  const ws = makeColumn(['1', '2', '3', '1', '2']);
  filterColumn(ws, filtersOf(ws)[0]!, 0, conditions(false, [Op.isGreaterThan, '1']));
  ws.getRange2('B3')!.setValue('x');
  const cell = ws.getRange2('B3')!;
  // The count of 3 includes the hidden row 5: B4 and B6 are filled, and B5 stays empty.
  cell.promote(false, true, 3, cell.canPromote(false, true, 3));
  expect([3, 4, 5, 6].map((row) => ws.getRange2(`B${row}`)!.getValue())).toEqual(['x', 'x', '', 'x']);
  // Hidden rows 2 and 5 split the range. It is also cut after row 6, where the filter ends, though
  // row 7 is visible too.
  expect(partsShown(ws, new Range(0, 0, 1, 9)).map((part) => part.getName())).toEqual([
    'A1:B1',
    'A3:B4',
    'A6:B6',
    'A7:B10',
  ]);
});

it('takes in rows that were added below, but neither totals nor notes', () => {
  // B4 adds up cells of its own row, so it is an entry. B5 reads the rows above and is a total,
  // which also keeps Dan below it out.
  const { ws } = makeWorkbook({
    ...{ A1: 'Who', A2: 'Ann', A3: 'Ben', A4: 'Cy', A5: 'Total', A6: 'Dan' },
    ...{ B1: 'Sum', B2: '1', B3: '2', B4: '=SUM(C4:D4)', B5: '=SUM(B2:B4)', B6: '4' },
  });
  setFilter(ws, null, Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 1, 1) }));
  filterColumn(ws, withNewRows(ws, filtersOf(ws)[0]!), 0, conditions(false, [Op.equals, 'Ann']));
  expect(ws.AutoFilter?.Ref?.getName()).toBe('A1:B4');
  expect(shownOf(ws)).toEqual(['Ann', 'Total', 'Dan']);
  const totals = ['=SUMIFS(B2:B3,A2:A3,"Ann")', '=ROUND(SUM(B2:B3),0)', '=B3+B2', '=SUBTOTAL(103,A$2:A4)', '=B3+1'];
  const lastRows = totals.map((total) => {
    const { ws: list } = makeWorkbook({
      A1: 'Who',
      B1: 'Sum',
      A2: 'Ann',
      B2: '1',
      A3: 'Ben',
      B3: '2',
      A4: 'x',
      B4: total,
    });
    setFilter(list, null, Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 1, 1) }));
    // Rows count from 0: 2 means that row 4 with the formula stayed out, 3 that it was taken in.
    return withNewRows(list, filtersOf(list)[0]!).rows.r2;
  });
  // The last two number a row, and go on with the one above.
  expect(lastRows).toEqual([2, 2, 2, 3, 3]);
  // A text alone in the first column, with nothing beside it, is a note.
  const { ws: noted } = makeWorkbook({ A1: 'Who', B1: 'Sum', A2: 'Ann', B2: '1', A3: 'Prices of May' });
  setFilter(noted, null, Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 1, 1) }));
  expect(withNewRows(noted, filtersOf(noted)[0]!).rows.r2).toBe(1);
  // Other programs write sums as plain numbers.
  const summed = makeList('Who,Net,Tax;a,1,2;b,1,2;c,1,2;d,1,2;e,1,2;f,1,2;Total,6,12');
  setFilter(summed, null, Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 2, 5) }));
  // Row f is new and taken in. The next one holds 6 and 12, the sums of the six rows above, and
  // stays out.
  expect(withNewRows(summed, filtersOf(summed)[0]!).rows.r2).toBe(6);
  const rated = makeList('Who,Net,Tax;a,1,2;b,1,2;c,1,2;d,1,2;e,1,2;Total,5,10;Average,1,2');
  setFilter(rated, null, Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 2, 5) }));
  expect(withNewRows(rated, filtersOf(rated)[0]!).rows.r2).toBe(5);
});
