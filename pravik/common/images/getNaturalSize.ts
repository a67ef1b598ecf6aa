import { loadedPicture } from './loadedPicture.ts';

const mmPerPixel = 25.4 / 96;

/** The size of a picture in millimetres, a pixel for a 96th of an inch; null for one that is not loaded. */
export function getNaturalSize(id: string): { Width: number; Height: number } | null {
  const image = loadedPicture(id);
  if (!image?.naturalWidth || !image.naturalHeight) return null;
  return { Width: image.naturalWidth * mmPerPixel, Height: image.naturalHeight * mmPerPixel };
}
