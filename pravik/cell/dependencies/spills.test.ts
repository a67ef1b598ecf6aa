/*
 * Exercises formulas whose results fill several cells, and the order in which formulas depend on
 * each other: who gives way to whom, circles, cells found only during the work, undo, copying, and
 * what saved files keep. A workbook is built from cell texts or opened from sheet XML, then
 * changed by typing or by range and sheet operations, and the values are read back as one joined
 * string. The calculation engine is shared by the whole run, so it is started before the first
 * test and taken away after the last. A test that undoes its steps opens a history point before
 * the change, and one that opens a file also makes a history and sets it as the current one.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { setHistory } from '../../common/base/globals.ts';
import { kwe_CHandlersList } from '../../common/base/kwe_CHandlersList.ts';
import type { CellValueType } from '../../common/numbers/constants.ts';
import '../../common/index.ts';
import '../index.ts';
import { Range } from '../base/Range.ts';
import { type Calculation, startCalculation } from '../calculation/Calculation.ts';
import { copyBlock, readBlock } from '../clipboard/CopiedBlock.ts';
import { pasteBlock, pastedParts, placeOfPaste } from '../clipboard/pasteBlock.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { openXlsx, savedAndOpened, savedPart } from '../testing/files.ts';
import { makeWorkbook } from '../testing/workbooks.ts';
import { c_oKweCalcMode, setCalcMode } from '../workbook/CCalcPr.ts';
import { c_oKweCalculateType } from '../workbook/workbookProperties.ts';

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

/**
 * Sets the text in each cell of the range, as typed input. It opens no history point, so whoever
 * wants to undo exactly this change has to call Create_NewPoint first.
 */
const type = (ws: Worksheet, name: string, text: string): void =>
  ws.getRange2(name)!._foreach((cell) => cell.setValue(text));
/** The values of some cells, row by row. */
const shown = (ws: Worksheet, name: string): string => {
  // Empty cells add an empty string, so blanks at the end of an expected text matter: '20 30 '
  // means three cells, the last of them empty.
  const values: string[] = [];
  ws.getRange2(name)!._foreach((cell) => void values.push(cell.getValueWithoutFormat()));
  return values.join(' ');
};

test('a formula fills as many cells as its result has, and gives way to what others put there', () => {
  const { ws, history } = makeWorkbook({ A1: '1', A2: '2', A3: '3' });
  const step = (run: () => void): void => {
    history.Create_NewPoint();
    run();
  };
  // Of 1, 2 and 3, the values above 1 remain, which gives 20 and 30. D1 sums far beyond these two
  // cells, so it has to notice when the result grows.
  step(() => type(ws, 'C1', '=FILTER(A1:A3,A1:A3>1)*10'));
  type(ws, 'D1', '=SUM(C1:C9)');
  expect(shown(ws, 'C1:C3')).toBe('20 30 ');
  // Now 5, 2 and 3 all pass the condition: C3 is filled as well, and D1 comes to 50 + 20 + 30 =
  // 100.
  step(() => type(ws, 'A1', '5'));
  expect([shown(ws, 'C1:C3'), shown(ws, 'D1')]).toEqual(['50 20 30', '100']);
  // Typed content wins over a filled value. The formula keeps only its own cell, for the error,
  // and C3 is emptied rather than left with an old 30.
  step(() => type(ws, 'C2', 'x'));
  expect(shown(ws, 'C1:C3')).toBe('#SPILL! x ');
  history.Undo();
  expect(shown(ws, 'C1:C3')).toBe('50 20 30');
  history.Redo();
  expect(shown(ws, 'C1:C3')).toBe('#SPILL! x ');
  step(() => type(ws, 'C2', ''));
  expect(shown(ws, 'C1:C3')).toBe('50 20 30');
  // Rows come and go within what it fills.
  step(() => ws.insertRowsBefore(1, 1));
  // The new row puts an empty cell into the source range. That cell fails the condition, so the
  // result still takes three cells without a gap, and C4 and C5 stay empty.
  expect([shown(ws, 'C1:C5'), shown(ws, 'D1')]).toEqual(['50 20 30  ', '100']);
  history.Undo();
  step(() => type(ws, 'C1', '7'));
  expect(shown(ws, 'C1:C3')).toBe('7  ');
  history.Undo();
  expect([shown(ws, 'C1:C3'), shown(ws, 'D1')]).toEqual(['50 20 30', '100']);
  // What is taken back elsewhere concerns no formula that uses these values.
  step(() => ws.getRange2('F9')!.setBold(true));
  // The spy comes after the bold step, so it sees only what the undo causes. Undoing a format must
  // not work out any formula.
  const work = vi.spyOn(ws.workbook.dependencyFormulas as Calculation, 'workOut');
  history.Undo();
  expect([shown(ws, 'C1:C3'), work.mock.calls]).toEqual(['50 20 30', []]);
});

test('values beside a formula are its own from the moment a file is opened', () => {
  const copy = savedAndOpened(makeWorkbook({ A1: '1', A2: '2', C1: '=A1:A2*2' }).workbook);
  // The history is made after opening, so the first thing that can be undone is the clearing
  // below. C2 must be known as filled by C1 by then, or it would not come back properly.
  const history = new SpreadsheetHistory(copy);
  setHistory(history);
  const ws = copy.aWorksheets[0]!;
  history.Create_NewPoint();
  ws.getRange2('C1:C2')!.cleanAll();
  expect(shown(ws, 'C1:C2')).toBe(' ');
  history.Undo();
  expect(shown(ws, 'C1:C2')).toBe('2 4');
});

test('a cell that was typed over a value of a formula goes with its format', () => {
  const { ws, history } = makeWorkbook({ A1: '1', A2: '2' });
  // A format on the whole column makes new cells in it start out bold. Undoing must remove the
  // cell that typing created in C2, not merely empty it and leave its format.
  ws.getRange2('C:C')!.setBold(true);
  for (const [name, text] of [
    ['C1', '=A1:A2*2'],
    ['C2', '10%'],
  ] as const) {
    history.Create_NewPoint();
    history.StartTransaction();
    type(ws, name, text);
    history.EndTransaction();
  }
  while (history.Can_Undo()) history.Undo();
  // Row and column count from 0, so this asks for C2.
  expect(ws.hasCell(1, 2)).toBe(false);
});

test('formulas that go round in circles give 0, or come closer step by step where the workbook says so', () => {
  // A1 and B1 need each other and C1 needs itself, so they give 0. D1 only reads the circle and is
  // worked out as usual: 0 + 1.
  const { workbook, ws } = makeWorkbook({ A1: '=B1/2+1', B1: '=A1', C1: '=C1+1', D1: '=A1+1' });
  expect(shown(ws, 'A1:D1')).toBe('0 0 0 1');
  // Takes the number of cells in each report. The handler is added after the first circles were
  // worked out, so the list starts with E1. F1 is not reported, since its condition never leads to
  // the branch that names it.
  const told: number[] = [];
  workbook.handlers = new kwe_CHandlersList();
  workbook.handlers.add('circularReference', (cells: readonly unknown[]) => told.push(cells.length));
  type(ws, 'E1', '=E1');
  type(ws, 'F1', '=IF(TRUE,2,F1)');
  expect([shown(ws, 'E1:F1'), told]).toEqual(['0 2', [1]]);
  // What a condition leads to counts, and so does a result that stays the same; who only searches uses no more than is found.
  type(ws, 'F1', '=IF(TRUE,F1,2)');
  // G1 lies inside the table, but the search already finds its 0 in A1, and ROW needs only the
  // position of G1, not its value: 0 + 1 without a circle.
  type(ws, 'G1', '=VLOOKUP(0,A1:G1,1)+ROW(G1)');
  type(ws, 'H1', '=SUM(H1:H2)');
  expect([shown(ws, 'F1:H1'), told]).toEqual(['0 1 0', [1, 1, 1]]);
  // The formula names F2:F4 and would fill F1:F3, so it would read cells that it writes itself.
  // That makes it a circle although F1 isn't named.
  type(ws, 'F1', '=F2:F4');
  expect([shown(ws, 'F1:F3'), told.length]).toEqual(['0  ', 4]);
  // IFERROR would turn a failed search into 3, but the value searched for is the formula's own
  // result, and so it is reported and gives 0.
  type(ws, 'J1', '=IFERROR(MATCH(J1,A9:A10,0),3)');
  expect([shown(ws, 'J1:J1'), told.length]).toEqual(['0', 5]);
  // All cells of an array are part of it.
  ws._getCell(4, 0, (cell) => cell.setFormula('SUM(D5:E5)', false, new Range(0, 4, 2, 4)));
  type(ws, 'D5', '=MAX(A5:C5)+1');
  expect(shown(ws, 'A5:D5')).toBe('0 0 0 0');
  // The last step closes the circle: C7 fills C7:C8 from A7:A8, and A8 then reads C7. Until then
  // the formula gave 3 and 6.
  for (const [name, text] of [
    ['A7', '1'],
    ['A8', '2'],
    ['C7', '=A7:A8*3'],
    ['A8', '=C7'],
  ] as const)
    type(ws, name, text);
  expect(shown(ws, 'C7:C8')).toBe('0 0');
  for (const name of ['F1', 'G1', 'H1', 'J1', 'D5']) type(ws, name, '');
  workbook.calcPr.iterate = true;
  workbook.calcPr.iterateCount = 50;
  workbook.recalculate(c_oKweCalculateType.All, null);
  // C1 adds 1 in each of 50 rounds, which gives 50. A1 halves itself and adds 1, so it nears 2,
  // where 2 / 2 + 1 = 2, and D1 follows with 3.
  const [a, , c, d] = shown(ws, 'A1:D1').split(' ').map(Number);
  expect([a!.toFixed(2), c, d!.toFixed(2)]).toEqual(['2.00', 50, '3.00']);
  // What comes in from outside is wrong for a while.
  type(ws, 'A1', '=B1/2+1/E1');
  // The divisor 0 brings an error into the circle, where each round would hand it on to the next.
  // Once the divisor is 1 again, the circle must start afresh and reach 2.
  for (const divisor of ['1', '0', '1']) type(ws, 'E1', divisor);
  expect(Number(shown(ws, 'A1:A1')).toFixed(2)).toBe('2.00');
  type(ws, 'E1', '=MISSING(F1)');
  type(ws, 'F1', '=E1+1');
  expect(shown(ws, 'E1:F1')).toBe('#NAME? #NAME?');
});

test('a circle that looks something up begins before there is anything to find', () => {
  const sizes = { A1: '10', B1: '1', A2: '20', B2: '2' };
  const { workbook, ws } = makeWorkbook({
    ...sizes,
    D1: '=INDEX(B1:B2,MATCH(D3,A1:A2,0))',
    D2: '=D1+4',
    D3: '=IF(D2>4,20,10)',
  });
  // Without iteration all three are 0. With it, 20 finds the second row, so D1 is 2, D2 is 6, and
  // since 6 > 4, D3 stays at 20. A start that searched for 0 would meet #N/A at once and never get
  // out.
  expect(shown(ws, 'D1:D3')).toBe('0 0 0');
  workbook.calcPr.iterate = true;
  workbook.recalculate(c_oKweCalculateType.All, null);
  expect(shown(ws, 'D1:D3')).toBe('2 6 20');
  // The 20 that D3 settles on is gone from the list, so the error of the search runs through the
  // whole circle.
  type(ws, 'A2', '30');
  expect(shown(ws, 'D1:D3')).toBe('#N/A #N/A #N/A');
});

test('a formula whose cells show only while it is worked out comes after them', () => {
  // The addresses are texts, so the order shows only during the work. With A1 at 4, A4 gives 5, A3
  // gives 10, A2 gives 11, and A5, which names A2 plainly, must wait for that 11.
  const { ws } = makeWorkbook({ A1: '1', A2: '=INDIRECT("A"&3)+1', A3: '=INDIRECT("A4")*2', A4: '=A1+1', A5: '=A2' });
  type(ws, 'A1', '4');
  expect(shown(ws, 'A2:A5')).toBe('11 10 5 11');
});

// In the first case A2 becomes 5, so C1 fills 5 and 3, D1 sums the 3 below C1, and E1 doubles it
// to 6. In the second, D1 and E1 name a range with C1 in it but pick A1 and B1, 2 and 4, so C1 can
// add them up to 6 without a circle.
test.each<[what: string, cells: Record<string, string>, step: [string, string], result: string]>([
  [
    'what a formula comes to fill',
    { A1: '1', A2: '2', A3: '3', C1: '=FILTER(A1:A3,A1:A3>2)', D1: '=SUM(C2:C9)', E1: '=INDIRECT("D1")*2' },
    ['A2', '5'],
    '5 3 6',
  ],
  [
    'cells that seem to need it',
    { A1: '2', B1: '3', C1: '=SUM(OFFSET(D1,0,0,1,2))', D1: '=INDEX(A1:C1,1,1)', E1: '=INDEX(A1:C1,1,2)' },
    ['B1', '4'],
    '6 2 4',
  ],
])('a formula that finds its cells counts %s', (_, cells, [name, text], result) => {
  const { ws } = makeWorkbook(cells);
  type(ws, name, text);
  expect(shown(ws, 'C1:E1')).toBe(result);
});

test('formulas that fill others because of what others fill take their turns, and who finds the last of them', () => {
  // MAX keeps the count at 1 while the named cell is still empty. Once A1 is 4, J4 gets a 4, which
  // lets C1 reach C4, and so on to M4. G1 finds these cells by a text and must come last: 1 + 2 +
  // 3 + 4 = 10.
  const next = (name: string): string => `=SEQUENCE(MAX(1,${name}))`;
  const { ws } = makeWorkbook({ A1: '1', J1: '=SEQUENCE(A1)', C1: next('J4'), E1: next('C4'), M1: next('E4') });
  type(ws, 'G1', '=SUM(INDIRECT("M1:M9"))');
  type(ws, 'A1', '4');
  expect([shown(ws, 'M1:M4'), shown(ws, 'G1')]).toEqual(['1 2 3 4', '10']);
});

test('a formula that finds its cells may fill others each time', () => {
  let count = 0;
  // Draws alternate between 0 and 0.5, so the range can be two rows high one time and three the
  // next.
  const random = vi.spyOn(Math, 'random').mockImplementation(() => (count++ % 2) / 2);
  const { ws } = makeWorkbook({ A1: '1', A2: '2', A3: '3', C1: '=OFFSET(A1,0,0,RANDBETWEEN(2,3))' });
  type(ws, 'E1', '=SUM(C2:C3)');
  random.mockRestore();
  // Either height will do, but the sum has to fit the cells that are shown: 2 beside two values,
  // or 2 + 3 = 5 beside three.
  expect(['1 2  2', '1 2 3 5']).toContain(`${shown(ws, 'C1:C3')} ${shown(ws, 'E1')}`);
});

test.each([
  (row: number, count: number) => `=INDEX($E$1:$E$${count},MATCH(B${row},$A$1:$A$${count},0))`,
  (row: number, count: number) => `=SUMIF($A$1:$A$${count},B${row},$E$1:$E$${count})`,
])('a schedule whose tasks look each other up is worked out anew, however long its chain is: %s', (lookUp) => {
  const count = 12;
  // Each task begins when the one below it has ended.
  const tasks = Array.from({ length: count }, (_, place) => place + 1).map((row) => ({
    [`A${row}`]: `t${row}`,
    [`B${row}`]: `t${row + 1}`,
    [`C${row}`]: '1',
    [`D${row}`]: row === count ? '0' : lookUp(row, count),
    [`E${row}`]: `=D${row}+C${row}`,
  }));
  const { ws } = makeWorkbook(Object.assign({}, ...tasks));
  // The last task ends at 1, the one before it now at 1 + 10 = 11, and the ten above add 1 each:
  // 21, which is count + 9. Each lookup names the whole column E, its own row's end included, yet
  // needs only the row it finds.
  type(ws, `C${count - 1}`, '10');
  expect(shown(ws, 'E1')).toBe(String(count + 9));
});

test('a search uses what it finds, and all that it goes through in vain: then its own result can be no part of that', () => {
  const { ws } = makeWorkbook({ A1: '1', A2: '2', C2: '=UNIQUE(A1:A2)', E1: '=MATCH(3,E1:E2,0)' });
  // Nothing equals 5, so the search passes through all of C1:C4, and C2 is worked out from A1. E1
  // likewise passes through itself, so both are circles and give 0.
  type(ws, 'A1', '=VLOOKUP(5,C1:D4,2,FALSE)');
  expect(shown(ws, 'A1:E1')).toBe('0    0');
});

test.each(['=COUNTIF(A1:A4,">0")', '=SUMIF(B1:B4,"x",A1:A4)', '=AVERAGEIFS(A1:A4,B1:B4,"x")'])(
  'what is counted by a condition can hold no count of its own: %s',
  (formula) => {
    const { workbook, ws } = makeWorkbook({ A1: '1', B1: 'x', A2: '2', B2: 'x' });
    workbook.handlers = new kwe_CHandlersList();
    // Counts reports from here on: the formula must be reported exactly once. In the forms that
    // look for "x", B4 is empty and A4 would not be added, but it counts as a circle all the same.
    let told = 0;
    workbook.handlers.add('circularReference', () => told++);
    type(ws, 'A4', formula);
    expect([shown(ws, 'A4'), told]).toEqual(['0', 1]);
  },
);

test.each(['=INDEX(A1:A2,MATCH(A4,B1:B2,0))', '=VLOOKUP(1,A1:B2,A4)', '=INDIRECT("A"&A4)'])(
  'what a search looks for, and where it turns, can’t be its own result: %s',
  (formula) => {
    // Both cells in B hold 0, the value a circle starts from, so a search for A4 would seem to
    // succeed. It must still be reported.
    const { workbook, ws } = makeWorkbook({ A1: '1', B1: '0', A2: '2', B2: '0' });
    workbook.handlers = new kwe_CHandlersList();
    let told = 0;
    workbook.handlers.add('circularReference', () => told++);
    type(ws, 'A4', formula);
    expect([shown(ws, 'A4'), told]).toEqual(['0', 1]);
  },
);

test('circles are found that show only while formulas are worked out, and what stands beside them counts on', () => {
  const { ws } = makeWorkbook({
    ...{
      A1: '=INDIRECT("B1")+1',
      B1: '=C1+1',
      C1: '=OFFSET(C1,0,-2)+1',
      D1: '=INDIRECT("D1")+1',
      E1: '=INDIRECT("B1")+4',
    },
    // Each begins to count at itself.
    ...{ A2: '3', B2: '=SUM(OFFSET(B2,0,1,1,2))', C2: '=OFFSET(C2,0,1)+A2', D2: '=OFFSET(D2,0,-3)' },
  });
  // A1, B1 and C1 form a circle that only INDIRECT and OFFSET reveal, and D1 finds itself. E1
  // reads B1 from outside the circle: 0 + 4.
  expect(shown(ws, 'A1:E1')).toBe('0 0 0 0 4');
  // OFFSET takes its own cell merely as a starting point. D2 reads A2, 3, C2 adds A2 to that, 6,
  // and B2 sums C2 and D2, 9.
  expect(shown(ws, 'A2:D2')).toBe('3 9 6 3');
  ws._getCell(4, 0, (cell) => cell.setFormula('INDIRECT("B5")+1', false, new Range(0, 4, 1, 4)));
  type(ws, 'A2', '4');
  expect([shown(ws, 'A1:E1'), shown(ws, 'A2:D2'), shown(ws, 'A5:B5')]).toEqual(['0 0 0 0 4', '4 12 8 4', '0 0']);
});

test('people hear once of a sum that finds itself and what is worked out from it', () => {
  const { workbook, ws } = makeWorkbook({ A1: '2', A4: '=A3*2', A5: '=A3+A4' });
  workbook.handlers = new kwe_CHandlersList();
  const told: number[] = [];
  workbook.handlers.add('circularReference', (cells: readonly unknown[]) => told.push(cells.length));
  // The sum covers A1:A5, so it reads itself and both formulas that are worked out from it. One
  // report names all three cells, not one report per cell.
  type(ws, 'A3', '=SUM(OFFSET(A1,0,0,5))');
  expect([shown(ws, 'A3:A5'), told]).toEqual(['0 0 0', [3]]);
});

test('files tell that a formula fills as many cells as it needs, and it goes on doing so when they are opened', () => {
  const { workbook, ws } = makeWorkbook({ A1: '3', C1: '=SEQUENCE(A1)', D1: '=A1*2' });
  const sheet = savedPart(workbook);
  // The formula is written as an array with the cells that it fills now. The cm attribute, which
  // D1 lacks, points to the metadata that marks it as free to grow or shrink.
  expect(sheet).toMatch(/<c r="C1" cm="1"><f t="array" ref="C1:C3">_xlfn\.SEQUENCE\(A1\)<\/f><v>1<\/v>/);
  expect(sheet).toMatch(/<c r="D1"><f>/);
  expect(savedPart(workbook, 'xl/metadata.xml')).toMatch(/XLDAPR.*fDynamic="1".*<cellMetadata/s);
  const opened = openXlsx({ sheet }).aWorksheets[0]!;
  type(opened, 'A1', '2');
  expect(shown(opened, 'C1:C3')).toBe('1 2 ');
  expect(shown(ws, 'C1:C3')).toBe('1 2 3');
});

test.each<[what: string, change: (ws: Worksheet) => void]>([
  ['typing', (ws) => type(ws, 'A1', '5')],
  ['rows', (ws) => ws.insertRowsBefore(5, 1)],
  [
    'rows above, which leave all of it there',
    (ws) => {
      ws.insertRowsBefore(0, 1);
      expect(savedPart(ws.workbook)).toMatch(/"A2"[^>]* vm="1".*"B2"[^>]* vm="3".*"B3"[^>]* vm="2"/);
    },
  ],
])('what a file says of values comes back after an undo, also where nobody here can work them out: %s', (_, change) => {
  const workbook = openXlsx({
    sheet:
      '<sheetData><row r="1"><c r="A1" t="e" vm="1"><v>#VALUE!</v></c><c r="B1" t="e" cm="1" vm="3"><f t="array" ref="B1:B2">_FV(A1,"High")</f><v>#VALUE!</v></c></row><row r="2"><c r="B2" t="e" vm="2"><v>#VALUE!</v></c></row></sheetData>',
  });
  const history = new SpreadsheetHistory(workbook);
  setHistory(history);
  const [ws] = workbook.aWorksheets;
  // The saved text is compared as a whole, so values, references and vm numbers must all return.
  // Nothing here can work out _FV, so whatever the undo doesn't restore is lost.
  const before = savedPart(workbook);
  expect(before).toMatch(/"A1"[^>]* vm="1".*"B1"[^>]* vm="3".*"B2"[^>]* vm="2"/);
  history.Create_NewPoint();
  change(ws!);
  history.Undo();
  expect(savedPart(workbook)).toBe(before);
});

test('empty values that a formula has put somewhere are its own', () => {
  const { ws, workbook } = makeWorkbook({ A1: '1', A3: '3', C1: '=A1:A3*1', E1: '=FILTER(A1:A3,{1;1;1})' });
  // The empty A2 gives 0 in both results. The second round meets cells that the first has filled,
  // and must not take them for content of others that blocks the formula.
  for (let time = 0; time < 2; time++) {
    workbook.calculate(c_oKweCalculateType.All);
    expect([shown(ws, 'C1:C3'), shown(ws, 'E1:E3')]).toEqual(['1 0 3', '1 0 3']);
  }
});

test('a formula that gives what another one had put into its cell stays there', () => {
  const { ws } = makeWorkbook({ A1: '=D1:E1' });
  // The typed sum gives 0, just what A1 had put into B1. Equal values must not hide that the cell
  // now has a formula of its own.
  type(ws, 'B1', '=SUM(D5:E5)');
  expect(shown(ws, 'A1:B1')).toBe('#SPILL! 0');
});

test('sums by the values of a formula that has no room for them are errors, too', () => {
  // C1# means all that C1 fills. While y in C2 leaves it no room, both conditions get its error
  // instead of counting nothing.
  const { ws } = makeWorkbook({ A1: 'x', B1: '1', C1: '=SORT(A1:A2)', C2: 'y', D1: '=SUMIFS(B1:B1,A1:A1,C1#)' });
  type(ws, 'E1', '=COUNTIF(A1:A2,C1#)');
  expect(shown(ws, 'C1:E1')).toBe('#SPILL! #SPILL! #SPILL!');
  type(ws, 'C2', '');
  expect(shown(ws, 'C1:E1')).toBe('x 1 1');
});

test('a formula without room leaves it to the others when their cells move, and when that is taken back', () => {
  const { ws, history } = makeWorkbook({ F1: '1', F2: '2', F3: '3', C1: '=F1:F3*1' });
  // B3 needs C3 as well, which C1 has already filled. Moving the cells, or undoing a change, works
  // both out again, and the one that came later must not win then.
  type(ws, 'B3', '=SEQUENCE(1,2)');
  history.Create_NewPoint();
  ws.insertRowsBefore(0, 1);
  expect([shown(ws, 'C2:C4'), shown(ws, 'B4')]).toEqual(['1 2 3', '#SPILL!']);
  history.Undo();
  history.Create_NewPoint();
  type(ws, 'F2', '5');
  history.Undo();
  expect([shown(ws, 'C1:C3'), shown(ws, 'B3')]).toEqual(['1 2 3', '#SPILL!']);
});

test('merged cells leave a formula no room, until they are taken apart', () => {
  const { ws } = makeWorkbook({ C1: '=SEQUENCE(3)' });
  ws.getRange2('B2:C2')!.merge();
  expect(shown(ws, 'C1:C3')).toBe('#SPILL!  ');
  ws.getRange2('B2')!.unmerge();
  expect(shown(ws, 'C1:C3')).toBe('1 2 3');
  ws.getRange2('C2:D2')!.merge();
  // This area takes in D2 from the merged C2:D2. C2 is free again afterwards, and the formula has
  // its room.
  ws.getRange2('D1:D3')!.merge();
  expect(shown(ws, 'C1:C3')).toBe('1 2 3');
});

test('a copy of a formula works on all values, too, and fills its own cells', () => {
  const { ws, history } = makeWorkbook({ A1: '1', A2: '2', A3: '3', B1: '4', B2: '5', B3: '6' });
  type(ws, 'D1', '=SUM(IF($A$1:$A$3>1,$B$1:$B$3))');
  type(ws, 'E1', '=$A$1:$A$3*2');
  // The references are absolute, so each copy must again take 5 + 6 = 11 from the whole columns.
  ws.getRange2('D1')!.promote(false, true, 2);
  expect(shown(ws, 'D1:D3')).toBe('11 11 11');
  const block = readBlock(copyBlock(ws, new Range(3, 0, 4, 2)).write())!;
  for (const parts of [pastedParts.everything, pastedParts.formulas]) {
    history.Create_NewPoint();
    const place = placeOfPaste(block, new Range(6, 4, 6, 4), parts);
    ws.getWholeRange().changeAsOne(() => pasteBlock(block, ws, place, parts));
    expect([shown(ws, 'G5:G7'), shown(ws, 'H5:H7')]).toEqual(['11 11 11', '2 4 6']);
    // Clears the place again, so that the second way of pasting meets empty cells, too.
    history.Undo();
  }
});

test('what a pasted formula needs to fill more cells is undone and done again with it', () => {
  const { workbook, ws, history } = makeWorkbook({ A1: '1', A2: '2' });
  history.Create_NewPoint();
  type(ws, 'C1', '=A1:A2*2');
  const block = readBlock(copyBlock(ws, new Range(2, 0, 2, 0)).write())!;
  // The block is copied before this undo, so the paste has to bring along the metadata that its
  // formula needs. Undo sets it back to null, and redo brings the same object.
  history.Undo();
  const place = placeOfPaste(block, new Range(4, 0, 4, 0), pastedParts.everything);
  history.Create_NewPoint();
  ws.getWholeRange().changeAsOne(() => pasteBlock(block, ws, place, pastedParts.everything));
  const { metadata } = workbook;
  history.Undo();
  expect([metadata === null, workbook.metadata]).toEqual([false, null]);
  history.Redo();
  expect(workbook.metadata).toBe(metadata);
});

test('an undo brings back what a formula came to, where nobody works it out again', () => {
  const { ws, workbook, history } = makeWorkbook({ A1: '=1=1', B1: '=1/0', C1: '="x"', D1: '=2' });
  // The types are compared, too, since TRUE as a text would look just like the logical value. In
  // manual mode no later calculation could hide a wrong one.
  const types = (): CellValueType[] => [0, 1, 2, 3].map((col) => ws.getCell3(0, col).ofFirstCell((cell) => cell.type)!);
  const [before, values] = [types(), shown(ws, 'A1:D1')];
  expect(values).toBe('TRUE #DIV/0! x 2');
  setCalcMode(workbook, c_oKweCalcMode.manual!);
  history.Create_NewPoint();
  ws.getRange2('A1:D1')!.cleanText();
  history.Undo();
  expect([types(), shown(ws, 'A1:D1')]).toEqual([before, values]);
});

test('a formula that takes the place of a value goes on where the former ones have left', () => {
  const { ws } = makeWorkbook({ A1: '1', A2: '2', A3: '3', B1: '=SORT(A1:A3)' });
  // B2 had been filled by B1. The new formula needs B2:B4, and B3 must count as free by then,
  // though B1 had filled it as well.
  type(ws, 'B2', '=A1:A3*2');
  expect(shown(ws, 'B1:B4')).toBe('#SPILL! 2 4 6');
});

test('cells that a formula reads without naming them concern it', () => {
  const { ws } = makeWorkbook({ A1: '1', A2: '2', A3: '3', B1: '4', B2: '5', B3: '6', C1: '1' });
  // SUMIF stretches B1 to the size of A1:A3 and adds 5 + 6 = 11. INDEX gives the corner C2, so the
  // second sum covers A1:C2: 1 + 2 + 4 + 5 + 1 = 13. Neither formula names B2, yet both must
  // follow it.
  for (const [name, text] of Object.entries({ E1: '=SUMIF(A1:A3,">1",B1)', E2: '=SUM(A1:INDEX(C1:C3,2))' }))
    type(ws, name, text);
  expect(shown(ws, 'E1:E2')).toBe('11 13');
  type(ws, 'B2', '50');
  expect(shown(ws, 'E1:E2')).toBe('56 58');
});

test('sums over sheets take in those that come between, and let go of those that leave', () => {
  const { workbook, ws, history } = makeWorkbook({ A1: '1' });
  const last = workbook.createWorksheet();
  type(last, 'A1', '10');
  type(last, 'B1', '=SUM(Sheet1:Sheet2!A1)');
  // The new sheet goes between the two ends, so 1 + 100 + 10 = 111. Moved behind the last one, it
  // drops out: 11.
  const between = workbook.createWorksheet(1);
  type(between, 'A1', '100');
  expect(shown(last, 'B1')).toBe('111');
  history.Create_NewPoint();
  workbook.replaceWorksheet(1, 2);
  expect(shown(last, 'B1')).toBe('11');
  history.Undo();
  expect([shown(last, 'B1'), shown(ws, 'A1')]).toEqual(['111', '1']);
});

test('formulas have the same errors after opening, though files have another name for them', () => {
  const { workbook } = makeWorkbook({ A1: '=SEQUENCE(3)', A2: 'x', B1: '=SUM(A1)', C1: '#SPILL!', D1: '=C1' });
  expect(savedPart(workbook)).toMatch(/<c r="A1" t="e" cm="1" vm="1"><f[^>]*>[^<]*<\/f><v>#VALUE!<\/v>/);
  // Saving and opening twice shows that what was read can also be written again.
  const again = savedAndOpened(savedAndOpened(workbook)).aWorksheets[0]!;
  expect(shown(again, 'A1:D1')).toBe('#SPILL! #SPILL! #SPILL! #SPILL!');
  type(again, 'A2', '');
  type(again, 'C1', '5');
  expect(shown(again, 'A1:D1')).toBe('1 1 5 5');
  expect(savedPart(again.workbook)).not.toContain('vm=');
});

test('finds errors again that stand in cells without their formulas, though files have another name for them', () => {
  const { workbook, ws } = makeWorkbook({ A1: '#SPILL!', A2: '#CALC!', A3: '#SPILL!', A4: '#N/A', B1: '=SEQUENCE(2)' });
  const again = savedAndOpened(savedAndOpened(workbook));
  expect(shown(again.getWorksheet(0)!, 'A1:A4')).toBe(shown(ws, 'A1:A4'));
  // Equal errors share one entry: A1 and A3 both point to the first, A2 to the second. Once the
  // cells are cleared, no such reference may remain.
  expect(savedPart(again)).toMatch(
    /<c r="A1" t="e" vm="1"><v>#VALUE!<\/v>.*"A2" t="e" vm="2"><v>#VALUE!<.*"A3" t="e" vm="1"/s,
  );
  expect(savedPart(again, 'xl/richData/rdrichvalue.xml').match(/<xlrd:rv .*?<\/xlrd:rv>/g)).toEqual([
    '<xlrd:rv s="0"><xlrd:v>8</xlrd:v><xlrd:v>1</xlrd:v></xlrd:rv>',
    '<xlrd:rv s="0"><xlrd:v>13</xlrd:v><xlrd:v>1</xlrd:v></xlrd:rv>',
  ]);
  again.getWorksheet(0)!.getRange2('A1:A3')!.cleanAll();
  expect(savedPart(again)).not.toContain('vm=');
});

test.each<[what: string, change: (ws: Worksheet) => void, place: string]>([
  ['rows above what they name', (ws) => ws.insertRowsBefore(0, 1), 'C2:D3'],
  ['rows within it', (ws) => ws.insertRowsBefore(1, 1), 'C1:D2'],
  ['columns', (ws) => ws.insertColsBefore(0, 1), 'D1:E2'],
  ['another name of the sheet', (ws) => ws.setName('New'), 'C1:D2'],
  ['something else in the cell', (ws) => type(ws, 'C1', '7'), ''],
])('values that nobody can work out here outlive %s, and its undo', (_what, change, place) => {
  const workbook = openXlsx({
    sheet:
      '<sheetData><row r="1"><c r="A1"><v>1</v></c><c r="C1" t="str" cm="1"><f t="array" ref="C1:D2">_xlfn.GROUPBY(Data!A1:A3,A1:A3,_xleta.SUM)</f><v>a</v></c><c r="D1"><v>5</v></c></row><row r="2"><c r="C2" t="str"><v>b</v></c><c r="D2"><v>6</v></c></row></sheetData>',
  });
  const history = new SpreadsheetHistory(workbook);
  setHistory(history);
  const ws = workbook.aWorksheets[0]!;
  history.Create_NewPoint();
  change(ws);
  // An empty place means that the values are gone after the change, so there is nothing to look
  // for. The undo must bring them back in every case.
  if (place) expect(shown(ws, place)).toBe('a 5 b 6');
  history.Undo();
  expect(shown(ws, 'C1:D2')).toBe('a 5 b 6');
  history.Redo();
  if (place) expect(shown(ws, place)).toBe('a 5 b 6');
});
