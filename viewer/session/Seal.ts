import { xchacha20poly1305 } from '@noble/ciphers/chacha.js';
import { managedNonce } from '@noble/ciphers/utils.js';
import { fromBase64, toBase64 } from '#pravik/common/base/codecs/plainBase64.ts';
import { joinBytes } from '#pravik/common/base/joinBytes.ts';
import { ownBytes } from '../bytes.ts';
import type { LeftWork } from './leftWork.ts';

// What somebody has left of a document with a password opens with that password alone. A page that goes has no time to wait
// for the browser's own ciphers: they make the keys, ahead of time, and seal what is large while the person goes on.

const rounds = 210_000;
/** Bytes. */
const keySize = 32;
const browserCipher = 'AES-GCM';
/** Bytes that stand before those which it has sealed. */
const nonceSize = 12;

/** A key for what is sealed at once, and one for the browser's own cipher. */
async function keysOf(password: string, salt: Uint8Array<ArrayBuffer>): Promise<[Uint8Array, CryptoKey]> {
  const typed = await crypto.subtle.importKey('raw', new TextEncoder().encode(password), 'PBKDF2', false, [
    'deriveBits',
  ]);
  const way = { name: 'PBKDF2', hash: 'SHA-512', salt, iterations: rounds };
  const keys = new Uint8Array(await crypto.subtle.deriveBits(way, typed, 2 * keySize * 8));
  const uses = ['encrypt', 'decrypt'] as const;
  const browserKey = await crypto.subtle.importKey('raw', keys.subarray(keySize), browserCipher, false, uses);
  return [keys.subarray(0, keySize), browserKey];
}

/** The same work with other bytes and words in it. */
const withOthers = (
  { entries, words, ...rest }: LeftWork,
  bytes: (bytes: Uint8Array) => Uint8Array,
  text: (text: string) => string,
): LeftWork => ({
  ...rest,
  ...(words !== undefined && { words: text(words) }),
  entries: entries.map(({ number, entry }) => {
    if (entry.kind === 'message') return { number, entry: { ...entry, text: text(entry.text) } };
    return { number, entry: 'blobs' in entry ? { ...entry, blobs: entry.blobs.map(bytes) } : entry };
  }),
});

/** What lies beside all that is sealed. */
export interface SealLock {
  /** With this and the password, the key is made again. */
  readonly salt?: Uint8Array<ArrayBuffer>;
  /** Opens with the right password, whatever has become of the rest. Earlier versions left none. */
  readonly proof?: Uint8Array;
}

export class Seal {
  private readonly cipher;
  /** What waits is kept again with each word: nothing is encrypted twice. */
  private readonly sealed = new WeakMap<Uint8Array, Uint8Array>();
  private constructor(
    key: Uint8Array,
    private readonly browserKey: CryptoKey,
    salt: Uint8Array<ArrayBuffer>,
  ) {
    this.cipher = managedNonce(xchacha20poly1305)(key);
    this.lock = { salt, proof: this.closeBytes(new Uint8Array()) };
  }
  readonly lock: SealLock;
  static async of(password: string, salt = crypto.getRandomValues(new Uint8Array(16))): Promise<Seal> {
    return new Seal(...(await keysOf(password, salt)), salt);
  }

  closeBytes(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
    return ownBytes(this.cipher.encrypt(bytes));
  }
  openBytes(sealed: Uint8Array): Uint8Array<ArrayBuffer> {
    return ownBytes(this.cipher.decrypt(sealed));
  }

  /** Seals what is large, while the page answers. */
  async closeLarge(bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer>> {
    const iv = crypto.getRandomValues(new Uint8Array(nonceSize));
    const sealed = await crypto.subtle.encrypt({ name: browserCipher, iv }, this.browserKey, bytes);
    return joinBytes([iv, new Uint8Array(sealed)]);
  }
  /** Opens what may have been sealed at once, too. */
  async openLarge(sealed: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer>> {
    const way = { name: browserCipher, iv: sealed.subarray(0, nonceSize) };
    return crypto.subtle.decrypt(way, this.browserKey, sealed.subarray(nonceSize)).then(
      (bytes) => new Uint8Array(bytes),
      () => this.openBytes(sealed),
    );
  }

  close(work: LeftWork): LeftWork {
    const seal = (bytes: Uint8Array): Uint8Array => {
      const sealed = this.sealed.get(bytes) ?? this.closeBytes(bytes);
      this.sealed.set(bytes, sealed);
      return sealed;
    };
    const sealText = (text: string): string => toBase64(this.closeBytes(new TextEncoder().encode(text)));
    return { ...withOthers(work, seal, sealText), ...this.lock };
  }

  /** Whether what lies beside a proof was sealed with the same password. */
  fits({ proof }: SealLock): boolean {
    try {
      return proof !== undefined && this.openBytes(proof).length === 0;
    } catch {
      return false;
    }
  }

  /** Null for what was sealed with another password, or is damaged. */
  open({ salt: _, proof: __, ...work }: LeftWork): LeftWork | null {
    const openText = (text: string): string => new TextDecoder().decode(this.openBytes(fromBase64(text)!));
    try {
      return withOthers(work, (bytes) => this.openBytes(bytes), openText);
    } catch {
      return null;
    }
  }
}
