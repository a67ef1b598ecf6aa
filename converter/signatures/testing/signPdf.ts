/*
 * Signs a PDF for tests with a detached PKCS #7 message. The file must already hold the value with
 * its reserved room: the byte ranges and the signature are written over zeros of the same length,
 * so nothing in the file moves. Each call makes a new key and certificate.
 */
import forge from 'node-forge';
import { bytesOfLetters } from '#pravik/common/base/codecs/plainBase64.ts';
import { readBytes } from '#pravik/pdf/library/readBytes.ts';

const room = 8000;

/** The value of a signature field that is about to be signed. */
export const signatureToBe = `<< /Type /Sig /Filter /Adobe.PPKLite /SubFilter /adbe.pkcs7.detached /M (D:20260102030405Z) /ByteRange [0 0000000000 0000000000 0000000000] /Contents <${'0'.repeat(room)}> >>`;

/** Signs a file that has such a value, as somebody of a name. */
export function signPdf(file: Uint8Array, signer: string): Uint8Array<ArrayBuffer> {
  const { asn1, md, pki, pkcs7 } = forge;
  const text = readBytes(file);
  // The gap left unsigned is the run of zeros with both angle brackets, 8002 letters. If it starts
  // at 1000, the signed ranges are 0 to 1000 and 9002 to the end of the file.
  const start = text.indexOf(`<${'0'.repeat(room)}>`);
  const end = start + room + 2;
  // Ten digits each, as long as the zeros they replace, so that the places found above stay true.
  const numbers = [start, end, text.length - end].map((number) => String(number).padStart(10, '0'));
  const ranged = text.replace('0000000000 0000000000 0000000000', numbers.join(' '));
  const keys = pki.rsa.generateKeyPair(2048);
  const certificate = pki.createCertificate();
  Object.assign(certificate, { publicKey: keys.publicKey, serialNumber: '05' });
  certificate.validity.notAfter = new Date(Date.now() + 1000 * 3600 * 24);
  certificate.setSubject([{ name: 'commonName', value: signer }]);
  certificate.setIssuer([{ name: 'commonName', value: `Issuer of ${signer}` }]);
  certificate.sign(keys.privateKey, md.sha256.create());
  const message = pkcs7.createSignedData();
  message.content = forge.util.createBuffer(ranged.slice(0, start) + ranged.slice(end));
  message.addCertificate(certificate);
  const { contentType, messageDigest, data, sha256 } = pki.oids as Record<string, string>;
  const authenticatedAttributes = [{ type: contentType!, value: data! }, { type: messageDigest! }];
  message.addSigner({ key: keys.privateKey, certificate, digestAlgorithm: sha256!, authenticatedAttributes });
  message.sign({ detached: true });
  const value = forge.util.bytesToHex(asn1.toDer(message.toAsn1()).getBytes());
  // Zeros fill the rest of the room, so the second range still begins at `end`; the hex digits
  // must not exceed the room.
  return bytesOfLetters(`${ranged.slice(0, start + 1)}${value.padEnd(room, '0')}${ranged.slice(end - 1)}`);
}
