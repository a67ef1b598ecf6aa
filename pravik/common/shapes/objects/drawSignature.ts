import { editor } from '../../base/globals.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { nameRoom } from '../create/CSignatureDrawer.ts';
import type { CShape } from './CShape.ts';

/** Where the name stands within the picture of a line, in parts of that: beside the cross, above the line. */
const place = { left: 0.16, bottom: 0.52, width: 0.8 };
/** The day stands smaller above the end of the name. */
const dayScale = 0.4;

/** Draws over a line for a signature what somebody has written there. */
export function drawSignature(graphics: CGraphicsBase, { signatureLine: line, transform, extX, extY }: CShape): void {
  const name = line?.id && editor?.pictureOfSignature?.(line.id);
  if (!name) return;
  const width = Math.min(place.width * extX, (place.bottom * extY * nameRoom.width) / nameRoom.height);
  const height = (width * nameRoom.height) / nameRoom.width;
  graphics.SaveGrState();
  graphics.SetIntegerGrid(false);
  graphics.transform3(transform);
  graphics.drawImage2(name, place.left * extX, place.bottom * extY - height, width, height);
  const day = line.showDate === false ? null : editor?.pictureOfSignature?.(line.id!, true);
  const left = place.left * extX + width * (1 - dayScale);
  if (day) graphics.drawImage2(day, left, 0, width * dayScale, height * dayScale);
  graphics.RestoreGrState();
}
