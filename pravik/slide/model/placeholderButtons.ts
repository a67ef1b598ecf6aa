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
import { Placeholder } from '../../common/interaction/placeholders/Placeholder.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';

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

export const emptyPlaceholders = (drawings: readonly CGraphicObjectBase[]): Placeholder[] =>
  drawings.filter(waitsForContent).map((drawing) => new Placeholder(drawing, buttonsOf(drawing)));
