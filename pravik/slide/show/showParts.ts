import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';

// What effects speak of: all of a drawing, or some paragraphs of its text.

/** The first and the last paragraph, by their places in the text. */
export type ParagraphRange = readonly [first: number, last: number];

/** The paragraphs that a step of an effect names; null for all of the drawing. */
export function rangeIn(step: string): ParagraphRange | null {
  const range = /<p:pRg\b[^>]*\bst="(\d+)"[^>]*\bend="(\d+)"/.exec(step);
  return range && [Number(range[1]), Number(range[2])];
}

const paragraphsOf = (drawing: CGraphicObjectBase, [first, last]: ParagraphRange) =>
  drawing.getDocContent()?.Content.slice(first, last + 1) ?? [];

export const partsOf = (drawing: CGraphicObjectBase, range: ParagraphRange | null): readonly object[] =>
  range ? paragraphsOf(drawing, range) : [drawing];

/** A place on the slide, in millimetres. */
export interface Frame {
  readonly x: number;
  readonly y: number;
  readonly extX: number;
  readonly extY: number;
}

export function frameOf(drawing: CGraphicObjectBase, range: ParagraphRange | null): Frame {
  const paragraphs = range ? paragraphsOf(drawing, range) : [];
  const { transformText } = drawing as { transformText?: CMatrix };
  if (!paragraphs.length || !transformText) return drawing;
  drawing.recalculate();
  const bounds = paragraphs.map((paragraph) => paragraph.GetContentBounds(0));
  const [left, top] = [Math.min(...bounds.map(({ Left }) => Left)), Math.min(...bounds.map(({ Top }) => Top))];
  const [right, bottom] = [
    Math.max(...bounds.map(({ Right }) => Right)),
    Math.max(...bounds.map(({ Bottom }) => Bottom)),
  ];
  const [extX, extY] = [right - left, bottom - top];
  const middle = [left + extX / 2, top + extY / 2] as const;
  // Turned text flies as it stands.
  const [x, y] = [transformText.TransformPointX(...middle), transformText.TransformPointY(...middle)];
  return { x: x - extX / 2, y: y - extY / 2, extX, extY };
}
