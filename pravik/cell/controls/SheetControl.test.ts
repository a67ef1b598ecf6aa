/*
 * Checks the controls of a sheet from the reading of a file to its saving: which value counts when
 * cell and file differ, what an edit or an undo changes, and how controls follow their settings,
 * their set and their cells. Most tests open a small workbook made of XML, change it and then ask
 * controlsOf again, because a changed control is a new object. The history and the formula engine
 * are shared state: the first is replaced at each opening, the second is set up once and cleared
 * at the end.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import '../../common/index.ts';
import '../../word/index.ts';
import '../index.ts';
import { ControlKind } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { c_oKweSortOptions } from '../../common/base/codes/sorting.ts';
import { setHistory } from '../../common/base/globals.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import { Range } from '../base/Range.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { SpreadsheetHistory, sheetHistory } from '../history/SpreadsheetHistory.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import { openXlsx, savedPart } from '../testing/files.ts';
import { SheetMetrics } from '../view/SheetMetrics.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { applySettings, createControl, giveShape, newSettings, settingsOf } from './controlSettings.ts';
import { changeControl, controlsOf, keepDrawing, pasteControl, removeControl } from './SheetControl.ts';
import { watchControls } from './watchControls.ts';

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

/**
 * Columns and rows count from 0 and the end has no offset, so a control covers just C2:D2. It
 * moves with its cells, but nothing here says that it is sized with them.
 */
const anchor =
  '<anchor moveWithCells="1"><from><xdr:col>2</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>1</xdr:row><xdr:rowOff>0</xdr:rowOff></from><to><xdr:col>4</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>2</xdr:row><xdr:rowOff>0</xdr:rowOff></to></anchor>';
/**
 * The check box is tied to A1 and the spin button to A2. The list has no cell of its own, so its
 * choice, counted from 1, lives in the file alone.
 */
const kinds = [
  'objectType="CheckBox" checked="Checked" fmlaLink="$A$1" noThreeD="1"',
  'objectType="Spin" min="2" max="9" val="4" fmlaLink="$A$2"',
  'objectType="List" fmlaRange="$B$1:$B$3" seltype="multi" multiSel="1, 3"',
];

/** A sheet with controls. */
function open(kinds: readonly string[], cells: string): Workbook {
  // The history of an earlier test is put away before the new file is read. Afterwards
  // sheetHistory() belongs to the workbook opened last.
  setHistory(null);
  // Entry n of the kinds gets the relation "cn" to its own part, so the order of the kinds is the
  // order in which the tests take the controls apart.
  const workbook = openXlsx({
    sheet: `<sheetData>${cells}</sheetData><controls>${kinds.map((_, index) => `<control shapeId="${1025 + index}" r:id="c${index}" name="c${index}"><controlPr macro="own">${anchor}</controlPr></control>`).join('')}</controls>`,
    sheetLinks: kinds.map((_, index) => [`c${index}`, 'ctrlProp', `../ctrlProps/c${index}.xml`]),
    parts: Object.fromEntries(
      kinds.map((values, index) => [`xl/ctrlProps/c${index}.xml`, `<x14:formControlPr ${values}/>`]),
    ),
  });
  setHistory(new SpreadsheetHistory(workbook));
  return workbook;
}

it('shows what its cell says, else what the file has, and changes nothing of the others', () => {
  const workbook = open(
    kinds,
    '<row r="1"><c r="A1" t="b"><v>0</v></c><c r="B1"><v>5</v></c></row><row r="2"><c r="A2" t="str"><v>no number</v></c></row><row r="3"><c r="B3"><v>7</v></c></row>',
  );
  const ws = workbook.getWorksheet(0)!;
  const [check, spin, list] = controlsOf(ws);
  // A1 holds false, which outweighs "Checked" in the file. A2 holds text, which is no number, so
  // the 4 of the file counts; steps of 9 from there stop at the limits 9 and 2.
  expect([check!.checked, spin!.value, spin!.stepped(9), spin!.stepped(-9)]).toEqual([0, 4, 9, 2]);
  // The empty B2 keeps its place as an empty entry, else the rows chosen by "1, 3" would shift.
  // They are counted from 0 here.
  expect([list!.entries, list!.chosen]).toEqual([
    ['5', '', '7'],
    [0, 2],
  ]);
  sheetHistory().Create_NewPoint();
  changeControl(spin!, { val: 7 });
  // Only the changed control is replaced by a new object; the other two must be the very same
  // ones.
  expect(controlsOf(ws).map((one) => one === check || one === list)).toEqual([true, false, true]);
  expect(savedPart(workbook, 'xl/ctrlProps/ctrlProp2.xml')).toContain('val="7"');
  expect(savedPart(workbook, 'xl/ctrlProps/ctrlProp1.xml')).toContain('noThreeD="1"');
  expect(savedPart(workbook, 'xl/worksheets/sheet1.xml')).toContain('macro="own"');
  sheetHistory().Undo();
  expect(controlsOf(ws)[1]!.value).toBe(4);
  // An empty cell says that it is 0.
  expect(controlsOf(open(kinds, '').getWorksheet(0)!)[1]!.value).toBe(0);
});

it('is as its file says while its cell is empty, until somebody empties that', () => {
  const drop = 'objectType="Drop" fmlaRange="$B$1:$B$3" fmlaLink="$A$4" sel="2"';
  const option = 'objectType="Radio" firstButton="1" fmlaLink="$A$5" checked="Checked"';
  const workbook = open([...kinds, drop, option], '');
  const ws = workbook.getWorksheet(0)!;
  // The spin button is left out, because an empty cell gives it 0 from the start, though its part
  // in the file keeps 4.
  const shown = (): unknown[] => {
    const [check, , , list, radio] = controlsOf(ws);
    return [check!.checked, list!.chosen, radio!.checked];
  };
  const saved = (): unknown[] =>
    [1, 2, 4, 5].map(
      (part) => / (?:checked|val|sel)="[^"]*"/.exec(savedPart(workbook, `xl/ctrlProps/ctrlProp${part}.xml`))?.[0],
    );
  expect(shown()).toEqual([1, [1], 1]);
  expect(saved()).toEqual([' checked="Checked"', ' val="4"', ' sel="2"', ' checked="Checked"']);
  const step = (change: () => void): void => {
    sheetHistory().Create_NewPoint();
    sheetHistory().StartTransaction();
    // The watch has to begin before the change and settle after it, within the same transaction.
    // What it records then goes with the change in one undo.
    const settle = watchControls(workbook);
    change();
    settle();
    sheetHistory().EndTransaction();
  };
  const type = (text: string, cells = 'A1:A5') => ws.getRange2(cells)!._foreach((cell) => cell.setValue(text));
  step(() => type('1'));
  const ways = [
    () => type(''),
    () => void ws._moveRange(ws.getRange2('D1:D5')!.bbox, ws.getRange2('A1:A5')!.bbox, true),
    () => {
      type('1', 'B6:B10');
      // Sorting by column B puts its empty cells last, so rows 6 to 10 move up to rows 1 to 5 and
      // bring their empty cells of column A along.
      ws._doSort(ws.getRange2('A1:B10')!, c_oKweSortOptions.Ascending, 1);
    },
  ];
  for (const way of ways) {
    step(way);
    expect(shown()).toEqual([0, [], 0]);
    // Takes back this one way, so that the next starts again from cells that hold 1.
    sheetHistory().Undo();
  }
  // Takes back the typing of 1 as well. The cells are empty as before, yet the values of the file
  // count again, since nobody has emptied them.
  sheetHistory().Undo();
  expect(shown()).toEqual([1, [1], 1]);
});

it('says in a file what its cell has come to say', () => {
  const options = ['firstButton="1" fmlaLink="$A$3" checked="Checked"', ''].map((one) => `objectType="Radio" ${one}`);
  const drop = 'objectType="Drop" fmlaRange="$B$1:$B$3" fmlaLink="$A$4" sel="1"';
  const numbers = [0, 70, 2, 3].map((value, row) => `<row r="${row + 1}"><c r="A${row + 1}"><v>${value}</v></c></row>`);
  const workbook = open([...kinds, ...options, drop], numbers.join(''));
  const saved = [1, 2, 3, 4, 5, 6].map((part) => savedPart(workbook, `xl/ctrlProps/ctrlProp${part}.xml`));
  const says = (part: string): string[] => part.match(/ (checked|val|sel|multiSel)="[^"]*"/g) ?? [];
  // A1 is 0, so the check box is off. The 70 in A2 is cut to the maximum 9. The list keeps its own
  // choice, having no cell. The 2 in A3 picks the second option, which finds that cell through the
  // first, and the 3 in A4 replaces sel="1".
  expect(saved.flatMap(says)).toEqual([
    ' checked="Unchecked"',
    ' val="9"',
    ' multiSel="1, 3"',
    ' checked="Unchecked"',
    ' checked="Checked"',
    ' sel="3"',
  ]);
});

it('tells a new cell what people have set, unless that says something itself', () => {
  const workbook = open(
    ['objectType="CheckBox" checked="Checked"', 'objectType="Drop" fmlaRange="$B$1:$B$3" sel="2"'],
    '<row r="2"><c r="A2"><v>3</v></c></row>',
  );
  const ws = workbook.getWorksheet(0)!;
  // A1 is empty and takes over the tick as a true value. A2 already holds 3, which wins over the 2
  // of the file and gives row 2, counted from 0.
  for (const [index, cell] of ['A1', 'A2'].entries()) {
    const control = controlsOf(ws)[index]!;
    applySettings(control, { ...settingsOf(control), cell });
  }
  const [check, drop] = controlsOf(ws);
  expect([check!.checked, drop!.chosen]).toEqual([1, [2]]);
  expect(savedPart(workbook)).toMatch(/r="A1" t="b"><v>1<.*r="A2"><v>3</);
});

it('has one cell for a set of options, which new ones and copies join until one begins another set', () => {
  const option = 'objectType="Radio"';
  const workbook = open(
    [`${option} firstButton="1" fmlaLink="$A$1"`, option],
    '<row r="1"><c r="A1"><v>2</v></c></row>',
  );
  const ws = workbook.getWorksheet(0)!;
  const metrics = new SheetMetrics(ws);
  const place = { x: 10, y: 50, width: 40, height: 6 };
  const settings = newSettings(ws, ControlKind.Radio);
  createControl(metrics, { ...settings, text: 'Third' }, place);
  // The bytes are those of the option that begins the set, yet the copy must join that set and not
  // begin another.
  pasteControl(metrics, controlsOf(ws)[0]!.bytes, () => ({ x: 10, y: 60 }));
  expect([settings.cell, controlsOf(ws).map(({ checked }) => checked)]).toEqual(['$A$1', [0, 1, 0, 0]]);
  const third = controlsOf(ws)[2]!;
  // The third option now begins a set of its own. The fourth comes after it and goes along, which
  // splits four options into two and two.
  applySettings(third, { ...settingsOf(third), cell: 'B1', isFirstOption: true });
  expect(controlsOf(ws).map((one) => [one.options.length, settingsOf(one).cell])).toEqual([
    [2, '$A$1'],
    [2, '$A$1'],
    [2, '$B$1'],
    [2, '$B$1'],
  ]);
  // Each piece begins with the attributes of its anchor. With "oneCell" a new control moves with
  // its cells but is not resized by them.
  const saved = savedPart(workbook, 'xl/drawings/drawing1.xml').split('<xdr:twoCellAnchor');
  expect(saved.find((one) => one.includes('<a:t>Third</a:t>'))).toMatch(/^ editAs="oneCell"/);
});

it('stays the same one when one before it is removed', () => {
  const ws = open(kinds, '').getWorksheet(0)!;
  const [check, spin, list] = controlsOf(ws);
  // Both were fetched before the first removal, so the spin button must still be found after its
  // index has changed.
  for (const one of [check!, spin!]) removeControl(one);
  expect([controlsOf(ws), list!.index]).toEqual([[list], 0]);
});

it('gets a text that its drawing has left out', () => {
  const workbook = open(['objectType="Label"'], '');
  const ws = workbook.getWorksheet(0)!;
  const [label] = controlsOf(ws);
  giveShape(label!, new SheetMetrics(ws));
  // Without a text body there is nothing to write the text into, so applying the settings has to
  // make one.
  (label!.graphicObject as CShape).setTxBody(null);
  expect(settingsOf(applySettings(label!, { ...settingsOf(label!), text: 'Here' })).text).toBe('Here');
});

it('goes with its cells where these are copied or moved', () => {
  const ws = open(kinds, '').getWorksheet(0)!;
  const rows = (): number[] => controlsOf(ws).map(({ from }) => from.row);
  const block = (row: number): Range => new Range(2, row, 3, row);
  // The third argument asks for a copy: the three originals stay in row 1 and their copies are
  // added behind them. With false, as below, the originals themselves go, and then stand last.
  ws._moveRange(block(1), block(11), true, ws);
  expect(rows()).toEqual([1, 1, 1, 11, 11, 11]);
  ws._moveRange(block(1), block(21), false, ws);
  expect(rows()).toEqual([11, 11, 11, 21, 21, 21]);
});

it('keeps its size among more and other columns, where the file says so', () => {
  const workbook = open(kinds.slice(0, 1), '');
  const ws = workbook.getWorksheet(0)!;
  const before = new SheetMetrics(ws);
  const [first] = controlsOf(ws);
  giveShape(first!, before);
  // Placed under the old measures first, so that there is a size to keep when the columns change.
  keepDrawing(first!).place(before);
  const { w } = first!.boxIn(before);
  // Both changes fall on column 3, inside the span of the control. An end tied to its column would
  // make the control wider.
  for (const change of [() => ws.setColWidth(3, 3, 3), () => ws.insertColsBefore(3, 1)]) {
    change();
    // Measured anew in each round, as the earlier measures were taken with other columns.
    const metrics = new SheetMetrics(ws);
    const [control] = controlsOf(ws);
    expect(control!.keepFrame(metrics)).toBe(true);
    expect(keepDrawing(control!).boxIn(metrics).w).toBeCloseTo(w, 1);
    controlsOf(ws)[0]!.place(metrics);
  }
});
