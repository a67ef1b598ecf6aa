/*
 * Builds small encrypted documents in memory and checks that decryptOpenDocument opens them with
 * the right password, refuses a wrong one and gets past a damaged part. today and newest each
 * derive a key, encrypt, and give pack the bytes with a manifest fragment that must state the same
 * parameters, because decryption reads them from there. AES and PBKDF2 come from node:crypto here,
 * so those steps are checked against a second implementation. Blowfish has known answers of its
 * own.
 */
import { createCipheriv, createHash, pbkdf2Sync } from 'node:crypto';
import { deflateRawSync } from 'node:zlib';
import { argon2id } from '@noble/hashes/argon2.js';
import { expect, test } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { odtToPackage } from '../odf/index.ts';
import { makeOdf, odfPart } from '../odf/testing/makeOdf.ts';
import { EncryptedFileError } from '../package/SourcePackage.ts';
import { Blowfish } from './Blowfish.ts';
import { decryptOpenDocument } from './openDocument.ts';

/**
 * The ü takes two bytes in UTF-8, so the key comes out right only if both sides encode the
 * password that way.
 */
const password = 'grün';
const content = odfPart('<office:body><office:text><text:p>Secret text</text:p></office:text></office:body>');
const salt = Buffer.alloc(16, 7);
const plain = Buffer.from(content);
const packed = deflateRawSync(plain);
const sum = (name: string, bytes: Buffer): Buffer => createHash(name).update(bytes).digest();
const space = 'urn:oasis:names:tc:opendocument:xmlns:manifest:1.0';

/** @param damaged the name of a part that stands before the others, and is lost */
function pack(name: string, bytes: Uint8Array, size: number, data: string, damaged?: string): Uint8Array {
  const archive = new ZipArchive();
  archive.addPlain('mimetype', new TextEncoder().encode('application/vnd.oasis.opendocument.text'));
  // Two whole AES blocks of zeros get through the decryption but cannot match the checksum, so the
  // part counts as lost even with the right key.
  if (damaged) archive.addPlain(damaged, new Uint8Array(32));
  archive.addPlain(name, bytes);
  const entries = [...(damaged ? [damaged] : []), name].map(
    (own) =>
      `<manifest:file-entry manifest:full-path="${own}" manifest:media-type="text/xml" manifest:size="${size}"><manifest:encryption-data ${data}</manifest:encryption-data></manifest:file-entry>`,
  );
  const manifest = `<manifest:manifest xmlns:manifest="${space}">${entries.join('')}</manifest:manifest>`;
  archive.addFile('META-INF/manifest.xml', new TextEncoder().encode(manifest));
  return archive.save();
}
const about = (algorithm: string, start: Buffer, derivation: string, hash: string): string =>
  `<manifest:algorithm manifest:algorithm-name="${algorithm}" manifest:initialisation-vector="${start.toString('base64')}"/><manifest:key-derivation ${derivation} manifest:salt="${salt.toString('base64')}"/><manifest:start-key-generation manifest:start-key-generation-name="${hash}"/>`;

function today(damaged?: string): Uint8Array {
  const start = Buffer.alloc(16, 3);
  const key = pbkdf2Sync(sum('sha256', Buffer.from(password)), salt, 1000, 32, 'sha1');
  const cipher = createCipheriv('aes-256-cbc', key, start);
  const derivation = 'manifest:key-derivation-name="PBKDF2" manifest:key-size="32" manifest:iteration-count="1000"';
  // Taken over the deflated bytes before encryption, since decryption compares it before
  // unpacking; a shorter part is hashed whole.
  const checksum = sum('sha256', packed.subarray(0, 1024)).toString('base64');
  return pack(
    'content.xml',
    Buffer.concat([cipher.update(packed), cipher.final()]),
    plain.length,
    `manifest:checksum-type="${space}#sha256-1k" manifest:checksum="${checksum}">${about('http://www.w3.org/2001/04/xmlenc#aes256-cbc', start, derivation, 'http://www.w3.org/2000/09/xmldsig#sha256')}`,
    damaged,
  );
}

function newest(): Uint8Array {
  const start = Buffer.alloc(12, 3);
  const costs = { t: 1, m: 64, p: 1, dkLen: 32 };
  const key = argon2id(sum('sha256', Buffer.from(password)), salt, costs);
  const cipher = createCipheriv('aes-256-gcm', key, start);
  const inner = Buffer.from(makeOdf({ 'content.xml': content }));
  // The tag exists only after final() and has to come last, where GCM decryption looks for it.
  const text = Buffer.concat([cipher.update(deflateRawSync(inner)), cipher.final(), cipher.getAuthTag()]);
  const derivation =
    'manifest:key-derivation-name="urn:x:argon2id" manifest:key-size="32" manifest:argon2-iterations="1" manifest:argon2-memory="64" manifest:argon2-lanes="1"';
  const algorithm = 'http://www.w3.org/2009/xmlenc11#aes256-gcm';
  // pack leaves the encryption-data tag open, so the fragment must close it. No checksum is given,
  // as the GCM tag already shows a wrong key.
  return pack('encrypted-package', text, inner.length, `>${about(algorithm, start, derivation, 'x#sha256')}`);
}

test.each([
  ['0000000000000000', '0000000000000000', '4ef997456198dd78'],
  ['0123456789abcdef', '1111111111111111', '61f9c3802281b096'],
])('the cipher of older programs makes of %s and %s what its author says', (key, start, expected) => {
  // What is nothing shows the cipher itself.
  const shown = new Blowfish(Buffer.from(key, 'hex')).decrypt(new Uint8Array(8), Buffer.from(start, 'hex'));
  // Zeros combined with the encrypted start leave it unchanged, so the result is the start block
  // enciphered under the key.
  expect(Buffer.from(shown).toString('hex')).toBe(expected);
});

test.each([
  ['of today', today()],
  ['of the newest kind', newest()],
])('an open document %s opens with its password alone', async (_kind, file) => {
  expect(() => odtToPackage(file, () => {})).toThrow(EncryptedFileError);
  // Only one part is encrypted, fewer than the three failures that end the loop early, so this
  // answer comes after it.
  expect(await decryptOpenDocument(file, 'blue')).toEqual({ result: 'wrongPassword' });
  const opened = await decryptOpenDocument(file, password);
  if (opened.result !== 'open') throw new Error('the password is right');
  // Reading the result with the function that threw above shows that it no longer counts as
  // encrypted.
  const read = ZipArchive.open(odtToPackage(opened.bytes, () => {}))!.getFile('word/document.xml')!;
  expect(new TextDecoder().decode(read)).toContain('Secret text');
});

test('a damaged part does not keep the others closed', async () => {
  expect(await decryptOpenDocument(today('settings.xml'), 'blue')).toEqual({ result: 'wrongPassword' });
  // The damaged part fails first, then content.xml opens and proves the password; the lost part is
  // left out and only clears isIntact.
  expect(await decryptOpenDocument(today('settings.xml'), password)).toMatchObject({ result: 'open', isIntact: false });
});
