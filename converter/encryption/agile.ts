/*
 * Encrypts and decrypts a package with a random key, which is itself stored encrypted with keys
 * made from the password. Reading goes from the XML parameters to a check of the password, then to
 * the package key, the pieces of the package and a keyed hash over them. Writing makes the same
 * values in turn and puts them into the XML. Two sets of parameters take part, one for the package
 * and one for the password, and they must not be mixed up.
 */
import { cbc } from '@noble/ciphers/aes.js';
import { hmac } from '@noble/hashes/hmac.js';
import { sha512 } from '@noble/hashes/sha2.js';
import type { CHash } from '@noble/hashes/utils.js';
import { signOfLife } from '#pravik/common/base/signOfLife.ts';
import { DamagedFileError } from '../package/SourcePackage.ts';
import type { XmlElement } from '../xml/XmlElement.ts';
import { readXml } from '../xml/XmlTreeReader.ts';
import { fourBytes, hashes, hashPassword, isSame, joined } from './passwordHash.ts';
import { type Decrypted, UnknownEncryptionError } from './results.ts';

// The usual way: the package has a key of its own, which lies beside it, encrypted with the password. Its parameters are
// a small XML document.

/** What is hashed along for each thing that is encrypted. */
const purposes = {
  verifierInput: [0xfe, 0xa7, 0xd2, 0x76, 0x3b, 0x4b, 0x9e, 0x79],
  verifierHash: [0xd7, 0xaa, 0x0f, 0x6d, 0x30, 0x61, 0x34, 0x4e],
  key: [0x14, 0x6e, 0x0b, 0xe7, 0xab, 0xac, 0xd0, 0xd6],
  macKey: [0x5f, 0xb2, 0xad, 0x01, 0x0c, 0xb9, 0xe1, 0xf6],
  macValue: [0xa0, 0x67, 0x7f, 0x02, 0xb2, 0x2c, 0x84, 0x33],
} as const;
/**
 * What encryptAgile writes. Files that are read bring their own values, but their block size must
 * be this one.
 */
const usual = { rounds: 100_000, saltSize: 16, keySize: 32, hashSize: 64, blockSize: 16 } as const;
/** Each piece of the package is encrypted for itself. */
const pieceSize = 4096;
const filler = 0x36;

const namespace = 'http://schemas.microsoft.com/office/2006/encryption';
const passwordKeys = 'http://schemas.microsoft.com/office/2006/keyEncryptor/password';

/**
 * Spreads the bytes into arguments, so it suits short values such as keys, salts and hashes, not a
 * package.
 */
const toBase64 = (bytes: Uint8Array): string => btoa(String.fromCharCode(...bytes));
function fromBase64(text: string): Uint8Array {
  try {
    return Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0));
  } catch {
    throw new DamagedFileError('a parameter of the encryption is damaged');
  }
}

/**
 * Cuts what is too long and fills up what is too short. A hash of 64 bytes gives its first 16 as a
 * start, while one of 20 bytes gets 12 filler bytes to make a key of 32.
 */
function fitted(bytes: Uint8Array, length: number): Uint8Array {
  const fit = new Uint8Array(length).fill(filler);
  fit.set(bytes.subarray(0, length));
  return fit;
}

/** A cipher with the salt that belongs to it. */
interface Parameters {
  readonly hash: CHash;
  readonly salt: Uint8Array;
  readonly blockSize: number;
  readonly keySize: number;
}

const blocksOf = ({ length }: Uint8Array, blockSize: number): number => Math.ceil(length / blockSize) * blockSize;

/**
 * Fills the last block with zeros, since padding is turned off: 20 bytes become 32. The result
 * does not tell the true length, so that must be kept elsewhere. The length of the start serves as
 * the block size.
 */
function encrypt(bytes: Uint8Array, key: Uint8Array, start: Uint8Array): Uint8Array {
  const whole = new Uint8Array(blocksOf(bytes, start.length));
  whole.set(bytes);
  return cbc(key, start, { disablePadding: true }).encrypt(whole);
}
/**
 * The cipher takes whole blocks only, so a rest at the end is cut off first. Zeros that encrypt
 * has added are still there afterwards, and callers cut them off.
 */
const decrypt = (bytes: Uint8Array, key: Uint8Array, start: Uint8Array): Uint8Array =>
  cbc(key, start, { disablePadding: true }).decrypt(bytes.subarray(0, bytes.length - (bytes.length % start.length)));

const startOf = ({ hash, salt, blockSize }: Parameters, purpose: Iterable<number>): Uint8Array =>
  fitted(hash(joined(salt, Uint8Array.from(purpose))), blockSize);

/** The keys that a password gives, one for each purpose. */
function passwordKey(
  { hash, salt, keySize }: Parameters,
  password: string,
  rounds: number,
): (purpose: readonly number[]) => Uint8Array {
  // The many rounds run once here; each purpose then costs one more hash. Moving this into the
  // returned function would repeat all rounds for each key.
  const hashed = hashPassword(hash, password, salt, rounds);
  return (purpose) => fitted(hash(joined(hashed, Uint8Array.from(purpose))), keySize);
}

function eachPiece(
  bytes: Uint8Array,
  parameters: Parameters,
  change: (piece: Uint8Array, start: Uint8Array) => Uint8Array,
): Uint8Array<ArrayBuffer> {
  // Rounded up so that the filled last block has room. A full piece is a multiple of the block
  // size and keeps its length, hence each result belongs at the same place as its source.
  const all = new Uint8Array(blocksOf(bytes, parameters.blockSize));
  for (let number = 0, at = 0; at < bytes.length; number++, at += pieceSize) {
    signOfLife();
    // The number of the piece is hashed with the salt into its start, so equal pieces do not look
    // equal once encrypted. Numbers count from zero in both directions.
    all.set(change(bytes.subarray(at, at + pieceSize), startOf(parameters, fourBytes(number))), at);
  }
  return all;
}

/**
 * Goes depth first and compares the name without its prefix, because files may choose other
 * prefixes. The element itself counts too, and the first match wins.
 */
function find(element: XmlElement | undefined, name: string): XmlElement | undefined {
  if (!element || element.name === name || element.name.endsWith(`:${name}`)) return element;
  for (const child of element.children) {
    const found = find(child, name);
    if (found) return found;
  }
  return undefined;
}

function parametersOf(element: XmlElement): Parameters {
  const hash = hashes[element.get('hashAlgorithm') ?? ''];
  const blockSize = Number(element.get('blockSize'));
  // 256 bits give 32 bytes. A missing number does not come out as an allowed key size, so such a
  // file is refused below.
  const keySize = Number(element.get('keyBits')) / 8;
  const isKnown = element.get('cipherAlgorithm') === 'AES' && element.get('cipherChaining') === 'ChainingModeCBC';
  if (!hash || !isKnown || blockSize !== usual.blockSize || ![16, 24, 32].includes(keySize))
    throw new UnknownEncryptionError();
  return { hash, blockSize, keySize, salt: fromBase64(element.get('saltValue') ?? '') };
}

/** Decrypts a package whose parameters are the text behind the version. */
export function decryptAgile(info: Uint8Array, encrypted: Uint8Array, password: string): Decrypted {
  // The first eight bytes hold the version, which decryptFile has already looked at.
  const root = readXml(new TextDecoder().decode(info.subarray(8)));
  const [data, own] = [find(root, 'keyData'), find(root, 'encryptedKey')];
  if (!data) throw new DamagedFileError('the parameters of the encryption are missing');
  // A certificate may open the file instead.
  if (!own) throw new UnknownEncryptionError();
  const locked = parametersOf(own);
  const value = (element: XmlElement, name: string): Uint8Array => fromBase64(element.get(name) ?? '');
  const keyFor = passwordKey(locked, password, Number(own.get('spinCount')));
  // For what the password locks, the salt itself is the start; startOf, with its hash, is for what
  // the package key locks.
  const start = fitted(locked.salt, locked.blockSize);
  const unlock = (name: string, purpose: readonly number[]): Uint8Array =>
    decrypt(value(own, name), keyFor(purpose), start);
  // The decrypted values come in whole blocks, so they are cut to their true lengths: a hash of 20
  // bytes, for example, lies in 32.
  const input = unlock('encryptedVerifierHashInput', purposes.verifierInput).subarray(0, locked.salt.length);
  const expected = unlock('encryptedVerifierHashValue', purposes.verifierHash).subarray(0, locked.hash.outputLen);
  // The file holds random bytes and their hash, both locked with the password. Only the right
  // password brings out two values that fit together, so this must come before the package key is
  // used.
  if (!isSame(locked.hash(input), expected)) return { result: 'wrongPassword' };

  const parameters = parametersOf(data);
  const key = unlock('encryptedKeyValue', purposes.key).subarray(0, parameters.keySize);
  // The first eight bytes are the size of the package in plain form; the pieces are counted from
  // behind it. The caller cuts the result to that size.
  const bytes = eachPiece(encrypted.subarray(8), parameters, (piece, from) => decrypt(piece, key, from));
  const integrity = find(root, 'dataIntegrity');
  if (!integrity) return { result: 'open', bytes, isIntact: true };
  const seal = (name: string, purpose: readonly number[]): Uint8Array =>
    decrypt(value(integrity, name), key, startOf(parameters, purpose)).subarray(0, parameters.hash.outputLen);
  // Taken over the encrypted bytes with the size in front, so a change of the size shows as well.
  const mac = hmac(parameters.hash, seal('encryptedHmacKey', purposes.macKey), encrypted);
  return { result: 'open', bytes, isIntact: isSame(mac, seal('encryptedHmacValue', purposes.macValue)) };
}

const random = (length: number): Uint8Array => crypto.getRandomValues(new Uint8Array(length));

/** Encrypts a package; answers its parameters and what of it goes into the file. */
export function encryptAgile(bytes: Uint8Array, password: string): { info: Uint8Array; encrypted: Uint8Array } {
  const { rounds, saltSize, keySize, hashSize, blockSize } = usual;
  const data: Parameters = { hash: sha512, salt: random(saltSize), blockSize, keySize };
  // Differs from the parameters of the package in its salt alone, which is why one set of
  // attributes can describe both below.
  const own: Parameters = { ...data, salt: random(saltSize) };
  const key = random(keySize);
  const size = new Uint8Array(8);
  // The size is a little-endian number of 64 bits. A package of 20 bytes is stored as 8 + 32
  // bytes, and without the size the 12 zeros at the end could not be told from content.
  new DataView(size.buffer).setBigUint64(0, BigInt(bytes.length), true);
  const encrypted = joined(
    size,
    eachPiece(bytes, data, (piece, start) => encrypt(piece, key, start)),
  );
  const keyFor = passwordKey(own, password, rounds);
  // Locks with a key from the password, while seal below uses the package key with a start made
  // for the purpose. decryptAgile has a counterpart for each.
  const lock = (value: Uint8Array, purpose: readonly number[]): string =>
    toBase64(encrypt(value, keyFor(purpose), own.salt));
  const seal = (value: Uint8Array, purpose: readonly number[]): string =>
    toBase64(encrypt(value, key, startOf(data, purpose)));
  const input = random(saltSize);
  const macKey = random(hashSize);
  const common = `saltSize="${saltSize}" blockSize="${blockSize}" keyBits="${8 * keySize}" hashSize="${hashSize}" cipherAlgorithm="AES" cipherChaining="ChainingModeCBC" hashAlgorithm="SHA512"`;
  // The values inserted are numbers, fixed names and Base64, none of which needs escaping in an
  // attribute.
  const xml =
    '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\r\n' +
    `<encryption xmlns="${namespace}" xmlns:p="${passwordKeys}">` +
    `<keyData ${common} saltValue="${toBase64(data.salt)}"/>` +
    `<dataIntegrity encryptedHmacKey="${seal(macKey, purposes.macKey)}" encryptedHmacValue="${seal(hmac(sha512, macKey, encrypted), purposes.macValue)}"/>` +
    `<keyEncryptors><keyEncryptor uri="${passwordKeys}"><p:encryptedKey spinCount="${rounds}" ${common} saltValue="${toBase64(own.salt)}"` +
    ` encryptedVerifierHashInput="${lock(input, purposes.verifierInput)}"` +
    ` encryptedVerifierHashValue="${lock(sha512(input), purposes.verifierHash)}"` +
    ` encryptedKeyValue="${lock(key, purposes.key)}"/></keyEncryptor></keyEncryptors></encryption>`;
  // Two little-endian numbers, 4 and 4, by which decryptFile recognises this way, then four more
  // bytes.
  const version = Uint8Array.of(4, 0, 4, 0, 0x40, 0, 0, 0);
  return { info: joined(version, new TextEncoder().encode(xml)), encrypted };
}
