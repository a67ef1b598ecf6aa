import type { HeldPlace } from '../../common/api/WaitingChanges.ts';
import type { SelectionRange } from '../sheet/SelectionRange.ts';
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
  const cells = sheet?.selectionRange.clone();
  const drawn = objectRender.isActive ? texts.holdPlace() : null;
  const isOpen = (one: Worksheet): boolean => view.workbook?.aWorksheets.includes(one) === true && !one.getHidden();

  return {
    change(make) {
      if (!sheet || !cells || !isOpen(sheet)) return false;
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
        if (isOpen(sheetNow!)) {
          selectOn(view, sheetNow!, cellsNow);
          if (drawnNow) texts.LoadDocumentState(drawnNow);
          Object.assign(view, { scrollX, scrollY });
        }
      }
    },
    drop: () => drawn?.drop(),
  };
}
