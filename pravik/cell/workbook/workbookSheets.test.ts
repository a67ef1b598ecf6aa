/*
 * Tests what becomes of the other sheets and of the saved file when sheets are removed, activated,
 * added or copied. Some tests build a workbook in memory, others open one from pieces of XML, and
 * the later ones judge by the parts that are saved.
 */
import { expect, test } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { setHistory } from '../../common/base/globals.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import { openXlsx, savedPart } from '../testing/files.ts';
import { makeWorkbook } from '../testing/workbooks.ts';

// Four sheets each time. Without sheet 3 nothing follows, and the hidden one at 2 is passed over
// backwards to Sheet2. Without sheet 1 the search goes forward over the hidden Sheet3 to Sheet4.
// Without sheet 0 the next one, Sheet2, is shown already.
test.each([
  [3, [2], 'Sheet2'],
  [1, [2], 'Sheet4'],
  [0, [], 'Sheet2'],
])('where sheet %i goes, its next neighbour that is shown is active', (index, hidden, next) => {
  const { workbook, history } = makeWorkbook();
  for (let count = 1; count < 4; count++) workbook.createWorksheet();
  for (const one of hidden) workbook.getWorksheet(one)!.setHidden(true);
  workbook.setActive(index);
  const removed = workbook.getActiveWs();
  history.Create_NewPoint();
  workbook.removeWorksheet(index);
  expect(workbook.getActiveWs()!.getName()).toBe(next);
  history.Undo();
  // Undo brings back the very same object, not a new sheet of that name.
  expect(workbook.getActiveWs()).toBe(removed);
  history.Redo();
  expect(workbook.getActiveWs()!.getName()).toBe(next);
});

test('who goes to another sheet selects it alone: other programs would change both', () => {
  const { workbook, ws } = makeWorkbook();
  ws.getSheetView().tabSelected = true;
  workbook.createWorksheet();
  const selected = (): boolean[] =>
    [1, 2].map((sheet) => savedPart(workbook, `xl/worksheets/sheet${sheet}.xml`).includes('tabSelected="1"'));
  // Adding a sheet does not make it active, so the first is still selected alone.
  expect(selected()).toEqual([true, false]);
  workbook.setActive(1);
  expect(selected()).toEqual([false, true]);
});

test('a workbook keeps its second window, which shows new sheets, too, and none that are gone', () => {
  setHistory(null);
  const workbook = openXlsx({
    sheet:
      '<sheetViews><sheetView workbookViewId="0"/><sheetView zoomScale="150" tabSelected="1" workbookViewId="1"/></sheetViews><sheetData/>',
    workbook:
      '<bookViews><workbookView windowWidth="9000" firstSheet="5"/><workbookView windowWidth="8000" activeTab="7"/></bookViews>',
  });
  workbook.createWorksheet();
  // Both firstSheet 5 and activeTab 7 point past the two sheets: the first is left out, the second
  // becomes 0.
  expect(savedPart(workbook, 'xl/workbook.xml')).toMatch(
    /<bookViews><workbookView (?![^>]*firstSheet)[^>]*windowWidth="9000"[^>]*><workbookView windowWidth="8000" activeTab="0"[^>]*><\/bookViews>/,
  );
  // Picks the view of the second window, whose tag ends in "1"; the first window's ends in "0".
  const views = [1, 2].map(
    (sheet) => /<sheetView [^>]*"1"\/>/.exec(savedPart(workbook, `xl/worksheets/sheet${sheet}.xml`))?.[0],
  );
  expect(views).toEqual(['<sheetView zoomScale="150" workbookViewId="1"/>', '<sheetView workbookViewId="1"/>']);
});

test('the copy of a sheet that is a chart is one, too', () => {
  setHistory(null);
  const chart = '<sheetViews><sheetView zoomToFit="1" workbookViewId="0"/></sheetViews>';
  const workbook = openXlsx({
    otherSheets: '<sheet name="Chart" sheetId="8" r:id="chart"/>',
    workbookLinks: [['chart', 'chartsheet', 'chartsheets/sheet1.xml']],
    parts: {
      'xl/chartsheets/sheet1.xml': `<chartsheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main">${chart}</chartsheet>`,
    },
  });
  setHistory(new SpreadsheetHistory(workbook));
  workbook.copyWorksheet(1);
  const copy = savedPart(workbook, 'xl/chartsheets/sheet2.xml');
  // A chart sheet has no cells, so sheetData in the copy would mean that it was saved as an
  // ordinary sheet.
  expect([copy.includes('zoomToFit="1"'), copy.includes('sheetData')]).toEqual([true, false]);
});
