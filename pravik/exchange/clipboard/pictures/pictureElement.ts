import type { DrawnPicture } from '../../../common/interaction/commands/pictureCommands.ts';
import { pictureFineness } from '../../../common/shapes/objects/ShapeToImageConverter.ts';
import { CopyElement } from '../CopyElement.ts';

/** A picture as large as the drawing: its own pixels are finer. */
export function pictureElement(
  { src, width, height }: DrawnPicture,
  attributes: Record<string, string | undefined> = {},
): CopyElement {
  const [across, down] = [width, height].map((pixels) => String(Math.round(pixels / pictureFineness)));
  return new CopyElement('img', { width: across, height: down, src, ...attributes });
}
