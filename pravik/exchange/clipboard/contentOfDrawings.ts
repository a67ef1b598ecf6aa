import { c_oKweRelativeFromH, c_oKweRelativeFromV } from '../../common/base/codes/binary/documentDrawings.ts';
import { getParaDrawing } from '../../common/format/shape/getParaDrawing.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { toFrame } from '../../common/shapes/objects/objectBounds.ts';
import { copyTogether } from '../../common/shapes/transfer/copyTogether.ts';
import type { CDocument } from '../../word/document/CDocument.ts';
import { ParaDrawing } from '../../word/drawing/ParaDrawing.ts';
import { Paragraph } from '../../word/paragraph/Paragraph.ts';
import { CSelectedContent } from '../../word/transfer/CSelectedContent.ts';
import { CSelectedElement } from '../../word/transfer/CSelectedElement.ts';
import { copyDrawings } from './slides/DrawingCopyObject.ts';

/** A drawing in a text, as it was made for one: the text gives it its place. */
export function heldInText(drawing: CGraphicObjectBase, width: number, height: number): ParaDrawing {
  const holder = new ParaDrawing(width, height);
  drawing.setParent(holder);
  drawing.spPr?.xfrm?.setOffX(0);
  drawing.spPr?.xfrm?.setOffY(0);
  holder.Set_GraphicObject(drawing);
  // There, its place says what it is called and shows, and where it leads.
  const names = drawing.getCNvProps();
  if (names) holder.docPr.setFromOther(names);
  return holder;
}

/** A member of a group is copied alone; it stands to the text as the group does. */
function copyHeld(drawing: CGraphicObjectBase): ParaDrawing {
  const holder = getParaDrawing(drawing)!;
  if (!drawing.group) return holder.Copy();
  const [{ Drawing, ExtX, ExtY }] = copyDrawings([drawing]) as [ReturnType<typeof copyDrawings>[number]];
  const copy = heldInText(Drawing, ExtX, ExtY);
  copy.takePlacement(holder);
  copy.Set_BehindDoc(holder.behindDoc);
  return copy;
}

/** Text that is nothing but drawings. */
export function textOfDrawings(holders: readonly ParaDrawing[], document: CDocument): CSelectedContent {
  const paragraph = new Paragraph();
  const run = paragraph.createRun();
  for (const [index, holder] of holders.entries()) run.AddToContent(index, holder);
  paragraph.AddToContent(0, run);
  const selected = new CSelectedContent();
  selected.Add(new CSelectedElement(paragraph, false));
  selected.EndCollect(document);
  return selected;
}

/** The drawings that are selected in a text document, as text that can be copied. */
export const contentOfDrawings = (drawings: readonly CGraphicObjectBase[], document: CDocument): CSelectedContent =>
  ExecuteNoHistory(
    () => {
      const copies = copyTogether(drawings, (drawing) => copyHeld(drawing).GraphicObj!);
      const holders = copies.map((copy) => getParaDrawing(copy)!);
      keepDistances(drawings, holders);
      return textOfDrawings(holders, document);
    },
    null,
    [],
  );

/** Wherever they come to, floating drawings stand to each other as they do on the page. */
function keepDistances(drawings: readonly CGraphicObjectBase[], holders: readonly ParaDrawing[]): void {
  const places = drawings.map((drawing) => {
    const holder = getParaDrawing(drawing)!;
    if (!drawing.group) return [holder.X, holder.Y] as const;
    const { transform, extX, extY } = drawing;
    const [x, y] = toFrame(transform, extX / 2, extY / 2);
    return [x - extX / 2, y - extY / 2] as const;
  });
  const floating = places.filter((_, index) => !holders[index]!.Is_Inline());
  const [left, top] = [Math.min(...floating.map(([x]) => x)), Math.min(...floating.map(([, y]) => y))];
  for (const [index, holder] of holders.entries()) {
    if (holder.Is_Inline()) continue;
    const [x, y] = places[index]!;
    holder.Set_PositionH(c_oKweRelativeFromH.Column, false, x - left);
    holder.Set_PositionV(c_oKweRelativeFromV.Paragraph, false, y - top);
  }
}
