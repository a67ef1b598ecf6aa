import type { kwe_CImgProperty } from '#pravik/common/format/interface/drawingProperties.ts';

/** How long the sides of drawings can be that stand in no text: posters and the charts of long rows are large. */
export const longestSide = 4300;

/** Only lines can do without one side: anything else could no more be seen, nor pressed. */
export const shortestSide = ({ ShapeProperties }: kwe_CImgProperty): number =>
  ShapeProperties?.stroke?.canChangeArrows ? 0 : 0.1;
