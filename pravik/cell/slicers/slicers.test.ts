/*
 * Tests slicers and timelines from their insertion to the saved file. Before each test a workbook
 * gets a table of five records on its first sheet and a pivot table made from it on the second.
 * The tests change these in steps that can be undone one by one, then compare short texts: the
 * rows of the report, the buttons of a slicer, or what a saved and reopened copy holds. Records
 * are replaced on change, so the helpers look up tables, pivot tables and caches anew instead of
 * holding on to them.
 */
import { beforeEach, expect, it } from 'vitest';
import '../../common/index.ts';
import '../../word/index.ts';
import '../index.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { UniNvPr } from '../../common/format/shape/nonVisual.ts';
import { createShape } from '../../common/shapes/create/createShape.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import { Range } from '../base/Range.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { DrawingBase } from '../drawings/DrawingBase.ts';
import { setDrawings } from '../drawings/sheetDrawings.ts';
import type { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import { sourceOf } from '../pivots/cache/readSource.ts';
import { applyAll } from '../pivots/changePivots.ts';
import { followPivots } from '../pivots/following/followPivots.ts';
import { arrange, changePivot, type PivotSettings } from '../pivots/layout/arrangePivot.ts';
import { addPivot } from '../pivots/newPivot.ts';
import { pivotsOf } from '../pivots/pivotsOf.ts';
import { type Refreshing, refreshPivots } from '../pivots/refreshPivots.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { addTable } from '../tables/tableCommands.ts';
import { openXlsx, savedAndOpened, savedPart } from '../testing/files.ts';
import { shownRows, stepWithReports } from '../testing/pivotReports.ts';
import { makeWorkbook } from '../testing/workbooks.ts';
import { SheetMetrics } from '../view/SheetMetrics.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { chooseDays, chooseItems } from './chooseItems.ts';
import { chooseInColumn, itemsOfColumn } from './columnItems.ts';
import { FilterFrame } from './FilterFrame.ts';
import { insertPivotSlicer, insertSlicer, insertTimeline, listForSlicers } from './newSlicers.ts';
import { withPivots } from './pivotLinks.ts';
import { placeSlicers, viewBehind } from './placeSlicers.ts';
import { contentOf, slicerNamed } from './slicerFace.ts';
import { slicerStylesOf } from './slicerStyles.ts';
import { allViews, filterCachesOf, replaceFilterCache, slicerCachesOf, timelineCachesOf } from './slicersOf.ts';
import { dayOf } from './timelineDays.ts';
import { timelineStylesOf } from './timelineStyles.ts';

/**
 * The days are serial numbers: 45292 is 2024-01-01, 45323 and 45352 are the first of February and
 * of March, and the last two lie in 2025. The sums are powers of two, so a total tells which
 * records are in it: 5 can only be 1 and 4.
 */
const list = ['Day,Who,Sum', '45292,Ann,1', '45323,Bob,2', '45352,Ann,4', '45658,Cid,8', '45689,Bob,16'];
/**
 * The places serve as columns of the table and as fields of the pivot cache alike.
 */
const [day, who, sum] = [0, 1, 2];

let workbook: Workbook;
let data: Worksheet;
let report: Worksheet;
let history: SpreadsheetHistory;

const step = (change: () => void): void => stepWithReports(workbook, history, change);
/**
 * A refused or partly skipped refresh fails the test here, before anything is applied.
 */
const apply = ({ changes, caches, error, skipped }: Refreshing): void => {
  expect([error, skipped]).toEqual([0, 0]);
  applyAll(workbook, changes, caches);
};
const pivotOn = (ws: Worksheet) => ({ ws, pivot: pivotsOf(ws)[0]! });
const table = () => data.TableParts[0]!;

function show(ws: Worksheet, names: readonly string[], isTimeline = false): void {
  // The frames get their places from a fixed view of 200 by 150, so the tests don't depend on a
  // window.
  const metrics = new SheetMetrics(ws);
  const frames = placeSlicers(names, isTimeline, { x: 0, y: 0, w: 200, h: 150 });
  const drawings = frames.map((frame) => {
    const drawing = new DrawingBase(ws);
    // The drawing needs its object before it can take the place from it.
    drawing.graphicObject = frame;
    drawing.takeFrame(metrics);
    return drawing;
  });
  // The list is replaced as a whole, so the drawings that are there already have to be passed
  // along.
  setDrawings(ws, [...ws.Drawings, ...drawings]);
}
const addToPivot = (ws: Worksheet, field: string, isTimeline = false): void =>
  step(() => {
    // The field is prepared first, and the pivot table is looked up again for the insertion, which
    // so works with what the change has left.
    apply(listForSlicers(pivotOn(ws), [field]));
    show(ws, [(isTimeline ? insertTimeline : insertPivotSlicer)(ws, pivotOn(ws), field)], isTimeline);
  });
/**
 * The table is on the data sheet in any case; the first parameter is the sheet that shows the
 * slicer.
 */
const addToTable = (ws: Worksheet, colId: number): void =>
  step(() => show(ws, [insertSlicer(ws, data, table(), colId)]));

/** The cells of a report, from its first row on. */
const rowsOf = (ws: Worksheet): string[] => shownRows(ws, pivotsOf(ws)[0]!.table.range!, ' ');
/** The buttons of a slicer: chosen ones with a star, those without data in brackets. */
const buttons = (ws: Worksheet, name: string): string =>
  contentOf(workbook, slicerNamed(ws, name)!.cache)
    .buttons.map(({ text, isChosen, hasData }) => (hasData ? text : `(${text})`) + (isChosen ? '*' : ''))
    .join(' ');

/** All that there is of slicers in the file: each needs the others. */
function inFile(): string {
  // What follows looks at the reopened copy and not at the workbook in memory, so something that
  // isn't saved, or is saved without its counterpart, shows up.
  const saved = savedAndOpened(workbook);
  const views = allViews(saved).map(({ view }) => `${view.name}:${view.cache}`);
  const frames = saved.aWorksheets.flatMap((ws) =>
    ws.Drawings.flatMap(({ graphicObject }) => (graphicObject instanceof FilterFrame ? graphicObject.name : [])),
  );
  // A link to a sheet that isn't there would read as undefined behind the @, and so fail the
  // comparison.
  const caches = filterCachesOf(saved).map(({ name, sourceName, pivotTables }) =>
    [
      name,
      sourceName,
      ...pivotTables.map(
        (one) => `${one.name}@${saved.aWorksheets.find(({ fileId }) => fileId === one.tabId)?.getName()}`,
      ),
    ].join(' '),
  );
  const names = saved.dependencyFormulas.defNames.map(({ Name }) => Name);
  // Compared as sets, because the order of drawings and views doesn't matter. Frames inside groups
  // aren't looked for.
  expect(new Set(frames)).toEqual(new Set(allViews(saved).map(({ view }) => view.name)));
  // Every cache has a defined name equal to its own, and the workbook has no other defined names.
  expect(names.toSorted()).toEqual(
    filterCachesOf(saved)
      .map(({ name }) => name)
      .toSorted(),
  );
  return [...views, ...caches].join(', ');
}

beforeEach(() => {
  startCalculation();
  const cells = list.flatMap((line, row) =>
    line.split(',').map((text, col) => [`${'ABC'[col]}${row + 1}`, text] as const),
  );
  ({ workbook, ws: data, history } = makeWorkbook(Object.fromEntries(cells)));
  data.getRange2('A2:A6')!.setNumFormat('yyyy-mm-dd');
  // Columns 0 to 2 and rows 0 to 5, which is A1:C6 with the header.
  step(() => void addTable(data, new Range(0, 0, 2, 5), true, 'TableStyleMedium2'));
  report = workbook.createWorksheet();
  const source = sourceOf(data, table().Ref!)!;
  // The day is on no axis, so tests can filter by a field that the report doesn't show.
  const settings: Partial<PivotSettings> = {
    rows: [who],
    values: [{ field: sum, name: 'S', way: 'sum', shownAs: 'normal' }],
  };
  // An empty pivot table is put at A3 and arranged within the same step, so one undo would take
  // back both.
  const add = (ws: Worksheet): void =>
    step(() => {
      addPivot(ws, new Range(0, 2, 0, 2), source, { name: table().DisplayName! });
      apply(changePivot(ws, pivotsOf(ws)[0]!, { change: (own, cache) => arrange(own, cache, settings) }));
    });
  add(report);
});

it('filters a pivot table by its slicers, which tell items without data; undo brings all back', () => {
  addToPivot(report, 'Who');
  addToPivot(report, 'Sum');
  expect(buttons(report, 'Who')).toBe('Ann* Bob* Cid*');
  // The numbers are places in the pivot cache, not among the buttons as shown. The cache is looked
  // up for each choice, because the one before has replaced it.
  const choose = (name: string, ...places: number[]): void =>
    step(() => apply(chooseItems(workbook, slicerNamed(report, name)!.cache, new Set(places))));
  choose('Who', 0);
  // Ann has the records 1 and 4, hence 5. The first row is cut off, as it holds the headings.
  expect(rowsOf(report).slice(1)).toEqual(['Ann 5', 'Grand Total 5']);
  // A slicer's own choice doesn't take data from its other items: Bob and Cid have no brackets.
  // The other slicer loses 2, 8 and 16, which move behind the rest but stay chosen, since nothing
  // was chosen there.
  expect([buttons(report, 'Who'), buttons(report, 'Sum')]).toEqual(['Ann* Bob Cid', '1* 4* (2)* (8)* (16)*']);
  // A field that stands on no axis counts, too.
  choose('Sum', 2);
  // Place 2 among 1, 2, 4, 8, 16 is the 4. Just Ann has it, so the other two now lack data.
  expect(rowsOf(report).slice(1)).toEqual(['Ann 4', 'Grand Total 4']);
  expect(buttons(report, 'Who')).toBe('Ann* (Bob) (Cid)');
  // Two choices were made, so two undos lead back to the full report with the slicers still in
  // place.
  history.Undo();
  history.Undo();
  expect(rowsOf(report).slice(1)).toEqual(['Ann 5', 'Bob 18', 'Cid 8', 'Grand Total 31']);
  expect(buttons(report, 'Who')).toBe('Ann* Bob* Cid*');
});

it('shows days of a pivot table by its timeline, and keeps them in the file', () => {
  addToPivot(report, 'Day', true);
  const [cache] = timelineCachesOf(workbook);
  expect(cache!.state).toMatchObject({ selection: null, bounds: { startDate: '2024-01-01T00:00:00' } });
  // Months count from 0, so these are the first of February and the first of March. Both ends
  // belong to the span: Bob's 2 and Ann's 4 stay, which makes 6.
  const days = { first: dayOf(2024, 1), last: dayOf(2024, 2) };
  step(() => apply(chooseDays(workbook, cache!, days)));
  expect(rowsOf(report).slice(1)).toEqual(['Ann 4', 'Bob 2', 'Grand Total 6']);
  const saved = savedPart(workbook, 'xl/timelineCaches/timelineCache1.xml');
  expect(saved).toContain('<x15:selection startDate="2024-02-01T00:00:00" endDate="2024-03-01T00:00:00"/>');
  // The filter in the file holds the day as a serial number, 45323 for 2024-02-01, while the
  // selection above is written as dates.
  expect(saved).toMatch(/<x15:pivotFilter [^>]*useWholeDay="1"[^>]*><x15:autoFilter ref="A1">.* val="45323"/);
  // A refresh keeps the choice.
  step(() => apply(refreshPivots(workbook, [pivotsOf(report)[0]!])));
  // The headings, Ann, Bob and the total; Cid's record of 2025 is still filtered out.
  expect(rowsOf(report)).toHaveLength(4);
  // Null takes the choice away, and Cid's row makes it five again. The cache from above is out of
  // date by now, so it is asked for anew.
  step(() => apply(chooseDays(workbook, timelineCachesOf(workbook)[0]!, null)));
  expect(rowsOf(report)).toHaveLength(5);
});

it('shows and sets the filter of a table’s column', () => {
  addToTable(data, who);
  addToTable(data, sum);
  expect(buttons(data, 'Who')).toBe('Ann* Bob* Cid*');
  const items = itemsOfColumn(data, table(), who);
  // The slice holds one item, Bob, at place 1.
  step(() => chooseInColumn(data, table(), who, items.slice(1, 2)));
  // Rows count from 0 with the header as row 0, so Bob's records are in rows 2 and 5.
  expect([1, 2, 3, 4, 5].filter((row) => !data.getRowHidden(row))).toEqual([2, 5]);
  // The same rule as for pivot tables: the filtered column keeps data for its unchosen items,
  // while the other column shows 1, 4 and 8 without data and behind.
  expect([buttons(data, 'Who'), buttons(data, 'Sum')]).toEqual(['Ann Bob* Cid', '2* 16* (1)* (4)* (8)*']);
  // Choosing every item amounts to no filter, and Ann's first row is visible again.
  step(() => chooseInColumn(data, table(), who, itemsOfColumn(data, table(), who)));
  expect(data.getRowHidden(1)).toBe(false);
});

it('leaves no slicer without what it filters, its drawing and its name, whatever happens to these', () => {
  const second = workbook.createWorksheet();
  step(() => {
    addPivot(second, new Range(0, 2, 0, 2), sourceOf(data, table().Ref!)!, { name: table().DisplayName! });
    // The second report has the same source but another arrangement, so the two can share a slicer
    // without being alike.
    apply(
      changePivot(second, pivotsOf(second)[0]!, { change: (own, cache) => arrange(own, cache, { rows: [who, day] }) }),
    );
  });
  addToPivot(report, 'Who');
  step(() => {
    const [cache] = slicerCachesOf(workbook);
    // One cache now filters both pivot tables. Removing one of them later must cost the link and
    // not the slicer.
    replaceFilterCache(workbook, cache!, withPivots(cache!, [pivotOn(report), pivotOn(second)]));
  });
  addToTable(data, who);
  const whole = inFile();
  // The table's slicer comes first, as its sheet does. Its cache became Slicer_Who1 because
  // Slicer_Who was taken.
  expect(whole).toBe(
    'Who 1:Slicer_Who1, Who:Slicer_Who, Slicer_Who Who PivotTable1@Sheet2 PivotTable2@Sheet3, Slicer_Who1 Who',
  );
  // Each expected text is remembered, so that the loop at the end can walk back through them.
  const states = [whole];
  const check = (change: () => void, expected: string): void => {
    step(change);
    expect(inFile()).toBe(expected);
    states.push(expected);
  };
  const both = 'Who 1:Slicer_Who1, Who:Slicer_Who, ';
  // The new header changes the source name of the table's cache. The name of that cache stays, and
  // so does the pivot field, which still is Who.
  check(() => {
    data.getRange2('B1')!.setValue('Name');
    data.followHeaders();
  }, `${both}Slicer_Who Who PivotTable1@Sheet2 PivotTable2@Sheet3, Slicer_Who1 Name`);
  // The link to the second report goes with its sheet, while the first one keeps the cache alive.
  check(
    () => workbook.removeWorksheet(second.getIndex()),
    `${both}Slicer_Who Who PivotTable1@Sheet2, Slicer_Who1 Name`,
  );
  // Without its column the table's slicer vanishes along with its cache. The one of the pivot
  // table isn't touched.
  check(() => data.removeCols(1, 1), 'Who:Slicer_Who, Slicer_Who Who PivotTable1@Sheet2');
  // Removing the drawing removes the slicer, its cache and its defined name, so nothing is left in
  // the text.
  check(() => setDrawings(report, []), '');
  // The last state is the present one and is left out; the other four are reached by one undo
  // each.
  for (const state of states.toReversed().slice(1)) {
    history.Undo();
    expect(inFile()).toBe(state);
  }
});

it('deletes the slicers of a table, of a pivot table and of its fields, with all that belongs to them', () => {
  addToPivot(report, 'Who');
  addToPivot(report, 'Sum');
  addToPivot(report, 'Day', true);
  addToTable(data, who);
  const left = (change: () => void): string => {
    step(change);
    const found = allViews(workbook).map(({ view }) => view.cache);
    // Called for the expectations inside it: after each deletion the file has to be consistent.
    // Its text isn't used.
    inFile();
    return found.join(' ');
  };
  const { name } = pivotsOf(report)[0]!.table;
  // The first name and the blank behind it have 12 characters, so cutting these off below leaves
  // the three of the pivot table.
  const all = 'Slicer_Who1 Slicer_Who Slicer_Sum NativeTimeline_Day';
  expect(left(() => {})).toBe(all);
  expect(left(() => workbook.deleteSlicersByTable(table().DisplayName!))).toBe(all.slice(12));
  const fields = new Set(['Sum']);
  // Sum is the one field given, so the slicer of Who and the timeline of Day remain.
  expect(left(() => workbook.deleteSlicersByPivotTableAndFields(report.getId(), name, fields))).toBe(
    'Slicer_Who NativeTimeline_Day',
  );
  expect(left(() => workbook.onTimelineCacheDelete(timelineCachesOf(workbook)[0]!))).toBe('Slicer_Who');
  expect(left(() => workbook.deleteSlicersByPivotTable(report.getId(), name))).toBe('');
});

it('filters what is on its own sheet when that is copied, and follows a report to another one', () => {
  addToPivot(report, 'Who');
  step(() => void workbook.copyWorksheet(report.getIndex()));
  // The copy is the sheet that is neither of the two known ones.
  const copy = workbook.aWorksheets.find((ws) => ![data, report].includes(ws))!;
  const own = 'Slicer_Who1 Who PivotTable1@Sheet2 (1)';
  // The copied slicer has a cache of its own, linked to the pivot table on the copy, and the
  // original still filters the original.
  const copied = `Who:Slicer_Who, Who 1:Slicer_Who1, Slicer_Who Who PivotTable1@Sheet2, ${own}`;
  expect(inFile()).toBe(copied);
  // A3:B7 holds the report with its headings, three names and the total; it goes to F3:G7 on the
  // copy.
  step(() => report._moveRange(new Range(0, 2, 1, 6), new Range(5, 2, 6, 6), false, copy));
  // The moved report is renamed, as the copy has a PivotTable1 already, and the link follows both
  // the sheet and the name. The comma in the pattern makes sure that the original's link is the
  // one replaced.
  expect(inFile()).toBe(copied.replace('PivotTable1@Sheet2,', 'PivotTable1 2@Sheet2 (1),'));
  // The moved report was all that the first slicer filtered, so that slicer goes, although it is
  // on another sheet.
  step(() => copy._deletePivotTable(pivotsOf(copy).find(({ table: { name } }) => name.endsWith(' 2'))!));
  expect(inFile()).toBe(`Who 1:Slicer_Who1, ${own}`);
  // The first undo brings back the deleted report, the second moves it home.
  history.Undo();
  history.Undo();
  expect(inFile()).toBe(copied);
  // Undoing and redoing the copying itself must give the same names and links again.
  history.Undo();
  history.Redo();
  expect(inFile()).toBe(copied);
});

it('gives copies of a sheet and of its drawings slicers of their own', () => {
  addToTable(data, who);
  step(() => {
    const { list: bytes } = data.Drawings[0]!;
    // The record that belongs to the drawing is found by identity: both hold the very same bytes.
    const [record] = keptOf(data).filter((one) => one.bytes === bytes);
    // The slice makes bytes of its own for the second record, so the two drawings are alike but
    // not the same object.
    data.kept = [...keptOf(data), { item: record!.item, bytes: bytes!.slice() }];
  });
  // After saving and opening there are two slicers with different names, which share one cache.
  expect(inFile()).toBe('Who:Slicer_Who, Who 1:Slicer_Who, Slicer_Who Who');
});

it('takes a slicer out of its group, and leaves what else is in that', () => {
  addToTable(data, who);
  step(() => {
    const [drawing] = data.Drawings;
    const slicer = drawing!.graphicObject!;
    const group = new CGroupShape();
    group.setBDeleted(false);
    group.setNvGrpSpPr(new UniNvPr());
    group.setTransformParams(0, 0, 90, 90, 0, false, false);
    // Both directions have to be set: the group lists its members, and each member knows its
    // group.
    for (const member of [createShape('rect', { x: 0, y: 0, width: 20, height: 20 }), slicer]) {
      group.addToSpTree(undefined, member);
      member.setGroup(group);
    }
    drawing!.graphicObject = group;
    setDrawings(data, [drawing!], new Map([[drawing!, true]]));
  });
  // Grouping must not count as removing the slicer, so its cache is still there.
  expect(slicerCachesOf(workbook)).toHaveLength(1);
  step(() => data.removeCols(1, 1));
  expect(inFile()).toBe('');
  const [left] = savedAndOpened(workbook).aWorksheets[0]!.Drawings;
  // The rectangle is left in the group once the column, and the slicer with it, has gone.
  expect((left!.graphicObject as CGroupShape).spTree).toHaveLength(1);
});

// All three styles are called Own, and the formats at place 0 are italic, bold and struck through,
// each in another list. A look that took its format from the wrong list would show it.
it('has the styles of a file beside those that every workbook offers', () => {
  const book = openXlsx({
    sheet: '<sheetData/>',
    styles:
      '<dxfs count="1"><dxf><font><i/></font></dxf></dxfs><tableStyles count="1"><tableStyle name="Own" pivot="0" table="0" count="1"><tableStyleElement type="headerRow" dxfId="0"/></tableStyle></tableStyles><extLst><ext uri="{46BE6895-7355-4a93-B00E-2C351335B9C9}"><x14:dxfs count="1"><dxf><font><b/></font></dxf></x14:dxfs></ext><ext uri="{EB79DEF2-80B8-43e5-95BD-54CBDDF9020C}"><x14:slicerStyles defaultSlicerStyle="Own"><x14:slicerStyle name="Own"><x14:slicerStyleElements><x14:slicerStyleElement type="selectedItemWithData" dxfId="0"/></x14:slicerStyleElements></x14:slicerStyle></x14:slicerStyles></ext><ext uri="{46F421CA-312F-682f-3DD2-61675219B42D}"><x15:dxfs count="1"><dxf><font><strike/></font></dxf></x15:dxfs></ext><ext uri="{9260A510-F301-46a8-8635-F512D64BE5F5}"><x15:timelineStyles defaultTimelineStyle="Own"><x15:timelineStyle name="Own"><x15:timelineStyleElements><x15:timelineStyleElement type="periodLabel1" dxfId="0"/></x15:timelineStyleElements></x15:timelineStyle></x15:timelineStyles></ext></extLst>',
  });
  const styles = slicerStylesOf(book);
  // The 14 offered styles and the one of the file.
  expect([styles.usual, styles.names.length]).toEqual(['Own', 15]);
  const { selectedItemWithData, headerRow } = styles.get(null);
  // Bold comes from the list for slicers, italic from the table style that tells the header.
  expect([selectedItemWithData?.font?.b, headerRow?.font?.i]).toEqual([true, true]);
  // Dark2 is the second of the dark styles, whose accents begin at 4, hence 5.
  expect(styles.get('SlicerStyleDark2').selectedItemWithData?.fill?.bg()).toMatchObject({ theme: 5 });
  // Read from a saved and reopened copy, so this shows as well that the styles outlast saving.
  const timelines = timelineStylesOf(savedAndOpened(book));
  const { periodLabel1, headerRow: header } = timelines.get(null);
  expect([timelines.names.length, periodLabel1?.font?.s, header?.font?.i]).toEqual([13, true, true]);
  expect(timelines.get('TimeSlicerStyleDark2').selectedTimeBlock?.fill?.bg()).toMatchObject({ theme: 5 });
});

it('keeps the slicers of a file that lacks what they filter, and shows them empty', () => {
  // Neither this sheet number nor the pivot cache 9 and the item 99 further down exist in the
  // file.
  const links = '<x14:pivotTables><x14:pivotTable tabId="7" name="P"/></x14:pivotTables>';
  const book = openXlsx({
    sheet:
      '<sheetData/><extLst><ext uri="{A8765BA9-456A-4dab-B4F3-ACF838C121DE}"><x14:slicerList><x14:slicer r:id="s"/></x14:slicerList></ext></extLst>',
    sheetLinks: [['s', 'http://schemas.microsoft.com/office/2007/relationships/slicer', '../slicers/s.xml']],
    workbook:
      '<extLst><ext uri="{BBE1A952-AA13-448e-AADC-164F8A28A991}"><x14:slicerCaches><x14:slicerCache r:id="c"/></x14:slicerCaches></ext></extLst>',
    workbookLinks: [['c', 'http://schemas.microsoft.com/office/2007/relationships/slicerCache', 'slicerCaches/c.xml']],
    parts: {
      'xl/slicers/s.xml': '<x14:slicers><x14:slicer name="S" cache="C" rowHeight="241300"/></x14:slicers>',
      'xl/slicerCaches/c.xml': `<x14:slicerCacheDefinition name="C" sourceName="f">${links}<x14:data><x14:tabular pivotCacheId="9"><x14:items><x14:i x="99" s="1"/></x14:items></x14:tabular></x14:data></x14:slicerCacheDefinition>`,
    },
  });
  const [ws] = book.aWorksheets;
  // Following pivot tables has to cope with the dangling link, too, and must not fail or drop the
  // slicer.
  followPivots(book)([]);
  expect(contentOf(book, slicerNamed(ws!, 'S')!.cache)).toEqual({ buttons: [], isUsable: false });
});

it('puts new slicers into the middle of the view, or behind what they would cover there', () => {
  const seen = { x: 0, y: 0, w: 200, h: 150 };
  const report = { x: 0, y: 5, w: 80, h: 400 };
  const chart = { x: 84, y: 60, w: 10, h: 10 };
  const mirrored = { ...seen, x: -200 };
  const placed = (view: typeof seen, taken: readonly (typeof seen)[]): number[] =>
    placeSlicers(['a', 'b', 'c'], false, viewBehind(3, false, view, taken)).map(({ spPr }) =>
      Number(spPr!.xfrm!.offX!.toFixed(1)),
    );
  // The three stand 10 apart.
  expect(placed(seen, [])).toEqual([59.6, 69.6, 79.6]);
  // The report reaches to 80 and the chart from 84 to 94, so the middle would cover the report.
  // The first slicer goes to 97, 3 behind the chart.
  expect(placed(seen, [report, chart])).toEqual([97, 107, 117]);
  // In a mirrored view x runs from -200 to 0 and behind means further left. The rightmost of the
  // three starts below -130.8, which leaves 50.8 free before the report at -80.
  expect(Math.max(...placed(mirrored, [{ ...report, x: -80 }]))).toBeLessThan(-80 - 50.8);
});
