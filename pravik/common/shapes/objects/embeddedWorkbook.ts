import { g_image_loader, g_oDocumentUrls } from '../../base/globals.ts';
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import { keepPicture } from '../../images/uploadImages.ts';
import type { COleObject } from './COleObject.ts';

/** Cells as a picture, with the size of the cells in millimetres. */
export interface ShownCells {
  readonly png: Uint8Array;
  readonly width: number;
  readonly height: number;
}

/** What somebody has made of a workbook that stands in a document. */
export interface EditedWorkbook {
  readonly workbook: Uint8Array;
  /** What was seen of it, and what is seen now. */
  readonly old: ShownCells | null;
  readonly shown: ShownCells | null;
}

/** The name in the document of the picture that shows the cells. It can be painted at once. */
export async function keepShownCells({ png }: ShownCells): Promise<string> {
  const { url, path } = keepPicture(new Uint8Array(png), 'image/png')!;
  await new Promise<void>((resolve) => g_image_loader.LoadImagesWithCallback([url!], () => resolve()));
  return g_oDocumentUrls.getImageLocal(url!) ?? path;
}

/** Gives an object its new workbook. The caller has opened the step to undo. */
export function takeWorkbook(
  object: COleObject,
  bytes: Uint8Array,
  { old, shown }: EditedWorkbook,
  picture: string | null,
): void {
  object.setBinaryData(bytes);
  if (!picture || !shown) return;
  const fill = object.blipFill!.createDuplicate();
  fill.setRasterImageId(picture);
  // The picture shows the chosen cells and nothing else.
  fill.srcRect = undefined;
  object.setBlipFill(fill);
  if (!old || (old.width === shown.width && old.height === shown.height)) return;
  // More cells take more room: they are as large as before.
  const xfrm = object.frameForSize();
  xfrm.setExtX((xfrm.extX! * shown.width) / old.width);
  xfrm.setExtY((xfrm.extY! * shown.height) / old.height);
  if (!object.group) getParaDrawing(object)?.CheckWH();
}
