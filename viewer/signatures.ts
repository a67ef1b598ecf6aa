import type { FileSignature } from './kvt/signatures.ts';
import { closeNote, showNote } from './notes.ts';
import { open } from './state.ts';

/** The signatures of the file as it was opened or saved last. */
export const signaturesOfFile = (): readonly FileSignature[] => open.doc?.signatures ?? [];

const note = 'signatures';

/** Says before anybody changes a signed document what saving does to its signatures. */
export function showSignatures(): void {
  const names = signaturesOfFile().map(({ signer }) => signer);
  if (names.length === 0) return;
  const who = names.some(Boolean) ? ` by ${names.filter(Boolean).join(', ')}` : '';
  showNote(note, `This document was signed${who}. This was not checked. Saving changes removes the signatures.`);
}

/** The file that somebody has now is another one than was signed. */
export function dropSignatures(): void {
  if (open.doc) open.doc.signatures = [];
  closeNote(note);
}
