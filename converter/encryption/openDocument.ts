import { cbc, gcm } from '@noble/ciphers/aes.js';
import { argon2idAsync } from '@noble/hashes/argon2.js';
import { sha1 } from '@noble/hashes/legacy.js';
import { pbkdf2Async } from '@noble/hashes/pbkdf2.js';
import { sha256 } from '@noble/hashes/sha2.js';
import { Base64 } from '#pravik/common/base/codecs/Base64.ts';
import { checkOOXMLSignature } from '#pravik/common/base/zip/checkOOXMLSignature.ts';
import { deflated, UnpackBudget, unpackEntry } from '#pravik/common/base/zip/unpackEntry.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { manifestOf } from '../odf/base/embeddedDocuments.ts';
import { type OdfElement, readOdf } from '../odf/base/OdfElement.ts';
import { DamagedFileError } from '../package/SourcePackage.ts';
import { Blowfish } from './Blowfish.ts';
import { isSame } from './passwordHash.ts';
import { type Decrypted, UnknownEncryptionError } from './results.ts';

// Open documents are encrypted part by part. The manifest tells how; each part has a salt of its own. Newer programs put the
// whole package into one such part.

const manifestName = 'META-INF/manifest.xml';
const wholePackage = 'encrypted-package';
/** More than any program asks for would keep the worker busy for minutes, or take the memory of a phone. */
const mostRounds = 10_000_000;
const mostKilobytes = 1 << 18;
const mostKilobytesInAll = 1 << 21;
const longestKey = 64;
/** So many parts are tried before the password is called wrong: the first one may be damaged. */
const mostTried = 3;
/** The hash of a part is that of its beginning. */
const hashedLength = 1024;

/** An attribute by the end of its name: some stand in namespaces that are not settled yet. */
function get(node: OdfElement | undefined, name: string): string {
  const at = node?.attributes.findIndex((one, index) => index % 2 === 0 && one.endsWith(`:${name}`)) ?? -1;
  return at < 0 ? '' : node!.attributes[at + 1]!;
}
const bytesIn = (node: OdfElement | undefined, name: string): Uint8Array => Base64.decode(get(node, name));

/** Keys are the same for parts that say the same; working one out takes long. */
class Keys {
  private readonly known = new Map<string, Promise<Uint8Array>>();
  private readonly letters: Uint8Array;

  constructor(password: string) {
    this.letters = new TextEncoder().encode(password);
  }

  of(data: OdfElement): Promise<Uint8Array> {
    const derivation = data.child('manifest:key-derivation');
    const isLong = /sha256/i.test(get(data.child('manifest:start-key-generation'), 'start-key-generation-name'));
    const name = `${isLong} ${derivation?.attributes.join(' ')}`;
    let key = this.known.get(name);
    if (!key) this.known.set(name, (key = this.derive(derivation, (isLong ? sha256 : sha1)(this.letters))));
    return key;
  }

  private async derive(derivation: OdfElement | undefined, start: Uint8Array): Promise<Uint8Array> {
    const salt = bytesIn(derivation, 'salt');
    const dkLen = Number(get(derivation, 'key-size')) || 16;
    if (!(dkLen > 0 && dkLen <= longestKey)) throw new DamagedFileError('the parameters are damaged');
    const count = (name: string): number => Number(get(derivation, name)) || 0;
    if (/argon2id/i.test(get(derivation, 'key-derivation-name'))) {
      const [t, m, p] = [count('argon2-iterations'), count('argon2-memory'), count('argon2-lanes')];
      if (m > mostKilobytes || t * m > mostKilobytesInAll) throw new UnknownEncryptionError();
      return argon2idAsync(start, salt, { t, m, p, dkLen });
    }
    const rounds = count('iteration-count');
    if (!(rounds > 0 && rounds <= mostRounds)) throw new DamagedFileError('the parameters are damaged');
    // Pages that are not loaded safely have no cipher of the browser.
    const { subtle } = globalThis.crypto ?? {};
    if (!subtle) return pbkdf2Async(sha1, start, salt, { c: rounds, dkLen });
    const own = await subtle.importKey('raw', Uint8Array.from(start), 'PBKDF2', false, ['deriveBits']);
    const how = { name: 'PBKDF2', hash: 'SHA-1', salt: Uint8Array.from(salt), iterations: rounds };
    return new Uint8Array(await subtle.deriveBits(how, own, dkLen * 8));
  }
}

/** A part as it was packed; nothing where the key is wrong. */
function decryptPart(bytes: Uint8Array, data: OdfElement, key: Uint8Array): Uint8Array | undefined {
  const algorithm = data.child('manifest:algorithm');
  const name = get(algorithm, 'algorithm-name');
  const start = bytesIn(algorithm, 'initialisation-vector');
  if (/gcm$/i.test(name)) {
    // The start may stand before the part, too.
    for (const text of [bytes, bytes.subarray(start.length)])
      try {
        return gcm(key, start).decrypt(text);
      } catch {
        // The mark at its end is another one.
      }
    return undefined;
  }
  let plain: Uint8Array;
  if (/blowfish/i.test(name)) plain = new Blowfish(key).decrypt(bytes, start);
  else if (!/aes\d+-cbc$/i.test(name)) throw new UnknownEncryptionError();
  else {
    const whole = bytes.subarray(0, bytes.length - (bytes.length % 16));
    const padded = cbc(key, start, { disablePadding: true }).decrypt(whole);
    plain = padded.subarray(0, Math.max(padded.length - (padded.at(-1) ?? 0), 0));
  }
  const hash = /sha256/i.test(get(data, 'checksum-type')) ? sha256 : sha1;
  const head = get(data, 'checksum-type').toLowerCase().endsWith('1k') ? plain.subarray(0, hashedLength) : plain;
  return isSame(hash(head), bytesIn(data, 'checksum')) ? plain : undefined;
}

/** An open document without its protection. */
export async function decryptOpenDocument(file: Uint8Array, password: string): Promise<Decrypted> {
  const archive = ZipArchive.open(file);
  const manifest = readOdf(new TextDecoder().decode(archive?.getFile(manifestName) ?? undefined));
  if (!archive || !manifest) throw new DamagedFileError('the package has no manifest');
  const keys = new Keys(password);
  const budget = new UnpackBudget();
  const result = new ZipArchive();
  let isIntact = true;
  let isRight = false;
  let tried = 0;
  const entries = new Map(manifest.children.map((entry) => [get(entry, 'full-path'), entry]));
  for (const name of archive.files) {
    if (name.endsWith('/') || name === manifestName) continue;
    const entry = entries.get(name);
    const data = entry?.child('manifest:encryption-data');
    let bytes: Uint8Array;
    try {
      bytes = archive.getFile(name)!;
    } catch {
      isIntact = false;
      continue;
    }
    if (!entry || !data) {
      // Readers look for the kind of the package at its beginning, where it must not be packed.
      if (name === 'mimetype') result.addPlain(name, bytes);
      else result.addFile(name, bytes);
      continue;
    }
    const packed = decryptPart(bytes, data, await keys.of(data));
    // One part that opens shows that the password is right, and the others are damaged.
    isRight ||= packed !== undefined;
    if (!isRight && ++tried === mostTried) return { result: 'wrongPassword' };
    const size = Number(get(entry, 'size')) || 0;
    const isPlain = name === wholePackage && packed !== undefined && checkOOXMLSignature(packed);
    try {
      if (!packed || !budget.take(size)) throw new RangeError('the part is damaged');
      const own = isPlain ? packed : unpackEntry({ name, method: deflated, size, packed });
      if (name === wholePackage) return { result: 'open', bytes: own, isIntact: true };
      result.addFile(name, own);
    } catch {
      isIntact = false;
    }
  }
  if (tried > 0 && !isRight) return { result: 'wrongPassword' };
  if (!isRight) throw new DamagedFileError('nothing in the package is encrypted');
  result.addFile(manifestName, manifestOf(Array.from(entries, ([name, entry]) => [name, get(entry, 'media-type')])));
  return { result: 'open', bytes: result.save(), isIntact };
}
