import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { c_oSerUserProtectedRangeType as Access } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { Range } from '../base/Range.ts';
import { AutoFilter } from '../tables/AutoFilter.ts';
import { contentOfColumn } from '../tables/filterRows.ts';
import { makeWorkbook, reopen } from '../testing/workbooks.ts';
import { completeEntry } from '../view/completeEntry.ts';
import { checkEdit } from './checkEdit.ts';
import { CUserProtectedRange, CUserProtectedRangeUserInfo, userProtectedRangesOf } from './userProtectedRanges.ts';

it('lets certain people alone change cells or see them, wherever these have gone', () => {
  const { ws, workbook, history } = makeWorkbook({ A1: 'open', B2: 'secret' });
  let name = 'Ann';
  Object.assign(workbook, { oApi: { DocInfo: { get_UserId: () => 'same', get_UserName: () => name } } });
  const range = new CUserProtectedRange();
  const ann = Object.assign(new CUserProtectedRangeUserInfo(), { name: 'Ann', type: Access.edit });
  Object.assign(range, { name: 'Pay', type: Access.notView, sqref: [new Range(1, 1, 1, 1)], users: [ann] });
  const edit = (change: () => void): number => {
    history.Create_NewPoint();
    change();
    return checkEdit(workbook, history.LastItems);
  };
  const valueAt = (row: number): string => ws.getRange3(row, 1, row, 1).ofFirstCell((cell) => cell.getValueForEdit());
  edit(() => ws.editUserProtectedRanges(null, range, true));
  expect([edit(() => ws.getRange2('B2')!.setValue('more')), valueAt(1)]).toEqual([c_oKweError.ID.No, 'more']);
  name = 'Bob';
  edit(() => ws.getRange2('A1:A1')!.addCellsShiftBottom());
  edit(() => ws.getRange3(0, 0, 0, 9).addCellsShiftBottom());
  expect(valueAt(2)).toBe('');
  expect(edit(() => ws.getRange2('B3')!.setValue('x'))).toBe(c_oKweError.ID.UserProtectedRange);
  expect(edit(() => ws.getRange2('B2')!.setValue('x'))).toBe(c_oKweError.ID.No);
  // Nor is it told by what offers values of other cells.
  expect(completeEntry(ws, new Range(1, 3, 1, 3), 'mo')).toBeNull();
  expect(ws.checkSources([new Range(0, 2, 1, 2)])).toBe(c_oKweError.ID.UserProtectedRange);
  const placed = { filter: new AutoFilter(), table: null, header: new Range(1, 1, 1, 1), rows: new Range(1, 2, 1, 2) };
  expect(contentOfColumn(ws, placed, 0).values.map(({ text }) => text)).toEqual(['']);
  const [known] = userProtectedRangesOf(ws);
  expect(ws.editUserProtectedRanges(known!, null, true)).toBe(false);
  const [saved] = userProtectedRangesOf(reopen(workbook).getWorksheet(0)!);
  expect([saved?.name, saved?.ref?.getName(), saved?.users[0]?.name]).toEqual(['Pay', 'B3', 'Ann']);
});
