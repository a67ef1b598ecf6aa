/*
 * Tests that a filter kept in a named sheet view hides rows only while that view is on, and that
 * the saved sheet keeps what everybody shares. The tests open a small workbook built from XML
 * strings, switch the view on, then edit, sort, undo, save or calculate. They judge by hidden
 * rows, cell values and the parts written back. The history is global, so each test sets its own,
 * and those that undo open a point before the steps to take back.
 */
import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { setHistory } from '../../common/base/globals.ts';
import { gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import { openXlsx, savedAndOpened, savedPart } from '../testing/files.ts';
import { Filters } from './columnFilters.ts';
import { filterColumn, filtersOf } from './filterRows.ts';

/**
 * Ties the view's filter to the sheet's: it is both the filterId there and the xr:uid of the
 * autoFilter.
 */
const uid = '{00000000-0001-0000-0000-000000000000}';
const rows = ['Name', 'pear', 'fig', 'apple']
  .map((text, row) => `<row r="${row + 1}"><c r="A${row + 1}" t="inlineStr"><is><t>${text}</t></is></c></row>`)
  .join('');
const view = `<xnsv:namedSheetView name="Mine" id="{0A}"><xnsv:nsvFilter filterId="${uid}" ref="A1:A4"><xnsv:columnFilter colId="0" id="{0B}"><xnsv:filter colId="0"><filters><filter val="fig"/></filters></xnsv:filter></xnsv:columnFilter></xnsv:nsvFilter></xnsv:namedSheetView>`;
const part = 'xl/namedSheetViews/namedSheetView1.xml';
/**
 * The sheet's own autoFilter has no criteria, so without the view nothing is hidden.
 */
const file = {
  sheet: `<sheetData>${rows}</sheetData><autoFilter ref="A1:A4" xr:uid="${uid}"/>`,
  sheetLinks: [
    [
      'v',
      'http://schemas.microsoft.com/office/2019/04/relationships/namedSheetView',
      '../namedSheetViews/namedSheetView1.xml',
    ],
  ] as const,
  parts: { [part]: `<xnsv:namedSheetViews>${view}</xnsv:namedSheetViews>` },
};

it('filters the sheet in a view for whoever looks at it, and leaves what others see', () => {
  const workbook = openXlsx(file);
  const history = new SpreadsheetHistory(workbook);
  setHistory(history);
  const ws = workbook.getWorksheet(0)!;
  // Rows count from 0, with the header as row 0. The view keeps "fig" in row 2, which hides 1 and
  // 3.
  const hidden = (): number[] => [0, 1, 2, 3].filter((row) => ws.getRowHidden(row));
  expect(savedPart(workbook, part)).toContain('<filter val="fig"/>');
  expect(hidden()).toEqual([]);
  // The view is called "Mine", so the lookup has to ignore case.
  ws.setActiveNamedSheetView(ws.getIdNamedSheetViewByName('mine'));
  expect(hidden()).toEqual([1, 3]);
  history.Create_NewPoint();
  const filter = new Filters();
  filter.Values.add('pear');
  filterColumn(ws, filtersOf(ws)[0]!, 0, filter);
  expect(hidden()).toEqual([2, 3]);
  expect(savedPart(workbook, part)).toContain('<filter val="pear"/>');
  // Nobody else sees that.
  expect(savedPart(workbook)).not.toMatch(/hidden|filterColumn/);
  expect(savedPart(workbook)).toContain(`xr:uid="${uid}"`);
  history.Undo();
  ws.showNamedSheetView();
  expect(hidden()).toEqual([1, 3]);
  // A row doesn't vanish from whoever is at work in it, and those that belong here now come.
  const write = (name: string, text: string): void => ws.getRange2(name)!.setValue(text);
  write('A3', 'figs');
  write('A4', 'fig');
  ws.insertRowsBefore(2, 1);
  ws.showNamedSheetView();
  // Row 3 holds "figs" now and no longer matches, yet stays, as does the empty row inserted at 2.
  // "fig" is in row 4, beyond what is looked at here.
  expect(hidden()).toEqual([1]);
  ws.setActiveNamedSheetView(ws.activeNamedSheetView);
  // Setting the view anew, even the same one, applies its filter strictly: "pear", the empty row
  // and "figs" all go.
  expect(hidden()).toEqual([1, 2, 3]);
  history.Create_NewPoint();
  ws.deleteNamedSheetViews([...ws.aNamedSheetViews]);
  expect([hidden(), ws.aNamedSheetViews]).toEqual([[], []]);
  history.Undo();
  expect(ws.aNamedSheetViews.map(({ name }) => name)).toEqual(['Mine']);
});

it('goes on showing the same rows when another sorts them', () => {
  const workbook = openXlsx(file);
  const history = new SpreadsheetHistory(workbook);
  setHistory(history);
  const ws = workbook.getWorksheet(0)!;
  ws.setActiveNamedSheetView(ws.getIdNamedSheetViewByName('mine'));
  const shown = (): string[] =>
    [1, 2, 3].flatMap((row) => (ws.getRowHidden(row) ? [] : ws.getCell3(row, 0).getValueForEdit()));
  ws.getRange2('A3')!.setValue('figs');
  // The edit of A3 comes before this point, so the undo takes back only the sorting.
  history.Create_NewPoint();
  // Apples first, as somebody sees them who has no view.
  ws.getRange3(1, 0, 3, 0).orderCells(new Range(0, 1, 0, 3), [1, 2, 3], [2, 3, 1], false);
  ws.showNamedSheetView();
  // "figs" went from row 2 to 3 and is still shown, while "pear" came to row 2 and is still
  // hidden.
  expect([shown(), ws.getRowHidden(2)]).toEqual([['figs'], true]);
  history.Undo();
  ws.showNamedSheetView();
  expect([shown(), ws.getRowHidden(2)]).toEqual([['figs'], false]);
});

it('leaves no row hidden for everybody that was so with all others while a view was shown', () => {
  const workbook = openXlsx({ ...file, sheet: file.sheet.replaceAll('A1:A4', 'A1:A6') });
  const history = new SpreadsheetHistory(workbook);
  setHistory(history);
  const ws = workbook.getWorksheet(0)!;
  ws.getRange2('A7')!.setValue('below');
  ws.addNamedSheetView();
  history.Create_NewPoint();
  ws.setRowHidden(true, 0, gc_nMaxRow0);
  ws.setActiveNamedSheetView(ws.getIdNamedSheetViewByName('View2'));
  // The rows were hidden before the switch to this view, but the undo must still clear them for
  // everybody.
  history.Undo();
  expect(savedPart(workbook)).not.toContain('hidden');
});

it('gives the file the totals that everybody has, not those of the view', () => {
  startCalculation();
  try {
    const workbook = openXlsx(file);
    setHistory(new SpreadsheetHistory(workbook));
    const ws = workbook.getWorksheet(0)!;
    // C1 and C3 count visible cells only. C2 and C4 depend on C1, so they must follow it, and C4
    // spills over as many columns as C1 says.
    const formulas = {
      C1: '=SUBTOTAL(3,A2:A4)',
      C2: '=C1*10',
      C3: '=AGGREGATE(3,5,A2:A4)',
      C4: '=SEQUENCE(1,C1)',
    };
    for (const [name, formula] of Object.entries(formulas)) ws.getRange2(name)!.setValue(formula);
    const values = (sheet = ws): string[] =>
      ['C1', 'C2', 'C3', 'C4', 'D4', 'E4'].map((name) => sheet.getRange2(name)!.getValue());
    const all = ['3', '30', '3', '1', '2', '3'];
    expect(values()).toEqual(all);
    ws.setActiveNamedSheetView(ws.getIdNamedSheetViewByName('mine'));
    const own = ['1', '10', '1', '1', '', ''];
    expect(values()).toEqual(own);
    // Without an engine, the reopened copy shows the values stored in the file, not newly
    // calculated ones.
    setFormulaEngine(null);
    const saved = savedAndOpened(workbook).getWorksheet(0)!;
    expect([values(saved), values()]).toEqual([all, own]);
    expect(ws.getRowHidden(1)).toBe(true);
  } finally {
    // The engine is global too, so it is taken away even when an expectation fails.
    setFormulaEngine(null);
  }
});
