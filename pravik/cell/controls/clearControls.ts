/*
 * Matches the changes of a step against the source cells of controls, sheet by sheet, and rewrites
 * what a sheet keeps once for all its matches. The changes must already be in the cells, as
 * emptiness is read from there.
 */
import { changeBelongings } from '../belongings/followers.ts';
import { cellsOf, type SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import { valueChanges } from '../protection/checkEdit.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { controlsOf, keptWith, type SheetControl } from './SheetControl.ts';

/** Whoever empties the cell of a control in a step clears the control. One whose cell was empty before is as its file says. */
export function clearControls({ aWorksheets }: Workbook, changes: readonly SpreadsheetHistoryItem[]): void {
  const isCleared = (control: SheetControl): boolean => {
    const { checked, val, sel } = control.values;
    // Without a source `isSourceEmpty` is false, so `source` is there below.
    if (!(checked || val || sel) || !control.isSourceEmpty) return false;
    const { ws, range } = control.source!;
    // The cell may be on another sheet than the control, so its own sheet is compared.
    return changes.some(
      (change) =>
        change.SheetId === ws.getId() &&
        valueChanges.includes(change.Type) &&
        cellsOf(change)?.contains(range.c1, range.r1) === true,
    );
  };
  for (const ws of aWorksheets) {
    // Collected before `kept` is replaced: `keptWith` then hands out these same objects, which
    // `has` needs.
    const cleared = new Set(controlsOf(ws).filter(isCleared));
    if (cleared.size === 0) continue;
    changeBelongings(ws, () => {
      ws.kept = keptWith(ws, (one) =>
        cleared.has(one) ? one.bytesWith({ checked: null, val: null, sel: null }) : one.bytes,
      );
    });
  }
}
