import { editorApi } from '../editor-frame.ts';
import type { FileSignature } from '../kvt/signatures.ts';
import { closeNote, showNote } from '../notes.ts';
import { inOwnWords } from '../ownWords.ts';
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

const pdfTexts = {
  valid: 'This document was signed by {}, and has not changed since. Nobody here knows who issued the certificate.',
  unknown: 'This document was signed by {}. This was not checked.',
  added:
    'This document was signed by {}. What was signed is in it as it was, but more was added since, or put in its place.',
};
/** What saving does to the signatures of a PDF file. */
const savingTexts = {
  ends: 'Saving changes ends the signatures.',
  fill: 'What you fill in is saved behind that: the signatures go on to hold. Other changes end them.',
  adds: 'What you add is saved behind that: the signatures go on to hold, until something of it is taken away or blacked out.',
};

function pdfText(signatures: readonly FileSignature[], state: keyof typeof pdfTexts, names: string): string {
  const isAdded = signatures.some(({ isAddedTo }) => isAddedTo);
  const allowed = Math.min(...signatures.map((one) => one.allowed || 3));
  const saving = !open.doc?.keepsSigned || allowed === 1 ? 'ends' : allowed === 2 ? 'fill' : 'adds';
  const told = pdfTexts[isAdded ? 'added' : state].replace('{}', () => names || 'somebody');
  return `${inOwnWords(told)} ${inOwnWords(savingTexts[saving])}`;
}

/** Says before anybody changes a signed document whether it is what was signed, and what saving does to its signatures. */
export function showSignatures(): void {
  const signatures = signaturesOfFile();
  if (signatures.length === 0) return;
  const names = signatures.map(({ signer }) => signer).filter(Boolean);
  const state = (['invalid', 'unknown', 'valid'] as const).find((one) => signatures.some((it) => it.state === one))!;
  if (open.doc?.makeFile && state !== 'invalid') {
    showNote(note, pdfText(signatures, state, names.join(', ')));
    return;
  }
  showNote(
    note,
    stateTexts[state].replace('{}', () => (names.length > 0 ? ` by ${names.join(', ')}` : '')),
  );
}

/** The file that somebody has now is another one than was signed. Of a PDF file, what was signed may still be in it. */
export function dropSignatures(left: readonly FileSignature[] = []): void {
  const had = signaturesOfFile();
  const hasEnded = left.some(({ state }) => state === 'invalid') && had.every(({ state }) => state !== 'invalid');
  if (open.doc) open.doc.signatures = left;
  closeNote(note);
  if (hasEnded) showSignatures();
  // Names on the lines of the document go, too.
  if (had.length > 0) editorApi()?.kwe_updateSignatures?.();
}
