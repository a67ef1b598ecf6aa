import { g_image_loader } from '../base/globals.ts';

/** The size of a picture in pixels. One that is not loaded counts as a small square. */
export function getSourceImageSize(source: string): { width: number; height: number } {
  const image = g_image_loader?.map_image_index[g_image_loader.getFullImageSrc2(source)]?.ready;
  return { width: image?.width || 1, height: image?.height || 1 };
}
