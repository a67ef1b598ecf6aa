import { editorApi } from '../editor-frame.ts';
import type { FileSignature } from '../kvt/signatures.ts';
import { closeNote, showNote } from '../notes.ts';
import { open } from '../state.ts';

/** The signatures of the file as it was opened or saved last. */
export const signaturesOfFile = (): readonly FileSignature[] => open.doc?.signatures ?? [];

const note = 'signatures';

const stateTexts = {
  valid:
    'This document was signed{}, and has not changed since. Nobody here knows who issued the certificate. Saving changes removes the signatures.',
  invalid:
    'This document was signed{}, but that does not hold: it has changed since, or the certificate did not hold then.',
  unknown: 'This document was signed{}. This was not checked. Saving changes removes the signatures.',
};

/** Says before anybody changes a signed document whether it is what was signed, and what saving does to its signatures. */
export function showSignatures(): void {
  const signatures = signaturesOfFile();
  if (signatures.length === 0) return;
  const names = signatures.map(({ signer }) => signer).filter(Boolean);
  const state = (['invalid', 'unknown', 'valid'] as const).find((one) => signatures.some((it) => it.state === one))!;
  showNote(
    note,
    stateTexts[state].replace('{}', () => (names.length > 0 ? ` by ${names.join(', ')}` : '')),
  );
}

/** The file that somebody has now is another one than was signed. */
export function dropSignatures(): void {
  const hadSome = signaturesOfFile().length > 0;
  if (open.doc) open.doc.signatures = [];
  closeNote(note);
  // Names on the lines of the document go, too.
  if (hadSome) editorApi()?.kwe_updateSignatures?.();
}
