/*
 * Drives pivot tables through whole workbooks: cells are typed into a source, a report is arranged
 * or refreshed, and the texts of its cells or the saved XML are compared. Before each test there
 * is a new workbook with six records and an empty table on a second sheet, kept in four shared
 * variables. A report follows edits of its source through refreshPivots, whose result apply checks
 * and puts through the history. Tests that save and open again have to point the variables at the
 * new workbook before they go on. Some tests open small files written by hand, a few of them
 * damaged.
 */
import { beforeEach, expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { PivotNeighbour } from '../../common/base/codes/binary/spreadsheetPivots.ts';
import { ECfType } from '../../common/base/codes/binary/spreadsheetRules.ts';
import { c_oKweChartTypeSettings } from '../../common/base/codes/chartTypes.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { setHistory } from '../../common/base/globals.ts';
import { seriesInOrder, setChartSeries } from '../../common/charts/commands/setChartSeries.ts';
import { CPivotSource } from '../../common/charts/model/spaceRecords.ts';
import { createChart } from '../../common/charts/presets/createChart.ts';
import { recordOf } from '../../common/protection/passwordHash.ts';
import { Range } from '../base/Range.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { refreshChart } from '../charts/refreshCharts.ts';
import { copyBlock } from '../clipboard/CopiedBlock.ts';
import { pasteBlock, pastedParts } from '../clipboard/pasteBlock.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import { editDefinesNames } from '../names/definedNames.ts';
import { kwe_CDefName } from '../names/kwe_CDefName.ts';
import { protectSheet } from '../protection/changeProtection.ts';
import { checkEdit } from '../protection/checkEdit.ts';
import { isCellOpen } from '../protection/protectedRanges.ts';
import { CConditionalFormattingRule } from '../rules/CConditionalFormattingRule.ts';
import { addRule, swapRules } from '../rules/editRules.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { addTable } from '../tables/tableCommands.ts';
import { openXlsx, savedAndOpened, savedPart } from '../testing/files.ts';
import { shownRows, stepWithReports } from '../testing/pivotReports.ts';
import { makeWorkbook, reopen } from '../testing/workbooks.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { CT_pivotTableDefinition } from './CT_pivotTableDefinition.ts';
import { CT_PivotCacheDefinition } from './cache/CT_PivotCacheDefinition.ts';
import { nodeOf } from './cache/cacheValues.ts';
import { c_oKweItemType } from './cache/itemTypes.ts';
import { sourceOf } from './cache/readSource.ts';
import type { SourceName } from './cache/sourceNames.ts';
import { applyAll } from './changePivots.ts';
import { fieldButtonsOf } from './fields/fieldButtons.ts';
import { noteReaders } from './following/movedCells.ts';
import { seriesOfPivot } from './following/pivotCharts.ts';
import {
  arrange,
  changePivot,
  filterPivotField,
  foldPivotItem,
  groupPivotField,
  groupPivotItems,
  itemsOfField,
  limitPivotField,
  movePivotItems,
  type PivotSettings,
  type PivotValue,
  settingsOfPivot,
  sortPivotField,
} from './layout/arrangePivot.ts';
import { foldablesIn, labelAt, siblingsAt } from './layout/labelAt.ts';
import { layoutPivot } from './layout/layoutPivot.ts';
import { typeOverLabel } from './layout/pivotLabels.ts';
import { addPivot } from './newPivot.ts';
import { cachesOf, pivotsOf } from './pivotsOf.ts';
import { type Refreshing, refreshOnOpening, refreshPivots } from './refreshPivots.ts';

/**
 * Ann has two amounts and one empty cell, so sums, counts and records differ: Ann 5, Bob 18, Cid
 * 8, 31 in all from five amounts. The last two records share a day, which leaves five different
 * ones.
 */
const list = ['Day,Who,Sum', '42385,Ann,1', '42386,Bob,2', '42430,Ann,4', '42800,Cid,8', '42801,Ann,', '42801,Bob,16'];
/**
 * Places of the columns in the source, by which settings name fields. The number -2 in a list of
 * fields stands for the values.
 */
const [day, who, sum] = [0, 1, 2];

let workbook: Workbook;
let data: Worksheet;
let report: Worksheet;
let history: SpreadsheetHistory;

const step = (change: () => void): void => stepWithReports(workbook, history, change);
/**
 * Fails the test at once when a change was refused or a table skipped. A test that expects an
 * error therefore looks at the result of changePivot itself and doesn't come through here.
 */
const apply = ({ changes, caches, error, skipped }: Refreshing): void => {
  expect([error, skipped]).toEqual([0, 0]);
  step(() => applyAll(workbook, changes, caches));
};
const pivot = () => pivotsOf(report)[0]!;
/**
 * What the settings leave out stays as it is, so a test can change the form alone after it has
 * chosen rows and values. The last argument of arrange turns a format code into the number that
 * the workbook's styles have for it.
 */
const set = (settings: Partial<PivotSettings>): void =>
  apply(
    changePivot(report, pivot(), {
      change: (table, cache) => arrange(table, cache, settings, (code) => workbook.fileStyles.numberOf(code)),
    }),
  );
/**
 * The empty name asks for one made from the way and the field, such as Sum of Sum.
 */
const value = (way: PivotValue['way'] = 'sum', shownAs: PivotValue['shownAs'] = 'normal', field = sum): PivotValue => ({
  field,
  name: '',
  way,
  shownAs,
});
const typeInto = (ws: Worksheet, name: string, text: string): void =>
  step(() => void ws.getRange2(name)!._foreach((cell) => cell.setValue(text)));

/** The rows of the report with what its cells show. */
const show = (): string[] =>
  pivot().ranges.flatMap((range) => shownRows(report, range, ' | ').map((line) => line.trimEnd()));

beforeEach(() => {
  startCalculation();
  ({ workbook, ws: data, history } = makeWorkbook());
  for (const [row, line] of list.entries())
    for (const [col, text] of line.split(',').entries())
      data._getCell(row, col, (cell) => {
        // As for the values, Number('Ann') is NaN, so the text itself goes in, while '42385' goes
        // in as a number. The empty amount writes nothing, which leaves C6 without a value.
        if (col === day && row > 0) cell.setNumFormat('yyyy-mm-dd');
        if (text) cell.putValue(Number(text) || text);
      });
  // The report starts at A3 of this second sheet, as Range takes column, row, column, row from 0.
  // Rows and columns in the calls below count from 0 as well, so row 3 and column 0 mean A4.
  report = workbook.createWorksheet();
  step(() =>
    addPivot(report, new Range(0, 2, 0, 2), sourceOf(data, new Range(0, 0, 2, list.length - 1))!, {
      ref: 'A1:C7',
      sheet: 'Sheet1',
    }),
  );
});

// The average in the last row is 31 / 5 = 6.2 from the records; the mean of 2.5, 9 and 8 would be
// 6.5. Shares are of the grand total, as 5 / 31 = 16.13% for Ann. With -2 behind Who, each name
// has a line per value below it.
it.each<[what: string, settings: Partial<PivotSettings>, rows: string[]]>([
  [
    'rows and columns',
    { rows: [who], columns: [day], values: [value()], hasRowTotals: false },
    [
      'Sum of Sum | Column Labels |  |  |  |',
      'Row Labels | 2016-01-16 | 2016-01-17 | 2016-03-01 | 2017-03-06 | 2017-03-07',
      'Ann | 1 |  | 4 |  |',
      'Bob |  | 2 |  |  | 16',
      'Cid |  |  |  | 8 |',
      'Grand Total | 1 | 2 | 4 | 8 | 16',
    ],
  ],
  [
    'several values, of which an average of totals comes from the records',
    { rows: [who], values: [value('average'), value('count'), value('sum', 'percentOfTotal')] },
    [
      'Row Labels | Average of Sum | Count of Sum | Sum of Sum',
      'Ann | 2.5 | 2 | 16.13%',
      'Bob | 9 | 2 | 58.06%',
      'Cid | 8 | 1 | 25.81%',
      'Grand Total | 6.2 | 5 | 100.00%',
    ],
  ],
  [
    'values below each other',
    { rows: [who, -2], values: [value('max'), value('min')], hasColumnTotals: false },
    [
      'Row Labels |',
      'Ann |',
      'Max of Sum | 4',
      'Min of Sum | 1',
      'Bob |',
      'Max of Sum | 16',
      'Min of Sum | 2',
      'Cid |',
      'Max of Sum | 8',
      'Min of Sum | 8',
    ],
  ],
])('lays out %s', (_what, settings, rows) => {
  set(settings);
  expect(
    show().map((line) =>
      line.replace(/(\d+)\/(\d+)\/(\d+)/g, (_all, m, d, y) => `${y}-${m.padStart(2, '0')}-${d.padStart(2, '0')}`),
    ),
  ).toEqual(rows.map((line) => line.trimEnd()));
});

// Three times 8.25 hours are 24.75, shown as 24:45, where a clock would start again and show 0:45.
// Three times 8.5 give 25:30. Cells hold parts of a day, hence the division by 24.
it('adds hours up beyond a day, and shows them as labels', () => {
  for (const [row, hours] of [8.5, 8.25, 8.5, 8.25, 8.5, 8.25].entries())
    data._getCell(row + 1, day, (cell) => {
      cell.setNumFormat('h:mm');
      cell.putValue(hours / 24);
    });
  apply(refreshPivots(workbook, [pivot()]));
  set({ rows: [day], values: [value('sum', 'normal', day)], hasColumnTotals: false });
  expect(show()).toEqual(['Row Labels | Sum of Day', '8:15:00 | 24:45', '8:30:00 | 25:30']);
  set({ values: [value('count', 'normal', day)] });
  expect(show()).toEqual(['Row Labels | Count of Day', '8:15:00 | 3', '8:30:00 | 3']);
});

// In doubles 0.1 + 0.2 is 0.30000000000000004, beyond the 15 digits that a cell shows. It must
// fall together with the three plain 0.3, which makes 4 and 2 and no second label 0.3.
it('has one label for numbers that differ behind all digits that cells show', () => {
  for (const [row, rate] of [0.3, 0.1 + 0.2, 0.3, 0.4, 0.1 + 0.3, 0.3].entries())
    data._getCell(row + 1, day, (cell) => {
      cell.setNumFormat('General');
      cell.putValue(rate);
    });
  apply(refreshPivots(workbook, [pivot()]));
  set({ rows: [day], values: [value('count', 'normal', day)], hasColumnTotals: false });
  expect(show()).toEqual(['Row Labels | Count of Day', '0.3 | 4', '0.4 | 2']);
});

it('keeps the hundredths of races, also in its file', () => {
  // Ann has 62.49, 59.87 and 62.49 seconds, so her least is 59.87; Bob's is 62.5. Cutting to whole
  // seconds would put 62.49 and 62.5 under one label, and the second report counts them apart.
  const times = ['Time', 62.49, 62.5, 59.87, 83.45, 62.49, 3600];
  for (const [row, time] of times.entries())
    data._getCell(row, 3, (cell) => {
      cell.setNumFormat('mm:ss.00');
      cell.putValue(typeof time === 'number' ? time / 86400 : time);
    });
  report = workbook.createWorksheet();
  const source = { ref: 'A1:D7', sheet: 'Sheet1' };
  step(() => addPivot(report, new Range(0, 0, 0, 0), sourceOf(data, new Range(0, 0, 3, 6))!, source));
  set({ rows: [who], values: [value('min', 'normal', 3)], hasColumnTotals: false });
  const least = ['Row Labels | Min of Time', 'Ann | 0:00:59.87', 'Bob | 0:01:02.50', 'Cid | 0:01:23.45'];
  expect(show()).toEqual(least);
  const place = report.getIndex();
  workbook = savedAndOpened(workbook);
  // The opened workbook gets a history of its own, which also becomes the global one, so that
  // edits after opening are recorded and undone there.
  history = new SpreadsheetHistory(workbook);
  setHistory(history);
  report = workbook.getWorksheet(place)!;
  set({ rows: [3], values: [value('count', 'normal', 3)] });
  expect(show().slice(1, 4)).toEqual(['00:59.87 | 1', '01:02.49 | 2', '01:02.50 | 1']);
});

it('leaves the copy of a sheet alone when the report there is arranged', () => {
  set({ rows: [who], values: [value()] });
  const before = show();
  const copy = workbook.copyWorksheet(report.getIndex())!;
  set({ rows: [day] });
  expect(show()).not.toEqual(before);
  report = copy;
  expect(show()).toEqual(before);
});

it('names a value by what it does until somebody names it, also where there are two of a kind', () => {
  set({ rows: [who], values: [value('count'), value('count')] });
  const names = (): string[] => settingsOfPivot(report, pivot()).values.map(({ name }) => name);
  expect(names()).toEqual(['Count of Sum', 'Count of Sum2']);
  const change = (place: number, name?: string): void => {
    const { values } = settingsOfPivot(report, pivot());
    // settingsOfPivot hands out the name made for the count, and this passes it on unless one is
    // given. Still Count of Sum2 becomes Max of Sum: a name that was made gives way when the way
    // changes, while Best is taken as it is.
    set({ values: values.with(place, { ...values[place]!, way: 'max', ...(name && { name }) }) });
  };
  change(1);
  expect(names()).toEqual(['Count of Sum', 'Max of Sum']);
  change(0, 'Best');
  expect(names()).toEqual(['Best', 'Max of Sum']);
});

it('keeps the heads of the older layout where that has them', () => {
  // With gridDropZones the tabular form has a line for the value's name above the heads, and a
  // lone value stands under the word Total.
  const change = (table: CT_pivotTableDefinition): void => {
    table.options.gridDropZones = true;
  };
  apply(changePivot(report, pivot(), { change }));
  set({ rows: [who], values: [value()], form: 'tabular' });
  const rows = ['Sum of Sum |', 'Who | Total', 'Ann | 5', 'Bob | 18', 'Cid | 8', 'Grand Total | 31'];
  expect(show()).toEqual(rows);
  // Another program has written it in its language.
  report.getRange2('B4')!._foreach((cell) => cell.setValue('Summe'));
  // The word went into B4, where Total stood, without a step in the history. After saving and
  // opening, the refresh must keep it as the table's word for the total and not write Total again.
  workbook = savedAndOpened(workbook);
  history = new SpreadsheetHistory(workbook);
  setHistory(history);
  report = workbook.aWorksheets[1]!;
  apply(refreshPivots(workbook, [pivot()]));
  expect(show()).toEqual(rows.with(1, 'Who | Summe'));
  set({ values: [value(), value('count')] });
  expect(show().slice(0, 3)).toEqual([' | Values |', 'Who | Sum of Sum | Count of Sum', 'Ann | 5 | 2']);
  set({ columns: [day], values: [value()] });
  expect(show().slice(0, 2)).toEqual([expect.stringMatching(/^Sum of Sum \| Day/), expect.stringMatching(/^Who \| /)]);
});

it('lays out many different values, beside as many of another field, with those before them added up', () => {
  // The record numbered at has item at in the first field and item 29,999 - at in the second, so
  // each item of one meets just one of the other. That makes 30,000 pairs, where crossing the
  // fields would mean 900 million.
  const count = 30_000;
  const listOf = (entry: (at: number) => string): string =>
    Array.from({ length: count }, (_, at) => entry(at)).join('');
  const names = listOf((at) => `<s v="${at}"/>`);
  const named = `<cacheField name="n"><sharedItems>${names}</sharedItems></cacheField>`;
  const bytes = (text: string): Uint8Array => new TextEncoder().encode(text);
  const cache = new CT_PivotCacheDefinition(
    0,
    bytes(
      `<pivotCacheDefinition><cacheFields>${named}${named}<cacheField name="v"/></cacheFields></pivotCacheDefinition>`,
    ),
    bytes(
      `<pivotCacheRecords>${listOf((at) => `<r><x v="${at}"/><x v="${count - 1 - at}"/><n v="1"/></r>`)}</pivotCacheRecords>`,
    ),
  );
  const field = `<pivotField axis="axisRow" showAll="0"><items>${listOf((x) => `<item x="${x}"/>`)}</items></pivotField>`;
  const table = new CT_pivotTableDefinition(
    `<pivotTableDefinition><pivotFields>${field}${field}<pivotField dataField="1"/></pivotFields><rowFields><field x="0"/><field x="1"/></rowFields><dataFields><dataField name="V" fld="2" showDataAs="runTotal" baseField="0"/></dataFields></pivotTableDefinition>`,
  );
  // Each item of the first field has a line and below it one for its partner, and the grand total
  // adds one: 60,001 rows. The running total of the last item adds up 30,000 ones.
  const { rows, cols, valueAt } = layoutPivot(cache, table);
  const last = rows.findLast(({ level, t }) => level === 0 && t === c_oKweItemType.Data)!;
  expect([rows.length, last.x, valueAt(last, cols[0]!)]).toEqual([2 * count + 1, [count - 1], count]);
});

it('compares values along a field', () => {
  const along = (shownAs: PivotValue['shownAs'], baseItem: number): string[] => {
    set({ rows: [who], values: [{ ...value('sum', shownAs), name: 'V', baseField: who, baseItem }] });
    return show().slice(1);
  };
  // Bob's 18 follows Ann's 5, so the running total is 23 and the difference 13. In percent of item
  // 1, which is Bob, Ann has 5 / 18 = 27.78%. The grand total has nothing along the field to be
  // compared with and stays empty.
  expect(along('runTotal', 0)).toEqual(['Ann | 5', 'Bob | 23', 'Cid | 31', 'Grand Total |']);
  expect(along('difference', PivotNeighbour.before)).toEqual(['Ann |', 'Bob | 13', 'Cid | -10', 'Grand Total |']);
  expect(along('percent', 1)).toEqual(['Ann | 27.78%', 'Bob | 100.00%', 'Cid | 44.44%', 'Grand Total |']);
  expect(along('percentOfRunningTotal', 0)).toEqual(['Ann | 16.13%', 'Bob | 74.19%', 'Cid | 100.00%', 'Grand Total |']);
  expect(along('rankDescending', 0)).toEqual(['Ann | 3', 'Bob | 1', 'Cid | 2', 'Grand Total |']);
  workbook = savedAndOpened(workbook);
  history = new SpreadsheetHistory(workbook);
  setHistory(history);
  [data, report] = workbook.aWorksheets as [Worksheet, Worksheet];
  apply(refreshPivots(workbook, [pivot()]));
  expect(show()[1]).toBe('Ann | 3');
  expect(along('normal', 0)).toEqual(['Ann | 5', 'Bob | 18', 'Cid | 8', 'Grand Total | 31']);
});

it('shows shares of the groups that values belong to', () => {
  set({ rows: [day], columns: [who], values: [value()] });
  apply(groupPivotField(report, pivot(), day, { by: ['months', 'years'] }));
  // Grouping by two units adds a field for the years in front, so the first row field is that new
  // one, and Day keeps the months.
  const years = pivot().table.rowFields[0]!;
  const shares = (shownAs: PivotValue['shownAs']): string[] => {
    set({ values: [{ ...value('sum', shownAs), name: 'V', baseField: years, baseItem: 0 }] });
    return [show()[2]!, show()[4]!, show().at(-1)!];
  };
  // In 2016 Ann has 1 + 4 = 5 and all together 7. By the group above, her March is 4 / 5 = 80%,
  // and the year as a whole 7 / 31 = 22.58%. By the column, her 2016 is 5 / 7 = 71.43% of that
  // line. With the years as base, a year is 100% of itself, and the grand total has no year to be
  // part of.
  expect(shares('percentOfParentRow')).toEqual([
    '2016 | 100.00% | 11.11% | 0.00% | 22.58%',
    'Mar | 80.00% | 0.00% |  | 57.14%',
    'Grand Total | 100.00% | 100.00% | 100.00% | 100.00%',
  ]);
  expect(shares('percentOfParentCol')).toEqual([
    '2016 | 71.43% | 28.57% | 0.00% | 100.00%',
    'Mar | 100.00% | 0.00% | 0.00% | 100.00%',
    'Grand Total | 16.13% | 58.06% | 25.81% | 100.00%',
  ]);
  expect(shares('percentOfParent')).toEqual([
    '2016 | 100.00% | 100.00% |  | 100.00%',
    'Mar | 80.00% | 0.00% |  | 57.14%',
    'Grand Total |  |  |  |',
  ]);
});

it('shows days as the source does', () => {
  step(() => data.getRange2('A2:A7')!.setNumFormat('dd/mm/yyyy'));
  // This source has two columns and the first table's has three, so the two share no cache. The
  // new one reads dd/mm/yyyy from the cells, while the cache of the first still has the old
  // format, as the end of the test shows.
  const start = new Range(8, 2, 8, 2);
  const source = sourceOf(data, new Range(0, 0, 1, list.length - 1))!;
  step(() => addPivot(report, start, source, { ref: 'A1:B7', sheet: 'Sheet1' }));
  apply(
    changePivot(report, pivotsOf(report)[1]!, { change: (table, cache) => arrange(table, cache, { rows: [day] }) }),
  );
  const days = (ws: Worksheet): string[] => shownRows(ws, new Range(8, 3, 8, 5), '');
  expect(days(report)).toEqual(['16/01/2016', '17/01/2016', '01/03/2016']);
  expect(days(reopen(workbook).getWorksheet(1)!)).toEqual(days(report));
  expect(itemsOfField(report, pivotsOf(report)[1]!, day)[0]!.caption).toBe('16/01/2016');
  set({ rows: [who], filters: [day], values: [value()] });
  apply(filterPivotField(report, pivot(), day, new Set([1])));
  expect(show()[0]).toBe('Day | 2016-01-17');
});

it('groups dates by month and year, in all forms', () => {
  set({ rows: [day], values: [value()] });
  // 1 and 2 fall in January 2016, 4 in March 2016, 8 and 16 in March 2017. A month is listed only
  // below a year that has records for it, so March comes twice and January once.
  apply(groupPivotField(report, pivot(), day, { by: ['months', 'years'] }));
  const compact = [
    'Row Labels | Sum of Sum',
    '2016 | 7',
    'Jan | 3',
    'Mar | 4',
    '2017 | 24',
    'Mar | 24',
    'Grand Total | 31',
  ];
  expect(show()).toEqual(compact);
  set({ form: 'tabular' });
  expect(show().slice(0, 4)).toEqual(['Years | Day | Sum of Sum', '2016 | Jan | 3', ' | Mar | 4', '2016 Total |  | 7']);
  set({ hasRepeatedLabels: true, hasBlankLines: true });
  expect(show().slice(1, 6)).toEqual([
    '2016 | Jan | 3',
    '2016 | Mar | 4',
    '2016 Total |  | 7',
    ' |  |',
    '2017 | Mar | 24',
  ]);
  expect(savedPart(workbook, 'xl/pivotTables/pivotTable1.xml')).toContain('<x14:pivotField fillDownLabels="1"/>');
  set({ form: 'compact', hasRepeatedLabels: false, hasBlankLines: false });
  expect(show()).toEqual(compact);
  // Row 3 is A4 with 2016. A second call at the same place unfolds it again.
  apply(foldPivotItem(report, pivot(), 3, 0));
  expect(show().slice(1, 4)).toEqual(['2016 | 7', '2017 | 24', 'Mar | 24']);
  apply(foldPivotItem(report, pivot(), 3, 0));
  expect(show()).toEqual(compact);
  // A year that comes later has a place, and so have the months after it is refreshed.
  typeInto(data, 'A7', '43200');
  // 43200 is 2018-04-10. Bob's 16 goes with it, so March 2017 falls from 24 to 8, and the new year
  // needs an April below it.
  apply(refreshPivots(workbook, [pivot()]));
  expect(show().slice(-4)).toEqual(['Mar | 8', '2018 | 16', 'Apr | 16', 'Grand Total | 31']);
  // 42380 is 2016-01-11, and 400 days end at 42779, 2017-02-13. The third group would run on into
  // 2019 but is cut at the last day, 43200.
  apply(groupPivotField(report, pivot(), day, { by: ['days'], interval: 400, start: 42380 }));
  expect(show().slice(1, 4)).toEqual([
    '1/11/2016 - 2/13/2017 | 7',
    '2/14/2017 - 3/20/2018 | 8',
    '3/21/2018 - 4/10/2018 | 16',
  ]);
  // The amounts 1, 2 and 4 lie in 0-4 and 8 in 5-9, while 16 lies beyond the end of 9 and goes
  // into a group behind it.
  apply(groupPivotField(report, pivot(), sum, { by: ['range'], interval: 5, start: 0, end: 9 }));
  set({ rows: [sum], values: [value('count', 'normal', who)] });
  // The row without a number is counted, too.
  expect(show().slice(1)).toEqual(['(blank) | 1', '0-4 | 3', '5-9 | 1', '>10 | 1', 'Grand Total | 6']);
  // The last group has its end, until there is another one behind it.
  apply(groupPivotField(report, pivot(), sum, { by: ['range'], interval: 4, start: 0 }));
  const labels = (): string[] =>
    show()
      .slice(1, -1)
      .map((line) => line.split(' ')[0]!);
  // The last group of four would end at 15, but the largest amount, 16, lies just behind that, and
  // the group takes it in. (blank) has place 0, so 2, 3 and 4 in the filter are 4-7, 8-11 and
  // 12-16.
  expect(labels()).toEqual(['(blank)', '0-3', '4-7', '8-11', '12-16']);
  apply(filterPivotField(report, pivot(), sum, new Set([2, 3, 4])));
  // 17 opens a group behind 12-15, which therefore gets its regular end back and holds the 14. The
  // filter was set before that group came, so it isn't shown.
  typeInto(data, 'C3', '17');
  typeInto(data, 'C7', '14');
  apply(refreshPivots(workbook, [pivot()]));
  expect(labels()).toEqual(['4-7', '8-11', '12-15']);
  // An empty list of units takes the grouping away. Six single days, a line of heads and the grand
  // total make 8.
  apply(groupPivotField(report, pivot(), day, { by: [] }));
  set({ rows: [day] });
  expect(show()).toHaveLength(8);
});

it('refuses a report that is wider than the sheet', () => {
  const wide = workbook.createWorksheet();
  // A sheet has 16,384 columns, and 17,000 items across would need more. As rows they would fit.
  const count = 17_000;
  wide._getCell(0, 0, (cell) => cell.putValue('n'));
  for (let row = 1; row <= count; row++) wide._getCell(row, 0, (cell) => cell.putValue(row));
  const source = sourceOf(wide, new Range(0, 0, 0, count))!;
  step(() => addPivot(wide, new Range(3, 0, 3, 0), source, { ref: `A1:A${count + 1}`, sheet: wide.getName() }));
  const columns = changePivot(wide, pivotsOf(wide)[0]!, {
    change: (table, cache) => arrange(table, cache, { columns: [0] }),
  });
  expect(columns.error).toBe(c_oKweError.ID.SheetIsFull);
});

it('shows some items alone, in an order of its own', () => {
  set({ rows: [who], filters: [day], values: [value()] });
  apply(sortPivotField(report, pivot(), who, 'descending', 0));
  expect(show()).toEqual([
    'Day | (All)',
    'Row Labels | Sum of Sum',
    'Bob | 18',
    'Cid | 8',
    'Ann | 5',
    'Grand Total | 31',
  ]);
  // Two of the five days are Multiple Items; places 0 to 5 cover them all, so nothing is hidden
  // and the filter says (All) again.
  for (const [shown, said] of [
    [[0, 1], '(Multiple Items)'],
    [[0, 1, 2, 3, 4, 5], '(All)'],
  ] as const) {
    apply(filterPivotField(report, pivot(), day, new Set(shown)));
    expect(show()[0]).toBe(`Day | ${said}`);
  }
  apply(limitPivotField(report, pivot(), who, { count: 2, value: 0, isTop: true }));
  expect(show().slice(-3)).toEqual(['Bob | 18', 'Cid | 8', 'Grand Total | 26']);
  // Capitals don't matter, so N takes Ann out. Between b and c lies only Bob, as Cid sorts behind
  // the bare c. Of the sums 5, 8 and 18, two are under 10, and only 8 lies between 6 and 9. The
  // order stays descending.
  for (const [type, first, second, left] of [
    ['captionNotContains', 'N', '', 'Bob Cid'],
    ['captionBetween', 'b', 'c', 'Bob'],
    ['valueLessThan', '10', '', 'Cid Ann'],
    ['valueNotBetween', '6', '9', 'Bob Ann'],
  ] as const) {
    apply(limitPivotField(report, pivot(), who, { type, value: 0, first, second }));
    workbook = savedAndOpened(workbook);
    history = new SpreadsheetHistory(workbook);
    setHistory(history);
    report = workbook.aWorksheets[1]!;
    apply(refreshPivots(workbook, [pivot()]));
    expect(
      show()
        .slice(2, -1)
        .map((line) => line.split(' ')[0])
        .join(' '),
    ).toBe(left);
  }
  apply(limitPivotField(report, pivot(), who, null));
  const wanted = itemsOfField(report, pivot(), who).flatMap(({ caption, place }) => (caption === 'Cid' ? [] : place));
  apply(filterPivotField(report, pivot(), who, new Set(wanted)));
  expect(show().slice(2)).toEqual(['Bob | 18', 'Ann | 5', 'Grand Total | 23']);
  // What is hidden stays so, and comes back with the rest of the file.
  workbook = savedAndOpened(workbook);
  report = workbook.aWorksheets[1]!;
  expect(show().slice(2)).toEqual(['Bob | 18', 'Ann | 5', 'Grand Total | 23']);
});

it('stands in the order of the sums in one column', () => {
  set({ rows: [who], columns: [day], values: [value()] });
  apply(groupPivotField(report, pivot(), day, { by: ['years'] }));
  apply(sortPivotField(report, pivot(), who, 'descending', 0));
  const year = itemsOfField(report, pivot(), day).find(({ caption }) => caption === '2016')!.place;
  // 4294967294 is -2 as an unsigned 32-bit number and stands for the values. $& puts that
  // reference back, and the new one behind it names the year, so the sort looks at the column of
  // 2016 alone.
  const inColumn = `$&<reference field="${day}" count="1" selected="0"><x v="${year}"/></reference>`;
  const change = (table: CT_pivotTableDefinition): void => {
    const text = table.toXml().replace(/<reference field="4294967294".*?<\/reference>/, inColumn);
    const { fields } = new CT_pivotTableDefinition(text);
    table.fields[who] = fields[who]!;
  };
  apply(changePivot(report, pivot(), { change }));
  // By their totals Bob would lead with 18. In 2016 Ann has 5, Bob 2 and Cid nothing.
  expect(show().slice(2, -1)).toEqual(['Ann | 5 |  | 5', 'Bob | 2 | 16 | 18', 'Cid |  | 8 | 8']);
});

it('has months in the order of the calendar, and other texts behind them', () => {
  const months = ['feb', 'Apr', 'Total', 'Jan', 'Mar', 'Dec'];
  // Each of the six records gets a name of its own in B2 to B7. Total is no month and goes behind
  // them, and feb counts as one in spite of its small letter.
  for (const [at, name] of months.entries()) typeInto(data, `B${at + 2}`, name);
  set({ rows: [who], values: [value()] });
  apply(refreshPivots(workbook, [pivot()]));
  const labels = (): string =>
    show()
      .slice(1, -1)
      .map((line) => line.split(' ')[0])
      .join(' ');
  expect(labels()).toBe('Jan feb Mar Apr Dec Total');
  apply(sortPivotField(report, pivot(), who, 'descending', null));
  expect(labels()).toBe('Total Dec Apr Mar feb Jan');
});

it('lets orders and rules follow the values that they are about', () => {
  set({ rows: [who], values: [value(), { ...value('count'), name: 'N' }, value('max')] });
  // Both order and rule point at the value with place 2, the maximum. Once the first value goes,
  // that one has place 1, and the two must point there: Bob with 16 and Cid with 8 stay.
  apply(sortPivotField(report, pivot(), who, 'descending', 2));
  apply(limitPivotField(report, pivot(), who, { count: 2, value: 2, isTop: true }));
  const [, ...left] = settingsOfPivot(report, pivot()).values;
  set({ values: left });
  expect(show()).toEqual(['Row Labels | N | Max of Sum', 'Bob | 2 | 16', 'Cid | 1 | 8', 'Grand Total | 3 | 16']);
  // Now the maximum itself goes, and with it the order and the rule about it: Ann is back, and the
  // names stand in plain order.
  set({ values: [left[0]!] });
  expect(show().slice(1)).toEqual(['Ann | 2', 'Bob | 2', 'Cid | 1', 'Grand Total | 5']);
});

it('keeps what is chosen when a field moves from above the report into it, and back', () => {
  set({ rows: [day], filters: [who], values: [value()] });
  // Place 1 is Bob. The choice is made while Who is a filter above the report and must still hold
  // when it gives the rows.
  apply(filterPivotField(report, pivot(), who, new Set([1])));
  set({ rows: [who], filters: [] });
  expect(show()).toEqual(['Row Labels | Sum of Sum', 'Bob | 18', 'Grand Total | 18']);
  set({ rows: [], filters: [who] });
  expect(pivot().table.fields[who]).toMatchObject({ axis: 'axisPage', multipleItemSelectionAllowed: true });
});

it('changes on a protected sheet only where people may change pivot tables', async () => {
  set({ rows: [who], values: [value()] });
  const record = await recordOf('');
  for (const [allowed, answer] of [
    [[], c_oKweError.ID.ProtectedSheet],
    [['pivotTables'], c_oKweError.ID.No],
  ] as const) {
    step(() => protectSheet(report, record, new Set(allowed)));
    // Here set writes in spite of the protection; whether people may do it is the answer of
    // checkEdit, which gets the last step of the history.
    set({ rows: [day] });
    expect(checkEdit(workbook, history.LastItems)).toBe(answer);
    // Protecting and arranging were one step each, so two are taken back, and the next round
    // starts without protection.
    history.Undo();
    history.Undo();
  }
});

it('leaves it to places which cells people may fill in on a protected sheet, whatever a report shows there', async () => {
  set({ rows: [who], values: [value()] });
  const { c1, r1 } = pivot().table.range!;
  const open = (): number[] =>
    Array.from({ length: 9 }, (_, row) => row).filter((row) => isCellOpen(report, r1 + row, c1));
  // By names the report has 5 rows, and row 6 lies below it; by days it has 7, and row 6 is its
  // grand total. The same two places must stay open either way.
  for (const row of [1, 6]) report.getRange3(r1 + row, c1, r1 + row, c1).setLocked(false);
  const record = await recordOf('');
  step(() => protectSheet(report, record, new Set(['pivotTables'])));
  for (const rows of [[day], [who]]) {
    set({ rows });
    expect([open(), checkEdit(workbook, history.LastItems)]).toEqual([[1, 6], c_oKweError.ID.No]);
  }
});

it('tells which formulas read other cells of a report that has grown', () => {
  set({ rows: [who], values: [value()] });
  expect(show()).toHaveLength(5);
  // At first B4 to B6 are Ann, Bob and Cid, and B7 is the grand total. A fourth name pushes the
  // total to B8: the formula with B7 then reads Dan, and the sum of B4:B6 misses him. The whole
  // column, the corner A3 and GETPIVOTDATA are as right as before.
  const formulas = ['=B4*2', '=B7*0.2', '=SUM(B4:B6)', '=SUM(B:B)', '=A3', '=GETPIVOTDATA("Sum",A3)'];
  for (const [at, formula] of formulas.entries()) typeInto(report, `E${at + 1}`, formula);
  const moved = (): string[] => {
    const refreshing = refreshPivots(workbook, [pivot()]);
    // noteReaders gets the changes before they are applied, and the function that it returns is
    // asked afterwards, so that the cells before and after can be compared.
    const find = noteReaders(refreshing.changes);
    apply(refreshing);
    return find().map(({ range }) => range.getName());
  };
  typeInto(data, 'C2', '5');
  expect(moved()).toEqual([]);
  typeInto(data, 'B6', 'Dan');
  expect(moved().sort()).toEqual(['E2', 'E3']);
});

it('refreshes as one step, and keeps formats with what they are for', () => {
  set({ rows: [who], values: [value()] });
  // B5 is Bob's sum. The format for B4 to B7 covers every cell of the value, grand total included,
  // and is saved with the value itself as its numFmtId.
  step(() => report.getRange2('B5')!.setBold(true));
  step(() => report.getRange2('B4:B7')!.setNumFormat('0.0 "h"'));
  expect(savedPart(workbook, 'xl/pivotTables/pivotTable1.xml')).toMatch(/fld="2"[^>]*numFmtId="165"/);
  const before = show();
  // Abe takes over Ann's first amount, 1, and leaves her 4. The new head in C1 means that the
  // source has no column Sum any more, which the refresh reports as lost.
  typeInto(data, 'B2', 'Abe');
  typeInto(data, 'C1', 'Total');
  const refreshing = refreshPivots(workbook, [pivot()]);
  expect(refreshing.lost).toEqual(['Sum']);
  apply(refreshing);
  // The column has another name: its values are no part of the report any more.
  expect(show()).toEqual(['Row Labels', 'Abe', 'Ann', 'Bob', 'Cid', 'Grand Total']);
  // The first Undo takes back the refresh with all that it did, the second the new head. Abe stays
  // typed, so the next refresh has the column Sum again and one more person.
  history.Undo();
  expect(show()).toEqual(before);
  history.Undo();
  apply(refreshPivots(workbook, [pivot()]));
  expect(show()).toEqual([
    'Row Labels | Sum of Sum',
    'Abe | 1.0 h',
    'Ann | 4.0 h',
    'Bob | 18.0 h',
    'Cid | 8.0 h',
    'Grand Total | 31.0 h',
  ]);
  const isBold = (name: string): boolean => report.getRange2(name)!.ofFirstCell((cell) => cell.xfs?.font?.b === true);
  expect(['B5', 'B6', 'B7'].map(isBold)).toEqual([false, true, false]);
});

it('takes amounts that cancel each other out for nothing', () => {
  set({ rows: [who], values: [value()] });
  // Rows go in before the last record, inside the source, so its range grows with them. 0.1 + 0.2
  // - 0.3 leaves about 5.6e-17 in doubles, which has to come out as 0.
  step(() => void data.insertRowsBefore(6, 3));
  for (const [at, amount] of ['0.1', '0.2', '-0.3'].entries()) {
    typeInto(data, `B${7 + at}`, 'Dee');
    typeInto(data, `C${7 + at}`, amount);
  }
  apply(refreshPivots(workbook, [pivot()]));
  expect(show().slice(-2)).toEqual(['Dee | 0', 'Grand Total | 31']);
});

it('gives all values of a field the number format that it gets', () => {
  set({ rows: [who], values: [value()] });
  step(() => report.getRange2('B4')!.setBold(true));
  const [own] = settingsOfPivot(report, pivot()).values;
  set({ values: [{ ...own!, format: '0.000' }] });
  expect(show()[1]).toBe('Ann | 5.000');
  workbook = savedAndOpened(workbook);
  report = workbook.aWorksheets[1]!;
  expect(settingsOfPivot(report, pivot()).values[0]!.format).toBe('0.000');
  expect(report.getRange2('B4')!.ofFirstCell((cell) => cell.xfs?.font?.b)).toBe(true);
});

it('gives items that come back the look that they had', () => {
  set({ rows: [who], columns: [day], values: [value()] });
  apply(groupPivotField(report, pivot(), day, { by: ['years'] }));
  const isBold = (): string => {
    const { r1, c1, r2, c2 } = pivot().table.range!;
    const found: string[] = [];
    report.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell) => {
      if (cell.xfs?.font?.b) found.push(cell.getName());
    });
    return found.join(' ');
  };
  // Years stand across: B is 2016, C 2017 and D the grand total. So A6:B6 are Bob's label and his
  // sum of 2016, C5:C8 the whole of 2017 down to its total, and A8 the label Grand Total.
  step(() => report.getRange2('A6:B6')!.setBold(true));
  step(() => report.getRange2('C5:C8')!.setBold(true));
  step(() => report.getRange2('A8')!.setItalic(true));
  step(() => report.getRange2('B6')!.setNumFormat('0.00'));
  const bold = 'C5 A6 B6 C6 C7 C8';
  expect(isBold()).toBe(bold);
  expect(savedPart(workbook, 'xl/pivotTables/pivotTable1.xml')).toContain(
    '<pivotArea dataOnly="0" labelOnly="1" grandRow="1" outline="0" fieldPosition="0"/>',
  );
  workbook = savedAndOpened(workbook);
  history = new SpreadsheetHistory(workbook);
  setHistory(history);
  [data, report] = workbook.aWorksheets as [Worksheet, Worksheet];
  const places = itemsOfField(report, pivot(), who).map(({ place }) => place);
  apply(filterPivotField(report, pivot(), who, new Set([places[0]!])));
  // With Ann alone the report has two lines, her own and the grand total in row 6, and of the bold
  // cells only the column of 2017 is left.
  expect(isBold()).toBe('C5 C6');
  apply(filterPivotField(report, pivot(), who, new Set(places)));
  expect(isBold()).toBe(bold);
  expect(show()[3]).toContain('2.00');
  // Those that are new look like the others of their kind.
  typeInto(data, 'B2', 'Abe');
  apply(refreshPivots(workbook, [pivot()]));
  // Abe goes in at row 5 and moves the rest down by one. His cell in the column of 2017, C5, is
  // bold like the others there, while his label isn't.
  expect(isBold()).toBe('C5 C6 A7 B7 C7 C8 C9');
});

it('goes with its cells, and is no more without them', () => {
  set({ rows: [who], values: [value()] });
  // A3:B7 is the whole report, A3:B4 a part. checkContents has nothing against the whole but
  // refuses the part, and a shift that takes only row 5 of the report along is refused, too.
  const [cells, part] = [new Range(0, 2, 1, 6), new Range(0, 2, 1, 3)];
  expect(report.checkContents([part])).toBeGreaterThan(0);
  expect(report.checkContents([part], true)).toBeGreaterThan(0);
  expect(report.checkContents([cells], true)).toBe(0);
  expect(report.checkShift(new Range(0, 4, 16383, 4), false, true)).toBeGreaterThan(0);
  step(() => void report._moveRange(cells, new Range(3, 5, 4, 9), false, data));
  // The report now lies on the sheet with its source, and this sheet changes its name. The source
  // has to follow, or the refresh would skip the table.
  step(() => data.setName('Sales'));
  const moved = pivotsOf(data)[0]!;
  expect([pivotsOf(report).length, moved.table.location.ref]).toEqual([0, 'D6:E10']);
  expect(refreshPivots(workbook, [moved]).skipped).toBe(0);
  // Clearing D6:E10 takes the only table of the cache, so the cache has to leave the saved
  // workbook as well. One Undo brings the table back.
  step(() => data.getRange3(5, 3, 9, 4).cleanAll());
  expect(savedPart(workbook, 'xl/workbook.xml')).not.toContain('pivotCache');
  history.Undo();
  expect(pivotsOf(data)).toHaveLength(1);
});

it('leaves formulas its cells when it goes, also empty ones', () => {
  set({ rows: [who], columns: [day], values: [value()] });
  // SEQUENCE(2) needs D2 and D3. D3 belongs to the report, though it shows nothing there, so the
  // formula can't spill. Deleting the table has to free the cell and make the formula calculate
  // anew.
  typeInto(report, 'D2', '=SEQUENCE(2)');
  const shown = (): string => report.getRange2('D2')!.getValue();
  expect(shown()).toBe('#SPILL!');
  step(() => report._deletePivotTable(pivot()));
  expect(shown()).toBe('1');
});

it('goes elsewhere as a whole, and over no part of a table', () => {
  set({ rows: [who], values: [value()] });
  const [from] = pivot().ranges as [Range];
  const down = (range: Range, rows: number): Range => new Range(range.c1, range.r1 + rows, range.c2, range.r2 + rows);
  const head = new Range(from.c1, from.r1, from.c2, from.r1);
  // The table's heads stand at row index 16, ten below the report. The last check lays the
  // report's first row on index 17, into the middle of that table, hence PivotOverlap.
  const far = from.r2 + 10;
  step(() => addTable(report, new Range(from.c1, far, from.c2, far + 2), true, ''));
  const { No, LockedCellPivot, PivotOverlap } = c_oKweError.ID;
  expect([
    report.checkMovePivotTable(from, down(from, 1), false),
    report.checkMovePivotTable(from, down(from, 1), true),
    report.checkMovePivotTable(head, down(head, 30), false),
    report.checkMovePivotTable(from, down(from, far + 1 - from.r1), false),
  ]).toEqual([No, LockedCellPivot, LockedCellPivot, PivotOverlap]);
});

it('is pasted as a pivot table beside its copy', () => {
  set({ rows: [who], values: [value()] });
  // The block is A1:D10 and goes five columns to the right, so A3 comes out at F3. The copy needs
  // a name of its own, which is the old one with a number behind it.
  const block = copyBlock(report, new Range(0, 0, 3, 9));
  step(() => pasteBlock(block, report, new Range(5, 0, 8, 9), pastedParts.everything));
  expect(pivotsOf(report).map(({ table }) => [table.name, table.location.ref])).toEqual([
    ['PivotTable1', 'A3:B7'],
    ['PivotTable1 2', 'F3:G7'],
  ]);
  typeInto(data, 'C2', '100');
  apply(refreshPivots(workbook, [pivotsOf(report)[1]!]));
  expect(report.getRange2('G4')!.ofFirstCell((cell) => cell.getValue())).toBe('104');
});

it('is found by its chart when its sheet has another name', () => {
  set({ rows: [who], values: [value()] });
  const chart = createChart(c_oKweChartTypeSettings.barNormal, seriesOfPivot(report, pivot()), true)!;
  const source = new CPivotSource();
  source.setName(`[Book.xlsx]${report.getName()}!PivotTable1`);
  chart.setPivotSource(source);
  // The chart knows its table by sheet and table name, so the new name has to reach that text. In
  // a formula the sheet's name is quoted with its apostrophe doubled, whereas the chart's own text
  // has it once.
  report.setName("Ann's");
  setChartSeries(chart, seriesOfPivot(report, pivot()));
  typeInto(data, 'C2', '100');
  apply(refreshPivots(workbook, [pivot()]));
  expect(refreshChart(chart, report)).toBe(true);
  expect([source.name, chart.getAllSeries()[0]!.getValLit()!.getValues().join()]).toEqual([
    "[Book.xlsx]Ann's!PivotTable1",
    '104,18,8',
  ]);
  // A second field above the report moves it, and nothing else.
  set({ filters: [day, sum] });
  expect(refreshChart(chart, report)).toBe(true);
  expect(chart.getAllSeries()[0]!.getNumbers()!.numRef!.f).toBe("'Ann''s'!$B$7:$B$10");
  // Without labels, nothing of them is left.
  set({ rows: [] });
  expect(refreshChart(chart, report)).toBe(true);
  expect(chart.getAllSeries()[0]!.getCategories()).toBeNull();
});

it('leaves the series of its chart in the order that people have given them, and finds them unchanged then', () => {
  set({ rows: [day], columns: [who], values: [value()] });
  const chart = createChart(c_oKweChartTypeSettings.barNormal, seriesOfPivot(report, pivot()), true)!;
  const source = new CPivotSource();
  source.setName('PivotTable1');
  chart.setPivotSource(source);
  for (const [at, one] of chart.getAllSeries().entries()) one.setOrder([1, 2, 0][at]!);
  typeInto(data, 'C2', '100');
  apply(refreshPivots(workbook, [pivot()]));
  // The first refresh brings in the 100 and answers true. The second has nothing new, and must not
  // take the order given by people for a change.
  expect([refreshChart(chart, report), refreshChart(chart, report)]).toEqual([true, false]);
  expect(seriesInOrder(chart).map((one) => one.getSeriesName())).toEqual(['Cid', 'Ann', 'Bob']);
});

it('is made from the name that it was, though a copied sheet has one that is called so', () => {
  const sales = new kwe_CDefName('sales', 'Sheet1!$A$1:$C$7');
  step(() => editDefinesNames(workbook, null, sales));
  // The copy goes to place 0, so it is the first sheet now, and it has a sales of its own that
  // holds for that sheet alone. Its first amount becomes 100, which makes 130, against 31 in the
  // sheet that it was copied from.
  step(() => void workbook.copyWorksheet(0, 0));
  typeInto(workbook.getWorksheet(0)!, 'C2', '100');
  set({ values: [value()] });
  const total = (source: SourceName): string => {
    apply(refreshPivots(workbook, [pivot()], source));
    return show().at(-1)!;
  };
  const own = { name: 'sales', sheet: 'Sheet1 (1)' };
  expect([total({ name: 'sales' }), total(own)]).toEqual(['31', '130']);
  step(() => editDefinesNames(workbook, sales, new kwe_CDefName('income', sales.Ref)));
  expect(total(own)).toBe('130');
  step(() => editDefinesNames(workbook, new kwe_CDefName('sales', '', 0), new kwe_CDefName('other', own.sheet, 0)));
  expect(cachesOf(workbook)[0]!.source).toMatchObject({ name: 'other', sheet: own.sheet });
});

it.each(['compact', 'outline', 'tabular'] as const)(
  'names the points of its chart by all fields, in %s form',
  (form) => {
    set({ rows: [day], values: [value()] });
    const names = (): unknown => seriesOfPivot(report, pivot())[0]!.Cat!.NumCache.map((cell) => cell!.val);
    expect(names()).toEqual(['2016-01-16', '2016-01-17', '2016-03-01', '2017-03-06', '2017-03-07']);
    // Day now holds months, and the years have a field of their own. A point is named by both,
    // 2016 Jan, and not by the label of its line alone, which in compact form is just Jan.
    apply(groupPivotField(report, pivot(), day, { by: ['months', 'years'] }));
    set({ form });
    expect(names()).toEqual(['2016 Jan', '2016 Mar', '2017 Mar']);
  },
);

it('takes the text typed over a label as its caption', () => {
  set({ rows: [who], values: [value()] });
  expect(typeOverLabel(report, 3, 1, '7')).toBeNull();
  for (const [row, text] of [
    [2, 'Person'],
    [3, 'Anna'],
    [6, 'All'],
  ] as const)
    apply(typeOverLabel(report, row, 0, text)!);
  // The three texts went to the head of the rows, to Ann's item and to the grand total. The
  // refresh reads the source, where she is still Ann, and must leave them.
  apply(refreshPivots(workbook, [pivot()]));
  expect(show()).toEqual(['Person | Sum of Sum', 'Anna | 5', 'Bob | 18', 'Cid | 8', 'All | 31']);
});

it('shows items in the order that people give them', () => {
  set({ rows: [who], columns: [day], values: [value()] });
  apply(groupPivotField(report, pivot(), day, { by: ['years'] }));
  apply(sortPivotField(report, pivot(), who, 'descending', 0));
  const names = (): string =>
    show()
      .slice(2, -1)
      .join()
      .replace(/[^A-Z]/g, '');
  expect(names()).toBe('BCA');
  // The label of another item brings that one.
  apply(typeOverLabel(report, 4, 0, 'ann')!);
  // Row 4 was Bob's. Typing ann there renames nobody; it brings Ann to that line, and the others
  // move down.
  expect(names()).toBe('ABC');
  const label = labelAt(pivot().table, 4, 0)!;
  apply(
    movePivotItems(report, pivot(), { field: label.field, places: [label.place] }, siblingsAt(pivot(), 4, 0)[2]!, true),
  );
  expect(names()).toBe('BCA');
  typeInto(data, 'B4', 'Abe');
  apply(refreshPivots(workbook, [pivot()]));
  workbook = savedAndOpened(workbook);
  report = workbook.aWorksheets[1]!;
  // Abe has taken over a record of Ann's and comes new into an order made by hand, so he stands
  // last.
  expect([names(), show()[1]]).toEqual(['BCAA', 'Row Labels | 2016 | 2017 | Grand Total']);
  history = new SpreadsheetHistory(workbook);
  setHistory(history);
  set({ columns: [], values: [value(), value('count')] });
  apply(movePivotItems(report, pivot(), { field: -2, places: [1] }, 0, false));
  expect(show().at(-1)).toBe('Grand Total | 5 | 31');
});

it('puts items together by hand, and takes them apart', () => {
  set({ rows: [who], values: [value()] });
  const before = show();
  const placesOf = (field: number, ...captions: string[]): number[] =>
    itemsOfField(report, pivot(), field).flatMap(({ caption, place }) => (captions.includes(caption) ? place : []));
  const group = (field: number, isTogether: boolean, ...captions: string[]): void =>
    apply(groupPivotItems(report, pivot(), { field, places: placesOf(field, ...captions) }, isTogether));
  // Grouping adds a field in front of Who. Ann belongs to no group, so in that field she stands
  // for herself and has a line on both levels.
  group(who, true, 'Bob', 'Cid');
  const grouped = ['Ann | 5', 'Ann | 5', 'Group1 | 26', 'Bob | 18', 'Cid | 8', 'Grand Total | 31'];
  expect(show().slice(1)).toEqual(grouped);
  const [groups] = pivot().table.rowFields;
  group(groups!, true, 'Ann', 'Group1');
  expect(show().slice(1, 4)).toEqual(['Group2 | 31', 'Ann | 5', 'Ann | 5']);
  // Somebody new belongs to no group.
  typeInto(data, 'B7', 'Dan');
  apply(refreshPivots(workbook, [pivot()]));
  expect(show().slice(-4, -1)).toEqual(['Dan | 16', 'Dan | 16', 'Dan | 16']);
  workbook = savedAndOpened(workbook);
  history = new SpreadsheetHistory(workbook);
  setHistory(history);
  [data, report] = workbook.aWorksheets as [Worksheet, Worksheet];
  // With Bob back in B7 the sums are the old ones, so taking the groups apart, the outer one
  // first, has to lead back through the same lines as before.
  typeInto(data, 'B7', 'Bob');
  apply(refreshPivots(workbook, [pivot()]));
  group(pivot().table.rowFields[0]!, false, 'Group2');
  expect(show().slice(1)).toEqual(grouped);
  group(pivot().table.rowFields[0]!, false, 'Group1');
  expect(show()).toEqual(before);
});

it('tells formulas what it shows', () => {
  set({ rows: [who], columns: [day], values: [value(), value('count')] });
  apply(groupPivotField(report, pivot(), day, { by: ['years'] }));
  const formulas = [
    ['"Sum of Sum"', '31'],
    ['"Count of Sum"', '5'],
    ['"Sum of Sum",Sheet2!$A$3,"Who","bob"', '18'],
    ['"Sum of Sum",Sheet2!$A$3,"Who","Bob","Day",2017', '16'],
    ['"Sum of Sum",Sheet2!$A$3,"Who","Zoe"', '#REF!'],
    ['"Else"', '#REF!'],
  ] as const;
  const results = (): string[] => formulas.map((_, at) => data.getCell3(at, 9).ofFirstCell((cell) => cell.getValue()));
  for (const [at, [text]] of formulas.entries())
    typeInto(data, `J${at + 1}`, `=GETPIVOTDATA(${text.includes('!') ? text : `${text},Sheet2!$A$3`})`);
  // The small letters of bob don't matter, 16 is what Bob has in 2017, and a person or value that
  // the report doesn't show gives #REF!.
  expect(results()).toEqual(formulas.map(([, result]) => result));
  typeInto(data, 'C3', '3');
  apply(refreshPivots(workbook, [pivot()]));
  expect(results().slice(0, 3)).toEqual(['32', '5', '19']);
  set({ form: 'tabular' });
  // One more in C3 gives 32 and 19 and leaves the count at 5. Another form moves cells, but the
  // answers have to stay.
  expect(results().slice(0, 3)).toEqual(['32', '5', '19']);
  apply(groupPivotField(report, pivot(), day, { by: ['months', 'quarters', 'years'] }));
  typeInto(data, 'J1', '=GETPIVOTDATA("Sum of Sum",Sheet2!$A$3,"Day",3,"Quarters",1,"Years",2017)');
  // With three units Day keeps the months, so 3 is March; 8 + 16 = 24 lie in the first quarter of
  // 2017.
  expect(results()[0]).toBe('24');
});

it.each<[place: string, settings: Partial<PivotSettings>, field: number]>([
  ['columns', { rows: [], columns: [-2, who] }, who],
  ['rows', { rows: [-2, day], columns: [] }, day],
])('has a button to filter by the %s where the values stand before their fields', (_place, settings, field) => {
  set({ ...settings, values: [value('max'), value('min')] });
  // The values are a field of the layout as well, but they have no items to filter, so a button
  // comes only for the field behind them.
  expect(fieldButtonsOf(report).map((button) => button.field)).toEqual([field]);
});

it('folds columns, with several values below them', () => {
  set({ rows: [who], columns: [day], values: [value(), value('count')] });
  apply(groupPivotField(report, pivot(), day, { by: ['months', 'years'] }));
  const before = show();
  // Row 3, column 1 is B4 with 2016. Folded, it keeps its two totals in B and C, while 2017 shows
  // March in D and E and its own totals in F and G.
  apply(foldPivotItem(report, pivot(), 3, 1));
  expect(show()[1]).toMatch(/^ \| 2016 Sum of Sum \| 2016 Count of Sum \| 2017 \| {2}\| 2017 Sum of Sum \|/);
  expect(show()[5]).toBe('Bob | 2 | 1 | 16 | 1 | 16 | 1 | 18 | 2');
  typeInto(data, 'J1', '=GETPIVOTDATA("Count of Sum",Sheet2!$A$3,"Years",2016)');
  expect(data.getCell3(0, 9).ofFirstCell((cell) => cell.getValue())).toBe('3');
  const series = seriesOfPivot(report, pivot()).map(({ TxCache }) => TxCache!.NumCache![0]!.val);
  expect(series).toEqual(['2016 Sum of Sum', '2016 Count of Sum', '2017 Mar Sum of Sum', '2017 Mar Count of Sum']);
  const folds = foldablesIn(pivot().table, report.getRange2('A1:Z20')!.bbox);
  expect(folds.map(({ row, col, isFolded }) => [row, col, isFolded])).toEqual([
    [3, 1, true],
    [3, 3, false],
  ]);
  apply(foldPivotItem(report, pivot(), 3, 1));
  expect(show()).toEqual(before);
});

// Files of others

const fields =
  '<pivotFields count="2"><pivotField axis="axisRow" showAll="0"><items count="2"><item x="0"/><item t="default"/></items></pivotField><pivotField dataField="1" showAll="0"/></pivotFields><rowFields count="1"><field x="0"/></rowFields><rowItems count="2"><i><x/></i><i t="grand"><x/></i></rowItems><colItems count="1"><i/></colItems><dataFields count="1"><dataField name="N" fld="1" numFmtId="170"/></dataFields>';
/**
 * Field a lists its item, so a record points at it by its place, 0 for the text x. Field b lists
 * none, and its records hold the numbers themselves.
 */
const shared =
  '<cacheField name="a" numFmtId="0"><sharedItems count="1"><s v="x"/></sharedItems></cacheField><cacheField name="b" numFmtId="0"><sharedItems/></cacheField>';
const cell = (name: string, text: string): string => `<c r="${name}" t="str"><v>${text}</v></c>`;
const rows = `<row r="1">${cell('A1', 'a')}${cell('B1', 'b')}</row><row r="2">${cell('A2', 'x')}<c r="B2"><v>3</v></c></row>`;

/** A workbook with a report of two rows, whose cells aren't written, or are. */
const openReport = (cacheStart: string, records: string, others = '', content = fields): Workbook =>
  openXlsx({
    sheet: `<sheetData>${rows}${others}</sheetData>`,
    sheetLinks: [['p', 'pivotTable', '../pivotTables/p.xml']],
    styles: '<numFmts count="1"><numFmt numFmtId="170" formatCode="0.000"/></numFmts>',
    workbook: '<pivotCaches><pivotCache cacheId="7" r:id="c"/></pivotCaches>',
    workbookLinks: [['c', 'pivotCacheDefinition', 'pivotCache/c.xml']],
    parts: {
      'xl/pivotTables/p.xml': `<pivotTableDefinition name="P" cacheId="7" odd="1"><location ref="D1:E3" firstHeaderRow="1" firstDataRow="1" firstDataCol="1"/>${content}<more/></pivotTableDefinition>`,
      'xl/pivotCache/c.xml': `<pivotCacheDefinition${cacheStart} refreshedBy="Ann"><cacheSource type="worksheet"><worksheetSource ref="A1:B2" sheet="Data"/></cacheSource><cacheFields count="2">${shared}</cacheFields></pivotCacheDefinition>`,
      ...(records && { 'xl/pivotCache/r.xml': `<pivotCacheRecords>${records}</pivotCacheRecords>` }),
    },
    links: {
      'xl/pivotTables/p.xml': [['x', 'pivotCacheDefinition', '../pivotCache/c.xml']],
      ...(records && { 'xl/pivotCache/c.xml': [['r9', 'pivotCacheRecords', 'r.xml']] }),
    },
  });
const shownIn = (ws: Worksheet): string =>
  ['D1', 'E1', 'D2', 'E2', 'D3', 'E3']
    .map((name) => ws.getRange2(name)!.ofFirstCell((one) => one.getValue()))
    .join('|');

it('works fields out from the sums of others, which they follow', () => {
  const add = (formulas: Readonly<Record<string, string>>): void => {
    const fields = Object.entries(formulas).map(
      ([name, formula]) => `<cacheField name="${name}" numFmtId="0" formula="${formula}" databaseField="0"/>`,
    );
    const renew = (old: CT_PivotCacheDefinition) => {
      // The new fields go in front of the closing tag, which $& puts back, so they get the places
      // 3, 4 and 5, and the old ones keep theirs.
      const text = new TextDecoder().decode(old.definition).replace('</cacheFields>', `${fields.join('')}$&`);
      const cache = new CT_PivotCacheDefinition(old.id, new TextEncoder().encode(text), old.records);
      return { cache, fields: old.fields.map((_, place) => place) };
    };
    apply(changePivot(report, pivot(), { renew }));
  };
  add({ 'Ten times': "IF(sum&gt;8, 'Sum' *10, 0)", Rate: "ROUND('Ten times' /(Sum -5), 1)", Odd: 'Nobody*2' });
  const [times, rate, odd] = [3, 4, 5];
  expect(settingsOfPivot(report, pivot()).fields[times]).toMatchObject({ name: 'Ten times', isCalculated: true });
  // Rate gives no rows, and the average isn't taken for Ten times: the report has names alone in
  // its rows, and the value is called Sum of Ten times.
  set({ rows: [who, rate], values: [value('average', 'normal', times), value('sum', 'normal', rate)] });
  // Formulas work on the sums of a line and not on records: Bob's 18 is over 8 and gives 180, then
  // 180 / 13 = 13.8. Cid's 8 isn't over 8. Ann has 0 / 0, an error. The grand total is 31 * 10 =
  // 310 and not the 180 of the lines above, and 310 / 26 gives 11.9.
  expect(show()).toEqual([
    'Row Labels | Sum of Ten times | Sum of Rate',
    'Ann | 0 | #DIV/0!',
    'Bob | 180 | 13.8',
    'Cid | 0 | 0',
    'Grand Total | 310 | 11.9',
  ]);
  typeInto(data, 'C2', '6');
  apply(refreshPivots(workbook, [pivot()]));
  expect(show()[1]).toBe('Ann | 100 | 20');
  // What it is worked out from leaves the source, and the field the report.
  typeInto(data, 'C1', 'Amount');
  apply(refreshPivots(workbook, [pivot()]));
  expect(settingsOfPivot(report, pivot()).values).toEqual([]);
  history.Undo();
  set({ values: [value(), value('sum', 'normal', odd)] });
  expect(settingsOfPivot(report, pivot()).values).toMatchObject([{ field: sum }]);
});

it('works items out from others of their field, also from hidden ones, and adds them to totals', () => {
  const add = (formulas: Readonly<Record<string, string>>): void => {
    const items = Object.keys(formulas).map((name) => `<s v="${name}" f="1"/>`);
    const references = (item: number): string =>
      `<pivotArea cacheIndex="1"><references count="1"><reference field="${who}" count="1"><x v="${item}"/></reference></references></pivotArea>`;
    // Ann, Bob and Cid have the places 0 to 2, so the items with formulas start at 3. The
    // pivotArea of a formula tells which place it works out.
    const calculated = Object.values(formulas).map(
      (formula, at) => `<calculatedItem formula="${formula}">${references(3 + at)}</calculatedItem>`,
    );
    const renew = (old: CT_PivotCacheDefinition) => {
      const text = new TextDecoder()
        .decode(old.definition)
        .replace(/(<s v="Cid"\/>)(<\/sharedItems>)/, `$1${items.join('')}$2`)
        .replace('</cacheFields>', `$&<calculatedItems>${calculated.join('')}</calculatedItems>`);
      const cache = new CT_PivotCacheDefinition(old.id, new TextEncoder().encode(text), old.records);
      return { cache, fields: old.fields.map((_, place) => place) };
    };
    apply(changePivot(report, pivot(), { renew }));
  };
  set({ rows: [who], values: [value()] });
  add({ 'A and B': "Ann+Who['Bob']", Half: 'Who[-1]/2' });
  apply(refreshPivots(workbook, [pivot()]));
  set({ rows: [who], columns: [], values: [value(), value('count')] });
  // A and B is 5 + 18 = 23. Who[-1] is the item before, so Half is 11.5, and the counts go the
  // same way, 4 and 2. The grand total adds all five lines: 65.5 and 11.
  expect(show()).toEqual([
    'Row Labels | Sum of Sum | Count of Sum',
    ...['Ann | 5 | 2', 'Bob | 18 | 2', 'Cid | 8 | 1', 'A and B | 23 | 4', 'Half | 11.5 | 2', 'Grand Total | 65.5 | 11'],
  ]);
  // Places 2 and 3 are Cid and A and B. Ann and Bob are hidden but still work for the formula: 3 +
  // 4 + 18 = 25, and 33 with Cid's 8.
  apply(filterPivotField(report, pivot(), who, new Set([2, 3])));
  typeInto(data, 'C2', '3');
  apply(refreshPivots(workbook, [pivot()]));
  expect(show().slice(1)).toEqual(['Cid | 8 | 1', 'A and B | 25 | 4', 'Grand Total | 33 | 5']);
  expect(savedPart(workbook, 'xl/pivotCache/pivotCacheDefinition1.xml')).toContain('<s v="Half" f="1"/></sharedItems>');
});

it('works a report out at opening only where the file asks for it, or has no cells', () => {
  const record = '<r><x v="0"/><n v="1"/></r>';
  const written = '<row r="3"><c r="E3"><v>9</v></c></row>';
  // The record in the file says 1 and B2 says 3, so 3.000 tells of a report worked out from the
  // cells. With a cell written and no refreshOnLoad, the 9 stays and nothing else is filled in.
  for (const [start, others, expected] of [
    [' r:id="r9"', '', 'Row Labels|N|x|3.000|Grand Total|3.000'],
    [' r:id="r9"', written, '|||||9'],
    [' r:id="r9" refreshOnLoad="1"', written, 'Row Labels|N|x|3.000|Grand Total|3'],
  ] as const) {
    const book = openReport(start, record, others);
    refreshOnOpening(book);
    expect(shownIn(book.aWorksheets[0]!)).toBe(expected);
  }
});

it('finds out what stands in the rows of a report whose file has its cells alone', () => {
  const plain = fields.replace(/<rowItems.*<\/colItems>/, '');
  const open = (sum: number): Workbook => {
    const total = `<row r="3">${cell('D3', 'Alles')}<c r="E3"><v>3</v></c></row>`;
    const cells = `<row r="2">${cell('D2', 'x')}<c r="E2"><v>${sum}</v></c></row>${total}`;
    const book = openReport(' r:id="r9"', '<r><x v="0"/><n v="3"/></r>', cells, plain);
    book.aWorksheets[0]!.getRange2('D1:E1')!._foreach((one) => one.setValue('A'));
    refreshOnOpening(book);
    return book;
  };
  const known = (book: Workbook): number => pivotsOf(book.aWorksheets[0]!)[0]!.table.rowItems.length;
  // With 3 beside x the cells fit the record in the cache, and two rows are recognized. With 4
  // they don't, so none is, and the cells stay as the file has them, Alles included.
  expect([known(open(3)), known(open(4))]).toEqual([2, 0]);
  expect(shownIn(open(3).aWorksheets[0]!)).toBe('A|A|x|3|Alles|3');
  expect(shownIn(open(4).aWorksheets[0]!)).toBe('A|A|x|4|Alles|3');
});

it('reads items that formulas work out, and errors with the members of a data model that have them', () => {
  // Two x elements here are easy to mistake: the one within the error belongs to that error, and
  // the one under more is no part of the pivotArea. Only the 1 may come out as an item of the
  // formula.
  const error = '<e v="#N/A"><tpls c="1"><tpl hier="0" item="3"/></tpls><x v="2"/></e>';
  const item =
    '<calculatedItem formula="&quot;y&quot;"><more><x v="9"/></more><pivotArea><references><reference field="0"><x v="1"/></reference></references></pivotArea></calculatedItem>';
  const text = `<pivotCacheDefinition><cacheFields><cacheField name="a"><sharedItems><s v="x"/>${error}</sharedItems></cacheField></cacheFields><calculatedItems>${item}</calculatedItems></pivotCacheDefinition>`;
  const cache = new CT_PivotCacheDefinition(1, new TextEncoder().encode(text), null);
  expect(nodeOf(cache.fields[0]!.shared[1]!).toString()).toBe(error);
  expect(cache.calculatedItems).toMatchObject([
    { formula: '"y"', pivotArea: { references: [{ field: 0, items: [1] }] }, extLst: null },
  ]);
  expect(cache.isFixed).toBe(true);
});

it('writes what nobody has changed as it came, with the number formats that it names', () => {
  const book = openReport(' r:id="r9"', '<r><x v="0"/><n v="1"/></r>');
  // An edit away from the report adds a number format to the styles. The report still names format
  // 170 by number, so that number has to keep its code 0.000.
  book.aWorksheets[0]!.getRange2('A9')!._foreach((one) => one.setNumFormat('0.0000'));
  expect(savedPart(book, 'xl/pivotTables/pivotTable1.xml')).toContain(`${fields}<more/>`);
  expect(savedPart(book, 'xl/styles.xml')).toMatch(
    /numFmtId="170" formatCode="0\.000"|formatCode="0\.000" numFmtId="170"/,
  );
});

it('lets rules for all items of a report hold for later ones, whatever their priorities become', () => {
  const book = openReport(' r:id="r9"', '<r><x v="0"/><n v="1"/></r>');
  const ws = book.aWorksheets[0]!;
  const refreshWith = (row: number, name: string): void => {
    ws.getRange2(`A${row}`)!._foreach((one) => one.setValue(name));
    ws.getRange2(`B${row}`)!._foreach((one) => one.setValue('4'));
    const { changes, caches } = refreshPivots(book, [...pivotsOf(ws)], { ref: `A1:B${row}`, sheet: 'Data' });
    applyAll(book, changes, caches);
  };
  const add = (range: Range): void =>
    addRule(ws, [range], Object.assign(new CConditionalFormattingRule(), { type: ECfType.top10, rank: 1 }));
  // With y the values stand in E2 and E3 above the total. A rule over both is one for all items,
  // while J2 and J3 lie outside the report. When z comes, the first must reach E4 and that of J2
  // stay.
  refreshWith(3, 'y');
  add(new Range(4, 1, 4, 2));
  add(new Range(9, 1, 9, 1));
  add(new Range(9, 2, 9, 2));
  // Priorities change between the two refreshes, so the rule of the report can't be found again by
  // the priority that it had.
  swapRules(ws, 1, 3);
  refreshWith(4, 'z');
  expect(savedPart(book)).toContain('<conditionalFormatting pivot="1" sqref="E2:E4">');
  expect(savedPart(book)).toContain('<conditionalFormatting sqref="J2">');
});

it('leaves no slicer or timeline without its pivot table', () => {
  const makers = 'http://schemas.microsoft.com/office';
  const linked = (prefix: string): string =>
    `<${prefix}:pivotTables><${prefix}:pivotTable tabId="7" name="P"/></${prefix}:pivotTables>`;
  const book = openXlsx({
    sheet: `<sheetData>${rows}<row r="9">${cell('D9', 'P')}</row></sheetData><extLst><ext uri="{A8765BA9-456A-4dab-B4F3-ACF838C121DE}"><x14:slicerList><x14:slicer r:id="s"/></x14:slicerList></ext></extLst>`,
    sheetLinks: [
      ['p', 'pivotTable', '../pivotTables/p.xml'],
      ['s', `${makers}/2007/relationships/slicer`, '../slicers/s.xml'],
      ['t', `${makers}/2011/relationships/timeline`, '../timelines/t.xml'],
    ],
    workbook:
      '<definedNames><definedName name="SC">#N/A</definedName></definedNames><pivotCaches><pivotCache cacheId="7" r:id="c"/></pivotCaches>',
    workbookLinks: [
      ['c', 'pivotCacheDefinition', 'pivotCache/c.xml'],
      ['sc', `${makers}/2007/relationships/slicerCache`, 'slicerCaches/s.xml'],
      ['tc', `${makers}/2011/relationships/timelineCache`, 'timelineCaches/t.xml'],
    ],
    parts: {
      'xl/pivotTables/p.xml': `<pivotTableDefinition name="P" cacheId="7"><location ref="D9:E11"/>${fields}</pivotTableDefinition>`,
      'xl/pivotCache/c.xml': `<pivotCacheDefinition><cacheFields>${shared}</cacheFields></pivotCacheDefinition>`,
      'xl/slicers/s.xml': '<x14:slicers><x14:slicer name="S" cache="SC" rowHeight="241300"/></x14:slicers>',
      'xl/slicerCaches/s.xml': `<x14:slicerCacheDefinition name="SC" sourceName="a">${linked('x14')}</x14:slicerCacheDefinition>`,
      'xl/timelines/t.xml': '<x15:timelines><x15:timeline name="T" cache="TC"/></x15:timelines>',
      'xl/timelineCaches/t.xml': `<x15:timelineCacheDefinition name="TC" sourceName="a">${linked('x15')}</x15:timelineCacheDefinition>`,
    },
    links: { 'xl/pivotTables/p.xml': [['x', 'pivotCacheDefinition', '../pivotCache/c.xml']] },
  });
  const parts = (): string[] =>
    ['slicers/slicer1', 'slicerCaches/slicerCache1', 'timelines/timeline1', 'timelineCaches/timelineCache1'].filter(
      (name) => savedPart(book, `xl/${name}.xml`) !== '',
    );
  history = new SpreadsheetHistory(book);
  setHistory(history);
  workbook = book;
  const [ws] = book.aWorksheets;
  step(() => ws!.getRange2('A5')!.setBold(true));
  expect(parts()).toHaveLength(4);
  // Clearing the cells removes the table P that both caches name, and slicer, timeline, their
  // caches and the defined name SC have to go with it; otherwise the file would point at a table
  // that it doesn't have.
  step(() => ws!.getRange2('D9:E11')!.cleanAll());
  expect(parts()).toEqual([]);
  expect(savedPart(book, 'xl/workbook.xml')).not.toMatch(/SC|pivotCache/);
  history.Undo();
  expect(parts()).toHaveLength(4);
});

it.each([
  ['without records', '', fields],
  [
    'with items that there aren’t',
    '<r><x v="9"/><n v="1"/></r><r><x v="-4"/></r><r/>',
    fields.replace('x="0"/><item', 'x="12"/><item'),
  ],
  [
    'with fields that there aren’t',
    '<r><x v="0"/></r>',
    fields.replaceAll('x="0"', 'x="40"').replace('fld="1"', 'fld="60"'),
  ],
  ['of another kind', '<r><s v="&lt;&quot;"/><e v="#N/A"><tpls><tpl/></tpls></e></r>', '<pivotFields/>'],
])('leaves a damaged report %s alone, or mends it', (_what, records, content) => {
  const book = openReport(records && ' r:id="r9"', records, '', content);
  const ws = book.aWorksheets[0]!;
  const [own] = pivotsOf(ws);
  // A refresh may refuse such a report, and then nothing is applied. Either way nothing may be
  // thrown, the source must keep its 3, and the table must still be saved with a location.
  const { changes, caches, error } = refreshPivots(book, [own!]);
  if (error === 0) applyAll(book, changes, caches);
  expect(ws.getRange2('B2')!.ofFirstCell((one) => one.getValue())).toBe('3');
  expect(savedPart(book, 'xl/pivotTables/pivotTable1.xml')).toContain('<location');
});
