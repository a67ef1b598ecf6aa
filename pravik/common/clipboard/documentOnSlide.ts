/*
 * Changes content of a text document into what a slide can hold: paragraphs, tables and drawings
 * with a place and size. The payload is first adopted into a document, then its blocks are split
 * by kind and converted, while its drawings are laid out apart from them. The work is done outside
 * the history, since these are parts for a paste and not yet an edit.
 */
import { CDocument } from '../../word/document/CDocument.ts';
import type { BlockElement } from '../../word/document/documentServices.ts';
import type { ParaDrawing } from '../../word/drawing/ParaDrawing.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import { CStyles } from '../../word/styles/CStyles.ts';
import type { CTable } from '../../word/table/CTable.ts';
import { ExecuteNoHistory } from '../history/ExecuteNoHistory.ts';
import { convertTableToSlide } from '../shapes/transfer/tables.ts';
import { ConvertElementsToPPTX } from '../shapes/transfer/toSlides.ts';
import { adoptContent } from './adoptContent.ts';
import { DrawingCopyObject } from './DrawingCopyObject.ts';
import type { DocumentPayload } from './documentPayload.ts';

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

/** Floating drawings keep their distances; those of a line stand side by side. */
export function asSlideDrawings(holders: readonly ParaDrawing[]): DrawingCopyObject[] {
  // The left edge for the next inline drawing. Floating drawings neither use nor move it.
  let right = 0;
  return holders.flatMap((holder) => {
    const { GraphicObj, Extent, PositionH, PositionV } = holder;
    // A holder without a graphic gives no drawing and takes no room in the row.
    if (!GraphicObj) return [];
    const isInline = holder.Is_Inline();
    // Inline drawings of 30 and 20 mm width get x = 0 and x = 30 + 5 = 35, and a third would start
    // at 60; their y is 0.
    const [x, y] = isInline ? [right, 0] : [PositionH.Value, PositionV.Value];
    if (isInline) right += Extent.W + gap;
    const drawing = GraphicObj.convertToPPTX();
    const xfrm = drawing.frameForSize();
    // The place is written into the drawing's own frame as well as into the copy object, so the
    // two agree.
    xfrm.setOffX(x);
    xfrm.setOffY(y);
    return [new DrawingCopyObject(drawing, x, y, Extent.W, Extent.H)];
  });
}

export const partsForSlide = (content: DocumentPayload, document: CDocument): PartsForSlide =>
  ExecuteNoHistory(
    () => {
      const { Elements, DrawingObjects } = adoptContent(content, document, true);
      const blocks = Elements.map(({ Element }) => Element) as BlockElement[];
      // Styles are found by way of the document.
      for (const block of blocks) block.Set_Parent(document);
      const texts: Paragraph[] = [];
      // Tables are set apart first because they have their own conversion. Order is kept within
      // the texts and within the tables, but not between the two.
      const others = blocks.filter((block) => !block.IsTable());
      // The converted paragraphs are added to texts, which is why the list is made beforehand and
      // no result is taken.
      ConvertElementsToPPTX(texts, others, null, true);
      const tables = blocks.filter((block) => block.IsTable()).map((table) => convertTableToSlide(table as CTable));
      return { texts, tables, drawings: asSlideDrawings(DrawingObjects) };
    },
    null,
    [],
  );
