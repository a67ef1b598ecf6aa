import { g_image_loader } from '../base/globals.ts';
import type { PlatformImage } from './encryptedImages.ts';

/** A picture of the document by its name, once it can be drawn. */
export const loadedPicture = (name: string): PlatformImage | null =>
  g_image_loader?.findShown(g_image_loader.getFullImageSrc2(name))?.ready ?? null;
