/*
 * Checks through saved parts that data bindings and the filters of saved views follow changes of a
 * sheet. Each test opens a small workbook built from strings, sets a history for it, edits the
 * sheet and looks at the written XML. The edits build on each other, so their order matters.
 */
import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { setHistory } from '../../common/base/globals.ts';
import { Range } from '../base/Range.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import { openXlsx, savedPart } from '../testing/files.ts';

const column = '<tableColumn id="1" name="a"><xmlColumnPr mapId="1" xpath="/r/a" xmlDataType="string"/></tableColumn>';
const cell = (ref: string): string =>
  `<singleXmlCell id="2" r="${ref}" connectionId="1"><xmlCellPr id="1"><xmlPr mapId="1" xpath="/r/b"/></xmlCellPr></singleXmlCell>`;

it('lets cells and columns that show data of the file keep it, in one place', () => {
  const workbook = openXlsx({
    sheet:
      '<sheetData><row r="1"><c r="A1" t="str"><v>a</v></c></row><row r="5"><c r="E5"><v>1</v></c></row></sheetData><tableParts count="1"><tablePart r:id="t"/></tableParts>',
    sheetLinks: [
      ['t', 'table', '../tables/table1.xml'],
      ['c', 'tableSingleCells', '../tables/cells.xml'],
    ],
    parts: {
      'xl/tables/table1.xml': `<table id="1" name="T" displayName="T" ref="A1:A2" tableType="xml"><tableColumns count="1">${column}</tableColumns></table>`,
      'xl/tables/cells.xml': `<singleXmlCells>${cell('E5')}${cell('F9')}</singleXmlCells>`,
    },
  });
  const history = new SpreadsheetHistory(workbook);
  setHistory(history);
  // Saves anew at each call, so the list shows the references as they are at that moment, in file
  // order.
  const places = (): string[] =>
    Array.from(savedPart(workbook, 'xl/tables/tableSingleCells1.xml').matchAll(/ r="(\w+)"/g), ([, ref]) => ref!);
  const ws = workbook.getWorksheet(0)!;
  // Rows count from 0: two new rows before index 2 move E5 to E7 and F9 to F11. Removing index 10,
  // which is row 11, then takes F11 away.
  ws.insertRowsBefore(2, 2);
  ws.removeRows(10, 10);
  expect(places()).toEqual(['E7']);
  // One Undo for each of the two edits brings back both the removed cell and the old rows.
  history.Undo();
  history.Undo();
  expect(places()).toEqual(['E5', 'F9']);
  // Range takes column before row, so this moves E5 to A9; F9 is not touched.
  ws._moveRange(new Range(4, 4, 4, 4), new Range(0, 8, 0, 8));
  expect(places()).toEqual(['A9', 'F9']);
  // The original table keeps its binding, and the copy's table must have none.
  workbook.copyWorksheet(0);
  expect(savedPart(workbook, 'xl/tables/tableSingleCells2.xml')).toBe('');
  expect(savedPart(workbook, 'xl/tables/table1.xml')).toContain('<xmlColumnPr');
  expect(savedPart(workbook, 'xl/tables/table2.xml')).not.toMatch(/xmlColumnPr|tableType="xml"/);
});

it('lets the filters of saved views follow their rows', () => {
  const view = (filter: string): string =>
    `<customSheetView guid="{A1B2C3D4-0000-0000-0000-000000000001}" showAutoFilter="1"><autoFilter ref="${filter}"/></customSheetView>`;
  const workbook = openXlsx({
    sheet: `<sheetData/><customSheetViews>${view('B1:D9')}</customSheetViews>`,
  });
  setHistory(new SpreadsheetHistory(workbook));
  const ws = workbook.getWorksheet(0)!;
  ws.insertRowsBefore(0, 1);
  expect(savedPart(workbook, 'xl/worksheets/sheet1.xml')).toContain('<autoFilter ref="B2:D10"');
  // Its columns are counted from the first one on.
  ws.insertColsBefore(2, 1);
  expect(savedPart(workbook, 'xl/worksheets/sheet1.xml')).toContain('<autoFilter ref="B2:D10"');
});
