import { readCertificate } from '#converter/signatures/certificate.ts';
import { openCertificate } from '#converter/signatures/openCertificate.ts';
import { type SignatureWords, type Signer, signPackage } from '#converter/signatures/signPackage.ts';
import type { CertificateInfo } from '#pravik/common/base/viewerPage.ts';
import { ownBytes } from '../bytes.ts';
import { fileTurn } from '../converter.ts';
import { readSignatures } from '../kvt/signatures.ts';
import { askPassword } from '../passwords/passwordDialog.ts';
import { saveSigned } from '../saving.ts';
import { log, type OpenDocument, open } from '../state.ts';
import { fileKey, onFileKept } from '../unsavedWork.ts';
import { showSignatures } from './signatures.ts';

/** The certificates that the person has opened since the page came. Their keys never leave it. */
const opened = new Map<string, Signer>();

/** Opens a file with a certificate by the password that the person gives; null when they don't. */
export async function openOwn(file: File): Promise<CertificateInfo | null> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  // Some have no password.
  let signer = await openCertificate(bytes, '').catch(() => null);
  if (!signer)
    await askPassword({
      title: file.name,
      text: 'Your certificate opens with its password. It stays in this page until that is closed.',
      action: 'Open',
      signal: open.work.signal,
      check: async (password) => {
        signer = await openCertificate(bytes, password);
        return signer ? null : 'The password is wrong.';
      },
    });
  if (!signer) return null;
  const { subject, from, to } = readCertificate(signer.certificate);
  if (!(Date.now() >= from.getTime() && Date.now() <= to.getTime()))
    throw new Error('This certificate does not hold today.');
  const id = String(opened.size + 1);
  opened.set(id, signer);
  const day = (date: Date): string => date.toLocaleDateString(undefined, { dateStyle: 'medium' });
  return { id, name: subject, date: `${day(from)} - ${day(to)}` };
}

/** Signs a file as somebody gets it: one with a password is signed within. */
async function sign(
  { password, savedAs }: OpenDocument,
  bytes: Uint8Array<ArrayBuffer>,
  signer: Signer,
  words: SignatureWords,
): Promise<{ signed: Uint8Array<ArrayBuffer>; file: Uint8Array<ArrayBuffer> }> {
  if (password === undefined) {
    const signed = ownBytes(await signPackage(bytes, signer, words));
    return { signed, file: signed };
  }
  const { bytes: plain } = await fileTurn((converter) => converter.decrypt(bytes, password));
  const signed = ownBytes(await signPackage(plain!, signer, words));
  const request = { name: `input.${savedAs}`, data: signed, to: `output.${savedAs}`, password };
  const { output } = await fileTurn((converter) => converter.convert(request));
  if (!output) throw new Error('the signed file could not be encrypted');
  return { signed, file: output };
}

/** Signs the document as it is now, and gives that file to whoever keeps it. */
export async function signDocument(certificate: string, words: SignatureWords): Promise<void> {
  const { doc } = open;
  const signer = opened.get(certificate);
  if (!doc || !signer) throw new Error('no certificate is open');
  let made: (Pick<OpenDocument, 'content' | 'signatures' | 'signedFile'> & { key: string }) | undefined;
  await saveSigned(async (bytes) => {
    const { signed, file } = await sign(doc, bytes, signer, words);
    const content = new Blob([signed]);
    const signedFile = file === signed ? content : new Blob([file]);
    made = { content, signedFile, key: fileKey(file), signatures: await readSignatures(signed, log) };
    return file;
  });
  if (!made) return;
  // Until somebody changes it, the document is that file.
  const { key, ...now } = made;
  Object.assign(doc, now, { ext: doc.savedAs, text: undefined, isOutdated: false });
  onFileKept(doc, key);
  showSignatures();
}
