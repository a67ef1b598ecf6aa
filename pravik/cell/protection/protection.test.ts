import { beforeEach, expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { recordOf, shortHash } from '../../common/protection/passwordHash.ts';
import { Range } from '../base/Range.ts';
import { addComment } from '../comments/CellComment.ts';
import type { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { makeWorkbook, reopen } from '../testing.ts';
import { addWatches } from '../watches/cellWatches.ts';
import type { Permission } from './CSheetProtection.ts';
import { protectSheet, protectWorkbook } from './changeProtection.ts';
import { checkEdit } from './checkEdit.ts';
import { CProtectedRange, isCellOpen, openRanges, withProtectedRanges } from './protectedRanges.ts';

const { No, ProtectedSheet, ProtectedWorkbook } = c_oKweError.ID;

let ws: Worksheet;
let history: SpreadsheetHistory;
/** What the check says of a step. */
const refusalOf = (change: () => void): number => {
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
});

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
};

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
])('lets %s need %s on a protected sheet', async (name, needs) => {
  const edit = (): void => edits[name]!(ws);
  expect(refusalOf(edit)).toBe(No);
  await protect();
  expect(refusalOf(edit)).toBe(needs === 'nothing' ? No : ProtectedSheet);
  if (!needs || needs === 'nothing') return;
  await protect(needs);
  expect(refusalOf(edit)).toBe(No);
  expect(reopen(ws.workbook).getWorksheet(0)!.sheetProtection?.allows(needs)).toBe(true);
});

it('opens cells by the password of their range, and keeps the list of sheets', async () => {
  const range = Object.assign(new CProtectedRange(), {
    name: 'mine',
    sqref: [new Range(0, 0, 0, 3)],
    password: shortHash('key'),
  });
  ws.kept = withProtectedRanges([], [range]);
  await protect();
  const copy = reopen(ws.workbook).getWorksheet(0)!;
  expect([isCellOpen(copy, 0, 0), await openRanges(copy, 0, 0, 'kee'), await openRanges(copy, 0, 0, 'key')]).toEqual([
    false,
    false,
    true,
  ]);
  expect([isCellOpen(copy, 0, 0), isCellOpen(copy, 5, 0)]).toEqual([true, false]);
  const rename = (): void => ws.setName('Other');
  expect(refusalOf(rename)).toBe(No);
  const record = await recordOf('');
  refusalOf(() => protectWorkbook(ws.workbook, record));
  expect(ws.workbook.workbookProtection?.lockStructure ?? null).toBeNull();
  history.Redo();
  expect(refusalOf(rename)).toBe(ProtectedWorkbook);
});
