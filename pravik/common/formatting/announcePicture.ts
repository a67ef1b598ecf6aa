import { CollaborativeEditing } from '../base/globals.ts';
import type { CUniFill } from '../format/fills/CUniFill.ts';

/** Lets the picture of a fill that a co-author sent be loaded. */
export function announcePicture(fill: CUniFill | null | undefined): void {
  const imageId = fill?.checkRasterImageId();
  if (imageId) CollaborativeEditing?.Add_NewImage(imageId);
}
