/*
 * Builds a rectangle that carries a signature request: its fill shows the picture at the given
 * address, and its outline is invisible. It stands at 0, 0, so a caller that wants it elsewhere
 * has to move it.
 */
import { newGuid } from '../../base/ids/newGuid.ts';
import { CreateBlipFillUniFillFromUrl, CreateNoFillUniFill } from '../../format/fills/createFill.ts';
import { CLn } from '../../format/lines/CLn.ts';
import { CreateGeometry } from '../geometry/presets.ts';
import type { CShape } from '../objects/CShape.ts';
import { CSignatureLine, type SignatureRequest } from '../objects/CSignatureLine.ts';
import { createOutline } from './createShape.ts';

/** In millimetres. */
const usualSize = 50.8;

/** A shape that asks somebody to sign: it shows the picture of a line. */
export function fCreateSignatureShape(
  request: SignatureRequest,
  isWord: boolean,
  width = usualSize,
  height = usualSize,
  address = '',
): CShape {
  const shape = createOutline(CreateGeometry('rect'), '', { x: 0, y: 0, width, height }, isWord);
  const line = new CLn();
  const signature = new CSignatureLine();
  // Without an address the rectangle has no fill, so nothing of it is painted.
  shape.spPr!.setFill(address ? CreateBlipFillUniFillFromUrl(address) : CreateNoFillUniFill());
  line.setFill(CreateNoFillUniFill());
  shape.spPr!.setLn(line);
  // Shapes made from the same request still differ by this id.
  signature.id = newGuid();
  signature.setProperties(request);
  shape.setSignature(signature);
  return shape;
}
