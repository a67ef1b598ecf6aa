import { g_image_loader } from '../base/globals.ts';

const mmPerPixel = 25.4 / 96;

/** The size of a picture in millimetres, a pixel for a 96th of an inch; null for one that is not loaded. */
export function getNaturalSize(id: string): { Width: number; Height: number } | null {
  const image = g_image_loader?.map_image_index[g_image_loader.getFullImageSrc2(id)]?.ready;
  if (!image?.naturalWidth || !image.naturalHeight) return null;
  return { Width: image.naturalWidth * mmPerPixel, Height: image.naturalHeight * mmPerPixel };
}
