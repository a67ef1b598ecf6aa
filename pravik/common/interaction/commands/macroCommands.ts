import { historydescription_Spreadsheet_GraphicObjectLayer } from '../../base/codes/historyDescriptions.ts';
import { methodsOf } from '../../base/methods.ts';
import { topOf } from '../controller/controllerSelection.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import type { DrawingHit, PointerState } from '../hits/DrawingHit.ts';

/** Drawings of sheets run macros. */
export const macroCommands = methodsOf<DrawingObjectsController>()({
  /** Gives the one selected drawing a macro by its id, or takes that away. */
  assignMacrosToCurrentDrawing(guid: string | null): boolean {
    const [drawing, ...others] = this.getSelectedArray();
    if (!drawing || others.length) return false;
    return this.changeDrawings(historydescription_Spreadsheet_GraphicObjectLayer, () => drawing.assignMacro(guid));
  },

  /**
   * What a click on a drawing is for, where that has a macro: to run it. With a key held, and once it is selected, the
   * drawing itself is meant.
   */
  checkDrawingHyperlinkAndMacro(hit: DrawingHit, { CtrlKey, ShiftKey }: PointerState): DrawingHit {
    const { drawing, place } = hit;
    const isOther = !drawing || CtrlKey || ShiftKey || (place !== 'body' && place !== 'text');
    if (isOther || !this.drawingObjects.runMacro || this.isSelected(drawing)) return hit;
    const macro = drawing.getMacroOwnOrGroup() ?? topOf(drawing).getMacroOwnOrGroup();
    return macro ? { ...hit, place: 'link', cursor: 'pointer', content: null, macro } : hit;
  },
});
