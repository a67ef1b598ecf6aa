/*
 * Checks what goes along when cells are moved or copied, when rows and columns are put in, and
 * when a whole sheet is copied. A fresh workbook is opened before each test, an edit is made on
 * its sheet or on that of another small book, and the outcome is read from the cells, the saved
 * XML or the formulas. Many tests then undo and redo the edit and compare the same output again.
 * The history is global state, so it is set anew for each test, and calculation has to be running
 * before the first workbook is opened.
 */
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { setHistory } from '../../common/base/globals.ts';
import { kwe_CHandlersList } from '../../common/base/kwe_CHandlersList.ts';
import { Range } from '../base/Range.ts';
import { getSqRefString } from '../base/rangeCache.ts';
import { readConditionalFormats } from '../binary/ruleItems.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import { editDefinesNames } from '../names/definedNames.ts';
import { kwe_CDefName } from '../names/kwe_CDefName.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { openXlsx, savedPart } from '../testing/files.ts';
import { dumpSheet } from '../testing/workbooks.ts';
import type { Workbook } from '../workbook/Workbook.ts';

// B2:C4 is moved: merged cells, a link, a part of a rule, a comment, formulas.
const sheet =
  '<sheetData><row r="1"><c r="A1"><f>B2+SUM(B2:B4)+C9</f></c></row><row r="2"><c r="B2"><v>1</v></c><c r="C2"><f>B2+A1</f></c></row><row r="3"><c r="B3"><v>2</v></c></row><row r="4"><c r="B4"><v>4</v></c></row></sheetData><mergeCells count="1"><mergeCell ref="B4:C4"/></mergeCells><conditionalFormatting sqref="B1:B9"><cfRule type="expression" priority="1"><formula>B1&gt;A1</formula></cfRule></conditionalFormatting><dataValidations count="1"><dataValidation type="list" sqref="B2:B3"><formula1>$B$2:$B$4</formula1></dataValidation></dataValidations><hyperlinks><hyperlink ref="B3" location="Data!B2"/></hyperlinks>';
const comments =
  '<comments><authors><author>me</author></authors><commentList><comment ref="B3" authorId="0"><text><t>note</t></text></comment></commentList></comments>';

let workbook: Workbook;
let ws: Worksheet;
let history: SpreadsheetHistory;
// Expected texts such as "A1 8" hold calculated values, so calculation starts once for all tests,
// and the engine is taken away again at the end.
beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));
beforeEach(() => {
  // The history of the test before is dropped first. The new one is made only when both sheets are
  // there, so an Undo in a test starts from the finished workbook.
  setHistory(null);
  const parts = { 'xl/comments1.xml': comments };
  // The target is relative to the folder of the sheet, so it leads to xl/comments1.xml, the key
  // used in the parts.
  workbook = openXlsx({ sheet, sheetLinks: [['n', 'comments', '../comments1.xml']], parts });
  ws = workbook.getWorksheet(0)!;
  workbook.createWorksheet();
  history = new SpreadsheetHistory(workbook);
  setHistory(history);
});

/**
 * Gives all that a sheet shows and saves as a flat list of strings: cells and merged ranges from
 * the dump, then places, formulas and links from the sheet's XML, then places of comments. The
 * index counts from 1, as in the names of the parts, while getWorksheet counts from 0. The sheet
 * views are cut out first, because a selection in them has a sqref as well.
 */
function said(index = 1): string[] {
  const text = savedPart(workbook, `xl/worksheets/sheet${index}.xml`).replace(/<sheetViews>.*<\/sheetViews>/, '');
  const notes = savedPart(workbook, `xl/comments${index}.xml`);
  // The last step strips the leading markup. Of links and comments the tag name stays and is
  // joined to its first attribute, which gives texts like commentref="E6.
  return [
    ...dumpSheet(workbook.getWorksheet(index - 1)!),
    ...(text.match(/sqref="[^"]*|<formula1?>[^<]*|<hyperlink [^>]*/g) ?? []),
    ...(notes.match(/<comment [^>]*?ref="\w+/g) ?? []),
  ].map((part) => part.replace(/^sqref="|^<formula1?>|<(\w+) /, '$1'));
}
/**
 * Only coordinates come out of this, so the boxes also serve for sheets of other workbooks, though
 * they are looked up on ws.
 */
const box = (name: string) => ws.getRange2(name)!.bbox;

/**
 * What is expected of B2:C4 at E5:F7, three columns and three rows further. References to cells
 * that went along are plain, while those to A1 and A2, which stayed, get the given prefix. The
 * rule B1>A1 means B2>A2 at B2, hence E5>A2 at its new place.
 */
const moved = (target = ''): string[] => [
  'E5 1',
  `F5 9 =E5+${target}A1`,
  'E6 2 -> null',
  'E7 4',
  'merged E7:F7',
  'E5:E7',
  `E5&gt;${target}A2`,
  'E5:E6',
  '$E$5:$E$7',
];

it('moves a block with all that belongs to it, and what names its cells follows', () => {
  const before = said();
  ws._moveRange(box('B2:C4'), box('E5:F7'));
  const after = said();
  // A1 follows B2 and B2:B4, but C9 is outside the block and stays: 1 + 7 + 0 is still 8. The rule
  // keeps the rest of B1:B9 without B2:B4.
  const left = ['A1 8 =E5+SUM(E5:E7)+C9', 'B1 B5:B9', 'B1&gt;A1'];
  expect(after.toSorted()).toEqual(
    [...left, ...moved(), 'hyperlinkref="E6" location="Data!E5"/', 'commentref="E6'].toSorted(),
  );
  // One Undo has to bring back cells, merged range, link, comment and rules together, so the whole
  // output is compared and not just the cells.
  history.Undo();
  expect(said()).toEqual(before);
  history.Redo();
  expect(said()).toEqual(after);
});

it('moves a block to another sheet', () => {
  const before = said();
  // The third argument says whether to copy, and the fourth is the sheet that takes the block,
  // here the empty one added before each test.
  ws._moveRange(box('B2:C4'), box('E5:F7'), false, workbook.getWorksheet(1)!);
  expect(said()[0]).toBe('A1 8 =Sheet1!E5+SUM(Sheet1!E5:E7)+C9');
  // The link pointed to Data!B2, a cell of the block itself, so its location now names the other
  // sheet.
  expect(said(2)).toEqual([...moved('Data!'), `hyperlinkref="E6" location="Sheet1!E5"/`]);
  history.Undo();
  expect(said()).toEqual(before);
  expect(said(2)).toEqual([]);
});

it('copies a block, whose formulas then mean what lies beside them', () => {
  const before = said();
  // The target overlaps the block in C3:C4, and B2 keeps its value since this is a copy. C2 held
  // =B2+A1. One column and one row further it is =C3+B2 in D3, which gives 1 + 1 = 2, where a move
  // would have left A1 as it was.
  ws._moveRange(box('B2:C4'), box('C3:D5'), true);
  expect(said()).toEqual(expect.arrayContaining(['B2 1', 'C3 1', 'D3 2 =C3+B2', 'merged C5:D5', 'C3&gt;B3', 'C3:C4']));
  history.Undo();
  expect(said()).toEqual(before);
});

it('rules are for their whole list again once cells have changed places, and for new rows though one is missing', () => {
  const list =
    '<dataValidations count="1"><dataValidation type="list" sqref="A1:D6"><formula1>$F$1:$F$3</formula1></dataValidation></dataValidations>';
  const rule =
    '<conditionalFormatting sqref="A1:D6"><cfRule type="expression" priority="1"><formula>A$1&gt;5</formula></cfRule></conditionalFormatting>';
  const plan = openXlsx({ sheet: `<sheetData/>${rule}${list}` });
  const [days] = plan.aWorksheets;
  const places = (): string[] => savedPart(plan).match(/(?<=<(?:cond|dataValidation )[^>]*sqref=")[^"]*/g)!;
  const move = (from: string, to: string): void =>
    void days!._moveRange(days!.getRange2(from)!.bbox, days!.getRange2(to)!.bbox);
  // B3 and B4 change places by way of H9, which is outside A1:D6. The rule and the list are split
  // on the way and have to be one piece again after the third move.
  for (const [from, to] of [
    ['B3', 'H9'],
    ['B4', 'B3'],
    ['H9', 'B4'],
  ] as const)
    move(from, to);
  expect(places()).toEqual(['A1:D6', 'A1:D6']);
  move('B3', 'H9');
  // B3 has now left for good, so row 3 is covered only beside the hole. The row put in before row
  // 4 must still join C3:D3, giving C3:D4 once for the rule and once for the list.
  days!.getRange2('4:4')!.addCellsShiftBottom();
  expect(places().filter((place) => place.includes('C3:D4'))).toHaveLength(2);
});

it('a column that is moved has its own best three still, though another one shows these alike', () => {
  const bestOf = (place: string, priority: number): string =>
    `<conditionalFormatting sqref="${place}"><cfRule type="top10" priority="${priority}" rank="3"/></conditionalFormatting>`;
  const prices = openXlsx({ sheet: `<sheetData/>${bestOf('C2:C9', 1)}${bestOf('D2:D9', 2)}` });
  const [list] = prices.aWorksheets;
  // A Range takes the first column and row, then the last ones, counted from 0: C2:C9 goes to
  // E2:E9. D2:D9 and E2:E9 must not be joined into one rule, as the three best would then be
  // picked from both columns together.
  list!._moveRange(new Range(2, 1, 2, 8), new Range(4, 1, 4, 8));
  expect(savedPart(prices).match(/(?<=<cond[^>]*sqref=")[^"]*/g)).toEqual(['D2:D9', 'E2:E9']);
});

it.each([
  ['are under its rules before its totals', 'COUNTIF(B2:D2,"F")', 'B1:F6'],
  ['may be for totals or remarks where there are none', 'B2*2', 'B1:D6'],
])('columns that come right behind a list %s', (_name, formula, expected) => {
  const rule =
    '<conditionalFormatting sqref="B1:D6"><cfRule type="expression" priority="1"><formula>B$1&gt;5</formula></cfRule></conditionalFormatting>';
  const list =
    '<dataValidations count="1"><dataValidation type="list" sqref="B1:D6"><formula1>"F,N"</formula1></dataValidation></dataValidations>';
  const rows = `<sheetData><row r="2"><c r="E2"><f>${formula}</f></c></row></sheetData>`;
  const plan = openXlsx({ sheet: `${rows}${rule}${list}` });
  // The formula in E2 is pushed to F2 by the first new column, so the second one, at F, again
  // comes right before it. COUNTIF reads B2:D2, a row of the list, and both columns are taken in,
  // up to F. B2*2 reads a single cell, and the list ends at D as before.
  for (const next of ['E:E', 'F:F']) plan.aWorksheets[0]!.getRange2(next)!.addCellsShiftRight();
  expect(savedPart(plan).match(/(?<=<(?:cond|dataValidation )[^>]*sqref=")[^"]*/g)).toEqual([expected, expected]);
});

it('has copies again that go further than the sheet did before', () => {
  history.Create_NewPoint();
  // Three new rows bring the 1 from B2 to B5, from where it is copied to B20. Each edit has a
  // point of its own, so two steps back and two forward pass through both, and the second Redo has
  // to fill B20 though the cells ended far above it.
  ws.insertRowsBefore(0, 3);
  history.Create_NewPoint();
  ws._moveRange(box('B5:B5'), box('B20:B20'), true);
  const after = said();
  expect(after).toContain('B20 1');
  for (const step of ['Undo', 'Undo', 'Redo', 'Redo'] as const) history[step]();
  expect(said()).toEqual(after);
});

// A1 holds SUM(B2:B4). When the last or first cell goes along the column, that end follows. When
// it goes sideways to E4, or when B3 leaves from the middle, the range stays.
it.each([
  ['B4:C4', 'B6:C6', 'SUM(B2:B6)'],
  ['B2:B3', 'B1:B2', 'SUM(B1:B4)'],
  ['B4:C4', 'E4:F4', 'SUM(B2:B4)'],
  ['B3:B3', 'B9:B9', 'SUM(B2:B4)'],
])('moves the end of a range from %s to %s', (from, to, sum) => {
  ws._moveRange(box(from), box(to));
  expect(ws.getRange2('A1')!.ofFirstCell((cell) => cell.getFormula())).toContain(sum);
});

// The answer is -1 where the target holds a value that would be overwritten, as in B3, and -2
// where it would cut a merged range, as C4 does with B4:C4. It is 0 where nothing is in the way.
// Cells of the block itself don't count, nor does a merged range that moves as a whole. The last
// case names B2:B3 as leaving, so the value in B3 is no obstacle either.
it.each([
  ['B2:B2', 'B3:B3', -1],
  ['B2:B3', 'D3:D4', 0],
  ['B2:B3', 'C3:C4', -2],
  ['B4:C4', 'C4:D4', 0],
  ['B2:B3', 'B1:B2', 0],
  ['B2:B2', 'B3:B3', 0, 'B2:B3'],
])('knows what stands against moving %s to %s', (from, to, answer, leaving = from) => {
  expect(ws._prepareMoveRange(box(from), box(to), ws, box(leaving))).toBe(answer);
});

/**
 * Written for G6, the first cell of G6:J20: $C6 and $A6 change with the row, G$5 with the column.
 */
const conflict = 'AND($C6="",G$5&gt;$A6)';
// One formula serves rows 6 to 20, so a reference can follow only if all the cells it reads have
// moved. C5:C20 covers them and $C6 becomes $E6, but with C6:C8 the other rows would read the
// wrong column, so it stays.
it.each([
  ['a column', 'C:C', 'E:E', 'AND($E6="",G$5>$A6)'],
  ['the part of a column that it reads', 'C5:C20', 'E5:E20', 'AND($E6="",G$5>$A6)'],
  ['a part of that, which stays', 'C6:C8', 'E6:E8', 'AND($C6="",G$5>$A6)'],
  ['a row', '5:5', '3:3', 'AND($C6="",G$3>$A6)'],
  ['a column between others that it colors', 'H6:H20', 'J6:J20', '$J6="late"', '$H6="late"'],
])('a rule goes on reading what it did when somebody moves %s', (_what, from, to, formula, before = conflict) => {
  const rule = `<cfRule type="expression" priority="1"><formula>${before}</formula></cfRule>`;
  const book = openXlsx({
    sheet: `<sheetData/><conditionalFormatting sqref="G6:J20">${rule}</conditionalFormatting>`,
  });
  const sheet = book.getWorksheet(0)!;
  sheet._moveRange(box(from), box(to));
  expect(readConditionalFormats(sheet)[0]!.formulas).toEqual([formula]);
});

it('leaves one rule to cells that were moved apart, and gives copies a rule of their own', () => {
  // The history made before the test belongs to the other workbook, and nothing is undone here.
  setHistory(null);
  const rule = (cells: string, formula: string, priority: number): string =>
    `<conditionalFormatting sqref="${cells}"><cfRule type="expression" priority="${priority}"><formula>${formula}</formula></cfRule></conditionalFormatting>`;
  const book = openXlsx({
    sheet: `<sheetData/><protectedRanges><protectedRange name="P" sqref="A1:A4"/></protectedRanges>${rule('A1:A4', 'A1&gt;$D$1', 2)}${rule('B1:B4', 'B1&gt;C1', 1)}`,
  });
  const sheet = book.getWorksheet(0)!;
  const rules = (): string[] =>
    readConditionalFormats(sheet).map(
      ({ ranges, formulas, priority }) => `${priority} ${getSqRefString(ranges)} ${formulas[0]}`,
    );
  sheet._moveRange(box('A2:B2'), box('A9:B9'));
  // In A9 the first rule would read A9>$D$1, just what the moved cell needs, so A9 stays with it.
  // B2 compared itself with C2, which did not move. The shared rule would compare B9 with C9, so
  // B9 gets a rule of its own with the next free priority, 3.
  expect(rules()).toEqual(['1 B1 B3:B4 B1>C1', '2 A1 A3:A4 A9 A1>$D$1', '3 B9 B9>C2']);
  sheet._moveRange(box('A1'), box('A11'), true);
  // The copy in A11 gets a separate rule even though the formula of the first one would fit. The
  // protected range simply takes in both new places.
  expect(rules().at(-1)).toBe('4 A11 A11>$D$1');
  expect(savedPart(book)).toContain('<protectedRange name="P" sqref="A1 A3:A4 A9 A11"/>');
});

it('leaves rules for all places of a rota where they are when a name goes from one day to another', () => {
  setHistory(null);
  const formula = 'COUNTIF($B2:$D2,B2)&gt;1';
  const rule = `<cfRule type="expression" priority="1"><formula>${formula}</formula></cfRule>`;
  const choice = '<dataValidation type="list" sqref="B2:D9"><formula1>$F$1:$F$9</formula1></dataValidation>';
  const open = '<protectedRanges><protectedRange name="P" sqref="B2:D9"/></protectedRanges>';
  const book = openXlsx({
    sheet: `<sheetData/>${open}<conditionalFormatting sqref="B2:D9">${rule}</conditionalFormatting><dataValidations>${choice}</dataValidations>`,
  });
  const sheet = book.getWorksheet(0)!;
  const before = savedPart(book);
  // In the columns of the rule, the cells of these four moves come from and go to rows within
  // B2:D9, even where the block is wider, as A7:E7 or the whole row 3. The saved sheet therefore
  // has to stay the same to the letter.
  sheet._moveRange(box('B2'), box('C5'));
  sheet._moveRange(box('B7:D7'), box('B8:D8'));
  sheet._moveRange(box('A7:E7'), box('A4:E4'));
  sheet._moveRange(box('3:3'), box('5:5'));
  expect(savedPart(book)).toBe(before);
  // Makes sure that the rule was saved at all, so that the comparison above says something about
  // it.
  expect(before).toContain(formula);
  // Where only one of the places has them, they go along.
  sheet._moveRange(box('B2:D2'), box('B20:D20'));
  expect(savedPart(book)).toContain('sqref="B3:D9 B20:D20"');
});

// A3:A6 hold 1 to 4. Were the end of the range to follow A6 to A9, it would take in the total in
// A7, so it draws back to A5 and gives 1 + 2 + 3 = 6. The third case is the same at the start of
// the range, with 2 + 3 + 4 = 9. In the last one the total moves down as well, nothing is passed,
// and the end follows to A7.
it.each([
  ['A7', 'A6', 'A9', 'A7 6 =SUM(A3:A5)'],
  ['A7', 'A5:A6', 'A9:A10', 'A7 3 =SUM(A3:A4)'],
  ['A2', 'A3', 'A1', 'A2 9 =SUM(A4:A6)'],
  ['A7', 'A6:A7', 'A7:A8', 'A8 10 =SUM(A3:A7)'],
])('a total in %s never counts itself: %s goes to %s', (place, from, to, total) => {
  const sums = workbook.getWorksheet(1)!;
  // Rows and columns count from 0 here, so the first value goes to A3.
  for (const [at, text] of ['1', '2', '3', '4'].entries()) sums._getCell(at + 2, 0, (cell) => cell.setValue(text));
  sums.getRange2(place)!.setValue('=SUM(A3:A6)');
  const before = dumpSheet(sums);
  history.Create_NewPoint();
  sums._moveRange(box(from), box(to));
  const after = dumpSheet(sums);
  expect(after).toContain(total);
  history.Undo();
  expect(dumpSheet(sums)).toEqual(before);
  history.Redo();
  expect(dumpSheet(sums)).toEqual(after);
});

it('says which formulas count a total that an entry has gone behind', () => {
  const told = vi.fn();
  workbook.handlers = new kwe_CHandlersList();
  workbook.handlers.add('formulaGrown', told);
  const sums = workbook.getWorksheet(1)!;
  const cells = { A1: '1', A2: '2', A3: '=SUM(A1:A2)', A4: '=AVERAGE(A1:A2)', B1: '=MAX(A1:A2)', B2: '=SUM(A1:A9)' };
  for (const [place, text] of Object.entries(cells)) sums.getRange2(place)!.setValue(text);
  // A2 passes the totals in A3 and A4, which let it go.
  sums._moveRange(box('A2'), box('A6'));
  const formulas = ['A3', 'A4', 'B1', 'B2'].map((place) => sums.getRange2(place)!.getValueForEdit());
  expect(formulas).toEqual(['=SUM(A1)', '=AVERAGE(A1)', '=MAX(A1:A6)', '=SUM(A1:A9)']);
  // MAX in B1 isn't between the cells, so its range grows to A6 and now counts both totals, which
  // is reported. B2 read A1:A9 before, totals included, so nothing is new there.
  expect(told.mock.calls.map(([{ range }]) => range.getName())).toEqual(['B1']);
});

it('says so, too, where the total reads them by a name', () => {
  const told = vi.fn();
  workbook.handlers = new kwe_CHandlersList();
  workbook.handlers.add('formulaGrown', told);
  editDefinesNames(workbook, null, new kwe_CDefName('List', 'Data!$B$2:$B$4', null));
  for (const [place, text] of Object.entries({ B5: '=SUM(List)', D1: '=MAX(B2:B4)', D2: '=MAX(List)' }))
    ws.getRange2(place)!.setValue(text);
  ws._moveRange(box('B4:C4'), box('B7:C7'));
  expect(ws.getRange2('D1')!.getValueForEdit()).toBe('=MAX(B2:B7)');
  // A1 and D1 name the cells directly, and their ranges grow over the total in B5. D2 reads them
  // by the name, which does not grow over the total that uses it, so D2 is not reported.
  expect(told.mock.calls.map(([{ range }]) => range.getName())).toEqual(['A1', 'D1']);
});

// The name and the list of the validation both stand for B2:B4 and must change alike. With a total
// over these cells in B5 they shrink to B2:B3, and 1 + 2 gives 3. B2*2 is no such total, so they
// grow to B7. When B3 leaves from the middle, both ends stay and the sum is 1 + 4 = 5.
it.each([
  ['=SUM(List)', 'B4:C4', 'B7:C7', 'B5 3 =SUM(List)', '$B$2:$B$3'],
  ['=SUM(B2:B4)', 'B4:C4', 'B7:C7', 'B5 3 =SUM(B2:B3)', '$B$2:$B$3'],
  ['=B2*2', 'B4:C4', 'B7:C7', 'B5 2 =B2*2', '$B$2:$B$7'],
  ['=SUM(List)', 'B3', 'B7', 'B5 5 =SUM(List)', '$B$2:$B$4'],
])('names and rules let an entry go that is put behind its total: %s, %s', (total, from, to, now, cells) => {
  const { defNames } = workbook.dependencyFormulas;
  editDefinesNames(workbook, null, new kwe_CDefName('List', 'Data!$B$2:$B$4', null));
  ws.getRange2('B5')!.setValue(total);
  // The list of the validation is already among what said gives; the reference of the name is
  // added to it.
  const all = (): string[] => [...said(), defNames[0]!.Ref];
  const before = all();
  history.Create_NewPoint();
  ws._moveRange(box(from), box(to));
  const after = all();
  expect(after).toEqual(expect.arrayContaining([now, cells, `Data!${cells}`]));
  history.Undo();
  expect(all()).toEqual(before);
  history.Redo();
  expect(all()).toEqual(after);
});

it('lets names of whole rows and columns follow these', () => {
  const { defNames } = workbook.dependencyFormulas;
  editDefinesNames(workbook, null, new kwe_CDefName('all', 'Data!$B:$C', null));
  ws._moveRange(box('B:C'), box('E:F'));
  expect(defNames.map(({ Ref }) => Ref)).toEqual(['Data!$E:$F']);
});

it('copies a sheet, which then speaks of itself', () => {
  const copy = workbook.copyWorksheet(0, 1)!;
  expect(copy.getName()).toBe('Data (1)');
  expect(dumpSheet(copy)).toEqual(dumpSheet(ws));
  copy.getRange2('B2')!.setValue('5');
  // The formula in the copy reads the copy's own cells: 5 + (5 + 2 + 4) = 16, while the first
  // sheet still shows 8.
  expect([ws.getRange2('A1')!.getValue(), copy.getRange2('A1')!.getValue()]).toEqual(['8', '16']);
  expect(said(2)).toEqual(expect.arrayContaining(['B1:B9', `hyperlinkref="B3" location="'Data (1)'!B2"/`]));
  // The first Undo takes back the 5, the second one the copy itself. The single Redo below then
  // brings the copy without the 5, equal to the first sheet again.
  history.Undo();
  history.Undo();
  expect(workbook.aWorksheets.map((sheet) => sheet.getName())).toEqual(['Data', 'Sheet1']);
  history.Redo();
  expect(dumpSheet(workbook.getWorksheet(1)!)).toEqual(dumpSheet(ws));
});

it('copies a sheet with its slicers, which get names of their own', () => {
  setHistory(null);
  const links = 'http://schemas.microsoft.com/office/2007/relationships';
  const frame =
    '<xdr:graphicFrame><xdr:nvGraphicFramePr><xdr:cNvPr id="2" name="f"/><xdr:cNvGraphicFramePr/></xdr:nvGraphicFramePr><xdr:xfrm/><a:graphic><a:graphicData uri="http://schemas.microsoft.com/office/drawing/2010/slicer"><sle:slicer name="S"/></a:graphicData></a:graphic></xdr:graphicFrame>';
  const corner = (name: string): string =>
    `<xdr:${name}><xdr:col>1</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>1</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:${name}>`;
  // The ids s and d tie the slicer list and the drawing to their parts. The cache hangs on the
  // workbook, and the slicer finds it by the name C.
  const book = openXlsx({
    sheet:
      '<sheetData/><drawing r:id="d"/><extLst><ext uri="{A8765BA9-456A-4dab-B4F3-ACF838C121DE}"><x14:slicerList><x14:slicer r:id="s"/></x14:slicerList></ext></extLst>',
    sheetLinks: [
      ['s', `${links}/slicer`, '../slicers/s.xml'],
      ['d', 'drawing', '../drawings/d.xml'],
    ],
    workbookLinks: [['c', `${links}/slicerCache`, 'slicerCaches/s.xml']],
    parts: {
      'xl/slicers/s.xml': '<x14:slicers><x14:slicer name="S" cache="C" rowHeight="9"/></x14:slicers>',
      'xl/slicerCaches/s.xml': '<x14:slicerCacheDefinition name="C" sourceName="f"/>',
      'xl/drawings/d.xml': `<xdr:wsDr><xdr:twoCellAnchor>${corner('from')}${corner('to')}${frame}<xdr:clientData/></xdr:twoCellAnchor></xdr:wsDr>`,
    },
  });
  setHistory(new SpreadsheetHistory(book));
  book.copyWorksheet(0, 1);
  // The pattern fits the slicer's own part as well as the frame in the drawing, which refers to
  // the slicer by name. Both have to carry the same new name, or the copied frame would show the
  // wrong slicer or none.
  const nameIn = (part: string): string | undefined => /slicer name="([^"]*)/.exec(savedPart(book, part))?.[1];
  const parts = ['slicers/slicer', 'drawings/drawing'].flatMap((name) =>
    [1, 2].map((number) => `xl/${name}${number}.xml`),
  );
  expect(parts.map(nameIn)).toEqual(['S', 'S 1', 'S', 'S 1']);
});
