/*
 * Encrypts a PDF that the library wrote in the clear, with the same key and the same encryption
 * entries as the file it came from. Opening finds the file key by trying the password, through MD5
 * and RC4 up to version 4 and through SHA-2 and AES in version 5, and gives null where neither way
 * fits. Locking then sends the texts and the stream of an object through one cipher step, writes
 * the old entries back as an object of their own and builds a new cross-reference table. File
 * contents are handled as strings with one letter per byte, so string lengths serve as byte
 * offsets.
 */
import { cbc } from '@noble/ciphers/aes.js';
import { md5 } from '@noble/hashes/legacy.js';
import { sha256, sha384, sha512 } from '@noble/hashes/sha2.js';
import { Rc4 } from '#pravik/common/base/codecs/rc4.ts';
import { bytesOfLetters } from '../../common/base/codecs/plainBase64.ts';
import { joinBytes } from '../../common/base/joinBytes.ts';
import { entriesOfFile } from './appendObjects.ts';
import { endOf, lettersOf, partsOfObject, readEntries, readItems, referenceIn, writeEntries } from './objectTexts.ts';
import { readBytes } from './readBytes.ts';
import { readWritten } from './writtenFile.ts';

// How a file is encrypted, an object of it says, which holds no password. A changed file gets the same one: whoever could open
// it still can, its owner too, and nobody else.

type Bytes = Uint8Array;
/**
 * V2 is RC4 and AESV2 is AES, both with a key per object; AESV3 is AES with the file key itself;
 * None leaves bytes as they are.
 */
type Method = 'V2' | 'AESV2' | 'AESV3' | 'None';

const filling = bytesOfLetters('(\xbfN^Nu\x8aAd\x00NV\xff\xfa\x01\x08..\x00\xb6\xd0h>\x80/\x0c\xa9\xfedSiz');
const emptyStart = new Uint8Array(16);
const aesSalt = bytesOfLetters('sAlT');

const joined = (...parts: readonly Bytes[]): Bytes => joinBytes(parts);
const isSame = (one: Bytes, other: Bytes): boolean =>
  one.length === other.length && one.every((byte, at) => byte === other[at]);
/** A number with its lowest byte first. */
const lowFirst = (number: number, size: number): Bytes =>
  Uint8Array.from({ length: size }, (_, at) => (number >> (8 * at)) & 255);
/**
 * Works on a copy, because the cipher changes its bytes in place. RC4 undoes itself, so this both
 * encrypts and decrypts.
 */
function rc4(key: Bytes, bytes: Bytes): Bytes {
  const result = bytes.slice();
  new Rc4(key).apply(result);
  return result;
}
/** Twenty rounds, each with a key of its own. */
const rounds = (key: Bytes, bytes: Bytes, numbers: readonly number[]): Bytes =>
  numbers.reduce(
    (now, number) =>
      rc4(
        key.map((byte) => byte ^ number),
        now,
      ),
    bytes,
  );
const upwards = Array.from({ length: 20 }, (_, number) => number);

/** What an encrypted file says of that. */
interface LockFacts {
  readonly revision: number;
  readonly keySize: number;
  /**
   * A signed number of 32 bits, which goes into the key with its lowest byte first: -44 becomes
   * 212, 255, 255, 255.
   */
  readonly rights: number;
  readonly id: Bytes;
  readonly hidesMetadata: boolean;
  read(key: string): Bytes;
}

/** The key of older files, by the password that everybody has, filled up to its full length. */
function olderKey({ revision, keySize, rights, id, hidesMetadata, read }: LockFacts, password: Bytes): Bytes | null {
  const isOpen = revision >= 4 && !hidesMetadata;
  const parts = [
    password,
    read('O').subarray(0, 32),
    lowFirst(rights, 4),
    id,
    new Uint8Array(isOpen ? 4 : 0).fill(255),
  ];
  // Each further round hashes only the first keySize bytes, whereas the owner's way hashes all 16
  // and cuts once at the end. Mixing these up gives a wrong key.
  let key = md5(joined(...parts)).subarray(0, keySize);
  if (revision >= 3) for (let round = 0; round < 50; round++) key = md5(key).subarray(0, keySize);
  // From revision 3 on the check has 16 bytes, and only as many of U are compared, since what
  // follows them there is mere padding.
  const check = revision >= 3 ? rounds(key, md5(joined(filling, id)), upwards) : rc4(key, filling);
  return isSame(check, read('U').subarray(0, check.length)) ? key : null;
}

/** The same by the owner's password, under which that of everybody lies. */
function olderOwnersKey(facts: LockFacts, password: Bytes): Bytes | null {
  const { revision, keySize, read } = facts;
  let key = md5(password);
  if (revision >= 3) for (let round = 0; round < 50; round++) key = md5(key);
  key = key.subarray(0, keySize);
  // The rounds run from 19 down to 0 to undo how O was made. A wrong owner's password yields a
  // meaningless one here, which the check against U refuses.
  return olderKey(facts, rounds(key, read('O').subarray(0, 32), revision >= 3 ? upwards.toReversed() : [0]));
}

/** The hash of newer files. The last revision makes it slow to guess. */
function newerHash(revision: number, password: Bytes, salt: Bytes, more: Bytes): Bytes {
  let hash: Bytes = sha256(joined(password, salt, more));
  if (revision < 6) return hash;
  // At least 64 rounds, then on until the last byte is small enough: after round 64 it stops at 32
  // or less, after round 65 at 33 or less.
  for (let round = 1, last = 255; round <= 64 || last > round - 1 - 32; round++) {
    const part = joined(password, hash, more);
    // Repeating 64 times makes the length a multiple of 16, which AES needs here without padding.
    const repeated = joined(...Array.from({ length: 64 }, () => part));
    const mixed = cbc(hash.subarray(0, 16), hash.subarray(16, 32), { disablePadding: true }).encrypt(repeated);
    // The 16 bytes stand for one large number modulo 3. Their sum has the same remainder, as 256
    // leaves 1: a sum of 40 gives 1, so SHA-384.
    const kind = mixed.subarray(0, 16).reduce((sum, byte) => sum + byte, 0) % 3;
    hash = [sha256, sha384, sha512][kind]!(mixed);
    last = mixed.at(-1)!;
  }
  return hash.subarray(0, 32);
}

function newerKey({ revision, read }: LockFacts, password: Bytes): Bytes | null {
  const everybody = read('U').subarray(0, 48);
  for (const [name, more] of [
    ['U', new Uint8Array()],
    ['O', everybody],
  ] as const) {
    // Bytes 0 to 31 are the hash to compare, 32 to 39 the salt for that test, and 40 to 47 the
    // salt for the key that unwraps UE or OE.
    const known = read(name);
    if (!isSame(newerHash(revision, password, known.subarray(32, 40), more), known.subarray(0, 32))) continue;
    const own = newerHash(revision, password, known.subarray(40, 48), more);
    return cbc(own, emptyStart, { disablePadding: true }).decrypt(read(`${name}E`).subarray(0, 32));
  }
  return null;
}

/** An object that isn't packed, wherever it stands. */
function plainObject(file: Bytes, number: number): string {
  const text = readBytes(file);
  // The look behind keeps object 2 from being found within "12 0 obj". After the test, lastIndex
  // stands where the object's content begins.
  const head = new RegExp(`(?<!\\d)${number}\\s+\\d+\\s+obj\\s*`, 'g');
  return head.test(text) ? text.slice(head.lastIndex, endOf(text, head.lastIndex)) : '';
}

/** How a file is encrypted, with the key to it. */
export class FileLock {
  private constructor(
    private readonly key: Bytes,
    private readonly texts: Method,
    private readonly streams: Method,
    private readonly hidesMetadata: boolean,
    /** The object that says it, and what the file is known by. */
    private readonly entries: ReadonlyMap<string, string>,
    private readonly id: string,
  ) {}

  /** Null where the password is wrong, or nobody here knows the way. */
  static open(file: Bytes, password: string): FileLock | null {
    const known = entriesOfFile(file);
    const told = known?.get('Encrypt') ?? '';
    const number = referenceIn(told);
    const entries = readEntries(number === null ? told : plainObject(file, number));
    const id = readItems(known?.get('ID') ?? '[]')[0] ?? '()';
    const numberOf = (key: string, usual = 0): number => Number(entries.get(key) ?? usual);
    const [version, revision] = [numberOf('V'), numberOf('R')];
    if (entries.get('Filter') !== '/Standard' || version < 1 || version > 5) return null;
    const filters = readEntries(entries.get('CF') ?? '<<>>');
    // A name such as /StdCF is looked up in CF, and its CFM says the method. Identity, or a name
    // that CF lacks, means no encryption.
    const methodOf = (key: string): Method => {
      if (version < 4) return 'V2';
      const filter = filters.get((entries.get(key) ?? '/Identity').slice(1));
      return ((filter && readEntries(filter).get('CFM')?.slice(1)) ?? 'None') as Method;
    };
    const hidesMetadata = entries.get('EncryptMetadata') !== 'false';
    // The key size counts bytes: a Length of 128 bits gives 16, and a missing one gives 5.
    const facts: LockFacts = {
      revision,
      keySize: version === 1 ? 5 : version === 4 ? 16 : numberOf('Length', 40) / 8,
      rights: numberOf('P'),
      id: bytesOfLetters(lettersOf(id)),
      hidesMetadata,
      read: (key) => bytesOfLetters(lettersOf(entries.get(key) ?? '()')),
    };
    const letters = new TextEncoder().encode(password);
    // Older files have one byte for each letter.
    const short = Uint8Array.from(password, (letter) => letter.charCodeAt(0));
    const full = joined(short, filling).subarray(0, 32);
    const key = version === 5 ? newerKey(facts, letters) : (olderKey(facts, full) ?? olderOwnersKey(facts, full));
    return key && new FileLock(key, methodOf('StrF'), methodOf('StmF'), hidesMetadata, entries, id);
  }

  private encrypt(method: Method, number: number, bytes: Bytes): Bytes {
    if (method === 'None') return bytes;
    const isAes = method !== 'V2';
    // The zero for the generation must match the "0 obj" that lockFile writes, or readers derive
    // other keys. A file key of 5 bytes gives 10 here, one of 16 stays at 16.
    const own =
      method === 'AESV3'
        ? this.key
        : md5(joined(this.key, lowFirst(number, 3), lowFirst(0, 2), isAes ? aesSalt : new Uint8Array())).subarray(
            0,
            Math.min(this.key.length + 5, 16),
          );
    if (!isAes) return rc4(own, bytes);
    // Readers take the start from the first 16 bytes. With the padding, even an empty text becomes
    // 32 bytes.
    const start = crypto.getRandomValues(new Uint8Array(16));
    return joined(start, cbc(own, start).encrypt(bytes));
  }

  /** An object of the library as it stands in the encrypted file. */
  lockObject(number: number, object: string): string {
    const [value, stream] = partsOfObject(object);
    if (/\/Type ?\/XRef\b/.test(value)) return object;
    // What was signed leaves the signature itself as it is.
    const isSignature = value.includes('/ByteRange');
    // Taking << and >> whole keeps the middle of an empty dictionary, <<>>, from passing for an
    // empty hexadecimal text.
    const texts = /(\/Contents ?)?(?:\((?:[^\\()]|\\[\s\S])*\)|<<|>>|<[\da-f\s]*>)/gi;
    const locked = value.replace(texts, (part, key: string | undefined) => {
      const text = part.slice(key?.length ?? 0);
      if (text === '<<' || text === '>>' || (key && isSignature)) return part;
      const bytes = this.encrypt(this.texts, number, bytesOfLetters(lettersOf(text)));
      return `${key ?? ''}<${Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')}>`;
    });
    if (!stream) return locked;
    const start = /^>>\s*stream\r?\n/.exec(stream)![0].length;
    // The content is cut by its Length, not at the word endstream, which may occur within the
    // data.
    const length = Number(/\/Length (\d+)/.exec(value)?.[1]);
    const isOpen = !this.hidesMetadata && /\/Type ?\/Metadata\b/.test(value);
    const content = bytesOfLetters(stream.slice(start, start + length));
    const bytes = isOpen ? content : this.encrypt(this.streams, number, content);
    // AES makes streams longer, so Length is written anew: 100 bytes are padded to 112 and become
    // 128 with the start.
    return `${locked.replace(/\/Length \d+/, `/Length ${bytes.length}`)}>>\nstream\n${readBytes(bytes)}\nendstream`;
  }

  /** The whole file, as the library has written it, encrypted. */
  lockFile(file: Bytes): Uint8Array<ArrayBuffer> {
    const { objects, trailer, size } = readWritten(file);
    // With a size of 20, the encryption entries become object 21 and the new Size is 22.
    const own = size + 1;
    let text = '%PDF-1.7\n%\xe2\xe3\xcf\xd3\n';
    const rows: string[] = [];
    const add = (number: number, object: string): void => {
      // The offset is noted before the text grows; the first object stands at 15, right behind the
      // header. A section for each object allows gaps between numbers.
      rows.push(`${number} 1\n${String(text.length).padStart(10, '0')} 00000 n \n`);
      text += `${number} 0 obj\n${object}\nendobj\n`;
    };
    for (const [number, object] of objects) add(number, this.lockObject(number, object));
    // This object is added unencrypted, because readers need its entries before they have a key.
    add(own, writeEntries(this.entries));
    // Later pairs replace those of the old trailer. The first ID must stay the same, since older
    // keys are derived from it.
    const end = new Map([
      ...trailer,
      ['Size', String(own + 1)],
      ['Encrypt', `${own} 0 R`],
      ['ID', `[${this.id}${this.id}]`],
    ]);
    const start = text.length;
    text += `xref\n0 1\n0000000000 65535 f \n${rows.join('')}trailer\n${writeEntries(end)}\nstartxref\n${start}\n%%EOF\n`;
    return bytesOfLetters(text);
  }
}
