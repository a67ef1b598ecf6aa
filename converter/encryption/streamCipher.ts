import { md5, sha1 } from '@noble/hashes/legacy.js';
import { Rc4 } from '../../pravik/common/base/codecs/rc4.ts';
import { fourBytes, isSame, joined } from './passwordHash.ts';
import { UnknownEncryptionError } from './results.ts';

// How files of the editions 97 to 2003 are encrypted: piece by piece, each with a key of its own number.

/** Gives the cipher of a piece. */
export type PieceCipher = (piece: number) => Rc4;

const saltSize = 16;
const shortKey = 5;
const rc4 = 0x6801;

function wide(password: string): Uint8Array {
  const bytes = new Uint8Array(2 * password.length);
  const view = new DataView(bytes.buffer);
  for (let at = 0; at < password.length; at++) view.setUint16(2 * at, password.charCodeAt(at), true);
  return bytes;
}

/** Whether the cipher of the first piece gives a value together with its hash. */
function isRight(cipher: Rc4, value: Uint8Array, hashed: Uint8Array, hash: (bytes: Uint8Array) => Uint8Array): boolean {
  const whole = joined(value, hashed);
  cipher.apply(whole);
  return isSame(hash(whole.subarray(0, value.length)), whole.subarray(value.length));
}

/** The usual way, whose keys have 40 bits. */
function usualCipher(parameters: Uint8Array, password: string): PieceCipher | undefined {
  const salt = parameters.subarray(0, saltSize);
  const first = md5(wide(password)).subarray(0, shortKey);
  const salted = md5(joined(...Array.from({ length: 16 }, () => [first, salt]).flat())).subarray(0, shortKey);
  const cipherOf: PieceCipher = (piece) => new Rc4(md5(joined(salted, fourBytes(piece))));
  const [value, hashed] = [parameters.subarray(16, 32), parameters.subarray(32, 48)];
  return isRight(cipherOf(0), value, hashed, md5) ? cipherOf : undefined;
}

/** The stronger way, which tells the length of its keys. */
function strongerCipher(parameters: Uint8Array, password: string): PieceCipher | undefined {
  const view = new DataView(parameters.buffer, parameters.byteOffset, parameters.byteLength);
  const headerSize = view.getUint32(4, true);
  const kind = view.getUint32(16, true);
  if (kind !== rc4 && kind !== 0) throw new UnknownEncryptionError();
  const keySize = (view.getUint32(24, true) || 8 * shortKey) / 8;
  const verifier = parameters.subarray(8 + headerSize);
  const salt = verifier.subarray(4, 4 + saltSize);
  const first = sha1(joined(salt, wide(password)));
  const cipherOf: PieceCipher = (piece) => {
    const key = sha1(joined(first, fourBytes(piece))).slice(0, keySize);
    // The shortest keys are filled up.
    return new Rc4(keySize === shortKey ? joined(key, new Uint8Array(16 - shortKey)) : key);
  };
  return isRight(cipherOf(0), verifier.subarray(20, 36), verifier.subarray(40, 60), sha1) ? cipherOf : undefined;
}

/** The ciphers that a password gives, by the parameters in the file; nothing for a wrong one. */
export function cipherFor(parameters: Uint8Array, password: string): PieceCipher | undefined {
  const view = new DataView(parameters.buffer, parameters.byteOffset, parameters.byteLength);
  const [major, minor] = [view.getUint16(0, true), view.getUint16(2, true)];
  if (major === 1 && minor === 1) return usualCipher(parameters.subarray(4), password);
  if (major >= 2 && major <= 4 && minor === 2) return strongerCipher(parameters.subarray(4), password);
  throw new UnknownEncryptionError();
}

/** Decrypts a stream whose pieces all have one length. */
export function decryptPieces(stream: Uint8Array, size: number, cipherOf: PieceCipher): Uint8Array {
  const plain = stream.slice();
  for (let at = 0; at < plain.length; at += size) cipherOf(at / size).apply(plain.subarray(at, at + size));
  return plain;
}
