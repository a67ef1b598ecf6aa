import type { FontLibrary } from '../fonts/FontLibrary.ts';
import { isEmf, playEmf, readEmfHeader } from '../pictures/metafile/emf.ts';
import { isWmf, playWmf, readWmfHeader } from '../pictures/metafile/wmf.ts';
import { isOfDamage, PictureError } from '../pictures/Pixels.ts';
import { SvgSurface } from './SvgSurface.ts';

/**
 * A metafile as the SVG picture that browsers can show; nothing for other pictures and for damaged ones, of which the
 * log is told.
 */
export function metafileToSvg(
  bytes: Uint8Array,
  fonts: FontLibrary,
  fail: (reason: string) => void,
): string | undefined {
  const surface = new SvgSurface(fonts);
  try {
    if (isEmf(bytes)) {
      const header = readEmfHeader(bytes);
      playEmf(bytes, header, surface);
      return surface.finish(header.width, header.height);
    }
    if (isWmf(bytes)) {
      const header = readWmfHeader(bytes);
      playWmf(bytes, header, surface);
      return surface.finish(header.width, header.height);
    }
    return undefined;
  } catch (error) {
    if (!isOfDamage(error)) throw error;
    fail(error instanceof PictureError ? error.message : 'it is damaged');
    return undefined;
  }
}
