import { c_oSerUserProtectedRangeType as Access } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import type { Range } from '../base/Range.ts';
import { changeBelongings } from '../belongings/followers.ts';
import {
  type CUserProtectedRange,
  type KnownUser,
  userProtectedRangesOf,
  withUserProtectedRanges,
} from '../protection/userProtectedRanges.ts';
import type { Worksheet } from './Worksheet.ts';

/** Cells that only certain people change or see. Where nobody knows who works here, nothing is denied. */
export const worksheetUserRanges = methodsOf<Worksheet>()({
  getUser(): KnownUser | null {
    const { DocInfo } = this.workbook.oApi ?? {};
    const id = DocInfo?.get_UserId?.() ?? '';
    return id ? { id, name: DocInfo?.get_UserName() ?? '' } : null;
  },

  /** Puts a range into the place of another one, adds one, or takes one away. False where that is another's affair. */
  editUserProtectedRanges(
    old: CUserProtectedRange | null,
    next: CUserProtectedRange | null,
    addToHistory: boolean,
  ): boolean {
    const boxes = [...(old?.sqref ?? []), ...(next?.sqref ?? [])];
    if (addToHistory && boxes.some((box) => this.isIntersectionOtherUserProtectedRanges(box))) return false;
    const list = [...userProtectedRangesOf(this)];
    const place = old ? list.indexOf(old) : list.length;
    if (place < 0 || (!old && !next)) return false;
    list.splice(place, old ? 1 : 0, ...(next ? [next] : []));
    const change = (): void => {
      this.kept = withUserProtectedRanges(keptOf(this), list);
    };
    if (addToHistory) changeBelongings(this, change);
    else change();
    return true;
  },

  isIntersectionOtherUserProtectedRanges(box: Range): boolean {
    return this.isUserProtectedRangesIntersection(box, null, false, Access.edit);
  },
  /** Whether some cells are denied to somebody, by default to who works here. */
  isUserProtectedRangesIntersection(
    box: Range,
    userId: KnownUser | null = null,
    ignoreUser = false,
    access: number = Access.edit,
  ): boolean {
    const ranges = userProtectedRangesOf(this);
    if (ranges.length === 0) return false;
    const user = userId ?? this.getUser();
    if (!user) return false;
    return ranges.some((one) => one.intersection(box) && (ignoreUser || !one.isUserCanDoByType(user, access)));
  },
  /** Whether who works here may see all of some cells, and so go on with what is in them: a member of `c_oKweError.ID`. */
  checkSources(ranges: readonly Range[]): number {
    const isDenied = ranges.some((box) => this.isUserProtectedRangesIntersection(box, null, false, Access.view));
    return isDenied ? c_oKweError.ID.UserProtectedRange : c_oKweError.ID.No;
  },
  /** Whether who works here may see a cell. */
  isUserProtectedRangesCanView(row: number, col: number): boolean {
    const ranges = userProtectedRangesOf(this);
    if (ranges.length === 0) return true;
    const user = this.getUser();
    return !user || ranges.every((one) => !one.contains(col, row) || one.isUserCanView(user));
  },
});
