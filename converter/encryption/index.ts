/*
 * Opens and makes office files that are protected by a password. Reading chooses a way by the
 * streams and version numbers in the container, hands the work to it, and then cuts the decrypted
 * package to its stored size. Writing uses the agile way alone.
 */
import { CompoundFile } from '../compound/CompoundFile.ts';
import { writeCompoundFile } from '../compound/writeCompoundFile.ts';
import { DamagedFileError } from '../package/SourcePackage.ts';
import { decryptAgile, encryptAgile } from './agile.ts';
import { dataSpaces } from './dataSpaces.ts';
import { decryptOlder } from './older.ts';
import { type Decrypted, UnknownEncryptionError } from './results.ts';
import { decryptStandard } from './standard.ts';

export { type Decrypted, UnknownEncryptionError } from './results.ts';

/**
 * Lengths from a damaged file can lead to reads outside a buffer or impossible array sizes, which
 * JavaScript reports as RangeError. Those become an error about the file; others pass unchanged.
 */
function withSoundParameters<T>(decrypt: () => T): T {
  try {
    return decrypt();
  } catch (error) {
    // Parameters of wrong lengths.
    if (!(error instanceof RangeError)) throw error;
    throw new DamagedFileError('the parameters of the encryption are damaged', { cause: error });
  }
}

/** The package in an encrypted office file; an older file itself, without its protection. */
export function decryptFile(file: Uint8Array, password: string): Decrypted {
  const compound = new CompoundFile(file);
  const info = compound.read('EncryptionInfo');
  const encrypted = compound.read('EncryptedPackage');
  // Only a file without an encrypted package can be of the older kind. If that finds no protection
  // either, the check below refuses the file.
  const older = encrypted ? undefined : withSoundParameters(() => decryptOlder(compound, password));
  if (older) return older;
  if (!info || !encrypted || info.length < 8 || encrypted.length < 8)
    throw new DamagedFileError('the encrypted package has no parameters');
  // The bytes may be a view into a larger buffer, so their offset must go along.
  const view = new DataView(info.buffer, info.byteOffset, info.byteLength);
  const [major, minor] = [view.getUint16(0, true), view.getUint16(2, true)];
  const isAgile = major === 4 && minor === 4;
  if (!isAgile && minor !== 2) throw new UnknownEncryptionError();
  const decrypted = withSoundParameters(() => (isAgile ? decryptAgile : decryptStandard)(info, encrypted, password));
  if (decrypted.result !== 'open') return decrypted;
  const size = new DataView(encrypted.buffer, encrypted.byteOffset, encrypted.byteLength).getBigUint64(0, true);
  // Block filling makes the result longer than the package, 32 bytes for 20, say. If the stored
  // size exceeds what is there, the bytes stay uncut and the file counts as not intact.
  const isWhole = size <= BigInt(decrypted.bytes.length);
  const bytes = isWhole ? decrypted.bytes.subarray(0, Number(size)) : decrypted.bytes;
  return { ...decrypted, bytes, isIntact: decrypted.isIntact && isWhole };
}

/** Puts a package into an office file that opens with a password alone. */
export function encryptFile(bytes: Uint8Array, password: string): Uint8Array<ArrayBuffer> {
  const { info, encrypted } = encryptAgile(bytes, password);
  return writeCompoundFile({
    '\u0006DataSpaces': dataSpaces(),
    EncryptionInfo: info,
    EncryptedPackage: encrypted,
  });
}
