/*
 * Maps short descriptions to functions that change a workbook through one of its sheets: its view,
 * protection, names, tables, slicers and pivot tables. The functions don't prepare what they need,
 * so the order of calls matters: those for slicers and for the new name of a table read the first
 * table, and the slicer of a pivot table reads the first pivot table. Written as they are, the
 * keys are also enumerated in an order that meets these needs. Ranges take the column before the
 * row and count from 0, so `Range(0, 0, 2, 7)` is A1:C8.
 */
import { Range } from '#pravik/cell/base/Range.ts';
import { changeBelongings } from '#pravik/cell/belongings/followers.ts';
import { CFormControlPr } from '#pravik/cell/binary/controlItems.ts';
import { withPrintSettings } from '#pravik/cell/binary/printItems.ts';
import { addControl } from '#pravik/cell/controls/SheetControl.ts';
import { setFileMacros } from '#pravik/cell/customFunctions/fileFunctions.ts';
import { editDefinesNames, removeDefName } from '#pravik/cell/names/definedNames.ts';
import { kwe_CDefName } from '#pravik/cell/names/kwe_CDefName.ts';
import { setPrintName } from '#pravik/cell/pages/printNames.ts';
import { sourceOf } from '#pravik/cell/pivots/cache/readSource.ts';
import { applyAll } from '#pravik/cell/pivots/changePivots.ts';
import { addPivot } from '#pravik/cell/pivots/newPivot.ts';
import { cacheOf, pivotsOf } from '#pravik/cell/pivots/pivotsOf.ts';
import { protectSheet, protectWorkbook } from '#pravik/cell/protection/changeProtection.ts';
import { CUserProtectedRange } from '#pravik/cell/protection/userProtectedRanges.ts';
import type { Worksheet } from '#pravik/cell/sheet/Worksheet.ts';
import { insertPivotSlicer, insertSlicer, listForSlicers } from '#pravik/cell/slicers/newSlicers.ts';
import { replaceView, slicersOf } from '#pravik/cell/slicers/slicersOf.ts';
import { CMultiTextElem } from '#pravik/cell/strings/CMultiTextElem.ts';
import { RgbColor } from '#pravik/cell/styles/colors.ts';
import { Font } from '#pravik/cell/styles/Font.ts';
import { addTable, changeTable } from '#pravik/cell/tables/tableCommands.ts';
import { addWatches } from '#pravik/cell/watches/cellWatches.ts';
import { setCalcMode } from '#pravik/cell/workbook/CCalcPr.ts';
import { SheetViewKind } from '#pravik/common/base/codes/binary/spreadsheetSheet.ts';
import { keptOf } from '#pravik/common/base/records/keptItems.ts';

/**
 * Shared by three entries: one adds it, one passes it as the old name beside its replacement, and
 * one removes it. The replacement takes over `budget.Name`, so both objects carry the same name.
 */
const budget = new kwe_CDefName('Budget', 'First!$A$1', null);

/** What people do to a workbook besides its cells. */
export const workbookChanges: Readonly<Record<string, (ws: Worksheet) => unknown>> = {
  'a colour of the tab': (ws) => ws.setTabColor(new RgbColor(0x336699)),
  'a hidden sheet': ({ workbook }) => workbook.aWorksheets[1]!.setHidden(true),
  // The key says what is switched and not to which value: gridlines, headings and zeros get false,
  // while formulas in cells and right to left get true.
  gridlines: (ws) => ws.setDisplayGridlines(false),
  headings: (ws) => ws.setDisplayHeadings(false),
  zeros: (ws) => ws.setShowZeros(false),
  'formulas in cells': (ws) => ws.setShowFormulas(true),
  'right to left': (ws) => ws.setRightToLeft(true),
  'pages in view': (ws) => ws.setSheetViewType(SheetViewKind.pageBreakPreview),
  'colours of the theme': ({ workbook }) => workbook.changeColorSchemeByIdx(3),
  'dates from 1904': ({ workbook }) => workbook.setDate1904(true, true),
  'calculation by hand': ({ workbook }) => setCalcMode(workbook, 1),
  'no scroll bar': ({ workbook }) => workbook.setShowVerticalScroll(false, true),
  'a protected sheet': (ws) => protectSheet(ws, null, new Set(['sort'])),
  'a protected workbook': ({ workbook }) =>
    protectWorkbook(workbook, { algorithmName: 4, hashValue: 'a', saltValue: 'b', spinCount: 1, password: null }),
  'the setup of pages': (ws) =>
    changeBelongings(ws, () => {
      // Starts from what the sheet keeps already, so that the other kept items are passed on along
      // with the new setting. The assignment has to happen inside the callback, since that is the
      // change `changeBelongings` is given to run.
      ws.kept = withPrintSettings(keptOf(ws), { gridLines: true });
    }),
  'one page': (ws) => ws.setFitToPage(true),
  'a printed area': (ws) => setPrintName(ws, 'Print_Area', [new Range(0, 0, 2, 4)]),
  'a name': ({ workbook }) => editDefinesNames(workbook, null, budget),
  'a name for more': ({ workbook }) =>
    editDefinesNames(workbook, budget, new kwe_CDefName(budget.Name, 'First!$A$1:$B$2', null)),
  'no name': ({ workbook }) => removeDefName(workbook, budget),
  'a watched cell': (ws) => addWatches(ws, new Range(0, 0, 0, 1)),
  'a view with filters': (ws) => ws.addNamedSheetView(),
  'cells for some people': (ws) =>
    ws.editUserProtectedRanges(
      null,
      Object.assign(new CUserProtectedRange(), { sqref: [new Range(4, 1, 5, 2)] }),
      true,
    ),
  'a control': (ws) => addControl(ws, new CFormControlPr()),
  'a table': (ws) => addTable(ws, new Range(0, 0, 2, 7), false, 'TableStyleMedium2'),
  'another name for a table': (ws) => changeTable(ws, ws.TableParts[0]!, { name: 'Budget' }),
  'a slicer': (ws) => insertSlicer(ws, ws, ws.TableParts[0]!, 0),
  'another slicer': (ws) => insertSlicer(ws, ws, ws.TableParts[0]!, 1),
  'columns of a slicer': (ws) => replaceView(ws, slicersOf(ws)[0]!, slicersOf(ws)[0]!.with({ columnCount: 2 })),
  'the title of a slicer': (ws) => replaceView(ws, slicersOf(ws)[0]!, slicersOf(ws)[0]!.with({ caption: 'Which' })),
  'another style': (ws) => ws.getRange2('A1')!.setCellStyle('Note'),
  'pieces of text': (ws) =>
    ws.getRange2('E6')!._foreach((cell) => {
      // A piece of text carries a font of its own, so one cell can hold a bold "one " followed by
      // a plain "two".
      const piece = (text: string, b: boolean) =>
        Object.assign(new CMultiTextElem(), { text, format: Object.assign(new Font(), { b }) });
      cell.setValue2([piece('one ', true), piece('two', false)]);
    }),
  'values that are tried in an empty cell': (ws) => {
    ws.getRange2('H11')!.setValue('=A2+K30');
    // Rows count from 0 here but from 1 in `H11` above: row 11 and column 7 are H12, and the range
    // is H12:H14. That makes a data table with one variable, whose formula stands right above it
    // in H11 and whose input cell is K30.
    ws._getCell(11, 7, (cell) => cell.setFormula('TABLE(,K30)', false, new Range(7, 11, 7, 13)));
  },
  'another workbook': (ws) => ws.getRange2('G1')!.setValue("='[Book.xlsx]Sheet'!A1"),
  'a pivot table': (ws) =>
    addPivot(ws, new Range(12, 0, 12, 0), sourceOf(ws, new Range(0, 0, 2, 7))!, { ref: 'A1:C8', sheet: ws.getName() }),
  'a slicer of a pivot table': (ws) => {
    const { workbook } = ws;
    // A function and not a constant, because the pivot table is looked up anew at each call. The
    // last call comes after `applyAll` and so gets what the sheet holds by then.
    const placed = () => ({ ws, pivot: pivotsOf(ws)[0]! });
    const { name } = cacheOf(workbook, placed().pivot)!.fields[0]!;
    const { changes, caches } = listForSlicers(placed(), [name]);
    // The field has to be listed for slicers before one is inserted for it; `listForSlicers` only
    // returns the changes for that, and they are applied here.
    applyAll(workbook, changes, caches);
    insertPivotSlicer(ws, placed(), name);
  },
  'a pivot table beside it': (ws) =>
    addPivot(ws, new Range(12, 20, 12, 20), sourceOf(ws, new Range(0, 0, 2, 7))!, {
      ref: 'A1:C8',
      sheet: ws.getName(),
    }),
  'a third pivot table': (ws) =>
    addPivot(ws, new Range(12, 40, 12, 40), sourceOf(ws, new Range(0, 0, 2, 7))!, {
      ref: 'A1:C8',
      sheet: ws.getName(),
    }),
  // The macros are passed as JSON text. The list is empty, so -1 is given for the current one
  // instead of an index.
  functions: ({ workbook }) => setFileMacros(workbook, '{"macrosArray":[],"current":-1}'),
};
