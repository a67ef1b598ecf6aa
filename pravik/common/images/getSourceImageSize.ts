import { loadedPicture } from './loadedPicture.ts';

/** The size of a picture in pixels. One that is not loaded counts as a small square. */
export function getSourceImageSize(source: string): { width: number; height: number } {
  const image = loadedPicture(source);
  return { width: image?.width || 1, height: image?.height || 1 };
}
