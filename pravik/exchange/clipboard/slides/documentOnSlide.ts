import { UniNvPr } from '../../../common/format/shape/nonVisual.ts';
import { ExecuteNoHistory } from '../../../common/history/ExecuteNoHistory.ts';
import type { CGraphicObjectBase } from '../../../common/shapes/objects/CGraphicObjectBase.ts';
import { CShape } from '../../../common/shapes/objects/CShape.ts';
import { copyTogether } from '../../../common/shapes/transfer/copyTogether.ts';
import { convertTableToSlide } from '../../../common/shapes/transfer/tables.ts';
import { ConvertElementsToPPTX } from '../../../common/shapes/transfer/toSlides.ts';
import { paragraphsOf } from '../../../word/content/walk.ts';
import { CDocument } from '../../../word/document/CDocument.ts';
import type { BlockElement } from '../../../word/document/documentServices.ts';
import type { ParaDrawing } from '../../../word/drawing/ParaDrawing.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import { CStyles } from '../../../word/styles/CStyles.ts';
import type { CTable } from '../../../word/table/CTable.ts';
import { adoptContent } from '../adoptContent.ts';
import type { DocumentPayload } from '../documentPayload.ts';
import { DrawingCopyObject } from './DrawingCopyObject.ts';

/** A document that text belongs to for as long as its styles are asked for. */
export const passingDocument = (): CDocument =>
  ExecuteNoHistory(
    () => {
      const document = new CDocument();
      document.Styles = new CStyles();
      return document;
    },
    null,
    [],
  );

/** Text of a document in the forms that slides have for it. */
export interface PartsForSlide {
  texts: Paragraph[];
  tables: CTable[];
  drawings: DrawingCopyObject[];
}

const gap = 5;

/** Rows of drawings are so wide that all together are about twice as wide as high, as a slide is. */
const widthToHeight = 2.2;

/** What the place of a drawing in a text said of it, the drawing says itself from now on. */
function takeWords(drawing: CGraphicObjectBase, { docPr }: ParaDrawing): void {
  if (drawing instanceof CShape && !drawing.nvSpPr) drawing.setNvSpPr(new UniNvPr());
  const names = drawing.getCNvProps();
  names?.setTitle(docPr.title);
  names?.setDescr(docPr.descr);
  if (docPr.hlinkClick && !names?.hlinkClick) names?.setHlinkClick(docPr.hlinkClick.createDuplicate());
}

/** Floating drawings keep their distances; those of a line stand side by side, in rows. */
export function asSlideDrawings(holders: readonly ParaDrawing[]): DrawingCopyObject[] {
  const inline = holders.filter((holder) => holder.Is_Inline());
  const widest = Math.sqrt(widthToHeight * inline.reduce((sum, { Extent }) => sum + Extent.W * Extent.H, 0));
  let [right, top, bottom] = [0, 0, 0];
  const held = holders.filter(({ GraphicObj }) => GraphicObj !== null);
  const drawings = copyTogether(
    held.map(({ GraphicObj }) => GraphicObj!),
    (drawing) => drawing.convertToPPTX(),
  );
  return held.map((holder, index) => {
    const { Extent, PositionH, PositionV } = holder;
    const isInline = holder.Is_Inline();
    if (isInline && right > 0 && right + Extent.W > widest) [right, top] = [0, bottom + gap];
    const [x, y] = isInline ? [right, top] : [PositionH.Value, PositionV.Value];
    if (isInline) {
      right += Extent.W + gap;
      bottom = Math.max(bottom, top + Extent.H);
    }
    const drawing = drawings[index]!;
    takeWords(drawing, holder);
    const xfrm = drawing.frameForSize();
    xfrm.setOffX(x);
    xfrm.setOffY(y);
    return new DrawingCopyObject(drawing, x, y, Extent.W, Extent.H);
  });
}

export const partsForSlide = (content: DocumentPayload, document: CDocument): PartsForSlide =>
  ExecuteNoHistory(
    () => {
      const paragraphs = paragraphsOf(content.Elements.map(({ Element }) => Element));
      if (paragraphs.length === content.itemNumbers.length)
        for (const [index, numbers] of content.itemNumbers.entries())
          if (numbers.length) paragraphs[index]!.savedCounters = numbers;
      const { Elements, DrawingObjects } = adoptContent(content, document, true);
      const blocks = Elements.map(({ Element }) => Element) as BlockElement[];
      // Styles are found by way of the document.
      for (const block of blocks) block.Set_Parent(document);
      const texts: Paragraph[] = [];
      const others = blocks.filter((block) => !block.IsTable());
      ConvertElementsToPPTX(texts, others, null, true);
      const tables = blocks.filter((block) => block.IsTable()).map((table) => convertTableToSlide(table as CTable));
      return { texts, tables, drawings: asSlideDrawings(DrawingObjects) };
    },
    null,
    [],
  );
