/*
 * Checks that ranges, formulas, page breaks, charts, comments, validations and frozen panes follow
 * edits of the cells, and that undo and redo bring back either state. `beforeEach` opens a small
 * workbook from XML strings and gives it a fresh history. The first tests edit the sheet, save its
 * parts and compare what `said` reads from them with one line of text; later ones ask the cells,
 * `validationsOf` or `getFrozen` directly. The history is global, so it must be set before an edit
 * that is to be undone.
 */
import { beforeEach, expect, it } from 'vitest';
import { EDataValidationType } from '../../common/base/codes/binary/spreadsheetRules.ts';
import { c_oKweSortOptions } from '../../common/base/codes/sorting.ts';
import '../../common/index.ts';
import '../index.ts';
import { setHistory } from '../../common/base/globals.ts';
import type { Range } from '../base/Range.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { openXlsx, savedPart } from '../testing/files.ts';
import { CDataValidation, setValidation, validationsOf } from '../validation/DataValidation.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { GrownRows } from './cellChange.ts';
import { followCells } from './followers.ts';

/**
 * Anchors count rows and columns from zero: column 1 and row 4 mean B5. The offset goes to the
 * row; that of the column stays 0.
 */
const point = (end: string, col: number, row: number, offset = 0): string =>
  `<xdr:${end}><xdr:col>${col}</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${row}</xdr:row><xdr:rowOff>${offset}</xdr:rowOff></xdr:${end}>`;
const frame =
  '<xdr:graphicFrame macro=""><xdr:nvGraphicFramePr><xdr:cNvPr id="2" name="Chart"/><xdr:cNvGraphicFramePr/></xdr:nvGraphicFramePr><xdr:xfrm><a:off x="0" y="0"/><a:ext cx="0" cy="0"/></xdr:xfrm><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/chart"><c:chart r:id="c"/></a:graphicData></a:graphic></xdr:graphicFrame>';
/** Its series says something that nobody here reads. */
const chart =
  '<c:chartSpace><c:chart><c:plotArea><c:layout/><c:barChart><c:barDir val="col"/><c:ser><c:idx val="0"/><c:order val="0"/><c:tx><c:strRef><c:f>Data!$B$4</c:f></c:strRef></c:tx><c:val><c:numRef><c:f>Data!$B$5:$B$8</c:f></c:numRef></c:val><c:extLst><c:ext uri="{1}"/></c:extLst></c:ser><c:axId val="1"/></c:barChart></c:plotArea></c:chart></c:chartSpace>';
/**
 * The values 3, 1, 2 are out of order so that a sort moves each of the rows. The formula `B5>$D$5`
 * is written for A5, the first cell of its ranges, and shifts for the others.
 */
const sheet = `<sheetData><row r="5"><c r="A5"><v>3</v></c></row><row r="6"><c r="A6"><v>1</v></c></row><row r="7"><c r="A7"><v>2</v></c></row></sheetData><protectedRanges><protectedRange name="P" sqref="A5:B6"/></protectedRanges><conditionalFormatting sqref="A5:A8 C5"><cfRule type="expression" priority="1"><formula>B5&gt;$D$5</formula></cfRule></conditionalFormatting><dataValidations count="1"><dataValidation type="list" sqref="A5:A8"><formula1>$D$5:$D$9</formula1></dataValidation></dataValidations><rowBreaks count="1" manualBreakCount="1"><brk id="6" max="16383" man="1"/></rowBreaks><drawing r:id="d"/>`;
const comments =
  '<comments><authors><author>me</author></authors><commentList><comment ref="A5" authorId="0"><text><t>first</t></text></comment><comment ref="A6" authorId="0"><text><t>second</t></text></comment></commentList></comments>';

/**
 * Their order here is the order in which `said` lists what it finds.
 */
const parts = ['worksheets/sheet1', 'drawings/drawing1', 'charts/chart1', 'comments1'] as const;
let workbook: Workbook;
let ws: Worksheet;
let history: SpreadsheetHistory;

/** What the file says of cells: ranges and formulas, breaks, the places and formulas of the chart, comments. */
function said(): string {
  // The views go first: a selection has an `sqref` too, which the pattern would take for a range
  // that belongs to cells.
  const text = parts
    .map((name) => savedPart(workbook, `xl/${name}.xml`))
    .join('')
    .replace(/<sheetViews>.*<\/sheetViews>/, '');
  const pattern =
    /sqref="[^"]*|<formula1?>[^<]*|<brk id="\d+|<c:f>[^<]*|<comment [^>]*?ref="\w+|<xdr:(?:row|rowOff|col)>\d+/g;
  // Cuts up to the last quote or bracket: `<brk id="6` leaves 6 and `<xdr:row>4` leaves 4. A `>`
  // within a formula survives, as the file writes it `&gt;`. Without a match the result is an
  // empty text.
  return (text.match(pattern) ?? []).map((part) => part.replace(/^.*[">]/, '')).join(' | ');
}

beforeEach(() => {
  // The history left by the test before belongs to another workbook, so it is taken away before
  // this one opens.
  setHistory(null);
  workbook = openXlsx({
    sheet,
    sheetLinks: [
      ['d', 'drawing', '../drawings/drawing1.xml'],
      ['n', 'comments', '../comments1.xml'],
    ],
    parts: {
      'xl/drawings/drawing1.xml': `<xdr:wsDr><xdr:twoCellAnchor>${point('from', 1, 4)}${point('to', 3, 8, 12_700)}${frame}<xdr:clientData/></xdr:twoCellAnchor></xdr:wsDr>`,
      'xl/charts/chart1.xml': chart,
      'xl/comments1.xml': comments,
    },
    links: { 'xl/drawings/drawing1.xml': [['c', 'chart', '../charts/chart1.xml']] },
  });
  ws = workbook.getWorksheet(0)!;
  history = new SpreadsheetHistory(workbook);
  setHistory(history);
});

/**
 * In order: the protected range, the ranges and formula of the conditional format, the range and
 * formula of the validation, the break, column, row and row offset of the chart's two corners, the
 * name and values of its series, and the cells of the comments.
 */
const start =
  'A5:B6 | A5:A8 C5 | B5&gt;$D$5 | A5:A8 | $D$5:$D$9 | 6 | 1 | 4 | 0 | 3 | 8 | 12700 | Data!$B$4 | Data!$B$5:$B$8 | A5 | A6';

// Indexes in the edits count from zero, so `removeRows(4, 4)` takes row 5: `A5:A8` shrinks to
// `A5:A7`, `$D$5` alone becomes `#REF!`, the comment on A5 goes and that on A6 takes its place.
// Two rows inserted at the top turn the corner's row 4 into 6 and the break 6 into 8, while the
// offset 12700 stays.
it.each<[name: string, edit: () => void, after: string]>([
  [
    'inserted rows',
    () => ws.insertRowsBefore(0, 2),
    'A7:B8 | A7:A10 C7 | B7&gt;$D$7 | A7:A10 | $D$7:$D$11 | 8 | 1 | 6 | 0 | 3 | 10 | 12700 | Data!$B$6 | Data!$B$7:$B$10 | A7 | A8',
  ],
  [
    'an inserted column',
    () => ws.insertColsBefore(1, 1),
    'A5:C6 | A5:A8 D5 | C5&gt;$E$5 | A5:A8 | $E$5:$E$9 | 6 | 2 | 4 | 0 | 4 | 8 | 12700 | Data!$C$4 | Data!$C$5:$C$8 | A5 | A6',
  ],
  [
    // The formula of a rule is now read from what was its second cell.
    'a removed row',
    () => ws.removeRows(4, 4),
    'A5:B5 | A5:A7 | B5&gt;#REF! | A5:A7 | $D$5:$D$8 | 5 | 1 | 4 | 0 | 3 | 7 | 12700 | Data!$B$4 | Data!$B$5:$B$7 | A5',
  ],
  [
    'cells that push others down',
    () => void ws.getRange2('D1:E1')!.addCellsShiftBottom(),
    start.replaceAll('$D$5', '$D$6').replace('$D$9', '$D$10'),
  ],
  [
    // The rest of the ranges stays.
    'cells that push some of theirs aside',
    () => void ws.getRange2('A6')!.addCellsShiftRight(),
    'B6:C6 A5:B5 | B6 A5 A7:A8 C5 | B5&gt;$D$5 | B6 A5 A7:A8 | $D$5:$D$9 | 6 | 1 | 4 | 0 | 3 | 8 | 12700 | Data!$B$4 | Data!$B$5:$B$8 | A5 | B6',
  ],
  [
    'removed cells in whose place some of theirs come',
    () => void ws.getRange2('A5')!.deleteCellsShiftUp(),
    'A5 B5:B6 | A5:A7 C5 | B6&gt;$D$5 | A5:A7 | $D$5:$D$9 | 6 | 1 | 4 | 0 | 3 | 8 | 12700 | Data!$B$4 | Data!$B$5:$B$8 | A5',
  ],
  ['another name of the sheet', () => ws.setName('New one'), start.replaceAll('Data!', "'New one'!")],
  [
    'sorted rows',
    () => void ws._doSort(ws.getRange2('A5:B7')!, c_oKweSortOptions.Ascending, 0),
    start.replace('A5 | A6', 'A7 | A5'),
  ],
])('rules, validations, breaks, drawings and comments follow %s, and go back', (_name, edit, after) => {
  expect(said()).toBe(start);
  edit();
  expect(said()).toBe(after);
  history.Undo();
  expect(said()).toBe(start);
  // A redo puts the recorded state back; `followCells` returns at once while it runs.
  history.Redo();
  expect(said()).toBe(after);
});

it('a series goes with its cells, and its chart stays', () => {
  ws.removeRows(4, 7);
  // All ranges lay in rows 5 to 8 and are gone. The lower corner stood at row index 8, just behind
  // them, and moves up by four to 4; with its offset of 12700 the chart keeps a little height.
  expect(said()).toBe('1 | 4 | 0 | 3 | 4 | 12700');
  history.Undo();
  expect(said()).toBe(start);
});

it('goes with all its cells', () => {
  // One row more at either end than above: row index 8, into which the lower corner reaches, goes
  // too, and the chart with it.
  ws.removeRows(3, 9);
  expect(said()).toBe('');
  history.Undo();
  expect(said()).toBe(start);
});

it('gives a removed cell the formula back that it shares with those below', () => {
  setHistory(null);
  // The `formula` argument ends the tag that is left open here. B1 carries the text and the range;
  // B2 and B3 refer to it by `si` alone.
  const row = (number: number, formula: string): string =>
    `<row r="${number}"><c r="B${number}"><f t="shared" si="0"${formula}</c></row>`;
  const book = openXlsx({ sheet: row(1, ' ref="B1:B3">A1*2</f>') + row(2, '/>') + row(3, '/>') });
  const own = new SpreadsheetHistory(book);
  setHistory(own);
  const sheet = book.getWorksheet(0)!;
  const formulas = (): string[] =>
    ['B1', 'B2', 'B3'].map((name) => sheet.getRange2(name)!.ofFirstCell((cell) => cell.getFormula()));
  own.Create_NewPoint();
  sheet.getRange2('B1')!.deleteCellsShiftUp();
  // A formula that moves keeps its references: `A2*2` from B2 now stands in B1, as nothing in
  // column A has moved.
  expect(formulas()).toEqual(['A2*2', 'A3*2', '']);
  own.Undo();
  expect(formulas()).toEqual(['A1*2', 'A2*2', 'A3*2']);
});

// With a row inserted above the range, `$A2` becomes `$A3` while row 1 stays where it is. Followed
// one by one, the references would give `$A3<>$A1`; what is expected is `$A3<>$A2`, still one row
// apart.
it.each([
  ['$A2<>$A1', 'A3:C11 $A3<>$A2', 'A2:C9 $A2<>$A1'],
  ['$A2<>$A3', 'A3:C11 $A3<>$A4', 'A2:C9 $A2<>$A3'],
  ['COUNTIF($A$2:$A2,$A2)>1', 'A3:C11 COUNTIF($A$3:$A3,$A3)>1', 'A2:C9 COUNTIF($A$2:$A2,$A2)>1'],
])('rules that compare rows go on with the next one where some come and go: %s', (formula1, behind, without) => {
  // The file brings a validation of type `list`, which is left out. Were the custom one split in
  // two, both would show in the text and the comparison would fail.
  const rule = (): string =>
    validationsOf(ws)
      .filter(({ type }) => type === EDataValidationType.Custom)
      .map((one) => `${one.ranges.map((range) => range.getName())} ${one.formula1}`)
      .join();
  const cells = ws.getRange2('A2:C10')!.bbox;
  setValidation(ws, [cells], Object.assign(new CDataValidation(), { type: EDataValidationType.Custom, formula1 }));
  // Each change gets a point of its own and is undone once the rule is read, so the next one
  // starts from A2:C10 again.
  const after = (change: () => void): string => {
    history.Create_NewPoint();
    change();
    const found = rule();
    history.Undo();
    return found;
  };
  expect(after(() => ws.insertRowsBefore(1, 1))).toBe(behind);
  // Index 1 above is the first row of the range, so an insertion there pushes it down. These three
  // lie within it, 9 being its last row, and make it one row longer.
  for (const row of [2, 5, 9]) expect(after(() => ws.insertRowsBefore(row, 1))).toBe(`A2:C11 ${formula1}`);
  for (const row of [1, 2, 5, 9]) expect(after(() => ws.removeRows(row, row))).toBe(without);
});

it('cells that come to a list with a validation of their own keep to that one', () => {
  const cells = (name: string): Range => ws.getRange2(name)!.bbox;
  setValidation(ws, [cells('A9:A10')], Object.assign(new CDataValidation(), { formula1: '1' }));
  // The list validation on A5:A8 reaches on to A11 but passes over A9:A10, which have their own.
  followCells(workbook, new GrownRows(ws, cells('A4:A8'), 4, 10));
  const places = validationsOf(ws).map(({ ranges }) => ranges.map((range) => range.getName()).join(' '));
  expect(places.sort()).toEqual(['A5:A8 A11', 'A9:A10']);
});

// Five rows and two columns stand still. Removing indexes 3 to 8 takes two of those rows and
// leaves 3; an insertion at 5 is just below them and changes nothing, nor do cells that shift in
// one column alone.
it.each<[name: string, edit: () => unknown, after: [row: number, col: number]]>([
  ['a row above the headings', () => ws.insertRowsBefore(0, 1), [6, 2]],
  ['a column between those', () => ws.insertColsBefore(1, 2), [5, 4]],
  ['rows below the headings', () => ws.insertRowsBefore(5, 3), [5, 2]],
  ['cells beside those', () => ws.getRange2('A1:A2')!.addCellsShiftBottom(), [5, 2]],
  ['removed rows, of which some stood still', () => ws.removeRows(3, 8), [3, 2]],
  ['both columns, which go', () => ws.removeCols(0, 1), [5, 0]],
])('rows and columns that stand still do so after %s', (_name, edit, [row, col]) => {
  ws.freezePanes(5, 2);
  // Comes after the freezing, so that the undo takes back the edit and not the frozen panes.
  history.Create_NewPoint();
  edit();
  expect(ws.getFrozen()).toEqual({ row, col });
  history.Undo();
  expect(ws.getFrozen()).toEqual({ row: 5, col: 2 });
  history.Redo();
  expect(ws.getFrozen()).toEqual({ row, col });
});
