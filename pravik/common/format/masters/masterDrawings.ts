import { c_oKweFill } from '../../base/codes/drawing.ts';
import { g_image_loader } from '../../base/globals.ts';
import { methodsOf } from '../../base/methods.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { IsHiddenObj, type NamedDrawing } from '../shape/nonVisual.ts';
import type { CBg } from './CBg.ts';

interface MasterShape extends NamedDrawing {
  recalculate(): void;
  draw(graphics: CGraphicsBase): void;
  isPlaceholder(): boolean;
  /** Adds the addresses of the shape's pictures. */
  getAllImages?(images: Record<string, boolean>): void;
}

/** A slide master, as far as the drawing of its shapes asks it. */
export interface MasterWithShapes {
  cSld: { readonly Bg?: CBg | null; readonly spTree: readonly MasterShape[] };
  /** The number of the slide whose values the fields in the shapes show; -1 for none. */
  lastRecalcSlideIndex: number;
  /** Writes the values of the fields anew that slides show: numbers of slides, dates. */
  refreshAllContentsFields(isForced: boolean): void;
}

export const masterDrawings = methodsOf<MasterWithShapes>()({
  /** Draws what every slide of the master shows: all but the placeholders, which slides fill themselves. */
  drawNoPlaceholdersShapesOnly(graphics: CGraphicsBase, slide?: { readonly num: number | null } | null): void {
    const shown = slide ? slide.num : -1;
    if (typeof shown === 'number' && shown !== this.lastRecalcSlideIndex) {
      this.lastRecalcSlideIndex = shown;
      this.refreshAllContentsFields(true);
    }
    for (const shape of this.cSld.spTree) {
      if (IsHiddenObj(shape) || shape.isPlaceholder()) continue;
      shape.recalculate();
      shape.draw(graphics);
    }
  },

  getAllImages(images: Record<string, boolean>): void {
    const background = this.cSld.Bg?.bgPr?.Fill?.fill;
    if (background?.type === c_oKweFill.FILL_TYPE_BLIP && typeof background.RasterImageId === 'string') {
      images[g_image_loader.getFullImageSrc2(background.RasterImageId)] = true;
    }
    for (const shape of this.cSld.spTree) shape.getAllImages?.(images);
  },
});
