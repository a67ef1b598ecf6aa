import { c_oSerUserProtectedRangeType as Access } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { hasPassword, isPassword, type PasswordRecord, recordOf } from '../../common/protection/passwordHash.ts';
import { changeBelongings } from '../belongings/followers.ts';
import type { Permission } from '../protection/CSheetProtection.ts';
import { permissions } from '../protection/CSheetProtection.ts';
import { protectSheet, protectWorkbook, workbookPassword } from '../protection/changeProtection.ts';
import { CProtectedRange, openRanges, protectedRangesOf, withProtectedRanges } from '../protection/protectedRanges.ts';
import {
  CUserProtectedRange,
  CUserProtectedRangeUserInfo,
  userProtectedRangesOf,
} from '../protection/userProtectedRanges.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** Protection of cells and of the list of sheets. Passwords are worked on for a moment: the answers come later. */
export const protectionApi = methodsOf<kwe_spreadsheet_api>()({
  kwe_isSheetProtected(): boolean {
    return this.view.sheet?.getSheetProtection() ?? false;
  },
  kwe_isWorkbookProtected(): boolean {
    return this.workbook?.getWorkbookProtection() === true;
  },
  /** Whether ending the protection takes a password. */
  kwe_hasProtectionPassword(isWorkbook: boolean): boolean {
    const book = this.workbook?.workbookProtection;
    const sheet = this.view.sheet?.sheetProtection;
    return isWorkbook ? Boolean(book && hasPassword(workbookPassword(book))) : Boolean(sheet && hasPassword(sheet));
  },
  /** What people may still do; nothing in a sheet that is protected for the first time. */
  kwe_getPermissions(): Record<Permission, boolean> {
    const protection = this.view.sheet?.sheetProtection;
    const names = Object.keys(permissions) as Permission[];
    const allowed = names.map((name) => [name, protection?.allows(name) ?? false]);
    return Object.fromEntries(allowed) as Record<Permission, boolean>;
  },
  async kwe_protectSheet(password: string, allowed: readonly Permission[]): Promise<void> {
    if (!this.canEdit()) return;
    await this.withPassword(password, (record) => protectSheet(this.view.sheet!, record, new Set(allowed)));
  },
  async kwe_protectWorkbook(password: string): Promise<void> {
    const { workbook } = this;
    if (!workbook || !this.canEdit()) return;
    await this.withPassword(password, (record) => protectWorkbook(workbook, record));
  },
  /**
   * Changes the workbook once the password is worked out, for the cells that are selected now: people may go on meanwhile. Who
   * saves then gets a file with the change.
   */
  withPassword(password: string, change: (record: PasswordRecord) => void): Promise<boolean> {
    return this.waitingChanges.afterReading(recordOf(password), (record) => void this.view.edit(() => change(record)));
  },
  /** Ends a protection. False where the password is wrong. */
  async kwe_unprotect(isWorkbook: boolean, password: string): Promise<boolean> {
    const { workbook, view } = this;
    const { sheet } = view;
    const known = isWorkbook
      ? workbook?.workbookProtection && workbookPassword(workbook.workbookProtection)
      : sheet?.sheetProtection;
    if (!workbook || !sheet || !known || !this.canEdit()) return false;
    const isRight = async (): Promise<true | null> =>
      !hasPassword(known) || (await isPassword(known, password)) ? true : null;
    return this.waitingChanges.after(isRight(), () =>
      view.edit(() => {
        if (isWorkbook) protectWorkbook(workbook, null);
        else {
          const allowed = Object.entries(this.kwe_getPermissions()).filter(([, isAllowed]) => isAllowed);
          protectSheet(view.sheet!, null, new Set(allowed.map(([name]) => name as Permission)));
        }
      }),
    );
  },

  /** Lets people change the selected cells of the sheet once it is protected, with a password or without. */
  async kwe_openSelectedCells(name: string, password: string): Promise<void> {
    if (!this.canEdit()) return;
    await this.withPassword(password, (record) => {
      const sheet = this.view.sheet!;
      const sqref = sheet.selectionRange.ranges.map((range) => range.clone());
      const range = Object.assign(new CProtectedRange(), record, { name, sqref });
      const list = [...protectedRangesOf(sheet), range];
      changeBelongings(sheet, () => {
        sheet.kept = withProtectedRanges(keptOf(sheet), list);
      });
    });
  },
  /** The ranges with the active cell that people may change. */
  openRangesHere(): CProtectedRange[] {
    const { sheet, activeCell } = this.view;
    const ranges = sheet ? protectedRangesOf(sheet) : [];
    return ranges.filter(({ sqref }) => sqref.some((range) => range.contains(activeCell.c1, activeCell.r1)));
  },
  /** Their names. */
  kwe_getOpenRanges(): string[] {
    return this.openRangesHere().map(({ name }) => name ?? '');
  },
  /** Takes those of some names away. Others may be called the same elsewhere. */
  kwe_removeOpenRanges(names: readonly string[]): void {
    this.changeSheet((sheet) => {
      const gone = this.openRangesHere().filter(({ name }) => names.includes(name ?? ''));
      const left = protectedRangesOf(sheet).filter((range) => !gone.includes(range));
      changeBelongings(sheet, () => {
        sheet.kept = withProtectedRanges(keptOf(sheet), left);
      });
    });
  },
  /** Opens the active cell by the password of its range. */
  async kwe_openCell(password: string): Promise<boolean> {
    const { sheet, activeCell } = this.view;
    return sheet !== null && (await openRanges(sheet, activeCell.r1, activeCell.c1, password));
  },

  /** Lets certain people alone change the selected cells, by their names. Others see them or not. */
  kwe_addUserProtectedRange({
    name,
    people,
    isSeen,
  }: {
    name: string;
    people: readonly string[];
    isSeen: boolean;
  }): void {
    const { sheet } = this.view;
    if (!sheet) return;
    const range = new CUserProtectedRange();
    range.name = name;
    range.type = isSeen ? Access.view : Access.notView;
    range.sqref = sheet.selectionRange.ranges.map((one) => one.clone());
    // Who makes the range can take it back.
    const everybody = new Set([...people, this.kwe_getUserName()]);
    range.users = [...everybody].map((own) =>
      Object.assign(new CUserProtectedRangeUserInfo(), { name: own, type: Access.edit }),
    );
    this.changeUserRanges(() => sheet.editUserProtectedRanges(null, range, true));
  },
  /** Lets everybody change the active cell, and all others that belong to the same people. */
  kwe_removeUserProtectedRanges(): void {
    const { sheet, activeCell } = this.view;
    if (!sheet) return;
    const own = userProtectedRangesOf(sheet).filter((range) => range.contains(activeCell.c1, activeCell.r1));
    this.changeUserRanges(() =>
      own.every((range) => {
        // The list is read anew after each change.
        const now = userProtectedRangesOf(sheet).find(
          ({ name, ref }) => name === range.name && ref?.isEqual(range.ref!),
        );
        return now !== undefined && sheet.editUserProtectedRanges(now, null, true);
      }),
    );
  },
  changeUserRanges(change: () => boolean): void {
    let isDone = true;
    this.changeSheet(() => {
      isDone = change();
    });
    this.view.allows(isDone ? c_oKweError.ID.No : c_oKweError.ID.UserProtectedRange);
  },
  /** Whether the active cell is there for certain people. */
  kwe_hasUserProtectedRange(): boolean {
    const { sheet, activeCell } = this.view;
    return sheet !== null && userProtectedRangesOf(sheet).some((range) => range.contains(activeCell.c1, activeCell.r1));
  },
  kwe_getUserName(): string {
    return this.DocInfo?.get_UserName() ?? '';
  },

  kwe_isCellLocked(): boolean {
    return this.activeFormat()?.getLocked() !== false;
  },
  kwe_isFormulaHidden(): boolean {
    return this.activeFormat()?.getHidden() === true;
  },
  activeFormat() {
    const { sheet, activeCell } = this.view;
    return sheet?.getCellFormat(activeCell.r1, activeCell.c1) ?? null;
  },
  /** Whether the selected cells can be changed on a protected sheet, and whether it shows their formulas. */
  kwe_setCellLocked(isLocked: boolean): void {
    this.formatSelected((range) => range.setLocked(isLocked));
  },
  kwe_setFormulaHidden(isHidden: boolean): void {
    this.formatSelected((range) => range.setHiddenFormulas(isHidden));
  },
  /** Somebody begins to type into a protected cell, which a password may open. */
  onProtectedCell(): void {
    this.sendEvent('kwe_onProtectedCell');
  },
});
