import { CIdCounter } from './ids/CIdCounter.ts';
import { CTableId } from './ids/CTableId.ts';
import { type ChangeHistory, type CoEditing, type EditorApi, noHistory } from './services.ts';

// What an editor has one of. No other module keeps state of the open document at its top level.

/** The undo and redo history of the open document. */
export let History: ChangeHistory = noHistory;
export function setHistory(history: ChangeHistory | null): void {
  History = history ?? noHistory;
}

/** Every model object by its id. */
export let g_oTableId = new CTableId();
export let g_oIdCounter = new CIdCounter();
/** Starts anew for another document. */
export function resetIds(): void {
  g_oTableId = new CTableId();
  g_oIdCounter = new CIdCounter();
}

/** The co-editing manager, or null where nobody else edits the document. */
export let CollaborativeEditing: CoEditing | null = null;
export function setCollaborativeEditing(coEditing: CoEditing | null): void {
  CollaborativeEditing = coEditing;
}

/** The editor API object, or null before an editor started. */
export let editor: EditorApi | null = null;
export function setEditor(api: EditorApi | null): void {
  editor = api;
}
