import { type PlaceholderButton, PlaceholderButtonType as Type } from '../../common/base/codes/placeholderButtons.ts';
import {
  phType_chart,
  phType_clipArt,
  phType_dgm,
  phType_media,
  phType_obj,
  phType_pic,
  phType_tbl,
} from '../../common/base/codes/placeholders.ts';
import { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import { Placeholder } from '../../common/interaction/placeholders/Placeholder.ts';
import { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CImageShape } from '../../common/shapes/objects/CImageShape.ts';
import { COleObject } from '../../common/shapes/objects/COleObject.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import { SmartArt } from '../../common/smartart/SmartArt.ts';

const all = [Type.Table, Type.Chart, Type.SmartArt, Type.Image];
/** What the kinds of placeholders take; one without a kind takes anything. */
const taken: Readonly<Record<number, readonly PlaceholderButton[]>> = {
  [-1]: all,
  [phType_obj]: all,
  [phType_pic]: [Type.Image],
  [phType_clipArt]: [Type.Image],
  [phType_tbl]: [Type.Table],
  [phType_chart]: [Type.Chart],
  [phType_dgm]: [Type.SmartArt],
  [phType_media]: [Type.Video, Type.Audio],
};
const buttonsOf = (drawing: CGraphicObjectBase): readonly PlaceholderButton[] =>
  drawing.isPlaceholder() ? (taken[drawing.getPlaceholderType() ?? -1] ?? []) : [];

/** Whether a placeholder waits for a picture, a table or the like. */
export const waitsForContent = (drawing: CGraphicObjectBase): drawing is CShape =>
  drawing instanceof CShape && buttonsOf(drawing).length > 0 && (drawing.getDocContent()?.IsEmpty() ?? true);

/** Placeholders with buttons. What lies over their middle covers these. */
export const emptyPlaceholders = (drawings: readonly CGraphicObjectBase[]): Placeholder[] =>
  drawings.flatMap((drawing, index) => {
    if (!waitsForContent(drawing)) return [];
    const placeholder = new Placeholder(drawing, buttonsOf(drawing));
    const [x, y] = placeholder.center;
    return drawings.slice(index + 1).some((other) => other.hit(x, y)) ? [] : [placeholder];
  });

/** Whether a place is meant for a drawing that is no text, or for anything. Embedded files are no pictures. */
export function isPlaceFor(place: CGraphicObjectBase, drawing: CGraphicObjectBase): boolean {
  const buttons = buttonsOf(place);
  if (buttons === all || drawing instanceof COleObject) return buttons === all;
  return buttons.includes(buttonFor(drawing) ?? Type.Video);
}

/** The button that inserts such a drawing. */
export function buttonFor(drawing: CGraphicObjectBase): PlaceholderButton | null {
  if (drawing instanceof CGraphicFrame) return Type.Table;
  if (drawing instanceof SmartArt) return Type.SmartArt;
  if (drawing instanceof CChartSpace) return Type.Chart;
  return drawing instanceof CImageShape && !drawing.nvPicPr?.nvPr?.unimedia ? Type.Image : null;
}
