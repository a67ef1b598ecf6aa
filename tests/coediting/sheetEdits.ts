/*
 * Makes named edits to a worksheet out of numbers that the caller supplies, so that equal
 * sequences of numbers give equal edits. A call of rareEdits draws one place and one block of
 * cells, which several entries share, and hands back functions that draw further numbers only when
 * they are run on a sheet. Entries that need a table, a pivot table, a drawing or the like look
 * for it first and leave the sheet alone without it. Some also stop at a small number of such
 * things, so that long runs do not pile them up. The number of entries is exported beside them,
 * for callers that pick one by its position.
 */
import { Range } from '#pravik/cell/base/Range.ts';
import { changeBelongings } from '#pravik/cell/belongings/followers.ts';
import { CFormControlPr } from '#pravik/cell/binary/controlItems.ts';
import { withPrintSettings } from '#pravik/cell/binary/printItems.ts';
import { seriesOfRange } from '#pravik/cell/charts/seriesOfRange.ts';
import { changeComment, commentsOf, removeComment, say } from '#pravik/cell/comments/CellComment.ts';
import { addControl, changeControl, controlsOf, removeControl } from '#pravik/cell/controls/SheetControl.ts';
import { DrawingBase } from '#pravik/cell/drawings/DrawingBase.ts';
import { setDrawings } from '#pravik/cell/drawings/sheetDrawings.ts';
import { promoteFromTo } from '#pravik/cell/fill/rangeFill.ts';
import { sourceOf } from '#pravik/cell/pivots/cache/readSource.ts';
import { applyAll, checkAll } from '#pravik/cell/pivots/changePivots.ts';
import { arrange, changePivot } from '#pravik/cell/pivots/layout/arrangePivot.ts';
import { addPivot } from '#pravik/cell/pivots/newPivot.ts';
import { pivotsOf } from '#pravik/cell/pivots/pivotsOf.ts';
import { protectSheet } from '#pravik/cell/protection/changeProtection.ts';
import { CUserProtectedRange } from '#pravik/cell/protection/userProtectedRanges.ts';
import { removeRule, setRuleRanges } from '#pravik/cell/rules/editRules.ts';
import type { Worksheet } from '#pravik/cell/sheet/Worksheet.ts';
import { insertSlicer } from '#pravik/cell/slicers/newSlicers.ts';
import { slicersOf } from '#pravik/cell/slicers/slicersOf.ts';
import { clearSparklines, setSparklineGroups, sparklineGroupsOf } from '#pravik/cell/sparklines/sheetSparklines.ts';
import { sparklineGroup } from '#pravik/cell/sparklines/sparklineGroup.ts';
import { RgbColor } from '#pravik/cell/styles/colors.ts';
import { Fill, PatternFill } from '#pravik/cell/styles/Fill.ts';
import { growTable, growthAt } from '#pravik/cell/tables/growTable.ts';
import { changeTable, removeTable, setTotal } from '#pravik/cell/tables/tableCommands.ts';
import { SheetMetrics } from '#pravik/cell/view/SheetMetrics.ts';
import { addWatches } from '#pravik/cell/watches/cellWatches.ts';
import { c_oKweChartTypeSettings as Kind } from '#pravik/common/base/codes/chartTypes.ts';
import { keptOf } from '#pravik/common/base/records/keptItems.ts';
import { newChart } from '#pravik/common/charts/presets/newChart.ts';
import { createShape } from '#pravik/common/shapes/create/createShape.ts';
import type { CGraphicObjectBase } from '#pravik/common/shapes/objects/CGraphicObjectBase.ts';

/**
 * The entries rely on a whole number from 0 up to, but not including, count: some pick from an
 * array with it, and wanted[random(3)] has nothing at 3.
 */
type Below = (count: number) => number;

/**
 * The object has to be in the drawing before takeFrame is called. setDrawings gets a new array, so
 * the list of the sheet is still the old one when it starts.
 */
export const addDrawing = (ws: Worksheet, object: CGraphicObjectBase): void => {
  const drawing = new DrawingBase(ws);
  drawing.graphicObject = object;
  drawing.takeFrame(new SheetMetrics(ws));
  setDrawings(ws, [...ws.Drawings, drawing]);
};

/** What people do to sheets besides typing, formatting and moving cells, each in a way of its own. */
export function rareEdits(random: Below): Readonly<Record<string, (ws: Worksheet) => unknown>> {
  // Drawn once per call of rareEdits, so the entries of one result work around the same place.
  // Rows go from 0 to 9 and columns from 0 to 4.
  const [row, col] = [random(10), random(5)];
  // Range takes columns before rows. With row 9, column 4 and the largest draws this is columns 4
  // to 5 and rows 9 to 12, so a block has one or two columns and one to three rows more or less at
  // random, four at most where random(3) could reach 3, which it does not: the last row is then
  // 11.
  const block = new Range(col, row, col + random(2), row + random(3));
  const print = (ws: Worksheet, settings: Parameters<typeof withPrintSettings>[1]): void =>
    changeBelongings(ws, () => {
      ws.kept = withPrintSettings(keptOf(ws), settings);
    });
  return {
    header: (ws) => print(ws, { oddHeader: `&L${random(9)}&C&P`, oddFooter: random(2) ? '&RPage &P' : '' }),
    margins: (ws) => print(ws, { left: 5 + random(20), orientation: random(2) }),
    pattern: (ws) => {
      const patternFill = Object.assign(new PatternFill(), {
        patternType: 3 + random(9),
        fgColor: new RgbColor(0x55aa),
      });
      ws.getRange3(block.r1, block.c1, block.r2, block.c2).setFill(Object.assign(new Fill(), { patternFill }));
    },
    control: (ws) => addControl(ws, new CFormControlPr()),
    // One draw in three removes the control, the others give it a value from 0 to 8. A function
    // that returns 0 every time therefore removes it.
    changeControl: (ws) => {
      const [control] = controlsOf(ws);
      if (control) random(3) ? changeControl(control, { val: random(9) }) : removeControl(control);
    },
    // Takes its values from the first three columns of the row and shows them in column 8 of that
    // row, which is the column that changeSparkline clears.
    sparkline: (ws) => {
      const group = new sparklineGroup();
      group.setSparklinesFromRange({ ws, range: new Range(0, row, 2, row) }, new Range(8, row, 8, row));
      setSparklineGroups(ws, [...sparklineGroupsOf(ws), group]);
    },
    changeSparkline: (ws) => {
      const groups = [...sparklineGroupsOf(ws)];
      if (!groups.length || random(3) === 0) return clearSparklines(ws, [new Range(8, 0, 8, row)]);
      // The change is made to a clone, so the group that the sheet holds is still as it was when
      // setSparklineGroups gets the new list.
      const changed = groups[0]!.clone();
      changed.high = random(2) === 0;
      return setSparklineGroups(ws, [changed, ...groups.slice(1)]);
    },
    slicer: (ws) => {
      const [table] = ws.TableParts;
      if (table && slicersOf(ws).length < 3) insertSlicer(ws, ws, table, random(table.TableColumns.length));
    },
    tableLook: (ws) => {
      const [table] = ws.TableParts;
      if (!table) return;
      // All three are built before one is chosen, so a run takes four numbers whichever it is. If
      // each draw gives 1, the choice is the style TableStyleLight2.
      const wanted = [
        { hasColumnStripes: random(2) === 0 },
        { style: `TableStyleLight${1 + random(9)}` },
        { hasRowStripes: random(2) === 0 },
      ];
      changeTable(ws, table, wanted[random(3)]!);
    },
    totals: (ws) => {
      const [table] = ws.TableParts;
      // The zeros only let the destructuring go through without a table; the next condition looks
      // at the table first and leaves before they are used.
      const { c1, c2, r2 } = table?.Ref ?? { c1: 0, c2: 0, r2: 0 };
      if (!table || ws.checkShift(new Range(c1, r2 + 1, c2, r2 + 1), false, true)) return;
      if (table.isTotalsRow() && random(2)) setTotal(ws, table, 0, 1 + random(9));
      else changeTable(ws, table, { hasTotals: !table.isTotalsRow() });
    },
    grow: (ws) => {
      const { c1 = 0, r2 = 0 } = ws.TableParts[0]?.Ref ?? {};
      // Asked before the value is written, so a sheet on which nothing can grow there stays as it
      // is. For a table in A1:A4 the cell is A5.
      const growth = growthAt(ws, r2 + 1, c1);
      if (!growth) return;
      ws.getCell3(r2 + 1, c1).setValue('7');
      growTable(ws, growth);
    },
    noTable: (ws) => random(4) === 0 && ws.TableParts[0] && removeTable(ws, ws.TableParts[0]),
    pivot: (ws) => {
      const area = new Range(0, 0, 2, 7);
      // Two pivot tables at most, and only on the first sheet. They start at column 20 and column
      // 30, both in row 20.
      const source = pivotsOf(ws).length < 2 && ws.workbook.aWorksheets[0] === ws ? sourceOf(ws, area) : null;
      const start = 20 + 10 * pivotsOf(ws).length;
      if (source) addPivot(ws, new Range(start, 20, start, 20), source, { ref: 'A1:C8', sheet: ws.getName() });
    },
    arrangePivot: (ws) => {
      const [pivot] = pivotsOf(ws);
      if (!pivot) return;
      const { changes, caches } = changePivot(ws, pivot, {
        change: (table, cache) => arrange(table, cache, { rows: [random(3)], hasRowTotals: random(2) === 0 }),
      });
      // The changes are prepared first and reach the workbook only if the check of all of them
      // gives 0.
      if (checkAll(changes) === 0) applyAll(ws.workbook, changes, caches);
    },
    shape: (ws) =>
      ws.Drawings.length < 5 && addDrawing(ws, createShape('rect', { x: row * 5, y: col * 9, width: 20, height: 10 })),
    chart: (ws) => {
      if (ws.Drawings.length >= 5) return;
      const series = seriesOfRange(ws, new Range(0, 0, 1, 5), Kind.barNormal);
      const chart = newChart(Kind.barNormal, { x: 10, y: 10 + row, width: 80, height: 50 }, series);
      if (chart) addDrawing(ws, chart);
    },
    moveDrawing: (ws) => {
      // The draw can lie beyond the end of the list; there is no drawing then, and nothing moves.
      const drawing = ws.Drawings[random(3)];
      if (!drawing?.graphicObject?.spPr?.xfrm) return;
      const metrics = new SheetMetrics(ws);
      // Drawing and object are brought together with the same metrics before and after the move,
      // and the frame is taken last, since it has to follow the new offset.
      drawing.place(metrics);
      drawing.graphicObject.spPr.xfrm.setOffX(random(60));
      drawing.takeFrame(metrics);
      setDrawings(ws, ws.Drawings, new Map([[drawing, true]]));
    },
    noDrawing: (ws) => ws.Drawings.length > 1 && setDrawings(ws, ws.Drawings.slice(1)),
    reply: (ws) => {
      const said = commentsOf(ws)[random(3)];
      if (!said) return;
      if (random(3))
        changeComment(ws, said.row, said.col, (thread) => void thread.replies.push(say(ws.workbook, 'Ann', 'Yes')));
      else removeComment(ws, said.row, said.col);
    },
    ruleRange: (ws) => (random(3) ? setRuleRanges(ws, 1, [block]) : removeRule(ws, 1)),
    protect: (ws) => random(4) === 0 && protectSheet(ws, null, new Set(['sort'])),
    people: (ws) =>
      ws.editUserProtectedRanges(null, Object.assign(new CUserProtectedRange(), { sqref: [block] }), true),
    watch: (ws) => addWatches(ws, block),
    view: (ws) => ws.aNamedSheetViews.length < 3 && ws.addNamedSheetView(),
    fill: (ws) => {
      // The block goes on downwards by one to three rows: rows 3 to 5 become 3 to 6 at least and 3
      // to 8 at most.
      const to = new Range(block.c1, block.r1, block.c2, block.r2 + 1 + random(3));
      if (!ws.mergeManager.getAny(to) && !ws.checkContents([to])) promoteFromTo(block, ws, to, ws);
    },
  };
}

/**
 * Building the entries runs none of them, so a constant function will do and no sheet is needed.
 */
export const rareEditCount = Object.keys(rareEdits(() => 0)).length;
