import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';

/** The look of a drawing, picked up to be given to others. */
export class CDrawingFormattingPasteData {
  private readonly drawing: CGraphicObjectBase;

  constructor(drawing: CGraphicObjectBase) {
    // What happens to the drawing later does not change what was picked up.
    this.drawing = drawing.copy();
    if (getParaDrawing(drawing)) return;
    // Much of its look comes from where it stands.
    this.drawing.parent = drawing.parent;
    this.drawing.group = drawing.group;
  }

  isDrawingData(): boolean {
    return true;
  }
  getDocData(): CGraphicObjectBase {
    return this.drawing;
  }
}
