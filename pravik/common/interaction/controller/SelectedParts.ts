import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import type { CGroupShape } from '../../shapes/objects/CGroupShape.ts';
import { drawingOfText } from '../../shapes/objects/text/drawingTexts.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';

/** What within the selected drawings is worked on. */
export class SelectedParts {
  /** The outermost group whose members are selected. */
  groupSelection: CGroupShape | null = null;
  /** The picture that is being cropped. */
  cropSelection: CGraphicObjectBase | null = null;
  /** The drawing whose points are being edited. */
  geometrySelection: CGraphicObjectBase | null = null;
  /** The drawing around which the text's way is being edited. */
  wrapPolygonSelection: CGraphicObjectBase | null = null;

  constructor(private readonly controller: DrawingObjectsController) {}

  /** Whether marks of its own lie over a drawing, in place of its frame and handles. */
  isMarked(drawing: CGraphicObjectBase): boolean {
    return [this.cropSelection, this.geometrySelection, this.wrapPolygonSelection].includes(drawing);
  }

  /** The drawing whose text has the cursor. */
  get textSelection(): CGraphicObjectBase | null {
    const text = this.controller.drawingObjects.getTargetContent();
    const drawing = text && drawingOfText(text);
    const top = drawing?.group?.getMainGroup() ?? drawing;
    return top && this.controller.selectedObjects.includes(top) ? drawing : null;
  }
}
