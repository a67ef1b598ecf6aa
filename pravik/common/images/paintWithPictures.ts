import { g_image_loader } from '../base/globals.ts';

/** Paints a page or slide. Which pictures it lacks is noted: once they have come, it is painted anew. */
export function paintWithPictures(index: number, paint: () => void): void {
  if (g_image_loader) g_image_loader.paintPage(index, paint);
  else paint();
}
