/*
 * Opens a workbook with two shapes that show cells, one directly on the sheet and one within a
 * group, changes cells or shapes, and compares the texts that come of it. Reading the texts
 * refreshes them first, so a test sees what follows from the cells at that moment. Undo and redo
 * are then checked against texts that are no steps themselves. The formula engine serves all tests
 * of the run and is taken away at the end, while workbook, sheet and history are new for each
 * test.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { randomFrom } from '../../../tests/fuzz/damage.ts';
import '../../common/index.ts';
import '../../word/index.ts';
import '../index.ts';
import { setHistory } from '../../common/base/globals.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import type { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import { Range } from '../base/Range.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { openXlsx, savedPart } from '../testing/files.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { keepLinkedTexts, refreshLinkedTexts } from './linkedTexts.ts';
import { setDrawings } from './sheetDrawings.ts';

const end = (name: string, row: number): string =>
  `<xdr:${name}><xdr:col>4</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${row}</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:${name}>`;
const bold = '<a:rPr b="1"/>';
const shape = (link: string, text: string): string =>
  `<xdr:sp macro="" textlink="${link}"><xdr:nvSpPr><xdr:cNvPr id="2" name="Box"/><xdr:cNvSpPr/></xdr:nvSpPr><xdr:spPr/><xdr:txBody><a:bodyPr/><a:lstStyle/><a:p>${text}</a:p></xdr:txBody></xdr:sp>`;
const group = (content: string): string =>
  `<xdr:grpSp><xdr:nvGrpSpPr><xdr:cNvPr id="9" name="Group"/><xdr:cNvGrpSpPr/></xdr:nvGrpSpPr><xdr:grpSpPr/>${content}</xdr:grpSp>`;
const anchored = (content: string): string =>
  `<xdr:twoCellAnchor>${end('from', 9)}${end('to', 12)}${content}<xdr:clientData/></xdr:twoCellAnchor>`;

let workbook: Workbook;
let ws: Worksheet;
let history: SpreadsheetHistory;
beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));
beforeEach(() => {
  setHistory(null);
  // The stored text says something else than the 2000 of its cell, which tells a text kept from
  // the file from one made for the cell. The second run is not bold: a new text takes the look of
  // the first run alone.
  const field = `<a:fld id="{0}" type="TxLink">${bold}<a:t>old total</a:t></a:fld><a:r><a:t> !</a:t></a:r>`;
  workbook = openXlsx({
    sheet:
      '<sheetData><row r="1"><c r="A1"><v>2</v></c><c r="B1"><f>A1*1000</f><v>2000</v></c><c r="C1"><f>A1+5</f></c></row></sheetData><drawing r:id="d"/>',
    sheetLinks: [['d', 'drawing', '../drawings/drawing1.xml']],
    parts: {
      'xl/drawings/drawing1.xml': `<xdr:wsDr>${anchored(shape('Data!$B$1', field))}${anchored(group(shape('$C$1', '<a:r><a:t>not known</a:t></a:r>')))}</xdr:wsDr>`,
    },
  });
  ws = workbook.getWorksheet(0)!;
  history = new SpreadsheetHistory(workbook);
  setHistory(history);
});

const boxIn = (sheet: Worksheet): CShape => sheet.Drawings[0]!.graphicObject as CShape;
const textsIn = (sheet = ws): string[] => {
  refreshLinkedTexts(sheet);
  const [, { graphicObject }] = sheet.Drawings as [unknown, { graphicObject: unknown }];
  return [boxIn(sheet), (graphicObject as CGroupShape).spTree[0] as CShape].map(
    ({ txBody }) => txBody!.content.GetFirstParagraph()!.GetText({ ParaSeparator: '' }) ?? '',
  );
};
const step = (change: () => void): void => {
  history.Create_NewPoint();
  change();
};
const fill = (cell: string, text: string): void => step(() => ws.getRange2(cell)!.setValue(text));
/** No step of this history. */
const fillByOthers = (text: string): void => {
  history.TurnOff();
  ws.getRange2('A1')!.setValue(text);
  history.TurnOn();
};
const saved = (part = 1): string => savedPart(workbook, `xl/drawings/drawing${part}.xml`);

it('shows what the cell shows once that has changed, as the first run looks; files have it, and undo has no step of it', () => {
  // The file has no result of the second one.
  expect(textsIn()).toEqual(['old total !', '7']);
  const { kept } = ws;
  ws.getRange2('B1')!.setNumFormat('#,##0.00');
  fill('A1', '3');
  const steps = history.Points.length;
  expect(textsIn()).toEqual(['3,000.00', '8']);
  expect([history.Points.length, ws.kept]).toEqual([steps, kept]);
  expect(saved()).toMatch(/<a:fld id="\{0\}" type="TxLink"><a:rPr b="1"[^>]*\/><a:t>3,000.00<\/a:t><\/a:fld><\/a:p>/);
  // The number format was set before the step began, so undo takes back the 3 alone. The cell then
  // says 2,000.00 and not the 2000 that the stored text was for, which is why that text does not
  // come back.
  history.Undo();
  expect(textsIn()[0]).toBe('2,000.00');
  fill('C1', '');
  expect(textsIn()[1]).toBe('');
});

it('keeps the text of the file for as long as the cell says the same, and has it again when that is so', () => {
  textsIn();
  const before = saved();
  // This writes into the column of the linked cell, so the shape looks at its cell again and finds
  // the value as it was.
  fill('B9', 'beside');
  step(() => ws.insertRowsBefore(0, 1));
  expect(textsIn()[0]).toBe('old total !');
  fill('A2', '3');
  expect(textsIn()[0]).toBe('3000');
  for (let steps = 0; steps < 3; steps++) history.Undo();
  expect([textsIn(), saved()]).toEqual([['old total !', '7'], before]);
});

it('goes with its cell, whatever that is called and wherever it is', () => {
  fill('A1', '3');
  textsIn();
  step(() => ws.insertRowsBefore(0, 2));
  step(() => ws.setName('My data'));
  // The link that names its sheet gets the new name, in quotes because of the blank. The other one
  // means a cell of its own sheet and only moves down by two rows.
  expect(saved()).toContain(`textlink="'My data'!$B$3"`);
  expect(saved()).toContain('textlink="$C$3"');
  expect(textsIn()).toEqual(['3000', '8']);
  fill('A3', '4');
  fill('C3', 'new');
  expect(textsIn()).toEqual(['4000', 'new']);
  workbook.copyWorksheet(0);
  const copy = workbook.getWorksheet(1)!;
  copy.getRange2('A3')!.setValue('5');
  expect([textsIn(), textsIn(copy)]).toEqual([
    ['4000', 'new'],
    ['5000', 'new'],
  ]);
  const other = workbook.createWorksheet(2, 'Other');
  // The range covers both anchors, rows 9 to 12 of column 4. On another sheet a link without a
  // sheet name would mean another cell, so $C$3 gets the name of the sheet that it came from.
  step(() => void ws._moveRange(new Range(3, 8, 6, 14), new Range(3, 8, 6, 14), true, other));
  expect(saved(3)).toContain(`textlink="'My data'!$C$3"`);
});

/** Changes the text of the box as somebody does who has the cursor in it. */
const write = (change: (box: CShape) => void): void =>
  step(() => {
    const box = boxIn(ws);
    change(box);
    // Has to come after the change and before the drawings are set: it compares the text with the
    // one shown last and ends the link if they differ, and the step must have the shape in that
    // state.
    keepLinkedTexts([box]);
    setDrawings(ws, ws.Drawings, new Map([[ws.Drawings[0]!, true]]));
  });
const firstRun = (box: CShape): ParaRun => box.txBody!.content.GetFirstParagraph()!.Content[0] as ParaRun;
const type = (letters: string): void =>
  write((box) => {
    const run = firstRun(box);
    run.AddText(letters, run.Content.length);
  });

it('is a text of its own once somebody writes into it, until that is undone', () => {
  fill('A1', '3');
  textsIn();
  type('?');
  fill('A1', '4');
  expect(textsIn()[0]).toBe('3000?');
  expect(saved()).toMatch(/<xdr:sp><xdr:nv.*<a:r><a:rPr b="1"[^>]*\/><a:t>3000\?<\/a:t><\/a:r>/);
  history.Undo();
  history.Undo();
  expect(textsIn()[0]).toBe('3000');
  // The undone step is about the text 3000, which must stay as it is for redo. The new value
  // therefore goes into another text body, and redo finds 3000 again to put the question mark
  // behind it.
  fillByOthers('12345');
  expect(textsIn()[0]).toBe('12345000');
  history.Redo();
  expect(textsIn()[0]).toBe('3000?');
});

it.each(Array.from({ length: 12 }, (_, seed) => seed))('stays sound whatever is done and undone (%i)', (seed) => {
  fillByOthers('1');
  const random = randomFrom(seed + 1);
  const below = (limit: number): number => Math.floor(random() * limit);
  // Values below 20 soon come up again, which brings back texts kept for a value. Bold and
  // splitting leave the letters alone and so the link too, while type ends it. The new row lies
  // below the linked cells and above the shapes.
  const edits = [
    () => fill('A1', String(below(2000))),
    () => fill('A1', String(below(20))),
    () => write((box) => firstRun(box).SetBold(below(2) === 0)),
    () => write((box) => void firstRun(box).Split2(1, box.txBody!.content.GetFirstParagraph())),
    () => step(() => ws.insertRowsBefore(5, 1)),
    () => below(4) === 0 && type('x'),
  ];
  const state = (): string => `${textsIn()} ${boxIn(ws).textLink} ${keptOf(ws).length}`;
  // The state after a step stands at history.Index + 1, and the one before any step at 0.
  const states = [state()];
  for (let count = 0; count < 25; count++) {
    const before = history.Index;
    edits[below(edits.length)]!();
    // Three times out of four type is left out, and then there is no new step. A new one drops the
    // states that could have been redone until then.
    if (history.Index > before) {
      states.length = history.Index + 1;
      states.push(state());
    }
    for (let back = below(3); back > 0 && history.Can_Undo(); back--) {
      history.Undo();
      expect(state()).toBe(states[history.Index + 1]);
      if (below(2)) {
        history.Redo();
        expect(state()).toBe(states[history.Index + 1]);
      }
    }
  }
});
