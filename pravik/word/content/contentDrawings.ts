import { methodsOf } from '../../common/base/methods.ts';
import { g_dKoef_pix_to_mm } from '../../common/base/units.ts';
import { createOleObject, type NewOleObject } from '../../common/shapes/create/createOleObject.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { createImage } from '../../common/shapes/objects/createImage.ts';
import { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';

/** Pictures are no smaller than this, in millimetres. */
const smallest = 5;

/** A picture that has come, with its size in pixels. */
export interface LoadedImage {
  readonly Image?: { readonly width: number; readonly height: number } | null;
  readonly src: string;
}

/** Drawings that commands put into the text, at the cursor or in place of what is selected. */
export const contentDrawings = methodsOf<CDocumentContentBase>()({
  addDrawingAtCursor(object: CGraphicObjectBase, width: number, height: number): ParaDrawing {
    const drawing = new ParaDrawing(width, height, null, this.LogicDocument?.DrawingDocument ?? null, this);
    object.setParent(drawing);
    drawing.Set_GraphicObject(object);
    this.AddToParagraph(drawing);
    return drawing;
  },

  /** How large a drawing can be in the paragraph at the cursor, in millimetres. */
  getDrawingRoom(): { W: number; H: number } | null {
    const paragraph = this.GetCurrentParagraph(true);
    if (!paragraph) return null;
    const page = paragraph.RecalculateCurPos(false, false, false)?.Internal.Page ?? 0;
    const { Left, Right, FirstLine } = paragraph.Get_CompiledPr2(false).ParaPr.Ind;
    // Behind words, it comes into another line than the first.
    const first = paragraph.IsCursorAtBegin() ? Math.max(0, FirstLine ?? 0) : 0;
    const indents = Math.max(0, (Left ?? 0) + first) + Math.max(0, Right ?? 0);
    return {
      W: Math.max(1, paragraph.getRoom(page) - indents),
      H: Math.max(1, this.LogicDocument?.GetColumnSize?.()?.H ?? Infinity),
    };
  },

  /** Each picture is as large as it was made, but no larger than its paragraph has room. One alone is selected. */
  AddImages(images: readonly LoadedImage[]): ParaDrawing[] {
    this.makeRoom();
    const column = this.getDrawingRoom();
    if (!column) return [];
    const added = images.flatMap(({ Image, src }) => {
      if (!Image) return [];
      const [w, h] = [Image.width, Image.height].map((pixels) => Math.max(1, pixels * g_dKoef_pix_to_mm)) as [
        number,
        number,
      ];
      const width = Math.max(smallest, Math.min(w, column.W, (column.H * w) / h));
      const height = Math.max(smallest, (width * h) / w);
      return [this.addDrawingAtCursor(createImage(src, 0, 0, width, height), width, height)];
    });
    if (images.length === 1) added[0]?.SelectAsDrawing();
    return added;
  },

  /** Puts an embedded object at the cursor, behind the picture that shows it. It is selected then. */
  AddOleObject(given: NewOleObject, isSelected = true): ParaDrawing | null {
    this.makeRoom();
    if (!this.GetCurrentParagraph(true)) return null;
    const added = this.addDrawingAtCursor(createOleObject(given, 0, 0), given.width, given.height);
    if (isSelected) added.SelectAsDrawing();
    return added;
  },

  /** Puts a new drawing at the cursor, in millimetres. It is selected then. */
  AddNewDrawing(make: () => CGraphicObjectBase | null, width: number, height: number): ParaDrawing | null {
    this.makeRoom();
    const drawing = this.GetCurrentParagraph(true) ? make() : null;
    if (!drawing) return null;
    const added = this.addDrawingAtCursor(drawing, width, height);
    added.SelectAsDrawing();
    return added;
  },

  /** Adds a shape that asks for a signature. */
  AddSignatureLine(drawing: ParaDrawing): void {
    if (this.isInDrawing()) return;
    this.makeRoom();
    this.AddToParagraph(drawing);
    drawing.SelectAsDrawing();
  },
});
