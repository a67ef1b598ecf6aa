import { c_oKweRectAlignType } from '../../base/codes/drawing.ts';

/** The point of a rectangle that each alignment names, as shares of its width and height from the upper left corner. */
export const alignPlaces: Readonly<Record<number, readonly [x: number, y: number] | undefined>> = {
  [c_oKweRectAlignType.tl]: [0, 0],
  [c_oKweRectAlignType.t]: [0.5, 0],
  [c_oKweRectAlignType.tr]: [1, 0],
  [c_oKweRectAlignType.l]: [0, 0.5],
  [c_oKweRectAlignType.ctr]: [0.5, 0.5],
  [c_oKweRectAlignType.r]: [1, 0.5],
  [c_oKweRectAlignType.bl]: [0, 1],
  [c_oKweRectAlignType.b]: [0.5, 1],
  [c_oKweRectAlignType.br]: [1, 1],
};
