import { editor } from '../../base/globals.ts';
import { methodsOf } from '../../base/methods.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import { CropMarks } from './CropMarks.ts';

/** The frame of a picture shows a part of it: which, is chosen with the whole picture in sight. */
export const cropCommands = methodsOf<DrawingObjectsController>()({
  /** The one selected picture, or drawing with a picture as its fill. */
  getObjectForCrop(): CGraphicObjectBase | null {
    const [drawing, ...others] = this.getSelectedArray();
    if (!drawing || others.length || drawing.isLocked('noCrop') || !this.drawingObjects.canEdit()) return null;
    return drawing.getBlipFill()?.RasterImageId ? drawing : null;
  },

  getCrop(): CropMarks | null {
    return [...this.marks].find((marks) => marks instanceof CropMarks) ?? null;
  },

  /** Begins to crop the selected picture, or goes on with that; null where nothing can be cropped. */
  startImageCrop(): CropMarks | null {
    const now = this.getCrop();
    if (now) return now;
    const drawing = this.getObjectForCrop();
    if (!drawing) return null;
    if (this.selection.textSelection) this.leaveLevel();
    this.endMarks();
    this.layOutSelected();
    if (!drawing.invertTransform || !drawing.createCropObject()) return null;
    const marks = new CropMarks(this, drawing, drawing.cropObject!);
    this.selection.cropSelection = drawing;
    this.addMarks(marks);
    editor?.sync_CropState?.(() => this.endImageCrop());
    this.drawingObjects.sendGraphicObjectProps();
    this.drawingObjects.showDrawingObjects();
    return marks;
  },

  /** Writes what is seen as one step to undo; false where nothing was being cropped. */
  endImageCrop(): boolean {
    const marks = this.getCrop();
    if (!marks) return false;
    this.marks.delete(marks);
    marks.end();
    return true;
  },

  /** The frame shows all of the picture. */
  cropFit(): boolean {
    return this.startImageCrop()?.fit(false) ?? false;
  },
  /** The picture covers the whole frame. */
  cropFill(): boolean {
    return this.startImageCrop()?.fit(true) ?? false;
  },
  /** The frame becomes the largest one of a shape that the picture fills; `aspect` is the height for a width of 1. */
  setCropAspect(aspect: number): boolean {
    const marks = aspect > 0 ? this.startImageCrop() : null;
    marks?.setAspect(aspect);
    return marks !== null;
  },
});
