/*
 * Hands out two things that the document object already holds, its glossary document and the
 * manager inside its bound data, and neither creates nor changes them.
 */
import { methodsOf } from '../../common/base/methods.ts';
import type { CustomXmlManager } from '../../common/customxml/CustomXmlManager.ts';
import type { CGlossaryDocument } from '../glossary/CGlossaryDocument.ts';
import type { CDocument } from './CDocument.ts';

/** What a document carries beside its text. */
export const documentData = methodsOf<CDocument>()({
  GetGlossaryDocument(): CGlossaryDocument {
    return this.GlossaryDocument;
  },
  getCustomXmlManager(): CustomXmlManager {
    return this.boundData.manager;
  },
});
