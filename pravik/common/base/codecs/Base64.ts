/**
 * Turns bytes into base64 text and back, where the text may begin with the length of the data and
 * a semicolon. Encoding takes three bytes at a time and fills up the last group. Decoding sizes
 * its output first, from the prefix or from the caller, then lets decodeData fill it and cuts off
 * what stayed empty.
 */
const alphabet = new TextEncoder().encode('ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/');
const fill = 0x3d;
const semicolon = 0x3b;
const ascii = new TextDecoder();

/**
 * Signed, to hold −1. The fill character has no value either, so decoding skips it like a line
 * break.
 */
const values = new Int8Array(256).fill(-1);
alphabet.forEach((character, value) => {
  values[character] = value;
});

/** The value of a character, 0 to 63, or −1 for everything outside the alphabet. */
export const decodeBase64Char = (character: number): number => (character < 256 ? values[character]! : -1);

export function encodeBase64(
  bytes: Uint8Array | readonly number[],
  offset = 0,
  length = bytes.length,
  withPrefix = false,
): string {
  // Four characters for each group that is begun: 4 bytes make 8 characters.
  const text = new Uint8Array(4 * Math.ceil(length / 3));
  const end = offset + length;
  let at = 0;
  let from = offset;
  for (; from + 2 < end; from += 3) {
    const group = (bytes[from]! << 16) | (bytes[from + 1]! << 8) | bytes[from + 2]!;
    text[at++] = alphabet[group >> 18]!;
    text[at++] = alphabet[(group >> 12) & 63]!;
    text[at++] = alphabet[(group >> 6) & 63]!;
    text[at++] = alphabet[group & 63]!;
  }
  // One or two bytes are left. The single byte 0x61 gives 24 and 16, thus "YQ", and two fill
  // characters.
  if (from < end) {
    const second = from + 1 < end ? bytes[from + 1]! : 0;
    const group = (bytes[from]! << 16) | (second << 8);
    text[at++] = alphabet[group >> 18]!;
    text[at++] = alphabet[(group >> 12) & 63]!;
    text[at++] = from + 1 < end ? alphabet[(group >> 6) & 63]! : fill;
    text[at++] = fill;
  }
  const encoded = ascii.decode(text);
  return withPrefix ? `${length};${encoded}` : encoded;
}

/** Decodes into `output` and returns the position after the last byte. Characters outside the alphabet are skipped. */
function decodeData(
  input: string | Uint8Array,
  start = 0,
  end = input.length,
  output: Uint8Array = new Uint8Array(Math.ceil((end - start) * 0.75)),
  outputOffset = 0,
): number {
  const isText = typeof input === 'string';
  let at = outputOffset;
  let bits = 0;
  let count = 0;
  const put = (byte: number): void => {
    // A typed array ignores writes past its end, so without this check data would get lost
    // silently.
    if (at >= output.length) throw new Error('base64: more data than expected');
    output[at++] = byte;
  };
  for (let from = start; from < end; from++) {
    const value = decodeBase64Char(isText ? input.charCodeAt(from) : input[from]!);
    if (value < 0) continue;
    bits = (bits << 6) | value;
    if (++count < 4) continue;
    // Whole groups are written directly while they fit; the array keeps the low eight bits of each
    // number.
    if (at + 3 <= output.length) {
      output[at] = bits >> 16;
      output[at + 1] = bits >> 8;
      output[at + 2] = bits;
      at += 3;
    } else {
      put((bits >> 16) & 255);
      put((bits >> 8) & 255);
      put(bits & 255);
    }
    bits = 0;
    count = 0;
  }
  // Three letters hold 18 bits, thus two bytes; two letters hold 12, thus one. A single letter is
  // too little for a byte and is dropped.
  if (count === 3) {
    put((bits >> 10) & 255);
    put((bits >> 2) & 255);
  } else if (count === 2) {
    put((bits >> 4) & 255);
  }
  return at;
}

/** Where the data begins and how long it decodes to, from the prefix "<length>;". */
function readPrefix(text: string, start: number): { start: number; size: number } {
  const bound = Math.max(11, text.length);
  let size = 0;
  let at = start;
  while (at < bound) {
    const character = text.charCodeAt(at++);
    if (character === semicolon) break;
    size = size * 10 + (character - 0x30);
  }
  return at === bound ? { start: 0, size: text.length } : { start: at, size };
}

function decode(
  input: string | Uint8Array,
  hasPrefix = false,
  expectedSize: number = input.length,
  offset = 0,
): Uint8Array {
  const { start, size } =
    hasPrefix && typeof input === 'string' ? readPrefix(input, offset) : { start: offset, size: expectedSize };
  // A length that the text cannot hold is not worth an allocation.
  const output = new Uint8Array(Math.min(size, Math.ceil((input.length - start) * 0.75) + 2));
  const end = decodeData(input, start, input.length, output);
  // The shortened array is a view: its buffer is still the larger one.
  return end === output.length ? output : output.subarray(0, end);
}

export const Base64 = { encode: encodeBase64, decode, decodeData };
