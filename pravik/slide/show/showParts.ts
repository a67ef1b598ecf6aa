import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import type { Rect } from '../../common/graphics/types.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';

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

/** Whether there is anything to see of it: not of the blank lines between verses. */
export const isVisible = (drawing: CGraphicObjectBase, range: ParagraphRange | null): boolean =>
  !range || paragraphsOf(drawing, range).some((one) => !(one.IsParagraph() && (one as Paragraph).IsEmpty()));

export const partsOf = (drawing: CGraphicObjectBase, range: ParagraphRange | null): readonly object[] =>
  range ? paragraphsOf(drawing, range) : [drawing];

/** A place on the slide, in millimetres. */
export interface Frame {
  readonly x: number;
  readonly y: number;
  readonly extX: number;
  readonly extY: number;
}

/** Where a part of a drawing's text is on the slide. Turned text flies as it stands. */
export function frameOnSlide({ transformText }: { transformText?: CMatrix }, { x, y, w, h }: Rect): Frame {
  const middle = [x + w / 2, y + h / 2] as const;
  const [across, down] = transformText
    ? [transformText.TransformPointX(...middle), transformText.TransformPointY(...middle)]
    : middle;
  return { x: across - w / 2, y: down - h / 2, extX: w, extY: h };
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
  return frameOnSlide({ transformText }, { x: left, y: top, w: right - left, h: bottom - top });
}
