/*
 * Checks encryption and decryption through the two public functions. Fixed parameters and a fixed
 * package guard the reading of existing files, and variants of them with one thing changed show
 * which error or result follows. A hand-built header covers the older standard way, and a round
 * trip with a large file covers writing, encryption and the container together.
 */
import { expect, test } from 'vitest';
import { CompoundFile } from '../compound/CompoundFile.ts';
import { writeCompoundFile } from '../compound/writeCompoundFile.ts';
import { DamagedFileError } from '../package/SourcePackage.ts';
import { decryptFile, encryptFile, UnknownEncryptionError } from './index.ts';

const bytesOf = (text: string): Uint8Array => new TextEncoder().encode(text);
const fromBase64 = (text: string): Uint8Array => Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0));
/**
 * Brings each outcome into one string, so that a table of cases can compare them: the text, the
 * text with a mark if it is not intact, or the name of the result.
 */
const textOf = (file: Uint8Array, password: string): string => {
  const decrypted = decryptFile(file, password);
  if (decrypted.result !== 'open') return decrypted.result;
  return `${new TextDecoder().decode(decrypted.bytes)}${decrypted.isIntact ? '' : ' (changed)'}`;
};

const cipher =
  'saltSize="16" blockSize="16" keyBits="256" hashSize="64" cipherAlgorithm="AES" cipherChaining="ChainingModeCBC" hashAlgorithm="SHA512"';
/** A file as it was written once: whatever changes here, such files must open. */
const agileInfo = `<encryption xmlns="http://schemas.microsoft.com/office/2006/encryption" xmlns:p="http://schemas.microsoft.com/office/2006/keyEncryptor/password">
<keyData ${cipher} saltValue="3DPVLuQSy2CjmRHy7FnaqQ=="/>
<dataIntegrity encryptedHmacKey="TMB/plrnJBsFk6iRsTamipP7vlplhWCIlvLFTULtmcnWmv3x4UPH7MLJ2VwBtovjEd92qLYbt5aAomepvNHKSW==" encryptedHmacValue="W0JxfMshjG84Tj8Lw+dgLE/1iSx4RXh5C2jIsd0ysUIZsEpgupzMKc6ewl0HP7sxDi1oJSaDac0+JU31lwqMfW=="/>
<keyEncryptors><keyEncryptor uri="http://schemas.microsoft.com/office/2006/keyEncryptor/password"><p:encryptedKey spinCount="100000" ${cipher}
 saltValue="zsKJD/ziQ1ZX7O7zegAmdg==" encryptedVerifierHashInput="WizoD+5K8WdIPv8hAQHxQg=="
 encryptedVerifierHashValue="Jnf72ZCpNaZ664cxmz0ETYx8HD3Aer6eXhgwCgl+svoAZrTDsJcfJ3wofA+D02KgOmUHVqiAEN5UxrHB0jke6w=="
 encryptedKeyValue="fYtLBK4IfGMaMXPx0hB5nQNr46moHgPO0K5/mqQXvEw="/></keyEncryptor></keyEncryptors></encryption>`;
const agilePackage = fromBase64('FAAAAAAAAAANUSiQRSMXhW7z9SsyjugCnGw29Siya1QB5KkEWmSdxw==');
/**
 * Builds a container from parts that a case may replace one at a time. The leading 4 and 4 send
 * decryptFile to the agile way.
 */
const agile = (info = agileInfo, encrypted = agilePackage): Uint8Array =>
  writeCompoundFile({
    EncryptionInfo: Uint8Array.from([4, 0, 4, 0, 0x40, 0, 0, 0, ...bytesOf(info)]),
    EncryptedPackage: encrypted,
  });
/**
 * A copy, since the original is also used by other cases. Byte 12 lies behind the eight bytes of
 * the size, in the first encrypted block, so the password still fits and only the keyed hash
 * notices the change.
 */
const changed = agilePackage.slice();
changed[12]! ^= 1;

// The password has a letter beyond ASCII, so its encoding into bytes is tested too. The changed
// block decrypts to unreadable bytes, hence the third case looks at the end of the text alone.
test.each([
  ['opens with its password', agile(), 'päss', 'what nobody may read'],
  ['stays closed to another one', agile(), 'pass', 'wrongPassword'],
  ['tells that somebody changed it', agile(agileInfo, changed), 'päss', expect.stringMatching(/\(changed\)$/)],
])('an encrypted file %s', (_what, file, password, expected) => expect(textOf(file, password)).toEqual(expected));

// A letter outside Base64 spoils the salts, and both elements are changed by replaceAll. An
// unknown cipher is no damage and has an error of its own.
test.each([
  ['without parameters', writeCompoundFile({ EncryptedPackage: agilePackage }), DamagedFileError],
  ['whose parameters end early', agile(agileInfo.slice(0, 80)), DamagedFileError],
  ['with too many rounds', agile(agileInfo.replace('"100000"', '"4000000000"')), DamagedFileError],
  ['with salts of no letters', agile(agileInfo.replaceAll('saltValue="', 'saltValue="?')), DamagedFileError],
  ['with another cipher', agile(agileInfo.replaceAll('"AES"', '"RC2"')), UnknownEncryptionError],
])('a file %s is refused', (_what, file, kind) => expect(() => decryptFile(file, 'päss')).toThrow(kind));

// The values are those that programs of the older way agree on.
test('the older way of encryption knows its password', () => {
  // Twelve bytes come first, then a header of 32 and a verifier of 72. The verifier therefore
  // begins at 44 with the length of its salt, followed by the salt at 48, the encrypted input at
  // 64, the length of the hash at 80 and the encrypted hash at 84.
  const info = new Uint8Array(12 + 32 + 72);
  const view = new DataView(info.buffer);
  // Written in little-endian form, the first value gives the version numbers 3 and 2; the 2 leads
  // decryptFile to the standard way.
  for (const [at, value] of [
    [0, 0x0002_0003],
    [8, 32],
    [20, 0x660e],
    [28, 128],
    [44, 16],
    [80, 20],
  ] as const)
    view.setUint32(at, value, true);
  const hex = (text: string): Uint8Array => Uint8Array.from(text.match(/../g)!, (pair) => Number.parseInt(pair, 16));
  info.set(hex('e88266490c5bd1eebd2b4394e3f830ef'), 48);
  info.set(hex('516f732e966fac17b1c5d7d8cc36c928'), 64);
  info.set(hex('2b6168dabe2911ad2bd37c1746745c14d3cf1bb140a48f4e6f3d23880872b16a'), 84);
  // Eight bytes of size and one block of 16. The size is zero, so the opened package is empty and
  // the test depends on the password check alone.
  const file = writeCompoundFile({ EncryptionInfo: info, EncryptedPackage: new Uint8Array(24) });
  expect(decryptFile(file, 'Password1234_').result).toBe('open');
  expect(decryptFile(file, 'Password1234').result).toBe('wrongPassword');
});

test('a large file is the same after encryption, in a container that holds all of it', () => {
  // Long enough for a table of chains that the header cannot name alone.
  const bytes = new Uint8Array(7_200_001).map((_, place) => place ^ (place >> 8));
  // The length is no multiple of 4096 or 16: the last of 1758 pieces has 3329 bytes, one more than
  // whole blocks. The filling must therefore be cut off again for the bytes to match.
  const file = encryptFile(bytes, 'a');
  const decrypted = decryptFile(file, 'a');
  expect(decrypted).toMatchObject({ result: 'open', isIntact: true });
  // Zero means equal bytes. Had the file not opened, the value would be false, which also fails.
  expect(decrypted.result === 'open' && Buffer.compare(decrypted.bytes, bytes)).toBe(0);
  const names = new CompoundFile(file).root.children.map(({ name }) => name);
  // The three are the data spaces, the parameters and the package.
  expect(names).toHaveLength(3);
});
