import { c_oEditorId, type EditorId } from '../../common/xml/XmlWriterContext.ts';
import { kwe_docs_api, type ShownFiles } from '../../word/api/kwe_docs_api.ts';
import { PresentationReader } from '../binary/PresentationReader.ts';
import { PresentationWriter } from '../binary/PresentationWriter.ts';
import { CPresentation } from '../model/CPresentation.ts';

/** The editor of presentations. Its texts take the same commands as those of documents. */
export class kwe_slides_api extends kwe_docs_api {
  override readonly editorId: EditorId = c_oEditorId.Presentation;

  private get presentation(): CPresentation | null {
    return this.logicDocument as CPresentation | null;
  }

  protected override createDocument(): CPresentation {
    return new CPresentation();
  }

  protected override readDocument(document: CPresentation, bytes: Uint8Array): ShownFiles {
    const reader = new PresentationReader(document);
    reader.Read(bytes);
    return { fonts: document.getFontNames(), pictures: Object.keys(reader.ImageMap) };
  }

  override kwe_getEditorBinary(): Uint8Array {
    const { presentation } = this;
    return presentation ? new PresentationWriter(presentation).write() : new Uint8Array();
  }
}
