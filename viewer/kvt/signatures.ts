import { childOf, elementsIn, readSigned, textIn } from '#converter/signatures/canonicalXml.ts';
import { readCertificate } from '#converter/signatures/certificate.ts';
import { checkSignature, ownElements, type SignatureState } from '#converter/signatures/checkSignature.ts';
import { fromBase64 } from '#pravik/common/base/codecs/plainBase64.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { localName } from '#pravik/common/xml/localName.ts';
import { errorText } from '../errors.ts';

/** A digital signature of a file. */
export interface FileSignature {
  /** Whose certificate it is, as that says. Who issued it, nobody here checks. */
  signer: string;
  /** When it was made, as the file says. */
  time: string;
  /** The line in the document on which it stands, if it was asked for. */
  line: string;
  /** The name that stands there, and a picture of it as base64. */
  text: string;
  image: string;
  /** Why somebody signed. */
  purpose?: string;
  /** Whether the file is still what was signed. */
  state: SignatureState;
  /** What was signed of a PDF file is there, and more behind it. */
  isAddedTo?: boolean;
  /** What the signer of a PDF file lets others do: 1 nothing, 2 fill in. */
  allowed?: number;
}

async function readSignature(archive: ZipArchive, name: string, log: (line: string) => void): Promise<FileSignature> {
  const signature: FileSignature = { signer: '', time: '', line: '', text: '', image: '', state: 'invalid' };
  try {
    const root = readSigned(new TextDecoder().decode(archive.getFile(name)!));
    const told = new Map(
      ownElements(root).flatMap(([, own]) => Array.from(elementsIn(own), (one) => [localName(one.name), one] as const)),
    );
    const textOf = (element: string): string => textIn(told.get(element)).trim();
    signature.time = textIn(childOf(told.get('SignatureTime'), 'Value')).trim();
    signature.line = textOf('SetupID');
    signature.text = textOf('SignatureText');
    signature.image = textOf('SignatureImage');
    signature.purpose = textOf('SignatureComments');
    const key = textIn(childOf(root, 'KeyInfo', 'X509Data', 'X509Certificate')).replace(/\s/g, '');
    const certificate = readCertificate(fromBase64(key) ?? new Uint8Array());
    signature.signer = certificate.subject;
    signature.state = await checkSignature(archive, root, certificate, new Date(signature.time));
  } catch (error) {
    // It is there, whoever made it.
    log(`a signature is not valid: ${errorText(error)}`);
  }
  return signature;
}

export async function readSignatures(file: Uint8Array, log: (line: string) => void): Promise<FileSignature[]> {
  const archive = ZipArchive.open(file);
  const names = archive?.files.filter((name) => /^_xmlsignatures\/[^/]*\.xml$/i.test(name)) ?? [];
  return Promise.all(names.map((name) => readSignature(archive!, name, log)));
}
