import { whenScriptEnds } from '../../common/builder/run.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { DocumentState } from '../document/documentState.ts';

// Many commands are for what is selected, so scripts select a lot. The person's own cursor and selection come back once,
// when the script has ended or wants to know of them.

const kept = new WeakMap<CDocument, DocumentState>();

export function giveSelectionBack(document: CDocument): void {
  const state = kept.get(document);
  if (!state) return;
  kept.delete(document);
  document.LoadDocumentState(state);
}

/** Before a command selects something for itself. */
export function borrowSelection(document: CDocument): void {
  if (kept.has(document)) return;
  kept.set(document, document.SaveDocumentState(false));
  whenScriptEnds(() => giveSelectionBack(document));
}

/** The script selects something for the person: that stays. */
export function forgetSelection(document: CDocument): void {
  const state = kept.get(document);
  if (!state) return;
  kept.delete(document);
  document.DropDocumentState(state);
}
