import { sha256, sha384, sha512 } from '@noble/hashes/sha2.js';
import { fromBase64, toBase64 } from '../base/codecs/plainBase64.ts';
import { HashAlgorithm } from '../base/codes/binary/spreadsheetWorkbook.ts';

/** What is kept of a password. The older kind of hash is short, and stands alone. */
export interface PasswordRecord {
  algorithmName: number | null;
  hashValue: string | null;
  saltValue: string | null;
  spinCount: number | null;
  password: string | null;
}

type Hash = (bytes: Uint8Array) => Uint8Array;
/** The oldest one is loaded when a file needs it. */
const hashes: Readonly<Record<number, (() => Hash | Promise<Hash>) | undefined>> = {
  [HashAlgorithm['SHA-1']]: async () => (await import('@noble/hashes/legacy.js')).sha1,
  [HashAlgorithm['SHA-256']]: () => sha256,
  [HashAlgorithm['SHA-384']]: () => sha384,
  [HashAlgorithm['SHA-512']]: () => sha512,
};
const usualRounds = 100_000;
const roundsAtOnce = 2000;
/** More rounds than any program asks for would keep the page at work for minutes. */
const mostRounds = 10_000_000;

/** The hash of a password, after so many rounds. Null for a kind that nobody knows. */
export async function calculateProtectHash(
  password: string,
  salt: string,
  spinCount: number,
  algorithm: number,
): Promise<string | null> {
  const digest = await hashes[algorithm]?.();
  if (!digest || spinCount > mostRounds) return null;
  const letters = new Uint8Array(Uint16Array.from(password, (letter) => letter.charCodeAt(0)).buffer);
  let hash = digest(Uint8Array.from([...(fromBase64(salt) ?? []), ...letters]));
  const round = new Uint8Array(hash.length + 4);
  const number = new DataView(round.buffer);
  for (let count = 0; count < spinCount; count++) {
    round.set(hash);
    number.setUint32(hash.length, count, true);
    hash = digest(round);
    // The page goes on meanwhile.
    if (count % roundsAtOnce === 0) await new Promise((resolve) => setTimeout(resolve));
  }
  return toBase64(hash);
}

/** The hash of older files: 16 bits. */
export function shortHash(password: string): string {
  let hash = 0;
  const turn = (value: number): number => ((value >> 14) & 1) | ((value << 1) & 0x7fff);
  for (let place = password.length - 1; place >= 0; place--) hash = turn(hash) ^ password.charCodeAt(place);
  hash = turn(hash) ^ password.length ^ 0xce4b;
  return hash.toString(16).toUpperCase().padStart(4, '0');
}

export const hasPassword = ({ hashValue, password }: PasswordRecord): boolean => Boolean(hashValue || password);

export async function isPassword(record: PasswordRecord, typed: string): Promise<boolean> {
  const { hashValue, saltValue, spinCount, algorithmName, password } = record;
  if (!hashValue) return !password || shortHash(typed) === password.toUpperCase().padStart(4, '0');
  const hash = await calculateProtectHash(typed, saltValue ?? '', spinCount ?? 0, algorithmName ?? 0);
  return hash !== null && hash === hashValue;
}

/** What to keep of a new password; nothing for an empty one. */
export async function recordOf(password: string): Promise<PasswordRecord> {
  const none = { algorithmName: null, hashValue: null, saltValue: null, spinCount: null, password: null };
  if (!password) return none;
  const saltValue = toBase64(crypto.getRandomValues(new Uint8Array(16)));
  const algorithmName = HashAlgorithm['SHA-512'];
  const hashValue = await calculateProtectHash(password, saltValue, usualRounds, algorithmName);
  return { ...none, algorithmName, saltValue, spinCount: usualRounds, hashValue };
}
