/*
 * Finds the signature lines of a document, goes to one by its id, and puts in new ones. Finding
 * and going share one generator, which pairs each line with the drawing that holds it and yields
 * nothing outside a document editor. Placing runs as a single edit: the shape is made, wrapped in
 * a drawing, and offered to the current target.
 */
import { historydescription_Presentation_AddDrawing } from '../../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CShape } from '../../../common/shapes/objects/CShape.ts';
import type { CSignatureLine } from '../../../common/shapes/objects/CSignatureLine.ts';
import { ParaDrawing } from '../../drawing/ParaDrawing.ts';
import { signatureLineOf } from '../../drawing/signatureLineOf.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

function* signatureLines(api: kwe_docs_api): Generator<[line: CSignatureLine, drawing: ParaDrawing]> {
  const { logicDocument: document } = api;
  if (!document?.IsDocumentEditor()) return;
  for (const drawing of document.getKnownDrawings()) {
    const line = signatureLineOf(drawing);
    if (line) yield [line, drawing];
  }
}

/** The lines of a document on which people sign. */
export const signatureApi = methodsOf<kwe_docs_api>()({
  /** Those on which nobody has signed. */
  kwe_getRequestSignatures(): CSignatureLine[] {
    return [...signatureLines(this)].flatMap(([line]) => (this.isLineSigned(line.id) ? [] : [line]));
  },

  kwe_gotoSignature(guid: string): void {
    // The first line with this id ends the search; an unknown id leaves the selection as it was.
    for (const [{ id }, drawing] of signatureLines(this)) {
      if (id !== guid) continue;
      drawing.SelectAsDrawing();
      this.kwe_showSelection();
      return;
    }
  },

  placeSignatureLine(make: (isWord: boolean) => CShape): CSignatureLine | null {
    const { logicDocument: document } = this;
    let line: CSignatureLine | null = null;
    if (document?.IsDocumentEditor())
      document.edit(historydescription_Presentation_AddDrawing, () => {
        const shape = make(true);
        // The drawing takes its size from the shape's own transform, so the shape that is made
        // must already have one with both extents set.
        const { extX, extY } = shape.spPr!.xfrm!;
        const drawing = new ParaDrawing(extX!, extY!, null, document.DrawingDocument, document);
        shape.setParent(drawing);
        drawing.Set_GraphicObject(shape);
        document.onTarget('AddSignatureLine', drawing);
        // The target may not take the drawing. The line is given back only if the drawing ended up
        // in the document; otherwise the caller gets null.
        line = drawing.IsUseInDocument() ? shape.signatureLine : null;
      });
    return line;
  },
});
