/*
 * Lists the signature lines among all drawings of a document and goes to one by its id. Both draw
 * on one generator, which pairs a line with its drawing and yields nothing outside a document
 * editor.
 */
import { methodsOf } from '../../common/base/methods.ts';
import type { CSignatureLine } from '../../common/shapes/objects/CSignatureLine.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import { signatureLineOf } from '../drawing/signatureLineOf.ts';
import type { kwe_docs_api } from './kwe_docs_api.ts';

function* signatureLines(api: kwe_docs_api): Generator<[line: CSignatureLine, drawing: ParaDrawing]> {
  const { logicDocument: document } = api;
  if (!document?.IsDocumentEditor()) return;
  for (const drawing of document.GetAllDrawingObjects()) {
    const line = signatureLineOf(drawing);
    if (line) yield [line, drawing];
  }
}

/** The lines of a document on which people are asked to sign. */
export const signatureApi = methodsOf<kwe_docs_api>()({
  kwe_getRequestSignatures(): CSignatureLine[] {
    // Signed or not, every line found is returned.
    return [...signatureLines(this)].map(([line]) => line);
  },

  kwe_gotoSignature(guid: string): void {
    // Only the first match is selected and shown; with an unknown id nothing happens.
    for (const [{ id }, drawing] of signatureLines(this)) {
      if (id !== guid) continue;
      drawing.SelectAsDrawing();
      this.kwe_showSelection();
      return;
    }
  },
});
