/*
 * Turns the protection of a sheet or of the workbook's list of sheets on and off, in a way that
 * can be undone. Each change builds a new record from the present one, puts it in place and hands
 * both to the history. Undo and redo then swap whole records, so one that has been in place must
 * not be altered afterwards.
 */
import {
  historyitem_Workbook_ChangeProtection,
  historyitem_Worksheet_ChangeProtection,
} from '../../common/base/codes/spreadsheetHistoryItems.ts';
import type { PasswordRecord } from '../../common/protection/passwordHash.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import { g_oUndoRedoWorkbook, g_oUndoRedoWorksheet } from '../history/undoRedoClasses.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { CWorkbookProtection, type Workbook } from '../workbook/Workbook.ts';
import { CSheetProtection, type Permission, permissions } from './CSheetProtection.ts';

g_oUndoRedoWorksheet.register(
  historyitem_Worksheet_ChangeProtection,
  (ws, { from, to }: UndoRedoData_FromTo<CSheetProtection | null>, isUndo) => {
    ws.sheetProtection = isUndo ? from : to;
  },
);
g_oUndoRedoWorkbook.register(
  historyitem_Workbook_ChangeProtection,
  (workbook, { from, to }: UndoRedoData_FromTo<CWorkbookProtection | null>, isUndo) => {
    workbook.workbookProtection = isUndo ? from : to;
  },
);

/** Protects a sheet, but for what people may still do; or ends its protection. */
export function protectSheet(ws: Worksheet, password: PasswordRecord | null, allowed: ReadonlySet<Permission>): void {
  const before = ws.sheetProtection;
  // Starts from a copy, so that what isn't set below carries over; a sheet without a record yet
  // starts from unset fields.
  const next = Object.assign(new CSheetProtection(), before);
  // Without a password record the old hash fields are emptied, or they would stay from the copy.
  Object.assign(next, password ?? { algorithmName: null, hashValue: null, saltValue: null, spinCount: null });
  next.password = password?.password ?? null;
  next.sheet = password ? true : null;
  for (const name of Object.keys(permissions) as Permission[]) {
    const isAllowed = allowed.has(name);
    // Stores a flag just where the choice differs from the default: `sort` allowed gives false,
    // `objects` not allowed gives true, and `objects` allowed gives null.
    next[name] = isAllowed === permissions[name] ? null : !isAllowed;
  }
  ws.sheetProtection = next;
  ws.addHistory(historyitem_Worksheet_ChangeProtection, before, next);
}

/** Protects the list of sheets, or ends that. */
export function protectWorkbook(workbook: Workbook, password: PasswordRecord | null): void {
  const before = workbook.workbookProtection;
  // The later argument wins over the copy, so a null password clears the lock and all five
  // password fields together.
  const next = Object.assign(new CWorkbookProtection(), before, {
    lockStructure: password ? true : null,
    workbookPassword: password?.password ?? null,
    workbookAlgorithmName: password?.algorithmName ?? null,
    workbookHashValue: password?.hashValue ?? null,
    workbookSaltValue: password?.saltValue ?? null,
    workbookSpinCount: password?.spinCount ?? null,
  });
  workbook.workbookProtection = next;
  const data = new UndoRedoData_FromTo(before, next);
  sheetHistory().Add(g_oUndoRedoWorkbook, historyitem_Workbook_ChangeProtection, null, null, data);
}

/** What is kept of the password of the workbook. */
export const workbookPassword = (protection: CWorkbookProtection): PasswordRecord => ({
  algorithmName: protection.workbookAlgorithmName,
  hashValue: protection.workbookHashValue,
  saltValue: protection.workbookSaltValue,
  spinCount: protection.workbookSpinCount,
  password: protection.workbookPassword,
});
