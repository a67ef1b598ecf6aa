import { sha1 } from '@noble/hashes/legacy.js';
import { sha256, sha384, sha512 } from '@noble/hashes/sha2.js';
import type { CHash } from '@noble/hashes/utils.js';
import { joinBytes } from '#pravik/common/base/joinBytes.ts';
import { signOfLife } from '#pravik/common/base/signOfLife.ts';
import { DamagedFileError } from '../package/SourcePackage.ts';

/** By the names that encrypted files use. */
export const hashes: Readonly<Record<string, CHash | undefined>> = {
  SHA1: sha1,
  'SHA-1': sha1,
  SHA256: sha256,
  'SHA-256': sha256,
  SHA384: sha384,
  'SHA-384': sha384,
  SHA512: sha512,
  'SHA-512': sha512,
};

/** More rounds than any program asks for would keep the worker busy for minutes. */
const mostRounds = 10_000_000;

export const joined = (...parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> => joinBytes(parts);

/** A number as four bytes, the lowest first. */
export function fourBytes(number: number): Uint8Array {
  const bytes = new Uint8Array(4);
  new DataView(bytes.buffer).setUint32(0, number, true);
  return bytes;
}

/**
 * Hashes a password again and again, so that trying out many takes long. The number of the round stands before the last hash
 * where a file is encrypted, and behind it where changes are protected.
 */
export function hashPassword(
  hash: CHash,
  password: string,
  salt: Uint8Array,
  rounds: number,
  isNumberLast = false,
): Uint8Array {
  if (!(rounds >= 0 && rounds <= mostRounds)) throw new DamagedFileError('the password is hashed too often');
  const letters = new Uint8Array(2 * password.length);
  const view = new DataView(letters.buffer);
  for (let place = 0; place < password.length; place++) view.setUint16(2 * place, password.charCodeAt(place), true);
  const first = hash(joined(salt, letters));
  const round = new Uint8Array(4 + first.length);
  const number = new DataView(round.buffer, isNumberLast ? first.length : 0);
  const last = round.subarray(isNumberLast ? 0 : 4).subarray(0, first.length);
  last.set(first);
  for (let count = 0; count < rounds; count++) {
    number.setUint32(0, count, true);
    last.set(hash(round));
    signOfLife();
  }
  return last.slice();
}

/** Tells no more than whether the two are the same. */
export function isSame(one: Uint8Array, other: Uint8Array): boolean {
  let difference = one.length ^ other.length;
  for (const [place, byte] of one.entries()) difference |= byte ^ (other[place] ?? 0);
  return difference === 0;
}
