import { type EditorWindow, editorWindow } from './editor-frame.ts';
import { cancelled, errorText } from './errors.ts';
import { inOwnWords } from './ownWords.ts';
import { whileAwaited } from './quiet.ts';
import { log, whileWanted } from './state.ts';

// Short notes below the document, about what the person should know of it. They stay until they are closed.

export interface NoteOptions {
  /** A button, and what it does. */
  action?: string;
  run?(): Promise<void>;
  /** A second button. */
  other?: { readonly action: string; run(): Promise<void> } | undefined;
  /** The note is about a document that is not open any more. */
  outlivesDocument?: boolean;
  /** The person has read the note and closed it. */
  onClose?(): void;
  /** What the button that closes it says, where closing does more. */
  closing?: string;
}

const notes = new Map<string, HTMLElement>();

/** The keys go back to the document. */
function leaveNotes(): void {
  giveKeysTo(editorWindow());
}

/**
 * The editor knows which of its fields waits for keys: the line above a sheet would begin to edit a cell. What is typed into a dialog
 * never goes to the document behind it.
 */
export function giveKeysTo(page: Pick<EditorWindow, 'focus' | 'document' | 'editor'> | null | undefined): void {
  page?.focus();
  if (!page?.document.querySelector('[aria-modal="true"]:not([hidden])')) page?.editor?.kwe_enableKeyEvents?.(true);
}

/** Shift+F6 leads from an editor to what stands around it; in the editor, the other keys are its own. */
export function leaveEditor(event: KeyboardEvent, target: HTMLElement | null): void {
  if (event.key !== 'F6' || !event.shiftKey || !target) return;
  event.preventDefault();
  event.stopPropagation();
  target.focus();
}

const enterNotes = (event: KeyboardEvent): void =>
  leaveEditor(event, document.querySelector<HTMLElement>('#notes button'));

export function closeNote(id: string): void {
  const note = notes.get(id);
  // On a phone that would open the keyboard.
  const isFocused = note?.contains(document.activeElement) && !matchMedia('(pointer: coarse)').matches;
  note?.remove();
  notes.delete(id);
  if (isFocused) leaveNotes();
}

/** Closes what is said about the open document. */
export function closeNotes(): void {
  for (const [id, note] of [...notes]) if (!note.hasAttribute('data-outlives')) closeNote(id);
}

const button = (caption: string, onClick: () => void): HTMLButtonElement => {
  const element = document.createElement('button');
  element.type = 'button';
  element.textContent = inOwnWords(caption);
  element.addEventListener('click', onClick);
  return element;
};

/** A button that can't be pressed again until its work is done. */
function workButton(caption: string, run: () => Promise<void>): HTMLButtonElement {
  const element = button(caption, async () => {
    element.disabled = true;
    try {
      await run();
    } catch (error) {
      log(`${caption}: ${errorText(error)}`);
    }
    element.disabled = false;
  });
  return element;
}

/** Shows a note, in place of an older one of the same name. */
export function showNote(
  id: string,
  text: string,
  { action = '', run, other, onClose, closing = 'Close', outlivesDocument = false }: NoteOptions = {},
): void {
  closeNote(id);
  const note = document.createElement('section');
  note.className = 'note';
  note.setAttribute('role', 'status');
  note.toggleAttribute('data-outlives', outlivesDocument);
  const words = document.createElement('p');
  words.textContent = inOwnWords(text);
  const close = button(closing, () => {
    closeNote(id);
    onClose?.();
  });
  note.append(
    words,
    ...(action && run ? [workButton(action, run)] : []),
    ...(other ? [workButton(other.action, other.run)] : []),
    close,
  );
  note.addEventListener('keydown', ({ key }) => {
    if (key === 'Escape' || key === 'F6') leaveNotes();
  });
  editorWindow()?.addEventListener('keydown', enterNotes, true);
  notes.set(id, note);
  document.getElementById('notes')!.append(note);
}

/** Milliseconds after which a person begins to wonder. */
const patience = 4000;
let waits = 0;

/**
 * Work for which a person waits: when it takes long, a note says what goes on, and its button ends it. So does `outer`,
 * the signal that more than this work hangs on.
 */
export async function waitingFor<T>(
  text: string,
  work: (signal: AbortSignal) => Promise<T>,
  outer?: AbortSignal,
): Promise<T> {
  // A file may be made while a PDF is.
  const id = `waiting ${++waits}`;
  const own = new AbortController();
  const end = (): void => own.abort(outer?.reason);
  outer?.addEventListener('abort', end);
  const timer = setTimeout(
    () => showNote(id, text, { action: 'Cancel', run: async () => own.abort(cancelled()) }),
    patience,
  );
  try {
    // It may not have begun yet: others have their turn before.
    return await whileAwaited(whileWanted(work(own.signal), own.signal));
  } finally {
    clearTimeout(timer);
    closeNote(id);
    outer?.removeEventListener('abort', end);
  }
}
