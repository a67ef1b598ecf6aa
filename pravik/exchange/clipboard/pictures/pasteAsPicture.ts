import { pngOf } from '../../../common/images/pngBytes.ts';
import type { CGraphicObjectBase } from '../../../common/shapes/objects/CGraphicObjectBase.ts';
import { g_specialPasteHelper } from '../CSpecialPasteHelper.ts';
import type { PasteProcessor } from '../PasteProcessor.ts';

/** Puts a picture in the place of the drawing that was pasted last, and is selected since. */
export function pasteAsPicture(
  selected: readonly CGraphicObjectBase[] | undefined,
  undo: () => void,
  makeProcessor: () => PasteProcessor,
): void {
  const [drawing] = g_specialPasteHelper.isOffered ? (selected ?? []) : [];
  const file = pngOf(drawing);
  if (!drawing || !file) return;
  undo();
  makeProcessor().pasteAsPicture(drawing, new Blob([file], { type: 'image/png' }));
}
