import type { CMatrix } from '../../graphics/CMatrix.ts';
import type { CFontFile } from '../CFontFile.ts';
import type { CFontManager } from '../CFontManager.ts';

/** Gives the face that has become current its size, resolution and text matrix. */
export function setUpFace(
  manager: CFontManager,
  face: CFontFile,
  size: number,
  dpiX: number,
  dpiY: number,
  transform: CMatrix | null | undefined,
): void {
  face.SetSizeAndDpi(manager.UpdateSize(size, dpiY, dpiY), dpiX, dpiY);
  if (transform) {
    const { sx, shy, shx, sy, tx, ty } = transform;
    manager.SetTextMatrix2(sx, shy, shx, sy, tx, ty);
  } else {
    manager.SetTextMatrix(1, 0, 0, 1, 0, 0);
  }
}
