import type { SignatureWords } from '#converter/signatures/signPackage.ts';
import { chooseFiles } from '#pravik/common/base/chooseFiles.ts';
import type { CertificateInfo } from '#pravik/common/base/viewerPage.ts';
import { errorText, isCancelled, loadPart } from '../errors.ts';
import { closeNote, showNote } from '../notes.ts';
import { ownMember } from '../session/index.ts';
import { open } from '../state.ts';

/** The one that was opened last. */
let certificate: CertificateInfo | null = null;
export const certificateInUse = (): CertificateInfo | null => certificate;

/** Browsers sign nothing on pages that came without encryption. */
export const canSign = (): boolean => globalThis.crypto?.subtle !== undefined;

const trouble = 'certificate';
/** Tells why something could not be signed with. */
function showTrouble(error: unknown): void {
  if (!isCancelled(error)) showNote(trouble, errorText(error));
}

/** Lets the person choose the file of their certificate, as a press on a button may do it. */
export function chooseCertificate(take: (chosen: CertificateInfo) => void): void {
  chooseFiles('.p12,.pfx,application/x-pkcs12', async ([file]) => {
    closeNote(trouble);
    try {
      const { openOwn } = await loadPart(() => import('./signing.ts'));
      const chosen = await openOwn(file!);
      if (!chosen) return;
      certificate = chosen;
      take(chosen);
    } catch (error) {
      showTrouble(error);
    }
  });
}

/** Signs the document and has it kept; answers whether that was done. */
export async function signDocument(id: string, words: SignatureWords): Promise<boolean> {
  try {
    if (ownMember().member !== undefined) throw new Error('A document that several people work in cannot be signed.');
    const { doc } = open;
    const { signDocument: sign } = await loadPart(() => import('./signing.ts'));
    // Nobody has asked for a signature of another document.
    if (open.doc !== doc) return false;
    await sign(id, words);
    return true;
  } catch (error) {
    showTrouble(error);
    return false;
  }
}
