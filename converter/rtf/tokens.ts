import { signOfLife } from '#pravik/common/base/signOfLife.ts';

export type Token =
  | { kind: 'open' }
  | { kind: 'close' }
  | { kind: 'word'; name: string; value: number | null }
  | { kind: 'letters'; codes: Uint8Array }
  | { kind: 'binary'; bytes: Uint8Array }
  /** A part of the file has been lost on its way. */
  | { kind: 'hole' };

/** So many zeros in a row stand in no whole file, but behind its end. */
const leastHole = 16;

const isPlain = (byte: number | undefined): boolean =>
  byte !== undefined && byte !== 0x5c && byte !== 0x7b && byte !== 0x7d && byte !== 13 && byte !== 10 && byte !== 0;
const isLetter = (byte: number): boolean => (byte >= 97 && byte <= 122) || (byte >= 65 && byte <= 90);
const isDigit = (byte: number): boolean => byte >= 48 && byte <= 57;

/** The groups, control words and letters of a file. Letters are bytes in the code page of their font. */
export function* readTokens(bytes: Uint8Array): Generator<Token> {
  const { length } = bytes;
  let at = 0;
  while (at < length) {
    signOfLife();
    const byte = bytes[at++]!;
    if (byte === 0x7b) yield { kind: 'open' };
    else if (byte === 0x7d) yield { kind: 'close' };
    else if (byte === 13 || byte === 10) continue;
    else if (byte === 0) {
      const start = at - 1;
      while (bytes[at] === 0) at++;
      if (at < length && at - start >= leastHole) yield { kind: 'hole' };
    } else if (byte !== 0x5c) {
      const start = at - 1;
      while (isPlain(bytes[at])) at++;
      yield { kind: 'letters', codes: bytes.subarray(start, at) };
    } else if (!isLetter(bytes[at] ?? 0)) {
      const sign = String.fromCharCode(bytes[at++] ?? 32);
      if (sign === "'") {
        const code = Number.parseInt(String.fromCharCode(bytes[at] ?? 48, bytes[at + 1] ?? 48), 16);
        at += 2;
        if (!Number.isNaN(code)) yield { kind: 'letters', codes: Uint8Array.of(code) };
      } else yield { kind: 'word', name: sign === '\r' || sign === '\n' ? 'par' : sign, value: null };
    } else {
      const start = at;
      while (isLetter(bytes[at] ?? 0)) at++;
      const name = String.fromCharCode(...bytes.subarray(start, Math.min(at, start + 40)));
      const numberStart = at;
      if (bytes[at] === 0x2d) at++;
      while (isDigit(bytes[at] ?? 0)) at++;
      const digits = String.fromCharCode(...bytes.subarray(numberStart, Math.min(at, numberStart + 12)));
      const value = /\d/.test(digits) ? Number(digits) : null;
      if (bytes[at] === 32) at++;
      if (name === 'bin' && value !== null && value >= 0) {
        yield { kind: 'binary', bytes: bytes.subarray(at, at + value) };
        at += value;
      } else yield { kind: 'word', name, value };
    }
  }
}
