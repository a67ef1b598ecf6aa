/*
 * Builds a self-signed RSA certificate for tests and packs it with its key into a PKCS #12 file
 * that the password opens.
 */
import forge from 'node-forge';
import { bytesOfLetters } from '#pravik/common/base/codecs/plainBase64.ts';

/** A file with a certificate that its owner has issued himself, and the key. */
export function makeCertificate(name: string, password: string): Uint8Array<ArrayBuffer> {
  const { asn1, pki, pkcs12 } = forge;
  const keys = pki.rsa.generateKeyPair(2048);
  const certificate = pki.createCertificate();
  // The UTF-8 tag keeps letters beyond ASCII, such as the ë of Zoë; the cast is only for the
  // typings.
  const owner = [{ name: 'commonName', value: name, valueTagClass: asn1.Type.UTF8 as unknown as forge.asn1.Class }];
  certificate.publicKey = keys.publicKey;
  certificate.serialNumber = '01';
  // The start lies an hour back, so the certificate is valid as soon as it exists.
  certificate.validity.notBefore = new Date(Date.now() - 1000 * 3600);
  certificate.validity.notAfter = new Date(Date.now() + 1000 * 3600 * 24 * 365);
  certificate.setSubject(owner);
  certificate.setIssuer(owner);
  certificate.sign(keys.privateKey, forge.md.sha256.create());
  const file = pkcs12.toPkcs12Asn1(keys.privateKey, [certificate], password, { algorithm: 'aes256' });
  return bytesOfLetters(asn1.toDer(file).getBytes());
}
