import {
  historydescription_Document_AddEquation,
  historydescription_Document_Paste,
  historydescription_Presentation_AddDrawing,
} from '../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { g_dKoef_pix_to_mm } from '../../common/base/units.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { MOVE_DELTA } from '../../common/interaction/states/controllerStates.ts';
import type { BinaryPPTYLoader } from '../../common/shapes/binary/BinaryPPTYLoader.ts';
import { createOleObject, type NewOleObject } from '../../common/shapes/create/createOleObject.ts';
import { createShape, giveGround, type Place, textBoxPreset } from '../../common/shapes/create/createShape.ts';
import { equationBox, oldEquations, replaceInGroup } from '../../common/shapes/create/equationBox.ts';
import { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { COleObject } from '../../common/shapes/objects/COleObject.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import { askAnew, type CSignatureLine } from '../../common/shapes/objects/CSignatureLine.ts';
import { createImage } from '../../common/shapes/objects/createImage.ts';
import { plainCopy } from '../../common/shapes/objects/objectTransfer.ts';
import { textsOf } from '../../common/shapes/objects/text/drawingTexts.ts';
import { copyTogether } from '../../common/shapes/transfer/copyTogether.ts';
import { boxAround, placesAside, stepAside } from '../../common/shapes/transfer/places.ts';
import type { DrawingCopyObject } from '../../exchange/clipboard/slides/DrawingCopyObject.ts';
import type { LoadedImage } from '../../word/content/contentDrawings.ts';
import { CDocument } from '../../word/document/CDocument.ts';
import type { ParaDrawing } from '../../word/drawing/ParaDrawing.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import { mmPerPixel } from '../view/SheetMetrics.ts';
import type { SheetTexts } from './SheetTexts.ts';

/** Pictures are no larger than this part of what is seen of the sheet. */
const largestPart = 0.9;
const textBoxSize = { width: 60, height: 15 };

/** What comes onto a sheet and stands in no text there. */
export const sheetInsertion = methodsOf<SheetTexts>()({
  /** Puts drawings above the others, as one step to undo. They are selected then, and come in sight. */
  addToSheet(
    make: () => readonly CGraphicObjectBase[],
    description = historydescription_Presentation_AddDrawing,
  ): void {
    const { layer } = this;
    const { controller } = layer;
    if (!layer.view.canEdit) return;
    this.stopText();
    const places = layer.getDrawingObjects().map(({ x, y }) => ({ x, y }));
    let added: readonly CGraphicObjectBase[] = [];
    controller.changeDrawings(description, () => {
      added = make();
      // What is new does not lie exactly on what is there.
      const frames = added.flatMap(({ spPr }) => (spPr?.xfrm?.isNotNull() ? [spPr.xfrm] : []));
      const shift = stepAside(
        frames.map(({ offX, offY }) => ({ x: offX!, y: offY! })),
        places,
      );
      for (const frame of shift ? frames : []) {
        frame.setOffX(frame.offX! + shift);
        frame.setOffY(frame.offY! + shift);
      }
      layer.replaceDrawings([], added);
      controller.resetSelection();
      for (const drawing of added) controller.selectObject(drawing, 0);
    });
    layer.revealSelected();
    layer.sendGraphicObjectProps();
  },

  /** Where something of a width begins that stands at the active cell, in millimetres: it starts where the cell does. */
  placeOfCell(width: number): { x: number; y: number } {
    const { view } = this.layer;
    const { x, y, w } = view.metrics!.boxOf(view.activeCell);
    return { x: view.metrics!.isRightToLeft ? (x + w) * mmPerPixel - width : x * mmPerPixel, y: y * mmPerPixel };
  },

  /** The same for a shape, which leaves the edges of the cell in sight. */
  placeOfShape(width: number): { x: number; y: number } {
    const { x, y } = this.placeOfCell(width + 2 * MOVE_DELTA);
    return { x: x + MOVE_DELTA, y: y + MOVE_DELTA };
  },

  /** Puts pictures at the active cell, no larger than there is room on the screen. */
  AddImages(images: readonly LoadedImage[]): ParaDrawing[] {
    const { view } = this.layer;
    const { w, h } = view.cellArea;
    const scaleOfView = (mmPerPixel / view.zoom) * largestPart;
    const aside = placesAside();
    this.addToSheet(() =>
      images.flatMap(({ Image, src }) => {
        if (!Image) return [];
        const [width, height] = [Image.width * g_dKoef_pix_to_mm, Image.height * g_dKoef_pix_to_mm];
        const scale = Math.min(1, (w * scaleOfView) / width, (h * scaleOfView) / height);
        const { x, y } = aside(this.placeOfCell(width * scale));
        return [createImage(src, x, y, width * scale, height * scale)];
      }),
    );
    return [];
  },

  /** Puts an object of another program at the active cell, behind the picture that shows it. */
  AddOleObject(object: NewOleObject): ParaDrawing | null {
    this.addToSheet(() => {
      const { x, y } = this.placeOfCell(object.width);
      return [createOleObject(object, x, y)];
    });
    return null;
  },

  /** Puts a shape that asks for a signature at the active cell. */
  addSignatureLine(make: (isWord: boolean) => CShape): CSignatureLine | null {
    let line: CSignatureLine | null = null;
    this.addToSheet(() => {
      const shape = make(false);
      const { x, y } = this.placeOfCell(shape.spPr!.xfrm!.extX!);
      shape.spPr!.xfrm!.setOffX(x);
      shape.spPr!.xfrm!.setOffY(y);
      line = shape.signatureLine;
      return [shape];
    });
    return line;
  },

  /** Puts copies of text in a box of its own, and of drawings, onto the sheet. */
  addTogether(
    texts: readonly Paragraph[],
    _tables: readonly object[],
    drawings: readonly DrawingCopyObject[] = [],
  ): void {
    this.addToSheet(
      () => [...(texts.length ? [this.createBoxOf(texts)] : []), ...this.copiesAtCell(drawings)],
      historydescription_Document_Paste,
    );
  },

  createBoxOf(texts: readonly Paragraph[]): CGraphicObjectBase {
    const box = createShape(textBoxPreset, { ...this.placeOfShape(textBoxSize.width), ...textBoxSize });
    const { content } = box.txBody!;
    if (texts.length) giveGround(box);
    content.TakeContent(texts.map((paragraph) => paragraph.Copy(content)));
    box.bCheckAutoFitFlag = true;
    return box;
  },

  /** An equation stands in a text: that with the cursor, that of the selected drawing, or one in a new box. */
  AddParaMath(type?: number): void {
    const { controller } = this.layer;
    if (!this.targetContent && !controller.startEditTextCurrentShape()) {
      this.addToSheet(() => [this.createBoxOf([])]);
      if (!controller.startEditTextCurrentShape()) return;
    }
    CDocument.prototype.AddParaMath.call(this, type);
  },

  /** Copies with the distances that the drawings had, from the active cell on. */
  copiesAtCell(drawings: readonly DrawingCopyObject[]): CGraphicObjectBase[] {
    if (!drawings.length) return [];
    const { left, top, right } = boxAround(drawings);
    const { x, y } = this.placeOfCell(right - left);
    return copiesAt(drawings, x - left, y - top);
  },

  /** While drawings are selected, copies come beside these; else, where the active cell is. */
  addCopies(plain: readonly DrawingCopyObject[], own: readonly DrawingCopyObject[], isOwnLook: boolean): void {
    // Sheets have no layouts that a placeholder could take its look from.
    const copied = plain.map((one, index) => (isOwnLook || one.Drawing.isPlaceholder() ? own[index]! : one));
    ExecuteNoHistory(() => keepSizes(copied, own), null, []);
    const isBeside = this.layer.isActive;
    this.addToSheet(
      () => (isBeside ? copiesAt(copied, 0, 0) : this.copiesAtCell(copied)),
      historydescription_Document_Paste,
    );
  },

  getParagraphsWithEquations(): Paragraph[] {
    return [...textsOf(this.layer.getDrawingObjects())].flatMap((text) => text.GetAllParagraphs({ All: true }));
  },

  /** Puts equations that can be edited in the place of an old one, or of all on the sheet, as one step to undo. */
  ConvertOldEquations(only: COleObject | null): void {
    const { layer } = this;
    const found = oldEquations(layer.getDrawingObjects()).filter((object) => !only || object === only);
    if (!found.length || !layer.view.canEdit) return;
    this.stopText();
    layer.controller.resetSelection();
    layer.controller.changeDrawings(historydescription_Document_AddEquation, () => {
      for (const object of found)
        if (object.group) replaceInGroup(object, equationBox(object));
        else layer.replaceDrawings([object], [equationBox(object)]);
    });
  },

  prepareLoader(_loader: BinaryPPTYLoader): void {},
});

/** Sheets have no tables among their drawings: the texts of one come in a box. */
function textsOfTable({ graphicObject: table }: CGraphicFrame, place: Place): CGraphicObjectBase {
  const box = createShape(textBoxPreset, place);
  const { content } = box.txBody!;
  const texts = table?.GetAllParagraphs({ All: true }) ?? [];
  if (texts.length) content.TakeContent(texts.map((paragraph) => paragraph.Copy(content)));
  giveGround(box);
  box.bCheckAutoFitFlag = true;
  return box;
}

const paragraphsIn = (copied: readonly DrawingCopyObject[]): Paragraph[] =>
  [...textsOf(copied.map(({ Drawing }) => Drawing))].flatMap((text) => text.GetAllParagraphs({ All: true }));

/** Texts keep the size that was usual where they come from. The second drawings say it themselves. */
function keepSizes(copied: readonly DrawingCopyObject[], own: readonly DrawingCopyObject[]): void {
  const sized = paragraphsIn(own);
  for (const [index, paragraph] of paragraphsIn(copied).entries()) {
    const size = sized[index]?.Pr.DefaultRunPr?.FontSize;
    if (size === undefined || paragraph.Get_CompiledPr2(false).TextPr.FontSize === size) continue;
    const properties = paragraph.Pr.Copy();
    properties.DefaultRunPr ??= new CTextPr();
    properties.DefaultRunPr.FontSize = size;
    paragraph.SetDirectParaPr(properties);
  }
}

function copiesAt(drawings: readonly DrawingCopyObject[], dx: number, dy: number): CGraphicObjectBase[] {
  const places = new Map(drawings.map((one) => [one.Drawing, one]));
  return copyTogether([...places.keys()], (drawing) => {
    const { X: x, Y: y, ExtX: width, ExtY: height } = places.get(drawing)!;
    const isTable = drawing instanceof CGraphicFrame;
    const copy = isTable ? textsOfTable(drawing, { x, y, width, height }) : drawing.copy(plainCopy());
    copy.setBDeleted(false);
    copy.removePlaceholder();
    // A placeholder of a slide may have its frame from the layout, which stays there.
    if (!copy.spPr?.xfrm?.isNotNull()) copy.setTransformParams(x, y, width, height, 0, false, false);
    const xfrm = copy.spPr!.xfrm!;
    xfrm.setOffX(xfrm.offX! + dx);
    xfrm.setOffY(xfrm.offY! + dy);
    if (copy instanceof CShape) askAnew(copy);
    return copy;
  });
}
