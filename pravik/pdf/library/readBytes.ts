/** One letter for each byte, with its number: the decoders of browsers take some bytes for other letters. */
export function readBytes(bytes: Uint8Array): string {
  const part = 1 << 14;
  return Array.from({ length: Math.ceil(bytes.length / part) }, (_, index) =>
    String.fromCharCode(...bytes.subarray(index * part, (index + 1) * part)),
  ).join('');
}

/** A word as it stands in a file. */
export const wordOf = (word: string): Uint8Array => new TextEncoder().encode(word);

/** Where a word stands in a file, from a place on; −1 where it doesn't. */
export function findWord(word: Uint8Array, bytes: Uint8Array, from = 0): number {
  const [first = 0] = word;
  for (let at = bytes.indexOf(first, from); at >= 0; at = bytes.indexOf(first, at + 1))
    if (word.every((byte, index) => bytes[at + index] === byte)) return at;
  return -1;
}
