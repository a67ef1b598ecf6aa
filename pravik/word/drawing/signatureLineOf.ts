/*
 * Finds the signature line of a drawing. A signed shape answers with its own, and otherwise the
 * drawing's original source is read node by node up to the first matching element, whose
 * attributes fill a new `CSignatureLine`.
 */
import { CSignatureLine } from '../../common/shapes/objects/CSignatureLine.ts';
import { StaxParser } from '../../common/xml/StaxParser.ts';
import type { ParaDrawing } from './ParaDrawing.ts';

const element = 'signatureline';

/** The request for a signature that a drawing makes, also as older programs wrote it. */
export function signatureLineOf(drawing: ParaDrawing): CSignatureLine | null {
  const shape = drawing.signedShape();
  if (shape) return shape.signatureLine;
  const source = drawing.Original?.source;
  if (!source?.includes(element)) return null;
  const reader = new StaxParser(source);
  while (reader.ReadNextNode()) {
    if (reader.GetNameNoNS() !== element) continue;
    const said = Object.entries(reader.ReadAttributes());
    // Prefixes are cut off, so `o:suggestedsigner` also answers to `suggestedsigner`. An absent
    // attribute gives undefined.
    const read = (name: string): string | undefined => said.find(([key]) => key.split(':').at(-1) === name)?.[1];
    return Object.assign(new CSignatureLine(), {
      id: read('id'),
      signer: read('suggestedsigner'),
      signer2: read('suggestedsigner2'),
      email: read('suggestedsigneremail'),
      instructions: read('signinginstructions'),
    });
  }
  return null;
}
