import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, openSlide, p } from '../../../tests/openedSlide.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import { docpostype_DrawingObjects } from '../../word/document/elementTypes.ts';
import type { CPresentation } from './CPresentation.ts';

beforeAll(useFontPack);

const points = (length: number): number => Math.round((length * 720) / 25.4) / 10;
const shapeOf = (presentation: CPresentation, index = 0): CShape => presentation.Slides[0]!.cSld.spTree[index] as CShape;
const write = (presentation: CPresentation, ...lines: string[]): void => {
  presentation.enterContent(shapeOf(presentation).getDocContent()!, docpostype_DrawingObjects);
  presentation.MoveCursorToEndPos();
  for (const line of lines) {
    presentation.AddNewParagraph();
    presentation.EnterText(line);
  }
};

test('x', () => {
  const presentation = openSlide(box(p('a') + p('b'), { body: '><a:normAutofit fontScale="90000"/>' }));
  const shape = shapeOf(presentation);
  console.log(shape.getBodyPr().textFit, shape.bCheckAutoFitFlag, points(shape.contentHeight));
  write(presentation, 'c', 'd', 'e', 'f', 'g', 'h');
  console.log(shape.getBodyPr().textFit, points(shape.contentHeight), points(shape.extY));
  presentation.Document_Undo();
  presentation.Document_Undo();
  presentation.Document_Undo();
  presentation.Document_Undo();
  console.log(shape.getBodyPr().textFit, points(shape.contentHeight), points(shape.extY));
});
