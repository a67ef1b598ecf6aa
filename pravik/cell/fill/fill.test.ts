/*
 * Checks how cells go on when they are filled by the handle, by a series or by a typed text,
 * together with the formats, merged cells, rules, links and sparklines that belong to them. Each
 * test makes its own small workbook, runs one way of filling and compares what the cells, the
 * ranges or the saved file then hold, often with an Undo behind it to see that nothing stays. Rows
 * and columns count from 0 here, and their order differs: `getRange3` and `getCell3` take the row
 * first, `Range` takes the column first, so `new Range(1, 4, 1, 6)` is B5:B7.
 */
import { expect, it } from 'vitest';
import { c_oKweFillType, c_oKweSeriesType } from '../../common/base/codes/cellFilling.ts';
import '../../common/index.ts';
import '../index.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { finish } from '../../common/base/steps.ts';
import { setCurrentCultureInfo } from '../../common/numbers/culture.ts';
import { Range } from '../base/Range.ts';
import { withoutHistory } from '../history/withoutHistory.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { fillSparklines, setSparklineGroups, sparklineGroupsOf } from '../sparklines/sheetSparklines.ts';
import { sparklineGroup } from '../sparklines/sparklineGroup.ts';
import { AutoFilter } from '../tables/AutoFilter.ts';
import { Filters } from '../tables/columnFilters.ts';
import { filterColumn, filtersOf, setFilter } from '../tables/filterRows.ts';
import { openXlsx, savedPart } from '../testing/files.ts';
import { dumpSheet, makeList, makeWorkbook } from '../testing/workbooks.ts';
import { CSerial } from './CSerial.ts';
import { kwe_CSeriesSettings } from './kwe_CSeriesSettings.ts';
import { type CellFill, copyingFill, runFill } from './rangeFill.ts';
import { typeIntoCells } from './typeIntoCells.ts';

const { copyCells, series, fillWeekdays, fillMonths } = c_oKweFillType;

/**
 * Plans a fill downwards without running it, so that a test can choose where it is written. The 4
 * counts from the first source row: A1:C2 goes on into rows 3 to 5. With null as the type, the
 * cells themselves decide how they go on.
 */
const onwards = (ws: Worksheet, from: string, type: c_oKweFillType | null): CellFill => {
  const cells = ws.getRange2(from)!;
  return cells.fillOn(false, true, 4, cells.canPromote(false, true, 4)!, type);
};
/**
 * Plans a text typed into B2:B5 with B2 as the active cell, so a formula moves on from there:
 * `=A2*2` becomes `=A3*2` in B3.
 */
const typed = (ws: Worksheet, text: string, isAsked = false): CellFill => ({
  to: new Range(1, 1, 1, 4),
  cells: (into) => typeIntoCells(into, new Range(1, 1, 1, 4), new Range(1, 1, 1, 1), text, ws, isAsked),
  belongings: () => {},
});

// `nIndex` is the distance from the first source cell to the far end of the fill, not a count of
// new cells: two sources with 4 get three new cells, and -2 means two cells above. Month steps
// count from the first date, so 1/31/2024 gives 2/29 and then 3/31 again. Two ends of months go on
// with ends (2/28, 3/31, then 4/30), while 4/30 and 5/30 keep the 30th, as 5/30 ends no month.
// Quarters wrap round: after Q3, value 5 becomes ((5 - 1) % 4) + 1 = 1.
it.each<[source: string[], nIndex: number, filled: string[], isCtrl?: boolean, type?: c_oKweFillType]>([
  [['1'], 3, ['1', '1', '1']],
  [['1'], 3, ['2', '3', '4'], true],
  [['1', '3'], 4, ['5', '7', '9']],
  [['1', '3'], 4, ['1', '3', '1'], true],
  [['0.1', '0.2'], 3, ['0.3', '0.4']],
  [['11.6', '8.7'], 5, ['5.8', '2.9', '0', '-2.9']],
  [['Item 9'], 2, ['Item 10', 'Item 11']],
  [['A01', 'x'], 4, ['A02', 'x', 'A03']],
  [['1', ''], 4, ['2', '', '3']],
  [['1', 'x', '3', 'Jan'], 7, ['5', 'x', '7', 'Feb']],
  [['Mon', 'Tue'], 3, ['Wed', 'Thu']],
  [['december'], 2, ['january', 'february']],
  [['SAT'], 2, ['SUN', 'MON']],
  [['1/31/2024'], 2, ['2/1/2024', '2/2/2024']],
  [['1/31/2023', '2/28/2023'], 3, ['3/31/2023', '4/30/2023']],
  [['4/30/2023', '5/30/2023'], 3, ['6/30/2023', '7/30/2023']],
  [['2/28/2023', '3/31/2023'], 3, ['4/30/2023', '5/31/2023']],
  [['Nov 2023'], 3, ['Dec-23', 'Jan-24', 'Feb-24']],
  [['1/15/2024', '2/15/2024'], 3, ['3/15/2024', '4/15/2024']],
  [['1/31/2024'], 2, ['2/29/2024', '3/31/2024'], false, fillMonths],
  [['1/5/2024'], 2, ['1/8/2024', '1/9/2024'], false, fillWeekdays],
  [['7'], 2, ['8', '9'], false, series],
  [['1/31/2024'], 2, ['2/1/2024', '2/2/2024'], false, series],
  [['Mon'], 2, ['Tue', 'Wed'], false, series],
  [['Item 1'], 2, ['Item 2', 'Item 3'], false, series],
  // Somebody has copied them first, by a key that was held.
  [['1', '3'], 3, ['5', '7'], true, series],
  [['Mon'], 2, ['Mon', 'Mon'], false, copyCells],
  [['5', '6'], -2, ['3', '4']],
  [['Item 2'], -1, ['Item 1']],
  [['Q3'], 3, ['Q4', 'Q1', 'Q2']],
  [['10th'], 3, ['11th', '12th', '13th']],
  [['20th period'], 2, ['21st period', '22nd period']],
  [['1 Main Street', '3 Main Street'], 3, ['5 Main Street', '7 Main Street']],
  [['1. Woche'], 2, ['2. Woche', '3. Woche']],
  [['3. Quartal'], 2, ['4. Quartal', '1. Quartal']],
  [['4th quarter'], 1, ['1st quarter']],
  [['3D model'], 1, ['3D model']],
  [['1.5 l bottle'], 1, ['1.5 l bottle']],
])('goes on from %s by %i with %s', (source, nIndex, filled, isCtrl = false, type) => {
  // The sources begin at B5, which leaves empty rows above them for the cases that are filled
  // upwards.
  const { ws, history } = makeWorkbook(Object.fromEntries(source.map((text, index) => [`B${index + 5}`, text])));
  const range = ws.getRange3(4, 1, 3 + source.length, 1);
  // The target is asked for before the fill. It covers the new cells alone and runs from top to
  // bottom, which is why 5 and 6 drawn upwards are expected as 3, 4 although 4 is worked out
  // first.
  const { to } = range.canPromote(isCtrl, true, nIndex)!;
  range.promote(isCtrl, true, nIndex, null, type);
  const values = (): string[] =>
    Array.from({ length: to.getHeight() }, (_, row) => ws.getCell3(to.r1 + row, 1).getValue());
  expect(values()).toEqual(filled);
  // One Undo has to take back the whole fill. The targets were empty before, so their joined texts
  // must be empty again.
  history.Undo();
  expect(values().join('')).toBe('');
});

// The merged cell spans two rows, yet its line counts as a single cell: a plain 5 is copied, while
// Mon goes on. An index of 5 reaches row 6, which gives two merged copies with their first cells
// in A3 and A5.
it.each<[string, c_oKweFillType | undefined, string]>([
  ['5', undefined, '5 5'],
  ['5', series, '6 7'],
  ['Mon', undefined, 'Tue Wed'],
  ['Mon', series, 'Tue Wed'],
])('a merged cell goes on as a single one: %s', (text, type, expected) => {
  const { ws } = makeWorkbook({ A1: text });
  ws.getRange2('A1:B2')!.merge();
  ws.getRange2('A1:B2')!.promote(false, true, 5, null, type);
  expect(['A3', 'A5'].map((place) => ws.getRange2(place)!.getValue()).join(' ')).toBe(expected);
});

// B1 is copied as 5, not as 4: its line has two places, and a number goes on by one there, even
// when the other place is empty. The relative B1 in the formula moves two rows down with its cell,
// and `$C$1` stays.
it('moves formulas, copies formats and merged cells, and fills several lines', () => {
  const { ws } = makeWorkbook({ A1: '=B1+$C$1', B1: '4', A2: 'x' });
  ws.getRange2('A1')!.setBold(true);
  ws.getRange2('A2:B2')!.merge();
  ws.getRange2('A1:B2')!.promote(false, true, 3);
  ws._getCell(2, 0, (cell) => expect([cell.getFormula(), cell.xfs?.font?.b]).toEqual(['B3+$C$1', true]));
  expect([ws.getRange2('B3')!.getValue(), ws.mergeManager.getAll().map(({ bbox }) => bbox.getName())]).toEqual([
    '5',
    ['A2:B2', 'A4:B4'],
  ]);
});

// The index again counts from the first source row, so A2:A3 with 5 ends at A7, and the link of A3
// comes back in each second row. Formats alone carry the rule but neither list nor link; contents
// alone do the reverse. In the last case the empty A9 is drawn over A3, which takes the rule, the
// list and the link away from there.
it.each([
  ['A2:A3', true, 5, null, 'rule A2:A7 A2>B$1, list A2:A7, link A3 A5 A7'],
  ['A2:A3', true, -1, null, 'rule A1:A3 A1>B$1, list A1:A3, link A1 A3'],
  ['A2:A3', false, 2, null, 'rule A2:C3 A2>B$1, list A2:C3, link A3 B3:C3'],
  ['A3', true, 2, c_oKweFillType.formattingOnly, 'rule A2:A5 A2>B$1, list A2:A3, link A3'],
  ['A3', true, 2, c_oKweFillType.withoutFormatting, 'rule A2:A3 A2>B$1, list A2:A5, link A3 A4:A5'],
  ['A9', true, -6, null, 'rule A2 A2>B$1, list A2, link '],
] as const)('rules, lists and links go on with the cells %s', (from, isVertical, index, type, expected) => {
  const rule = '<cfRule type="expression" priority="1"><formula>A2&gt;B$1</formula></cfRule>';
  const workbook = openXlsx({
    sheet: `<sheetData/><conditionalFormatting sqref="A2:A3">${rule}</conditionalFormatting><dataValidations><dataValidation type="list" sqref="A2:A3"><formula1>"a,b"</formula1></dataValidation></dataValidations><hyperlinks><hyperlink ref="A3" location="Data!B1"/></hyperlinks>`,
  });
  const [ws] = workbook.aWorksheets;
  ws!.getRange2(from)!.promote(false, isVertical, index, null, type);
  const saved = savedPart(workbook);
  // A file without the rule gives no match; the empty list then leaves `cells` undefined and the
  // rule out of the result.
  const [, cells, formula] = /<conditionalFormatting sqref="(.*?)".*?<formula>(.*?)</.exec(saved) ?? [];
  const links = Array.from(saved.matchAll(/<hyperlink ref="(.*?)"/g), ([, cell]) => cell).sort();
  const rules = cells ? [`rule ${cells} ${formula!.replace('&gt;', '>')}`] : [];
  const list = /<dataValidation .*?sqref="(.*?)"/.exec(saved)?.[1];
  expect([...rules, `list ${list}`, `link ${links.join(' ')}`].join(', ')).toBe(expected);
});

// B2:B5 have the text format. A formula asked for as such changes it to General and moves row by
// row; otherwise the same letters stand in each cell as text.
it.each([
  [true, 'General', '=A3*2'],
  [false, '@', '=A2*2'],
])('cells for texts take a function that was asked for as one: %s', (isAsked, format, below) => {
  const { ws } = makeWorkbook({ A2: '1', A3: '2' });
  ws.getRange2('B2:B5')!.setNumFormat('@');
  finish(typed(ws, '=A2*2', isAsked).cells(ws));
  const cell = ws.getRange2('B3')!;
  expect([cell.getNumFormatStr(), cell.getValueForEdit()]).toEqual([format, below]);
});

// The plans are functions because each has to be made anew for the workbook it fills. Some bring
// formulas that read cells outside the target, which a draft must still find in the sheet.
it.each<[name: string, plan: (ws: Worksheet) => CellFill]>([
  ['a series with formulas and gaps', (ws) => onwards(ws, 'A1:C2', null)],
  ['contents alone', (ws) => onwards(ws, 'A1:C2', c_oKweFillType.withoutFormatting)],
  ['formats alone', (ws) => onwards(ws, 'A1:C2', c_oKweFillType.formattingOnly)],
  ['copies over joined cells', (ws) => copyingFill(new Range(0, 0, 2, 0), ws, new Range(0, 2, 2, 4), ws)!],
  ['a typed formula', (ws) => typed(ws, '=A2*2')],
  ['a formula that gives several values', (ws) => typed(ws, '=SEQUENCE(1,A2)')],
  ['a typed date', (ws) => typed(ws, '1/2/2024')],
])('fills the same beside the sheet as in it: %s', (name, plan) => {
  const [first, second] = [false, true].map((isBeside) => {
    // Both runs start from equal workbooks. The old texts in rows 3 to 5 lie where the fills go,
    // so a cell that a draft fails to overwrite or empty shows up in the comparison.
    const { ws, history } = makeWorkbook({
      A1: '1',
      A2: '2',
      B1: '=A1+$A$1',
      C2: 'x',
      A3: 'old',
      B4: 'old',
      C5: 'old',
    });
    ws.getRange2('A1:B1')!.setBold(true);
    if (name.includes('joined')) ws.getRange2('B4:C4')!.merge();
    const dump = (): string[] => dumpSheet(ws).filter((line) => !line.endsWith(' '));
    const before = dump();
    const fill = plan(ws);
    const draft = isBeside ? ws.beginDraft(fill.to) : null;
    // The draft is filled before the history point exists and without records of its own. What
    // Undo takes back comes from `runFill` alone.
    if (draft) finish(withoutHistory(fill.cells(draft)));
    history.Create_NewPoint();
    ws.getWholeRange().changeAsOne(() => runFill(fill, ws, draft));
    const after = dump();
    history.Undo();
    expect(dump()).toEqual(before);
    // Without this, a fill that changes nothing would pass both other comparisons.
    expect(after).not.toEqual(before);
    return after;
  });
  expect(second).toEqual(first);
});

// With a step of 2, A3 gets ...813 and A4 ...815. Fifteen digits fit into a double exactly, so a
// loss could only come from rounding on the way; the value is read without its format to see them
// all.
it('keeps all digits of whole numbers that go on', () => {
  const { ws } = makeWorkbook({ A1: '356938035643809', A2: '356938035643811' });
  ws.getRange2('A1:A2')!.promote(false, true, 3);
  const last = ws.getRange2('A4')!.ofFirstCell((cell) => cell.getValueWithoutFormat());
  expect(last).toBe('356938035643815');
});

// 1.5 days are 36 hours. A single cell with a time format and no date goes on by 1/24, not by a
// whole day.
it('goes on with durations by an hour', () => {
  const { ws } = makeWorkbook({ A1: '1.5' });
  ws.getRange2('A1')!.setNumFormat('[h]:mm');
  ws.getRange2('A1')!.promote(false, true, 1);
  expect(ws.getRange2('A2')!.getValue()).toBe('37:00');
});

// An index inside the source draws it back: 1 keeps A1 and empties A2:A3. A fill from A1 down to
// A5 would take only one corner of the merged A5:B6, so there is no target for it.
it('empties what it is drawn back from, and refuses to cut merged cells', () => {
  const { ws } = makeWorkbook({ A1: '1', A2: '2', A3: '3' });
  ws.getRange2('A1:A3')!.promote(false, true, 1);
  expect(['A1', 'A2', 'A3'].map((name) => ws.getRange2(name)!.getValue())).toEqual(['1', '', '']);
  ws.getRange2('A5:B6')!.merge();
  expect(ws.getRange2('A1')!.canPromote(false, true, 4)).toBeNull();
});

const { linear, growth, date } = c_oKweSeriesType;

// Empty texts in the source are room to fill. A lone 9 has none, so its last value sets the
// length: 5, 1, and -3 is past 0. Where the first cell is empty, the last run goes on, so 7 leads
// to 8 and the 5 stays alone. A trend replaces the present values as well: 1, 2, 6 have the mean 3
// and the slope 2.5, which gives 0.5, 3, 5.5, 8.
it.each<[source: string[], settings: Partial<kwe_CSeriesSettings>, filled: string[]]>([
  [['1', '', '', ''], { stepValue: 0.1 }, ['1', '1.1', '1.2', '1.3']],
  [['0.3', '', '', ''], { stepValue: -0.1 }, ['0.3', '0.2', '0.1', '0']],
  [['2', '', '', ''], { type: growth, stepValue: 3 }, ['2', '6', '18', '54']],
  [['2', '', '', ''], { stepValue: 3, stopValue: 8 }, ['2', '5', '8', '']],
  [['9'], { stepValue: -4, stopValue: 0 }, ['9', '5', '1', '']],
  [['', '5', '', '7', ''], { stepValue: 1 }, ['', '5', '', '7', '8']],
  [['1/31/2023', '', '', ''], { type: date, dateUnit: 2 }, ['1/31/2023', '2/28/2023', '3/31/2023', '4/30/2023']],
  [['1/6/2023', '', ''], { type: date, dateUnit: 1 }, ['1/6/2023', '1/9/2023', '1/10/2023']],
  [['1', '2', '6', ''], { trend: true }, ['0.5', '3', '5.5', '8']],
  [['1', '2', '4', ''], { type: growth, trend: true }, ['1', '2', '4', '8']],
  [['text', ''], {}, ['text', '']],
])('fills the series of %j with %j', (source, settings, filled) => {
  const { ws } = makeWorkbook(Object.fromEntries(source.map((text, index) => [`B${index + 5}`, text])));
  const series = Object.assign(new kwe_CSeriesSettings(), { type: linear }, settings);
  new CSerial(series, ws, new Range(1, 4, 1, 3 + source.length)).exec();
  expect(filled.map((_, index) => ws.getCell3(4 + index, 1).getValue())).toEqual(filled);
});

// A last value carries the series past the data to row 40; without one it stops at row 6, where C6
// ends the data. A step of 0 never comes nearer to its last value, so that series must end at once
// instead of running down the column.
it.each<[settings: Partial<kwe_CSeriesSettings>, last: number]>([
  [{ stopValue: 40 }, 40],
  [{}, 6],
  [{ type: date, stepValue: 0, stopValue: 9 }, 1],
])('ends a series over a whole column with its last value or the data: %j', (settings, last) => {
  const { ws, workbook, history } = makeWorkbook({ A1: '1', C6: 'x' });
  const size = (): unknown[] => [ws.getRowsCount(), ws.getColsCount(), ws.getMinimalRange()!.getName()];
  const [before, file] = [size(), savedPart(workbook)];
  // `exec` opens no history point itself, so the test opens one for Undo to go back to.
  history.Create_NewPoint();
  history.StartTransaction();
  new CSerial(Object.assign(new kwe_CSeriesSettings(), settings), ws, ws.getRange2('A:A')!.bbox).exec();
  history.EndTransaction();
  expect([last, last + 1].map((row) => ws.getRange2(`A${row}`)!.getValue())).toEqual([String(last), '']);
  history.Undo();
  // Nothing is left of it, in the sheet and in the file.
  expect([size(), savedPart(workbook)]).toEqual([before, file]);
});

// The line through 1 and 3 is 2x + 1, with x = 0 at B5. Dragged up to B3, the fill begins at x =
// -2 and puts -3 and -1 there; B5 and B6 keep their own values.
it('goes on before the cells that a trend is of, where they were dragged upwards', () => {
  const { ws } = makeWorkbook({ B5: '1', B6: '3' });
  const settings = Object.assign(new kwe_CSeriesSettings(), { trend: true });
  // Without a drag, those that are there change, too.
  const [line] = new CSerial(settings, ws, new Range(1, 4, 1, 6)).getFilledCells();
  expect([line!.to, line!.changed].map((range) => range.getName())).toEqual(['B7', 'B5:B7']);
  new CSerial(settings, ws, new Range(1, 4, 1, 5), new Range(1, 2, 1, 5)).exec();
  expect([2, 3, 4, 5].map((row) => ws.getCell3(row, 1).getValue())).toEqual(['-3', '-1', '1', '3']);
});

// Rows 3, 6 and 7 are hidden and count as no step: from B4 the next values go to B5, B8 and B9. Up
// to the value 9, the series needs four shown rows behind B2 and so reaches B9, seven rows down.
it.each<[name: string, fill: (ws: Worksheet) => void, shown: string]>([
  ['by the handle', (ws) => ws.getRange2('B2:B4')!.promote(false, true, 7), '1 3 5 7 9'],
  ['upwards', (ws) => ws.getRange2('B8:B9')!.promote(false, true, -6), '5 6 7 8 9'],
  [
    'as a series',
    (ws) => new CSerial(Object.assign(new kwe_CSeriesSettings(), { stepValue: 2 }), ws, new Range(1, 1, 1, 8)).exec(),
    '1 3 5 7 9',
  ],
  [
    'as a series up to a value',
    (ws) =>
      new CSerial(
        Object.assign(new kwe_CSeriesSettings(), { stepValue: 2, stopValue: 9 }),
        ws,
        new Range(1, 1, 1, 1),
      ).exec(),
    '1 3 5 7 9',
  ],
  [
    'as a trend',
    (ws) => new CSerial(Object.assign(new kwe_CSeriesSettings(), { trend: true }), ws, new Range(1, 1, 1, 8)).exec(),
    '1 3 5 7 9',
  ],
])('goes on from the rows that a filter shows, and leaves the others: %s', (name, fill, shown) => {
  const kinds = ['kind', 'a', 'b', 'a', 'a', 'b', 'b', 'a', 'a'];
  const hidden = { B3: 'x', B6: '70', B7: '=B6' };
  const numbers: Record<string, string> =
    name === 'upwards' ? { B8: '8', B9: '9' } : name.includes('up to') ? { B2: '1' } : { B2: '1', B4: '3' };
  const { ws } = makeWorkbook({
    ...Object.fromEntries(kinds.map((kind, row) => [`A${row + 1}`, kind])),
    ...hidden,
    ...numbers,
  });
  setFilter(ws, null, Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 0, 8) }));
  filterColumn(ws, filtersOf(ws)[0]!, 0, Object.assign(new Filters(), { Values: ['a'] }));
  fill(ws);
  // Read as for editing, so that the hidden B7 is compared by its formula and not by the result.
  const valueAt = (place: string): string => ws.getRange2(place)!.getValueForEdit();
  expect(['B2', 'B4', 'B5', 'B8', 'B9'].map(valueAt).join(' ')).toBe(shown);
  expect(Object.keys(hidden).map(valueAt)).toEqual(Object.values(hidden));
});

// Row 3 is hidden. Both fills cover rows 3 and 4, and only row 4 may get a merged cell and a
// sparkline.
it('merges no cells and puts no sparklines where a filter hides the row', () => {
  const ws = makeList('kind;a,1;b,,x;a');
  const group = new sparklineGroup();
  group.setSparklinesFromRange({ ws, range: new Range(1, 1, 1, 1) }, new Range(3, 1, 3, 1));
  setSparklineGroups(ws, [group]);
  ws.mergeManager.add(new Range(1, 1, 2, 1));
  setFilter(ws, null, Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 0, 3) }));
  filterColumn(ws, filtersOf(ws)[0]!, 0, Object.assign(new Filters(), { Values: ['a'] }));
  ws.getRange2('B2:C2')!.promote(false, true, 2);
  fillSparklines(ws, new Range(3, 1, 3, 1), new Range(3, 2, 3, 3));
  expect(ws.mergeManager.getAll().map(({ bbox }) => bbox.getName())).toEqual(['B2:C2', 'B4:C4']);
  expect(sparklineGroupsOf(ws)[0]!.arrSparklines.map(({ sqRef }) => sqRef?.getName())).toEqual(['D2', 'D4']);
});

// A comma before three digits groups them, so 1,000 is 1000, but 1,5 is 1.5. Under culture 1031
// the point does the same: 1.250 is 1250, while 0.5 stays a half.
it('reads the step as people write it', () => {
  const settings = new kwe_CSeriesSettings();
  const read = (text: string) => settings.checkValidValue(text)[1];
  expect(['', ' 7 ', '1,5', '1,000', '-.5', '50%', '5x'].map(read)).toEqual([null, 7, 1.5, 1000, -0.5, 0.5, null]);
  expect(settings.checkValidValue('5x')[0]).toBe(c_oKweError.ID.MustIntegerOrDecimalNumber);
  setCurrentCultureInfo(1031);
  expect(['0.5', '1.250'].map(read)).toEqual([0.5, 1250]);
  // The culture is shared by the whole module, so it is set back for whatever runs next.
  setCurrentCultureInfo(1033);
});
