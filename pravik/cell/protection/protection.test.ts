/*
 * Checks what sheet and workbook protection refuse, and which cells and drawings stay open under
 * it. Edits run on the sheet directly, and `checkEdit` then judges the items they left in the
 * history, so a refusal is an answer and not an exception. The helpers use the shared `ws` and
 * `history`, which are filled anew before a test and replaced by the test of drawings. Protection
 * set by `protect` stays in force for the rest of a test, while an edit given to `refusalOf` is
 * undone before its answer comes back.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { ECfType } from '../../common/base/codes/binary/spreadsheetRules.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { setHistory } from '../../common/base/globals.ts';
import { recordOf, shortHash } from '../../common/protection/passwordHash.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import { gc_nMaxCol0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { copyBlock } from '../clipboard/CopiedBlock.ts';
import { pasteBlock, pastedParts } from '../clipboard/pasteBlock.ts';
import { addComment } from '../comments/CellComment.ts';
import { setDrawings } from '../drawings/sheetDrawings.ts';
import { promoteFromTo } from '../fill/rangeFill.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import { CConditionalFormattingRule } from '../rules/CConditionalFormattingRule.ts';
import { addRule } from '../rules/editRules.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { openXlsx, savedPart } from '../testing/files.ts';
import { makeWorkbook, reopen } from '../testing/workbooks.ts';
import { addWatches } from '../watches/cellWatches.ts';
import type { Permission } from './CSheetProtection.ts';
import { protectSheet, protectWorkbook } from './changeProtection.ts';
import { checkEdit } from './checkEdit.ts';
import { CProtectedRange, isCellOpen, nextOpenCell, openRanges, withProtectedRanges } from './protectedRanges.ts';

const { No, ProtectedSheet, ProtectedWorkbook } = c_oKweError.ID;

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

let ws: Worksheet;
let history: SpreadsheetHistory;
/** What the check says of a step. */
const refusalOf = (change: () => void): number => {
  // The check comes before `Undo` because it judges the step while that is still in place. The
  // undone step can be brought back with `Redo`, which the test of the sheet list relies on.
  history.Create_NewPoint();
  history.StartTransaction();
  change();
  const answer = checkEdit(ws.workbook, history.LastItems);
  history.EndTransaction();
  history.Undo();
  return answer;
};
const protect = async (...allowed: Permission[]): Promise<void> => {
  const record = await recordOf('');
  history.Create_NewPoint();
  protectSheet(ws, record, new Set(allowed));
};

beforeEach(() => {
  // A1 is locked, B1 and B2 are not.
  ({ ws, history } = makeWorkbook({ A1: '3', B1: '2', B2: '1' }));
  ws.getRange2('B1:B2')!.setLocked(false);
  // The second sheet takes a moved cell, gets renamed, and is read by the rule in the table test.
  ws.workbook.createWorksheet(null, 'Other');
});

const move = (sheet: Worksheet, from: string, to: string, target = sheet): void => {
  sheet._moveRange(sheet.getRange2(from)!.bbox, sheet.getRange2(to)!.bbox, false, target);
};

/**
 * The table below picks edits by these keys, so a key and its row have to match letter by letter.
 */
const edits: Readonly<Record<string, (sheet: Worksheet) => void>> = {
  'typing into a locked cell': (sheet) => sheet.getRange2('A1')!.setValue('x'),
  'typing a date into an open one': (sheet) => sheet.getRange2('B1')!.setValue('1/2/2024'),
  'bold text': (sheet) => sheet.getRange2('B1')!.setBold(true),
  'a new row': (sheet) => sheet.getRange3(0, 0, 0, 16_383).addCellsShiftBottom(),
  'new cells': (sheet) => sheet.getRange2('B1')!.addCellsShiftBottom(),
  'sorted open cells': (sheet) => void sheet._doSort(sheet.getRange2('B1:B2')!, 1, 1),
  'a hidden row': (sheet) => sheet.setRowHidden(true, 0, 0),
  'merged cells': (sheet) => sheet.getRange2('B1:B2')!.merge(),
  'other gridlines': (sheet) => sheet.setDisplayGridlines(false),
  'a watched cell': (sheet) => addWatches(sheet, new Range(0, 0, 0, 0)),
  'a comment': (sheet) => addComment(sheet, 0, 0, 'Ann', 'why?'),
  'a moved open cell': (sheet) => move(sheet, 'B1', 'B2'),
  'an open cell over a locked one': (sheet) => move(sheet, 'B1', 'A1'),
  'a locked cell moved to another sheet': (sheet) => move(sheet, 'A1', 'C1', sheet.workbook.getWorksheet(1)!),
  'a locked cell filled with an open one': (sheet) =>
    promoteFromTo(new Range(1, 0, 1, 0), sheet, new Range(0, 0, 0, 0), sheet),
  'an opened cell': (sheet) => sheet.getRange2('A1')!.setLocked(false),
  'another name, which a formula there has': (sheet) => sheet.setName('Renamed'),
  'another name of a sheet that rules read': (sheet) => sheet.workbook.getWorksheet(1)!.setName('Renamed'),
};

// A permission means that the edit is refused until that permission is given. `'nothing'` means
// that it passes on a protected sheet without one, and `null` that it stays refused even where
// `formatCells` is allowed.
it.each<[edit: string, needs: Permission | 'nothing' | null]>([
  ['typing into a locked cell', null],
  ['typing a date into an open one', 'nothing'],
  ['bold text', 'formatCells'],
  ['a new row', 'insertRows'],
  ['new cells', null],
  ['sorted open cells', 'sort'],
  ['a hidden row', 'formatRows'],
  ['merged cells', null],
  ['other gridlines', 'nothing'],
  ['a watched cell', 'nothing'],
  ['a comment', null],
  ['a moved open cell', 'nothing'],
  ['an open cell over a locked one', null],
  ['a locked cell moved to another sheet', null],
  ['a locked cell filled with an open one', null],
  ['an opened cell', null],
  ['another name, which a formula there has', 'nothing'],
  ['another name of a sheet that rules read', 'nothing'],
])('lets %s need %s on a protected sheet', async (name, needs) => {
  const edit = (): void => edits[name]!(ws);
  // The rule on A1 reads the other sheet and D9 reads this one, both by name. So the two renaming
  // edits have references in locked cells to follow, and still must need no permission.
  const rule = Object.assign(new CConditionalFormattingRule(), { type: ECfType.expression, formulas: ['Other!$A$1'] });
  addRule(ws, [new Range(0, 0, 0, 0)], rule);
  ws.getRange2('D9')!.setValue('=Sheet1!B1');
  // The edit has to pass without protection first; otherwise a later refusal would not show that
  // protection causes it.
  expect(refusalOf(edit)).toBe(No);
  await protect();
  expect(refusalOf(edit)).toBe(needs === 'nothing' ? No : ProtectedSheet);
  // For these two kinds, allowing `formatCells` must change nothing. `needs` is null for the
  // refused kind, hence the choice by its truth.
  if (!needs || needs === 'nothing') {
    await protect('formatCells');
    expect(refusalOf(edit)).toBe(needs ? No : ProtectedSheet);
    return;
  }
  await protect(needs);
  expect(refusalOf(edit)).toBe(No);
  expect(reopen(ws.workbook).getWorksheet(0)!.sheetProtection?.allows(needs)).toBe(true);
});

it('opens cells by the password of their range, and keeps the list of sheets', async () => {
  // `Range` takes columns before rows, so 0, 0, 0, 3 is A1:A4. A6, at row index 5, lies outside
  // and stays closed after the password is typed.
  const range = Object.assign(new CProtectedRange(), {
    name: 'mine',
    sqref: [new Range(0, 0, 0, 3)],
    password: shortHash('key'),
  });
  ws.kept = withProtectedRanges([], [range]);
  await protect();
  // Typed passwords are remembered by worksheet object and are not saved, so the reopened copy
  // starts with the range closed.
  const copy = reopen(ws.workbook).getWorksheet(0)!;
  // The entries are evaluated from left to right, and that order matters: A1 is seen closed, a
  // wrong password leaves it so, and then the right one opens it.
  expect([isCellOpen(copy, 0, 0), await openRanges(copy, 0, 0, 'kee'), await openRanges(copy, 0, 0, 'key')]).toEqual([
    false,
    false,
    true,
  ]);
  expect([isCellOpen(copy, 0, 0), isCellOpen(copy, 5, 0)]).toEqual([true, false]);
  const rename = (): void => ws.setName('Other');
  expect(refusalOf(rename)).toBe(No);
  const record = await recordOf('');
  // `refusalOf` undoes the protection it has just set, which is why the structure lock is null on
  // the next line. `Redo` puts it back, and the rename that passed before is refused.
  refusalOf(() => protectWorkbook(ws.workbook, record));
  expect(ws.workbook.workbookProtection?.lockStructure ?? null).toBeNull();
  history.Redo();
  expect(refusalOf(rename)).toBe(ProtectedWorkbook);
});

it('leaves cells open whatever comes there, but for new ones, which are like those above', async () => {
  const other = makeWorkbook({ A1: '7' }).ws;
  // These are just places, and `locked` serves both workbooks: A1 of `other` brings 7, A1 of `ws`
  // brings 3.
  const [{ bbox: locked }, { bbox: empty }] = [ws.getRange2('A1')!, ws.getRange2('F9')!];
  ws.getRange2('D:D')!.setLocked(false);
  // Two locked cells in an otherwise open column; the end of the test puts a new row between them.
  // D20 is open through its column.
  ws.getRange2('D5:D6')!.setLocked(true);
  // Two workbooks exist here, and the steps below are checked, undone and redone through the
  // history of the one under test.
  setHistory(history);
  await protect('insertRows');
  const pasteTurned = (to: Range): void => pasteBlock(copyBlock(other, [locked]), ws, to, pastedParts.transposed);
  const ways: readonly [name: string, fill: (to: Range) => void, value: string][] = [
    ['B1', (to) => void other._moveRange(locked, to, true, ws), '7'],
    ['D20', (to) => void other._moveRange(locked, to, true, ws), '7'],
    ['B2', (to) => void promoteFromTo(locked, ws, to, ws), '3'],
    ['B2', (to) => void promoteFromTo(empty, ws, to, ws), ''],
    ['B2', pasteTurned, '7'],
  ];
  for (const [name, fill, value] of ways) {
    const { bbox } = ws.getRange2(name)!;
    const state = (): unknown[] => [name, ws.getRange2(name)!.getValue(), isCellOpen(ws, bbox.r1, bbox.c1)];
    const before = state();
    history.Create_NewPoint();
    history.StartTransaction();
    // The sources are locked cells, so without `keepOpen` the look that comes with them could
    // close the target.
    ws.keepOpen([bbox], () => fill(bbox));
    expect([name, checkEdit(ws.workbook, history.LastItems)]).toEqual([name, No]);
    history.EndTransaction();
    expect(state()).toEqual([name, value, true]);
    history.Undo();
    // The lock has to go back and forth together with the value. The last `Undo` in the loop
    // clears the cell for the next way, as B2 is filled three times.
    expect(state()).toEqual(before);
    history.Redo();
    expect(state()).toEqual([name, value, true]);
    history.Undo();
  }
  history.Create_NewPoint();
  // Row index 5 is row 6, so the new cell comes right below D5. It takes the locked state of D5
  // and not the open one of the column.
  ws.getRange3(5, 0, 5, gc_nMaxCol0).addCellsShiftBottom();
  expect(isCellOpen(ws, 5, 3)).toBe(false);
});

it('leaves whole columns open that get another look, also below the cells in use', async () => {
  const range = ws.getRange2('D:D')!;
  range.setLocked(false);
  ws.getRange2('D1')!.setValue('4');
  await protect('formatCells');
  const changes = [
    () => range.cleanFormat(),
    () => range.cleanAll(),
    () => void ws._moveRange(ws.getRange2('C:C')!.bbox, range.bbox, true),
  ];
  for (const change of changes) {
    // Filled inside the step, because `refusalOf` has undone the change by the time it returns.
    // Index 0 is D1 with its value, and 99 is D100, far below the cells in use.
    let open: boolean[] = [];
    const answer = refusalOf(() => {
      ws.keepOpen([range.bbox], change);
      open = [0, 1, 99].map((row) => isCellOpen(ws, row, 3));
    });
    expect([answer, ...open]).toEqual([No, true, true, true]);
  }
});

it('lets people change drawings that are not locked with their sheet', () => {
  const end = (name: string, at: number): string =>
    `<xdr:${name}><xdr:col>${at}</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${at}</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:${name}>`;
  // `about` adds attributes to the anchor's client data and `ofText` to the shape itself. The id
  // also places the box: number 2 reaches from column and row 2 to 4.
  const box = (id: number, about: string, ofText = ''): string =>
    `<xdr:twoCellAnchor>${end('from', id)}${end('to', id + 2)}<xdr:sp${ofText}><xdr:nvSpPr><xdr:cNvPr id="${id}" name="b"/><xdr:cNvSpPr/></xdr:nvSpPr><xdr:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="9" cy="9"/></a:xfrm><a:prstGeom prst="rect"/></xdr:spPr><xdr:txBody><a:bodyPr/><a:p/></xdr:txBody></xdr:sp><xdr:clientData${about}/></xdr:twoCellAnchor>`;
  const workbook = openXlsx({
    sheet: '<sheetData/><sheetProtection sheet="1" objects="1"/><drawing r:id="d"/>',
    sheetLinks: [['d', 'drawing', '../drawings/drawing1.xml']],
    parts: {
      'xl/drawings/drawing1.xml': `<xdr:wsDr>${box(2, '')}${box(3, ' fLocksWithSheet="0"')}${box(4, '', ' fLocksText="0"')}</xdr:wsDr>`,
    },
  });
  // `refusalOf` works on the shared variables, so both have to point to the opened workbook
  // instead of the one made before the test.
  history = new SpreadsheetHistory(workbook);
  setHistory(history);
  ws = workbook.getWorksheet(0)!;
  const refusals = (change: (shape: CShape) => void): number[] =>
    ws.Drawings.map((drawing) =>
      refusalOf(() => {
        change(drawing.graphicObject as CShape);
        setDrawings(ws, ws.Drawings, new Map([[drawing, true]]));
      }),
    );
  const turn = (shape: CShape): void => shape.spPr!.xfrm!.setRot(1);
  const write = (shape: CShape): void => shape.getDocContent()!.GetAllParagraphs({ All: true })[0]!.AddText('a');
  // Box 3 doesn't lock with its sheet, so it may be turned and written in. Box 4 frees just its
  // text: turning it is refused, writing is not.
  expect(refusals(turn)).toEqual([ProtectedSheet, No, ProtectedSheet]);
  expect(refusals(write)).toEqual([ProtectedSheet, No, No]);
});

it('leads from one open cell to the next', async () => {
  await protect();
  ws.getRange2('D2:E3')!.merge();
  ws.getRange2('D2:E3')!.setLocked(false);
  const next = (from: string, isBack = false) => nextOpenCell(ws, ws.getRange2(from)!.bbox, isBack)?.getName();
  // The search goes along a row, then down, and starts over at the top: from B2 it finds the
  // merged D2:E3 in the same row, and from there B1 again. A merged area counts once, by its first
  // cell.
  expect(['A1', 'B1', 'B2', 'D2:E3'].map((from) => next(from))).toEqual(['B1', 'B2', 'D2:E3', 'B1']);
  // Backwards from B1 there is just the locked A1, so the search goes on from the end of the sheet
  // and finds D2:E3.
  expect(['D2:E3', 'B1'].map((from) => next(from, true))).toEqual(['B2', 'D2:E3']);
});

it.each([null, false])('tells other programs that what a cell says of protection counts, where it said %s', (said) => {
  const { workbook } = makeWorkbook({ A1: 'x' });
  const cell = workbook.getWorksheet(0)!.getRange2('A1')!;
  // Unlocking has to turn the flag on over either earlier value. A program that heeds
  // `applyProtection` could otherwise pass over `locked="0"`.
  cell.setApplyProtection(said);
  cell.setLocked(false);
  expect(savedPart(workbook, 'xl/styles.xml')).toMatch(
    /<xf [^>]*applyProtection="1"[^>]*><protection locked="0"\/><\/xf><\/cellXfs>/,
  );
});
