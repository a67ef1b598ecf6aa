import { signOfLongWork } from '#pravik/common/base/signOfLife.ts';
import { findHeavyPictures } from './heavyPictures.ts';
import { jpegInTiff } from './jpegInTiff.ts';
import { isOfDamage } from './Pixels.ts';
import { isPict, nameOfDrawnPict, shownPict } from './pict.ts';
import { encodePng } from './png.ts';
import { decodeTiff, isTiff } from './tiff.ts';

/** The picture as pages can show it; nothing for one that they know, or that is damaged. */
function drawn(bytes: Uint8Array): Uint8Array<ArrayBuffer> | undefined {
  if (isPict(bytes)) return shownPict(bytes)?.slice();
  if (!isTiff(bytes)) return undefined;
  try {
    return jpegInTiff(bytes) ?? encodePng(decodeTiff(bytes));
  } catch (error) {
    if (!isOfDamage(error)) throw error;
    return undefined;
  }
}

/** What pages show in place of pictures that are too large for them, or of a kind that they do not know. */
export function findStandIns(media: ReadonlyMap<string, Uint8Array>): Map<string, Uint8Array<ArrayBuffer>> {
  const found = findHeavyPictures(media);
  for (const [name, bytes] of media) {
    signOfLongWork();
    const picture = found.has(name) ? undefined : (media.get(nameOfDrawnPict(name))?.slice() ?? drawn(bytes));
    if (picture) found.set(name, picture);
  }
  return found;
}
