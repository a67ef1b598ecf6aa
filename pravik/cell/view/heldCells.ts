/*
 * Keeps the place where somebody works, so that a change that comes later can be made there
 * although the view has moved on. The place is the selection of the shown sheet and, while
 * drawings are active, the one in their text. To make the change, the view goes there, and
 * afterwards back. A result of false tells that nothing was changed.
 */
import type { HeldPlace } from '../../common/api/WaitingChanges.ts';
import { HeldCells } from '../sheet/cells/HeldCells.ts';
import type { SelectionRange } from '../sheet/ranges/SelectionRange.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { WorkbookView } from './WorkbookView.ts';

function selectOn(view: WorkbookView, sheet: Worksheet, cells: SelectionRange): void {
  if (view.sheet !== sheet) view.showSheet(sheet.getIndex());
  sheet.selectionRange = cells.clone();
  view.onSelection();
}

/** Holds the cells that are selected on the sheet which is shown, or the drawings over them and their text. */
export function holdCells(view: WorkbookView): HeldPlace {
  const { objectRender, sheet } = view;
  const { texts } = objectRender;
  const held = sheet && new HeldCells(sheet);
  const drawn = objectRender.isActive ? texts.holdPlace() : null;
  const drop = (): void => {
    held?.drop();
    drawn?.drop();
  };

  return {
    change(make) {
      held?.drop();
      if (!held?.areThere || held.sheet.getHidden()) {
        drawn?.drop();
        return false;
      }
      const { sheet, cells } = held;
      // Without a drawing, the change counts as made once it has run; with one, its text decides.
      const makeThere = (): boolean => {
        if (drawn) return drawn.change(make);
        make();
        return true;
      };
      const { sheet: sheetNow, scrollX, scrollY } = view;
      const cellsNow = sheetNow!.selectionRange.clone();
      const drawnNow = objectRender.isActive ? texts.SaveDocumentState(false) : null;
      if (sheetNow === sheet && cellsNow.isEqual(cells) && !drawn === !drawnNow) {
        if (drawnNow) texts.DropDocumentState(drawnNow);
        return makeThere();
      }
      selectOn(view, sheet, cells);
      try {
        return makeThere();
      } finally {
        // The change may itself have removed or hidden the sheet shown before. The view then stays
        // where it is.
        if (view.workbook?.aWorksheets.includes(sheetNow!) && !sheetNow!.getHidden()) {
          selectOn(view, sheetNow!, cellsNow);
          if (drawnNow) texts.LoadDocumentState(drawnNow);
          Object.assign(view, { scrollX, scrollY });
        }
      }
    },
    drop,
  };
}
