import type { LogicDocument } from '../../word/document/documentServices.ts';
import { editor } from '../base/globals.ts';
import type { ClrMap } from '../format/colors/ClrMap.ts';
import type { CTheme } from '../format/theme/CTheme.ts';

/** The open text document, as far as its formatting asks for it. */
export interface OpenTextDocument {
  GetTheme(): CTheme | null;
  GetColorMap(): ClrMap | null;
}

/** The document that is open in the editor. What arrives from others belongs to it. */
export const openLogicDocument = (): LogicDocument | null =>
  (editor?.WordControl?.m_oLogicDocument as object | null | undefined as LogicDocument | null | undefined) ?? null;

/** The text document that is open in the editor, or null where there is none. */
export function private_GetWordLogicDocument(): OpenTextDocument | null {
  const document: object | null | undefined = editor?.WordControl?.m_oLogicDocument;
  return document && !editor?.isPresentationEditor && 'GetTheme' in document && 'GetColorMap' in document
    ? (document as OpenTextDocument)
    : null;
}
