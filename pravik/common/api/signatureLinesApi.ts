import { historydescription_Presentation_AddDrawing } from '../base/codes/historyDescriptions.ts';
import { methodsOf } from '../base/methods.ts';
import { fCreateSignatureShape } from '../shapes/create/createSignatureShape.ts';
import { keepSignaturePicture, signatureSize } from '../shapes/create/signaturePicture.ts';
import { CShape } from '../shapes/objects/CShape.ts';
import type { CSignatureLine, SignatureRequest } from '../shapes/objects/CSignatureLine.ts';
import { c_oEditorId } from '../xml/XmlWriterContext.ts';
import type { EditorApiBase } from './EditorApiBase.ts';

/** Lines on which people are asked to sign, in the editors that have them: `placeSignatureLine` puts a shape into the document. */
export const signatureLinesApi = methodsOf<EditorApiBase>()({
  /** Files of presentations know no such lines. */
  kwe_canAskForSignatures(): boolean {
    return this.editorId !== c_oEditorId.Presentation;
  },

  /** The line that is selected, and nothing else; null without. */
  kwe_getSignatureLine(): CSignatureLine | null {
    const [drawing, ...others] = this.getGraphicController()?.getSelectedArray() ?? [];
    return drawing instanceof CShape && others.length === 0 ? drawing.signatureLine : null;
  },

  /** Asks somebody to sign, where the cursor is. "kwe_onAddSignature" (id) tells when the line is there. */
  async kwe_addSignatureLine(request: SignatureRequest): Promise<void> {
    if (this.isViewMode) return;
    const { width, height } = signatureSize;
    await this.waitingChanges.afterReading(keepSignaturePicture(request), (address) => {
      const make = (isWord: boolean): CShape => fCreateSignatureShape(request, isWord, width, height, address);
      const line = this.placeSignatureLine(make);
      if (line) this.sendEvent('kwe_onAddSignature', line.id);
    });
  },

  /** Asks for the signature of the selected line in other words. */
  async kwe_changeSignatureLine(request: SignatureRequest): Promise<void> {
    const controller = this.getGraphicController();
    const [shape] = controller?.getSelectedArray() ?? [];
    if (this.isViewMode || !(shape instanceof CShape) || !shape.signatureLine) return;
    const { signatureLine: line } = shape;
    await this.waitingChanges.after(keepSignaturePicture(request), (address) => {
      controller!.changeDrawings(historydescription_Presentation_AddDrawing, () =>
        shape.setSignaturePr(request, address),
      );
      this.sendEvent('kwe_onAddSignature', line.id);
    });
  },
});
