/*
 * Checks that sort levels read from a filter, or written by recordSort, come back once the
 * workbook was saved and opened. The sheet starts with a sort in its filter; then two sorts are
 * recorded in turn: one within the filter's rows, which replaces the loaded one, and one beside
 * them, which the sheet itself keeps.
 */
import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { c_oKweSortOptions } from '../../common/base/codes/sorting.ts';
import { setHistory } from '../../common/base/globals.ts';
import { Range } from '../base/Range.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import { RgbColor } from '../styles/colors.ts';
import { openXlsx, savedAndOpened } from '../testing/files.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { filtersOf } from './filterRows.ts';
import { lastSortIn, lastSortOf, recordSort } from './recordSort.ts';

const { Ascending, Descending, ByColorFont } = c_oKweSortOptions;

it('tells by what a filter was sorted last, also once it is opened again', () => {
  const workbook = openXlsx({
    sheet:
      '<sheetData><row r="5"><c r="C5"><v>1</v></c></row></sheetData><autoFilter ref="A1:C5"><sortState ref="A2:C5"><sortCondition ref="C2:C5" descending="1"/><sortCondition ref="A2:A5"/><sortCondition ref="B2:B5" sortBy="icon" iconSet="3Arrows"/></sortState></autoFilter>',
  });
  setHistory(new SpreadsheetHistory(workbook));
  const levels = (book: Workbook) => {
    const ws = book.getWorksheet(0)!;
    return lastSortOf(ws, filtersOf(ws)[0]!).map(({ index, type, color }) => [index, type, color?.rgb]);
  };
  // The condition by icon gives no level, and A2:A5, which states no direction, counts as
  // ascending.
  expect(levels(workbook)).toEqual([
    [2, Descending, undefined],
    [0, Ascending, undefined],
  ]);
  const byColor = { index: 1, type: ByColorFont, color: new RgbColor(0xff0000) };
  recordSort(workbook.getWorksheet(0)!, new Range(0, 1, 2, 4), [byColor], false);
  expect(levels(savedAndOpened(workbook))).toEqual([[1, ByColorFont, 0xff0000]]);
  // Cells without a filter.
  recordSort(workbook.getWorksheet(0)!, new Range(4, 1, 5, 4), [{ index: 5, type: Descending }], false);
  const opened = savedAndOpened(workbook).getWorksheet(0)!;
  const typesIn = (range: Range) => lastSortIn(opened, range).map(({ index, type }) => [index, type]);
  // The last sort covered E2:F5. E1:F5 contains that and finds the level; E1:E5 lacks column F and
  // gets an empty list.
  expect([new Range(4, 0, 5, 4), new Range(4, 0, 4, 4)].map(typesIn)).toEqual([[[5, Descending]], []]);
});
