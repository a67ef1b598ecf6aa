import { methodsOf } from '../../common/base/methods.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import type { CTable } from './CTable.ts';
import type { CTableCell } from './cell/CTableCell.ts';

const isKept = (control: ContentControl): boolean => !control.CanBeDeleted();

/** The controls around rows and cells, and in their texts. */
export const tableControls = methodsOf<CTable>()({
  /** All of them, each before those within. */
  addControlsTo(into: ContentControl[]): void {
    let before: readonly ContentControl[] = [];
    for (const cell of this.allCells()) {
      const controls = cell.getControls();
      for (const control of controls) if (!before.includes(control)) into.push(control);
      before = controls;
      cell.Content.GetAllContentControls(into);
    }
  },

  /** Whether a control that can't be deleted stands around some of these cells and no others. */
  areHeld(cells: readonly CTableCell[]): boolean {
    const all = new Set<object>(cells);
    const around = new Set(cells.flatMap((cell) => cell.getControls()));
    return Array.from(around).some((control) => isKept(control) && control.members.every((cell) => all.has(cell)));
  },
  /** Whether cells can go with all the controls in them. A merged one of which a part stays keeps its text. */
  mayGo(cells: readonly CTableCell[]): boolean {
    const going = new Set(cells);
    const texts = cells.filter(({ Content }) => Content.GetAllContentControls().some(isKept));
    const isGone = (cell: CTableCell): boolean => this.partsOfMerged(cell).every((part) => going.has(part));
    return !this.areHeld(cells) && !texts.some(isGone);
  },
  /** The same for who is about to remove them: people hear why they stay. */
  areKept(cells: readonly CTableCell[]): boolean {
    const isRefused = !this.mayGo(cells);
    if (isRefused) this.LogicDocument?.tellLocked?.();
    return isRefused;
  },
});
