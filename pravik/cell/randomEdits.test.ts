import { afterAll, beforeAll, expect, it } from 'vitest';
import { randomFrom } from '../../tests/fuzz/damage.ts';
import '../common/index.ts';
import './index.ts';
import { Range } from './base/Range.ts';
import { readConditionalFormats } from './binary/ruleItems.ts';
import { startCalculation } from './calculation/Calculation.ts';
import { addComment, commentsOf } from './comments/CellComment.ts';
import { changeNames } from './names/definedNames.ts';
import { breaksOf } from './pages/CRowColBreaks.ts';
import { CUserProtectedRange, userProtectedRangesOf } from './protection/userProtectedRanges.ts';
import { addRule, setRuleRanges } from './rules/editRules.ts';
import { ruleOfRequest } from './rules/ruleRequest.ts';
import { setFormulaEngine } from './sheet/cells/formulaServices.ts';
import { Hyperlink } from './sheet/links/Hyperlink.ts';
import type { WorksheetRange } from './sheet/ranges/WorksheetRange.ts';
import type { Worksheet } from './sheet/Worksheet.ts';
import { AutoFilter } from './tables/AutoFilter.ts';
import { Filters } from './tables/columnFilters.ts';
import { filterColumn, filtersOf, setFilter } from './tables/filterRows.ts';
import { growTable, growthAt } from './tables/growTable.ts';
import { addTable, canResizeTable, changeTable, setTotal } from './tables/tableCommands.ts';
import { dumpSheet, makeWorkbook, reopen } from './testing/workbooks.ts';
import { CDataValidation, setValidation, validationsOf } from './validation/DataValidation.ts';
import { addWatches, watchesOf } from './watches/cellWatches.ts';

// Edits in any order, as nobody would think of them: each can be taken back and done again, and the file has what is there.

const names = (ranges: readonly Range[]): string => ranges.map((range) => range.getName()).join();
const stateOf = (ws: Worksheet): string[] => [
  ws.getName(),
  ...dumpSheet(ws).filter((line) => !/^[A-Z]+\d+ ( -> .*)?$|^merged/.test(line)),
  // Merged cells and links have no order.
  ...ws.mergeManager
    .getAll()
    .map(({ bbox }) => `merged ${bbox.getName()}`)
    .sort(),
  ...ws.hyperlinkManager
    .getAll()
    .map(({ bbox, data }) => `link ${bbox.getName()} ${data.Location}`)
    .sort(),
  ...commentsOf(ws).map(({ row, col }) => `comment ${row} ${col}`),
  ...validationsOf(ws).map(({ ranges, formula1 }) => `list ${names(ranges)} ${formula1}`),
  ...readConditionalFormats(ws).map(
    ({ priority, ranges, formulas }) => `rule ${priority} ${names(ranges)} ${formulas}`,
  ),
  ...userProtectedRangesOf(ws).map(({ sqref }) => `people ${names(sqref)}`),
  ...ws.TableParts.map(({ Ref, TableColumns }) => `table ${Ref!.getName()} ${TableColumns.map(({ Name }) => Name)}`),
  ...ws.aNamedSheetViews.map(
    ({ name, nsvFilters }) => `view ${name} ${names(nsvFilters.flatMap(({ ref }) => ref ?? []))}`,
  ),
  `breaks ${breaksOf(ws, false).placesAcross(0, 9)} ${breaksOf(ws, true).placesAcross(0, 9)}`,
  `filter ${ws.AutoFilter?.Ref?.getName()}`,
  `watches ${names(watchesOf(ws))}`,
  `bold ${[0, 1, 2, 3, 4, 5].flatMap((at) => [ws.getCellFormat(at, 99), ws.getCellFormat(99, at)].map((xfs) => (xfs?.font?.b ? 1 : 0)))}`,
  ...ws.workbook.dependencyFormulas.defNames
    .flatMap(({ Name, Ref, LocalSheetId }) => (LocalSheetId === ws.getId() ? `name ${Name} ${Ref}` : []))
    .sort(),
];
const wholeState = ({ workbook }: Worksheet): string => workbook.aWorksheets.flatMap(stateOf).join('\n');

function editsOf(ws: Worksheet, other: Worksheet, below: (limit: number) => number): (() => unknown)[] {
  const { workbook } = ws;
  const block = (): Range => {
    const [col, row] = [below(5), below(9)];
    return new Range(col, row, col + below(2), row + below(3));
  };
  const range = (): WorksheetRange => {
    const { c1, r1, c2, r2 } = block();
    return ws.getRange3(r1, c1, r2, c2);
  };
  const line = (isRow: boolean): WorksheetRange => {
    const at = below(6);
    return isRow ? ws.getRange3(at, 0, at, 16_383) : ws.getRange3(0, at, 1_048_575, at);
  };
  const shift = (isHorizontal: boolean, isInsert: boolean): void => {
    const at = below(isHorizontal ? 6 : 12);
    const range = isHorizontal ? new Range(at, 0, at, 1_048_575) : new Range(0, at, 16_383, at);
    if (ws.checkShift(range, isHorizontal, isInsert)) return;
    const cells = ws.getRange3(range.r1, range.c1, range.r2, range.c2);
    if (isHorizontal) isInsert ? cells.addCellsShiftRight() : cells.deleteCellsShiftLeft();
    else isInsert ? cells.addCellsShiftBottom() : cells.deleteCellsShiftUp();
  };
  const move = (source: Worksheet, target: Worksheet): void => {
    const [from, isCopy] = [block(), below(2) === 0];
    const [col, row] = [below(7), below(14)];
    const to = new Range(col, row, col + from.getWidth() - 1, row + from.getHeight() - 1);
    const isRefused = target.checkBlock(source, from, to, isCopy) || target.checkContents([to]);
    if (isRefused || (!isCopy && source.checkContents([from]))) return;
    if (source._prepareMoveRange(from, to, target) !== -2) source._moveRange(from, to, isCopy, target);
  };
  const table = () => ws.TableParts[0];
  const isBare = (): boolean => !ws.AutoFilter && !table();
  return [
    () => shift(false, true),
    () => shift(false, false),
    () => shift(true, true),
    () => shift(true, false),
    () => move(ws, ws),
    () => move(ws, other),
    () => move(other, ws),
    () => ws.getCell3(below(12), below(6)).setValue(String(below(9))),
    () => ws.changeRowColBreaks(below(9) + 1, below(3) ? below(9) + 1 : null, null, below(2) === 0),
    () => isBare() && setFilter(ws, null, Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 2, 11) })),
    () => isBare() && addTable(ws, new Range(0, 0, 2, 8), true, 'TableStyleMedium2'),
    () => {
      const placed = filtersOf(ws)[0];
      const filter = new Filters();
      filter.Values.add(String(below(5)));
      if (placed) filterColumn(ws, placed, below(placed.header.getWidth()), below(4) ? filter : null);
    },
    () => {
      const { rows } = filtersOf(ws)[0] ?? {};
      if (rows) ws._doSort(ws.getRange3(rows.r1, rows.c1, rows.r2, rows.c2), 1, rows.c1);
    },
    () => ws.addNamedSheetView(),
    () => ws.setActiveNamedSheetView(ws.aNamedSheetViews[0]?.Id ?? null),
    () => ws.deleteNamedSheetViews(ws.aNamedSheetViews.slice(0, 1)),
    () => ws.editUserProtectedRanges(null, Object.assign(new CUserProtectedRange(), { sqref: [block()] }), true),
    () =>
      addRule(ws, [block()], ruleOfRequest(workbook, { kind: 'formula', formula: '=B2>1', fill: 1, font: null }, 'A2')),
    () => setRuleRanges(ws, 1, [block()]),
    () => {
      const { c1 = 0, r2 = 0 } = table()?.Ref ?? {};
      const growth = growthAt(ws, r2 + 1, c1);
      if (growth) ws.getCell3(r2 + 1, c1).setValue('7');
      if (growth) growTable(ws, growth);
    },
    () => {
      const { c1, c2, r2 } = table()?.Ref ?? { c1: 0, c2: 0, r2: 0 };
      const isFree = !ws.checkShift(new Range(c1, r2 + 1, c2, r2 + 1), false, true);
      if (table() && isFree) changeTable(ws, table()!, { hasTotals: !table()!.isTotalsRow() });
    },
    () => {
      const { c1, r1, c2, r2 } = table()?.Ref ?? block();
      const range = new Range(c1, r1, Math.max(c1, c2 + below(3) - 1), r2 + below(5) - 2);
      const place = new Range(c1, range.r2, range.c2, range.r2 + 1);
      if (!table() || ws.checkShift(place, false, true) || !canResizeTable(ws, table()!, range)) return;
      growTable(ws, { table: table()!, range });
    },
    () => table()?.isTotalsRow() && setTotal(ws, table()!, 0, 1 + below(9)),
    () => addWatches(ws, block()),
    () => range().setBold(below(2) === 0),
    () => line(true).setBold(below(2) === 0),
    () => line(false).setBold(below(2) === 0),
    () => line(true).setStyle(ws.getCellFormat(below(9), below(5))),
    () => range().cleanFormat(),
    () => ws.getWholeRange().setBold(below(2) === 0),
    () => !ws.checkContents([block()]) && !table() && range().merge(),
    () =>
      changeNames(workbook, [
        ...workbook.dependencyFormulas.defNames,
        { Name: `N${below(1e9)}`, Ref: 'Other!$B$2', LocalSheetId: ws.getId(), Hidden: null },
      ]),
    () => other.setName(workbook.getUniqueSheetNameFrom(other.getName(), true)),
    () => workbook.aWorksheets.length < 4 && workbook.copyWorksheet(below(workbook.aWorksheets.length)),
    () => workbook.replaceWorksheet(0, workbook.aWorksheets.length - 1),
    () => ws.getCell3(below(9), 1).setHyperlink(Object.assign(new Hyperlink(), { Location: 'Other!B2' }), true),
    () => addComment(ws, below(9), below(4), 'Ann', 'Why?'),
    () => setValidation(ws, [block()], Object.assign(new CDataValidation(), { type: 4, formula1: 'Other!$B$1:$B$4' })),
  ];
}

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

const beside = {
  ...{ B1: '=Sheet1!A3+1', B2: '4', D1: '=SUM(Sheet1!A2:C9)' },
  ...{ F1: '=XLOOKUP(B2,Sheet1!A2:A12,Sheet1!B2:B12,"-")', F2: '=SUM(OFFSET(Sheet1!A2,1,1,2,2))', F3: '=F1&F2' },
  ...{ F4: '=ROW(Sheet1!B5)+ROW()', F5: '=SUBTOTAL(109,Sheet1!A2:A12)', F6: '=COUNTBLANK(Sheet1!A1:E9)' },
};
/** The results of all formulas, worked out anew whatever has changed. */
function calculateAll({ workbook }: Worksheet): void {
  workbook.dependencyFormulas.lockRecal();
  workbook.dependencyFormulas.unlockRecal(true);
}

it.each(Array.from({ length: 40 }, (_, start) => start))('takes back, does again and saves any edits (%i)', (start) => {
  const random = randomFrom(start);
  const below = (limit: number): number => Math.floor(random() * limit);
  const cells: Record<string, string> = { F2: '=A2*2', F3: '=SUM(A2:B4)', A1: 'One', B1: 'Two', C1: 'Three' };
  for (let row = 2; row <= 12; row++) for (const col of 'ABC') cells[col + row] = String(below(5));
  cells.C7 = '=SUM(A2:A4*B2:B4)';
  const { ws, workbook, history } = makeWorkbook(cells);
  const other = workbook.createWorksheet(null, 'Other');
  for (const [place, text] of Object.entries(beside)) other.getRange2(place)!.setValue(text);
  const edits = editsOf(ws, other, below);
  const states = [wholeState(ws)];
  for (let step = 0; step < 25; step++) {
    history.Create_NewPoint();
    history.StartTransaction();
    edits[below(edits.length)]!();
    for (const sheet of workbook.aWorksheets) sheet.followHeaders();
    history.EndTransaction();
    if (history.Is_LastPointEmpty()) continue;
    ws.setActiveNamedSheetView(null);
    states.push(wholeState(ws));
    calculateAll(ws);
    expect(wholeState(ws)).toBe(states.at(-1));
  }
  // The last edit may have been to look at another view.
  ws.setActiveNamedSheetView(null);
  expect(wholeState(reopen(workbook).getWorksheet(0)!)).toBe(states.at(-1));
  for (const state of states.slice(0, -1).reverse()) {
    history.Undo();
    expect(wholeState(ws)).toBe(state);
  }
  for (const state of states.slice(1)) {
    history.Redo();
    expect(wholeState(ws)).toBe(state);
  }
});
