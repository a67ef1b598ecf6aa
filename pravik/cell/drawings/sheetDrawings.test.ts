/*
 * Opens workbooks with a few anchored drawings, changes the drawings or the cells around them, and
 * checks the anchors in memory, the saved drawing part and the way back through undo and redo.
 * Changes to a drawing take one path: it is placed by the metrics of the sheet, its frame is
 * altered, the frame is tied to cells again, and setDrawings makes that part of the step under
 * way. Later tests open a second workbook with a connector between two drawings, and follow the
 * numbers by which the file joins them. The helpers read the shared workbook and sheet when they
 * are called, so a test may put others in their place.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import '../../common/index.ts';
import '../../word/index.ts';
import '../index.ts';
import { c_oKweCellAnchorType } from '../../common/base/codes/binary/spreadsheetDrawings.ts';
import { c_oKweSortOptions } from '../../common/base/codes/sorting.ts';
import { setHistory } from '../../common/base/globals.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { followPlaced } from '../../common/interaction/connectors/connectedDrawings.ts';
import { joinConnectors } from '../../common/shapes/binary/drawingNumbers.ts';
import { endsOf } from '../../common/shapes/connectors/followJoints.ts';
import type { CConnectionShape } from '../../common/shapes/objects/CConnectionShape.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import { copyTogether } from '../../common/shapes/transfer/copyTogether.ts';
import { Range } from '../base/Range.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { AutoFilter } from '../tables/AutoFilter.ts';
import { Filters } from '../tables/columnFilters.ts';
import { filterColumn, filtersOf, setFilter } from '../tables/filterRows.ts';
import { openXlsx, savedPart } from '../testing/files.ts';
import { mmPerPixel, SheetMetrics } from '../view/SheetMetrics.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { DrawingBase } from './DrawingBase.ts';
import { ShownDrawings } from './ShownDrawings.ts';
import { setDrawings } from './sheetDrawings.ts';

const end = (name: string, col: number, row: number): string =>
  `<xdr:${name}><xdr:col>${col}</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${row}</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:${name}>`;
/** Each says something that nobody here reads. */
const box = (id: number, name: string, hidden = ''): string =>
  `<xdr:sp macro="" textlink=""><xdr:nvSpPr><xdr:cNvPr id="${id}" name="${name}"${hidden}/><xdr:cNvSpPr/></xdr:nvSpPr><xdr:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="9" cy="9"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom><a:extLst><a:ext uri="{own}"/></a:extLst></xdr:spPr></xdr:sp><xdr:clientData/>`;
/**
 * On rows and columns counted from 0, the first two cover rows 4 to 7 and end exactly where row 8
 * begins. The third has a size in place of an end: 609600 by 190500 units are 64 by 20 pixels, at
 * 9525 units to a pixel.
 */
const anchors = [
  `<xdr:twoCellAnchor editAs="oneCell">${end('from', 1, 4)}${end('to', 3, 8)}${box(2, 'fixed')}</xdr:twoCellAnchor>`,
  `<xdr:twoCellAnchor>${end('from', 4, 4)}${end('to', 6, 8)}${box(3, 'free')}</xdr:twoCellAnchor>`,
  `<xdr:oneCellAnchor>${end('from', 7, 4)}<xdr:ext cx="609600" cy="190500"/>${box(4, 'hidden', ' hidden="1"')}</xdr:oneCellAnchor>`,
];

let workbook: Workbook;
let ws: Worksheet;
let history: SpreadsheetHistory;
const saved = (): string => savedPart(workbook, 'xl/drawings/drawing1.xml');
const nameOf = ({ graphicObject }: DrawingBase): string => graphicObject!.getCNvProps()!.name!;

beforeEach(() => {
  // Opening must not be recorded, and the history needs the finished workbook, so it is set only
  // after that.
  setHistory(null);
  workbook = openXlsx({
    sheet: '<sheetData><row r="5"><c r="A5"><v>3</v></c></row></sheetData><drawing r:id="d"/>',
    sheetLinks: [['d', 'drawing', '../drawings/drawing1.xml']],
    parts: { 'xl/drawings/drawing1.xml': `<xdr:wsDr>${anchors.join('')}</xdr:wsDr>` },
  });
  ws = workbook.getWorksheet(0)!;
  history = new SpreadsheetHistory(workbook);
  setHistory(history);
});

/** Moves a drawing as a drag does, and ties it to the cells there. */
function move(drawing: DrawingBase, dx: number, dy = 0): void {
  const metrics = new SheetMetrics(ws);
  // The frame in the file is at 0,0 whatever the anchor says. Placing the drawing first gives it
  // the frame that its cells have, from which the distance is counted.
  drawing.place(metrics);
  const { spPr } = drawing.graphicObject as CGraphicObjectBase;
  spPr!.xfrm!.setOffX(spPr!.xfrm!.offX! + dx);
  spPr!.xfrm!.setOffY(spPr!.xfrm!.offY! + dy);
  // Works out the anchor from the changed frame, and has to come before setDrawings so that the
  // step has the new cells.
  drawing.takeFrame(metrics);
  setDrawings(ws, ws.Drawings, new Map([[drawing, true]]));
}

it('keeps the bytes of all drawings but the one that is moved, and of that what nobody reads; undo brings its own back', () => {
  const before = saved();
  // These are the arrays themselves. The search below finds the same array and not merely an equal
  // one, so true means that a drawing was not written again.
  const bytes = keptOf(ws).map((one) => one.bytes);
  const [fixed, free] = ws.Drawings as [DrawingBase, DrawingBase];
  history.Create_NewPoint();
  move(free, 10);
  const now = keptOf(ws).map((one) => one.bytes);
  expect(bytes.map((one) => now.includes(one))).toEqual([true, false, true]);
  expect(ws.Drawings.map(nameOf)).toEqual(['fixed', 'free', 'hidden']);
  const after = saved();
  // The moved drawing was written anew and still has its unknown extension, or there would be two
  // matches.
  expect(after.match(/\{own\}/g)).toHaveLength(3);
  expect(after).not.toBe(before);
  history.Undo();
  expect(saved()).toBe(before);
  // Undo gives back the same object and not one that was read again, so whoever holds the drawing
  // can go on with it.
  expect(ws.Drawings[1]).toBe(free);
  expect([free.from.col, free.from.colOff]).toEqual([4, 0]);
  history.Redo();
  expect(saved()).toBe(after);
  expect(ws.Drawings[0]).toBe(fixed);
});

it('has its drawing again when a step is undone that gave that another anchor, which has it when the step is redone', () => {
  const free = ws.Drawings[1]!;
  const next = new DrawingBase(ws);
  free.place(new SheetMetrics(ws));
  history.Create_NewPoint();
  // Both anchors share one graphic object from here on, so undo and redo have to hand it from one
  // to the other.
  next.graphicObject = free.graphicObject;
  next.takeFrame(new SheetMetrics(ws));
  setDrawings(ws, [next]);
  history.Undo();
  expect(ws.Drawings[1]).toBe(free);
  history.Redo();
  expect([ws.Drawings, next.from.col, next.to.col]).toEqual([[next], 4, 6]);
  history.Undo();
  expect([ws.Drawings[1], free.from.col]).toEqual([free, 4]);
  // Moving the first anchor once more shows that it works after the exchange: it starts from
  // column 4 again and gets to column 5.
  history.Create_NewPoint();
  move(free, 30);
  expect(free.from.col).toBe(5);
});

it('is the same drawing at another place when rows come above it, and the one that it was when they are taken back', () => {
  const [, free] = ws.Drawings as [DrawingBase, DrawingBase];
  const { graphicObject } = free;
  history.Create_NewPoint();
  ws.insertRowsBefore(0, 2);
  // Two rows more turn 4 and 8 into 6 and 10. The graphic object is the same, so nothing was read
  // anew.
  expect([ws.Drawings[1]!.graphicObject, free.from.row, free.to.row]).toEqual([graphicObject, 6, 10]);
  history.Create_NewPoint();
  move(free, 5);
  history.Undo();
  history.Undo();
  expect([ws.Drawings[1], free.from.row, free.to.row]).toEqual([free, 4, 8]);
});

it('goes with all of its cells when these are moved, copied or sorted, and stays where only some of them are', () => {
  const placesIn = (sheet: Worksheet): string[] =>
    sheet.Drawings.map((drawing) => `${nameOf(drawing)} ${drawing.from.col},${drawing.from.row}`);
  const cells = (name: string) => ws.getRange2(name)!.bbox;
  const start = ['fixed 1,4', 'free 4,4', 'hidden 7,4'];
  const other = workbook.createWorksheet();
  history.Create_NewPoint();
  // C5:F8 holds all of the free drawing, which covers E5:F8, but only a part of the fixed one,
  // which begins in column B. Ten rows down, the free one gets from row 4 to row 14, and it comes
  // last in the list.
  ws._moveRange(cells('C5:F8'), cells('C15:F18'));
  expect(placesIn(ws)).toEqual(['fixed 1,4', 'hidden 7,4', 'free 4,14']);
  history.Undo();
  expect(placesIn(ws)).toEqual(start);
  history.Create_NewPoint();
  // As a copy to another sheet this leaves the first sheet as it was. Both copies are one column
  // and one row further, and the hidden drawing in column H lies outside A1:F9.
  ws._moveRange(cells('A1:F9'), cells('B2:G10'), true, other);
  expect([placesIn(ws), placesIn(other)]).toEqual([start, ['fixed 2,5', 'free 5,5']]);
  history.Undo();
  expect(placesIn(other)).toEqual([]);
});

it('goes with the sorted row that most of it lies in, and stays where it lies on several', () => {
  const [, , small] = ws.Drawings as [DrawingBase, DrawingBase, DrawingBase];
  // The drawing is about 5.3 mm high and now begins 1 mm above row 4, so its anchor names row 3
  // although most of it lies in row 4.
  move(small, 0, -1);
  const places = (): string[] => ws.Drawings.map(({ from }) => `${from.row} ${from.rowOff > 0}`);
  expect(places()).toEqual(['4 false', '4 false', '3 true']);
  for (const [row, value] of [4, 5, 6, 7, 2, 1].entries()) ws.getRange3(row, 0, row, 0).setValue(String(value));
  const sort = (option: c_oKweSortOptions): unknown => ws._doSort(ws.getRange2('A1:H6')!, option, 0);
  sort(c_oKweSortOptions.Ascending);
  // Row 4 holds the 2, which sorting puts into row 1. The drawing keeps its distance of 1 mm above
  // that row and so begins in row 0. The two others lie on several rows and stay.
  expect(places()).toEqual(['4 false', '4 false', '0 true']);
  // The 0 takes row 1, where the drawing mostly lies, to the top. There is no room for 1 mm above
  // row 0, so the drawing begins at the very edge, without an offset.
  ws.getRange2('A2')!.setValue('0');
  sort(c_oKweSortOptions.Ascending);
  expect(places()).toEqual(['4 false', '4 false', '0 false']);
});

it('keeps its size in a lower sorted row, and stays where it lies on two alike', () => {
  const drawing = (editAs: string, col: number, last: number): string =>
    `<xdr:twoCellAnchor editAs="${editAs}">${end('from', col, 0)}${end('to', col + 1, last)}${box(col, editAs)}</xdr:twoCellAnchor>`;
  // The heights of 60, 60 and 15 points are 80, 80 and 20 pixels. The values 3, 2 and 1 make
  // sorting turn the rows round, so what lay in row 0 goes to row 2.
  const rows = [60, 60, 15].map((height, row) => `<row ht="${height}"><c><v>${3 - row}</v></c></row>`);
  const sheet = openXlsx({
    sheet: `<sheetData>${rows.join('')}</sheetData><drawing r:id="d"/>`,
    sheetLinks: [['d', 'drawing', '../drawings/drawing1.xml']],
    parts: {
      'xl/drawings/drawing1.xml': `<xdr:wsDr>${drawing('oneCell', 1, 1)}${drawing('twoCell', 2, 1)}${drawing('oneCell', 3, 2)}</xdr:wsDr>`,
    },
  }).getWorksheet(0)!;
  const places = (): number[][] =>
    sheet.Drawings.map((one) => [one.from.row, Math.round(one.boxIn(new SheetMetrics(sheet)).h / mmPerPixel)]);
  const before = places();
  sheet._doSort(sheet.getRange2('A1:D3')!, c_oKweSortOptions.Ascending, 0);
  // The first drawing keeps its 80 pixels in the low row, and the second shrinks to 20 with its
  // cells. The third covers two rows of the same height, so neither has most of it, and it stays.
  expect([before, places()]).toEqual([
    [
      [0, 80],
      [0, 80],
      [0, 160],
    ],
    [
      [2, 80],
      [2, 20],
      [0, 160],
    ],
  ]);
});

it('stretches with its rows, or keeps its size where the file says so', () => {
  const [fixed, free] = ws.Drawings as [DrawingBase, DrawingBase];
  const before = new SheetMetrics(ws);
  for (const drawing of [fixed, free]) drawing.place(before);
  const height = fixed.boxIn(before).h;
  // Row 5 lies within both drawings, so both anchors would grow with it.
  ws.setRowHeight(60, 5, 5);
  const after = new SheetMetrics(ws);
  // For the fixed drawing keepFrame answers true, as its end has to be tied to other cells for the
  // size to stay.
  expect([fixed.keepFrame(after), free.isFixed, fixed.isFixed]).toEqual([true, false, true]);
  expect(fixed.boxIn(after).h).toBeCloseTo(height, 1);
  expect(free.boxIn(after).h).toBeGreaterThan(height + 10);
});

it('keeps its cells after it was printed', () => {
  const [fixed] = ws.Drawings as [DrawingBase];
  // 14.6 points are about 19.5 pixels, no whole number, so metrics for the screen and for printing
  // can differ in the height of these rows.
  ws.setRowHeight(14.6, 0, 20);
  const metrics = new SheetMetrics(ws);
  fixed.place(metrics);
  fixed.keepFrame(metrics);
  // Drawing itself is left out because the graphics object below is empty. The spy also proves
  // that the printing got as far as a drawing.
  const draw = vi.spyOn(DrawingBase.prototype, 'draw').mockImplementation(() => {});
  const part = { x: 0, y: 0, w: 1000, h: 1000 };
  new ShownDrawings(ws, true).draw({} as CGraphicsBase, new SheetMetrics(ws, true), part);
  expect(draw).toHaveBeenCalled();
  draw.mockRestore();
  // With the metrics of the screen there is nothing to correct, so printing has left no frame of
  // its own behind.
  expect(fixed.keepFrame(metrics)).toBe(false);
});

it('keeps the size that it got among filtered rows', () => {
  const free = ws.Drawings[1]!;
  ws.getRange3(5, 0, 7, 0).setValue('9');
  // The range is A4:A8 with its heading in row 3. Of the values below, the 3 in A5 passes the
  // filter later on, and the three 9s are hidden, all of them in rows that the drawing covers.
  const filter = Object.assign(new AutoFilter(), { Ref: new Range(0, 3, 0, 7) });
  setFilter(ws, null, filter);
  const [placed] = filtersOf(ws);
  move(free, 1);
  expect(free.isFixed).toBe(false);
  filterColumn(ws, placed!, 0, Object.assign(new Filters(), { Values: ['3'] }));
  move(free, 1);
  // The same small move now makes the drawing fixed. Tied to its cells it would grow as soon as
  // the hidden rows came back.
  expect(free.isFixed).toBe(true);
});

it('does with its cells what people say, whatever the file said', () => {
  const kinds = (): string[] =>
    [...saved().matchAll(/<xdr:(\w+)Anchor(?: editAs="(\w+)")?/g)].map(([, kind, editAs = '']) => `${kind} ${editAs}`);
  const before = ['twoCell oneCell', 'twoCell ', 'oneCell '];
  expect(kinds()).toEqual(before);
  history.Create_NewPoint();
  const metrics = new SheetMetrics(ws);
  const { cellanchorAbsolute, cellanchorTwoCell } = c_oKweCellAnchorType;
  // Each drawing gets another type than it had, and the third one also another kind of anchor: it
  // had only a size, and is saved with two ends.
  for (const [place, type] of [cellanchorTwoCell, cellanchorAbsolute, cellanchorAbsolute].entries()) {
    const drawing = ws.Drawings[place]!;
    drawing.place(metrics);
    drawing.setDrawingBaseType(type);
    drawing.takeFrame(metrics);
  }
  setDrawings(ws, ws.Drawings, new Map(ws.Drawings.map((drawing) => [drawing, false])));
  expect(kinds()).toEqual(['twoCell twoCell', 'twoCell absolute', 'twoCell absolute']);
  history.Undo();
  expect(kinds()).toEqual(before);
  expect(ws.Drawings.map((drawing) => drawing.getDrawingBaseType())).toEqual([1, 2, 1]);
});

/** The numbers of the drawings in the file, and of those that connectors join. */
const savedNumbers = (): string[] =>
  [...saved().matchAll(/<(?:xdr:cNvPr|a:(st|end)Cxn) id="(\d+)"/g)].map(
    ([, end, number]) => `${end ? (end === 'st' ? 'from ' : 'to ') : ''}${number}`,
  );

/** The two first drawings, with a connector between them. */
function openJoined(): void {
  // The numbers are those that the two boxes have in the file. Sites of a rectangle count from the
  // top by way of the left, so 3 is the right side of the first box and 1 the left side of the
  // second. The line lies on row 6, halfway between rows 4 and 8, where both sides have their
  // middle.
  const joints = '<a:stCxn id="2" idx="3"/><a:endCxn id="3" idx="1"/>';
  const line = `<xdr:cxnSp macro=""><xdr:nvCxnSpPr><xdr:cNvPr id="4" name="line"/><xdr:cNvCxnSpPr>${joints}</xdr:cNvCxnSpPr></xdr:nvCxnSpPr><xdr:spPr><a:prstGeom prst="bentConnector3"><a:avLst/></a:prstGeom></xdr:spPr></xdr:cxnSp><xdr:clientData/>`;
  const all = [
    ...anchors.slice(0, 2),
    `<xdr:twoCellAnchor>${end('from', 3, 6)}${end('to', 4, 6)}${line}</xdr:twoCellAnchor>`,
  ];
  // Steps of the workbook opened before have nothing to do with this one. A test that needs undo
  // or recorded items sets a history of its own afterwards.
  setHistory(null);
  workbook = openXlsx({
    sheet: '<sheetData/><drawing r:id="d"/>',
    sheetLinks: [['d', 'drawing', '../drawings/drawing1.xml']],
    parts: { 'xl/drawings/drawing1.xml': `<xdr:wsDr>${all.join('')}</xdr:wsDr>` },
  });
  ws = workbook.getWorksheet(0)!;
}

it('joins connectors to the drawings that the file names, and gives new drawings numbers by which files can name them', () => {
  openJoined();
  const [fixed, free, connector] = ws.Drawings.map(({ graphicObject }) => graphicObject!);
  joinConnectors([fixed!, free!, connector!]);
  const { nvUniSpPr } = (connector as CConnectionShape).nvSpPr!;
  // In memory a connector names what it joins by the ids of the objects and no longer by the
  // numbers of the file.
  expect([nvUniSpPr!.stCnxId, nvUniSpPr!.endCnxId]).toEqual([fixed!.Id, free!.Id]);
  const copies = copyTogether([fixed!, free!, connector!], (one) => one.copy());
  joinConnectors([fixed!, free!, connector!, ...copies]);
  const { nvUniSpPr: copied } = (copies[2] as CConnectionShape).nvSpPr!;
  expect([copied!.stCnxId, copied!.endCnxId]).toEqual([copies[0]!.Id, copies[1]!.Id]);
  const added = new DrawingBase(ws);
  added.graphicObject = free!.copy();
  // The connector now leads to a drawing that has no number in the file yet and that comes after
  // it in the list.
  nvUniSpPr!.endCnxId = added.graphicObject.Id;
  setDrawings(ws, [...ws.Drawings, added], new Map([[ws.Drawings[2]!, true]]));
  // The new drawing gets 5, the next free number, and the connector already says so although it is
  // written earlier.
  expect(savedNumbers()).toEqual(['2', '3', '4', 'from 2', 'to 5', '5']);
});

it('joins a connector to the same drawing again when its group is read anew, as others have changed that', () => {
  openJoined();
  const [fixed, free, connector] = ws.Drawings.map(({ graphicObject }) => graphicObject!);
  const groupAnew = (): CGroupShape => {
    const group = Object.assign(new CGroupShape(), { worksheet: ws });
    const member = fixed!.copy();
    member.worksheet = null;
    // The number 2 is what the connector of the file asks for, so the copy has to bear it to be
    // found.
    member.getCNvProps()!.setId(2);
    group.adoptMember(member);
    return group;
  };
  connector!.worksheet = ws;
  // After the first round the connector holds the id of a member of the first group. The second
  // group has another object with the same number, and the connector must change over to it.
  for (const group of [groupAnew(), groupAnew()]) {
    joinConnectors([group, free!, connector!]);
    expect((connector as CConnectionShape).nvSpPr!.nvUniSpPr!.stCnxId).toBe(group.spTree[0]!.Id);
  }
});

it('reads a drawing anew that others have taken out of a group, where an undone step has put the known one back into that', () => {
  const [known] = ws.Drawings.map(({ graphicObject }) => graphicObject!);
  // The known object now belongs to a group, so it cannot serve as a drawing of the sheet itself.
  new CGroupShape().adoptMember(known!);
  // Copied bytes are equal but are other arrays, so the sheet has to take its drawings from these
  // lists.
  ws.kept = keptOf(ws).map(({ item, bytes }) => ({ item, bytes: bytes.slice() }));
  const [first, second] = ws.Drawings;
  expect([nameOf(first!), first!.graphicObject!.group, nameOf(second!)]).toEqual(['fixed', null, 'free']);
});

it('lets connectors that are copied with cells join the copies beside them, and nothing that stayed behind', () => {
  openJoined();
  const before = ['2', '3', '4', 'from 2', 'to 3'];
  expect(savedNumbers()).toEqual(before);
  const copyTo = (from: string, to: string): void =>
    void ws._moveRange(ws.getRange2(from)!.bbox, ws.getRange2(to)!.bbox, true);
  copyTo('A1:Z30', 'A41:Z70');
  expect(savedNumbers()).toEqual([...before, '5', '6', '7', 'from 5', 'to 6']);
  // D7:E7 holds the line alone. Its copy gets the number 8 and no joints, as neither of the boxes
  // was copied with it.
  copyTo('D7:E7', 'D97:E97');
  expect(savedNumbers()).toEqual([...before, '5', '6', '7', 'from 5', 'to 6', '8']);
});

it('leads connectors again to drawings that rows have stretched, and leaves those alone that went along', () => {
  openJoined();
  history = new SpreadsheetHistory(workbook);
  setHistory(history);
  const drawings = ws.Drawings.map(({ graphicObject }) => graphicObject!);
  const place = (): void => {
    const metrics = new SheetMetrics(ws);
    for (const drawing of ws.Drawings) drawing.place(metrics);
  };
  place();
  joinConnectors(drawings);
  const [{ spPr }, , line] = drawings as [CShape, CShape, CShape];
  /** Whether the line has changed, and how far it begins from the middle of the side that it is joined to. */
  const insert = (row: number): [boolean, number] => {
    history.Create_NewPoint();
    ws.insertRowsBefore(row, 2);
    followPlaced(drawings, place);
    const { offY, extY } = spPr!.xfrm!;
    const isChanged = history.LastItems.some((item) => item.Class === null);
    return [isChanged, Math.round(endsOf(line)[0].y - offY! - extY! / 2)];
  };
  // Rows above everything move boxes and line alike, so the line stays as it is. The second
  // insertion falls into the boxes, which by then begin at row 6, and pushes the line from row 8
  // to row 10. For a box from row 6 to row 12 the middle is row 9, so the line has to be led there
  // again.
  expect([insert(0), insert(7)]).toEqual([
    [false, 0],
    [true, 0],
  ]);
});

it('keeps a frame that shows something unknown, alone and among alternate contents', () => {
  const own = 'http://example.org/player';
  const frame = `<xdr:graphicFrame><xdr:nvGraphicFramePr><xdr:cNvPr id="2" name="W"/><xdr:cNvGraphicFramePr/></xdr:nvGraphicFramePr><xdr:xfrm><a:off x="0" y="0"/><a:ext cx="0" cy="0"/></xdr:xfrm><a:graphic><a:graphicData uri="${own}"><own:film xmlns:own="${own}"/></a:graphicData></a:graphic></xdr:graphicFrame>`;
  const choice = `<mc:AlternateContent><mc:Choice Requires="own" xmlns:own="${own}">${frame}</mc:Choice></mc:AlternateContent>`;
  const places = [frame, choice].map(
    (drawn) =>
      `<xdr:absoluteAnchor><xdr:pos x="0" y="0"/><xdr:ext cx="9" cy="9"/>${drawn}<xdr:clientData/></xdr:absoluteAnchor>`,
  );
  workbook = openXlsx({
    sheet: '<sheetData/><drawing r:id="d"/>',
    sheetLinks: [['d', 'drawing', '../drawings/drawing1.xml']],
    parts: { 'xl/drawings/drawing1.xml': `<xdr:wsDr>${places.join('')}</xdr:wsDr>` },
  });
  // Both anchors must come out letter for letter and in their order, with the namespace
  // declarations, since the unknown content needs its prefix.
  expect(saved()).toContain(places.join(''));
});
