import { isDamagedJpeg, isJpeg } from './jpeg.ts';
import { isDamagedPng, isPng } from './png.ts';

/** Whether a picture says of itself that it is not whole. A browser shows it as far as it goes, or not at all. */
export const isDamagedPicture = (bytes: Uint8Array): boolean =>
  (isPng(bytes) && isDamagedPng(bytes)) || (isJpeg(bytes) && isDamagedJpeg(bytes));
