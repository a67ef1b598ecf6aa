import { xchacha20poly1305 } from '@noble/ciphers/chacha.js';
import { managedNonce } from '@noble/ciphers/utils.js';
import { fromBase64, toBase64 } from '#pravik/common/base/codecs/plainBase64.ts';
import { ownBytes } from '../bytes.ts';
import type { LeftWork } from './leftWork.ts';

// What somebody has left of a document with a password opens with that password alone. A page that goes has no time to wait
// for the browser's own ciphers: they make the key, ahead of time.

const rounds = 210_000;

async function keyOf(password: string, salt: Uint8Array<ArrayBuffer>): Promise<Uint8Array> {
  const typed = await crypto.subtle.importKey('raw', new TextEncoder().encode(password), 'PBKDF2', false, [
    'deriveBits',
  ]);
  const way = { name: 'PBKDF2', hash: 'SHA-512', salt, iterations: rounds };
  return new Uint8Array(await crypto.subtle.deriveBits(way, typed, 256));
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
  private constructor(key: Uint8Array, salt: Uint8Array<ArrayBuffer>) {
    this.cipher = managedNonce(xchacha20poly1305)(key);
    this.lock = { salt, proof: this.closeBytes(new Uint8Array()) };
  }
  readonly lock: SealLock;
  static async of(password: string, salt = crypto.getRandomValues(new Uint8Array(16))): Promise<Seal> {
    return new Seal(await keyOf(password, salt), salt);
  }

  closeBytes(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
    return ownBytes(this.cipher.encrypt(bytes));
  }
  openBytes(sealed: Uint8Array): Uint8Array<ArrayBuffer> {
    return ownBytes(this.cipher.decrypt(sealed));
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
