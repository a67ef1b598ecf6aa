import { editor, g_oTableId } from '../../common/base/globals.ts';
import { text } from '../../common/builder/arguments.ts';
import { addWrapperMethods, methodFor, Wrapper } from '../../common/builder/wrapper.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';

/** The document of the running editor. */
export const private_GetLogicDocument = (): CDocument =>
  (editor as unknown as { logicDocument: CDocument }).logicDocument;

/** Something that scripts can only pass over. */
export class ApiUnsupported extends Wrapper {}
addWrapperMethods('ApiUnsupported', ApiUnsupported, 'unsupported', {});

/** The text of a header, a cell, a shape or a note. */
export class ApiDocumentContent extends Wrapper {
  constructor(readonly Document: CDocumentContentBase) {
    super();
  }
}

/** The open document. */
export class ApiDocument extends ApiDocumentContent {
  declare readonly Document: CDocument;
}

export class ApiParagraph extends Wrapper {
  constructor(readonly Paragraph: Paragraph) {
    super();
  }
}

export class ApiRun extends Wrapper {
  constructor(readonly Run: ParaRun) {
    super();
  }
}

/** The wrapper of a block. */
export function private_GetSupportedDocContentElement(element: CDocumentContentElementBase): Wrapper {
  return element.IsParagraph() ? new ApiParagraph(element as Paragraph) : new ApiUnsupported();
}

/** What scripts begin with. */
export class Api extends Wrapper {}
const api = methodFor<Api>();
addWrapperMethods('Api', Api, 'api', {
  GetDocument: api([], () => new ApiDocument(private_GetLogicDocument())),
  CreateParagraph: api([], () => new ApiParagraph(private_GetLogicDocument().createParagraph())),
  CreateRun: api([], () => new ApiRun(private_GetLogicDocument().createParagraph().createRun())),
  GetByInternalId: api([text()], (_api, id) => {
    const found = g_oTableId.Get_ById<CDocumentContentElementBase & CDocument>(id);
    if (!found) return null;
    if (found === private_GetLogicDocument()) return new ApiDocument(found);
    return found.IsParagraph?.() ? private_GetSupportedDocContentElement(found) : null;
  }),
});
