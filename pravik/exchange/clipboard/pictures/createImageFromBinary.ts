import { g_dKoef_pix_to_mm } from '../../../common/base/units.ts';
import { loadedPicture } from '../../../common/images/loadedPicture.ts';
import { createImage } from '../../../common/shapes/objects/createImage.ts';
import type { CDocument } from '../../../word/document/CDocument.ts';
import { ParaDrawing } from '../../../word/drawing/ParaDrawing.ts';
import { getPageHeight, getPageWidth } from '../pageSize.ts';

const unknownSize = 50;
const smallest = 5;

/** The size of a loaded picture, made to fit the page; a square for one that has not come. */
function sizeOf(address: string, document: CDocument | null): { width: number; height: number } {
  const image = loadedPicture(address);
  if (!image) return { width: unknownSize, height: unknownSize };
  const whole = (pixels: number): number => Math.max(1, Math.trunc(pixels * g_dKoef_pix_to_mm));
  const [width, height] = [whole(image.width), whole(image.height)];
  const scale = Math.max(width / Math.max(1, getPageWidth(document)), height / Math.max(1, getPageHeight(document)));
  if (scale <= 1) return { width, height };
  return { width: Math.max(smallest, width / scale), height: Math.max(smallest, height / scale) };
}

/** A picture in a line of text; without both sides given it is as large as it was made. */
export function CreateImageFromBinary(
  address: string,
  givenWidth?: number,
  givenHeight?: number,
  document: CDocument | null = null,
): ParaDrawing {
  const { width, height } =
    givenWidth !== undefined && givenHeight !== undefined
      ? { width: givenWidth, height: givenHeight }
      : sizeOf(address, document);
  const drawing = new ParaDrawing(width, height, null, document?.DrawingDocument ?? null, document);
  const picture = createImage(address, 0, 0, width, height);
  drawing.Set_GraphicObject(picture);
  picture.setParent(drawing);
  return drawing;
}
