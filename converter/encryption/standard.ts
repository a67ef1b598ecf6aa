/*
 * Checks a password against an encrypted verifier and, if it fits, decrypts the package with the
 * same AES key in ECB mode. decryptStandard finds salt and verifier by the header size in the
 * record, and keyOf turns password and salt into the key.
 */
import { ecb } from '@noble/ciphers/aes.js';
import { sha1 } from '@noble/hashes/legacy.js';
import { fourBytes, hashPassword, isSame, joined } from './passwordHash.ts';
import { type Decrypted, UnknownEncryptionError } from './results.ts';

// The older way: one key for all, with parameters in a record of bytes.

const rounds = 50_000;
/** AES with keys of 128, 192 and 256 bits, and 0 for the usual one. */
const aes: readonly number[] = [0, 0x660e, 0x660f, 0x6610];
const blockSize = 16;

function keyOf(password: string, salt: Uint8Array, length: number): Uint8Array {
  const hash = sha1(joined(hashPassword(sha1, password, salt, rounds), fourBytes(0)));
  // Two SHA-1 results of 20 bytes each give 40, enough for the longest key of 32.
  const halves = [0x36, 0x5c].map((mask) => {
    const block = new Uint8Array(64).fill(mask);
    for (const [place, byte] of hash.entries()) block[place]! ^= byte;
    return sha1(block);
  });
  return joined(...halves).slice(0, length);
}

/** Decrypts a package whose parameters begin behind the version. */
export function decryptStandard(info: Uint8Array, encrypted: Uint8Array, password: string): Decrypted {
  const view = new DataView(info.buffer, info.byteOffset, info.byteLength);
  const headerSize = view.getUint32(8, true);
  const kind = view.getUint32(20, true);
  const keyLength = view.getUint32(28, true) / 8 || blockSize;
  if (!aes.includes(kind) || ![16, 24, 32].includes(keyLength)) throw new UnknownEncryptionError();
  const verifier = 12 + headerSize;
  const at = (offset: number, length: number): Uint8Array =>
    info.subarray(verifier + offset, verifier + offset + length);
  const cipher = ecb(keyOf(password, at(4, 16), keyLength), { disablePadding: true });
  // The hash is padded to whole blocks, so the stored length cuts it back before comparing.
  const expected = cipher.decrypt(at(40, 32)).subarray(0, view.getUint32(verifier + 36, true));
  if (!isSame(sha1(cipher.decrypt(at(20, 16))), expected)) return { result: 'wrongPassword' };
  // Skips the first 8 bytes and drops an incomplete last block: of 30 bytes, 8 to 23 are
  // decrypted.
  const whole = encrypted.subarray(8, encrypted.length - ((encrypted.length - 8) % blockSize));
  return { result: 'open', bytes: cipher.decrypt(whole), isIntact: true };
}
