import { dataAddressOf } from '../../images/dataAddressOf.ts';
import { loadedPicture } from '../../images/loadedPicture.ts';

/** A picture as data that needs no other file, with its size in pixels. */
export interface PictureData {
  /** A data address; the picture's own id where it cannot be had as data, or nothing. */
  img: string | null;
  w: number | null;
  h: number | null;
}

/** How many pixels the longer side of a reduced picture has: as many as people send each other. */
const reducedSide = 2000;

/** Files that any program shows. */
const knownFile = /^data:image\/(?:png|jpeg|gif);/;

/**
 * The data of a loaded picture. One that is not loaded, or that comes from a place whose pictures pages may not read,
 * gives its id, or nothing.
 */
export function pictureData(id: string, isReduced: boolean, givesId: boolean): PictureData {
  const image = loadedPicture(id);
  const w = image?.naturalWidth || null;
  const h = image?.naturalHeight || null;
  if (id.startsWith('data:')) return { img: id, w, h };
  const without = { img: givesId ? id : null, w: null, h: null };
  if (!image || !w || !h) return without;
  // Photos painted anew have ten times the bytes.
  const file = isReduced ? null : dataAddressOf(id);
  if (file && knownFile.test(file)) return { img: file, w, h };
  const scale = isReduced ? Math.min(1, reducedSide / Math.max(w, h)) : 1;
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(w * scale));
  canvas.height = Math.max(1, Math.round(h * scale));
  canvas.getContext('2d')?.drawImage(image, 0, 0, canvas.width, canvas.height);
  try {
    return { img: canvas.toDataURL('image/png'), w: canvas.width, h: canvas.height };
  } catch {
    return without;
  }
}
