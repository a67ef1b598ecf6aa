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

/** The names of control words. Each file has a few hundred, some of them a million times. */
class Names {
  private readonly known = new Map<number, string>();

  at(bytes: Uint8Array, start: number, end: number): string {
    const make = (): string => String.fromCharCode(...bytes.subarray(start, end));
    // Up to eight letters fit into one number.
    if (end - start > 8) return make();
    let key = 0;
    for (let at = start; at < end; at++) key = key * 64 + (bytes[at]! & 63);
    let name = this.known.get(key);
    if (name === undefined) this.known.set(key, (name = make()));
    return name;
  }
}

/** The groups, control words and letters of a file. Letters are bytes in the code page of their font. */
export function* readTokens(bytes: Uint8Array): Generator<Token> {
  const { length } = bytes;
  const names = new Names();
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
      const name = names.at(bytes, start, Math.min(at, start + 40));
      const isNegative = bytes[at] === 0x2d;
      if (isNegative) at++;
      const numberStart = at;
      let amount = 0;
      for (; isDigit(bytes[at] ?? 0); at++) if (at - numberStart < 12) amount = amount * 10 + bytes[at]! - 48;
      const value = at === numberStart ? null : isNegative ? -amount : amount;
      if (bytes[at] === 32) at++;
      if (name === 'bin' && value !== null && value >= 0) {
        yield { kind: 'binary', bytes: bytes.subarray(at, at + value) };
        at += value;
      } else yield { kind: 'word', name, value };
    }
  }
}
