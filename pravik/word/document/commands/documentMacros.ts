/*
 * Keeps the macros text of a document in its history: the setter wraps a single change in an
 * action, and running that change is what writes the text to the document. The old text travels
 * with the new one so that the change can be reversed.
 */
import { historydescription_Document_SetMacros } from '../../../common/base/codes/historyDescriptions.ts';
import { historyitem_Document_Macros } from '../../../common/base/codes/historyItems.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { text } from '../../../common/base/records/kinds.ts';
import { AddAndExecuteChange } from '../../../common/history/AddAndExecuteChange.ts';
import { propertyChange } from '../../../common/history/changes/CChangesBaseProperty.ts';
import type { CDocument } from '../CDocument.ts';

const CChangesDocumentMacros = propertyChange(
  historyitem_Document_Macros,
  text,
  (document: CDocument, macros) => {
    // A missing value becomes an empty string.
    document.macros = macros ?? '';
  },
  { noLayout: true },
);

/** The scripts that a document carries along. */
export const documentMacros = methodsOf<CDocument>()({
  /** False where that is refused. */
  SetMacros(macros: string): boolean {
    // Unchanged text counts as success even where editing is refused, and leaves no history entry.
    if (macros === this.macros) return true;
    if (!this.CanEdit()) {
      this.tellProtected();
      return false;
    }
    this.runAction(historydescription_Document_SetMacros, () => {
      AddAndExecuteChange(new CChangesDocumentMacros(this, this.macros, macros));
      this.UpdateUndoRedo();
    });
    return true;
  },
});
