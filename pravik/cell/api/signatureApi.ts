/*
 * Finds the signature lines among the drawings of the shown sheet, to list the unsigned ones or
 * select one by its id, and places new ones. Each lookup walks the drawings anew.
 */
import { methodsOf } from '../../common/base/methods.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import type { CSignatureLine } from '../../common/shapes/objects/CSignatureLine.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/**
 * Yields nothing without a sheet. The filter here is what lets the callers use `signatureLine!`.
 */
function* signedShapes({ view }: kwe_spreadsheet_api): Generator<CShape> {
  for (const { graphicObject } of view.sheet?.Drawings ?? [])
    if (graphicObject instanceof CShape && graphicObject.signatureLine) yield graphicObject;
}

/** The lines of the sheet that is shown on which people sign. */
export const signatureApi = methodsOf<kwe_spreadsheet_api>()({
  /** Those on which nobody has signed. */
  kwe_getRequestSignatures(): CSignatureLine[] {
    const lines = Array.from(signedShapes(this), ({ signatureLine }) => signatureLine!);
    return lines.filter(({ id }) => !this.isLineSigned(id));
  },
  kwe_gotoSignature(guid: string): void {
    const shape = [...signedShapes(this)].find(({ signatureLine }) => signatureLine!.id === guid);
    if (!shape) return;
    const { objectRender } = this.view;
    // Text editing ends before the selection moves to the shape.
    objectRender.texts.stopText();
    objectRender.controller.selectAlone(shape, 0);
    objectRender.sendGraphicObjectProps();
    this.kwe_showSelection();
  },
  placeSignatureLine(make: (isWord: boolean) => CShape): CSignatureLine | null {
    // Null also tells the caller that nothing was placed, as on chart sheets.
    if (!this.canEdit() || this.view.sheet?.isChart) return null;
    return this.view.objectRender.texts.addSignatureLine(make);
  },
});
