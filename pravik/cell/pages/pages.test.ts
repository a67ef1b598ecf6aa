/*
 * Checks what a sheet remembers about printing: page settings, breaks, and the names for printed
 * cells and repeated titles. Several tests look at a saved or reopened copy, so a change must
 * reach the file and not just the sheet. The formula engine runs throughout, since a name may hold
 * a formula.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { withPrintSettings } from '../binary/printItems.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { changeNames } from '../names/definedNames.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import { openXlsx, savedPart } from '../testing/files.ts';
import { makeWorkbook, reopen } from '../testing/workbooks.ts';
import { pagesOf } from '../view/printing/printSheets.ts';
import { breaksOf } from './CRowColBreaks.ts';
import { printNameOf, printRanges, setPrintName } from './printNames.ts';

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

it('changes what somebody chose, and leaves the rest of the page settings', () => {
  const page =
    '<pageMargins left="0.5" right="0.5" top="1" bottom="1" header="0.3" footer="0.3"/><pageSetup paperSize="9" orientation="portrait" horizontalDpi="300" copies="2"/>';
  const workbook = openXlsx({ sheet: `<sheetData/>${page}` });
  const ws = workbook.getWorksheet(0)!;
  // Margins are given in millimetres and saved in inches, so 25.4 becomes 1. The top margin and
  // the copies are not among the changes and must stay.
  ws.kept = withPrintSettings(ws.kept!, { orientation: 2, gridLines: true, left: 25.4 });
  const saved = savedPart(workbook);
  expect(saved).toMatch(/<pageMargins[^>]*left="1"[^>]*/);
  expect(saved).toMatch(/<pageMargins[^>]*top="1"/);
  expect(saved).toMatch(/<pageSetup[^>]*orientation="landscape"/);
  expect(saved).toMatch(/<pageSetup[^>]*copies="2"/);
  expect(saved).toContain('gridLines="1"');
});

it('puts, moves and removes page breaks, and takes that back', () => {
  const { ws, workbook, history } = makeWorkbook({ A1: 'x' });
  const breaks = (): number[] => breaksOf(reopen(workbook).getWorksheet(0)!, false).placesAcross(0, 3);
  // The first two arguments are where a break is and where it goes: equal places put one,
  // different ones move it, null removes it. Each step has its own history point, so two undos
  // take back the reset and the removal of 9.
  const steps: [change: () => void, left: number[]][] = [
    [() => ws.changeRowColBreaks(9, 9, null, false), [9]],
    [() => ws.changeRowColBreaks(5, 5, null, false), [5, 9]],
    [() => ws.changeRowColBreaks(5, 7, null, false), [7, 9]],
    [() => ws.changeRowColBreaks(9, null, null, false), [7]],
    [() => ws.resetAllPageBreaks(), []],
  ];
  for (const [change, left] of steps) {
    history.Create_NewPoint();
    change();
    expect(breaks()).toEqual(left);
  }
  history.Undo();
  history.Undo();
  expect(breaks()).toEqual([7, 9]);
  setPrintName(ws, 'Print_Area', [new Range(0, 0, 1, 30), new Range(3, 0, 4, 30)]);
  // Row 2, column 4 lies in the second area, so this break counts across columns 3 and 4 alone.
  ws.changeRowColBreaks(3, 3, ws.getPrintAreaRangeByRowCol(2, 4), false);
  expect([breaksOf(ws, false).isBreak(3, 0, 1), breaksOf(ws, false).isBreak(3, 3, 4)]).toEqual([false, true]);
});

it('gives titles room only on the pages that repeat them', () => {
  const { ws } = makeWorkbook({ A1: 'x', K1: 'x', U1: 'x' });
  setPrintName(ws, 'Print_Titles', [new Range(0, 0, 0, gc_nMaxRow0)]);
  // The first page holds column A among its ten columns; the second repeats it, which leaves room
  // for nine, K to S.
  expect(pagesOf(ws).map((page) => page.getName())).toEqual(['A1:J1', 'K1:S1', 'T1:U1']);
});

it('remembers what is printed, and takes it back', () => {
  const { ws, workbook, history } = makeWorkbook({ A1: 'x' });
  history.Create_NewPoint();
  setPrintName(ws, 'Print_Area', [new Range(0, 0, 1, 3), new Range(3, 0, 3, 0)]);
  const copy = reopen(workbook).getWorksheet(0)!;
  expect(printNameOf(copy, 'Print_Area')).toBe('Sheet1!$A$1:$B$4,Sheet1!$D$1');
  history.Undo();
  expect(printNameOf(ws, 'Print_Area')).toBeNull();
});

// A comma in the quoted sheet name separates nothing. Where a lost reference spoils the whole
// text, its pieces are read alone and D1 is still found. COUNTA sees three filled cells, so OFFSET
// gives three rows of two columns.
it.each([
  ["'a, b'!$A$1:$B$4,'a, b'!$D$1", 'A1:B4 D1'],
  ["#REF!,'a, b'!$D$1", 'D1'],
  ["OFFSET('a, b'!$A$1,0,0,COUNTA('a, b'!$A:$A),2)", 'A1:B3'],
])('finds the cells to print that %s names', (Ref, places) => {
  const { ws, workbook } = makeWorkbook({ 'A1:A3': 'x' });
  ws.setName('a, b');
  changeNames(workbook, [{ Name: '_xlnm.Print_Area', Ref, LocalSheetId: ws.getId(), Hidden: null }]);
  expect(printRanges(ws, 'Print_Area').map((range) => range.getName())).toEqual(places.split(' '));
});
