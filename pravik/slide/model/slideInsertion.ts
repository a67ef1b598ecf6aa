import { historydescription_Document_Paste } from '../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { g_dKoef_pix_to_mm } from '../../common/base/units.ts';
import { CSpPr } from '../../common/format/shape/CSpPr.ts';
import { CXfrm } from '../../common/format/shape/CXfrm.ts';
import { UniNvPr } from '../../common/format/shape/nonVisual.ts';
import { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { createImage } from '../../common/shapes/objects/createImage.ts';
import type { LoadedImage } from '../../word/content/contentDrawings.ts';
import type { ParaDrawing } from '../../word/drawing/ParaDrawing.ts';
import type { CTable } from '../../word/table/CTable.ts';
import type { CPresentation } from './CPresentation.ts';

/** Pictures are no larger than this part of the slide. */
const largestPart = 0.8;

/** What comes onto slides and stands in no text there. */
export const slideInsertion = methodsOf<CPresentation>()({
  /** Puts drawings onto the current slide, above the others, as one step to undo. */
  addToSlide(make: () => readonly CGraphicObjectBase[]): void {
    const slide = this.Slides[this.CurPage];
    if (!slide) return;
    this.changeDrawings(historydescription_Document_Paste, () => {
      for (const drawing of make()) slide.addToSpTreeToPos(slide.cSld.spTree.length, drawing);
    });
  },

  /** Puts pictures into the middle of the slide. */
  AddImages(images: readonly LoadedImage[]): ParaDrawing[] {
    this.addToSlide(() =>
      images.flatMap(({ Image, src }) => {
        if (!Image) return [];
        const [width, height] = [Image.width * g_dKoef_pix_to_mm, Image.height * g_dKoef_pix_to_mm];
        const scale = Math.min(1, (this.Width * largestPart) / width, (this.Height * largestPart) / height);
        const [w, h] = [width * scale, height * scale];
        return [createImage(src, (this.Width - w) / 2, (this.Height - h) / 2, w, h)];
      }),
    );
    return [];
  },

  /** Puts copies of tables onto the slide, each in a frame of its own. */
  AddTables(tables: readonly CTable[]): void {
    this.addToSlide(() =>
      tables.map((table) => {
        const frame = new CGraphicFrame();
        const width = table.TableGrid.reduce((sum, column) => sum + column, 0);
        frame.setSpPr(new CSpPr());
        frame.setBDeleted(false);
        frame.spPr!.setXfrm(new CXfrm());
        frame.setTransformParams((this.Width - width) / 2, this.Height / 4, width, 0, 0, false, false);
        frame.setNvSpPr(new UniNvPr());
        frame.setGraphicObject(table.Copy(frame.content));
        return frame;
      }),
    );
  },
});
