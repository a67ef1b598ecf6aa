import type { ParaDrawing } from '../../../word/drawing/ParaDrawing.ts';

interface PlacedDrawing {
  readonly group?: object | null;
  readonly parent?: object | null;
}

/** What holds a drawing in the text of a document; nothing for one on a slide or a sheet. */
export function getParaDrawing(drawing: PlacedDrawing): ParaDrawing | null {
  let top = drawing;
  while (top.group) top = top.group;
  const { parent } = top;
  return parent && 'GraphicObj' in parent ? (parent as ParaDrawing) : null;
}

/** Whether a drawing still stands where it was put. */
export function isInDocument(drawing: PlacedDrawing & { readonly bDeleted: boolean | null }): boolean {
  if (drawing.bDeleted) return false;
  const holder = getParaDrawing(drawing);
  return !holder || holder.IsUseInDocument();
}
