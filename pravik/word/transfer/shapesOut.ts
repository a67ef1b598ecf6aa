/*
 * Words in shapes are moved out into blocks of their own, for places whose lines can hold pictures
 * but no shapes. takeShapes pulls the shapes out of a paragraph's runs, and writeShapesOut puts
 * their texts behind that paragraph, as further elements or, in tables and controls, as blocks
 * beside it. The paragraphs given are changed themselves, so whoever still needs the shapes has to
 * pass copies.
 */
import { drawing_Inline } from '../../common/base/codes/binary/documentDrawings.ts';
import { para_Drawing } from '../../common/base/codes/paraItems.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { BlockElement } from '../document/documentServices.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CSelectedElement } from './CSelectedElement.ts';

// Boxes and notes hold pictures in their lines, and no shapes.

export const isShape = (drawing: ParaDrawing): boolean => drawing.IsShape() || drawing.GraphicObj?.isGroup() === true;

function takeShapes(paragraph: Paragraph): ParaDrawing[] {
  const taken: ParaDrawing[] = [];
  paragraph.CheckRunContent((run) => {
    for (let index = 0; index < run.Content.length; ) {
      const element = run.Content[index]!;
      const drawing = element.Type === para_Drawing ? (element as ParaDrawing) : null;
      if (drawing && isShape(drawing)) {
        // It would go without its text.
        drawing.bNotPreDelete = true;
        taken.push(drawing);
        // The next element moves up to this index, so the index grows only where nothing was taken
        // out.
        run.RemoveFromContent(index, 1);
      } else index++;
    }
    return false;
  });
  return taken;
}

/** The text of shapes stands behind the paragraph that they belonged to. Tells of shapes that are more than a text. */
export function writeShapesOut(elements: readonly CSelectedElement[], tellLeft: () => void): CSelectedElement[] {
  const wordsFor = (paragraph: Paragraph): BlockElement[] =>
    takeShapes(paragraph).flatMap((drawing) => {
      const texts = drawing.GetAllDocContents().filter((text) => !text.IsEmpty());
      // A group with three leaves and one text gives 1 < 3, so it is told that something is lost.
      if (texts.length < drawing.getLeaves().length) tellLeft();
      return texts.flatMap(({ Content }) => Content as BlockElement[]);
    });
  return elements.flatMap((selected) => {
    const { Element, SelectedAll } = selected;
    if (!Element.IsParagraph()) {
      for (const paragraph of Element.GetAllParagraphs({ All: true, Shapes: false }) as Paragraph[])
        for (const block of wordsFor(paragraph).reverse())
          (paragraph.Parent as CDocumentContentBase).Internal_Content_Add(paragraph.Index + 1, block);
      return [selected];
    }
    const words = wordsFor(Element as Paragraph);
    // A paragraph that had nothing but its shape would leave an empty line before the words.
    const blocks = words.length && (Element as Paragraph).IsEmpty() ? words : [Element, ...words];
    // Only the last block can run on into other text: an element with SelectedAll false and words
    // A, B gives true, true, false.
    return blocks.map((block) => new CSelectedElement(block, SelectedAll || block !== blocks.at(-1)));
  });
}

export function putInLine(blocks: readonly BlockElement[]): void {
  for (const drawing of blocks.flatMap((block) => block.GetAllDrawingObjects()))
    drawing.Set_DrawingType(drawing_Inline);
}
